import { CellRectangle } from '../cell-rectangle'
import { detectHeaderRow } from '../fill/header-detection'
import type { Worksheet } from '../worksheet'

export function filledColumns(sheet: Worksheet, { c1, c2 }: CellRectangle, row: number): readonly number[] {
  const columns: number[] = []
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
    if (!cell.isEmpty()) columns.push(cell.column)
  })
  return columns
}

/**
 * Returns the list without a title directly above its row of names. A title is the only filled cell of its row. The
 * names are at least as many as the cells filled below them; further columns may only have sums.
 */
export function withoutTitle(sheet: Worksheet, range: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2, width, height } = range
  if (width === 1 || height < 3 || filledColumns(sheet, range, r1).length !== 1) return range
  const rest = new CellRectangle(c1, r1 + 1, c2, r2)
  const isMerged = (sheet.merges.at(r1, c1)?.range.width ?? 1) > 1
  const nameCount = filledColumns(sheet, range, r1 + 1).length
  const hasNames = nameCount > 1 && nameCount >= filledColumns(sheet, range, r1 + 2).length
  const isTitle = hasNames && (isMerged || detectHeaderRow(sheet, rest))
  return isTitle ? rest : range
}
