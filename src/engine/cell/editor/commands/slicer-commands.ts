/**
 * Commands that insert slicers and change their settings. This module is loaded with the first workbook that contains a
 * slicer.
 */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { getSelectedDrawings } from '../../../common/drawing/control/selection/selection'
import type { Workbook } from '../../model/workbook'
import { propertiesOf, SlicerProperties } from '../../pivot/slicer/slicer-properties'
import { findSlicer } from '../../pivot/slicer/slicer-registry'
import { setSlicerProperties } from '../../view/book/slicer-requests'
import { insertSlicers, slicerFields } from '../../view/commands/slicer-insert'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import '../../view/filters/slicer-filter'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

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
  /**
   * Returns the names of columns or fields that a new slicer could filter. They belong to the table or pivot table at
   * the active cell.
   */
  zyl_getSlicerFields(editor: SpreadsheetEditor): readonly string[] {
    return editor.view ? slicerFields(editor.view.activeSheetView) : []
  },
  /** Returns the common properties of the selected slicers, or undefined if none is selected. */
  zyl_getSlicerProperties(editor: SpreadsheetEditor): Readonly<SlicerProperties> | undefined {
    return commonProperties(editor.workbook, selectedSlicers(editor))
  },
}

const slicerCommands = {
  zyl_insertSlicers(editor: SpreadsheetEditor, fieldNames: readonly string[]): void {
    if (editor.view && readySheetView(editor)) insertSlicers(editor.view, fieldNames)
  },
  /** Changes the selected slicers. Missing properties are left as they are. */
  zyl_setSlicerProperties(editor: SpreadsheetEditor, properties: Partial<SlicerProperties>): void {
    const { view } = editor
    if (view) setSlicerProperties(view, selectedSlicers(editor), Object.assign(new SlicerProperties(), properties))
  },
}

registerCommands(SpreadsheetEditor, 'none', slicerQueries)
registerCommands(SpreadsheetEditor, 'edit', slicerCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof slicerQueries>, RestrictedCommandMethods<typeof slicerCommands> {}
}
