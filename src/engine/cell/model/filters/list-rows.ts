/** Reads which rows of a list have its names and data, and which of them a sort moves. */
import { groupBy } from '../../../common/base/groups'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { visitFormulaCells } from '../cells/formula-cells'
import { boundsOf } from '../conditional/range-list'
import type { Worksheet } from '../worksheet'
import { type FormulaCell, formulaCellAt, hasNumbers, isTotal, readFrom, referencesOf } from './column-totals'
import { findNames } from './list-names'
import { isRunning } from './running-columns'
import { divideByOperator } from './total-parts'

export interface List {
  /** The names of the columns, or a title, and the data. */
  readonly range: CellRectangle
  readonly data: CellRectangle
}

/** Returns the list in a block of cells. If the touched cells are below its totals, returns the rows around them. */
export function readList(sheet: Worksheet, block: CellRectangle, touched: CellRectangle): List {
  const { c1, r1, c2, r2 } = block
  const { totals, totalRows } = readTotals(sheet, block)
  const rowsAround = (row: number): CellRectangle => {
    let [first, last] = [row, row]
    while (first > r1 && !totalRows.has(first - 1)) first--
    while (last < r2 && !totalRows.has(last + 1)) last++
    return new CellRectangle(c1, first, c2, last)
  }
  // Totals can add up other totals below the data.
  const added = totals.flatMap(({ read }) => (totalRows.has(boundsOf(read).r1) ? [] : read))
  let lastAdded = added.reduce((last, range) => Math.max(last, range.r2), r1)
  while (lastAdded > r1 && totalRows.has(lastAdded)) lastAdded--
  const end = rowsAround(lastAdded).r2
  const isBelow = touched.r1 > end && !totalRows.has(touched.r1)
  const list = isBelow ? rowsAround(touched.r1) : new CellRectangle(c1, r1, c2, end)
  const names = findNames(sheet, list, added)
  if (names === undefined) return { range: list, data: list }
  return {
    range: new CellRectangle(c1, names, c2, list.r2),
    data: new CellRectangle(c1, names + 1, c2, list.r2),
  }
}

interface Total {
  readonly cell: FormulaCell
  /** The cells of the list that it adds up. */
  readonly read: readonly CellRectangle[]
}

interface ListTotals {
  /** Totals of the list, also those above and below it. */
  readonly totals: readonly Total[]
  /** Rows that belong to totals instead of data. */
  readonly totalRows: ReadonlySet<number>
  /** Cells with which all rows calculate, such as the highest points. */
  readonly constants: readonly CellRectangle[]
}

/** Finds the formulas that add up cells of a list, or give all its rows a constant to calculate with. */
export function readTotals(sheet: Worksheet, list: CellRectangle): ListTotals {
  const { c1, r1, c2, r2 } = list
  const totals: Total[] = []
  const constants: CellRectangle[] = []
  visitFormulaCells(sheet, new CellRectangle(c1, 0, c2, lastSheetRow), (formula, row, column) => {
    const cell = { formula, sheet, row, column }
    const read = readFrom(cell, list)
    const ownRow = new CellRectangle(c1, row, c2, row)
    const others = read.added.flatMap(range => range.difference(ownRow))
    if (isTotal(cell, others)) totals.push({ cell, read: read.added })
    const isNew = (range: CellRectangle): boolean => !constants.some(other => other.contains(range))
    if (r1 <= row && row <= r2) constants.push(...read.constants.filter(isNew))
  })
  const totalRows = new Set<number>()
  const outside = totals.filter(({ cell }) => !isBesideRead(cell, list))
  for (const [row, found] of groupBy(outside, ({ cell }) => cell.row)) {
    const columns = new Set(found.map(({ cell }) => cell.column))
    // A total of another column can be beside the data.
    const isBesideNumber = sheet.visitExistingCells(
      new CellRectangle(c1, row, c2, row),
      ({ number, column }) => (number !== undefined && !columns.has(column)) || undefined,
    )
    if (!isBesideNumber || found.some(readsOwnColumn)) totalRows.add(row)
  }
  return { totals, totalRows, constants }
}

/**
 * Whether a total is beside a cell that it adds up. Ranges that are longer than the list don't count: a whole column also
 * includes the rows of its totals.
 */
const isBesideRead = (cell: FormulaCell, list: CellRectangle): boolean =>
  referencesOf(cell).some(range => {
    const beside = new CellRectangle(range.c1, cell.row, range.c2, cell.row)
    return range.height > 1 && list.contains(range) && range.contains(beside) && cell.sheet.hasContents(beside)
  })

const readsOwnColumn = ({ cell: { column }, read }: Total): boolean =>
  read.some(({ c1, c2 }) => c1 <= column && column <= c2)

