import { formulaNotation, type FormulaForm } from '../../formula/text/formula-language'
import { tableSelectionText } from '../../formula/text/structured-reference'
import { getValueData } from '../cells/cell-changes'
import type { Worksheet } from '../worksheet'
import { type TableColumn, type TablePart, TotalsRowFunction } from './table-part'

/** The numbers that SUBTOTAL has for them. Other functions have no formula. */
const functionNumbers = new Map<TotalsRowFunction | undefined, number>([
  [TotalsRowFunction.average, 101],
  [TotalsRowFunction.count, 103],
  [TotalsRowFunction.max, 104],
  [TotalsRowFunction.min, 105],
  [TotalsRowFunction.stdDev, 107],
  [TotalsRowFunction.sum, 109],
  [TotalsRowFunction.var, 110],
])

/** The formula of the column's cell in the totals row, without "="; undefined when it has none. */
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
 * For files: formulas of the function `custom` stand in the cells of the totals row, where they follow whatever changes; the
 * columns take them over from there.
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
