import { history } from '../../common/base/history/history'
import type { CPresentation } from './presentation'
import { selectPages, setCurrentSlide } from './current-page'

/**
 * Lays out what has changed on the current page and its notes. Other pages are laid out when they are drawn. Tells the
 * view which pages look different.
 */
export function layOutChanges(presentation: CPresentation): void {
  history.getRecalcData()
  const { changedPages, currentPage, currentSlide, view } = presentation
  currentPage?.layOut()
  currentSlide?.notes?.layOut()
  history.resetRecalcIndex()

  const { havePagesMoved } = presentation
  presentation.havePagesMoved = presentation.isThemeChanged = false
  if (havePagesMoved) {
    stayInList(presentation)
    view?.pageListChanged()
  }
  if (changedPages.size === 0) return
  const changed = new Map(Array.from(changedPages, page => [page, page.takeChangedPart()]))
  changedPages.clear()
  view?.pagesChanged(changed)
}

/** Makes another page current if the current one is gone, and deselects pages that are gone. */
function stayInList(presentation: CPresentation): void {
  const { pages, currentIndex, currentPage, selectedPages } = presentation
  const here = new Set(pages)
  if (selectedPages.some(page => !here.has(page))) selectPages(presentation, selectedPages)
  const isHere = currentPage !== undefined && here.has(currentPage)
  if (isHere) presentation.editor?.currentPageChanged()
  else setCurrentSlide(presentation, Math.min(Math.max(currentIndex, 0), pages.length - 1))
}
