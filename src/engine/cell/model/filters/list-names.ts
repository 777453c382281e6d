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
 * Returns the list from its names on if they are below its first row. That has constants then, or names several columns
 * together. Returns undefined if the names are in the first row, or if there are none.
 */
export function fromNamesBelow(sheet: Worksheet, list: CellRectangle): CellRectangle | undefined {
  const { c1, r1, c2, r2 } = list
  const rows = [namesCellsBelow(sheet, list) ? undefined : r1 + 1, firstWiderRow(sheet, list)]
  return rows
    .flatMap(row => (row === undefined || row >= r2 ? [] : new CellRectangle(c1, row, c2, r2)))
    .find(rest => hasTextsAboveNumbers(sheet, rest) || hasYearsOrDates(sheet, rest))
}

/** Returns the filled columns of a row without the first one, which needs no name. */
function columnsToName(sheet: Worksheet, list: CellRectangle, row: number): readonly number[] {
  const { texts, numbers } = readRow(sheet, list, row)
  return [...texts.keys(), ...numbers.keys()].filter(column => column > list.c1)
}

/** Whether the first row of a list has a text above each cell of the next one, and another one than in the cell before. */
function namesCellsBelow(sheet: Worksheet, list: CellRectangle): boolean {
  const { texts } = readRow(sheet, list, list.r1)
  const names = columnsToName(sheet, list, list.r1 + 1).map(column => texts.get(column))
  return names.every((name, i) => name !== undefined && name !== names[i - 1])
}

/**
 * Returns the first row with more cells than the first one of the list, as is the case with names below constants. It is
 * undefined if the row after it is not wider, too.
 */
function firstWiderRow(sheet: Worksheet, list: CellRectangle): number | undefined {
  const { r1, r2, width } = list
  const isWider = (row: number): boolean => columnsToName(sheet, list, row).length > firstWidth
  const firstWidth = columnsToName(sheet, list, r1).length
  if (firstWidth === width - 1) return undefined
  let row = r1 + 1
  while (row < r2 && !isWider(row)) row++
  return isWider(row + 1) ? row : undefined
}
