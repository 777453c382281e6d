import { isNormalRotation } from '../../common/drawing/format/rotation'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { applyImageSize } from '../../common/drawing/objects/drawing-size'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { PictureRoom } from './insert-drawing'

/** Makes a drawing that is larger than the room smaller, in proportion, and returns it. */
export function fitDrawing(drawing: GraphicObjectBase, room: PictureRoom): GraphicObjectBase {
  const { extX = 0, extY = 0, rot = 0 } = drawing.getFrame()
  const [across, down] = isNormalRotation(rot) ? [extX, extY] : [extY, extX]
  const factor = Math.min(room.width / across, room.height / down)
  if (!(factor < 1)) return drawing
  const [width, height] = [extX * factor, extY * factor]
  // The coordinates inside a diagram always match its size.
  if (drawing.kind === 'smartArt') {
    applyImageSize(drawing, { width, height })
    transformFields.chExtX.set(drawing, width)
    transformFields.chExtY.set(drawing, height)
  }
  transformFields.extX.set(drawing, width)
  transformFields.extY.set(drawing, height)
  return drawing
}
