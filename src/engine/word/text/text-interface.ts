import { onResetEngine } from '../../common/base/reset-engine'
import type { HyperlinkScreens } from './paragraph/interface-items'
import type { CParagraphProps } from './props/paragraph-props'
import type { CRunProps } from './props/run-props'
import type { CTableProps } from './props/table-props'

/** What the screens hear of the place of the cursor, or of what is selected. Properties that differ there are missing. */
export interface TextInterface extends HyperlinkScreens {
  onParagraphProps(props: Readonly<CParagraphProps>): void
  onTextProps(props: Readonly<CRunProps>): void
  onTableProps(props: Readonly<CTableProps>): void
  /** The word at the cursor is spelled wrongly, and could be one of these. */
  onSpelling(word: string, suggestions: readonly string[]): void
  /** All of this has been told. */
  onPlaceChanged(): void
}

/** Undefined while nobody listens. */
export let textInterface: TextInterface | undefined

/** Command objects register the one that leads to their screens. */
export function registerTextInterface(next: TextInterface | undefined): void {
  textInterface = next
}

onResetEngine(() => registerTextInterface(undefined))
