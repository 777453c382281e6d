import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CRunElement } from '../../text/run/run-element'
import type { ColumnFrame } from '../section-columns'
import type { SectionsDocument } from '../sections-document'
import type { CNoteContent } from './note-content'

/** Places footnotes at the foot of the pages that refer to them. */
export class CFootnoteManager {
  readonly document: SectionsDocument
  /** In the order of the text. */
  notes: readonly CNoteContent[] = []
  current: CNoteContent | undefined = undefined

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /** Layout of a page begins: takes the columns of its first section, and what the page before has left over. */
  beginPage(_page: number, _columns: readonly ColumnFrame[]): void {}

  /** Whether a line that ends at `y` may stand there with its notes. False: it moves on. `column` is one of the notes. */
  placeNotes(_page: number, _column: number, _y: number, _notes: readonly CRunElement[]): boolean {
    return true
  }

  /** No later line reaches below it, in mm on the page. */
  getNotesTop(_page: number, _column: number): number {
    return Infinity
  }

  /** Notes of the page stay below `y`: a text column that has ended reaches down to there. */
  keepFree(_page: number, _y: number): void {}

  /** For lines that were accepted and move on after all. */
  saveState(_page: number): unknown {
    return undefined
  }

  restoreState(_page: number, _state: unknown): void {}

  /** The page after the text's last one still has notes. */
  hasMore(_page: number): boolean {
    return false
  }

  drawPage(_page: number, _renderer: RendererBase): void {}

  isPointInArea(_x: number, _y: number, _page: number): boolean {
    return false
  }
}
