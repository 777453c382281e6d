/** Inserts functions, names and values that the user chooses from a list into the cell. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { loadFontsForText } from '../../../common/libfont/font-loader'
import { ParsedFormula } from '../../formula/parsed-formula'
import { formulaNotation } from '../../formula/text/formula-language'
import { calculateFormulaText } from '../../formula/formula-services'
import { OperandType } from '../../formula/operand-types'
import { CellRectangle } from '../../model/cell-rectangle'
import { Range } from '../../model/range/range'
import { TotalsRowFunction } from '../../model/tables/table-part'
import type { Worksheet } from '../../model/worksheet'
import { insertFunctionText, replaceText, replaceTextBeforeCaret } from '../cell-editor/editor-text'
import { completeName } from '../cell-editor/formula-help'
import { expandTableAfterInput } from '../filters/table-growth'
import { tellSelection } from '../selection/change-selection'
import { cellForInsertion } from '../selection/selection-from-pointer'
import { type CellFormulaText, formulaForCell, formulasForSelection } from '../selection/suitable-arguments'
import type { BookView } from './book-view'
import { changeCells, changeRanges, checkCellRights } from './cell-changes'
import { setTotalsFunction } from './cell-edits'
import { closeCellEditor, openCellEditor } from './cell-editing'
import { widenForNumbers } from '../sheet/fitted-width'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { editedCellOf } from './edited-cell'

/** Type of a list entry. 'name' is used for defined names, tables and their columns. */
type FormulaItemKind = 'function' | 'name' | 'thisRow' | 'value' | 'totalsFunction'

/**
 * Inserts a list entry into the edited text, or into the active cell if no cell is edited. In the second case, a
 * function gets the arguments that suit the selection if `isWhole` is true.
 */
export function insertFormulaItem(view: BookView, text: string, kind: FormulaItemKind, isWhole = false): void {
  const { cellEditor } = view
  if (cellEditor.isOpen) return insertIntoText(view, text, kind)
  if (kind === 'value') return writeValue(view.activeSheetView, text)
  if (kind === 'totalsFunction') {
    const name = Object.keys(TotalsRowFunction).find(key => key.toUpperCase() === text.toUpperCase())
    const totals = TotalsRowFunction[name as keyof typeof TotalsRowFunction] ?? TotalsRowFunction.none
    return changeCells(view.activeSheetView, setTotalsFunction, totals)
  }
  if (kind === 'function' && isWhole) return insertWithArguments(view, text)
  const formula = kind === 'function' ? `=${text}()` : `=${text}`
  const caret = kind === 'function' ? formula.length - 1 : formula.length
  loadFontsForText(formula, () => openCellEditor(view, { text: formula, caret }))
}

/** Writes a value into the active cell, as if it had been typed there. Other selected cells keep theirs. */
function writeValue(view: SheetGridView, text: string): void {
  const { model } = view
  const { row, column } = editedCellOf(model)
  const cell = new CellRectangle(column, row)
  const step = (): void => {
    new Range(model, cell).setValueText(text)
    widenForNumbers(view, cell)
  }
  changeRanges(view, [cell], step, { done: wasMade => wasMade && expandTableAfterInput(view, { row, column }) })
}

function insertIntoText(view: BookView, text: string, kind: FormulaItemKind): void {
  const { cellEditor } = view
  const isFunction = kind === 'function'
  const prefix = completeName(cellEditor)?.prefix
  if (prefix !== undefined) {
    const item = kind === 'thisRow' ? '@' : text
    const hasParenthesis = cellEditor.text[cellEditor.caret] === '('
    const wasOn = cellEditor.isCompletionOn
    cellEditor.isCompletionOn = false
    replaceTextBeforeCaret(cellEditor, prefix, isFunction && !hasParenthesis ? `${item}(` : item)
    cellEditor.isCompletionOn = wasOn
  } else if (kind === 'value') {
    replaceText(cellEditor, 0, cellEditor.text.length, text)
  } else if (!insertFunctionText(cellEditor, text, !isFunction)) {
    closeCellEditor(view)
  }
}

