import { VerticalText } from '../../base/constants/drawing-codes'
import { normalizeAngle } from '../format/rotation'
import { CTransform2D } from '../format/transform'
import { drawingFields } from './drawing-props'
import { unitsPerRadian } from './ellipse-arc'
import type { Shape } from './shape'
import { textBodyFields } from './shape-text-body'

/**
 * The text stands inside of the shape again, after somebody else has laid it out: its rotation becomes that of the body, or
 * vertical text.
 */
export function applyTextXfrm(shape: Shape): void {
  const { txXfrm, txBody } = shape.props
  if (!txXfrm.hasAny()) return
  const { rot } = txXfrm
  if (rot !== undefined && txBody) {
    const angle = normalizeAngle(rot)
    const quarter = Math.floor((2 * angle) / Math.PI + 0.5) % 4
    const bodyPr = txBody.props.bodyPr.copy()
    if (quarter === 1) bodyPr.vert = VerticalText.vert
    else if (quarter === 3) bodyPr.vert = VerticalText.vert270
    else bodyPr.rot = Math.floor(angle * unitsPerRadian + 0.5)
    textBodyFields.bodyPr.set(txBody, bodyPr)
  }
  drawingFields.txXfrm.set(shape, new CTransform2D())
}
