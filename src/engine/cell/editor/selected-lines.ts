/** The rows or columns that the selection takes part of. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { shownParts } from '../model/lines/filtered-rows'
import type { Worksheet } from '../model/worksheet'

export type LineKind = 'rows' | 'columns'

/** From the first to the last one, both inside. */
export interface Lines {
  readonly first: number
  readonly last: number
}

/** In their order; no line twice, and none that follow each other apart. */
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

/** A single line takes the hidden ones beside it along, so that they can be shown again. */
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

/** Without the rows that a filter hides: nobody wants to delete or to change what the list does not show. */
export function shownLines(sheet: Worksheet, kind: LineKind, lines: readonly Lines[]): readonly Lines[] {
  if (kind === 'columns') return lines
  return lines.flatMap(({ first, last }) => {
    const parts = shownParts(sheet, new CellRectangle(0, first, lastSheetColumn, last))
    return parts.map(({ r1, r2 }) => ({ first: r1, last: r2 }))
  })
}
