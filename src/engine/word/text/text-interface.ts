import { onResetEngine } from '../../common/base/reset-engine'
import type { HyperlinkScreens } from './paragraph/interface-items'
import type { CParagraphProps } from './props/paragraph-props'
import type { CRunProps } from './props/run-props'
import type { CTableProps } from './props/table-props'

/**
 * Receives the properties of the text at the cursor or in the selection, for the app's screens. Properties that differ
 * within the selection are missing.
 */
export interface TextInterface extends HyperlinkScreens {
  onParagraphProps(props: Readonly<CParagraphProps>): void
  onTextProps(props: Readonly<CRunProps>): void
  onTableProps(props: Readonly<CTableProps>): void
  /** Called when the word at the cursor is misspelled. `suggestions` are possible corrections. */
  onSpelling(word: string, suggestions: readonly string[]): void
  /** Called last, when everything about the new place has been reported. */
  onPlaceChanged(): void
}

/** Object that receives the properties of the current text, or undefined if there is none. */
export let textInterface: TextInterface | undefined

/**
 * Sets the object that receives the properties of the current text. Command objects register the one that updates their
 * screens.
 */
export function registerTextInterface(next: TextInterface | undefined): void {
  textInterface = next
}

onResetEngine(() => registerTextInterface(undefined))
