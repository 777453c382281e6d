import { history } from '../../common/base/history/history'
import type { CPresentation } from './presentation'
import { setCurrentSlide } from './current-page'

/**
 * Brings up to date what changes have marked since the last time: on the pages from which others take something, and on the one
 * that is shown. Other slides follow when somebody draws them. The view hears which pages look different.
 */
export function layOutChanges(presentation: CPresentation): void {
  history.getRecalcData()
  const { changedPages, slideMasters, notesMasters, currentPage, currentSlide, view } = presentation
  for (const master of slideMasters) {
    master.layOut()
    for (const layout of master.layouts) layout.layOut()
  }
  for (const master of notesMasters) master.layOut()
  currentPage?.layOut()
  currentSlide?.notes?.layOut()
  history.resetRecalcIndex()

  const { hasOtherPages } = presentation
  presentation.hasOtherPages = presentation.isThemeChanged = false
  if (hasOtherPages) {
    stayInList(presentation)
    view?.pageListChanged()
  }
  if (changedPages.size === 0) return
  const changed = new Set(changedPages)
  changedPages.clear()
  view?.pagesChanged(changed)
}

/** Something is current as long as there is anything, and nothing that is gone stays selected. */
function stayInList(presentation: CPresentation): void {
  const { pages, currentIndex, selectedPages } = presentation
  const here = new Set(pages)
  if (selectedPages.some(page => !here.has(page)))
    presentation.selectedPages = selectedPages.filter(page => here.has(page))
  const index = Math.min(Math.max(currentIndex, 0), pages.length - 1)
  if (index !== currentIndex) setCurrentSlide(presentation, index)
}
