import { ObjectLock } from '../../common/base/co-editing/object-lock'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { drawColumn } from '../blocks/container-drawing'
import type { PageFrame } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import { notePage } from '../layout/page-records'
import { isNear } from '../text/props/text-constants'
import { layOutHeaderAndFooter, layOutPart, type PageHeaderFooter } from './header-footer-layout'
import type { CHeaderFooterPart } from './header-footer-part'
import type { SectionsDocument } from './sections-document'

/** Headers and footers of all pages of a document, and the one that is being edited. */
export class CHeaderFooterManager {
  readonly document: SectionsDocument
  /** Header and footer of each page that has been laid out, by page index. */
  readonly pages = new Map<number, PageHeaderFooter>()
  /** Header or footer that is being edited (see `header-footer-controller`). */
  currentPart: CHeaderFooterPart | undefined = undefined
  /** Page on which `currentPart` is being edited, or -1. */
  currentPage = -1
  /** Lock for editing, shared by all headers and footers. */
  readonly lock = new ObjectLock()
  /** Parts whose text has changed since the last layout. */
  private readonly changed = new Set<CHeaderFooterPart>()
  /** Whether the headers or footers of pages may have changed since the last layout. */
  private isOutdated = false

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /**
   * Lays out the header and footer of a page. Returns true if they have been replaced or leave a different amount of
   * room for the body.
   */
  recalculatePage(page: number): boolean {
    const { document, pages } = this
    const section = document.getPageSection(page)
    if (section === undefined) return pages.delete(page)
    // Floating tables are placed on a page of the present size.
    notePage(document, page, document.sections.entries[section]!.section)
    const before = pages.get(page)
    const now = layOutHeaderAndFooter(document, page, section)
    pages.set(page, now)
    return !before || before.header !== now.header || before.footer !== now.footer || !leavesSameRoom(before, now)
  }

  /**
   * Returns the top and bottom of the body on a page, in mm. Undefined until the header and footer of the page are laid
   * out.
   */
  getBodyLimits(page: number): { readonly top: number; readonly bottom: number } | undefined {
    return this.pages.get(page)
  }

  /** Forgets all pages from this index on, because they no longer exist. */
  dropFrom(count: number): void {
    for (const page of this.pages.keys()) if (page >= count) this.pages.delete(page)
  }

  // Changes

  /** Called when the text of a header or footer has changed. */
  onPartChanged(part: CHeaderFooterPart): void {
    this.changed.add(part)
  }

  /** Called when the headers or footers of sections, or the pages that show them, have changed. */
  onSlotsChanged(): void {
    this.isOutdated = true
  }

  /** Called when page numbers or the number of pages have changed. */
  onNumbersChanged(): void {
    for (const part of this.document.sections.parts) {
      if (!part.isBoundToPage) continue
      for (const paragraph of paragraphsOf(part.content)) {
        const line = paragraph.lines.findIndex(({ isBoundToPage }) => isBoundToPage)
        if (line >= 0) paragraph.onContentChanged(line)
      }
    }
  }

  /** Updates the pages whose headers or footers have changed since the last layout. */
  layOutChanged(): void {
    const { changed, pages, document } = this
    if (this.isOutdated) {
      this.isOutdated = false
      const ofChanged = new Set([...changed].flatMap(part => this.pagesOf(part)))
      changed.clear()
      this.layOutPages([...pages.keys()], ofChanged)
      return
    }
    for (const part of changed) {
      const shown = this.pagesOf(part)
      const [first] = shown
      if (first === undefined) continue
      for (const page of shown) document.changedPages.add(page)
      const isMoved = this.onePageOfEachKind(shown).some(page => {
        const before = pages.get(page)!
        this.recalculatePage(page)
        const now = pages.get(page)
        return !now || !leavesSameRoom(before, now)
      })
      // The other pages are laid out when they are shown, together with the body if it has to make room.
      if (isMoved) document.onBodyLimitsChanged(first, shown.at(-1)!)
    }
    changed.clear()
  }

  /**
   * Returns one page for each combination of section, header and footer. All pages with the same combination leave the
   * same room for the body.
   */
  private onePageOfEachKind(shown: readonly number[]): readonly number[] {
    const kinds = new Map<string, number>()
    for (const page of shown) {
      const { header, footer } = this.pages.get(page)!
      const kind = [this.document.getPageSection(page), header?.id, footer?.id].join()
      if (page === this.currentPage || !kinds.has(kind)) kinds.set(kind, page)
    }
    return [...kinds.values()]
  }

  /** Lays out headers and footers of the given pages. `changed` contains the pages on which their text has changed. */
  private layOutPages(shown: readonly number[], changed: ReadonlySet<number>): void {
    const { pages, document } = this
    const moved: number[] = []
    for (const page of shown) {
      const before = pages.get(page)!
      const isOther = this.recalculatePage(page)
      const now = pages.get(page)
      const isBoundToPage = now?.header?.isBoundToPage || now?.footer?.isBoundToPage
      if (!isOther && !isBoundToPage && !changed.has(page)) continue
      document.changedPages.add(page)
      if (!now || !leavesSameRoom(before, now)) moved.push(page)
    }
    if (moved.length > 0) document.onBodyLimitsChanged(Math.min(...moved), Math.max(...moved))
  }

  /** Returns the pages that show a header or footer, in ascending order. */
  pagesOf(part: CHeaderFooterPart): readonly number[] {
    const found: number[] = []
    for (const [page, { header, footer }] of this.pages) if (header === part || footer === part) found.push(page)
    return found.sort((a, b) => a - b)
  }

  // Display

  /** Lays out the part with the cursor for its own page again, because it may have been drawn on other pages since. */
  bindCurrentPart(): void {
    const { currentPart: part, currentPage: page } = this
    const box = part && this.boxOf(part, page)
    if (!part || !box) return
    layOutPart(part, page, box, true)
    this.document.floats?.texts.bringPartsToPage(page)
  }

  private boxOf(part: CHeaderFooterPart, page: number): PageFrame | undefined {
    const shown = this.pages.get(page)
    return shown?.header === part ? shown.headerBox : shown?.footer === part ? shown.footerBox : undefined
  }

  drawPage(page: number, renderer: RendererBase): void {
    const shown = this.pages.get(page)
    if (!shown) return
    const { header, footer, headerBox, footerBox, cutHeaderAt, cutFooterAt } = shown
    const { xLimit: width, yLimit: height } = this.document.getPageFrame(page)
    if (header) {
      layOutPart(header, page, headerBox)
      drawPart(header, renderer, cutHeaderAt && { y: 0, width, height: cutHeaderAt })
    }
    if (footer) {
      layOutPart(footer, page, footerBox)
      drawPart(footer, renderer, cutFooterAt && { y: cutFooterAt, width, height: height - cutFooterAt })
    }
    this.bindCurrentPart()
  }
}

/** Draws a header or footer. If `clip` is given, everything outside of it is cut off. */
function drawPart(
  { content }: CHeaderFooterPart,
  renderer: RendererBase,
  clip: { readonly y: number; readonly width: number; readonly height: number } | undefined | 0,
): void {
  if (clip) {
    renderer.saveState()
    renderer.addClipRect(0, clip.y, clip.width, clip.height)
  }
  drawColumn(content, 0, renderer)
  if (clip) renderer.restoreState()
}

function leavesSameRoom(a: PageHeaderFooter, b: PageHeaderFooter): boolean {
  return isNear(a.top, b.top) && isNear(a.bottom, b.bottom)
}
