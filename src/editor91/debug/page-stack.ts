/*
 * Lays out the pages of a text document in a scrolling element and shows caret, selection and
 * composed text as HTML boxes. Positions arrive in mm on a page and become pixels through one
 * scale, which fits page 0 to the width of the view. Page changes and scrolling ask for a drawing,
 * at most one per animation frame. It drops canvases that left the view and paints those that are
 * new or outdated. The conversions between screen and page use the same scale and page height, so
 * they fit what is drawn.
 */
import { sizeCanvas } from '../../engine/common/base/platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { Matrix2D, type Point } from '../../engine/common/graphics/matrix-2d'
import type { PagePoint, ViewPort } from '../../engine/common/page/view-port'
import type { Document } from '../../engine/word/document/document'
import { drawSelectionOnPage } from '../../engine/word/document/selection-display'
import { drawDocumentPage } from '../../engine/word/layout/page-drawing'
import type { PageRect } from '../../engine/word/text/block-element'
import { element } from './text-page'

/** In pixels. */
const gap = 8

/** Shows the pages of a document one below the other, as wide as the screen; only those that can be seen have a canvas. */
export class PageStack implements ViewPort {
  private readonly document: Document
  private readonly view = element('view')
  /**
   * By page number, counted from 0.
   */
  private readonly canvases = new Map<number, HTMLCanvasElement>()
  /**
   * Pages whose canvas shows old content. A page out of view needs no entry for later: it has no
   * canvas and is painted anew when it comes into view.
   */
  private readonly outdated = new Set<number>()
  private count = 0
  private isWaiting = false
  /** Called when the caret or the selection stands elsewhere. */
  onPlaceChanged = (): void => {}

  constructor(document: Document) {
    this.document = document
    this.view.addEventListener('scroll', () => {
      this.requestDraw()
      // The old boxes go first, or each scroll event would add the selection of the visible pages
      // once more.
      this.clearSelection()
      for (let page = this.visiblePages.first; page <= this.visiblePages.last; page++) {
        drawSelectionOnPage(this.document, page, this)
      }
    })
  }

  /**
   * Pixels per mm. A view 420 pixels wide and a page of 210 mm give 2.
   */
  private get scale(): number {
    return this.view.clientWidth / this.document.getPageFrame(0).xLimit
  }

  /**
   * In pixels, with the gap below the page. Page 0 stands for all pages, so page n begins at n *
   * pageHeight. At a scale of 2, a page of 297 mm takes 594 + 8 = 602.
   */
  private get pageHeight(): number {
    return this.document.getPageFrame(0).yLimit * this.scale + gap
  }

  get pixelSize(): number {
    return 1 / this.scale
  }

  /**
   * Elastic scrolling can make scrollTop negative, hence the lower limit for first. The last page
   * is not limited to the page count; draw does that itself. With a page height of 602, a view of
   * 800 pixels scrolled to 700 shows pages 1 to 2.
   */
  get visiblePages() {
    const { scrollTop, clientHeight } = this.view
    const first = Math.max(Math.floor(scrollTop / this.pageHeight), 0)
    return { first, last: Math.floor((scrollTop + clientHeight) / this.pageHeight) }
  }

  get visibleHeight(): number {
    return this.view.clientHeight / this.scale
  }

  setPagesCount(count: number): void {
    this.count = count
    // Gives the holder its full height, so that the view can scroll over pages that have no canvas
    // yet.
    element('pages').style.height = `${count * this.pageHeight}px`
    element('count').textContent = String(count)
  }

  pageChanged(page: number): void {
    this.outdated.add(page)
    this.requestDraw()
  }

  private requestDraw(): void {
    if (this.isWaiting) return
    this.isWaiting = true
    requestAnimationFrame(() => {
      // Cleared before drawing, so that a request made while drawing gets a frame of its own.
      this.isWaiting = false
      this.draw()
    })
  }

  private draw(): void {
    const { first, last } = this.visiblePages
    // Also removes canvases of pages that no longer exist after the document became shorter. A Map
    // allows deletion while it is iterated.
    for (const [page, canvas] of this.canvases) {
      if (first <= page && page <= last && page < this.count) continue
      canvas.remove()
      this.canvases.delete(page)
    }
    for (let page = first; page <= Math.min(last, this.count - 1); page++) {
      const known = this.canvases.get(page)
      // A canvas that is still valid keeps its picture, so scrolling paints only the pages that
      // come into view.
      if (known && !this.outdated.has(page)) continue
      const canvas = known ?? window.document.createElement('canvas')
      if (!known) element('pages').append(canvas)
      this.canvases.set(page, canvas)
      this.drawPage(page, canvas)
    }
    this.outdated.clear()
  }

