import { millimetresPerPixel } from '../../common/base/constants/units'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { getPictureFill, setPictureFill } from '../../common/drawing/objects/image-ids'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'
import { insertPictures } from './insert-drawing'
import { removeSelectedDrawings } from './remove-drawings'

/** The selected picture shows another one, or else a new one comes into the text. Sizes are in pixels. Part of a step. */
export function insertOrReplaceImage(manager: WordDrawingsManager, src: string, width: number, height: number): void {
  const [drawing] = getSelectedDrawings(manager)
  const fill = drawing?.kind === 'picture' ? getPictureFill(drawing)?.copy() : undefined
  if (!drawing || !fill) {
    if (drawing) removeSelectedDrawings(manager)
    insertPictures(manager, [{ src, Image: { width, height } }])
    return
  }
  fill.rasterImageId = src
  fill.srcRect = undefined
  setPictureFill(drawing, fill)
  transformFields.extX.set(drawing, width * millimetresPerPixel)
  transformFields.extY.set(drawing, height * millimetresPerPixel)
  // It stays selected on its own page.
  if (!drawing.group) holderOf(drawing)?.onDrawingResized()
}
