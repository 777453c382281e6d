import { millimetresPerPixel } from '../base/constants/units'
import { ShownPage } from './page-records'
import { PageWidths } from './page-widths'
import { maxZoom, minZoom } from './zoom-limits'

/** Space above each page and below the last one, in layout pixels. */
export const pageGap = 20

/**
 * Visible height of a wide page, in layout pixels, that is needed to scroll sideways to its edges. If less is visible,
 * the page can be scrolled less.
 */
const seenEnough = 60

/**
 * Positions of the pages, which are below each other, at the current zoom. All code that needs the position of a page
 * gets it here.
 */
export class PagePlaces {
  readonly pages: ShownPage[] = []
  private zoomPercent = 100
  /** Number of pages, from the beginning, whose position is up to date. */
  private placed = 0
  private readonly widths = new PageWidths()

  get count(): number {
    return this.pages.length
  }

  get zoom(): number {
    return this.zoomPercent
  }

  set zoom(percent: number) {
    const zoom = Number.isFinite(percent) ? Math.max(minZoom, Math.min(percent, maxZoom)) : 100
    if (zoom === this.zoomPercent) return
    this.zoomPercent = zoom
    this.placed = 0
  }

  /** Number of layout pixels per millimetre. */
  get scale(): number {
    return this.zoomPercent / 100 / millimetresPerPixel
  }

  /** Sets the number of pages. `sizeOf` returns the size of a new page, in mm. */
  setCount(count: number, sizeOf: (page: number) => { readonly width: number; readonly height: number }): void {
    for (const page of this.pages.splice(count)) this.widths.remove(page)
    while (this.pages.length < count) {
      const index = this.pages.length
      this.pages.push(new ShownPage(index))
      const { width, height } = sizeOf(index)
      this.pages[index]!.setSize(width, height)
      this.widths.add(this.pages[index]!)
    }
    this.placed = Math.min(this.placed, count)
  }

  /** Sets the size of a page, in mm. Returns false if the page already had this size. */
  setSize(page: number, width: number, height: number): boolean {
    const shown = this.pages[page]
    const before = { width: shown?.width ?? 0, height: shown?.height ?? 0 }
    if (!shown?.setSize(width, height)) return false
    this.widths.remove(before)
    this.widths.add(shown)
    this.placed = Math.min(this.placed, page)
    return true
  }

  /** Width of the widest page, in mm, or 0 if there are no pages. */
  get widestPage(): number {
    return this.widths.widest
  }

  /**
   * Page width, in mm, to which the zoom is fitted. Exceptionally wide pages are ignored, and so are landscape pages if
   * there are others, because all other pages would become small.
   */
  get readingWidth(): number {
    return this.widths.reading
  }

  /** Height of the tallest page, in mm, or 0 if there are no pages. */
  get tallestPage(): number {
    return this.pages.reduce((tallest, { height }) => Math.max(tallest, height), 0)
  }

  get contentWidth(): number {
    return Math.trunc(this.widestPage * this.scale)
  }

  get contentHeight(): number {
    const last = this.at(this.pages.length - 1)
    return last ? last.top + last.pixelHeight + pageGap : pageGap
  }

  /** Returns a page after updating its position, or undefined if there is no page with this index. */
  at(index: number): ShownPage | undefined {
    if (index >= this.placed) this.place(index)
    return this.pages[index]
  }

  private place(last: number): void {
    const { pages, scale } = this
    for (let i = this.placed; i <= last && i < pages.length; i++) {
      const page = pages[i]!
      const before = pages[i - 1]
      page.pixelWidth = Math.max(Math.trunc(page.width * scale), 1)
      page.pixelHeight = Math.max(Math.trunc(page.height * scale + 0.5), 1)
      page.top = (before ? before.top + before.pixelHeight : 0) + pageGap
      this.placed = i + 1
    }
  }

  /**
   * Returns the index of the last page that begins at `y` or above, so that a gap belongs to the page above it. Above
   * the first page, returns 0.
   */
  indexAt(y: number): number {
    this.at(this.pages.length - 1)
    let [low, high] = [0, this.pages.length - 1]
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if (this.pages[middle]!.top <= y) low = middle
      else high = middle - 1
    }
    return low
  }

  /**
   * Returns how far the pages that are visible from `top` on can be scrolled to each side of their centre line, in
   * layout pixels. It is 0 if they fit into the view.
   */
  sidewaysLimit(top: number, view: { readonly width: number; readonly height: number }): number {
    let distance = 0
    for (let page = this.at(this.indexAt(top)); page && page.top < top + view.height; page = this.at(page.index + 1)) {
      const seen = Math.min(page.top + page.pixelHeight, top + view.height) - Math.max(page.top, top)
      const part = Math.max(0, Math.min(seen / seenEnough, 1))
      distance = Math.max(distance, ((page.pixelWidth - view.width) / 2) * part)
    }
    return distance
  }
}
