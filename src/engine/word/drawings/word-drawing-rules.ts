import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import { registerDrawingRules } from '../../common/drawing/objects/drawing-rules'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { forgetLayout } from '../blocks/container-layout'
import { moveContainerToPage } from '../blocks/page-moves'

/**
 * Sets the page of a drawing and of its text. The undo history doesn't record the page, because it follows from the
 * layout.
 */
function setPage(drawing: GraphicObjectBase, page: number): void {
  for (const shape of leavesOf(drawing)) {
    shape.page = page
    const text = shape instanceof Shape ? shape.textContent : undefined
    if (!text || moveContainerToPage(text, page)) continue
    forgetLayout(text)
    shape.markStale(StaleAfter.Text)
    shape.recalculate()
  }
}

registerDrawingRules({ setPage })
