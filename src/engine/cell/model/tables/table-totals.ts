import { formulaNotation, type FormulaForm } from '../../formula/text/formula-language'
import { tableSelectionText } from '../../formula/text/structured-reference'
import { getValueData } from '../cells/cell-changes'
import type { Worksheet } from '../worksheet'
import { type TableColumn, type TablePart, TotalsRowFunction } from './table-part'

/** Numbers of the totals functions in SUBTOTAL. Other functions except `custom` have no formula. */
const functionNumbers = new Map<TotalsRowFunction | undefined, number>([
  [TotalsRowFunction.average, 101],
  [TotalsRowFunction.countNums, 102],
  [TotalsRowFunction.count, 103],
  [TotalsRowFunction.max, 104],
  [TotalsRowFunction.min, 105],
  [TotalsRowFunction.stdDev, 107],
  [TotalsRowFunction.sum, 109],
  [TotalsRowFunction.var, 110],
])

/** Returns the formula for the totals cell of a column, without "=", or undefined if the column has none. */
export function totalsFormula(
  table: Readonly<TablePart>,
  { name = '', totalsRowFunction, totalsRowFormula }: Readonly<TableColumn>,
  form: FormulaForm = 'stored',
): string | undefined {
  if (totalsRowFunction === TotalsRowFunction.custom) return totalsRowFormula
  const number = functionNumbers.get(totalsRowFunction)
  if (number === undefined) return undefined
  const notation = formulaNotation(form)
  const column = tableSelectionText({ items: [], columns: [{ name, index: -1 }] }, notation)
  const { words, separators } = notation
  return `${words.functionName('SUBTOTAL')}(${number}${separators.argument}${table.name}${column})`
}

/**
 * Returns the table with the current formulas of the function `custom`, for saving. They are read from the cells of the
 * totals row, where they follow all changes.
 */
export function withCurrentTotals(sheet: Worksheet, table: Readonly<TablePart>): Readonly<TablePart> {
  const { ref, columns = [], hasTotalsRow } = table
  if (!ref || !hasTotalsRow) return table
  const current = columns.map((column, i) => {
    if (column.totalsRowFunction !== TotalsRowFunction.custom) return column
    const totalsRowFormula = sheet.visitCell(ref.r2, ref.c1 + i, cell => cell && getValueData(cell).formula)
    if (totalsRowFormula === undefined || totalsRowFormula === column.totalsRowFormula) return column
    return Object.assign(column.copy(), { totalsRowFormula })
  })
  return current.some((column, i) => column !== columns[i]) ? Object.assign(table.copy(), { columns: current }) : table
}
