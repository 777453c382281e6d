import type { FillBox } from '../../graphics/renderer-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'

/** What is selected inside of a drawing that has parts of its own, such as the titles of a chart. */
export interface InnerSelection {
  /** Around the part that is selected, in mm in the drawing; undefined while its text is edited. */
  readonly box: FillBox | undefined
  /** The text that is edited: that of a title. */
  getText(): CBlockContainer | undefined
  /** The title that is selected becomes a text of its own, and is edited. Undefined when none is. */
  editText(): CBlockContainer | undefined
  /** `keepsText`: what is selected in the text stays there. */
  clear(keepsText: boolean): void
  /** Removes the part that is selected; false when none is. Inside of a step. */
  removeSelected(): boolean
  /** As `setState` takes it, after undo too. */
  getState(): unknown
  setState(state: unknown): void
}
