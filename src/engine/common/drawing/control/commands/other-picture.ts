import type { FillBox } from '../../../graphics/renderer-base'
import { imageLoader } from '../../../images/image-loader'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getPictureFill, setPictureFill } from '../../objects/picture/image-ids'
import { copyFrame } from '../tracks/box-track'
import { refitGroup } from './grouping'
import { writeFrame } from './written-frame'

/** Returns the largest box in the middle of a drawing that has the proportions of a loaded picture. */
export function fittedBox({ x, y, extX, extY }: GraphicObjectBase, imageId: string): FillBox {
  const natural = imageLoader.getNaturalSize(imageId) ?? { width: extX, height: extY }
  const factor = Math.min(extX / natural.width, extY / natural.height)
  const [width, height] = [natural.width * factor, natural.height * factor]
  return { x: x + (extX - width) / 2, y: y + (extY - height) / 2, width, height }
}

/** Shows another loaded picture in a picture, not cropped and without distortion. Part of a running undo step. */
export function showOtherPicture(drawing: GraphicObjectBase, rasterImageId: string): void {
  const { x, y, width: extX, height: extY } = fittedBox(drawing, rasterImageId)
  const fill = getPictureFill(drawing)
  // Unread records of the fill are dropped, because they can contain the old picture in a different form.
  if (fill)
    setPictureFill(drawing, Object.assign(fill.copy(), { rasterImageId, srcRect: undefined, unread: undefined }))
  writeFrame(drawing, { ...copyFrame(drawing), x, y, extX, extY })
  if (drawing.group) refitGroup(drawing.group)
}
