/** Divides a list into the parts that can be sorted without changing its totals. */
import { CellRectangle, lastSheetRow } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { isTotal, onlyAdds, readInColumn } from './column-totals'
import { hasOpeningBalance } from './running-columns'

/**
 * Returns the parts of a list that are sorted, each by itself: totals of rows in the list stay in place, and a part
 * consists of rows between them that the same totals include. Above the last total, rows that none includes are only
 * sorted if all have numbers, because headings of groups have none.
 */
export function groupsOf(sheet: Worksheet, range: CellRectangle): readonly CellRectangle[] {
  const { c1, c2, r2 } = range
  const r1 = hasOpeningBalance(sheet, range) ? range.r1 + 1 : range.r1
  const list = new CellRectangle(c1, r1, c2, r2)
  const totals: CellPosition[] = []
  /** How many more totals than the row above include a row. Parts can only begin at these rows. */
  const changes = new Map([[r1, 0]])
  const change = (row: number, by: number): void => void changes.set(row, (changes.get(row) ?? 0) + by)
  // Totals above and below the list count, too.
  sheet.visitExistingCells(new CellRectangle(c1, 0, c2, lastSheetRow), cell => {
    const { row, column } = cell
    const summed = readInColumn(cell, r1, r2)
    if (!isTotal(cell, summed)) return
    totals.push({ row, column })
    if (r1 <= row && row <= r2) {
      change(row, 0)
      change(row + 1, 0)
    }
    for (const rows of onlyAdds(cell) ? joined(summed) : summed) {
      change(rows.r1, 1)
      change(rows.r2 + 1, -1)
    }
  })
  if (totals.length === 0) return [list]
  const rowsOfTotals = new Set(totals.map(({ row }) => row))
  const lastTotal = totals.reduce((last, { row }) => Math.max(last, row), r1)
  const columns = new Set(totals.map(({ column }) => column))
  const starts = [...changes.keys()].filter(row => row <= r2).sort((one, other) => one - other)
  let totalCount = 0
  return starts.flatMap((start, index) => {
    totalCount += changes.get(start)!
    const part = new CellRectangle(c1, start, c2, (starts[index + 1] ?? r2 + 1) - 1)
    const isSorted =
      !rowsOfTotals.has(start) && (totalCount > 0 || start > lastTotal || hasNumbersInAllRows(sheet, part, columns))
    return isSorted ? [part] : []
  })
}

/** Joins cells of a column that are below each other, because "=B2+B3+B4" adds them up in every order. */
function joined(summed: readonly CellRectangle[]): readonly CellRectangle[] {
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
