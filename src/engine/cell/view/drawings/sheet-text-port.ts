import { platform } from '../../../common/base/platform'
import type { Matrix2D, Point } from '../../../common/graphics/matrix-2d'
import { mapped } from '../../../common/page/text-ends'
import type { PagePoint, ViewPort } from '../../../common/page/view-port'
import type { PageRect } from '../../../word/text/block-element'
import type { BookView } from '../book/book-view'
import { scrollPosition, scrollStepOf, scrollTo } from '../sheet/visible-range'
import { drawingAreaAt, drawingAreas, type SheetDrawingArea } from './sheet-drawing-area'

/** Rectangle in a text, and the transformation from the text to the sheet. */
export interface TurnedRect {
  readonly rect: Omit<PageRect, 'page'>
  readonly transform: Readonly<Matrix2D> | undefined
}

/** Id of the element that shows the text cursor. */
const cursorId = 'id_target_cursor'
/** Width of the text cursor, in layout pixels. */
const cursorWidth = 2
/** Margin around the shown part of a sheet that is also scrolled into view, in mm. */
const usualMargin = 3

/** Shows the cursor and the selection in the texts of drawings. */
export class SheetTextPort implements ViewPort {
  private readonly book: BookView
  selection: readonly TurnedRect[] = []
  /** Text that the keyboard is still composing. */
  composed: readonly TurnedRect[] = []
  private caret: TurnedRect | undefined

  constructor(book: BookView) {
    this.book = book
  }

  get pixelSize(): number {
    return this.book.cellContext.millimetresPerPixelX
  }

  pageChanged(): void {
    this.book.requestDraw()
  }

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    // The marks include the outline around the part of an equation that contains the cursor.
    if (caret || this.caret) this.book.requestMarks()
    this.caret = caret && { rect: caret, transform }
    this.placeCaret()
  }

  /** Moves the cursor element to its position on the screen, which changes when the sheet scrolls. */
  placeCaret(): void {
    const { element: viewElement } = this.book.canvases
    if (!viewElement) return
    const { caret } = this
    const area = caret && this.areaWith(caret)
    const element = viewElement.querySelector<HTMLElement>(`#${cursorId}`)
    if (element) element.hidden = area === undefined
    if (!caret || !area) return
    const shown = element ?? viewElement.appendChild(viewElement.ownerDocument.createElement('div'))
    const { pixelRatio } = platform.screen
    const scale = area.pixelsPerMillimetre / pixelRatio
    const { rect, transform } = caret
    const { a = 1, b = 0, c = 0, d = 1 } = transform ?? {}
    const side = rect.isLeftOfText ? -1 : 1
    const top = this.toScreen(transform ? mapped(rect, transform) : rect)
    shown.hidden = false
    shown.id = cursorId
    shown.className = 'drawing-caret'
    shown.style.transform = `matrix(${a * side},${b * side},${c},${d},${top.x},${top.y})`
    shown.style.height = `${rect.height * scale}px`
    shown.style.width = `${cursorWidth}px`
    // The blinking starts again after each move.
    for (const animation of shown.getAnimations()) animation.currentTime = 0
    this.book.textInput?.move(top.x, top.y)
  }

  private areaWith({ rect, transform }: TurnedRect): SheetDrawingArea | undefined {
    const middle = { x: rect.x, y: rect.y + rect.height / 2 }
    const point = transform ? mapped(middle, transform) : middle
    return drawingAreas(this.book.activeSheetView).find(area => {
      const { left, top, right, bottom } = area.clip
      const { x, y } = area.toCanvas(point)
      return x >= left && x <= right && y >= top && y <= bottom
    })
  }

  clearSelection(): void {
    if (this.selection.length === 0) return
    this.selection = []
    this.book.requestMarks()
  }

  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void {
    this.selection = [...this.selection, { rect, transform }]
    this.book.requestMarks()
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    this.composed = rects.map(rect => ({ rect, transform }))
    this.book.requestMarks()
  }

  /** Scrolls as little as necessary to show a part of the sheet, which is given in mm. */
  scrollTo({ x, y, width, height }: Omit<PageRect, 'page'>): void {
    const view = this.book.activeSheetView
    const area = drawingAreas(view).find(({ pane }) => !pane.hasFrozenColumns && !pane.hasFrozenRows)
    if (!area) return
    const shown = area.visibleArea
    const scale = area.pixelsPerMillimetre / scrollStepOf(view)
    const right = scrollDistance(x, x + width, shown.left, shown.right) * scale * (view.isRightToLeft ? -1 : 1)
    const down = scrollDistance(y, y + height, shown.top, shown.bottom) * scale
    if (right === 0 && down === 0) return
    const { horizontal, vertical } = scrollPosition(view)
    const isScrolled = scrollTo(view, {
      horizontal: right === 0 ? undefined : horizontal + right,
      vertical: down === 0 ? undefined : vertical + down,
    })
    if (isScrolled) this.book.sheetScrolled()
  }

  /**
   * Converts a point of the sheet to layout pixels of the view. A point that is not visible gets the position that it
   * has in the scrolling pane.
   */
  toScreen({ x, y }: Point): Point {
    const areas = drawingAreas(this.book.activeSheetView)
    const within = areas.find(area => {
      const { left, top, right, bottom } = area.visibleArea
      return x >= left && x <= right && y >= top && y <= bottom
    })
    const canvasPoint = (within ?? areas[0])?.toCanvas({ x, y }) ?? { x: 0, y: 0 }
    const { pixelRatio } = platform.screen
    return { x: canvasPoint.x / pixelRatio, y: canvasPoint.y / pixelRatio }
  }

  toPage(point: Point): PagePoint | undefined {
    const { pixelRatio } = platform.screen
    const canvasPoint = { x: point.x * pixelRatio, y: point.y * pixelRatio }
    const area = drawingAreaAt(this.book.activeSheetView, canvasPoint)
    return area && { ...area.toSheet(canvasPoint), page: 0 }
  }
}

/**
 * Returns how far to scroll until the part from `start` to `end` is between the edges `from` and `to` of the view. Its
 * margins get at most the space that it leaves free there.
 */
function scrollDistance(start: number, end: number, from: number, to: number): number {
  const margin = Math.max(0, Math.min(usualMargin, (to - from - (end - start)) / 2))
  const [first, last] = [start - margin, end + margin]
  return first < from ? first - from : last > to ? Math.min(last - to, first - from) : 0
}
