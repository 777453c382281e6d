/*
 * Adds the comment commands to the spreadsheet editor: asking whether a comment is possible,
 * selecting, showing, adding, changing and removing. Commands that get an id first look up the
 * comment together with its sheet, and do nothing if it isn't found. Changes to cell comments then
 * pass a protection check that reports an error. Showing a comment may close the cell editor and
 * switch sheets before the cell is selected.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../../common/base/object-registry'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import {
  type CommentDisplayCommands,
  registerCommentDisplayCommands,
} from '../../../common/editor/comments/comment-commands'
import type { zyl_CCommentData } from '../../../common/editor/comments/comment-data'
import { CellRectangle } from '../../model/cell-rectangle'
import { addComment, canSeeComment, commentOfCell, removeComment } from '../../model/comments/comment-changes'
import { CommentData } from '../../model/comments/comment-data'
import type { Worksheet } from '../../model/worksheet'
import { closeCellEditor } from '../../view/book/cell-editing'
import { setSelection } from '../../view/selection/change-selection'
import { hasVisiblePart } from '../../view/selection/reachable-lines'
import { readySheetView } from '../sheet-changes'
import { findPlacedComment, type PlacedComment } from '../shown-comments'
import { SpreadsheetEditor } from '../spreadsheet-editor'

const { ProtectedSheetCellError } = c_oZylError.ID

/**
 * Reports an error when it refuses, so it is meant for actual changes. canAddComment checks the
 * same protection silently and can be asked at any time.
 */
function mayChange(editor: SpreadsheetEditor, sheet: Worksheet): boolean {
  const isAllowed = !sheet.isForbidden('objects')
  if (!isAllowed) editor.reportError(ProtectedSheetCellError)
  return isAllowed
}

/** Whether the active cell can get a comment. A cell has at most one. */
function canAddComment({ workbook, view }: SpreadsheetEditor): boolean {
  const { activeSheet: sheet } = workbook
  if (!sheet || view?.isDrawingSelected || sheet.isForbidden('objects')) return false
  return commentOfCell(sheet, sheet.selection.activeCell) === undefined
}

/** Selects the cell of a comment and shows its sheet. Returns false if the cell can't be shown. */
function selectCommentedCell({ view, workbook }: SpreadsheetEditor, { sheet, comment }: PlacedComment): boolean {
  const { row, column, document } = comment
  // A comment on the workbook is stored without row and column, so there is no cell to select.
  if (!view || row === undefined || column === undefined || document) return false
  const cells = sheet.getMergedArea(row, column) ?? new CellRectangle(column, row)
  // Visibility is judged for the whole merged area: with A2:A3 merged and row 2 hidden, row 3 is
  // enough.
  if (sheet.isHidden || !hasVisiblePart(sheet, cells)) return false
  // Closing the cell editor comes after the other checks, so that a comment that can't be shown
  // doesn't interrupt typing.
  if (!canSeeComment(comment) || !closeCellEditor(view)) return false
  // The sheet has to be switched first, because the next line selects in whichever sheet view is
  // active by then.
  if (sheet !== workbook.activeSheet) workbook.showSheet(sheet)
  setSelection(view.activeSheetView, new CellRectangle(column, row))
  return true
}

const unrestricted = {
  zyl_canAddComment: canAddComment,

  zyl_selectComment(editor: SpreadsheetEditor, id: string): void {
    const found = findPlacedComment(editor.workbook, id)
    if (found) selectCommentedCell(editor, found)
  },

  zyl_showComment(editor: SpreadsheetEditor, id: string, _flag?: boolean): void {
    const found = findPlacedComment(editor.workbook, id)
    if (!found || !canSeeComment(found.comment)) return
    const isSelected = selectCommentedCell(editor, found)
    if (isSelected) editor.view?.activeSheetView.commentLayer?.highlightComment(found.comment.id)
    // This is told even if the cell couldn't be selected, for instance in a hidden row. Only the
    // highlight depends on the selection.
    editor.comments.tellWhatIsHere(id)
  },
}

const commands = {
  /**
   * Adds a comment to the active cell, or to the first cell of a merged area. A comment on the whole workbook is stored
   * with the active sheet. Returns whether the comment was added.
   */
  zyl_addComment(editor: SpreadsheetEditor, data: zyl_CCommentData): boolean {
    const view = readySheetView(editor)
    if (!view) return false
    const { model: sheet } = view
    const isOnWorkbook = data.zyl_getDocumentFlag()
    // Protection is checked first because it has an error of its own. What canAddComment can still
    // refuse after that is a selected drawing or a cell that already has a comment. Comments on
    // the workbook skip both checks.
    if (!isOnWorkbook && !mayChange(editor, sheet)) return false
    if (!isOnWorkbook && !canAddComment(editor)) {
      editor.refuse()
      return false
    }
    const { row, column } = sheet.selection.activeCell
    // Without a merged area, the defaults keep the active cell. With C4 active inside B2:D5, the
    // comment goes to row 1 and column 1, which is B2.
    const { r1 = row, c1 = column } = sheet.getMergedArea(row, column) ?? {}
    // Later sources win, so the new id replaces one that came with the data. For a comment on the
    // workbook the last source is false, which Object.assign ignores.
    const comment = Object.assign(
      data.toRecord(CommentData),
      { id: objectRegistry.newId() },
      !isOnWorkbook && { row: r1, column: c1 },
    )
    editor.comments.write(() =>
      sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
        addComment(sheet, comment.share())
        if (!isOnWorkbook) view.commentLayer?.placeNewCommentBox(comment)
      }),
    )
    return true
  },

  zyl_changeComment(editor: SpreadsheetEditor, id: string, data: zyl_CCommentData): boolean {
    const { sheet, comment } = findPlacedComment(editor.workbook, id) ?? {}
    // The layer belongs to the sheet of the comment, which needn't be the active one.
    const layer = sheet && editor.view?.sheetViewOf(sheet.id).commentLayer
    // The protection check comes last, so an unknown id returns false without reporting an error.
    if (!comment || !layer || !mayChange(editor, sheet)) return false
    return layer.changeComment(comment.id ?? '', data.toRecord(CommentData, comment))
  },

  zyl_removeComment(editor: SpreadsheetEditor, id: string): boolean {
    const { sheet, comment } = findPlacedComment(editor.workbook, id) ?? {}
    if (!comment || !sheet || !mayChange(editor, sheet)) return false
    removeComment(sheet, comment)
    return true
  },
}

registerCommands(SpreadsheetEditor, 'none', unrestricted)
registerCommands(SpreadsheetEditor, 'comment', commands)
registerCommentDisplayCommands(SpreadsheetEditor)

/**
 * Registration adds the methods at run time, and this declaration makes them known to the type
 * checker. A new group of commands needs both.
 */
declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands>, CommentDisplayCommands {}
}
