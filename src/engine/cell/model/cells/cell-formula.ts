// Formulas of cells: entering, attaching, detaching and copying them, and reading a shared formula from each of its
// cells.

import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { DependencyGraph } from '../../formula/calculation/dependency-graph'
import type { FormulaForm } from '../../formula/text/formula-language'
import { recordSharedLink } from '../../formula/changes/formula-repairs'
import { formulaText } from '../../formula/text/formula-text'
import { enterFormula, ParsedFormula } from '../../formula/parsed-formula'
import { copyReferences, type ReferenceTargets } from '../../formula/changes/sheet-references'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { chooseArrayForm, pendingArrays } from './array-entry'
import { releaseSpill } from './array-spill'
import type { Cell } from './cell'
import type { CellAccess } from './cell-access'
import { CellFormulaParent } from './cell-formula-parent'
import { registerCellSeams, type FormulaEntry } from './cell-seams'
import type { CellValueData } from './cell-value'
import { applyResultFormat } from './formula-format'
import { stackFrom } from './formula-results'

/**
 * Parses a text that begins with "=". Returns undefined for an invalid formula that was pasted. Any other invalid
 * formula is reported, and the result is "refused". For an array formula, only the first cell parses the text; the
 * other cells get the same formula.
 */
function parseForCell(cell: Cell, text: string, entry: FormulaEntry): ParsedFormula | 'refused' | undefined {
  const { sheet, row, column } = cell
  const { arrayRange: range, isStoredForm = false, isScripted = false } = entry
  if (range && (range.r1 !== row || range.c1 !== column)) {
    const pending = pendingArrays.get(sheet)
    if (range.r2 === row && range.c2 === column) pendingArrays.delete(sheet)
    return pending
  }
  pendingArrays.delete(sheet)
  const parent = new CellFormulaParent(sheet, row, column)
  const { formula, result } = enterFormula(
    text.slice(1),
    parent,
    sheet,
    isStoredForm || isScripted ? 'stored' : 'screen',
  )
  if (!result.isFormula) {
    if (entry.isPasted) return undefined
    reportParseError(sheet, result.error ?? c_oZylError.ID.FormulaSyntaxError, isScripted)
    return 'refused'
  }
  if (range) {
    formula.array = { range, base: new CellRectangle(column, row) }
    if (!range.isOneCell()) pendingArrays.set(sheet, formula)
  } else if (!isStoredForm) {
    applyResultFormat(cell, formula, chooseArrayForm(formula))
  }
  return formula
}

const reportedActions = new WeakSet<object>()

/**
 * Reports an invalid formula. If one action enters several, only the first is reported. Scripts get an error for each
 * call.
 */
function reportParseError({ workbook }: Worksheet, error: ErrorId, isScripted: boolean): void {
  const { history } = workbook
  const action = history.transactionDepth > 0 ? history.points[history.currentIndex] : undefined
  if (action && reportedActions.has(action) && !isScripted) return
  if (action) reportedActions.add(action)
  workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
}

/**
 * Sets the formula of the cell, or removes it if `formula` is undefined. The previous formula is detached, and the
 * cells that its result had filled are emptied.
 */
export function attachFormula(cell: Cell, formula: ParsedFormula | undefined): void {
  const graph = cell.sheet.workbook.dependencyGraph
  const { formula: old } = cell
  if (old && old !== formula) detachFormula(graph, cell, old)
  cell.formula = formula
  if (formula) graph.register(formula)
}

function detachFormula(graph: DependencyGraph, { sheet, row, column }: Cell, formula: ParsedFormula): void {
  const { shared, array } = formula
  const cellRange = new CellRectangle(column, row)
  if (shared) {
    recordSharedLink(graph, formula, cellRange)
    // The other cells of a shared formula still depend on the cells that it reads.
    if (shared.range.isOneCell()) graph.unregister(formula)
  } else if (!array) {
    graph.unregister(formula)
  } else if (!array.wantedRange) {
    graph.queueRangeRepair(formula)
  } else if (array.base.isEqual(cellRange)) {
    graph.unregister(formula)
    for (const piece of array.range.difference(cellRange)) releaseSpill(formula, sheet, piece)
    graph.markRangeDirty(sheet.id, array.range)
  }
}

