import { formulaNotation, localWords } from '../../formula/text/formula-language'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { FunctionRegistry } from '../../formula/function-registry'
import { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'

/** First argument of SUBTOTAL for a sum of the rows that a filter shows. */
const sumOfShownRows = 9

export interface FormulaStart {
  readonly text: string
  /** Position of the reference in the text, which the user can replace. Undefined if the text has none. */
  readonly reference: { readonly start: number; readonly end: number } | undefined
}

/** Returns the formula with which a cell applies a function, named in the user's language, to `numbers`. */
export function sumFormula(
  sheet: Worksheet,
  { row, column }: CellPosition,
  functionName: string,
  numbers: CellRectangle,
): FormulaStart {
  const name = functionName.toUpperCase()
  const isSum = FunctionRegistry.findLocal(name)?.name === 'SUM'
  const { argument } = formulaNotation('screen').separators
  const start =
    isSum && isFiltered(sheet, numbers)
      ? `=${localWords().functionName('SUBTOTAL')}(${sumOfShownRows}${argument}`
      : `=${name}(`
  const reference = ReferenceParser.rangeText(numbers, new CellRectangle(column, row))
  const end = start.length + reference.length
  return { text: `${start}${reference})`, reference: { start: start.length, end } }
}

/**
 * Whether a filter can hide single rows of the numbers. Filters of tables only count for numbers in the table. The sum
 * of one row must not depend on whether the row is visible, and below the filtered rows, SUBTOTAL would leave out their
 * total if other costs are added to it.
 */
function isFiltered({ autoFilters }: Worksheet, numbers: CellRectangle): boolean {
  if (numbers.height === 1) return false
  return autoFilters.owners.some(({ table, filter }) => {
    if (!filter?.ref || !filter.isApplied()) return false
    const { ref } = filter
    return table ? ref.intersects(numbers) : ref.r1 <= numbers.r2 && numbers.r1 <= ref.r2
  })
}
