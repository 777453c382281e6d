import { cancelGesture } from '../../common/drawing/control/controller'
import { updateInterface } from './interface-state'
import type { CPresentation } from './presentation'

/** Shows another page of the list; -1 shows none. Answers whether the current one is another now. */
export function setCurrentSlide(presentation: CPresentation, index: number): boolean {
  const { pages, currentIndex, currentDrawings: drawings, view } = presentation
  if (index < 0 || pages.length === 0) {
    presentation.currentIndex = -1
    updateInterface(presentation)
    return false
  }
  const isOther = index !== currentIndex && index < pages.length
  if (isOther) {
    if (drawings && !drawings.controller.isIdle) cancelGesture(drawings.controller)
    presentation.currentIndex = index
    if (presentation.focus === 'notes') presentation.focus = 'slide'
    presentation.currentPage?.layOut()
    view?.currentPageChanged()
  }
  presentation.lastMaster = presentation.currentSlide?.master ?? presentation.lastMaster
  if (!isOther) return false
  presentation.editor?.currentPageChanged()
  updateInterface(presentation)
  return true
}
