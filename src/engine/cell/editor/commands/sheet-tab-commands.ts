/** Commands that add, delete, rename, move, copy and hide sheets of the workbook. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { wholeSheet } from '../../model/cell-rectangle'
import { getViewSetting, renameWorksheet, setSheetHidden, setViewSetting } from '../../model/sheet-settings'
import { copyWorksheet, createWorksheet, moveWorksheet, removeWorksheet } from '../../model/book/workbook-sheets'
import type { Worksheet } from '../../model/worksheet'
import { closeCellEditor } from '../../view/book/cell-editing'
import { keepMarks, markedCells } from '../../view/clipboard/copy-marks'
import { insertCopiedSheets, type SheetPayload } from '../../view/book/copied-sheets'
import { isStructureProtected } from '../protection-queries'
import { SpreadsheetEditor } from '../spreadsheet-editor'
import { fontsOfWorkbook } from '../workbook-fonts'

/** A sheet as its tab shows it. */
interface SheetTab {
  readonly id: string
  readonly name: string
  /** Position in the workbook, from 0. */
  readonly index: number
  readonly hidden: boolean
  /** Colour of the tab as six hex digits, or undefined if it has none. */
  readonly color: string | undefined
}

/** Position that stands for the end of the workbook. */
const atEnd = -255

const tabQueries = {
  zyl_getSheetTabs(editor: SpreadsheetEditor): readonly SheetTab[] {
    const { workbook } = editor
    return workbook.sheets.map(({ id, name, index, isHidden, properties }) => {
      const color = properties.tabColor?.getRgb(workbook.theme).toString(16).padStart(6, '0')
      return { id, name, index, color, hidden: isHidden }
    })
  },

  /** Whether a sheet contains no values, tables, comments, sparklines or drawings. */
  zyl_isWorksheetEmpty(editor: SpreadsheetEditor, index: number): boolean {
    const { workbook } = editor
    const sheet = workbook.sheets[index]
    if (!sheet) return true
    const elements = [sheet.tables, sheet.comments, sheet.sparklineGroups, sheet.drawings.list]
    const hasElements = elements.some(({ length }) => length > 0)
    return !hasElements && !sheet.hasContents(wholeSheet)
  },
}

/** Changes the list of sheets, unless the workbook's protection forbids it or pending input is refused. */
function changeSheets(editor: SpreadsheetEditor, change: () => ErrorId | void): void {
  const { view, workbook } = editor
  if (!view || view.coEditing.isGloballyLocked || !closeCellEditor(view)) return
  if (isStructureProtected(workbook)) return editor.reportError(c_oZylError.ID.ProtectedWorkbookError)
  view.coEditing.lock([{}], isGranted => {
    const cells = markedCells(view)
    const error = isGranted && change()
    // People often add or rename a sheet before they paste cells, whose formulas can refer to it.
    keepMarks(view, cells && { ...cells, isOutdated: true })
    if (error) editor.reportError(error)
  })
}

function changeSheetAt(editor: SpreadsheetEditor, index: number, change: (sheet: Worksheet) => ErrorId | void): void {
  const sheet = editor.workbook.sheets[index]
  if (sheet) changeSheets(editor, () => change(sheet))
}

const tabCommands = {
  /** Adds an empty sheet after the last one and shows it. Its columns have the direction of those on the active one. */
  zyl_addWorksheet(editor: SpreadsheetEditor): void {
    const { workbook } = editor
    changeSheets(editor, () => {
      const { activeSheet, history } = workbook
      const sheet = history.runAction(ActionDescription.Unnamed, () => {
        const added = createWorksheet(workbook)
        if (activeSheet) setViewSetting(added, 'rightToLeft', getViewSetting(activeSheet, 'rightToLeft'))
        return added
      })
      workbook.showSheet(sheet)
    })
  },

  zyl_renameWorksheet(editor: SpreadsheetEditor, index: number, name: string): void {
    changeSheetAt(editor, index, sheet => renameWorksheet(sheet, name.trim()))
  },

  /** Copies a sheet and shows the copy, which is placed after the original. */
  zyl_copyWorksheet(editor: SpreadsheetEditor, index: number): void {
    const { workbook } = editor
    changeSheetAt(editor, index, sheet => {
      const { newSheetName } = copyWorksheet(workbook, sheet, { position: index + 1 })
      const copy = workbook.getWorksheetByName(newSheetName)
      if (copy) workbook.showSheet(copy)
    })
  },

  /** Inserts sheets that were copied from other workbooks before the sheet at `position`, and shows the last one. */
  zyl_insertCopiedSheets(
    editor: SpreadsheetEditor,
    payloads: readonly SheetPayload[],
    position: number,
    names: readonly string[] = [],
  ): void {
    changeSheets(editor, () => {
      if (editor.view) void insertCopiedSheets(editor.view, payloads, position, names, fontsOfWorkbook)
    })
  },

  /** Moves a sheet in front of the one at position `before`. Hidden sheets are counted, and -255 stands for the end. */
  zyl_moveWorksheet(editor: SpreadsheetEditor, index: number, before: number): void {
    const { workbook } = editor
    changeSheetAt(editor, index, () => {
      const target = before === atEnd ? workbook.sheets.length : before
      moveWorksheet(workbook, index, target > index ? target - 1 : target)
    })
  },

  zyl_deleteWorksheet(editor: SpreadsheetEditor, index: number): void {
    const { workbook } = editor
    const { No, LastVisibleSheetError } = c_oZylError.ID
    changeSheetAt(editor, index, () => (removeWorksheet(workbook, index) ? No : LastVisibleSheetError))
  },

  zyl_setWorksheetHidden(editor: SpreadsheetEditor, index: number, isHidden: boolean): void {
    changeSheetAt(editor, index, sheet => setSheetHidden(sheet, isHidden))
  },
}

registerCommands(SpreadsheetEditor, 'none', tabQueries)
registerCommands(SpreadsheetEditor, 'edit', tabCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof tabQueries>, RestrictedCommandMethods<typeof tabCommands> {}
}
