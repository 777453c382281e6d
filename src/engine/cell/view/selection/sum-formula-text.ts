import { formulaNotation, localWords } from '../../formula/text/formula-language'
import { FunctionRegistry } from '../../formula/function-registry'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'

/** First argument of SUBTOTAL for a sum of the rows that a filter shows. */
const sumOfShownRows = 9

/**
 * Returns the formula that applies a function, named in the user's language, to `numbers`. `argumentText` is the
 * reference to them.
 */
export function sumFormulaText(
  sheet: Worksheet,
  functionName: string,
  numbers: CellRectangle,
  argumentText: string,
): string {
  const name = functionName.toUpperCase()
  const isSum = FunctionRegistry.findLocal(name)?.name === 'SUM'
  if (!isSum || !isFiltered(sheet, numbers)) return `=${name}(${argumentText})`
  const { argument } = formulaNotation('screen').separators
  return `=${localWords().functionName('SUBTOTAL')}(${sumOfShownRows}${argument}${argumentText})`
}

/**
 * Whether a filter of the sheet, or of a table that contains some of the numbers, can hide single rows of them. The sum
 * of one row must not depend on whether the row is visible.
 */
function isFiltered({ autoFilters }: Worksheet, numbers: CellRectangle): boolean {
  if (numbers.height === 1) return false
  return autoFilters.owners.some(
    ({ table, ref, filter }) => filter?.isApplied() === true && (!table || ref.intersects(numbers)),
  )
}
