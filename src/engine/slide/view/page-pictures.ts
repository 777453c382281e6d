import type { SlidePage } from '../model/slide-page'
import { getThumbnail } from '../model/slide-picture'

/**
 * Reports a list of pages with their preview pictures: the list immediately when it has changed, and each picture as
 * soon as it is drawn.
 */
export abstract class PagePictures<Page extends SlidePage> {
  /** Addresses of the reported pictures. A changed page keeps its old one until the new one is drawn. */
  private pictures: ReadonlyMap<Page, string> | undefined = undefined

  /** Current list, or undefined if it isn't reported at the moment. */
  protected abstract get pages(): readonly Page[] | undefined

  /** Reports the current list. The pictures that aren't drawn yet are "". */
  protected abstract report(pictures: ReadonlyMap<Page, string>): void

  /** Reports the list if it has changed. */
  update(): void {
    const { pages } = this
    if (!pages) return
    const known = this.pictures && Array.from(this.pictures.keys())
    const isSame = pages.length === known?.length && pages.every((page, index) => page === known[index])
    if (!isSame) this.reportPages(pages)
  }

  /** Draws and reports the next missing picture. Returns false if none is missing. */
  drawNext(): boolean {
    const { pages } = this
    const next = pages?.find(({ thumbnail }) => thumbnail === undefined)
    if (!pages || !next) return false
    getThumbnail(next)
    this.reportPages(pages)
    return true
  }

  private reportPages(pages: readonly Page[]): void {
    this.pictures = new Map(pages.map(page => [page, page.thumbnail ?? this.pictures?.get(page) ?? '']))
    this.report(this.pictures)
  }
}
