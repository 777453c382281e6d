import { cancelGesture } from '../../common/drawing/control/controller'
import { updateInterface } from './interface-state'
import type { MasterSlide } from './master-slide'
import { loadPicturesOn } from './page-pictures'
import type { CPresentation } from './presentation'
import type { Slide } from './slide'
import type { SlidePage } from './slide-page'

/**
 * Makes another page of the list the current one. The `index` -1 shows none. Returns whether another page has become
 * current.
 */
export function setCurrentSlide(presentation: CPresentation, index: number): boolean {
  const { pages, currentPage, currentDrawings: drawings, view } = presentation
  const page = pages[index]
  if (!page && index >= 0 && pages.length > 0) return false
  const isOther = page !== currentPage
  if (isOther) {
    if (drawings && !drawings.controller.isIdle) cancelGesture(drawings.controller)
    presentation.currentPage = page
    if (presentation.focus === 'notes') presentation.focus = 'slide'
    if (page && !presentation.selectedPages.includes(page)) selectPages(presentation, [page])
    page?.layOut()
    view?.currentPageChanged()
  }
  presentation.lastMaster = presentation.currentSlide?.master ?? presentation.lastMaster
  if (isOther) presentation.editor?.currentPageChanged()
  if (isOther || !page) updateInterface(presentation)
  return isOther && page !== undefined
}

/** Makes a slide the current page, also while masters and layouts are edited. */
export function showSlide(presentation: CPresentation, slide: Slide): void {
  setMasterView(presentation, false)
  setCurrentSlide(presentation, slide.index)
}

/** Selects pages in the list. Pages that are not in the list are ignored. */
export function selectPages(presentation: CPresentation, pages: Iterable<SlidePage>): void {
  const selected = new Set(pages)
  presentation.selectedPages = presentation.pages.filter(page => selected.has(page))
  if (presentation.selectedPages.length > 1) loadPicturesOn(presentation.selectedPages)
  presentation.view?.selectedPagesChanged()
}

/** Returns the pages that commands apply to: those selected in the list, else the current one. */
export function getTargetPages({ selectedPages, currentPage }: CPresentation): readonly SlidePage[] {
  return selectedPages.length === 0 && currentPage ? [currentPage] : selectedPages
}

/** Returns the master whose layouts and colours are offered. */
export function getCurrentMaster({ currentPage, lastMaster, slideMasters }: CPresentation): MasterSlide | undefined {
  const found = currentPage && slideMasters.find(master => master === currentPage || master === masterOf(currentPage))
  return found ?? slideMasters.find(master => master === lastMaster) ?? slideMasters[0]
}

const masterOf = (page: SlidePage): SlidePage | undefined => {
  const above = page.placeholderSource
  return above && (masterOf(above) ?? above)
}

/** Shows the masters with their layouts, starting with the layout of the current slide, or the slides again. */
export function setMasterView(presentation: CPresentation, isOn: boolean): void {
  if (presentation.isMasterView === isOn) return
  const layout = presentation.currentSlide?.layout
  presentation.isMasterView = isOn
  presentation.havePagesMoved = true
  setCurrentSlide(presentation, layout ? Math.max(presentation.pages.indexOf(layout), 0) : 0)
}
