/** The selected cells, and the editor of the active one. */
import { c_oZylPopUpSelectorType, type PopUpSelectorType } from '../../common/base/constants/pop-up-selector'
import { type CommandMethods, registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { closeCellEditor } from '../view/book/cell-editing'
import { FormulaBar } from '../view/book/formula-bar'
import { insertFormulaItem } from '../view/book/formula-entry'
import { drawingSelection } from '../view/drawings/drawing-requests'
import { SelectionInfo } from '../view/book/selection-info'
import type { CellBox } from '../view/sheet/cell-geometry'
import { SpreadsheetEditor } from './spreadsheet-editor'

const kindOfType = {
  [c_oZylPopUpSelectorType.None]: 'value',
  [c_oZylPopUpSelectorType.Func]: 'function',
  [c_oZylPopUpSelectorType.Range]: 'name',
  [c_oZylPopUpSelectorType.Table]: 'name',
  [c_oZylPopUpSelectorType.TableThisRow]: 'thisRow',
  [c_oZylPopUpSelectorType.TotalRowFunc]: 'totalsFunction',
} as const

const cellQueries = {
  /** Undefined until a workbook is open. */
  zyl_getCellInfo(editor: SpreadsheetEditor): SelectionInfo | undefined {
    const { view, workbook } = editor
    return view && workbook.activeSheet && new SelectionInfo(workbook.activeSheet, drawingSelection(view))
  },

  /** Where the active cell is in the view, with those that are merged with it, in layout pixels. */
  zyl_getActiveCellCoord(editor: SpreadsheetEditor): CellBox | undefined {
    const { view } = editor
    const sheetView = view?.activeSheetView
    if (!sheetView) return undefined
    const { column, row } = sheetView.model.selection.activeCell
    const merged = sheetView.model.getMergedArea(row, column)
    if (!merged) return sheetView.cellRect(column, row)
    const { x, y } = sheetView.cellRect(merged.c1, merged.r1)
    const last = sheetView.cellRect(merged.c2, merged.r2)
    return { x, y, width: last.x + last.width - x, height: last.y + last.height - y }
  },

  /**
   * The user types into a cell, which a touch elsewhere ends when there is no soft keyboard. A touch that picks a reference for the
   * formula does not.
   */
  zyl_isCellInputFocused(editor: SpreadsheetEditor): boolean {
    const { view, textInput } = editor
    if (!view?.cellEditor.isOpen || view.isPickingReferences) return false
    return (textInput?.hasFocus ?? false) || (view.formulaBar?.hasFocus ?? false)
  },

  /** Writes what was typed, or gives it up. */
  zyl_closeCellEditor(editor: SpreadsheetEditor, givesUp?: boolean): void {
    const { view } = editor
    if (view) closeCellEditor(view, { discards: givesUp ?? false })
  },

  zyl_blurCellInput(editor: SpreadsheetEditor): void {
    const { view, textInput } = editor
    view?.formulaBar?.blur()
    if (textInput?.hasFocus) textInput.focusAsNeeded()
  },

  /** The text field in which the cell's text can be edited too; undefined takes it away. */
  zyl_setCellInput(editor: SpreadsheetEditor, field: HTMLInputElement | HTMLTextAreaElement | undefined): void {
    const { view } = editor
    if (!view) return
    view.formulaBar?.remove()
    view.formulaBar = field && new FormulaBar(view, field)
    if (!view.cellEditor.isOpen) view.refreshSelectionInfo()
  },
}

const cellEdits = {
  /** A function, a name or a value. `isWhole`: a function comes with the arguments that suit the selection. */
  zyl_insertInCell(editor: SpreadsheetEditor, text: string, type: PopUpSelectorType, isWhole?: boolean): void {
    const { view } = editor
    if (view) insertFormulaItem(view, text, kindOfType[type], isWhole)
  },
}

registerCommands(SpreadsheetEditor, 'none', cellQueries)
registerCommands(SpreadsheetEditor, 'edit', cellEdits)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof cellQueries>, RestrictedCommandMethods<typeof cellEdits> {}
}