  private drawPage(page: number, canvas: HTMLCanvasElement): void {
    const { xLimit: widthMm, yLimit: heightMm } = this.document.getPageFrame(page)
    canvas.style.top = `${page * this.pageHeight}px`
    sizeCanvas(canvas, widthMm * this.scale, heightMm * this.scale)
    const context = canvas.getContext('2d')
    if (!context) return
    const { width, height } = canvas
    drawDocumentPage(this.document, page, new CanvasGraphics(context, { width, height, widthMm, heightMm }))
  }

  setCaret(caret: PageRect | undefined, transform?: Readonly<Matrix2D>): void {
    element('caret').hidden = caret === undefined
    if (caret) this.placeBox(element('caret'), caret, transform)
    this.onPlaceChanged()
  }

  clearSelection(): void {
    element('selection').replaceChildren()
  }

  addSelectionRect(rect: PageRect, transform?: Readonly<Matrix2D>): void {
    this.addBox('selection', rect, transform)
  }

  setComposedText(rects: readonly PageRect[], transform?: Readonly<Matrix2D>): void {
    // The new boxes replace the old ones, so an empty list removes the composed text.
    element('composed').replaceChildren()
    for (const rect of rects) this.addBox('composed', rect, transform)
  }

  private addBox(holder: string, rect: PageRect, transform?: Readonly<Matrix2D>): void {
    const box = window.document.createElement('div')
    this.placeBox(box, rect, transform)
    element(holder).append(box)
  }

  placeBox(box: HTMLElement, { x, y, width, height, page }: PageRect, transform?: Readonly<Matrix2D>): void {
    const { scale } = this
    const { a, b, c, d, e, f } = transform ?? new Matrix2D()
    const top = page * this.pageHeight
    // CSS applies the right part first: the box is moved to its place on the page, then
    // transformed. The shift e, f is in mm and has to be scaled, while a to d are plain ratios.
    // The top of the page is added last, so a rotation does not turn it. At scale 2 and page
    // height 602, x 10, y 20 on page 1 without a transform ends at 20, 642.
    const place = `matrix(${a},${b},${c},${d},${e * scale},${top + f * scale}) translate(${x * scale}px,${y * scale}px)`
    for (const [name, value] of Object.entries({ transform: place, height: `${height * scale}px` })) {
      box.style.setProperty(name, value)
    }
    // A box without width, such as a caret, keeps the width it has from elsewhere; zero would make
    // it invisible.
    if (width > 0) box.style.setProperty('width', `${width * scale}px`)
  }

  /**
   * Scrolls only if the rectangle sticks out above or below, and just far enough to show it with a
   * small gap. In an unscrolled view of 800 pixels, a bottom at 900 scrolls to 900 - 800 + 8 =
   * 108.
   */
  scrollTo(rect: PageRect): void {
    const { scrollTop, clientHeight } = this.view
    const top = rect.page * this.pageHeight + rect.y * this.scale
    const bottom = top + rect.height * this.scale
    if (top < scrollTop) this.view.scrollTop = top - gap
    else if (bottom > scrollTop + clientHeight) this.view.scrollTop = bottom - clientHeight + gap
  }

  toScreen({ x, y, page }: PagePoint): Point {
    const { left, top } = this.view.getBoundingClientRect()
    return { x: left + x * this.scale, y: top + page * this.pageHeight + y * this.scale - this.view.scrollTop }
  }

  /**
   * Reverse of toScreen. Points above or below the stack go to the first or last page, with a y
   * outside it, and a point in a gap belongs to the page above. At scale 2 and page height 602, a
   * point 700 pixels down is on page 1 at y = 49.
   */
  toPage({ x, y }: Point): PagePoint {
    const { left, top } = this.view.getBoundingClientRect()
    const down = y - top + this.view.scrollTop
    const page = Math.max(0, Math.min(Math.floor(down / this.pageHeight), this.count - 1))
    return { x: (x - left) / this.scale, y: (down - page * this.pageHeight) / this.scale, page }
  }

  /**
   * The engine reports ruler changes to its view port; this page has no ruler to update.
   */
  setRulerParagraph(): void {}
  setRulerColumns(): void {}
  setRulerHeaderFooter(): void {}
  setRulerTable(): void {}
}
