import { formulaNotation, localWords } from '../../formula/text/formula-language'
import { FunctionRegistry } from '../../formula/function-registry'
import type { Worksheet } from '../../model/worksheet'

/** First argument of SUBTOTAL for a sum of the rows that a filter shows. */
const sumOfShownRows = 9

/** Returns the formula that applies a function, named in the user's language, to the given arguments. */
export function sumFormulaText(sheet: Worksheet, functionName: string, argumentText: string): string {
  const name = functionName.toUpperCase()
  const isSum = FunctionRegistry.findLocal(name)?.name === 'SUM'
  if (!isSum || !isFilteredAt(sheet)) return `=${name}(${argumentText})`
  const { argument } = formulaNotation('screen').separators
  return `=${localWords().functionName('SUBTOTAL')}(${sumOfShownRows}${argument}${argumentText})`
}

/** Whether a filter hides rows of the sheet, or of the table that contains the active cell. */
function isFilteredAt({ autoFilters, selection }: Worksheet): boolean {
  const { row, column } = selection.activeCell
  return autoFilters.owners.some(
    ({ table, ref, filter }) => filter?.isApplied() === true && (!table || ref.containsCell(row, column)),
  )
}
