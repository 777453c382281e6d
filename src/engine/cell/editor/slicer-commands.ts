/** New slicers, and how they look. The code comes with the first one. */
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import type { Workbook } from '../model/workbook'
import { propertiesOf, SlicerProperties } from '../pivot/slicer/slicer-properties'
import { findSlicer } from '../pivot/slicer/slicer-registry'
import { setSlicerProperties } from '../view/book/slicer-requests'
import { insertSlicers, slicerFields } from '../view/commands/slicer-insert'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import '../view/filters/slicer-filter'
import { readySheetView } from './sheet-changes'
import { SpreadsheetEditor } from './spreadsheet-editor'

function selectedSlicers({ view }: SpreadsheetEditor): readonly string[] {
  const drawings = view ? getSelectedDrawings(drawingObjectsOf(view).controller) : []
  return drawings.flatMap(({ props }) => props.slicerName ?? [])
}

function commonProperties(workbook: Workbook, names: readonly string[]): Readonly<SlicerProperties> | undefined {
  const [first, ...others] = names.flatMap(name => {
    const { slicer } = findSlicer(workbook, name) ?? {}
    return slicer ? propertiesOf(workbook, slicer) : []
  })
  return first && others.reduce((common, other) => common.common(other), first)
}

const slicerQueries = {
  /** What a slicer could filter: the columns of the table at the active cell, or the fields of the pivot table there. */
  zyl_getSlicerFields(editor: SpreadsheetEditor): readonly string[] {
    return editor.view ? slicerFields(editor.view.activeSheetView) : []
  },
  /** What the selected slicers have in common; undefined without any. */
  zyl_getSlicerProperties(editor: SpreadsheetEditor): Readonly<SlicerProperties> | undefined {
    return commonProperties(editor.workbook, selectedSlicers(editor))
  },
}

const slicerCommands = {
  zyl_insertSlicers(editor: SpreadsheetEditor, fieldNames: readonly string[]): void {
    if (editor.view && readySheetView(editor)) insertSlicers(editor.view, fieldNames)
  },
  /** For the selected slicers. What is missing stays. */
  zyl_setSlicerProperties(editor: SpreadsheetEditor, properties: Partial<SlicerProperties>): void {
    const { view } = editor
    if (view) setSlicerProperties(view, selectedSlicers(editor), Object.assign(new SlicerProperties(), properties))
  },
}

registerCommands(SpreadsheetEditor, 'none', slicerQueries)
registerCommands(SpreadsheetEditor, 'edit', slicerCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof slicerQueries>, RestrictedCommandMethods<typeof slicerCommands> {}
}
