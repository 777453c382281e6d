/** Commands for equations, which are part of the texts of shapes. */
import { DrawingAction } from '../../../common/drawing/control/commands/drawing-actions'
import { runTextCommand } from '../../../common/drawing/control/text/text-commands'
import { startTextEditOfSelection } from '../../../common/drawing/control/text/text-editing'
import { getTextTargetContent, syncTextCursor } from '../../../common/drawing/control/text/text-target'
import { registerEquationCommands, type EquationCommands } from '../../../common/editor/equation-commands'
import { addShapeByPreset } from '../../view/drawings/insert-drawings'
import type { SheetDrawingObjects } from '../../view/drawings/sheet-drawing-objects'
import { drawingsAfterInput, drawingsOf } from './drawing-commands'
import { SpreadsheetEditor } from '../spreadsheet-editor'

registerEquationCommands(SpreadsheetEditor, {
  textOf(editor) {
    const objects = drawingsOf(editor)
    return objects && getTextTargetContent(objects.controller)
  },

  change(editor, step, isNew = false) {
    const objects = drawingsAfterInput(editor)
    if (!objects) return
    const { controller } = objects
    // Creating the box and writing the equation run inside one action, so that a single undo takes
    // both back.
    editor.workbook.history.runAction(DrawingAction.AddText, () => {
      if (isNew && !getTextTargetContent(controller)) addTextBox(objects)
      // The target is looked up again because addTextBox may just have created it. Without a
      // cursor in a text, and with isNew false, the step is skipped.
      if (getTextTargetContent(controller)) runTextCommand(controller, step)
    })
  },
})

/** Adds a text box at the active cell and puts the cursor in it. */
function addTextBox(objects: SheetDrawingObjects): void {
  const { controller } = objects
  addShapeByPreset(objects, 'textRect')
  // The order matters: editing starts on the selection, so the shape has to be added before, and
  // the cursor can be synced only once there is a text that is being edited.
  startTextEditOfSelection(controller)
  syncTextCursor(controller)
  objects.selectionChanged()
}

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends EquationCommands {}
}
