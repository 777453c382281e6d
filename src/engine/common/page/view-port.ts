import type { Matrix2D, Point } from '../graphics/matrix-2d'
import type { TableMarkup } from '../../word/tables/table-markup'
import type { PageRect, SelectionTarget } from '../../word/text/block-element'

/** Point on a page, in mm. `page` is the index of the page in the document, starting at 0. */
export interface PagePoint extends Point {
  readonly page: number
}

/** Part of a page between two heights, in mm. */
export interface PageBand {
  readonly top: number
  readonly bottom: number
}

/** Box that contains the text of a paragraph, for the horizontal ruler. It is in mm on the page. */
export interface ParagraphRuler {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
  /** Whether the paragraph is in a frame, which the ruler moves as a whole. */
  readonly isFrame?: boolean
}

/** Columns of a section for the rulers, with their edges in mm on the page. */
export interface ColumnsRuler {
  readonly columns: readonly { readonly left: number; readonly right: number }[]
  /** Index of the column with the cursor. */
  readonly current: number
  /** Whether the columns always have the same width. */
  readonly isEqualWidth?: boolean
}

/** Edges of a header or footer for the vertical ruler, in mm on the page. */
export interface HeaderFooterRuler {
  readonly isHeader: boolean
  readonly top: number
  readonly bottom: number
}

/**
 * View of a text: the pages of a document, a slide or a sheet. Changes are drawn in the next frame. If a `transform` is
 * given, the rectangles are those of turned text, and it maps them to the page.
 */
export interface ViewPort extends SelectionTarget {
  /** Size of a layout pixel on the page, in mm. */
  readonly pixelSize: number
  /** Pages of which at least a part is visible. If this is missing, any page can be visible. */
  readonly visiblePages?: { readonly first: number; readonly last: number }

  /** Height of a page that is visible at once, in mm. If this is missing, the whole page is visible. */
  readonly visibleHeight?: number

  setPagesCount?(count: number): void
  /** Called when a page, or only a band of it, must be drawn again. */
  pageChanged(page: number, band?: PageBand): void

  /** Shows the caret, or hides it if `caret` is undefined. */
  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void
  /** Removes the displayed selection. `addSelectionRect` shows a new one. */
  clearSelection(): void
  /** Underlines text that the keyboard is still composing. An empty list removes the line. */
  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void
  /**
   * Scrolls a rectangle into view. If `distance` is given, the rectangle is placed that many mm below the upper edge of
   * the view.
   */
  scrollTo(rect: PageRect, distance?: number): void

  toScreen(point: PagePoint): Point
  /** Returns the point on a page, or undefined if the view has no page for this point. */
  toPage(point: Point): PagePoint | undefined

  // Views without rulers lack the following methods.

  setRulerParagraph?(ruler: ParagraphRuler): void
  setRulerColumns?(ruler: ColumnsRuler): void
  setRulerHeaderFooter?(ruler: HeaderFooterRuler): void
  /** Shows a table in the rulers. `transform` is that of the table's text. */
  setRulerTable?(table: TableMarkup, transform?: Readonly<Matrix2D>): void
}
