import { ObjectLock } from '../../common/base/co-editing/object-lock'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CHeaderFooterPart } from './header-footer-part'
import type { SectionsDocument } from './sections-document'

/** What stands above and below the text of a page. */
export interface PageHeaderFooter {
  readonly header: CHeaderFooterPart | undefined
  readonly footer: CHeaderFooterPart | undefined
}

/** Knows which header and footer each page has, and which one is edited. */
export class CHeaderFooterManager {
  readonly document: SectionsDocument
  readonly pages = new Map<number, PageHeaderFooter>()
  /** The part that is edited, and on which page. */
  currentPart: CHeaderFooterPart | undefined = undefined
  currentPage = -1
  /** One for all headers and footers. */
  readonly lock = new ObjectLock()

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /** Lays out header and footer of a page; true when one of them has changed. */
  recalculatePage(_page: number): boolean {
    return false
  }

  /** How far header and footer leave the page to the body, in mm. Undefined: as the margins have it. */
  getBodyLimits(_page: number): { readonly top: number; readonly bottom: number } | undefined {
    return undefined
  }

  drawPage(_page: number, _renderer: RendererBase): void {}

  /** The text of a header or footer has changed. */
  onPartChanged(_part: CHeaderFooterPart): void {}
}
