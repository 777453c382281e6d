/** Finds out whether, and where, the columns of a list have names. */
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { visitFormulaCells } from '../cells/formula-cells'
import { isFirstRowEmphasized } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'
import { isDateCell, isTypedText, shownText } from './filtered-cell'

/** Largest number of rows with constants above the names of a list. */
const mostConstants = 10

const isYear = (number: number): boolean => Number.isInteger(number) && number >= 1900 && number < 2200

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
function hasTextsAboveNumbers(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2, r2, height } = list
  const { texts, numbers } = readRow(sheet, list, r1)
  if (height === 1 || numbers.size > 0 || texts.size < 2) return false
  const found = sheet.visitExistingCells(
    new CellRectangle(c1, r1 + 1, c2, r2),
    ({ number, column }) => (number !== undefined && texts.has(column)) || undefined,
  )
  return found === true
}

/** Whether the first row has a text directly above a number. */
function hasTextAboveNumber(sheet: Worksheet, list: CellRectangle): boolean {
  const { texts } = readRow(sheet, list, list.r1)
  const { numbers } = readRow(sheet, list, list.r1 + 1)
  return [...texts.keys()].some(column => numbers.has(column))
}

/**
 * Whether the numbers in the first row are names: several successive numbers above texts, successive years above other
 * numbers, or dates and numbers with only other kinds of values below them.
 */
function hasNumbersAsNames(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2, r2 } = list
  const { numbers, dateColumns } = readRow(sheet, list, r1)
  if (numbers.size === 0) return false
  const isBelow = (test: (cell: CellAccess) => boolean): boolean => {
    const found = sheet.visitExistingCells(
      new CellRectangle(c1, r1 + 1, c2, r2),
      cell => (numbers.has(cell.column) && !cell.isEmpty() && test(cell)) || undefined,
    )
    return found === true
  }
  const [first = 0, ...others] = numbers.values()
  // Two successive numbers are also found in data.
  const areMany = numbers.size > (isYear(first) ? 1 : 2)
  const areSuccessive = areMany && others.every((number, i) => number === first + i + 1)
  const isOtherKind = ({ number }: CellAccess): boolean => number === undefined || (isYear(first) && !isYear(number))
  if (areSuccessive && isBelow(isOtherKind)) return true
  const isSameKind = (cell: CellAccess): boolean =>
    cell.number !== undefined && isDateCell(cell) === dateColumns.has(cell.column)
  return isBelow(() => true) && !isBelow(isSameKind)
}

/** Whether the first row has a text directly above several copies of a formula. */
function hasTextAboveFormulas(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  if (r2 < r1 + 2) return false
  const found = sheet.visitExistingCells(new CellRectangle(c1, r1, c2, r1), cell => {
    const below = formulaCellAt(sheet, r1 + 1, cell.column)
    return (isTypedText(cell) && isCopyOfCell(below, r1 + 2)) || undefined
  })
  return found === true
}

/**
 * Whether the first row only lacks a name for the first column, as in a list of who comes when. Its texts differ from
 * each other and from those below them.
 */
function hasEmptyCorner(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2, r2 } = list
  const { texts, numbers } = readRow(sheet, list, r1)
  const areDifferent = texts.size > 1 && new Set(texts.values()).size === texts.size
  if (!areDifferent || numbers.size > 0 || texts.has(c1) || !isFilled(readRow(sheet, list, r1 + 1), c1)) return false
  const isRepeated = sheet.visitExistingCells(
    new CellRectangle(c1 + 1, r1 + 1, c2, r2),
    cell => shownText(cell) === texts.get(cell.column) || undefined,
  )
  return !isRepeated
}

/** Whether the first row of a list has the names of its columns. */
export function hasNames(sheet: Worksheet, list: CellRectangle): boolean {
  if (list.height === 1) return false
  const checks = [
    hasTextAboveNumber,
    isFirstRowEmphasized,
    hasTextsAboveNumbers,
    hasNumbersAsNames,
    hasTextAboveFormulas,
    hasEmptyCorner,
  ]
  return checks.some(check => check(sheet, list))
}

/**
 * Whether cells below the names of a list begin with the names of another one. These are emphasized, or one of them is
 * the same in both lists.
 */
export function startsAnotherList(sheet: Worksheet, list: CellRectangle, cells: CellRectangle): boolean {
  if (!hasTextsAboveNumbers(sheet, cells)) return false
  const names = readRow(sheet, cells, list.r1).texts
  const isRepeated = [...readRow(sheet, cells, cells.r1).texts].some(([column, text]) => names.get(column) === text)
  return isRepeated || isFirstRowEmphasized(sheet, cells)
}

/**
 * Returns the list from its names on if they are below its first row. That has constants then, or names several columns
 * together. Returns undefined if the names are in the first row, or if there are none.
 */
export function fromNamesBelow(sheet: Worksheet, list: CellRectangle): CellRectangle | undefined {
  const { c1, r1, c2, r2 } = list
  for (let row = r1 + 1; row < Math.min(r2, r1 + mostConstants + 1); row++) {
    const rest = new CellRectangle(c1, row, c2, r2)
    const isLower =
      namesMoreColumns(sheet, list, row) ||
      (row === r1 + 1 && namesColumnsTogether(sheet, list)) ||
      isBelowConstant(sheet, list, row)
    if (isLower && (hasTextsAboveNumbers(sheet, rest) || hasNumbersAsNames(sheet, rest))) return rest
  }
  return undefined
}

/** Whether a row has something above a number in a column that is empty in the first row. */
function namesMoreColumns(sheet: Worksheet, list: CellRectangle, row: number): boolean {
  const first = readRow(sheet, list, list.r1)
  const names = readRow(sheet, list, row)
  const { numbers } = readRow(sheet, list, row + 1)
  return [...numbers.keys()].some(column => !isFilled(first, column) && isFilled(names, column))
}

const isFilled = ({ texts, numbers }: RowContents, column: number): boolean => texts.has(column) || numbers.has(column)

/**
 * Whether the first row names columns together that have names of their own in the next one. Unlike in data, the first
 * column has at most one name in these rows.
 */
function namesColumnsTogether(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1 } = list
  const [first, next] = [readRow(sheet, list, r1), readRow(sheet, list, r1 + 1)]
  const corners = new Set([first, next].flatMap(({ texts }) => texts.get(c1) ?? []))
  if (first.numbers.size > 0 || corners.size > 1) return false
  const columns = [...next.texts.keys(), ...next.numbers.keys()].filter(column => column > c1)
  const names = columns.map(column => first.texts.get(column))
  return names.some((name, i) => name === undefined || name === names[i - 1])
}

/** Whether the first row has a number, and a row below it is emphasized or above formulas that read that number. */
function isBelowConstant(sheet: Worksheet, list: CellRectangle, row: number): boolean {
  const { c1, r1, c2, r2 } = list
  if (readRow(sheet, list, r1).numbers.size === 0 || readRow(sheet, list, row).numbers.size > 0) return false
  if (isFirstRowEmphasized(sheet, new CellRectangle(c1, row, c2, r2))) return true
  const readsConstant = visitFormulaCells(sheet, new CellRectangle(c1, row + 1, c2, r2), (formula, at, column) => {
    const cells = referencesOf({ formula, sheet, row: at, column })
    const reads = (from: number, to: number): boolean => cells.some(range => range.r1 <= to && range.r2 >= from)
    return (reads(r1, row - 1) && !reads(row, row)) || undefined
  })
  return readsConstant === true
}
