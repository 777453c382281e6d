/** Commands for form controls. This module is loaded with the first workbook that contains them. */
import { objectRegistry } from '../../../common/base/object-registry'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { PageArea } from '../../../common/graphics/renderer-base'
import '../../model/controls/copied-controls'
import { CFormControlShape } from '../../model/controls/control-shape'
import { ControlUse } from '../../model/controls/control-use'
import { chooseEntry, entryCount } from '../../model/controls/control-values'
import '../../view/drawings/linked-cell-rights'
import { drawingsOf } from './drawing-commands'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const queries = {
  /** Returns the area of a form control in pixels of the view, or undefined if there is no such control. */
  zyl_getFormControlBox(editor: SpreadsheetEditor, id: string): PageArea | undefined {
    const control = objectRegistry.get(id)
    const objects = drawingsOf(editor)
    if (!objects || !(control instanceof CFormControlShape)) return undefined
    const { left, top, right, bottom } = control.bounds
    const { viewPort } = objects.view
    const [start, end] = [viewPort.toScreen({ x: left, y: top }), viewPort.toScreen({ x: right, y: bottom })]
    return { left: start.x, top: start.y, right: end.x, bottom: end.y }
  },
}

const commands = {
  /** Selects a row, counted from 0, in the list that `zyl_onFormControlList` has asked the user to choose from. */
  zyl_chooseInFormControl(editor: SpreadsheetEditor, id: string, row: number): void {
    const control = objectRegistry.get(id)
    const objects = drawingsOf(editor)
    if (!objects || !(control instanceof CFormControlShape) || !control.sheet) return
    if (!Number.isInteger(row) || row < 0 || row >= entryCount(control)) return
    new ControlUse(objects.controller, control, false).change(() => chooseEntry(control, row))
  },
}

registerCommands(SpreadsheetEditor, 'none', queries)
registerCommands(SpreadsheetEditor, 'edit', commands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
