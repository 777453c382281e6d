/** Search for the next match in a sheet, or for all matches. */
import { CellRectangle } from '../cell-rectangle'
import type { CellPosition, SheetSelection } from '../sheet-selection'
import { registerWorkbookSeams } from '../book/workbook-seams'
import type { Worksheet } from '../worksheet'
import { type SearchOptions, SearchPattern } from './search-options'

interface NextMatchOptions extends SearchOptions {
  readonly isBackwards?: boolean
  /**
   * Selection that gives the start of the search and, with the scope "selection", its limits. By default the selection
   * of the sheet.
   */
  readonly selection?: SheetSelection
}

/**
 * Returns the first match after the active cell, or the last one before it in a backward search. The search continues
 * at the other end of the sheet and reaches the active cell last. Returns undefined if no cell matches.
 */
export function findNextInSheet(sheet: Worksheet, options: NextMatchOptions): CellPosition | undefined {
  const { isBackwards = false, isByRows = true, selection = sheet.selection } = options
  const pattern = new SearchPattern(options)
  const { activeCell } = selection
  const [bounds] = searchBounds(sheet, options, selection, [selection.activeRange])
  if (!bounds) return undefined
  // `ahead` is the last match before the active cell, for a backward search. `round` is returned if no match lies in
  // the search direction.
  let ahead: CellPosition | undefined
  let round: CellPosition | undefined
  for (const found of matchesIn(sheet, bounds, pattern)) {
    if (!found) continue
    const order = compareInSearch(found, activeCell, isByRows)
    if (isBackwards) {
      if (order < 0) ahead = found
      else round = found
    } else {
      if (order > 0) return found
      round ??= found
    }
  }
  return ahead ?? round
}

/** Compares two cells in search order. The result is negative if `one` comes first. */
export function compareInSearch(one: CellPosition, other: CellPosition, isByRows = true): number {
  return isByRows ? one.row - other.row || one.column - other.column : one.column - other.column || one.row - other.row
}

/**
 * Returns the cells to search. These are `ranges` if only the selection is searched and it has more than one cell or
 * merged area, otherwise all used cells.
 */
export function searchBounds(
  sheet: Worksheet,
  { scope }: SearchOptions,
  selection: SheetSelection = sheet.selection,
  ranges: readonly CellRectangle[] = selection.ranges,
): readonly CellRectangle[] {
  const used = new CellRectangle(0, 0, sheet.cellColumnCount - 1, sheet.cellRowCount - 1)
  if (used.c2 < 0 || used.r2 < 0) return []
  const { activeRange, activeCell } = selection
  const merge = sheet.getMergedArea(activeCell.row, activeCell.column)
  const isOneCell = selection.isSingleRange() && (activeRange.isOneCell() || merge?.isEqual(activeRange))
  if (scope !== 'selection' || isOneCell) return [used]
  return ranges.flatMap(range => range.intersection(used) ?? [])
}

/** Number of rows that are searched between two pauses. */
const rowsAtOnce = 500

/** Yields the matching cells in search order, and undefined after each block of rows so that the caller can pause. */
export function* matchesIn(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  pattern: SearchPattern,
): Generator<CellPosition | undefined, void> {
  const { isByRows = true } = pattern.options
  const spans: CellRectangle[] = []
  if (isByRows) spans.push(new CellRectangle(c1, r1, c2, r2))
  else for (let column = c1; column <= c2; column++) spans.push(new CellRectangle(column, r1, column, r2))
  for (const span of spans) {
    for (let row = span.r1; row <= span.r2; row += rowsAtOnce) {
      const found: CellPosition[] = []
      const block = new CellRectangle(span.c1, row, span.c2, Math.min(row + rowsAtOnce - 1, span.r2))
      sheet.visitExistingCells(block, (cell, at, column) => {
        if (pattern.matchesCell(cell)) found.push({ row: at, column })
      })
      yield* found
      yield undefined
    }
  }
}

registerWorkbookSeams({
  findInSheet(sheet, { text = '', matchCase, wholeCell, backwards, byColumns, inValues }, { replaceAll }) {
    if (replaceAll) return undefined
    return findNextInSheet(sheet, {
      findText: text,
      isCaseSensitive: matchCase ?? false,
      isWholeCell: wholeCell ?? false,
      isBackwards: backwards ?? false,
      isByRows: !byColumns,
      inFormulas: !inValues,
    })
  },
})
