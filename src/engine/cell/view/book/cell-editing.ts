/** Opens and closes the cell editor, and writes the typed value. */

import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { Range } from '../../model/range/range'
import { textOfRuns } from '../../model/cells/cell-value'
import { refuseContents, reportRefusedContents } from '../../model/range/refused-contents'
import { placeAtPoint } from '../cell-editor/editor-pointer'
import type { CellTextEditor } from '../cell-editor/cell-text-editor'
import { dropKeyboardSpace, dropUnseenCompletion, replaceText } from '../cell-editor/editor-text'
import type { CellEditOptions, EditorOptions } from '../cell-editor/editor-options'
import type { StyledRun } from '../cell-editor/editor-runs'
import { parseEdited } from '../cell-editor/formula-help'
import { expandTableAfterInput } from '../filters/table-growth'
import { moveActiveCell, type CellMove } from '../selection/active-cell-moves'
import { widenForNumbers } from '../sheet/fitted-width'
import type { BookView } from './book-view'
import { checkCellRights } from './cell-changes'
import { editedCellOf, editorOptionsOf, isReadDifferently, writeEditedText } from './edited-cell'
import { receiverOfText } from './text-receivers'
import { listEntries } from '../../model/validation/list-entries'
import { checkTypedValue, type ValidationRefusal } from '../../model/validation/typed-value-check'
import { validationAt } from '../../model/validation/validation-list'

export type { CellMove }

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a cell is edited as text or as a formula, and when the editor is closed. */
    zyl_onEditCell: [state: EditState]
  }
}

export type EditState = 'closed' | 'text' | 'formula'

/**
 * Opens the editor on the active cell. `done` is called once, with false if the cell may not be edited. The call can
 * come later, when other users have to be asked.
 */
export function openCellEditor(view: BookView, edit: CellEditOptions, done?: (isOpen: boolean) => void): void {
  const { editor, coEditing, activeSheetView: sheetView } = view
  if (coEditing.isGloballyLocked || view.isOpeningEditor || !editor.permits('edit')) return done?.(false)
  if (view.cellEditor.isOpen && !closeCellEditor(view)) return done?.(false)
  const { model } = sheetView
  const cell = editedCellOf(model)
  const range = new CellRectangle(cell.column, cell.row)
  const receiver = receiverOfText(sheetView, cell)
  if (receiver && 'refusal' in receiver) {
    editor.reportError(receiver.refusal)
    return done?.(false)
  }
  view.isOpeningEditor = true
  const finish = (isOpen: boolean): void => {
    view.isOpeningEditor = false
    done?.(isOpen)
  }
  checkCellRights(sheetView, [range], undefined, isAllowed => {
    if (!isAllowed) return finish(false)
    coEditing.lock([{ sheetId: model.id, range }], isGranted => {
      if (!isGranted) return finish(false)
      view.bus.trigger('toggleAutoCorrectOptions')
      const hasScrolled = view.showCell(sheetView, cell)
      if (hasScrolled) view.canvases.flush()
      const { cellEditor } = view
      const keep = receiver && { keep: (runs: readonly StyledRun[]) => receiver.receive(textOfRuns(runs)) }
      cellEditor.open({ ...editorOptionsOf(sheetView, cell, edit), ...keep })
      if (edit.press) cellEditor.moveTo(placeAtPoint(cellEditor, edit.press))
      finish(true)
    })
  })
}

interface CloseOptions {
  /** Whether the typed text is discarded. */
  readonly discards?: boolean
  /** Movement of the selection after the editor has closed. */
  readonly move?: CellMove | undefined
}

/**
 * Writes the value and closes the editor. Returns false if the editor stays open: because the formula is wrong, because
 * the cell may no longer be changed, or because the user is asked about the value. The answer can then close the
 * editor.
 */
export function closeCellEditor(view: BookView, { discards = false, move }: CloseOptions = {}): boolean {
  const { cellEditor } = view
  const { options } = cellEditor
  if (!options) return true
  if (view.isAskingAboutInput) return false
  view.textInput?.endComposition()
  if (!discards) {
    finishText(view)
    dropKeyboardSpace(cellEditor)
    replaceWithListEntry(cellEditor, options)
  }
  const finish = (): void => {
    cellEditor.close()
    view.editingEnded(options.cell?.sheet)
    if (move) moveActiveCell(view.activeSheetView, move)
  }
  if (discards && options.savedOver) {
    cellEditor.runs = options.savedOver
    writeValue(view, options)
  }
  if (discards || !hasNewContent(cellEditor, options)) {
    finish()
    return true
  }
  if (!mayWrite(view, options)) return false
  const question = questionTypedText(view, options)
  if (question) {
    view.isAskingAboutInput = true
    view.bus.trigger(
      'zyl_onConfirmAction',
      'ValidationConfirm',
      isConfirmed => {
        view.isAskingAboutInput = false
        if (!isConfirmed || cellEditor.options !== options) return
        if (question.style === 'stop' || (mayWrite(view, options) && writeValue(view, options))) finish()
      },
      question,
    )
    return false
  }
  if (!writeValue(view, options)) return false
  finish()
  return true
}

