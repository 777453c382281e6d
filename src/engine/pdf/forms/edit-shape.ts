/** Shapes with which form fields are moved and resized. While a form is edited, each field has one on top of it. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { CLineSpec } from '../../common/drawing/format/lines'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { drawingHolders } from '../document/page-object'
import { clearFill } from '../drawings/annotation-look'
import { layOutOnPage } from '../drawings/page-drawing'
import type { CPdfField } from './field'

const emuPerPoint = 12_700

export function createEditShape(field: CPdfField): Shape {
  const shape = new Shape()
  runWithoutHistory(() => {
    for (const lock of ['noRot', 'noTextEdit', 'noGrp'] as const) setLock(shape, lock, true)
  })
  drawingHolders.set(shape, field)
  return shape
}

/** Moves the shape to its field, without undo. */
export function updateEditShape(field: CPdfField, shape: Shape): void {
  const { page, bounds } = field
  if (!page) return
  const { left, top, right, bottom } = bounds
  const [offX, offY, extX, extY] = [left, top, right - left, bottom - top].map(length => length * millimetresPerPoint)
  runWithoutHistory(() => {
    if (shape.props.parent !== page) drawingFields.parent.put(shape, page)
    const xfrm = new CTransform2D({ offX, offY, extX, extY })
    const ln = new CLineSpec({ fill: solidFillFromRgb(90, 110, 160), w: emuPerPoint })
    const look = { geometry: presetGeometry('rect'), fill: clearFill(), ln }
    drawingFields.spPr.put(shape, new CShapeProps({ xfrm, ...look }).share())
    drawingFields.deleted.put(shape, false)
  })
  layOutOnPage(shape, page)
}

/** Returns the current rectangle of the shape, in points. This also works if the shape isn't laid out yet. */
export function rectOfShape({ props }: Shape): readonly number[] {
  const { offX = 0, offY = 0, extX = 0, extY = 0 } = props.spPr?.xfrm ?? {}
  return [offX, offY, offX + extX, offY + extY].map(length => length / millimetresPerPoint)
}
