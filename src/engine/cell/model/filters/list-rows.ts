/** Reads which rows of a list have its names and data, and which of them a sort moves. */
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { visitFormulaCells } from '../cells/formula-cells'
import { codeOf } from '../cells/typed-value'
import { boundsOf } from '../conditional/range-list'
import { isFirstRowEmphasized } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'
import { type FormulaCell, formulaCellAt, isTotal, readFrom, referencesOf } from './column-totals'
import { isRunning } from './running-columns'
import { divideByOperator } from './total-parts'

/** Largest number of rows with titles and constants above the names of a list. */
const mostRowsAboveNames = 10

export interface List {
  /** The names of the columns and the data. */
  readonly range: CellRectangle
  readonly data: CellRectangle
}

/** Returns the list in a block of cells. If the touched cells are below its totals, returns the rows around them. */
export function readList(sheet: Worksheet, block: CellRectangle, touched: CellRectangle): List {
  const { c1, r1, c2, r2 } = block
  const { totals, totalRows } = readTotals(sheet, block)
  const endOfRun = (row: number): number => {
    let last = row
    while (last < r2 && !totalRows.has(last + 1)) last++
    return last
  }
  // Totals can add up other totals below the data.
  const added = totals.flatMap(({ read }) => (totalRows.has(firstRowOf(read)) ? [] : read))
  let last = added.reduce((lastRow, range) => Math.max(lastRow, range.r2), r1)
  while (last > r1 && totalRows.has(last)) last--
  last = endOfRun(last)
  let first = r1
  if (touched.r1 > last && !totalRows.has(touched.r1)) {
    first = touched.r1
    last = endOfRun(first)
    while (!totalRows.has(first - 1)) first--
  }
  const list = new CellRectangle(c1, first, c2, last)
  const names = findNames(sheet, list, added)
  return names === undefined
    ? { range: list, data: list }
    : { range: new CellRectangle(c1, names, c2, last), data: new CellRectangle(c1, names + 1, c2, last) }
}

const firstRowOf = (ranges: readonly CellRectangle[]): number => Math.min(...ranges.map(({ r1 }) => r1))

// Totals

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
  /** Rows with which all others calculate, such as the highest points. */
  readonly constantRows: ReadonlySet<number>
}

function readTotals(sheet: Worksheet, list: CellRectangle): ListTotals {
  const { c1, c2 } = list
  const totals: Total[] = []
  const constantRows = new Set<number>()
  visitFormulaCells(sheet, new CellRectangle(c1, 0, c2, lastSheetRow), (formula, row, column) => {
    const cell = { formula, sheet, row, column }
    const { constants } = readFrom(cell, list)
    const read = readByTotal(cell, list)
    if (read.length > 0) totals.push({ cell, read })
    if (row < list.r1 || list.r2 < row) return
    for (const range of constants) for (let at = range.r1; at <= range.r2; at++) constantRows.add(at)
  })
  // A total of another column can be beside the data.
  const isBesideNumber = ({ cell: { row } }: Total): boolean =>
    sheet.visitExistingCells(
      new CellRectangle(c1, row, c2, row),
      cell => (cell.number !== undefined && readByTotal(cell, list).length === 0) || undefined,
    ) === true
  const apart = totals.filter(total => readsOwnColumn(total) || !isBesideNumber(total))
  return { totals, totalRows: new Set(apart.map(({ cell }) => cell.row)), constantRows }
}

const readsOwnColumn = ({ cell: { column }, read }: Total): boolean =>
  read.some(({ c1, c2 }) => c1 <= column && column <= c2)

/** Returns the cells of a list that a formula adds up, or none if it is no total. */
function readByTotal(cell: FormulaCell, list: CellRectangle): readonly CellRectangle[] {
  const { added } = readFrom(cell, list)
  const ownRow = new CellRectangle(list.c1, cell.row, list.c2, cell.row)
  return isTotal(
    cell,
    added.flatMap(range => range.difference(ownRow)),
  )
    ? added
    : []
}

// Names

/** Returns the row that has the names of the columns, or a title. */
function findNames(sheet: Worksheet, list: CellRectangle, added: readonly CellRectangle[]): number | undefined {
  const { c1, r1, c2, r2 } = list
  const firstAdded = firstRowOf(added.filter(({ height }) => height > 1))
  const beside = new CellRectangle(c1 - 1, r1, c2 + 1, r2)
  const filtered = sheet.autoFilters.owners.find(
    ({ ref, table }) => ref.intersects(beside) && table?.hasHeaderRow !== false,
  )
  for (let row = Math.min(r1 + mostRowsAboveNames, r2 - 1); row >= r1; row--) {
    if (row === filtered?.ref.r1 || hasNames(sheet, list, row, row === firstAdded - 1)) return row
  }
  const isAdded = added.some(range => range.r1 <= r1 && r1 <= range.r2)
  const hasTitle =
    r1 < r2 && !isAdded && filledColumns(sheet, list, r1).length === 1 && filledColumns(sheet, list, r1 + 1).length > 1
  return hasTitle ? r1 : undefined
}

