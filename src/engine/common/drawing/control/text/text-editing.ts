import { getCurrentContainer, moveCursorToEnd, moveCursorToStart } from '../../../../word/blocks/container-cursor'
import {
  removeSelection,
  selectAll as selectAllText,
  setCurrentElement,
} from '../../../../word/blocks/container-selection'
import { removeSelected } from '../../../../word/blocks/enter-and-delete'
import { isTextEmpty } from '../../../../word/blocks/text-queries'
import { targetsWholeCells } from '../../../../word/tables/selected-cells'
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { addDraftText, addTextContent } from '../../objects/shape/shape-factory'
import { showsPrompt } from '../../shape-text/shape-text-drawing'
import { CTableFrame } from '../../objects/table-frame'
import { runSelectionCommand } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { clearSelection, getSelectedUnits, isTextProtected, selectMember } from '../selection/selection'
import { getTextTargetDrawing, selectionLevel, textOf } from './text-target'

/** Whether a drawing has text that can be edited, or can get one. */
function mayHoldText(drawing: GraphicObjectBase): drawing is Shape {
  return drawing instanceof Shape && drawing.acceptsText && getLock(drawing, 'noTextEdit') !== true
}

/** If the only selected drawing is a group that forms one object, selects its text, so that it can be edited. */
function selectTextOfUnit(controller: GraphicObjectsController): void {
  const [unit, ...others] = getSelectedUnits(controller)
  if (!(unit instanceof CShapeGroup) || others.length > 0 || controller.owner.isUnit?.(unit) !== true) return
  const box = unit.allDrawings.find(member => textOf(member))
  if (!box || getTextTargetDrawing(controller)) return
  clearSelection(controller)
  selectMember(controller, unit, box, unit.selectionPage)
}

/** Result of startTextEditOfSelection(), as bits. */
export const TextEditResult = { None: 0, Started: 1, Changed: 2 } as const

/**
 * Starts editing the text of the only selected drawing, with all of the text selected. Returns bits of
 * `TextEditResult`.
 */
export function startTextEditOfSelection(controller: GraphicObjectsController): number {
  const { None, Started, Changed } = TextEditResult
  selectTextOfUnit(controller)
  const level = selectionLevel(controller)
  const [drawing, ...others] = level.selectedDrawings
  if (!drawing || others.length > 0) return None
  if (drawing instanceof CTableFrame) return startTableEdit(controller, drawing)
  if (level.activeChart === drawing) {
    const text = isTextProtected(controller) ? undefined : drawing.innerSelection?.editText()
    if (!text) return None
    selectText(text)
    return Started
  }
  if (!(drawing instanceof Shape) || isTextProtected(controller)) return None
  const { textContent: text } = drawing
  if (text) {
    selectText(text)
    level.activeText = drawing
    return isTextEmpty(text) && showsPrompt(drawing) ? Started | Changed : Started
  }
  if (!mayHoldText(drawing)) return None
  moveCursorToStart(addDraftText(drawing))
  controller.owner.recalculate()
  level.activeText = drawing
  return Started | Changed
}

function selectText(text: CBlockContainer): void {
  if (isTextEmpty(text)) moveCursorToStart(text)
  else selectAllText(text)
}

function startTableEdit(controller: GraphicObjectsController, frame: CTableFrame): number {
  const { Started, Changed } = TextEditResult
  const { content, table } = frame
  const isTarget = getTextTargetDrawing(controller) === frame
  if (isTarget && table && targetsWholeCells(table)) {
    // If whole cells are selected, their text is removed.
    const remove = (): void => {
      removeSelected(content, 'backwards')
      removeSelection(content)
    }
    runSelectionCommand(controller, remove, { description: DrawingAction.Remove })
    return Started | Changed
  }
  moveCursorToStart(content)
  const cell = getCurrentContainer(content)
  if (cell !== content) selectText(cell)
  // The content of the frame has to know that something is selected in its table.
  setCurrentElement(content, 0)
  selectionLevel(controller).activeText = frame
  return Started
}

/**
 * Prepares the only selected drawing for typing, and adds a text to it if it has none. Must be called inside an undo
 * step.
 */
export function ensureTextTarget(controller: GraphicObjectsController): void {
  selectTextOfUnit(controller)
  const level = selectionLevel(controller)
  if (level.activeText) return
  const [drawing, ...others] = level.selectedDrawings
  if (!drawing || others.length > 0) return
  if (level.activeChart === drawing) {
    drawing.innerSelection?.editText()
    return
  }
  if (!mayHoldText(drawing)) return
  // Typed text is added at the end of an existing text.
  moveCursorToEnd(addTextContent(drawing))
  level.activeText = drawing
}
