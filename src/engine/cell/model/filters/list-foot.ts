/** Finds the foot of a list: the sums, taxes and totals below its data, with the notes among and below them. */
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { visitFormulaCells } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { findTotalRow, isPlainSum, isTotal, readAbove, readBeside, referencesOf } from './column-totals'
import { currentRegion } from './current-region'
import { withoutTitle } from './list-title'
import { withoutLookupTable } from './lookup-table'

/** Largest number of rows without totals, such as notes, in the foot of a list. */
const mostNotes = 20

type ListFinder = (sheet: Worksheet, cell: CellRectangle) => CellRectangle | undefined

const listFinders: ListFinder[] = []

/**
 * Registers a function for lists with known boundaries, such as pivot tables. `find` returns the list around a cell,
 * with names in its first row and column and without a foot. It returns undefined if the cell isn't in such a list.
 */
export function registerLists(find: ListFinder): void {
  listFinders.push(find)
}

export function knownListAt(sheet: Worksheet, cell: CellRectangle): CellRectangle | undefined {
  for (const find of listFinders) {
    const list = find(sheet, cell)
    if (list) return list
  }
  return undefined
}

/** Returns the data around a cell, including the names above and beside them, without sums. */
export function listAround(sheet: Worksheet, cell: CellRectangle): CellRectangle {
  return knownListAt(sheet, cell) ?? withoutRowSums(sheet, filledListAround(sheet, cell))
}

/**
 * Returns the connected block of filled cells around `cells`, without a title above it, sums below it and a lookup table
 * beside it.
 */
export function filledListAround(sheet: Worksheet, cells: CellRectangle): CellRectangle {
  const block = withoutLookupTable(sheet, currentRegion(sheet, cells), cells)
  return withoutFoot(sheet, withoutTitle(sheet, block))
}

/** Returns the list without columns at its end that only add up other columns. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && addsRowsUp(sheet, new CellRectangle(c1, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/**
 * Whether all numbers in the last column are sums of their rows. Differences, averages and sums of only some columns
 * count as data.
 */
function addsRowsUp(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  let [hasSums, hasOthers] = [false, false]
  sheet.visitExistingCells(new CellRectangle(c2, r1, c2, r2), (cell, row) => {
    if (hasOthers || (!cell.formula && cell.valueType !== CellValueType.Number)) return
    const [summed, ...others] = isPlainSum(cell) ? referencesOf(cell) : []
    const isOfRow = summed?.r1 === row && summed.r2 === row && summed.width > 1 && others.length === 0
    // The first column can contain names that are numbers, such as years.
    const isSum = isOfRow && !hasNumbers(sheet, row, c1 + 1, summed.c1 - 1)
    hasSums ||= isSum
    hasOthers ||= !isSum
  })
  return hasSums && !hasOthers
}

function hasNumbers(sheet: Worksheet, row: number, first: number, last: number): boolean {
  if (first > last) return false
  let found = false
  sheet.visitExistingCells(new CellRectangle(first, row, last, row), ({ valueType }) => {
    found ||= valueType === CellValueType.Number
  })
  return found
}

/**
 * Returns the list without its foot. Used to suggest the list around a cell and to sort it. A total is a subtotal and
 * belongs to the data if another total adds up several numbers below it in its column. The foot can also have up to
 * `noteLimit` rows with notes, with numbers that nothing adds up, such as that of an account, and with numbers that are
 * added to a total, such as shipping costs.
 */
export function withoutFoot(sheet: Worksheet, list: CellRectangle, noteLimit = mostNotes): CellRectangle {
  const { c1, r1, c2, r2 } = list
  const totalsBelow: SummedCells[] = []
  /** How many numbers each column has below the current row that are added up there, but not to another total. */
  const numbersBelow = new Map<number, number>()
  const isOfGroup = (total: SummedCells): boolean => total.some(({ c1: column }) => (numbersBelow.get(column) ?? 0) > 1)
  let lastRow = r2
  let notes = 0
  for (let row = Math.min(r2, sheet.cellRowCount - 1); row > r1; row--) {
    const { totals, isCalculated, numberColumns } = readFootRow(sheet, new CellRectangle(c1, r1, c2, row))
    if (totals.some(isOfGroup)) break
    if (totals.length > 0) lastRow = row - 1
    totalsBelow.push(...totals)
    if (isCalculated) continue
    if (++notes > noteLimit) break
    const readers = totalsBelow.filter(total => readsRow(total, row))
    const isData = readers.length > 0 && !readers.some(total => beginsWithTotal(sheet, total, r1))
    if (isData) for (const column of numberColumns) numbersBelow.set(column, (numbersBelow.get(column) ?? 0) + 1)
  }
  return lastRow === r2 ? list : new CellRectangle(c1, r1, c2, lastRow)
}

/** Whether a formula below `lastRow`, the last data row of a list, reads `row`. This row then has data. */
export function footReadsRow(sheet: Worksheet, { c1, c2, r2 }: CellRectangle, lastRow: number, row: number): boolean {
  const found = visitFormulaCells(sheet, new CellRectangle(c1, lastRow + 1, c2, r2), (formula, at, column) => {
    return readsRow(referencesOf({ formula, sheet, row: at, column }), row) || undefined
  })
  return found === true
}

/** The cells that a total adds up, or that a formula below them counts. */
type SummedCells = readonly CellRectangle[]

interface FootRow {
  readonly totals: readonly SummedCells[]
  /** Whether a formula reads cells above it, as in totals and in taxes. */
  readonly isCalculated: boolean
  readonly numberColumns: readonly number[]
}

/** Reads the last row of a list. */
function readFootRow(sheet: Worksheet, list: CellRectangle): FootRow {
  const { c1, r1, c2, r2: row } = list
  const totals: SummedCells[] = []
  const numberColumns: number[] = []
  const besideTotals: SummedCells[] = []
  let isCalculated = false
  let hasAmount = false
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    const read = readAbove(cell, r1)
    const beside = read.length === 0 ? readBeside(cell, list).filter(({ r2 }) => r2 < row) : []
    if (isTotal(cell, read)) totals.push(read)
    if (beside.length > 0) besideTotals.push(beside)
    isCalculated ||= read.length > 0
    hasAmount ||= cell.valueType === CellValueType.Number && !cell.formula
    if (cell.valueType === CellValueType.Number) numberColumns.push(cell.column)
  })
  // A row with an amount is data, even if a formula beside it reads the rows above.
  if (hasAmount || besideTotals.length === 0) return { totals, isCalculated, numberColumns }
  return { totals: [...totals, ...besideTotals], isCalculated: true, numberColumns }
}

const readsRow = (cells: readonly CellRectangle[], row: number): boolean =>
  cells.some(({ r1, r2 }) => r1 <= row && row <= r2)

/** Whether the uppermost of these cells of a column is a total of cells above it, beginning with `firstRow`. */
function beginsWithTotal(sheet: Worksheet, cells: readonly CellRectangle[], firstRow: number): boolean {
  const { c1, r1 } = cells.reduce((first, range) => (range.r1 < first.r1 ? range : first))
  return findTotalRow(sheet, new CellRectangle(c1, r1), firstRow) !== undefined
}
