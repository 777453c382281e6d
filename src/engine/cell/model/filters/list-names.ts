/** Tells the names of a list's columns from its data. */
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { detectHeaderRow } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'
import { isDateCell, shownText } from './filtered-cell'

/** Smaller numbers don't count as years. */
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
  const { c1, r1, c2, r2, height } = list
  const { texts, numbers } = readRow(sheet, list, r1)
  if (height === 1 || numbers.size > 0 || texts.size < 2) return false
  const found = sheet.visitExistingCells(
    new CellRectangle(c1, r1 + 1, c2, r2),
    ({ number, column }) => (number !== undefined && texts.has(column)) || undefined,
  )
  return found === true
}

/** Whether the first row has several successive years, or dates above other numbers. */
function hasYearsOrDates(sheet: Worksheet, list: CellRectangle): boolean {
  const { numbers, dateColumns } = readRow(sheet, list, list.r1)
  const [first = 0, ...others] = numbers.values()
  const hasYears = first >= firstYear && others.length > 0 && others.every((number, i) => number === first + i + 1)
  const next = readRow(sheet, list, list.r1 + 1)
  return hasYears || [...dateColumns].some(column => next.numbers.has(column) && !next.dateColumns.has(column))
}

/** Whether the first row of a list has the names of its columns. */
export function hasNames(sheet: Worksheet, list: CellRectangle): boolean {
  if (list.height === 1) return false
  return detectHeaderRow(sheet, list) || hasTextsAboveNumbers(sheet, list) || hasYearsOrDates(sheet, list)
}

/**
 * Whether the names of a list are below its first row, because this doesn't have a different text above each of them: it
 * has constants, or names several columns together. The first column needs no name.
 */
export function isAboveNames(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2, r2, height } = list
  if (height < 3) return false
  const names = readRow(sheet, list, r1 + 1)
  const { texts } = readRow(sheet, list, r1)
  const columns = [...names.texts.keys(), ...names.numbers.keys()].filter(column => column > c1)
  if (new Set(columns.flatMap(column => texts.get(column) ?? [])).size === columns.length) return false
  const rest = new CellRectangle(c1, r1 + 1, c2, r2)
  return hasTextsAboveNumbers(sheet, rest) || hasYearsOrDates(sheet, rest)
}
