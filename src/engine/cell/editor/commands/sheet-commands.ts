/** Commands for the names of sheets, the active sheet and the name box. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { type CommandMethods, registerCommands } from '../../../common/editor/command-table'
import { closeCellEditor } from '../../view/book/cell-editing'
import type { HyperlinkInfo } from '../../view/book/selection-info'
import { shownName } from '../../view/book/view-requests'
import { setSelection } from '../../view/selection/change-selection'
import { goToNameBoxText } from '../../view/selection/name-box'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { goToPlace } from '../places'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const sheetCommands = {
  zyl_getWorksheetsCount: (editor: SpreadsheetEditor): number => editor.workbook.sheets.length,
  /** Returns the name of a sheet, or "" if there is no such sheet. */
  zyl_getWorksheetName: (editor: SpreadsheetEditor, index: number): string => editor.workbook.sheets[index]?.name ?? '',
  /** Returns the id of a sheet, or "" if there is no such sheet. */
  zyl_getWorksheetId: (editor: SpreadsheetEditor, index: number): string => editor.workbook.sheets[index]?.id ?? '',
  zyl_getActiveWorksheetIndex: (editor: SpreadsheetEditor): number => editor.workbook.activeSheetIndex,

  /**
   * Shows a sheet. Pending input is written first, unless it is a formula to which the user can add references from the
   * other sheet.
   */
  zyl_showWorksheet(editor: SpreadsheetEditor, index: number): void {
    const { workbook, view } = editor
    const sheet = workbook.sheets[index]
    if (!view || !sheet || sheet.isHidden || sheet === workbook.activeSheet) return
    if (view.isPickingReferences || closeCellEditor(view)) workbook.showSheet(sheet)
  },

  /** Returns the text of the name box: the name of the selected cells, or the address of the active cell. */
  zyl_getSelectionName: (editor: SpreadsheetEditor): string => (editor.view ? shownName(editor.view) : ''),

  /**
   * Selects the target of a link, or the cells with the given address or defined name. Reports an error if the target
   * of a link is hidden or doesn't exist. An unknown name becomes the name of the selected cells.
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
    if (ranges.length > 0) setSelection(sheetView, ranges)
  },
}

registerCommands(SpreadsheetEditor, 'none', sheetCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof sheetCommands> {}
}
