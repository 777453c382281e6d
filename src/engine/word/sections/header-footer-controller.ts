import { removeSelection } from '../blocks/container-selection'
import { DocPosType } from '../text/block-element'
import { CPageMargins, CPageNumbering } from './section-settings'
import { slotOfPage } from './header-footer-layout'
import type { CHeaderFooterManager } from './header-footer-manager'
import type { CHeaderFooterPart } from './header-footer-part'

/**
 * Starts editing a header or footer on a page. If it isn't shown on that page, the first page that shows it is used.
 */
export function setCurrentPart(part: CHeaderFooterPart, page?: number): void {
  const { manager } = part
  if (!manager) return
  const shown = manager.pagesOf(part)
  if (!manager.currentPart) showWhatIsEdited(manager)
  manager.currentPart = part
  manager.currentPage = page !== undefined && shown.includes(page) ? page : (shown[0] ?? -1)
  manager.document.body.cursor.type = DocPosType.HdrFtr
  if (manager.currentPage < 0) part.currentPage = -1
  else manager.bindCurrentPart()
}

/** Marks all pages to be drawn again, because the part that isn't being edited is shown paler. */
function showWhatIsEdited({ pages, document }: CHeaderFooterManager): void {
  for (const page of pages.keys()) document.changedPages.add(page)
}

/** Ends editing a header or footer and returns to the body. */
export function leaveHeaderFooter(manager: CHeaderFooterManager): void {
  const { currentPart, document } = manager
  if (currentPart) {
    removeSelection(currentPart.content)
    showWhatIsEdited(manager)
  }
  manager.currentPart = undefined
  manager.currentPage = -1
  if (document.body.cursor.type === DocPosType.HdrFtr) document.body.cursor.type = DocPosType.Content
}

/** Settings of the header or footer that is being edited, for the user interface. Lengths are in mm. */
export interface HeaderFooterProps {
  readonly kind: 'header' | 'footer'
  /** Distance from the edge of the page. */
  readonly distance?: number
  readonly hasDifferentFirstPage?: boolean
  readonly hasDifferentOddAndEven?: boolean
  /**
   * Whether the previous section's header or footer is shown, because this section has none of its own. Null in the
   * first section.
   */
  readonly isLinkedToPrevious?: boolean | null
  /** Whether another user is editing headers and footers. */
  readonly isLocked?: boolean
  /** Page number on the first page of the section. If negative, the numbers continue from the previous section. */
  readonly startNumber?: number
  readonly numberFormat?: number
  /** Number that the current page shows. */
  readonly pageNumber?: number
  /** Number that the first page of the section shows. */
  readonly firstPageNumber?: number
}

const defaultMargins = new CPageMargins().setDefaults().share()
const defaultNumbering = new CPageNumbering().setDefaults().share()

/** Returns the settings of the current header or footer, or undefined while the body is being edited. */
export function getInterfaceProps(manager: CHeaderFooterManager): HeaderFooterProps | undefined {
  const { currentPart, currentPage, document, lock } = manager
  if (!currentPart || currentPage < 0) return undefined
  const { kind } = currentPart
  const index = document.getPageSection(currentPage)
  const section = index === undefined ? undefined : document.sections.entries[index]?.section
  if (index === undefined || !section) return { kind }
  const { settings } = section
  const margins = defaultMargins.copy().merge(settings.pgMar)
  const numbering = defaultNumbering.copy().merge(settings.pgNumType)
  const { pageNumber, firstPageNumber } = document.getPageNumberInfo(currentPage)
  const reference =
    section[kind === 'header' ? 'headerReference' : 'footerReference'][slotOfPage(document, currentPage, index)]
  return {
    kind,
    distance: kind === 'header' ? margins.header : margins.footer,
    hasDifferentFirstPage: settings.titlePg ?? false,
    hasDifferentOddAndEven: document.evenAndOddHeaders,
    isLinkedToPrevious: index === 0 ? null : reference === undefined,
    isLocked: lock.isHeldByOther(),
    startNumber: numbering.start,
    numberFormat: numbering.format,
    pageNumber,
    firstPageNumber,
  }
}
