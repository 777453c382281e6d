import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import { registerDrawingRules } from '../../common/drawing/objects/drawing-rules'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape-group'
import { forgetLayout } from '../blocks/container-layout'
import { paragraphsOf } from '../blocks/container-selection'

/** Text that shows the number of its page is laid out again. That follows from the layout, and is no change of the document. */
function updatePageNumbers(drawing: GraphicObjectBase): void {
  const shapes = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
  for (const shape of shapes) {
    const text = shape instanceof Shape ? shape.textBox : undefined
    const showsPage = text && paragraphsOf(text).some(({ lines }) => lines.some(({ isBoundToPage }) => isBoundToPage))
    if (!text || !showsPage) continue
    forgetLayout(text)
    shape.markStale(StaleAfter.Text)
    shape.recalculate()
  }
}

registerDrawingRules({ setPage: updatePageNumbers })