/**
 * Returns the parts of the data that are sorted, each by itself. Totals stay in place, and so do an opening balance and
 * cells with which all rows calculate.
 */
export function sortedParts(sheet: Worksheet, data: CellRectangle): readonly CellRectangle[] {
  const { c1, r1, c2, r2 } = data
  const { totals, totalRows, constants } = readTotals(sheet, data)
  const stays = (row: number): boolean =>
    totalRows.has(row) || constants.some(range => range.r1 <= row && row <= range.r2)
  const parts: CellRectangle[] = []
  for (let first = hasOpeningBalance(sheet, data) ? r1 + 1 : r1; first <= r2; first++) {
    if (stays(first)) continue
    let last = first
    while (last < r2 && !stays(last + 1)) last++
    parts.push(...divideRows(sheet, new CellRectangle(c1, first, c2, last), data, totals))
    first = last
  }
  return parts
}

/** Whether a balance goes on from a number in the first row. */
function hasOpeningBalance(sheet: Worksheet, data: CellRectangle): boolean {
  const { c1, r1, width } = data
  return Array.from({ length: width }, (_, i) => c1 + i).some(column => {
    const isRead = referencesOf(formulaCellAt(sheet, r1 + 1, column)).some(range => range.containsCell(r1, column))
    return isRead && !formulaCellAt(sheet, r1, column).formula && isRunning(sheet, data, column)
  })
}

/** Divides rows between totals into parts that all totals treat alike, and leaves out headings. */
function divideRows(
  sheet: Worksheet,
  rows: CellRectangle,
  data: CellRectangle,
  totals: readonly Total[],
): readonly CellRectangle[] {
  const { c1, r1, c2, r2 } = rows
  const starts = new Set([r1])
  const added: CellRectangle[] = []
  const firstAdded = totals
    .flatMap(({ read }) => read.filter(range => range.height > 1 && range.intersects(rows)))
    .reduce((first, range) => Math.min(first, Math.max(r1, range.r1)), r2)
  let lastTotalRow = -1
  for (const { cell, read } of totals) {
    const readHere = read.flatMap(range => range.intersection(rows) ?? [])
    const ranges = readHere.length > 0 ? divideByOperator(cell, readHere).flatMap(joinAdjacent) : []
    // Elsewhere, only totals of several rows of their column count. Others, such as a growth rate, read single rows.
    const isInList = data.r1 <= cell.row && cell.row <= data.r2
    const isOfColumn = readsOwnColumn({ cell, read: ranges }) && boundsOf(ranges).height > 1
    if ((!isInList && !isOfColumn) || missesRows(sheet, rows, firstAdded, ranges)) continue
    lastTotalRow = Math.max(lastTotalRow, cell.row)
    added.push(...ranges)
    for (const range of ranges) starts.add(range.r1).add(range.r2 + 1)
  }
  const sorted = [...starts].filter(row => row <= r2).sort((one, other) => one - other)
  return sorted.flatMap((start, i) => {
    const part = new CellRectangle(c1, start, c2, (sorted[i + 1] ?? r2 + 1) - 1)
    const isHeading = start < lastTotalRow && !added.some(range => range.intersects(part)) && !haveNumbers(sheet, part)
    return isHeading ? [] : [part]
  })
}

/**
 * Whether a total has missed some numbers by mistake. It reads a single range of more than half of the rows then.
 * `firstAdded` is the first row that any total adds up. Those above it, such as a budget or names, are left out on
 * purpose.
 */
function missesRows(
  sheet: Worksheet,
  rows: CellRectangle,
  firstAdded: number,
  [range, ...others]: readonly CellRectangle[],
): boolean {
  if (!range || others.length > 0 || range.height <= rows.height / 2) return false
  const missed = new CellRectangle(range.c1, firstAdded, range.c2, rows.r2).difference(range)
  return missed.some(cells => hasNumbers(sheet, cells))
}

/** Joins ranges of a column that are directly below each other. */
function joinAdjacent(ranges: readonly CellRectangle[]): readonly CellRectangle[] {
  return ranges
    .toSorted((one, other) => one.r1 - other.r1)
    .reduce<readonly CellRectangle[]>((parts, next) => {
      const last = parts.at(-1)
      return last?.r2 === next.r1 - 1 ? [...parts.slice(0, -1), last.union(next)] : [...parts, next]
    }, [])
}

/** Whether each row has a number. */
function haveNumbers(sheet: Worksheet, cells: CellRectangle): boolean {
  const rows = new Set<number>()
  sheet.visitExistingCells(cells, ({ number }, row) => {
    if (number !== undefined) rows.add(row)
  })
  return rows.size === cells.height
}
