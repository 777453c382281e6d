import type { Matrix2D, Point } from '../graphics/matrix-2d'
import type { TableMarkup } from '../../word/tables/table-markup'
import type { PageRect, SelectionTarget } from '../../word/text/block-element'

/** A place on a page, in mm. Pages are counted from the document's start. */
export interface PagePoint extends Point {
  readonly page: number
}

/** A part of a page, from one y to another, in mm. */
export interface PageBand {
  readonly top: number
  readonly bottom: number
}

/** What the horizontal ruler shows of a paragraph: the box that its text stands in, in mm on the page. */
export interface ParagraphRuler {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
  /** The paragraph stands in a frame, which the ruler moves as a whole. */
  readonly isFrame?: boolean
}

/** The columns of a section: where each begins and ends, in mm on the page. */
export interface ColumnsRuler {
  readonly columns: readonly { readonly left: number; readonly right: number }[]
  /** The column with the cursor. */
  readonly current: number
  /** They stay equally wide. */
  readonly isEqualWidth?: boolean
}

/** The vertical ruler beside a header or a footer, in mm on the page. */
export interface HeaderFooterRuler {
  readonly isHeader: boolean
  readonly top: number
  readonly bottom: number
}

/**
 * Where a text is shown: the pages of a document, a slide, a sheet. It draws in the next frame what it is told here. Where a
 * `transform` is given, the rectangles are those of turned text, and it leads to the page.
 */
export interface ViewPort extends SelectionTarget {
  /** The size of a pixel on the screen, in mm on the page. */
  readonly pixelSize: number
  /** Those of which something can be seen. Missing: it could be any. */
  readonly visiblePages?: { readonly first: number; readonly last: number }

  /** How much of a page can be seen at once, in mm. Missing: all of it. */
  readonly visibleHeight?: number

  setPagesCount(count: number): void
  /** The page looks different; with a band, only there. */
  pageChanged(page: number, band?: PageBand): void

  /** Undefined hides the caret. */
  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void
  /** The selection that was shown is gone; `addSelectionRect` shows the new one. */
  clearSelection(): void
  /** What the keyboard is still composing, which is underlined. Nothing ends it. */
  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void
  /** Moves the rectangle into sight; with a distance, to so many mm below the upper edge of the view. */
  scrollTo(rect: PageRect, distance?: number): void

  toScreen(place: PagePoint): Point
  /** Undefined beside all pages. */
  toPage(point: Point): PagePoint | undefined

  setRulerParagraph(ruler: ParagraphRuler): void
  setRulerColumns(ruler: ColumnsRuler): void
  setRulerHeaderFooter(ruler: HeaderFooterRuler): void
  /** The `transform` is that of the table's text. */
  setRulerTable(table: TableMarkup, transform?: Readonly<Matrix2D>): void
}
