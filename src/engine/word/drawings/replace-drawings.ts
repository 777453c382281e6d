import { millimetresPerPixel } from '../../common/base/constants/units'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { refitGroup } from '../../common/drawing/control/commands/grouping'
import { sizeInsteadOf } from '../../common/drawing/control/commands/other-picture'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import { distanceToEdge } from '../../common/drawing/control/text/keep-on-page'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { memberSpace } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { getPictureFill, setPictureFill } from '../../common/drawing/objects/picture/image-ids'
import { controlFields } from '../controls/control-settings'
import { controlsAround } from '../controls/form-list'
import { setControlPicture } from '../controls/picture-form'
import { keepsRemovedContent } from '../controls/tracked-removal'
import { graphicOf, holderOf } from './drawing-holders'
import { selectOnly } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { insertPictures, roomOnPage, type ImageRecord } from './insert-drawing'
import { removeSelectedDrawings } from './remove-drawings'

/**
 * Replaces the selected picture. The new one covers an equally large area, if it has room there. If no picture is
 * selected, a new one is inserted instead of the selection. While changes are tracked, an inline picture in a picture
 * control stays behind the new one and is marked as removed. Part of the caller's undo step.
 */
export function insertOrReplaceImage(manager: WordDrawingsManager, image: ImageRecord): void {
  const { src, Image: size } = image
  const [drawing] = getSelectedDrawings(manager)
  const fill = drawing?.kind === 'picture' ? getPictureFill(drawing)?.copy() : undefined
  if (!drawing || !fill) {
    if (drawing) removeSelectedDrawings(manager)
    insertPictures(manager, [image])
    return
  }
  const holder = holderOf(outermostOf(drawing))
  const controls = controlsAround(holder?.run)
  const [innermost] = controls
  const isWholeContent = innermost?.settings.isPicture && holder?.isInline && !drawing.group
  // A picture without a size of its own counts as a square.
  const inMillimetres = (side: number): number => Math.max(side, 1) * millimetresPerPixel
  const natural = size && { width: inMillimetres(size.width), height: inMillimetres(size.height) }
  if (natural && isWholeContent && keepsRemovedContent(innermost)) {
    const graphic = graphicOf(setControlPicture(innermost, src, natural))
    if (graphic) selectOnly(manager, graphic)
    return
  }
  // The picture may have been the placeholder of a content control.
  for (const control of controls) {
    controlFields.isPlaceholderShown.set(control, undefined)
  }
  // Unread data is removed, because it may contain the old picture in another format.
  setPictureFill(drawing, Object.assign(fill, { rasterImageId: src, srcRect: undefined, unread: undefined }))
  if (natural) {
    const { width, height } = sizeInsteadOf(drawing, natural, roomOnPage(manager))
    const { cx, cy } = memberSpace(drawing.group)
    if (!drawing.group) {
      // A rotated picture keeps its middle, and any other one its upper edge.
      const isRotated = drawing.rot !== 0
      const x = isRotated ? (drawing.extX - width) / 2 : shiftInColumn(manager, drawing, width)
      if (x !== 0) transformFields.offX.set(drawing, drawing.x + x)
      if (isRotated) transformFields.offY.set(drawing, drawing.y + (drawing.extY - height) / 2)
    }
    transformFields.extX.set(drawing, width / cx)
    transformFields.extY.set(drawing, height / cy)
  }
  if (drawing.group) refitGroup(drawing.group)
  manager.owner.placed([outermostOf(drawing)], 'resize')
}

/**
 * Returns by how much a floating picture has to move to the right when it gets another width. It stays at an edge of its
 * column, and otherwise keeps its middle. Aligned pictures are placed by the layout.
 */
function shiftInColumn({ layout }: WordDrawingsManager, drawing: GraphicObjectBase, width: number): number {
  const holder = holderOf(drawing)
  const { column } = (holder && !holder.isInline && layout.getAnchorLayout(holder)) || {}
  if (!holder || !column || holder.placement.PositionH?.Align) return 0
  const start = holder.x - column.left
  const shift = (drawing.extX - width) / 2
  const moved = [start + shift, start + shift + width] as const
  return shift + distanceToEdge(moved, [start, start + drawing.extX], column.right - column.left)
}
