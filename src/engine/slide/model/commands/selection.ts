import { selectAll as selectDrawings } from '../../../common/drawing/control/selection/selection'
import { selectPages } from '../current-page'
import { updateInterface } from '../interface-state'
import type { CPresentation } from '../presentation'

/**
 * Selects everything where the focus is: all pages in the list, all of the edited text, or all drawings on the page.
 */
export function selectAll(presentation: CPresentation): void {
  const { currentDrawings, focus, pages } = presentation
  if (focus === 'thumbnails') selectPages(presentation, pages)
  else if (currentDrawings) {
    selectDrawings(currentDrawings.controller)
    currentDrawings.controller.redrawOverlay()
  }
  updateInterface(presentation)
}
