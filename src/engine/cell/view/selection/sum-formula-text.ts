import { formulaNotation, localWords } from '../../formula/text/formula-language'
import { FunctionRegistry } from '../../formula/function-registry'
import type { Worksheet } from '../../model/worksheet'

/** A subtotal of this number adds up what a filter leaves. */
const sumOfShownRows = 9

/** The formula for a function that was chosen for these arguments; the name is one in the user's language. */
export function sumFormulaText(sheet: Worksheet, functionName: string, argumentText: string): string {
  const name = functionName.toUpperCase()
  const isSum = FunctionRegistry.findLocal(name)?.name === 'SUM'
  if (!isSum || !isFilteredAt(sheet)) return `=${name}(${argumentText})`
  const { argument } = formulaNotation('screen').separators
  return `=${localWords().functionName('SUBTOTAL')}(${sumOfShownRows}${argument}${argumentText})`
}

/** The sheet's own filter hides rows, or that of the table with the active cell does. */
function isFilteredAt({ autoFilters, selection }: Worksheet): boolean {
  const { row, column } = selection.activeCell
  return autoFilters.owners.some(
    ({ table, ref, filter }) => filter?.isApplied() === true && (!table || ref.containsCell(row, column)),
  )
}