/**
 * Writes the text typed so far if the cell accepts it unchanged. The editor stays open, and the user is not asked about
 * the value.
 */
export function writeTypedSoFar(view: BookView): void {
  const { cellEditor } = view
  const { options } = cellEditor
  if (!options || view.isAskingAboutInput) return
  finishText(view)
  // Text that is not stored in the cell itself (`keep`) is only handed over when it is complete.
  if (options.keep || !hasNewContent(cellEditor, options) || !isWritable(cellEditor, options)) return
  if (!mayWrite(view, options) || questionTypedText(view, options) || !writeValue(view, options)) return
  cellEditor.options = { savedOver: options.runs, ...options, runs: cellEditor.runs }
}

/**
 * Whether the text has to be written: because it has changed, or because the same text was typed again and the cell now
 * reads it differently.
 */
function hasNewContent(editor: CellTextEditor, { cell, keep }: EditorOptions): boolean {
  if (editor.isChanged) return true
  const isTypedAgain = editor.history.undoList.length > 0
  if (!cell || keep || !isTypedAgain) return false
  return cell.sheet.visitCell(cell.row, cell.column, stored => stored !== undefined && isReadDifferently(stored))
}

/** Adds input that still waits in the formula bar, and removes a completion that the user hasn't seen yet. */
function finishText({ formulaBar, cellEditor }: BookView): void {
  formulaBar?.acceptWaiting()
  dropUnseenCompletion(cellEditor)
}

/**
 * Replaces the typed text with the list entry that differs from it only in case, because phones begin words with a
 * capital. If the cell accepts other texts, the text stays as it was typed.
 */
function replaceWithListEntry(editor: CellTextEditor, { cell, savedOver }: EditorOptions): void {
  const isTyped = editor.isChanged || savedOver !== undefined
  if (!cell || !isTyped || editor.isFormula || !validationAt(cell.sheet, cell)?.showErrorMessage) return
  const { text } = editor
  const values = listEntries(cell.sheet, cell)?.values ?? []
  if (values.includes(text)) return
  const entry = values.find(value => value.toLowerCase() === text.toLowerCase())
  if (entry !== undefined) replaceText(editor, 0, text.length, entry)
}

/**
 * Whether the text can be written as it is. False for an incomplete formula, and for cells whose contents can't be
 * changed.
 */
function isWritable({ text, isFormula }: CellTextEditor, { cell }: EditorOptions): boolean {
  if (!cell) return true
  const { sheet, row, column } = cell
  if (refuseContents(sheet, new CellRectangle(column, row)) !== undefined) return false
  return !isFormula || parseEdited(text, cell).isFormula
}

/** Checks rights and locks again, because they may have changed since the editor was opened. Reports refusals. */
function mayWrite(view: BookView, { cell, keep }: EditorOptions): boolean {
  if (!cell || keep) return true
  const { sheet, row, column } = cell
  const range = new CellRectangle(column, row)
  let isAllowed = false
  // If the user is only now asked for a password, `isAllowed` stays false, and the value has to be entered again.
  if (view.editor.permits('edit'))
    checkCellRights(view.sheetViewOf(sheet.id), [range], undefined, answer => (isAllowed = answer))
  if (!isAllowed || reportRefusedContents(new Range(sheet, range))) return false
  if (!view.coEditing.lock([{ sheetId: sheet.id, range }])) {
    view.editor.reportError(c_oZylError.ID.LockRefusedError)
    return false
  }
  return true
}

/**
 * Writes the edited text in one undo step. Returns false if the cell doesn't accept it, so that the editor keeps its
 * text.
 */
function writeValue(view: BookView, { cell, font, keep }: EditorOptions): boolean {
  if (!cell || keep) {
    keep?.(view.cellEditor.runs)
    return true
  }
  const { sheet, row, column } = cell
  const { runs } = view.cellEditor
  const sheetView = view.sheetViewOf(sheet.id)
  const isWritten = sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const range = new CellRectangle(column, row)
    const isTaken = sheet.changeCell(row, column, changed => writeEditedText(changed, runs, font))
    if (isTaken) widenForNumbers(sheetView, range)
    return isTaken
  })
  if (isWritten) expandTableAfterInput(sheetView, { row, column })
  return isWritten
}

/**
 * Returns the question for the user if the text breaks a validation rule. Undefined if the cell accepts the text, and
 * for formulas.
 */
function questionTypedText({ cellEditor }: BookView, { cell, keep }: EditorOptions): ValidationRefusal | undefined {
  if (!cell || keep || cellEditor.isFormula) return undefined
  const answer = checkTypedValue(cell.sheet, cell.row, cell.column, cellEditor.text)
  return answer === 'yes' ? undefined : answer
}
