/**
 * Commands for the pivot table around the active cell. This module is loaded with the first workbook that contains a
 * pivot table.
 */
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import type { GroupBy, RangeGrouping } from '../../pivot/cache/cache-field'
import { addCalculatedItem, changeCalculatedItem, removeCalculatedItem } from '../../pivot/edits/calculated-item-edits'
import { groupByRange, groupSelectedItems, ungroupSelection } from '../../pivot/edits/field-grouping'
import { applyFieldSettings, type PivotFieldSettings } from '../../pivot/edits/field-settings'
import type { PivotEdit } from '../../pivot/edits/pivot-change'
import { changeDataSource, refreshCache } from '../../pivot/edits/source-change'
import { findPivotCache, findPivotTable } from '../../pivot/pivot-store'
import { collapseTarget, fieldOfLayoutCell, labelAt, selectedItems } from '../../pivot/sheet/cell-info'
import { addDetailField, toggleItem } from '../../pivot/sheet/collapse-buttons'
import '../../pivot/sheet/pivot-data'
import '../../pivot/sheet/pivot-look'
import { addColumnField, addPageField, addRowField, removeFieldFromAxis } from '../../pivot/table/axis-fields'
import { addDataField, applyDataFieldSettings, removeDataField } from '../../pivot/table/data-fields'
import { PivotAxis } from '../../pivot/table/pivot-codes'
import { applyPivotSettings, type PivotSettings } from '../../pivot/table/pivot-settings'
import type { PivotTable, PivotTableStyleInfo } from '../../pivot/table/pivot-table'
import type { CellPosition } from '../../model/sheet-selection'
import { editedCellOf } from '../../view/book/edited-cell'
import { addPivotTable } from '../../view/pivot/new-pivot-table'
import { changePivot, showPivotDetails } from '../../view/pivot/pivot-controller'
import '../../view/pivot/pivot-layer'
import '../../view/pivot/pivot-typing'
import type { SheetGridView } from '../../view/sheet/sheet-grid-view'
import { readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

interface ActiveTable {
  readonly view: SheetGridView
  readonly id: string
  readonly table: Readonly<PivotTable>
  /** The active cell, or the first cell of its merged area. */
  readonly cell: CellPosition
}

function activeTable(editor: SpreadsheetEditor): ActiveTable | undefined {
  const view = readySheetView(editor)
  if (!view) return undefined
  const cell = editedCellOf(view.model)
  const { id } = view.model.getPivotTableAt(cell.row, cell.column) ?? {}
  const table = findPivotTable(view.model, id)
  return id !== undefined && table ? { view, id, table, cell } : undefined
}

function change(editor: SpreadsheetEditor, edit: PivotEdit): void {
  const active = activeTable(editor)
  if (active) changePivot(active.view, active.id, edit)
}

/** Changes the pivot field at the active cell. */
function changeField(
  editor: SpreadsheetEditor,
  edit: (field: number, ...parameters: Parameters<PivotEdit>) => ReturnType<PivotEdit>,
): void {
  const active = activeTable(editor)
  const found = active && fieldOfLayoutCell(active.table, active.cell)
  if (found) changePivot(active.view, active.id, (draft, others) => edit(found.field, draft, others))
}

function selectedPivotItems(editor: SpreadsheetEditor): ReturnType<typeof selectedItems> {
  const { view, table, cell } = activeTable(editor) ?? {}
  return view && table && cell && selectedItems(table, { activeCell: cell, ranges: view.model.selection.ranges })
}

/** The pivot table around the active cell. */
export interface PivotInfo {
  readonly id: string
  readonly table: Readonly<PivotTable>
  /** Names of the fields as users see them, in the order of the fields. */
  readonly fieldNames: readonly string[]
}

const pivotQueries = {
  /** Returns the pivot table around the active cell, or undefined if there is none. */
  zyl_getPivotInfo(editor: SpreadsheetEditor): PivotInfo | undefined {
    const { id, table, view } = activeTable(editor) ?? {}
    if (id === undefined || !table || !view) return undefined
    const { cacheFields = [] } = findPivotCache(view.model.workbook, table.cache) ?? {}
    return {
      id,
      table,
      fieldNames: cacheFields.map(({ name = '' }, field) => table.pivotFields?.[field]?.name ?? name),
    }
  },
}

const pivotCommands = {
  /**
   * Adds a pivot table that begins at the active cell. `source` names cells with a row of headers, such as
   * "Data!A1:D9", or is a defined name for such cells.
   */
  zyl_addPivotTable(editor: SpreadsheetEditor, source: string): void {
    const view = readySheetView(editor)
    if (view) addPivotTable(view, source)
  },
  /** Updates all pivot tables with the same data source to the current contents of its cells. */
  zyl_refreshPivotTable(editor: SpreadsheetEditor): void {
    change(editor, refreshCache)
  },
  zyl_applyPivotSettings(editor: SpreadsheetEditor, settings: PivotSettings): void {
    change(editor, draft => applyPivotSettings(draft, settings, changeDataSource))
  },
  /** Changes the style of the table. Missing fields of `style` leave the current ones unchanged. */
  zyl_applyPivotStyle(editor: SpreadsheetEditor, style: Readonly<PivotTableStyleInfo>): void {
    change(editor, ({ table }) => {
      const { pivotTableStyleInfo } = table
      table.pivotTableStyleInfo = pivotTableStyleInfo
        ? Object.assign(pivotTableStyleInfo.copy(), style.toObject())
        : style
    })
  },
  /** Lists the records behind the active value on a new sheet. */
  zyl_showPivotDetails(editor: SpreadsheetEditor): void {
    const active = activeTable(editor)
    if (active) showPivotDetails(active.view, active.id)
  },
  /**
   * Moves a field to another axis, or removes it from the table if `axis` is undefined. Each move to the axis of the
   * values adds another data field.
   */
  zyl_movePivotField(editor: SpreadsheetEditor, field: number, axis: PivotAxis | undefined): void {
    change(editor, draft => {
      if (axis === PivotAxis.axisRow) addRowField(draft, field)
      else if (axis === PivotAxis.axisCol) addColumnField(draft, field)
      else if (axis === PivotAxis.axisPage) addPageField(draft, field)
      else if (axis === PivotAxis.axisValues) addDataField(draft, field)
      else {
        removeFieldFromAxis(draft, field)
        removeDataField(draft, field)
      }
    })
  },
  /** Closes or opens the active item, or the item that contains it. */
  zyl_foldPivotItem(editor: SpreadsheetEditor): void {
    const { table, cell } = activeTable(editor) ?? {}
    const target = table && cell && collapseTarget(table, cell)
    if (target) change(editor, draft => toggleItem(draft, target.field, target.item))
  },
  /** Adds a field below the active item and closes the neighbours of this item. */
  zyl_addPivotDetailField(editor: SpreadsheetEditor, field: number): void {
    const { table, cell } = activeTable(editor) ?? {}
    const { field: outer = -1, item } = (table && cell && labelAt(table, cell)) ?? {}
    if (outer >= 0 && item !== undefined) change(editor, draft => addDetailField(draft, { field: outer, item }, field))
  },
  /** Changes the settings of the field at the active cell. */
  zyl_applyPivotFieldSettings(editor: SpreadsheetEditor, settings: PivotFieldSettings): void {
    changeField(editor, (field, draft) => applyFieldSettings(draft, field, settings))
  },
  zyl_applyPivotDataFieldSettings(
    editor: SpreadsheetEditor,
    dataField: number,
    settings: Parameters<typeof applyDataFieldSettings>[2],
  ): void {
    change(editor, draft => applyDataFieldSettings(draft, dataField, settings))
  },
  /**
   * Groups the field at the active cell by ranges of numbers, or by parts of dates. These are given by `kinds`, or are
   * months if `kinds` is undefined. Without `grouping`, the default ranges are used.
   */
  zyl_groupPivotField(editor: SpreadsheetEditor, kinds?: readonly GroupBy[], grouping?: Readonly<RangeGrouping>): void {
    changeField(editor, (field, draft) => groupByRange(draft, field, grouping, kinds))
  },
  /** Combines the selected items into one group. */
  zyl_groupPivotItems(editor: SpreadsheetEditor): void {
    const selection = selectedPivotItems(editor)
    if (selection) change(editor, draft => groupSelectedItems(draft, selection))
  },
  zyl_ungroupPivotItems(editor: SpreadsheetEditor): void {
    const selection = selectedPivotItems(editor)
    if (selection) change(editor, draft => ungroupSelection(draft, selection))
  },
  /**
   * Adds a calculated item to the field at the active cell. Its formula refers to other items of the field by their
   * names, as in "=North+South".
   */
  zyl_addPivotItem(editor: SpreadsheetEditor, name: string, formula: string): void {
    changeField(editor, (field, draft, others) => addCalculatedItem(draft, others, field, name, formula))
  },
  zyl_changePivotItem(editor: SpreadsheetEditor, name: string, formula: string): void {
    changeField(editor, (field, draft) => changeCalculatedItem(draft, field, name, formula))
  },
  zyl_removePivotItem(editor: SpreadsheetEditor, name: string): void {
    changeField(editor, (field, draft, others) => removeCalculatedItem(draft, others, field, name))
  },
}

registerCommands(SpreadsheetEditor, 'none', pivotQueries)
registerCommands(SpreadsheetEditor, 'edit', pivotCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof pivotQueries>, RestrictedCommandMethods<typeof pivotCommands> {}
}
