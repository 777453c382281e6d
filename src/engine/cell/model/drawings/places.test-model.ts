import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import type { LinePlaces } from './cell-places'

/** Width of a column and default height of a row, in mm. */
const usualSize = 10

/**
 * Gives the sheet cell positions as a view would. Columns and rows are 10 mm, but a row height of 30 points counts as
 * 30 mm. On the screen, rows are `rowScale` times as high.
 */
export function showPlaces(sheet: Worksheet, rowScale = 1): void {
  const linesOf = (
    last: number,
    isHidden: (line: number) => boolean | undefined,
    fullSize: (line: number) => number,
    scale = 1,
  ): LinePlaces => {
    const nextSize = (line: number): number => (isHidden(line) ? 0 : fullSize(line))
    const sizes = Array.from({ length: 60 }, (_, line) => nextSize(line))
    const exactSize = (line: number): number => sizes[line] ?? usualSize
    const start = (line: number): number => {
      const known = sizes.slice(0, line).reduce((sum, each) => sum + each, 0)
      return (known + Math.max(0, line - sizes.length) * usualSize) * scale
    }
    const lineAt = (position: number): number => {
      let line = 0
      while (line < last && start(line + 1) <= position) line++
      return line
    }
    return {
      lastLine: last,
      size: line => exactSize(line) * scale,
      exactSize,
      start,
      lineAt,
      nextSize,
      fullSize: line => ({ displayed: fullSize(line) * scale, exact: fullSize(line) }),
    }
  }
  const { rows, columns } = sheet
  sheet.drawings.places = {
    isRightToLeft: sheet.view.rightToLeft ?? false,
    columns: linesOf(
      lastSheetColumn,
      column => columns[column]?.hidden,
      () => usualSize,
    ),
    rows: linesOf(
      lastSheetRow,
      row => sheet.isRowHidden(row),
      row => rows.load(row)?.height ?? usualSize,
      rowScale,
    ),
  }
}
