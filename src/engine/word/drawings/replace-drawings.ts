import { millimetresPerPixel } from '../../common/base/constants/units'
import { outermostOf } from '../../common/drawing/control/command-protocol'
import { refitGroup } from '../../common/drawing/control/grouping'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { getPictureFill, setPictureFill } from '../../common/drawing/objects/image-ids'
import type { WordDrawingsManager } from './drawings-manager'
import { insertPictures, type ImageRecord } from './insert-drawing'
import { removeSelectedDrawings } from './remove-drawings'

/** The selected picture shows another one, or else a new one comes into the text. Part of a step. */
export function insertOrReplaceImage(manager: WordDrawingsManager, image: ImageRecord): void {
  const { src, Image: size } = image
  const [drawing] = getSelectedDrawings(manager)
  const fill = drawing?.kind === 'picture' ? getPictureFill(drawing)?.copy() : undefined
  if (!drawing || !fill) {
    if (drawing) removeSelectedDrawings(manager)
    insertPictures(manager, [image])
    return
  }
  fill.rasterImageId = src
  fill.srcRect = undefined
  setPictureFill(drawing, fill)
  if (size) {
    transformFields.extX.set(drawing, size.width * millimetresPerPixel)
    transformFields.extY.set(drawing, size.height * millimetresPerPixel)
  }
  // It stays selected on its own page.
  if (drawing.group) refitGroup(drawing.group)
  manager.owner.placed([outermostOf(drawing)], 'resize')
}
