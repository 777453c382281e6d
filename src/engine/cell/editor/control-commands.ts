/** What users do with form controls beside pressing them. It comes with the first one. */
import { objectRegistry } from '../../common/base/object-registry'
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { PageArea } from '../../common/graphics/renderer-base'
import '../model/controls/copied-controls'
import { CFormControlShape } from '../model/controls/control-shape'
import { ControlUse } from '../model/controls/control-use'
import { chooseEntry, entryCount } from '../model/controls/control-values'
import '../view/drawings/linked-cell-rights'
import { drawingsOf } from './drawing-commands'
import { SpreadsheetEditor } from './spreadsheet-editor'

const queries = {
  /** In pixels of the view; undefined when there is no such control. */
  zyl_getFormControlBox(editor: SpreadsheetEditor, id: string): PageArea | undefined {
    // The id is looked up in a registry that can hold other objects too, so the class check below
    // is what rejects an id that belongs to something else.
    const control = objectRegistry.get(id)
    const objects = drawingsOf(editor)
    if (!objects || !(control instanceof CFormControlShape)) return undefined
    const { left, top, right, bottom } = control.bounds
    const { viewPort } = objects.view
    // Two opposite corners of the bounds are converted, and the box is built from the results.
    const [start, end] = [viewPort.toScreen({ x: left, y: top }), viewPort.toScreen({ x: right, y: bottom })]
    return { left: start.x, top: start.y, right: end.x, bottom: end.y }
  },
}

const commands = {
  /** Answers `zyl_onFormControlList` with a row of the list, from 0. */
  zyl_chooseInFormControl(editor: SpreadsheetEditor, id: string, place: number): void {
    const control = objectRegistry.get(id)
    const objects = drawingsOf(editor)
    // Unlike the query above, this also requires that the control is on a sheet.
    if (!objects || !(control instanceof CFormControlShape) || !control.sheet) return
    // With three entries, 0 to 2 pass, while -1, 3, 1.5 and NaN leave the control as it is.
    if (!Number.isInteger(place) || place < 0 || place >= entryCount(control)) return
    new ControlUse(objects.controller, control, false).change(() => chooseEntry(control, place))
  },
}

// The groups are registered apart because they need different rights. The declaration below
// mirrors this: only the second group gets the restricted method types.
registerCommands(SpreadsheetEditor, 'none', queries)
registerCommands(SpreadsheetEditor, 'edit', commands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