function hasNames(sheet: Worksheet, list: CellRectangle, row: number, isAboveAdded: boolean): boolean {
  const { c1, r1, c2, r2 } = list
  const kinds = new Map<number, string>()
  const numbers: number[] = []
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    const kind = kindOf(cell)
    if (kind) kinds.set(cell.column, kind)
    if (cell.number !== undefined) numbers.push(cell.number)
  })
  if (kinds.size === 0) return false
  const names = [...kinds]
  if (isAboveAdded && names.every(([, kind]) => kind === 'text')) return true
  const isInColumn = (column: number, first: number, last: number, test: (kind: string) => boolean): boolean =>
    sheet.visitExistingCells(new CellRectangle(column, first, column, last), cell => {
      const kind = kindOf(cell)
      return (kind !== undefined && test(kind)) || undefined
    }) === true
  const isFirst = row === r1
  const isLoud = isFirst && isFirstRowEmphasized(sheet, new CellRectangle(c1, row, c2, r2))
  const hasBlankCorner = isFirst && !kinds.has(c1)
  const namesOtherKind = names.some(
    ([column, kind]) =>
      (isFirst || !isInColumn(column, r1, row - 1, () => true)) &&
      isInColumn(column, row + 1, r2, below => below !== kind),
  )
  if (!isLoud && !hasBlankCorner && !namesOtherKind) return false
  const countsUp = numbers.length > 2 && numbers.every((number, i) => number === numbers[0]! + i)
  const hasTextAboveNumber =
    isFirst &&
    names.some(
      ([column, kind]) => kind === 'text' && isInColumn(column, row + 1, row + 1, below => !below.endsWith('text')),
    )
  return (
    countsUp ||
    isLoud ||
    hasTextAboveNumber ||
    !names.some(([column, kind]) => !kind.endsWith('text') && isInColumn(column, row + 1, r2, below => below === kind))
  )
}

/** Returns the kind of a value, such as "text", "year" or "=number" for the result of a formula. */
function kindOf({ valueType, number, format, formula }: CellAccess): string | undefined {
  if (valueType === CellValueType.Empty || valueType === CellValueType.Error) return undefined
  const prefix = formula ? '=' : ''
  if (number === undefined) return `${prefix}text`
  const { kind } = NumberFormatCache.get(codeOf(format))
  if (kind === NumberFormatKind.Date || kind === NumberFormatKind.Time) return `${prefix}date`
  return `${prefix}${Number.isInteger(number) && number >= 1900 && number < 2200 ? 'year' : 'number'}`
}

/** Returns the columns of a range that are filled in a row, from left to right. */
export function filledColumns(sheet: Worksheet, { c1, c2 }: CellRectangle, row: number): readonly number[] {
  const columns: number[] = []
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    if (!cell.isEmpty()) columns.push(cell.column)
  })
  return columns
}

// Sorting

/**
 * Returns the parts of the data that are sorted, each by itself. Totals stay in place, and so do an opening balance and
 * cells with which all rows calculate.
 */
export function sortedParts(sheet: Worksheet, data: CellRectangle): readonly CellRectangle[] {
  const { c1, r1, c2, r2 } = data
  const { totals, totalRows, constantRows } = readTotals(sheet, data)
  const stays = (row: number): boolean => totalRows.has(row) || constantRows.has(row)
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
  let lastTotalRow = -1
  for (const total of totals) {
    const { cell, read } = total
    if (!read.some(range => range.intersects(rows))) continue
    const ranges = divideByOperator(cell, read)
      .flatMap(joinAdjacent)
      .flatMap(range => range.intersection(rows) ?? [])
    const isInList = data.r1 <= cell.row && cell.row <= data.r2
    const isOfColumn = readsOwnColumn({ cell, read: ranges }) && boundsOf(ranges).height > 1
    if ((!isInList && !isOfColumn) || missesRows(sheet, rows, ranges)) continue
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

/** Whether a total has missed some numbers by mistake. It reads a single range of more than half of the rows then. */
function missesRows(sheet: Worksheet, rows: CellRectangle, [range, ...others]: readonly CellRectangle[]): boolean {
  if (!range || others.length > 0 || range.height <= rows.height / 2) return false
  const missed = new CellRectangle(range.c1, rows.r1, range.c2, rows.r2).difference(range)
  return missed.some(cells => sheet.visitExistingCells(cells, ({ number }) => number !== undefined || undefined))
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
