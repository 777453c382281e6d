import type { FillBox } from '../../graphics/renderer-base'
import { isNormalRotation } from '../format/rotation'
import { CTransform2D } from '../format/transform'
import { placeholderChain } from '../shape-text/placeholder-chain'
import type { DrawingParent } from './drawing-parent'
import { drawingFields, shapeFields } from './drawing-props'
import { hasFrame } from './drawing-transform'
import type { GraphicObjectBase } from './graphic-object-base'
import { CShapeGroup } from './shape/shape-group'

/** Places a drawing so that it fits an upright box on the page, in mm. A group that already has a size keeps it. */
export function setXfrmFromBounds(drawing: GraphicObjectBase, { x, y, width, height }: FillBox): void {
  const { x: offX, y: offY, extX, extY } = drawing
  const before = drawing.props.spPr.xfrm
  const xfrm = hasFrame(before) ? before.copy() : new CTransform2D({ offX, offY, extX, extY }).merge(before)
  const isUpright = isNormalRotation(xfrm.rot ?? 0)
  let [w, h] = [width, height]
  if (drawing instanceof CShapeGroup) {
    if (before.extX !== undefined && before.extY !== undefined) [w, h] = [before.extX, before.extY]
  } else {
    xfrm.extX = isUpright ? width : height
    xfrm.extY = isUpright ? height : width
  }
  xfrm.offX = isUpright ? x : x + w / 2 - h / 2
  xfrm.offY = isUpright ? y : y + h / 2 - w / 2
  shapeFields.xfrm.set(drawing, xfrm)
}

/**
 * Gives a frame to placeholders that have none and would not inherit one from `parent`. It is copied from the drawing
 * at the same index of `source`.
 */
export function fillMissingPlaceholderXfrm(
  target: readonly GraphicObjectBase[],
  source: readonly (GraphicObjectBase | undefined)[],
  parent: DrawingParent | undefined,
): void {
  target.forEach((drawing, index) => {
    if (!drawing.props.nonVisual.nvPr.ph || hasFrame(drawing.props.spPr.xfrm)) return
    const { parent: before } = drawing.props
    drawingFields.parent.put(drawing, parent)
    const hasPlace = placeholderChain(drawing).some(({ props }) => hasFrame(props.spPr.xfrm))
    drawingFields.parent.put(drawing, before)
    const xfrm = source[index]?.props.spPr.xfrm
    if (hasPlace || !xfrm || !hasFrame(xfrm)) return
    const { offX, offY, extX, extY } = xfrm
    shapeFields.xfrm.set(drawing, new CTransform2D({ offX, offY, extX, extY }))
  })
}
