/** Reads the data of charts from cells. */
import { type CellAccess, CellValueType } from '../../../cell/model/cells/cell-access'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { codeOf } from '../../../cell/model/cells/typed-value'
import type { Range } from '../../../cell/model/range/range'
import { type CategoryCache, NumberCache, TextCache } from '../model/data/value-cache'
import { filledPart } from './range-grid'

interface ReadOptions {
  /** Whether cells in hidden rows and columns are left out. */
  readonly skipsHidden: boolean
}

/**
 * Counts the cells of the ranges as points, row by row, and calls `visit` for those with a value. Returns the number of
 * points.
 */
function visitPoints(
  ranges: readonly Range[],
  { skipsHidden }: ReadOptions,
  visit: (cell: CellAccess, index: number) => void,
): number {
  let count = 0
  for (const { sheet, rectangle } of ranges) {
    const filled = filledPart(sheet, rectangle)
    const { r1, c1, r2, c2 } = filled
    const rowsBefore = (row: number): number => row - r1 - (skipsHidden ? sheet.countHiddenRows(r1, row) : 0)
    const columnsBefore = (column: number): number =>
      column - c1 - (skipsHidden ? sheet.countHiddenColumns(c1, column) : 0)
    const width = columnsBefore(c2 + 1)
    sheet.visitExistingCells(filled, (cell, row, column) => {
      if (cell.valueType === CellValueType.Empty) return
      if (skipsHidden && (sheet.isRowHidden(row) || sheet.isColumnHidden(column))) return
      visit(cell, count + rowsBefore(row) * width + columnsBefore(column))
    })
    count += rowsBefore(r2 + 1) * width
  }
  return count
}

/** Returns the numbers in the cells. A text counts as 0. Errors and empty cells leave a gap. */
export function readNumbers(ranges: readonly Range[], options: ReadOptions): NumberCache {
  const points: { index: number; value: number; formatCode: string }[] = []
  const count = visitPoints(ranges, options, ({ valueType, number = 0, format }, index) => {
    if (valueType === CellValueType.Error) return
    points.push({ index, value: valueType === CellValueType.String ? 0 : number, formatCode: codeOf(format) })
  })
  return NumberCache.from(points, { count, formatCode: points[0]?.formatCode ?? 'General' })
}

/** Returns the texts that the cells display. Errors and empty cells leave a gap. */
export function readTexts(ranges: readonly Range[], options: ReadOptions): TextCache {
  const points: { index: number; value: string }[] = []
  const count = visitPoints(ranges, options, (cell, index) => {
    if (cell.valueType !== CellValueType.Error) points.push({ index, value: displayedText(cell) })
  })
  return TextCache.from(points, { count })
}

/**
 * Returns the categories in the cells. They are numbers if all cells with content contain numbers, otherwise texts. An
 * area with several rows and columns gives several levels of texts: one for each column, or one for each row if the
 * area is wider than it is high. The last column or row is the first level.
 */
export function readCategories(ranges: readonly Range[], options: ReadOptions): CategoryCache {
  const [first, second] = ranges
  if (first && !second && first.rectangle.width > 1 && first.rectangle.height > 1) return readLevels(first, options)
  let areNumbers = true
  let hasAny = false
  visitPoints(ranges, options, ({ valueType }) => {
    hasAny = true
    areNumbers &&= valueType === CellValueType.Number
  })
  return hasAny && areNumbers ? readNumbers(ranges, options) : readTexts(ranges, options)
}

function readLevels({ sheet, rectangle }: Range, options: ReadOptions): readonly TextCache[] {
  const { r1, c1, r2, c2, width, height } = filledPart(sheet, rectangle)
  const areColumns = width <= height
  const lines = Array.from({ length: areColumns ? width : height }, (_, index) =>
    areColumns
      ? sheet.getRangeByIndexes(r1, c2 - index, r2, c2 - index)
      : sheet.getRangeByIndexes(r2 - index, c1, r2 - index, c2),
  )
  return lines.map(line => readTexts([line], options))
}
