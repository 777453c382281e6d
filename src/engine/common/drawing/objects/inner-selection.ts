import type { FillBox } from '../../graphics/renderer-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { EditedLook } from './shape/edited-look'

/** Selection inside a drawing that has parts of its own, such as the titles and series of a chart. */
export interface InnerSelection {
  /** Frames around the selected part, in mm in the drawing. Empty while its text is edited. */
  readonly frames: readonly FillBox[]
  /** Fill and line of the selected part. Undefined if no part is selected, or if it has neither. */
  readonly look: EditedLook | undefined
  /** Returns the text that is being edited, such as a title, or undefined if there is none. */
  getText(): CBlockContainer | undefined
  /** Starts editing the selected title, which becomes a custom text. Returns undefined if no title is selected. */
  editText(): CBlockContainer | undefined
  /**
   * Returns a text that is formatted like that of the selected part, or of the whole drawing if no part is selected. It
   * only shows the formatting.
   */
  createSample(): CBlockContainer | undefined
  /**
   * Formats all text of the selected part, or of the whole drawing if no part is selected. Does nothing and returns
   * false while a text is edited, because the change applies to the selection there.
   */
  formatText(change: (text: CBlockContainer) => void): boolean
  /** Clears the selection. If `keepsText` is true, the selection within the text is kept. */
  clear(keepsText: boolean): void
  /**
   * Removes the selected part, unless it can't be removed. Returns false if none is selected. Called inside an undo
   * step.
   */
  removeSelected(): boolean
  /** Returns the selection in a form that `setState` can restore, also after undo. */
  getState(): unknown
  setState(state: unknown): void
}