function isSpilled({ formula, row, column }: CellAccess): boolean {
  const array = formula?.array
  return array?.wantedRange !== undefined && !array.base.containsCell(row, column)
}

/**
 * Restores a formula from the history or from another user. The cells of an array formula are restored one by one, and
 * share one formula again.
 */
function restoreFormula(
  cell: Cell,
  { value, formula: text = '', arrayRange, isCalculatedAlways, isSpilling }: CellValueData,
): void {
  const { sheet, row, column } = cell
  const graph = sheet.workbook.dependencyGraph
  let formula = arrayRange && !arrayRange.isOneCell() ? findArrayFormula(sheet, arrayRange, text) : undefined
  if (!formula) {
    const cellRange = new CellRectangle(column, row)
    formula = new ParsedFormula(text, new CellFormulaParent(sheet, row, column), sheet)
    formula.parse({ isFromFile: true })
    formula.isCalculatedAlways ||= isCalculatedAlways
    if (arrayRange) formula.array = { range: arrayRange, base: cellRange }
    if (isSpilling) formula.array = { range: cellRange, base: cellRange, wantedRange: cellRange }
  }
  attachFormula(cell, formula)
  if (arrayRange) graph.queueRangeRepair(formula)
  cell.value = value
}

function findArrayFormula(sheet: Worksheet, range: CellRectangle, text: string): ParsedFormula | undefined {
  for (const formula of sheet.workbook.dependencyGraph.arrayFormulas) {
    const { array } = formula
    const isSame = formula.sheet === sheet && !array?.wantedRange && array?.range.isEqual(range)
    if (isSame && formula.getText('stored') === text) return formula
  }
  return undefined
}

/** Returns the text of the formula as this cell reads it, without "=". */
function getFormulaText({ formula, row, column }: CellAccess, form: FormulaForm): string {
  if (!formula) return ''
  // A text that couldn't be parsed has no references that depend on the cell.
  if (!formula.shared || !formula.isParsed) return formula.getText(form)
  return formulaText(stackFrom(formula, row, column), new CellRectangle(column, row), form)
}

/**
 * Returns the formula for another cell, or undefined if there is none. By default, references move along as when a cell
 * is copied. `targets` can request other changes instead.
 */
export function copyCellFormula(
  { formula, row, column }: Pick<CellAccess, 'formula' | 'row' | 'column'>,
  target: { readonly sheet: Worksheet; readonly row: number; readonly column: number },
  targets: ReferenceTargets = { offset: { rows: target.row - row, columns: target.column - column } },
): ParsedFormula | undefined {
  if (!formula) return undefined
  const copy = new ParsedFormula(
    formula.text,
    new CellFormulaParent(target.sheet, target.row, target.column),
    target.sheet,
  )
  if (formula.isParsed) copy.stack = copyReferences(stackFrom(formula, row, column), targets)
  copy.isCalculatedAlways = formula.isCalculatedAlways
  return copy
}

/**
 * Works like `copyCellFormula`, but the copy of an array formula is also an array formula. It belongs to one cell, or
 * fills as many cells as its result needs.
 */
export function copySingleFormula(
  cell: Parameters<typeof copyCellFormula>[0],
  target: Parameters<typeof copyCellFormula>[1],
  targets?: ReferenceTargets,
): ParsedFormula | undefined {
  const copy = copyCellFormula(cell, target, targets)
  const array = cell.formula?.array
  const targetCell = new CellRectangle(target.column, target.row)
  if (copy && array)
    copy.array = { range: targetCell, base: targetCell, ...(array.wantedRange && { wantedRange: targetCell }) }
  return copy
}

/** Shares the formula of the range's first cell between all cells of the range. Each of them reads it as a copy. */
export function shareFormula(formula: ParsedFormula, range: CellRectangle): void {
  formula.shared = { range, base: new CellRectangle(range.c1, range.r1) }
}

registerCellSeams({ parseFormula: parseForCell, attachFormula, restoreFormula, getFormulaText, isSpilled })
