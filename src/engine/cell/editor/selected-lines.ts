/** Finds the rows or columns that are at least partly selected. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { shownParts } from '../model/lines/filtered-rows'
import type { Worksheet } from '../model/worksheet'

export type LineKind = 'rows' | 'columns'

/** Range of rows or columns, including the first and the last one. */
export interface Lines {
  readonly first: number
  readonly last: number
}

/** Returns the selected rows or columns in their order. Those that overlap or follow each other are joined. */
export function selectedLines({ selection }: Worksheet, kind: LineKind): readonly Lines[] {
  const spans = selection.ranges
    .map(({ r1, c1, r2, c2 }) => (kind === 'rows' ? { first: r1, last: r2 } : { first: c1, last: c2 }))
    .sort((one, other) => one.first - other.first)
  const joined: { first: number; last: number }[] = []
  for (const { first, last } of spans) {
    const before = joined.at(-1)
    if (before && first <= before.last + 1) before.last = Math.max(before.last, last)
    else joined.push({ first, last })
  }
  return joined
}

/**
 * Returns the same lines. If there is only one, the hidden lines beside it are included, so that they can be shown
 * again.
 */
export function withHiddenNeighbours(sheet: Worksheet, kind: LineKind, lines: readonly Lines[]): readonly Lines[] {
  const [single] = lines
  if (lines.length !== 1 || !single || single.first !== single.last) return lines
  const isHidden = (line: number): boolean => (kind === 'rows' ? sheet.isRowHidden(line) : sheet.isColumnHidden(line))
  const end = kind === 'rows' ? lastSheetRow : lastSheetColumn
  let { first, last } = single
  while (first > 0 && isHidden(first - 1)) first--
  while (last < end && isHidden(last + 1)) last++
  return [{ first, last }]
}

/**
 * Returns the lines without rows that a filter hides, because users don't want to delete or change what they can't see.
 */
export function shownLines(sheet: Worksheet, kind: LineKind, lines: readonly Lines[]): readonly Lines[] {
  if (kind === 'columns') return lines
  return lines.flatMap(({ first, last }) => {
    const parts = shownParts(sheet, new CellRectangle(0, first, lastSheetColumn, last))
    return parts.map(({ r1, r2 }) => ({ first: r1, last: r2 }))
  })
}
