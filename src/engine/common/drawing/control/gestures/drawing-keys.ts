/*
 * Turns a key press into a change of the selection, of edited text or of the selected drawings,
 * and reports whether the key was used. The checks run in a fixed order: a running gesture comes
 * first, then an empty selection, Escape, letters with a command key, and last the choice between
 * text and whole drawings. Typing keys change text through one shared text command, while steps
 * that only move the cursor or change the selection refresh the display themselves.
 */
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { getCurrentParagraph } from '../../../../word/blocks/container-cursor'
import { isSelectionUse } from '../../../../word/blocks/container-selection'
import { addRows } from '../../../../word/blocks/container-table-commands'
import { addToParagraph } from '../../../../word/blocks/container-typing'
import { addNewParagraph } from '../../../../word/blocks/enter-and-delete'
import { changeIndentLevel } from '../../../../word/blocks/format-commands'
import {
  cursorMoveOf,
  keyInText,
  lookOfLetter,
  moveToCellBeside,
  removeBesideCursor,
  type KeyPress,
} from '../../../../word/blocks/text-keys'
import { BreakKind, type Direction } from '../../../../word/text/item-contract'
import { compiledProps } from '../../../../word/text/paragraph/compiled-props'
import { isCursorAtStart } from '../../../../word/text/cursor/paragraph-selection'
import { CRunBreak, CRunTab } from '../../../../word/text/run/simple-elements'
import { commandLetter, isCommand } from '../../../input/command-keys'
import { cancelGesture, type GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { nudgeSelection } from '../commands/nudge'
import { removeActivePoint } from './point-editing'
import { clearGroupSelection, clearInnerSelection, clearSelection, selectAll } from '../selection/selection'
import { formatTexts, removeSelection, runTextCommand } from '../text/text-commands'
import { startTextEditOfSelection } from '../text/text-editing'
import { getTextPropsOfSelection } from '../text/text-properties'
import { getEditedText, getTextTargetDrawing, syncTextCursor } from '../text/text-target'

/** Handles a key while drawings are selected or text in them is edited. Returns whether the key was used. */
export function pressDrawingKey(controller: GraphicObjectsController, press: KeyPress): boolean {
  const { key } = press
  // Escape ends here after cancelling the gesture, so the same press doesn't also leave a level of
  // the selection. Other keys count as used only if the gesture has active tracks.
  if (!controller.isIdle) {
    // During a drag, all other keys are ignored, so that they can't change the dragged drawings.
    if (key !== 'Escape') return controller.activeTracks.length > 0
    cancelGesture(controller)
    return true
  }
  if (controller.selectedDrawings.length === 0) return false
  if (key === 'Escape') {
    leaveLevel(controller)
    return true
  }
  const hasCtrl = press.ctrlKey || press.metaKey
  // Named keys such as Delete are longer than one character, so Ctrl+Delete goes on to the
  // handlers below. A letter that isn't handled returns false at once and never reaches them.
  if (isCommand(press) && key.length === 1) return pressLetter(controller, commandLetter(press))
  return getTextTargetDrawing(controller) ? pressInText(controller, press) : pressOnDrawings(controller, key, hasCtrl)
}

/**
 * Leaves the innermost level of the selection: from points or text to the drawing, then to the group, then to no
 * selection.
 */
function leaveLevel(controller: GraphicObjectsController): void {
  const { activeGroup, activeText } = controller
  // The order of the branches defines what is innermost. If text in a group member is edited and
  // nothing else is active, the first Escape ends the text, the second leaves the group and the
  // third clears the selection.
  if (controller.activeGeometry) controller.activeGeometry = controller.activePoint = undefined
  else if (activeGroup?.selection.activeText) activeGroup.selection.activeText = undefined
  else if (activeGroup) {
    clearGroupSelection(activeGroup)
    controller.activeGroup = undefined
  } else if (activeText) clearInnerSelection(controller)
  else clearSelection(controller)
  show(controller)
}

function show(controller: GraphicObjectsController): void {
  syncTextCursor(controller)
  controller.redrawOverlay()
  controller.owner.selectionChanged()
}

function pressLetter(controller: GraphicObjectsController, letter: string): boolean {
  if (letter === 'a') {
    selectAll(controller)
    show(controller)
    return true
  }
  if (!/^[biu]$/.test(letter)) return false
  // Read once before any text changes, so that the look for each text is derived from the same
  // earlier state.
  const shown = getTextPropsOfSelection(controller)
  formatTexts(controller, text => {
    const look = lookOfLetter(text, letter, shown)
    if (look) addToParagraph(text, look)
  })
  return true
}

function pressInText(controller: GraphicObjectsController, pressed: KeyPress): boolean {
  const text = getEditedText(controller)
  // The key may be replaced here depending on the text, so everything below must use the result
  // and not the original press.
  const press = keyInText(text, pressed)
  const { key, shiftKey, ctrlKey, metaKey } = press
  const move = cursorMoveOf(press)
  if (move && text) {
    move(text, { extend: shiftKey })
    show(controller)
    return true
  }
  switch (key) {
    case 'Enter':
      return run(controller, edited => {
        if (shiftKey) addToParagraph(edited, new CRunBreak(BreakKind.Line))
        else addNewParagraph(edited)
      })
    case 'Tab':
      return text !== undefined && pressTab(controller, text, shiftKey ? -1 : 1)
    case 'Backspace':
    case 'Delete':
      return run(controller, edited => removeBesideCursor(edited, key === 'Delete' ? 1 : -1, ctrlKey || metaKey))
    default:
      return false
  }
}

/** Moves to the next cell of a table, changes the level at the start of a bulleted paragraph, or inserts a tab. */
function pressTab(controller: GraphicObjectsController, text: CBlockContainer, direction: Direction): boolean {
  // Adding a row is passed as a callback, so that it becomes a text command only if the move asks
  // for it. Merely changing cells leaves the content alone.
  if (moveToCellBeside(text, direction, () => run(controller, edited => void addRows(edited, 'after', 1)))) {
    show(controller)
    return true
  }
  const paragraph = getCurrentParagraph(text)
  const hasBullet = paragraph && compiledProps(paragraph).ParaPr.Bullet?.hasBullet
  // With the cursor in the middle of a bulleted paragraph and nothing selected, this is false and
  // Tab inserts a tab as usual.
  if (hasBullet && (isSelectionUse(text) || isCursorAtStart(paragraph))) {
    return run(controller, edited => changeIndentLevel(edited, direction > 0))
  }
  // Shift+Tab has nothing to insert, but still counts as used.
  return direction < 0 || run(controller, edited => addToParagraph(edited, new CRunTab()))
}

/**
 * Returns true even if the change had no effect, so the key isn't offered to another handler.
 */
function run(controller: GraphicObjectsController, change: Parameters<typeof runTextCommand>[1]): boolean {
  runTextCommand(controller, change, { description: DrawingAction.TypeText })
  return true
}

/**
 * The pairs are spread into the arguments of the nudge. Since y grows downwards, ArrowUp is -1.
 */
const directions: ReadonlyMap<string, readonly [axis: 'x' | 'y', direction: 1 | -1]> = new Map([
  ['ArrowLeft', ['x', -1]],
  ['ArrowRight', ['x', 1]],
  ['ArrowUp', ['y', -1]],
  ['ArrowDown', ['y', 1]],
])

function pressOnDrawings(controller: GraphicObjectsController, key: string, hasCtrl: boolean): boolean {
  const direction = directions.get(key)
  if (direction) nudgeSelection(controller, ...direction, hasCtrl)
  else if (key === 'Delete' || key === 'Backspace') {
    // While a point of an outline is active, only that point is removed. The drawings go only if
    // there was no point to remove.
    if (!removeActivePoint(controller)) removeSelection(controller)
  } else if (key === 'Enter') {
    startTextEditOfSelection(controller)
    show(controller)
  } else return false
  return true
}
