import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/**
 * Returns the block of cells with contents around a range. It is surrounded by empty cells or by the edges of the
 * sheet. Tables and the filter range of the sheet are only included if the given range touches them. With
 * `includesFilter`, the filter range is treated like other cells.
 */
export function currentRegion(sheet: Worksheet, range: CellRectangle, includesFilter = false): CellRectangle {
  const closed = [...sheet.tables, includesFilter ? undefined : sheet.autoFilter].flatMap(owner => {
    return owner?.ref && !owner.ref.intersects(range) ? owner.ref : []
  })
  /**
   * Whether a row or column next to the region belongs to it: it is in no other table, and it has contents. `corners`
   * is the same row or column with one more cell at both ends, whose contents count too.
   */
  const isPart = (line: CellRectangle, corners: CellRectangle): boolean => {
    if (closed.length === 0) return sheet.hasContents(corners)
    if (closed.some(area => area.intersects(line))) return false
    const open = closed.reduce((parts, area) => parts.flatMap(part => part.difference(area)), [corners])
    return open.some(part => sheet.hasContents(part))
  }
  let { c1, r1, c2, r2 } = range
  const isRowPart = (row: number): boolean =>
    isPart(
      new CellRectangle(c1, row, c2, row),
      new CellRectangle(Math.max(0, c1 - 1), row, Math.min(lastSheetColumn, c2 + 1), row),
    )
  const isColumnPart = (column: number): boolean =>
    isPart(
      new CellRectangle(column, r1, column, r2),
      new CellRectangle(column, Math.max(0, r1 - 1), column, Math.min(lastSheetRow, r2 + 1)),
    )
  // Each side grows as far as possible before the next one, so that the cells of a long list are checked only once or
  // twice.
  for (let isGrowing = true; isGrowing;) {
    const before = c1 + r1 + c2 + r2
    const size = c2 - c1 + (r2 - r1)
    while (r2 < lastSheetRow && isRowPart(r2 + 1)) r2++
    while (r1 > 0 && isRowPart(r1 - 1)) r1--
    while (c2 < lastSheetColumn && isColumnPart(c2 + 1)) c2++
    while (c1 > 0 && isColumnPart(c1 - 1)) c1--
    // A merged area that is partly in the region is included as a whole.
    for (const { range: merge } of sheet.merges.crossing(new CellRectangle(c1, r1, c2, r2))) {
      c1 = Math.min(c1, merge.c1)
      r1 = Math.min(r1, merge.r1)
      c2 = Math.max(c2, merge.c2)
      r2 = Math.max(r2, merge.r2)
    }
    isGrowing = before !== c1 + r1 + c2 + r2 || size !== c2 - c1 + (r2 - r1)
  }
  return new CellRectangle(c1, r1, c2, r2)
}

/**
 * Returns the block of cells around `cells` whose rows are sorted together if `selected` is sorted. Unlike the current
 * region, it includes a filtered list beside them, because its rows would be mixed up otherwise. Cells above a filter
 * are sorted alone.
 */
export function regionToSort(sheet: Worksheet, cells: CellRectangle, selected = cells): CellRectangle {
  const region = currentRegion(sheet, cells)
  const { r1, r2 } = region.union(selected)
  const filtered = sheet.autoFilter?.ref
  return filtered && r1 <= filtered.r2 && filtered.r1 <= r2 ? currentRegion(sheet, region, true) : region
}

/**
 * Returns the list that is meant if whole columns are selected: the block around the active cell, or the next one in
 * these columns. `isList` decides which blocks count. By default, those with fewer than three rows or a single column,
 * such as titles and notes, don't. Returns undefined if there is no list, or if other cells are selected.
 */
export function listInColumns(
  sheet: Worksheet,
  { c1, c2, height }: CellRectangle,
  isList = (region: CellRectangle): boolean => region.width > 1 && region.height > 2,
): CellRectangle | undefined {
  if (height <= lastSheetRow) return undefined
  const listBelow = (start: CellRectangle | undefined): CellRectangle | undefined => {
    for (let cell = start; cell;) {
      const region = regionToSort(sheet, cell)
      if (isList(region)) return region
      cell = firstFilledCell(sheet, new CellRectangle(c1, region.r2 + 1, c2, lastSheetRow))
    }
    return undefined
  }
  const { row, column } = sheet.selection.activeCell
  const activeCell = firstFilledCell(sheet, new CellRectangle(column, row))
  return listBelow(activeCell) ?? listBelow(firstFilledCell(sheet, new CellRectangle(c1, 0, c2, lastSheetRow)))
}

/** Returns the first cell with contents, column by column, or undefined if there is none. */
export function firstFilledCell(sheet: Worksheet, range: CellRectangle): CellRectangle | undefined {
  return sheet.visitExistingByColumn(range, cell =>
    cell.isEmpty() ? undefined : new CellRectangle(cell.column, cell.row),
  )
}

/** Returns the range with the rows directly below that have contents in these columns. It ends above the next table. */
export function withRowsBelow(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = r2
  for (; last < lastSheetRow; last++) {
    const next = new CellRectangle(c1, last + 1, c2, last + 1)
    if (!sheet.hasContents(next) || sheet.tables.some(({ ref }) => ref?.intersects(next))) break
  }
  return new CellRectangle(c1, r1, c2, last)
}

/**
 * Returns the range without empty rows and columns at its edges. Cells outside `limit` count as empty. At least one
 * cell remains.
 */
export function trimEmptyEdges(sheet: Worksheet, range: CellRectangle, limit = range): CellRectangle {
  let { c1, r1, c2, r2 } = range
  // The value of a merged area is in its first cell, which can be outside of the given cells.
  const filledAreas = (part: CellRectangle): readonly CellRectangle[] =>
    sheet.merges
      .meeting(part)
      .map(({ range: area }) => area)
      .filter(area => sheet.hasContents(new CellRectangle(area.c1, area.r1)))
  const isEmpty = (strip: CellRectangle): boolean => {
    const inside = strip.intersection(limit)
    return !inside || (!sheet.hasContents(inside) && filledAreas(inside).length === 0)
  }
  // Rows and columns after the last cell and the last filled area are removed at once.
  const cells = new CellRectangle(0, 0, sheet.cellColumnCount - 1, sheet.cellRowCount - 1)
  const used = filledAreas(range).reduce((whole, area) => whole.union(area), cells)
  r2 = Math.max(r1, Math.min(r2, used.r2))
  c2 = Math.max(c1, Math.min(c2, used.c2))
  for (;;) {
    if (r1 < r2 && isEmpty(new CellRectangle(c1, r1, c2, r1))) r1++
    else if (r1 < r2 && isEmpty(new CellRectangle(c1, r2, c2, r2))) r2--
    else if (c1 < c2 && isEmpty(new CellRectangle(c1, r1, c1, r2))) c1++
    else if (c1 < c2 && isEmpty(new CellRectangle(c2, r1, c2, r2))) c2--
    else return new CellRectangle(c1, r1, c2, r2)
  }
}
