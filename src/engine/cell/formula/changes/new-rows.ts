import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { StackEntry } from '../operand-types'
import { isCellReference, replaceCells } from './reference-shift'

type Stack = readonly StackEntry[]

/** The entries with other cells of the sheet in place of those that they name; the same list when all of them stay. */
export function replaceReferences(
  stack: Stack,
  sheet: Worksheet,
  replace: (range: CellRectangle) => CellRectangle,
): Stack {
  const replaced = stack.map(entry =>
    isCellReference(entry) && entry.sheet === sheet ? replaceCells(entry, replace) : entry,
  )
  return replaced.some((entry, i) => entry !== stack[i]) ? replaced : stack
}

/** The rows of a table, without header and totals, as others join them at the end. */
export interface RowGrowth {
  readonly sheet: Worksheet
  readonly before: CellRectangle
  readonly after: CellRectangle
}

/**
 * References to all rows of some columns name the new ones, too; the same list when there are none. `areRelative`: so do those whose last
 * row is written without "$". Beside the table, those end in the row of their formula, as in a running total.
 */
export function withNewRows(stack: Stack, { sheet, before, after }: RowGrowth, areRelative: boolean): Stack {
  return replaceReferences(stack, sheet, range => {
    const { c1, r1, c2, r2, absolute, height } = range
    const hasAllRows = r1 === before.r1 && r2 === before.r2 && height > 1
    if (!hasAllRows || c1 < before.c1 || c2 > before.c2) return range
    return areRelative || absolute & AbsoluteEdge.R2 ? new CellRectangle(c1, r1, c2, after.r2, absolute) : range
  })
}