/** Inserts a function with the arguments that suit the selection. */
function insertWithArguments(view: BookView, functionName: string): void {
  const { activeSheetView, cellEditor } = view
  const { model } = activeSheetView
  const formulas = formulasForSelection(model, functionName)
  if (formulas) return writeFormulas(view, formulas)
  leaveNameCell(activeSheetView)
  const { text, reference } = formulaForCell(model, editedCellOf(model), functionName)
  loadFontsForText(text, () =>
    openCellEditor(view, { text, caret: text.length - 1 }, isOpen => {
      // A tap on the grid replaces the suggested cells.
      if (isOpen) cellEditor.picked = reference
    }),
  )
}

/** Makes another cell of a selected row or column active if the active one is for its name. */
function leaveNameCell(view: SheetGridView): void {
  const { selection } = view.model
  const cell = cellForInsertion(view)
  if (cell === selection.activeCell) return
  selection.activeCell = cell
  tellSelection(view, selection, { hasScrolled: false, hasSettled: true })
}

function writeFormulas(view: BookView, formulas: readonly CellFormulaText[]): void {
  const { activeSheetView: sheetView, coEditing } = view
  const { model } = sheetView
  const ranges = formulas.map(({ cell }) => new CellRectangle(cell.column, cell.row))
  if (ranges.length === 0) return
  checkCellRights(sheetView, ranges, undefined, isAllowed => {
    if (!isAllowed) return
    const locks = ranges.map(range => ({ sheetId: model.id, range }))
    coEditing.lock(locks, isGranted => {
      if (!isGranted) return
      model.workbook.history.runAction(ActionDescription.Unnamed, () => {
        for (const [index, { text }] of formulas.entries()) new Range(model, ranges[index]!).setValueText(text)
        for (const range of ranges) widenForNumbers(sheetView, range)
      })
      // If the result were out of view, nothing would seem to have happened.
      view.showCell(sheetView, formulas.at(-1)!.cell)
    })
  })
}

// Dialog for the arguments of a function

interface FunctionResult {
  /** Arguments as they are now written in the formula. */
  readonly argumentsText: string
  /** Value of the changed argument, or undefined if it has none. */
  readonly argumentValue: string | undefined
  /** Value of the function call, or undefined if it has none. */
  readonly functionValue: string | undefined
  /** Value of the whole formula, or undefined if it has none. */
  readonly formulaValue: string | undefined
}

/**
 * Replaces the arguments of the function call at the caret, and returns the new results. If `isText` is true, the
 * argument at index `changed` is a text, which gets quotes unless it is a formula. Returns undefined if the caret isn't
 * in a function call of a cell's formula, or if `functionName` is empty.
 */
export function updateFunctionArguments(
  { cellEditor }: BookView,
  typedArguments: readonly string[],
  changed: number,
  { isText = false, functionName = '' } = {},
): FunctionResult | undefined {
  const { options, formula } = cellEditor
  const call = formula?.result.activeCall
  if (!options?.cell || !call) return undefined
  const { sheet } = options.cell
  const texts = typedArguments.map((text, index) => (index === changed && isText ? quoteText(text, sheet) : text))
  const argumentsText = texts.join(formulaNotation('screen').separators.argument)
  const [first, last] = [call.argumentSpans[0], call.argumentSpans.at(-1)]
  const start = first ? first.start + 1 : cellEditor.caret
  const length = first && last ? last.end - first.start : 0
  replaceText(cellEditor, start, length, argumentsText)
  if (functionName === '') return undefined
  const valueOf = (text: string): string | undefined => {
    const result = calculateFormulaText(text, sheet)
    return result?.value.type === OperandType.Error ? undefined : result?.text
  }
  const argumentValue = texts[changed] === undefined ? undefined : valueOf(texts[changed])
  const functionValue = valueOf(`${functionName}(${argumentsText})`)
  const formulaValue = functionValue === undefined ? undefined : valueOf(cellEditor.text.slice(1))
  return { argumentsText, argumentValue, functionValue, formulaValue }
}

/** Puts a text into quotes if it has no meaning as a formula. */
function quoteText(text: string, sheet: Worksheet): string {
  if (text === '' || /^".*"$/s.test(text) || Number.isFinite(Number(text))) return text
  const formula = new ParsedFormula(text, undefined, sheet)
  const result = formula.parse({ form: 'screen' }).isFormula ? formula.calculate() : undefined
  const isUnknown = !result || (result.type === OperandType.Error && result.value === '#NAME?')
  return isUnknown ? `"${text.replaceAll('"', '""')}"` : text
}
