/*
 * Records what a document reports to its view, so that tests can read it: changed page numbers and
 * selection rectangles pile up in arrays, while the caret and page count keep the latest value.
 * Screen and page coordinates are the same, and each screen point maps to page 0.
 */
import type { PagePoint, ViewPort } from '../../common/page/view-port'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PageRect } from '../text/block-element'

/** View for tests. It shows two pages and records what the document reports. */
export class TestViewPort implements ViewPort {
  readonly pixelSize = 0.1
  readonly visibleHeight = 200
  visiblePages = { first: 0, last: 1 }
  pagesCount = 0
  caret: PageRect | undefined = undefined
  selection: PageRect[] = []
  readonly changed: number[] = []

  setPagesCount(count: number): void {
    this.pagesCount = count
  }

  pageChanged(page: number): void {
    // Keeps no band, and a page reported twice is listed twice.
    this.changed.push(page)
  }

  setCaret(caret: PageRect | undefined): void {
    this.caret = caret
  }

  clearSelection(): void {
    this.selection = []
  }

  addSelectionRect(rect: PageRect): void {
    this.selection.push(rect)
  }

  toScreen({ x, y }: PagePoint): Point {
    return { x, y }
  }

  toPage({ x, y }: Point): PagePoint {
    return { x, y, page: 0 }
  }

  setComposedText(): void {}
  scrollTo(): void {}
}
