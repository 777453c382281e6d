// Formulas of cells: typed, put in, taken off, and as each cell reads one that it shares.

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
import { takeResultFormat } from './formula-format'
import { stackFrom } from './formula-results'

/**
 * The formula that a text with "=" in front gives in the cell; undefined when it gives none, "refused" when it is wrong, which
 * is reported. The first cell of an array formula parses it, and the others get the same one in turn.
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
    takeResultFormat(cell, formula, chooseArrayForm(formula))
  }
  return formula
}

const reportedActions = new WeakSet<object>()

/** Of all formulas that one action enters, the first wrong one is reported, unless each call of a script wants to hear of its own. */
function reportParseError({ workbook }: Worksheet, error: ErrorId, isScripted: boolean): void {
  const { history } = workbook
  const action = history.transactionDepth > 0 ? history.points[history.currentIndex] : undefined
  if (action && reportedActions.has(action) && !isScripted) return
  if (action) reportedActions.add(action)
  workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
}

/** Puts the formula into the cell. The one that it had is taken off, with the cells that its result had filled. */
export function attachFormula(cell: Cell, formula: ParsedFormula | undefined): void {
  const graph = cell.sheet.workbook.dependencyGraph
  const { formula: old } = cell
  if (old && old !== formula) takeOff(graph, cell, old)
  cell.formula = formula
  if (formula) graph.register(formula)
}

function takeOff(graph: DependencyGraph, { sheet, row, column }: Cell, formula: ParsedFormula): void {
  const { shared, array } = formula
  const place = new CellRectangle(column, row)
  if (shared) {
    recordSharedLink(graph, formula, place)
    // The other cells of a group still depend on what it reads.
    if (shared.range.isOneCell()) graph.unregister(formula)
  } else if (!array) {
    graph.unregister(formula)
  } else if (!array.wanted) {
    graph.queueRangeRepair(formula)
  } else if (array.base.isEqual(place)) {
    graph.unregister(formula)
    for (const piece of array.range.difference(place)) releaseSpill(formula, sheet, piece)
    graph.markRangeDirty(sheet.id, array.range)
  }
}

function isSpilled({ formula, row, column }: CellAccess): boolean {
  const array = formula?.array
  return array?.wanted !== undefined && !array.base.containsCell(row, column)
}

/** As undo has it, or another user. The cells of an array formula come one by one, and share it again. */
function restoreFormula(
  cell: Cell,
  { value, formula: text = '', arrayRange, isCalculatedAlways, isSpilling }: CellValueData,
): void {
  const { sheet, row, column } = cell
  const graph = sheet.workbook.dependencyGraph
  let formula = arrayRange && !arrayRange.isOneCell() ? findArrayFormula(sheet, arrayRange, text) : undefined
  if (!formula) {
    const place = new CellRectangle(column, row)
    formula = new ParsedFormula(text, new CellFormulaParent(sheet, row, column), sheet)
    formula.parse({ isFromFile: true })
    formula.isCalculatedAlways ||= isCalculatedAlways
    if (arrayRange) formula.array = { range: arrayRange, base: place }
    if (isSpilling) formula.array = { range: place, base: place, wanted: place }
  }
  attachFormula(cell, formula)
  if (arrayRange) graph.queueRangeRepair(formula)
  cell.value = value
}

function findArrayFormula(sheet: Worksheet, range: CellRectangle, text: string): ParsedFormula | undefined {
  for (const formula of sheet.workbook.dependencyGraph.arrayFormulas) {
    const { array } = formula
    const isSame = formula.sheet === sheet && !array?.wanted && array?.range.isEqual(range)
    if (isSame && formula.getText('stored') === text) return formula
  }
  return undefined
}

/** The formula's text as the cell reads it, without "=". */
function getFormulaText({ formula, row, column }: CellAccess, form: FormulaForm): string {
  if (!formula) return ''
  // A text that could not be read has nothing that would move with the cell.
  if (!formula.shared || !formula.isParsed) return formula.getText(form)
  return formulaText(stackFrom(formula, row, column), new CellRectangle(column, row), form)
}

/** A formula for another cell, with references that move as in a copy unless `offset` says otherwise. */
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

/** The same with what makes an array formula of one cell, or one that fills others with its result. */
export function copySingleFormula(
  cell: Parameters<typeof copyCellFormula>[0],
  target: Parameters<typeof copyCellFormula>[1],
): ParsedFormula | undefined {
  const copy = copyCellFormula(cell, target)
  const array = cell.formula?.array
  const place = new CellRectangle(target.column, target.row)
  if (copy && array) copy.array = { range: place, base: place, ...(array.wanted && { wanted: place }) }
  return copy
}

/** One formula for all cells of the range, each of which reads it as a copy. `formula` is that of the first cell. */
export function shareFormula(formula: ParsedFormula, range: CellRectangle): void {
  formula.shared = { range, base: new CellRectangle(range.c1, range.r1) }
}

registerCellSeams({ parseFormula: parseForCell, attachFormula, restoreFormula, getFormulaText, isSpilled })
