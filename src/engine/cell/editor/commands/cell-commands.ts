/** Commands for the selected cells and for the cell editor. */
import { c_oZylPopUpSelectorType, type PopUpSelectorType } from '../../../common/base/constants/pop-up-selector'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { closeCellEditor } from '../../view/book/cell-editing'
import { FormulaBar } from '../../view/book/formula-bar'
import { insertFormulaItem } from '../../view/book/formula-entry'
import { drawingSelection } from '../../view/drawings/drawing-requests'
import { SelectionInfo } from '../../view/book/selection-info'
import type { CellBox } from '../../view/sheet/cell-geometry'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const kindOfType = {
  [c_oZylPopUpSelectorType.None]: 'value',
  [c_oZylPopUpSelectorType.Func]: 'function',
  [c_oZylPopUpSelectorType.Range]: 'name',
  [c_oZylPopUpSelectorType.Table]: 'name',
  [c_oZylPopUpSelectorType.TableThisRow]: 'thisRow',
  [c_oZylPopUpSelectorType.TotalRowFunc]: 'totalsFunction',
} as const

const unrestricted = {
  /** Returns the properties of the selection, or undefined if no workbook is open yet. */
  zyl_getCellInfo(editor: SpreadsheetEditor): SelectionInfo | undefined {
    const { view, workbook } = editor
    return view && workbook.activeSheet && new SelectionInfo(workbook.activeSheet, drawingSelection(view))
  },

  /**
   * Returns the position and size of the active cell in the view, in layout pixels. Cells that are merged with it are
   * included.
   */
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
   * Whether the user is typing into a cell. If there is no soft keyboard, a touch elsewhere should then end the input.
   * False while a touch picks a reference for the formula.
   */
  zyl_isCellInputFocused(editor: SpreadsheetEditor): boolean {
    const { view, textInput } = editor
    if (!view?.cellEditor.isOpen || view.isPickingReferences) return false
    return (textInput?.hasFocus ?? false) || (view.formulaBar?.hasFocus ?? false)
  },

  /** Closes the cell editor. What was typed is written to the cell, or discarded if `givesUp` is true. */
  zyl_closeCellEditor(editor: SpreadsheetEditor, givesUp?: boolean): void {
    const { view } = editor
    if (view) closeCellEditor(view, { discards: givesUp ?? false })
  },

  zyl_blurCellInput(editor: SpreadsheetEditor): void {
    const { view, textInput } = editor
    view?.formulaBar?.blur()
    if (textInput?.hasFocus) textInput.focusAsNeeded()
  },

  /** Sets the text field in which the cell's text can be edited as well. Undefined removes it. */
  zyl_setCellInput(editor: SpreadsheetEditor, field: HTMLInputElement | HTMLTextAreaElement | undefined): void {
    const { view } = editor
    if (!view) return
    view.formulaBar?.remove()
    view.formulaBar = field && new FormulaBar(view, field)
    if (!view.cellEditor.isOpen) view.refreshSelectionInfo()
  },
}

const cellEdits = {
  /**
   * Inserts a function, a name or a value into the cell. With `isWhole`, a function gets the arguments that suit the
   * selection.
   */
  zyl_insertInCell(editor: SpreadsheetEditor, text: string, type: PopUpSelectorType, isWhole?: boolean): void {
    const { view } = editor
    if (view) insertFormulaItem(view, text, kindOfType[type], isWhole)
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'edit', cellEdits)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof cellEdits> {}
}
