// Finds the cells that are in any of many areas, without testing each cell against each area.

import { CellRectangle, lastSheetColumn, packCell } from '../../model/cell-rectangle'

const columnCount = lastSheetColumn + 1

/** Iterates over the columns that are covered by at least one area, from left to right. Each step gives an interval. */
class AreaSweepIterator {
  /** First column of the current interval, or -1 before the first and after the last one. */
  from = -1
  /** Last column of the current interval, or -1 before the first and after the last one. */
  to = -1
  private readonly areas: readonly CellRectangle[]
  private at = 0

  /** Creates an iterator. The areas must be sorted by their first columns. */
  constructor(areas: readonly CellRectangle[]) {
    this.areas = areas
  }

  next(): boolean {
    const first = this.areas[this.at]
    this.from = first ? first.c1 : -1
    this.to = first ? first.c2 : -1
    if (!first) return false
    for (this.at++; this.at < this.areas.length; this.at++) {
      const { c1, c2 } = this.areas[this.at]!
      if (c1 > this.to + 1) break
      this.to = Math.max(this.to, c2)
    }
    return true
  }
}

/** Visits each cell that is in at least one of the areas once. `cells` contains sorted numbers from `packCell`. */
export function sweepCells(
  cells: readonly number[],
  areas: readonly CellRectangle[],
  visit: (cell: number) => void,
): void {
  const waiting = areas.toSorted((a, b) => b.r1 - a.r1)
  let open: CellRectangle[] = []
  let row = 0
  while (open.length > 0 || waiting.length > 0) {
    if (open.length === 0) row = waiting.at(-1)!.r1
    while (waiting.at(-1)?.r1 === row) open.push(waiting.pop()!)
    // From `row` to `end` the open areas stay the same.
    const end = Math.min(...open.map(area => area.r2 + 1), waiting.at(-1)?.r1 ?? Infinity)
    const intervals = coveredColumns(open)
    const stop = packCell(end, 0)
    let at = firstFrom(cells, packCell(row, 0))
    while (at < cells.length && cells[at]! < stop) {
      const rowStart = cells[at]! - (cells[at]! % columnCount)
      for (const [from, to] of intervals) {
        if (cells[at]! < rowStart + from) at = firstFrom(cells, rowStart + from, at)
        for (; at < cells.length && cells[at]! <= rowStart + to; at++) visit(cells[at]!)
      }
      if (at < cells.length && cells[at]! < rowStart + columnCount) at = firstFrom(cells, rowStart + columnCount, at)
    }
    open = open.filter(area => area.r2 >= end)
    row = end
  }
}

function coveredColumns(areas: readonly CellRectangle[]): [number, number][] {
  const sweep = new AreaSweepIterator(areas.toSorted((a, b) => a.c1 - b.c1))
  const intervals: [number, number][] = []
  while (sweep.next()) intervals.push([sweep.from, sweep.to])
  return intervals
}

/** Returns the index of the first cell that doesn't come before the given one. */
function firstFrom(cells: readonly number[], cell: number, from = 0): number {
  // The searched cell is often near. Therefore steps of growing size come before the binary search.
  let step = 1
  let low = from
  while (low + step < cells.length && cells[low + step]! < cell) {
    low += step
    step *= 2
  }
  let high = Math.min(low + step, cells.length)
  while (low < high) {
    const middle = (low + high) >>> 1
    if (cells[middle]! < cell) low = middle + 1
    else high = middle
  }
  return low
}

/** First and last row of adjacent cells in a column. */
type Run = [first: number, last: number]

/**
 * Combines cells, given as numbers from `packCell`, into rectangles. Adjacent cells of a column become a run, and equal
 * runs in neighbouring columns are joined.
 */
export function joinCells(cells: readonly number[]): CellRectangle[] {
  const byColumn = new Map<number, Run[]>()
  for (const cell of cells) {
    const column = cell % columnCount
    const row = (cell - column) / columnCount
    let runs = byColumn.get(column)
    if (!runs) byColumn.set(column, (runs = []))
    // Most cells are directly below the previous one, so only few runs have to be sorted.
    const last = runs.at(-1)
    if (last && last[1] === row - 1) last[1] = row
    else runs.push([row, row])
  }
  const found: CellRectangle[] = []
  // Rectangles that end in the previous column, by their first rows.
  let open = new Map<number, CellRectangle>()
  for (const column of [...byColumn.keys()].sort((a, b) => a - b)) {
    const next = new Map<number, CellRectangle>()
    for (const [first, last] of joinRuns(byColumn.get(column)!)) {
      const left = open.get(first)
      const continues = left !== undefined && left.c2 === column - 1 && left.r2 === last
      if (continues) open.delete(first)
      next.set(first, new CellRectangle(continues ? left.c1 : column, first, column, last))
    }
    for (const range of open.values()) found.push(range)
    open = next
  }
  return [...found, ...open.values()]
}

function joinRuns(runs: readonly Run[]): readonly Run[] {
  const joined: Run[] = []
  for (const [first, last] of runs.toSorted((a, b) => a[0] - b[0])) {
    const before = joined.at(-1)
    if (before && first <= before[1] + 1) before[1] = Math.max(before[1], last)
    else joined.push([first, last])
  }
  return joined
}
