import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { moveCursorToStart } from '../../blocks/container-cursor'
import { paragraphsOf, selectedDrawings } from '../../blocks/container-selection'
import { leaveHeaderFooter, setCurrentPart } from '../../sections/header-footer-controller'
import { slotOfPage } from '../../sections/header-footer-layout'
import { CHeaderFooterPart } from '../../sections/header-footer-part'
import { footerSlots, headerSlots, sectionFields } from '../../sections/section-changes'
import type { CSectionProps, HeaderFooterSlot } from '../../sections/section-props'
import { CParagraphProps, type Jc } from '../../text/props/paragraph-props'
import { ActionFlag, request, runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { settingFields } from '../document-settings'
import { findCursorPlace } from '../held-view'
import { currentText } from '../position-types'
import { insertPageNumberContent } from './header-page-number'

export type HeaderFooterKind = CHeaderFooterPart['kind']

const slotsOf = { header: headerSlots, footer: footerSlots } as const
export const sideOf = { header: 'headerReference', footer: 'footerReference' } as const

/**
 * Moves the cursor to the header or footer of a page. Creates it if there is none. Returns false if that is not
 * allowed.
 */
export function enterHeaderFooter(document: Document, page: number, kind: HeaderFooterKind): boolean {
  const { headersFooters } = document
  const shown = headersFooters.pages.get(page)
  if (!shown) return false
  const part = shown[kind]
  selectedDrawings(currentText(document))?.leave()
  document.removeSelection()
  if (part) showPart(document, part, page)
  else if (
    !runAction(document, DocumentAction.HeaderFooter, () => showPart(document, makePart(document, page, kind), page))
  )
    return false
  request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
  return true
}

/** Moves the cursor back to its previous position in the body. */
export function leaveToBody(document: Document): void {
  selectedDrawings(currentText(document))?.leave()
  leaveHeaderFooter(document.headersFooters)
  request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
}

/**
 * Moves the cursor to a header or footer. If it isn't shown on any page, the cursor moves to the one on the given page,
 * because a section that begins in the middle of a page has no first page of its own.
 */
function showPart({ headersFooters }: Document, part: CHeaderFooterPart, page: number): void {
  headersFooters.layOutChanged()
  const isShown = headersFooters.pagesOf(part).length > 0
  const shown = isShown ? part : (headersFooters.pages.get(page)?.[part.kind] ?? part)
  setCurrentPart(shown, page)
  moveCursorToStart(shown.content)
}

/** Returns a new header or footer with an empty paragraph, which isn't in the document yet. */
export function createPart({ headersFooters, styles }: Document, kind: HeaderFooterKind): CHeaderFooterPart {
  const part = new CHeaderFooterPart(headersFooters, kind)
  runWithoutHistory(() => {
    for (const paragraph of paragraphsOf(part.content)) {
      paragraph.pr = new CParagraphProps({ PStyle: styles.findIdByName(kind) }).share()
    }
  })
  return part
}

/** Returns the section with which a page begins, and the slot of its header or footer on that page. */
function placeOf(document: Document, page: number) {
  const index = document.getPageSection(page)
  if (index === undefined) return undefined
  return { index, section: document.sections.entries[index]!.section, slot: slotOfPage(document, page, index) }
}

/** Creates a header or footer for a page. Existing ones of earlier sections are not changed. */
function makePart(document: Document, page: number, kind: HeaderFooterKind): CHeaderFooterPart {
  const { section, slot } = placeOf(document, page)!
  return ownPart(document, section, kind, slot)
}

/**
 * Returns the header or footer that belongs to a section itself, and creates it if there is none. Must be called inside
 * an action.
 */
export function ownPart(
  document: Document,
  section: CSectionProps,
  kind: HeaderFooterKind,
  slot: HeaderFooterSlot,
): CHeaderFooterPart {
  const known = section[sideOf[kind]][slot]
  if (known) return known
  const part = createPart(document, kind)
  addPart(section, slot, part)
  return part
}

/** Gives a section its own header or footer. Must be called inside an action. */
export function addPart(section: CSectionProps, slot: HeaderFooterSlot, part: CHeaderFooterPart): void {
  slotsOf[part.kind][slot].set(section, part)
}

/**
 * Moves the cursor to the header or footer that its page shows after a change of page numbers. Otherwise, text would be
 * typed on another page. Must be called inside an action.
 */
export function followShownPart(document: Document): void {
  const { headersFooters } = document
  const { currentPart, currentPage } = headersFooters
  headersFooters.layOutChanged()
  const shown = currentPart && getPartOfPage(document, currentPage, currentPart.kind)
  if (!shown || shown === currentPart) return
  document.removeSelection()
  showPart(document, shown, currentPage)
}

// The following functions must be called inside an action. For those whose names begin with "set", the cursor must be
// in a header or footer.

/** Sets whether the first page of the section has its own header and footer. */
export function setDifferentFirstPage(document: Document, isOn: boolean): void {
  const { currentPart, currentPage } = document.headersFooters
  const place = currentPart && placeOf(document, currentPage)
  if (!place) return
  const { section, index } = place
  sectionFields.titlePg.set(section, isOn)
  let next: CHeaderFooterPart
  if (isOn) {
    next = ownPart(document, section, 'header', 'first')
    ownPart(document, section, 'footer', 'first')
  } else {
    const { entries } = document.sections
    let from = index
    while (from > 0 && !entries[from]!.section.headerReference.default) from--
    next = ownPart(document, entries[from]!.section, 'header', 'default')
  }
  showPart(document, next, currentPage)
}

/** Sets whether pages with even numbers have their own headers and footers. Applies to the whole document. */
export function setDifferentOddEven(document: Document, isOn: boolean): void {
  settingFields.evenAndOddHeaders.set(document, isOn)
  const { section } = document.sections.entries[0]!
  if (isOn) {
    ownPart(document, section, 'header', 'even')
    ownPart(document, section, 'footer', 'even')
  }
  const { first } = section.headerReference
  const part = first && section.settings.titlePg ? first : ownPart(document, section, 'header', 'default')
  showPart(document, part, document.headersFooters.currentPage)
}

/** Sets whether a section shows the header or footer of the previous section. If not, it gets its own copy. */
export function setLinkToPrevious(document: Document, isOn: boolean): void {
  const { currentPart, currentPage } = document.headersFooters
  const place = currentPart && placeOf(document, currentPage)
  if (!place || place.index === 0) return
  const { section, slot } = place
  const { kind } = currentPart
  const sectionPart = section[sideOf[kind]][slot]
  if (isOn === (sectionPart === undefined)) return
  if (isOn) {
    document.removeSelection()
    slotsOf[kind][slot].set(section, undefined)
    const inherited = document.sections.findPart(place.index, sideOf[kind], slot)
    const [first] = document.sections.entries
    showPart(document, inherited ?? ownPart(document, first!.section, kind, slot), currentPage)
  } else {
    const copy = currentPart.copy()
    slotsOf[kind][slot].set(section, copy)
    showPart(document, copy, currentPage)
  }
}

/** Adds a page number to the header or footer of the page with the cursor, or aligns the one that is there. */
export function addPageNumber(document: Document, kind: HeaderFooterKind, alignment: Jc): void {
  const { currentPage } = document.headersFooters
  const page = currentPage >= 0 ? currentPage : (findCursorPlace(document)?.page ?? document.columns[0]?.page ?? 0)
  const part = getPartOfPage(document, page, kind)
  if (part) insertPageNumberContent(document, part, alignment)
}

/** Returns the header or footer that a page shows, and creates it if there is none. Must be called inside an action. */
export function getPartOfPage(document: Document, page: number, kind: HeaderFooterKind): CHeaderFooterPart | undefined {
  const place = placeOf(document, page)
  return (
    place && (document.headersFooters.pages.get(page)?.[kind] ?? ownPart(document, place.section, kind, place.slot))
  )
}
