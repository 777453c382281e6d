import { removeSelection } from '../blocks/container-selection'
import { DocPosType } from '../text/block-element'
import { CPageMargins, CPageNumbering } from './section-settings'
import { slotOfPage } from './header-footer-layout'
import type { CHeaderFooterManager } from './header-footer-manager'
import type { CHeaderFooterPart } from './header-footer-part'

/** The part is edited from now on: on that page, or on the first one that shows it. */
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

/** Either the body or the headers grow pale. */
function showWhatIsEdited({ pages, document }: CHeaderFooterManager): void {
  for (const page of pages.keys()) document.changedPages.add(page)
}

/** The body is edited again. */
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

/** What the screens show of the header or footer that is edited. Lengths are in mm. */
export interface HeaderFooterProps {
  readonly kind: 'header' | 'footer'
  /** From the edge of the page. */
  readonly distance?: number
  readonly hasDifferentFirstPage?: boolean
  readonly hasDifferentOddAndEven?: boolean
  /** It is that of the section before; null in the first section. */
  readonly isLinkedToPrevious?: boolean | null
  /** Somebody else is editing headers and footers. */
  readonly isLocked?: boolean
  /** The number of the section's first page; below 0, the numbers go on. */
  readonly startNumber?: number
  readonly numberFormat?: number
  /** What the page shows. */
  readonly pageNumber?: number
  /** What the first page of its section shows. */
  readonly firstPageNumber?: number
}

const defaultMargins = new CPageMargins().setDefaults().share()
const defaultNumbering = new CPageNumbering().setDefaults().share()

/** Undefined while the body is edited. */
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
  const own =
    section[kind === 'header' ? 'headerReference' : 'footerReference'][slotOfPage(document, currentPage, index)]
  return {
    kind,
    distance: kind === 'header' ? margins.header : margins.footer,
    hasDifferentFirstPage: settings.titlePg ?? false,
    hasDifferentOddAndEven: document.evenAndOddHeaders,
    isLinkedToPrevious: index === 0 ? null : own === undefined,
    isLocked: lock.isHeldByOther(),
    startNumber: numbering.start,
    numberFormat: numbering.format,
    pageNumber,
    firstPageNumber,
  }
}
