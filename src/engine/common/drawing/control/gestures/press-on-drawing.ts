import { isPointInSelection } from '../../../../word/blocks/container-hit-tests'
import { PointerSelection } from '../../../../word/blocks/pointer-selection'
import { pointerState } from '../../../input/pointer-state'
import { hitInBoundingRect } from '../../objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getPictureFill } from '../../objects/picture/image-ids'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { columnAt } from '../../shape-text/shape-text-hits'
import { CTableFrame } from '../../objects/table-frame'
import { outermostOf } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { getHyperlinkAt } from '../commands/hyperlink-commands'
import { EventMode, textPressOf, type DrawingPointer, type PointerAnswer, type PressPlace } from './pointer-state'
import {
  clearGroupSelection,
  clearInnerSelection,
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../selection/selection'
import { CPreMoveState } from '../states/pre-move'
import { CTextSelectState } from '../states/text-select'
import { startTextEditOfSelection } from '../text/text-editing'
import { getTextTargetDrawing, syncTextCursor, textOf } from '../text/text-target'

declare module '../../../editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the user has pressed a placeholder to choose a picture for it. Still runs inside the handling of the
     * tap.
     */
    zyl_onPicturePlace: []
  }
}

const isPlain = ({ ctrl, shift }: DrawingPointer): boolean => !ctrl && !shift

/**
 * Handles a press on the body of a drawing: selects it and prepares a drag. If the drawing is in a group that isn't
 * entered, its outermost group is used instead. With Ctrl or Shift, if other drawings are selected, it changes nothing
 * and returns the id of the drawing, which the caller then adds to the selection.
 */
export function handleBodyHit(
  controller: GraphicObjectsController,
  hit: GraphicObjectBase,
  place: PressPlace,
): PointerAnswer {
  const { pointer, x, y, page } = place
  const outer = outerGroupOf(hit)
  const group = outer === controller.activeGroup ? outer : undefined
  const drawing = group ? hit : (outer ?? hit)
  const selected = group?.selection.selectedDrawings ?? controller.selectedDrawings
  const wasSelected = selected.includes(drawing)
  const isCursor = controller.eventMode === EventMode.Cursor
  const answer = { objectId: drawing.id, cursor: 'move' }
  if (!isPlain(pointer) && selected.length > (wasSelected ? 1 : 0)) return isCursor ? false : answer
  if (isCursor) return answer

  // If several drawings are selected, they are dragged together. Without a drag, only this one stays selected.
  const isOneOfSeveral = wasSelected && selected.length > 1
  const wasEntered = drawing === controller.activeGroup
  if (!isOneOfSeveral) selectAlone(controller, drawing, page, group)
  else if (!group) clearInnerSelection(controller)
  syncTextCursor(controller)
  const isDoubleClick = pointer.clickCount > 1 && !pointer.isFinger && !pointer.isResting && isPlain(pointer)
  const isOpened = isDoubleClick && openDrawing(controller, drawing)
  if (!isOpened) {
    const entersGroup = drawing instanceof CShapeGroup && !wasEntered
    controller.setPointerState(
      new CPreMoveState(controller, { drawing, wasSelected, entersGroup, x, y, page, release: releaseOnDrawing }),
    )
  }
  controller.redrawOverlay()
  return true
}

/** Returns the outermost group of a member, or undefined if the drawing isn't in a group. */
function outerGroupOf(drawing: GraphicObjectBase): CShapeGroup | undefined {
  const outermost = outermostOf(drawing)
  return outermost instanceof CShapeGroup && outermost !== drawing ? outermost : undefined
}

/** Selects only this drawing. If it is a member of `group`, that group is entered. */
export function selectAlone(
  controller: GraphicObjectsController,
  drawing: GraphicObjectBase,
  page: number,
  group?: CShapeGroup,
): void {
  if (group && group === controller.activeGroup) clearGroupSelection(group)
  else clearSelection(controller)
  if (group) selectMember(controller, group, drawing, page)
  else selectDrawing(controller, drawing, page)
}

