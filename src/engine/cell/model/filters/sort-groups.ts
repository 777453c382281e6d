/** Divides a list into the parts that can be sorted without changing its totals. */
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import type { Worksheet } from '../worksheet'
import { isPlainSum, isSumOrSubtotal, isTotal, readBeside, readInColumn } from './column-totals'
import { withoutCommonCells } from './running-columns'
import { divideByOperator } from './total-parts'

/** The totals of rows of a list. Those above and below the list count, too. */
interface ListTotals {
  /** Rows of the list that contain totals of their own column. */
  readonly rows: ReadonlySet<number>
  /** Columns with cells that are added up. */
  readonly columns: ReadonlySet<number>
  readonly lastRow: number
  /** How many more totals than the row above include a row. Only rows at which something changes are in the map. */
  readonly changes: ReadonlyMap<number, number>
}

function findTotals(sheet: Worksheet, list: CellRectangle): ListTotals {
  const { c1, r1, c2, r2 } = list
  const rows = new Set<number>()
  const columns = new Set<number>()
  let lastRow = r1
  const changes = new Map([[r1, 0]])
  const change = (row: number, by: number): void => void changes.set(row, (changes.get(row) ?? 0) + by)
  sheet.visitExistingCells(new CellRectangle(c1, 0, c2, lastSheetRow), cell => {
    const { row } = cell
    const isInList = r1 <= row && row <= r2
    const read = readInColumn(cell, r1, r2)
    const isOfColumn = isTotal(cell, read)
    const summed = isOfColumn ? read : isInList && isPlainSum(cell, isSumOrSubtotal) ? readBeside(cell, list) : []
    if (summed.length === 0) return
    lastRow = Math.max(lastRow, row)
    if (isOfColumn && isInList) {
      rows.add(row)
      change(row, 0)
      change(row + 1, 0)
    }
    for (const cells of divideByOperator(cell, summed).flatMap(joinAdjacent)) {
      for (let column = cells.c1; column <= cells.c2; column++) columns.add(column)
      change(cells.r1, 1)
      change(cells.r2 + 1, -1)
    }
  })
  return { rows, columns, lastRow, changes }
}

/**
 * Returns the parts of a list that are sorted, each by itself: totals of rows in the list stay in place, and a part
 * consists of rows between them that the same totals include. Above the last total, rows that none includes are only
 * sorted if all have numbers, because headings of groups have none. An opening balance stays in place, too, and so do
 * values with which all rows are calculated.
 */
export function groupsOf(sheet: Worksheet, list: CellRectangle): readonly CellRectangle[] {
  const sorted = withoutCommonCells(sheet, list)
  const { c1, c2, r2 } = sorted
  const { rows, columns, lastRow, changes } = findTotals(sheet, sorted)
  if (columns.size === 0) return [sorted]
  const starts = [...changes.keys()].filter(row => row <= r2).sort((one, other) => one - other)
  let totalCount = 0
  return starts.flatMap((start, index) => {
    totalCount += changes.get(start)!
    const part = new CellRectangle(c1, start, c2, (starts[index + 1] ?? r2 + 1) - 1)
    const isSorted = totalCount > 0 || start > lastRow || hasNumbersInAllRows(sheet, part, columns)
    return isSorted && !rows.has(start) ? [part] : []
  })
}

/** Joins ranges of a column that are directly below each other. */
function joinAdjacent(summed: readonly CellRectangle[]): readonly CellRectangle[] {
  return summed
    .toSorted((one, other) => one.r1 - other.r1)
    .reduce<readonly CellRectangle[]>((parts, next) => {
      const last = parts.at(-1)
      return last?.r2 === next.r1 - 1 ? [...parts.slice(0, -1), last.union(next)] : [...parts, next]
    }, [])
}

/** Whether each row of the cells has a number in at least one of these columns. */
function hasNumbersInAllRows(sheet: Worksheet, cells: CellRectangle, columns: ReadonlySet<number>): boolean {
  const rows = new Set<number>()
  sheet.visitExistingCells(cells, ({ valueType }, row, column) => {
    if (valueType === CellValueType.Number && columns.has(column)) rows.add(row)
  })
  return rows.size === cells.height
}
