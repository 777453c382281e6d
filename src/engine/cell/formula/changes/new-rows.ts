import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { StackEntry } from '../operand-types'
import { StructuredReference } from '../text/structured-reference'
import { isCellReference, replaceCells } from './reference-shift'

type Stack = readonly StackEntry[]

/**
 * Replaces the cells in all references to the sheet. If the cell of the formula is given, these include references to
 * columns of a table in the same row. Returns the same list if nothing changes.
 */
export function replaceReferences(
  stack: Stack,
  sheet: Worksheet,
  replace: (range: CellRectangle) => CellRectangle,
  cell?: CellRectangle,
): Stack {
  const replaced = stack.map(entry => {
    if (isCellReference(entry)) return entry.sheet === sheet ? replaceCells(entry, replace) : entry
    if (!cell || !(entry instanceof StructuredReference)) return entry
    const range = entry.resolveInRow(cell, sheet)?.range
    const next = range && replace(range)
    return next && next !== range ? entry.withSheetColumns(cell, next) : entry
  })
  return replaced.some((entry, i) => entry !== stack[i]) ? replaced : stack
}

/** New rows at the end of a table. Both ranges exclude the header and the totals. */
export interface RowGrowth {
  readonly sheet: Worksheet
  readonly before: CellRectangle
  readonly after: CellRectangle
}

/**
 * Extends references to all rows of some table columns to the new rows. Returns the same list if no reference is
 * extended. If `areRelative` is false, only references whose last row is written with "$" are extended, because others
 * beside the table end in the row of their formula, as in a running total.
 */
export function withNewRows(stack: Stack, { sheet, before, after }: RowGrowth, areRelative: boolean): Stack {
  return replaceReferences(stack, sheet, range => {
    const { c1, r1, c2, r2, absolute, height } = range
    const hasAllRows = r1 === before.r1 && r2 === before.r2 && height > 1
    if (!hasAllRows || c1 < before.c1 || c2 > before.c2) return range
    return areRelative || absolute & AbsoluteEdge.R2 ? new CellRectangle(c1, r1, c2, after.r2, absolute) : range
  })
}
