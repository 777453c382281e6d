import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CSectionProps } from '../section-props'
import type { SectionsDocument } from '../sections-document'
import type { CNoteContent } from './note-content'

/** Places endnotes behind the text of a section, or of the whole document. */
export class CEndnoteManager {
  readonly document: SectionsDocument
  /** In the order of the text. */
  notes: readonly CNoteContent[] = []
  current: CNoteContent | undefined = undefined

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /**
   * Called behind the last line of a section, and then for each further column. Answers how far down the notes reach; `next`
   * when they go on in the next column.
   */
  place(
    _page: number,
    _column: number,
    y: number,
    _section: CSectionProps,
  ): { readonly y: number; readonly next: boolean } {
    return { y, next: false }
  }

  drawPage(_page: number, _renderer: RendererBase): void {}

  isPointInArea(_x: number, _y: number, _page: number): boolean {
    return false
  }
}
