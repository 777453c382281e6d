import { outermostOf } from '../../common/drawing/control/command-protocol'
import { refitGroup } from '../../common/drawing/control/grouping'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { memberSpace } from '../../common/drawing/objects/drawing-transform'
import { getPictureFill, setPictureFill } from '../../common/drawing/objects/image-ids'
import { controlFields } from '../controls/control-settings'
import { controlsAround } from '../controls/form-list'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'
import { availablePictureSize, insertPictures, sizeOfPicture, type ImageRecord } from './insert-drawing'
import { removeSelectedDrawings } from './remove-drawings'

/** The selected picture shows another one, as large as a new one would be, or else that comes into the text. Part of a step. */
export function insertOrReplaceImage(manager: WordDrawingsManager, image: ImageRecord): void {
  const { src, Image: size } = image
  const [drawing] = getSelectedDrawings(manager)
  const fill = drawing?.kind === 'picture' ? getPictureFill(drawing)?.copy() : undefined
  if (!drawing || !fill) {
    if (drawing) removeSelectedDrawings(manager)
    insertPictures(manager, [image])
    return
  }
  // In a content control, it was there only to ask for another one.
  for (const control of controlsAround(holderOf(outermostOf(drawing))?.run)) {
    controlFields.isPlaceholderShown.set(control, undefined)
  }
  // What nobody read may be another form of the old picture.
  setPictureFill(drawing, Object.assign(fill, { rasterImageId: src, srcRect: undefined, unread: undefined }))
  if (size) {
    const { width, height } = sizeOfPicture(size, availablePictureSize(manager).width)
    const { cx, cy } = memberSpace(drawing.group)
    if (drawing.rot !== 0 && !drawing.group) {
      // The middle is what a turned picture seems to stand at.
      transformFields.offX.set(drawing, drawing.x + (drawing.extX - width) / 2)
      transformFields.offY.set(drawing, drawing.y + (drawing.extY - height) / 2)
    }
    transformFields.extX.set(drawing, width / cx)
    transformFields.extY.set(drawing, height / cy)
  }
  // It stays selected on its own page.
  if (drawing.group) refitGroup(drawing.group)
  manager.owner.placed([outermostOf(drawing)], 'resize')
}
