/** Sorts what is selected, or the block of cells around it. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { CellRectangle } from '../model/cell-rectangle'
import { detectHeaderRow } from '../model/fill/header-detection'
import { currentRegion } from '../model/filters/current-region'
import { Range } from '../model/range/range'
import { refuseSort, sortKeepingBorders } from '../model/range/range-sort'
import type { Worksheet } from '../model/worksheet'
import { changeSheet, readySheetView } from './sheet-changes'
import { type SortAdvice, sortExpansionAdvice } from './sort-advice'
import { SpreadsheetEditor } from './spreadsheet-editor'

const sortQueries = {
  zyl_getSortAdvice(editor: SpreadsheetEditor): SortAdvice {
    const { view } = editor
    return view ? sortExpansionAdvice(view.activeSheetView.model) : 'SortAsIs'
  },
}

const sortCommands = {
  /** By the column of the active cell. `expands`: the whole block of cells around it is sorted. */
  zyl_sortCells(editor: SpreadsheetEditor, isDescending: boolean, expands: boolean): void {
    const view = readySheetView(editor)
    if (!view) return
    const { model } = view
    const range = cellsToSort(model, expands)
    if (!range) return
    const { column } = model.selection.activeCell
    changeSheet(view, {
      needs: 'sort',
      ranges: [range],
      apply() {
        const cells = new Range(model, range)
        const refusal = refuseSort(cells)
        if (refusal) return refusal
        sortKeepingBorders(cells, [{ line: column, isDescending }])
        return c_oZylError.ID.No
      },
    })
  },
}

/** Without a heading, which stays where it is, and without totals. Undefined when no cell is left. */
function cellsToSort(sheet: Worksheet, expands: boolean): CellRectangle | undefined {
  const { activeRange, activeCell } = sheet.selection
  const table = sheet.tables.find(({ ref }) => ref?.containsCell(activeCell.row, activeCell.column))
  const isLine = activeRange.width === 1 || activeRange.height === 1
  if (table?.ref && (isLine || activeRange.contains(table.ref))) return table.dataRange
  const cell = new CellRectangle(activeCell.column, activeCell.row)
  const block = expands ? currentRegion(sheet, cell) : activeRange
  const used = new CellRectangle(0, 0, Math.max(sheet.cellColumnCount, 1) - 1, Math.max(sheet.cellRowCount, 1) - 1)
  const filled = block.intersection(used)
  if (!filled || !detectHeaderRow(sheet, filled)) return filled
  return new CellRectangle(filled.c1, filled.r1 + 1, filled.c2, filled.r2)
}

registerCommands(SpreadsheetEditor, 'none', sortQueries)
registerCommands(SpreadsheetEditor, 'edit', sortCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof sortQueries>, RestrictedCommandMethods<typeof sortCommands> {}
}
