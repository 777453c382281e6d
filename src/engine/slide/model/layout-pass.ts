import { history } from '../../common/base/history/history'
import type { CPresentation } from './presentation'
import { selectPages, setCurrentSlide } from './current-page'

/**
 * Brings up to date what changes have marked since the last time on the page that is shown. Others follow when somebody draws
 * them, or what stands on them. The view hears which pages look different.
 */
export function layOutChanges(presentation: CPresentation): void {
  history.getRecalcData()
  const { changedPages, currentPage, currentSlide, view } = presentation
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
  const changed = new Map(Array.from(changedPages, page => [page, page.takeChangedPart()]))
  changedPages.clear()
  view?.pagesChanged(changed)
}

/** Something is current as long as there is anything, and nothing that is gone stays selected. */
function stayInList(presentation: CPresentation): void {
  const { pages, currentIndex, currentPage, selectedPages } = presentation
  const here = new Set(pages)
  if (selectedPages.some(page => !here.has(page))) selectPages(presentation, selectedPages)
  const isHere = currentPage !== undefined && here.has(currentPage)
  if (isHere) presentation.editor?.currentPageChanged()
  else setCurrentSlide(presentation, Math.min(Math.max(currentIndex, 0), pages.length - 1))
}
