// References in rules and defined names. They are written for one cell, and each cell reads them as if it had a copy. A
// relative edge that leaves the sheet comes back on the other side: for the first row, files store "the cell above" as
// a cell in the last row.

import { CellRectangle } from '../../model/cell-rectangle'
import type { FormulaRange } from '../formula-owner'
import { columnSpan, rowSpan, type Span } from './group-references'
import type { Movement } from './reference-shift'

/** Returns the reference as the cell in `row` and `column` reads it. `base` is the cell for which it is written. */
export function referenceAround(
  reference: CellRectangle,
  base: CellRectangle,
  row: number,
  column: number,
): CellRectangle {
  return reference.moveAround({ rows: row - base.r1, columns: column - base.c1 }).normalise()
}

/**
 * Returns the cells of a rule for which no reference goes around the edge of the sheet. If there are none, returns the
 * nearest cell outside of the rule.
 */
export function cellsWithinEdges(references: readonly CellRectangle[], { range, base }: FormulaRange): CellRectangle {
  const rows = linesWithinEdges(
    references.map(reference => rowSpan(reference, base)),
    range.r1,
    range.r2,
  )
  const columns = linesWithinEdges(
    references.map(reference => columnSpan(reference, base)),
    range.c1,
    range.c2,
  )
  return new CellRectangle(columns[0], rows[0], columns[1], rows[1])
}

function linesWithinEdges(spans: readonly Span[], from: number, to: number): readonly [number, number] {
  let [first, last] = [from, to]
  for (const { first: start, last: stop, isFirstFixed, isLastFixed, base, end } of spans) {
    for (const edge of [...(isFirstFixed ? [] : [start]), ...(isLastFixed ? [] : [stop])]) {
      const distance = edge - base
      // The last row is one row above the first one, and not a million rows below it.
      const offset = Math.abs(distance) > end / 2 ? distance - Math.sign(distance) * (end + 1) : distance
      first = Math.max(first, -offset)
      last = Math.min(last, end - offset)
    }
  }
  return [first, Math.max(first, last)]
}

/**
 * Returns how the references in a defined name follow the movement. Relative edges depend on the cell that uses the
 * name, so they stay.
 */
export function movementInNames(movement: Movement): Movement {
  return {
    ...movement,
    follow(cells) {
      const { c1, r1, c2, r2, absolute } = cells.range
      const [columns, rows] = [columnSpan(cells.range, cells.range), rowSpan(cells.range, cells.range)]
      const [[left, right], [top, bottom]] = [fixedLines(columns), fixedLines(rows)]
      const lines = { sheetId: cells.sheetId, range: new CellRectangle(left, top, right, bottom) }
      const next = movement.follow(lines)
      if (!next || next === lines) return next && cells
      const { sheetId, range } = next
      return {
        sheetId,
        range: new CellRectangle(
          columns.isFirstFixed ? range.c1 : c1,
          rows.isFirstFixed ? range.r1 : r1,
          columns.isLastFixed ? range.c2 : c2,
          rows.isLastFixed ? range.r2 : r2,
          absolute,
        ),
      }
    },
    get reverse() {
      return movementInNames(movement.reverse)
    },
  }
}

/**
 * Returns the first and last row or column that the reference can contain for any cell. With one absolute edge, it
 * doesn't reach both ends of the sheet, because references that do would never move.
 */
function fixedLines({ first, last, isFirstFixed, isLastFixed, end }: Span): readonly [number, number] {
  if (isFirstFixed) return [first, isLastFixed ? last : Math.max(first, end - 1)]
  return isLastFixed ? [Math.min(1, last), last] : [0, end]
}
