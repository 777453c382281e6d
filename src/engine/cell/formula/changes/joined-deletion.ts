import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { Movement } from './reference-shift'

/**
 * Returns the movement of cells when several blocks are deleted and the cells below move up, or with `isReversed`, when
 * these blocks are inserted again. The blocks must have the same columns, not overlap and be sorted by rows. Each cell
 * is found by binary search, because there can be thousands of blocks and formulas.
 */
export function joinedDeletion(
  sheetId: string,
  blocks: readonly CellRectangle[],
  { isReversed = false } = {},
): Movement {
  const { c1, r1: firstRow, c2 } = blocks[0]!
  /** Number of rows in all blocks above each block, and finally in all blocks. */
  const heights = [0]
  for (const { height } of blocks) heights.push(heights.at(-1)! + height)
  const total = heights.at(-1)!
  const starts = blocks.map(({ r1 }, i) => (isReversed ? r1 - heights[i]! : r1))

  /** Returns the number of blocks that begin in the row or above it. */
  const countUpTo = (row: number): number => {
    let [from, to] = [0, starts.length]
    while (from < to) {
      const middle = (from + to) >> 1
      if (starts[middle]! <= row) from = middle + 1
      else to = middle
    }
    return from
  }
  /** Returns the new place of a row. If it is deleted, this is the place of the next row that is left. */
  const follow = (row: number): number => {
    const count = countUpTo(row)
    if (isReversed) return row + heights[count]!
    const block = blocks[count - 1]
    return block && row <= block.r2 ? block.r1 - heights[count - 1]! : row - heights[count]!
  }

  const touched = [{ sheetId, range: new CellRectangle(c1, firstRow, c2, lastSheetRow) }]
  let reverse: Movement | undefined
  return {
    follow(cells) {
      const { range } = cells
      const isOutside = cells.sheetId !== sheetId || range.c1 < c1 || range.c2 > c2 || range.r2 < firstRow
      if (isOutside || (range.r1 === 0 && range.r2 === lastSheetRow)) return cells
      const r1 = follow(range.r1)
      const r2 = isReversed ? Math.min(follow(range.r2), lastSheetRow) : follow(range.r2 + 1) - 1
      if (r1 > r2) return undefined
      if (r1 === range.r1 && r2 === range.r2) return cells
      return { sheetId, range: new CellRectangle(range.c1, r1, range.c2, r2, range.absolute) }
    },
    get reverse() {
      return (reverse ??= joinedDeletion(sheetId, blocks, { isReversed: !isReversed }))
    },
    touched,
    removed: isReversed ? [] : blocks.map(range => ({ sheetId, range })),
    arrived: touched,
    rowEdges: [...starts, ...(isReversed ? [] : blocks.map(({ r2 }) => r2 + 1)), lastSheetRow + 1 - total],
    columnEdges: [c1, c2 + 1],
    movesWholeLines: c1 === 0 && c2 === lastSheetColumn,
  }
}
