/** Extends formulas that read a list to its end when rows are added there. */
import { textOfStack } from '../../formula/parsed-formula'
import { replaceReferences, withNewRows } from '../../formula/changes/new-rows'
import { isCellReference } from '../../formula/changes/reference-shift'
import type { StackEntry } from '../../formula/operand-types'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { getValueData } from '../cells/cell-changes'
import { copyCellFormula } from '../cells/cell-formula'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { setValueData } from '../cells/cell-values'
import { formulaAt, runsOfFormula } from '../cells/formula-cells'
import { stackFrom } from '../cells/formula-results'
import { onTableResized } from '../tables/table-changes'
import type { Worksheet } from '../worksheet'
import { findTotalRow, type FormulaCell, formulaCellAt } from './column-totals'

type Stack = readonly StackEntry[]

function rewriteCell(sheet: Worksheet, row: number, column: number, rewrite: (stack: Stack) => Stack): void {
  sheet.changeCell(row, column, cell => {
    const { array } = cell.formula ?? {}
    if (array && !array.wantedRange && !array.range.isOneCell()) return
    const formula = copyCellFormula(cell, cell)
    if (!formula?.isParsed) return
    const stack = rewrite(formula.stack)
    if (stack === formula.stack) return
    formula.stack = stack
    setValueData(cell, getValueData(cell).withFormula(formula.getText('stored')))
  })
}

// Cells above a sum

/** Largest number of formulas directly below each other, such as a sum and an average, that are extended. */
const mostTotals = 10

/** Blank cells that a column has above a formula, after the last filled cell. */
interface Gap {
  readonly range: CellRectangle
  readonly formulaRow: number
}

/**
 * Calls `write`, which fills `cells`, and returns its result. If the last cells of a column were blank before, and the
 * next filled cell below has a formula that reads a range of several cells up to there, that formula is extended to read
 * them, too. So are the formulas directly below it, and what they read of the same rows in other columns, because
 * functions such as SUMPRODUCT need ranges of the same size.
 */
export function writeWithSums<Result>(sheet: Worksheet, cells: readonly CellRectangle[], write: () => Result): Result {
  const gaps = sheet.isForbidden() ? [] : cells.flatMap(range => gapsIn(sheet, range))
  const result = write()
  for (const { range, formulaRow } of gaps) {
    const { c1: column, r1, r2 } = range
    if (!isFilled(sheet, range)) continue
    // Formulas aren't extended over another sum, because sums aren't data.
    const endsAboveData = ({ c1, r1: first, c2, r2: last }: CellRectangle): boolean =>
      findTotalRow(sheet, new CellRectangle(c1, last + 1, c2, r2), first) === undefined
    // The reference can include some of the blank cells.
    const isExtended = (reference: CellRectangle): boolean =>
      reference.c1 === column &&
      reference.c2 === column &&
      reference.height > 1 &&
      reference.r1 <= r1 &&
      reference.r2 >= r1 - 1 &&
      reference.r2 < r2 &&
      endsAboveData(reference)
    const totals = formulasFrom(sheet, formulaRow, column)
    const extended = totals.flatMap(formula => rangesIn(formula, sheet)).filter(isExtended)
    const extend = (reference: CellRectangle): CellRectangle =>
      extended.some(other => other.r1 === reference.r1 && other.r2 === reference.r2) && endsAboveData(reference)
        ? new CellRectangle(reference.c1, reference.r1, reference.c2, r2, reference.absolute)
        : reference
    for (const { row } of totals) rewriteCell(sheet, row, column, stack => replaceReferences(stack, sheet, extend))
  }
  return result
}

/** Returns the formulas that are directly below each other, beginning with a row, up to the largest number of totals. */
function formulasFrom(sheet: Worksheet, firstRow: number, column: number): readonly FormulaCell[] {
  const found: FormulaCell[] = []
  for (let row = firstRow; found.length < mostTotals && formulaAt(sheet, row, column); row++) {
    found.push(formulaCellAt(sheet, row, column))
  }
  return found
}

/** Returns the cells of the sheet that the formula of a cell reads directly, without those of names. */
const rangesIn = ({ formula, row, column }: FormulaCell, sheet: Worksheet): readonly CellRectangle[] =>
  (formula ? stackFrom(formula, row, column) : []).flatMap(entry =>
    isCellReference(entry) && entry.sheet === sheet ? [entry.range] : [],
  )

const isFilled = (sheet: Worksheet, range: CellRectangle): boolean =>
  sheet.visitExistingByColumn(range, cell => (cell.isEmpty() ? undefined : true)) === true

function gapsIn(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): readonly Gap[] {
  const found: Gap[] = []
  for (let column = c1; column <= Math.min(c2, sheet.cellColumns.length - 1); column++) {
    let first = r1
    const next = sheet.visitExistingByColumn(new CellRectangle(column, r1, column, lastSheetRow), cell => {
      if (cell.isEmpty()) return undefined
      const { row } = cell
      if (row > r2) return { row, hasFormula: cell.formula !== undefined }
      first = row + 1
      return undefined
    })
    if (next?.hasFormula && first <= r2) {
      found.push({ range: new CellRectangle(column, first, column, r2), formulaRow: next.row })
    }
  }
  return found
}

// Rows of a table

onTableResized((sheet, before, after) => {
  const { dependencyGraph: graph } = sheet.workbook
  if (after.r2 <= before.r2 || !sheet.tables.some(({ dataRange }) => dataRange?.isEqual(after))) return
  const growth = { sheet, before, after }
  const lastRow = new CellRectangle(before.c1, before.r2, before.c2, before.r2)
  for (const formula of [...graph.readersOf(sheet.id, lastRow)]) {
    const { owner, stack, shared, sheet: formulaSheet } = formula
    const name = graph.names.ownerRecord(owner)
    // A relative reference in a name means other cells in each formula.
    const grown = withNewRows(stack, growth, !name)
    if (grown === stack) continue
    if (name) graph.names.edit(name, { ...name, reference: textOfStack(grown, formulaSheet) }, { skipsChecks: true })
    if (!(owner instanceof CellFormulaParent)) continue
    for (const { c1: column, r1, r2 } of shared ? runsOfFormula(formula, shared.range) : [owner.getCell()]) {
      for (let row = r1; row <= r2; row++) {
        const isBeside = formulaSheet === sheet && row >= after.r1 && row <= after.r2
        rewriteCell(formulaSheet, row, column, oldStack => withNewRows(oldStack, growth, !isBeside))
      }
    }
  }
})
