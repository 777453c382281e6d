import { StaleAfter } from '../../common/drawing/objects/drawing-staleness'
import { registerDrawingRules } from '../../common/drawing/objects/drawing-rules'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape-group'
import { forgetLayout } from '../blocks/container-layout'
import { moveContainerToPage } from '../blocks/page-moves'

/** Its text learns of the page that it stands on. That follows from the layout, and is no change of the document. */
function setPage(drawing: GraphicObjectBase, page: number): void {
  const shapes = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
  for (const shape of shapes) {
    shape.page = page
    const text = shape instanceof Shape ? shape.textBox : undefined
    if (!text || moveContainerToPage(text, page)) continue
    forgetLayout(text)
    shape.markStale(StaleAfter.Text)
    shape.recalculate()
  }
}

registerDrawingRules({ setPage })
