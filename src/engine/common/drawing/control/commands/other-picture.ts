import type { FillBox } from '../../../graphics/renderer-base'
import { imageLoader } from '../../../images/image-loader'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getPictureFill, setPictureFill } from '../../objects/picture/image-ids'
import type { DrawingOwner } from '../owner'
import { getCornerBounds } from '../selection/selection-bounds'
import { keepAtEdges } from '../text/keep-on-page'
import { copyFrame } from '../tracks/box-track'
import { writeFrame } from './written-frame'

interface Size {
  readonly width: number
  readonly height: number
}

/** Returns the largest box in the middle of a drawing that has the proportions of a loaded picture. */
export function fittedBox({ x, y, extX, extY }: GraphicObjectBase, imageId: string): FillBox {
  const natural = imageLoader.getNaturalSize(imageId) ?? { width: extX, height: extY }
  const factor = Math.min(extX / natural.width, extY / natural.height)
  const [width, height] = [natural.width * factor, natural.height * factor]
  return { x: x + (extX - width) / 2, y: y + (extY - height) / 2, width, height }
}

/**
 * Shows another loaded picture in a picture, not cropped and without distortion. It covers an equally large area around
 * the same middle, but stays on its page, and at an edge that it has touched. Part of a running undo step. If the picture
 * is in a group, the caller must call `refitGroup` afterwards.
 */
export function showOtherPicture(owner: DrawingOwner, drawing: GraphicObjectBase, imageId: string): void {
  showInSameBox(drawing, imageId)
  const { x, y, extX, extY } = drawing
  const natural = imageLoader.getNaturalSize(imageId) ?? { width: extX, height: extY }
  const before = getCornerBounds(drawing)
  // Sheets have no page size.
  const sheet = { width: owner.rightEdge ?? Infinity, height: Infinity }
  const page = owner.getPageSize?.(drawing) ?? owner.size ?? sheet
  const { width, height } = sizeInsteadOf(drawing, natural, page)
  const place = { x: x + (extX - width) / 2, y: y + (extY - height) / 2 }
  writeFrame(drawing, { ...copyFrame(drawing), ...place, extX: width, extY: height })
  if (drawing.group) return
  drawing.recalculate()
  keepAtEdges(page, drawing, before)
}

/**
 * Returns the size of a picture with the proportions of `natural` that replaces a drawing. It covers an equally large
 * area, but is only larger than the `room` if the drawing was, too.
 */
export function sizeInsteadOf(drawing: GraphicObjectBase, natural: Size, room: Size): Size {
  const { extX, extY, transform } = drawing
  const before = getCornerBounds(drawing)
  const { w, h } = getCornerBounds({ extX: natural.width, extY: natural.height, transform })
  const factor = Math.min(
    Math.sqrt((extX * extY) / (natural.width * natural.height)),
    Math.max(room.width, before.w) / w,
    Math.max(room.height, before.h) / h,
  )
  return { width: natural.width * factor, height: natural.height * factor }
}

/** Shows another picture in a picture, not cropped and in the same box. Part of a running undo step. */
export function showInSameBox(drawing: GraphicObjectBase, rasterImageId: string): void {
  const fill = getPictureFill(drawing)
  // Unread records of the fill are dropped, because they can contain the old picture in a different form.
  if (fill)
    setPictureFill(drawing, Object.assign(fill.copy(), { rasterImageId, srcRect: undefined, unread: undefined }))
}
