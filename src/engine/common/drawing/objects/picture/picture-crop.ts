import { imageLoader } from '../../../images/image-loader'
import { CRelativeRect } from '../../format/fills'
import type { GraphicObjectBase } from '../graphic-object-base'
import { getPictureFill, setPictureFill } from './image-ids'

const wholePicture = new CRelativeRect({ l: 0, t: 0, r: 100, b: 100 }).share()

/**
 * Prepares the picture of a drawing for cropping, which requires that it is neither tiled nor stretched into a part of
 * the drawing.
 */
export function prepareFillForCrop(drawing: GraphicObjectBase): void {
  const picture = getPictureFill(drawing)
  if (!picture || (picture.srcRect && !picture.tile && !picture.stretch)) return
  const prepared = picture.copy()
  // Stretching over the whole drawing is the default for pictures, so an earlier crop is kept.
  if (picture.tile || picture.stretch?.fillRect || !picture.srcRect) prepared.srcRect = wholePicture
  prepared.tile = undefined
  prepared.stretch = undefined
  setPictureFill(drawing, prepared)
}

/** Shows the whole picture in its proportions, with empty margins. */
export function cropToFit(drawing: GraphicObjectBase): void {
  crop(drawing, (scaledHeight, height) => scaledHeight <= height)
}

/** Makes the picture cover the whole drawing, so that two of its sides are cut off. */
export function cropToFill(drawing: GraphicObjectBase): void {
  crop(drawing, (scaledHeight, height) => scaledHeight >= height)
}

/**
 * Crops the picture so that it becomes as wide or as high as the drawing. `keepsWidth` returns whether it becomes as
 * wide. It receives the height that the picture would then have, and the height of the drawing.
 */
function crop(drawing: GraphicObjectBase, keepsWidth: (scaledHeight: number, height: number) => boolean): void {
  const picture = getPictureFill(drawing)
  const natural = imageLoader.getNaturalSize(picture?.rasterImageId ?? '')
  if (!picture || !natural) return
  drawing.recalculate()
  const { w = drawing.extX, h = drawing.extY } = drawing.calculatedGeometry?.getBounds({ onlyFilled: true }) ?? {}
  if (!(w > 0 && h > 0)) return
  const scaledHeight = (w * natural.height) / natural.width
  const scaledWidth = (h * natural.width) / natural.height
  const cropped = picture.copy()
  if (keepsWidth(scaledHeight, h)) {
    const t = (-100 * (h - scaledHeight)) / 2 / scaledHeight
    cropped.srcRect = new CRelativeRect({ l: 0, t, r: 100, b: 100 - t })
  } else {
    const l = (-100 * (w - scaledWidth)) / 2 / scaledWidth
    cropped.srcRect = new CRelativeRect({ l, t: 0, r: 100 - l, b: 100 })
  }
  setPictureFill(drawing, cropped)
}
