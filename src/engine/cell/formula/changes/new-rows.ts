import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { StackEntry } from '../operand-types'
import { isCellReference, replaceCells } from './reference-shift'

type Stack = readonly StackEntry[]

/** New rows below the data of a table, or below cells that are added up. Both ranges exclude headers and totals. */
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
  const extend = (range: CellRectangle): CellRectangle => {
    const { c1, r1, c2, r2, absolute, height } = range
    const hasAllRows = r1 === before.r1 && r2 === before.r2 && height > 1
    if (!hasAllRows || c1 < before.c1 || c2 > before.c2) return range
    return areRelative || absolute & AbsoluteEdge.R2 ? new CellRectangle(c1, r1, c2, after.r2, absolute) : range
  }
  const extended = stack.map(entry =>
    isCellReference(entry) && entry.sheet === sheet ? replaceCells(entry, extend) : entry,
  )
  return extended.some((entry, i) => entry !== stack[i]) ? extended : stack
}
