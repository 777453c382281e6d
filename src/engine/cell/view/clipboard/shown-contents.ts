import { copiesShownRowsOnly } from '../../../common/binary/xlsy/save-context'
import { CellBorder } from '../../format/cell-border'
import type { CellFormat } from '../../format/cell-format'
import { formatProperties } from '../../format/style-manager'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { CellValue } from '../../model/cells/cell-value'
import { formatWith } from '../../model/range/cell-formats'
import type { Worksheet } from '../../model/worksheet'

/**
 * Runs `copy` while merged areas have their contents in their first visible row, and returns its result. The contents
 * are stored in the first row. If a filter hides it, that row is not copied.
 */
export function withShownContents<Result>(
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
  copy: () => Result,
): Result {
  const areas = copiesShownRowsOnly({ sheet }) ? ranges.flatMap(range => sheet.merges.meeting(range)) : []
  const restore = areas.flatMap(({ range }) => showContents(sheet, range) ?? [])
  try {
    return copy()
  } finally {
    // The same area can be in several ranges.
    for (const step of restore.toReversed()) step()
  }
}

interface CellContents {
  readonly value: CellValue
  readonly format: CellFormat | undefined
}

/** Returns a function that restores the changed cell, or undefined if the first row is visible, or no row at all. */
function showContents(sheet: Worksheet, { r1, c1, r2 }: CellRectangle): (() => void) | undefined {
  let row = r1
  while (row <= r2 && sheet.isRowHidden(row)) row++
  if (row === r1 || row > r2) return undefined
  const contentsIn = (from: number): CellContents | undefined =>
    sheet.visitCell(from, c1, cell => cell && { value: cell.value, format: cell.format })
  const put = (contents: CellContents | undefined): void =>
    sheet.changeCell(row, c1, cell => (contents ? void Object.assign(cell, contents) : cell.remove()))
  const [first, before] = [contentsIn(r1), contentsIn(row)]
  if (!first) return undefined
  const border = before?.format?.border ?? new CellBorder()
  put({ value: first.value, format: formatWith(first.format, formatProperties.border, border) })
  return () => put(before)
}
