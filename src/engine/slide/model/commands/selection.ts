import { selectAll as selectDrawings } from '../../../common/drawing/control/selection'
import { selectPages } from '../current-page'
import { updateInterface } from '../interface-state'
import type { CPresentation } from '../presentation'

/** Everything that has the focus: the pages of the list, the text that is edited, or the drawings of the page. */
export function selectAll(presentation: CPresentation): void {
  const { currentDrawings, focus, pages } = presentation
  if (focus === 'thumbnails') selectPages(presentation, pages)
  else if (currentDrawings) {
    selectDrawings(currentDrawings.controller)
    currentDrawings.controller.redrawOverlay()
  }
  updateInterface(presentation)
}
