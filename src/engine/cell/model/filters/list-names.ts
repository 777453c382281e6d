/** Tells the names of a list's columns from its data. */
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { detectHeaderRow } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'
import { isDateCell, shownText } from './filtered-cell'

/** Series of numbers that begin with this one or a greater one are probably years. */
const firstYear = 1900

/** What a row contains, by column. */
interface RowContents {
  readonly texts: ReadonlyMap<number, string>
  /** Numbers, including dates and booleans. */
  readonly numbers: ReadonlyMap<number, number>
  readonly dateColumns: ReadonlySet<number>
}

function readRow(sheet: Worksheet, { c1, c2 }: CellRectangle, row: number): RowContents {
  const texts = new Map<number, string>()
  const numbers = new Map<number, number>()
  const dateColumns = new Set<number>()
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    const { column, valueType, number } = cell
    if (valueType === CellValueType.String) texts.set(column, shownText(cell))
    if (number !== undefined) numbers.set(column, number)
    if (isDateCell(cell)) dateColumns.add(column)
  })
  return { texts, numbers, dateColumns }
}

/** Whether the first row has several texts but no number, although there are numbers below the texts. */
export function hasTextsAboveNumbers(sheet: Worksheet, list: CellRectangle): boolean {
  const { texts, numbers } = readRow(sheet, list, list.r1)
  return numbers.size === 0 && texts.size > 1 && hasNumbersBelow(sheet, list, list.r1, texts)
}

/** Whether there are numbers below the texts of a row. */
function hasNumbersBelow(sheet: Worksheet, { c1, c2, r2 }: CellRectangle, row: number, texts: RowContents['texts']) {
  if (row >= r2) return false
  const found = sheet.visitExistingCells(
    new CellRectangle(c1, row + 1, c2, r2),
    ({ number, column }) => (number !== undefined && texts.has(column)) || undefined,
  )
  return found === true
}

/**
 * Whether the first row of a list has the names of its columns. It then looks like a header, has only texts although
 * there are numbers below them, or has dates or a series such as years above other numbers.
 */
export function hasNames(sheet: Worksheet, list: CellRectangle): boolean {
  const { r1, height } = list
  if (height === 1) return false
  if (detectHeaderRow(sheet, list) || hasTextsAboveNumbers(sheet, list)) return true
  const { numbers, dateColumns } = readRow(sheet, list, r1)
  const next = readRow(sheet, list, r1 + 1)
  const isOtherNumber = (column: number): boolean => next.numbers.has(column) && !next.dateColumns.has(column)
  return isSeries([...numbers.values()]) || [...dateColumns].some(isOtherNumber)
}

/** Whether each number is one more than the last. Two small numbers can be so by chance, and don't count. */
function isSeries(numbers: readonly number[]): boolean {
  const [first = 0, ...others] = numbers
  return others.length > (first < firstYear ? 1 : 0) && others.every((number, i) => number === first + i + 1)
}

/**
 * Whether the names of the columns are in the row below this one. That row then has only texts, with numbers below them,
 * and this one doesn't have a different text above each, because it has constants or names several columns together.
 */
export function isAboveNames(sheet: Worksheet, list: CellRectangle, row: number): boolean {
  const names = readRow(sheet, list, row + 1)
  const { texts } = readRow(sheet, list, row)
  const textsAbove = new Set([...names.texts.keys()].flatMap(column => texts.get(column) ?? []))
  const isNamed = textsAbove.size === names.texts.size
  return !isNamed && names.numbers.size === 0 && hasNumbersBelow(sheet, list, row + 1, names.texts)
}
