/** Finds the foot of a list: the sums, taxes and totals below its data, with the notes among and below them. */
import { isCellReference } from '../../formula/changes/reference-shift'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { copyCellFormula } from '../cells/cell-formula'
import { formulaAt } from '../cells/formula-cells'
import { isSubtotal, isSumFunction } from '../cells/formula-format'
import { stackFrom } from '../cells/formula-results'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { currentRegion } from './current-region'
import { withoutTitle } from './list-title'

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

/** Returns the connected block of filled cells around `cells`, without a title above it and sums below it. */
export function filledListAround(sheet: Worksheet, cells: CellRectangle): CellRectangle {
  return withoutTitle(sheet, withoutFoot(sheet, currentRegion(sheet, cells)))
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

const isPlainSum = ({ formula }: CellAccess, isSum = isSumFunction): boolean =>
  formula?.stack.every(entry => {
    const type = typeof entry === 'number' ? undefined : entry.type
    return isSum(entry) || (type !== OperandType.Function && type !== OperandType.Operator)
  }) === true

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
    const { totals, isCalculated, numberColumns } = readFootRow(sheet, new CellRectangle(c1, row, c2, row), r1)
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

/** The cells of its column that a total adds up. */
type SummedCells = readonly CellRectangle[]

interface FootRow {
  readonly totals: readonly SummedCells[]
  /** Whether a formula reads cells above it, as in totals and in taxes. */
  readonly isCalculated: boolean
  readonly numberColumns: readonly number[]
}

function readFootRow(sheet: Worksheet, cells: CellRectangle, firstRow: number): FootRow {
  const totals: SummedCells[] = []
  const numberColumns: number[] = []
  let isCalculated = false
  sheet.visitExistingCells(cells, cell => {
    const read = readAbove(cell, firstRow)
    if (isTotal(cell, read)) totals.push(read)
    isCalculated ||= read.length > 0
    if (cell.valueType === CellValueType.Number) numberColumns.push(cell.column)
  })
  return { totals, isCalculated, numberColumns }
}

const readsRow = (cells: readonly CellRectangle[], row: number): boolean =>
  cells.some(({ r1, r2 }) => r1 <= row && row <= r2)

/** Whether the uppermost of these cells of a column is a total of cells above it, beginning with `firstRow`. */
function beginsWithTotal(sheet: Worksheet, cells: readonly CellRectangle[], firstRow: number): boolean {
  const { c1, r1 } = cells.reduce((first, range) => (range.r1 < first.r1 ? range : first))
  return findTotalRow(sheet, new CellRectangle(c1, r1), firstRow) !== undefined
}

/**
 * Returns the first row in which one of the cells is a total of cells above it, beginning with `firstRow`. Undefined if
 * there is none.
 */
export function findTotalRow(sheet: Worksheet, cells: CellRectangle, firstRow: number): number | undefined {
  return sheet.visitExistingCells(cells, cell => (isTotal(cell, readAbove(cell, firstRow)) ? cell.row : undefined))
}

/** Whether the cell only adds up cells above it, without any other calculation. */
export const isSumOfCellsAbove = (cell: CellAccess): boolean => summedCells(cell, 0, cell.row - 1).length > 0

/** Returns the cells of its column in these rows that a cell adds up, or none if it calculates anything else. */
function summedCells(cell: CellAccess, first: number, last: number): SummedCells {
  const read = isPlainSum(cell, isSumOrSubtotal) ? readInColumn(cell, first, last) : []
  return isTotal(cell, read) ? read : []
}

const isSumOrSubtotal = (entry: StackEntry): boolean => isSumFunction(entry) || isSubtotal(entry)

/**
 * Whether a cell that reads these cells of its column is a total. It reads several rows, or is the sum of a list with a
 * single row. In a balance, the cell above is added to one of another column.
 */
function isTotal(cell: CellAccess, read: readonly CellRectangle[]): boolean {
  if (countRows(read) !== 1) return read.length > 0
  const isSum = isPlainSum(cell, isSumOrSubtotal) && cell.formula!.stack.some(isSumOrSubtotal)
  return isSum && referencesOf(cell).length === 1
}

/**
 * Returns the parts of a list that are sorted, each by itself: sums of rows in the list stay in place, and a part
 * consists of rows between them that the same sums add up. Above the last sum, rows that no sum adds up are only sorted
 * if all have numbers, because headings of groups have none.
 */
export function groupsOf(sheet: Worksheet, list: CellRectangle): readonly CellRectangle[] {
  const { c1, r1, c2, r2 } = list
  const sums: CellPosition[] = []
  /** How many more sums than the row above include a row. Parts can only begin at these rows. */
  const changes = new Map([[r1, 0]])
  const change = (row: number, by: number): void => void changes.set(row, (changes.get(row) ?? 0) + by)
  // The sum of the last group can be in the foot of the list.
  sheet.visitExistingCells(new CellRectangle(c1, r1, c2, r2 + 1), cell => {
    const { row, column } = cell
    const summed = summedCells(cell, r1, r2)
    if (summed.length === 0) return
    sums.push({ row, column })
    change(row, 0)
    change(row + 1, 0)
    for (const rows of summed) {
      change(rows.r1, 1)
      change(rows.r2 + 1, -1)
    }
  })
  if (sums.every(({ row }) => row > r2)) return [list]
  const rowsOfSums = new Set(sums.map(({ row }) => row))
  const lastSum = sums.reduce((last, { row }) => Math.max(last, row), r1)
  const columns = new Set(sums.map(({ column }) => column))
  const starts = [...changes.keys()].filter(row => row <= r2).sort((one, other) => one - other)
  let sumCount = 0
  return starts.flatMap((start, index) => {
    sumCount += changes.get(start)!
    const part = new CellRectangle(c1, start, c2, (starts[index + 1] ?? r2 + 1) - 1)
    const isSorted =
      !rowsOfSums.has(start) && (sumCount > 0 || start > lastSum || hasNumbersInAllRows(sheet, part, columns))
    return isSorted ? [part] : []
  })
}

/** Whether each row of the cells has a number in at least one of these columns. */
function hasNumbersInAllRows(sheet: Worksheet, cells: CellRectangle, columns: ReadonlySet<number>): boolean {
  const rows = new Set<number>()
  sheet.visitExistingCells(cells, ({ valueType }, row, column) => {
    if (valueType === CellValueType.Number && columns.has(column)) rows.add(row)
  })
  return rows.size === cells.height
}

const countRows = (ranges: readonly CellRectangle[]): number => ranges.reduce((sum, { height }) => sum + height, 0)

/** Returns the cells above itself that a formula reads in its own column, beginning with `firstRow`. */
const readAbove = (cell: CellAccess, firstRow: number): readonly CellRectangle[] =>
  readInColumn(cell, firstRow, cell.row - 1)

/**
 * Returns the cells in these rows that a formula reads in its own column. A formula that is repeated in the next row
 * belongs to the data, for example in a running balance, and counts as if it read none.
 */
function readInColumn(cell: CellAccess, first: number, last: number): readonly CellRectangle[] {
  const { row, column } = cell
  if (first > last) return []
  const cells = new CellRectangle(column, first, column, last)
  const read = referencesOf(cell).flatMap(range => range.intersection(cells) ?? [])
  return read.length > 0 && (isCopyOfCell(cell, row - 1) || isCopyOfCell(cell, row + 1)) ? [] : read
}

/** Returns the cells on the same sheet that the formula of a cell reads. */
function referencesOf({ formula, sheet, row, column }: CellAccess): readonly CellRectangle[] {
  if (!formula) return []
  return stackFrom(formula, row, column).flatMap(entry => {
    const isName = typeof entry === 'object' && 'resolveToArea' in entry
    const found = isName ? entry.resolveToArea(new CellRectangle(column, row)) : entry
    return isCellReference(found) && found.sheet === sheet ? found.range : []
  })
}

/** Whether the cell has the same formula as the one in another row of its column, as if one had been copied. */
export function isCopyOfCell({ formula, sheet, row, column }: CellAccess, otherRow: number): boolean {
  const other = formulaAt(sheet, otherRow, column)
  if (!other || !formula) return false
  if (other === formula) return true
  const copy = copyCellFormula({ formula: other, row: otherRow, column }, { sheet, row, column })
  const ownFormula = copyCellFormula({ formula, row, column }, { sheet, row, column })
  return copy?.text === ownFormula?.text
}
