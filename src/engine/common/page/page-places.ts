import { millimetresPerPixel } from '../base/constants/units'
import { ShownPage } from './page-records'
import { PageWidths } from './page-widths'

/** Above each page and below the last, in layout pixels. */
export const pageGap = 20

// In per cent.
export const minZoom = 5
export const maxZoom = 500

/** When so many layout pixels of a wide page are seen, it can be scrolled as far aside as it goes. */
const seenEnough = 60

/** Where the pages stand, one below the other, at the present zoom. Everybody who needs a place of a page asks here. */
export class PagePlaces {
  readonly pages: ShownPage[] = []
  private zoomPercent = 100
  /** The pages before this index have their place. */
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

  /** Layout pixels for each millimetre. */
  get scale(): number {
    return this.zoomPercent / 100 / millimetresPerPixel
  }

  /** `sizeOf` gives the size of pages that are new. */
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

  /** False when the page had this size already. */
  setSize(page: number, width: number, height: number): boolean {
    const shown = this.pages[page]
    const before = { width: shown?.width ?? 0, height: shown?.height ?? 0 }
    if (!shown?.setSize(width, height)) return false
    this.widths.remove(before)
    this.widths.add(shown)
    this.placed = Math.min(this.placed, page)
    return true
  }

  /** In mm; 0 without pages. */
  get widestPage(): number {
    return this.widths.widest
  }

  /** To this width the pages are zoomed: a few wide ones may be wider than the view, or all others would become small. In mm. */
  get readingWidth(): number {
    return this.widths.reading
  }

  /** In mm; 0 without pages. */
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

  /** The page with its place. */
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

  /** The last page that begins at `y` or above it: a gap belongs to the page above. Without one, the first page. */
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
   * How far aside of their middle line the pages can be scrolled that are seen from `top` on, in layout pixels: not at all when they fit
   * into the view.
   */
  wayAside(top: number, view: { readonly width: number; readonly height: number }): number {
    let way = 0
    for (let page = this.at(this.indexAt(top)); page && page.top < top + view.height; page = this.at(page.index + 1)) {
      const seen = Math.min(page.top + page.pixelHeight, top + view.height) - Math.max(page.top, top)
      const part = Math.max(0, Math.min(seen / seenEnough, 1))
      way = Math.max(way, ((page.pixelWidth - view.width) / 2) * part)
    }
    return way
  }
}