/** Handles a second tap or a double click. Returns whether it has a meaning for the drawing. */
function openDrawing(controller: GraphicObjectsController, drawing: GraphicObjectBase): boolean {
  const { canEdit, events } = controller.owner
  if (canEdit && drawing.group?.isPicturePlace(drawing) && !getPictureFill(drawing)) {
    pointerState.hasOpenedDialog = true
    events?.raise('zyl_onPicturePlace')
    return true
  }
  if (controller.owner.openDrawing?.(drawing)) return true
  if (startTextEditOfSelection(controller) === 0) return false
  syncTextCursor(controller)
  return true
}

/** Handles the end of a press without a drag, on a drawing that was selected before. */
function releaseOnDrawing(controller: GraphicObjectsController, drawing: GraphicObjectBase, place: PressPlace): void {
  const { pointer, page } = place
  const group = outerGroupOf(drawing)
  const selected = group?.selection.selectedDrawings ?? controller.selectedDrawings
  if (selected.length > 1) selectAlone(controller, drawing, page, group)
  else if (pointer.isFinger && pointer.button === 'left') {
    const text = textOf(drawing)
    if (text && !drawing.innerSelection) {
      // The first of two quick taps has only selected the drawing, so this is a single click in the text.
      placeCursor(controller, drawing, { ...place, pointer: { ...pointer, clickCount: 1 } })?.release()
      controller.setPointerState()
    } else openDrawing(controller, drawing)
  }
}

/**
 * Whether a press in a text only opens a menu for the selected drawings: a right click, or a long press if there are
 * several. In the text of a single drawing, a long press selects a word.
 */
function isMenuPress(controller: GraphicObjectsController, { button, isResting }: DrawingPointer): boolean {
  return button === 'right' || (isResting === true && getSelectedDrawings(controller).length > 1)
}

/** Handles a press in the text of a drawing: places the cursor, and prepares selecting text with the pointer. */
export function handleTextHit(
  controller: GraphicObjectsController,
  drawing: GraphicObjectBase,
  place: PressPlace,
): PointerAnswer {
  const { pointer, x, y } = place
  const isTarget = getTextTargetDrawing(controller) === drawing
  const isMenuOfDrawings = (outerGroupOf(drawing) ?? drawing).selected && isMenuPress(controller, pointer)
  // The first tap of a finger selects the drawing, so that it can be moved.
  if (!isTarget && (pointer.isFinger || isMenuOfDrawings)) return handleBodyHit(controller, drawing, place)
  if (controller.eventMode === EventMode.Cursor) {
    const isText = drawing instanceof CTableFrame
    const text = textOf(drawing)
    const hyperlink = text && getHyperlinkAt(text, x, y)
    return { objectId: drawing.id, cursor: 'text', ...(isText && { isText }), ...(hyperlink && { hyperlink }) }
  }
  const selection = placeCursor(controller, drawing, place)
  controller.setPointerState(new CTextSelectState(controller, { drawing, selection, x, y, button: pointer.button }))
  return true
}

function placeCursor(
  controller: GraphicObjectsController,
  drawing: GraphicObjectBase,
  { pointer, x, y, page }: PressPlace,
): PointerSelection | undefined {
  const group = outerGroupOf(drawing)
  if (getTextTargetDrawing(controller) !== drawing) {
    selectAlone(controller, drawing, page, group)
    if (group) group.selection.activeText = drawing
    else controller.activeText = drawing
  }
  const options = textPressOf(pointer)
  const text = drawing instanceof CTableFrame ? drawing.content : textOf(drawing)
  const column = text ? columnAt(text, x, y) : 0
  // A right click on selected text keeps the selection, because the menu refers to it.
  const isKept = pointer.button === 'right' && text !== undefined && isPointInSelection(text, x, y, column)
  let selection: PointerSelection | undefined
  if (drawing instanceof CTableFrame) {
    const mayResize = controller.owner.canEdit && pointer.button === 'left'
    selection = drawing.startTableSelection({ ...options, isRightButton: isKept, mayResize }, x, y)
  } else if (text && !isKept) {
    selection = new PointerSelection(text)
    selection.press(x, y, column, options)
  }
  syncTextCursor(controller)
  controller.redrawOverlay()
  controller.owner.selectionChanged()
  return selection
}

/** Whether a press hits the frame of a selected drawing. The frame can be dragged even while the text is edited. */
export function hitSelectedFrame(drawing: GraphicObjectBase, x: number, y: number): boolean {
  return drawing.selected && hitInBoundingRect(drawing, x, y)
}
