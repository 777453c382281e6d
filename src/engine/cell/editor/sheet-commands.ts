/** The sheets of the workbook: their names, and which one is shown. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { closeCellEditor } from '../view/book/cell-editing'
import type { HyperlinkInfo } from '../view/book/selection-info'
import { shownName } from '../view/book/view-requests'
import { setSelection } from '../view/selection/change-selection'
import { goToNameBoxText } from '../view/selection/name-box'
import { getRangesOfReference } from '../formula/text/reference-text'
import { goToPlace } from './places'
import { SpreadsheetEditor } from './spreadsheet-editor'

const sheetCommands = {
  zyl_getWorksheetsCount: (editor: SpreadsheetEditor): number => editor.workbook.sheets.length,
  /** Empty when there is no such sheet, as the id below. */
  zyl_getWorksheetName: (editor: SpreadsheetEditor, index: number): string => editor.workbook.sheets[index]?.name ?? '',
  zyl_getWorksheetId: (editor: SpreadsheetEditor, index: number): string => editor.workbook.sheets[index]?.id ?? '',
  zyl_getActiveWorksheetIndex: (editor: SpreadsheetEditor): number => editor.workbook.activeSheetIndex,

  /** What is typed is written first, unless a formula takes cells of the other sheet. */
  zyl_showWorksheet(editor: SpreadsheetEditor, index: number): void {
    const { workbook, view } = editor
    const sheet = workbook.sheets[index]
    if (!view || !sheet || sheet.isHidden || sheet === workbook.activeSheet) return
    if (view.isPickingReferences || closeCellEditor(view)) workbook.showSheet(sheet)
  },

  /** What the name box shows: the name of what is selected, or the address of the active cell. */
  zyl_getSelectionName: (editor: SpreadsheetEditor): string => (editor.view ? shownName(editor.view) : ''),

  /**
   * Selects what a link into the workbook leads to, or what the text names: cells, or a defined name. The user hears of a link to what is
   * hidden or gone. A new name stands for what is
   * selected from then on.
   */
  zyl_setWorksheetRange(editor: SpreadsheetEditor, target: HyperlinkInfo | string): void {
    const { view } = editor
    if (!view || !closeCellEditor(view)) return
    if (typeof target !== 'string') {
      if (target.place !== undefined && !goToPlace(view, target.place)) {
        editor.reportError(c_oZylError.ID.LinkTargetError)
      }
      return
    }
    const sheetView = view.activeSheetView
    const [named] = getRangesOfReference(target, sheetView.model)
    if (named && named.sheet !== sheetView.model) {
      goToPlace(view, target)
      return
    }
    const ranges = goToNameBoxText(sheetView, target)
    if (ranges.length > 0) setSelection(sheetView, ranges, true)
  },
}

registerCommands(SpreadsheetEditor, 'none', sheetCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof sheetCommands> {}
}
