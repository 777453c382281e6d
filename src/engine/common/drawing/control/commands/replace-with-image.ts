import { drawingFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { addToGroup, type CShapeGroup, removeFromGroup } from '../../objects/shape/shape-group'
import { applyDrawingProps } from './apply-properties'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { createPicture } from './drawing-builders'
import { refitGroup } from './grouping'
import { zyl_CImgProperty } from './interface-records'
import { fittedBox, showOtherPicture } from './other-picture'
import {
  clearGroupSelection,
  clearSelection,
  getSelectedDrawings,
  isObjectProtected,
  selectDrawing,
  selectMember,
} from '../selection/selection'
import { writeFrame } from './written-frame'

/** Returns the drawing to replace. For a shape in a diagram, this is the whole diagram. */
function replacedFor(drawing: GraphicObjectBase): GraphicObjectBase {
  for (let { group } = drawing; group; { group } = group) if (group.kind === 'smartArt') return group
  return drawing
}

/**
 * Fills the selected picture placeholder of a diagram with a loaded picture. Returns false if no such placeholder is
 * selected.
 */
export function fillPicturePlace(controller: GraphicObjectsController, ImageUrl: string): boolean {
  const [selected] = getSelectedDrawings(controller)
  if (!selected?.group?.isPicturePlace(selected)) return false
  applyDrawingProps(controller, Object.assign(new zyl_CImgProperty(), { ImageUrl }))
  return true
}

/**
 * Replaces the first selected drawing with a loaded picture, without distortion. Instead of a shape, it is fitted into
 * the same box. An existing picture covers an equally large area, and is no longer cropped, but keeps its other
 * properties. A picture placeholder of a diagram is filled. Returns false if nothing is selected, if the selection is
 * protected, or if its lock isn't granted immediately.
 */
export function replaceSelectionWithImage(controller: GraphicObjectsController, imageId: string): boolean {
  const [selected] = getSelectedDrawings(controller)
  if (!selected || isObjectProtected(controller)) return false
  if (fillPicturePlace(controller, imageId)) return true
  const drawing = replacedFor(selected)
  const step = (): void => {
    if (drawing.kind !== 'picture') return putPictureFor(controller, drawing, imageId)
    showOtherPicture(controller.owner, drawing, imageId)
    if (drawing.group) refitGroup(drawing.group)
  }
  return runSelectionCommand(controller, step, { extra: [drawing] }) === true
}

function putPictureFor(controller: GraphicObjectsController, drawing: GraphicObjectBase, imageId: string): void {
  const { owner, activeGroup } = controller
  const { group, selectionPage: page } = drawing
  const { x, y, width: extX, height: extY } = fittedBox(drawing, imageId)
  const { rot, flipH, flipV } = drawing
  const picture = createPicture(imageId, extX, extY)
  if (group && activeGroup) {
    replaceMember(group, drawing, picture)
    writeFrame(picture, { x, y, extX, extY, rot, flipH, flipV })
    clearGroupSelection(activeGroup)
    selectMember(controller, activeGroup, picture, page)
    return
  }
  const position = owner.removeDrawing(drawing)
  clearSelection(controller)
  writeFrame(picture, { x, y, extX, extY, rot, flipH, flipV })
  owner.insertDrawing(picture, page, position < 0 ? undefined : position)
  selectDrawing(controller, picture, page)
}

function replaceMember(group: CShapeGroup, drawing: GraphicObjectBase, picture: GraphicObjectBase): void {
  const position = group.spTree.indexOf(drawing)
  removeFromGroup(group, drawing)
  drawingFields.deleted.set(drawing, true)
  addToGroup(group, picture, position)
}
