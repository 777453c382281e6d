/** Positions of sparklines and of their numbers. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { scanSheetPrefix, sheetPrefixText } from '../../formula/text/reference-parser'
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { Sparkline } from './sparkline-group'

const { C1, R1, C2, R2 } = AbsoluteEdge

/** Cells with the numbers of a sparkline, written as "Sheet1!A1:A5". */
export interface SparklineData {
  readonly sheetName: string
  readonly range: CellRectangle
}

export function sparklineDataText({ sheetName, range }: SparklineData): string {
  return sheetPrefixText({ book: undefined, first: sheetName, last: sheetName }) + range.toA1()
}

/** Parses a text such as "Sheet1!A1:A5". Returns undefined if it doesn't name cells of a single sheet. */
export function readSparklineData(text: string | undefined): SparklineData | undefined {
  const [prefix, end] = scanSheetPrefix(text ?? '', 0) ?? []
  const range = prefix && CellRectangle.fromA1(text!.slice(end))
  return range && prefix.first === prefix.last ? { sheetName: prefix.first, range } : undefined
}

/**
 * Returns the text of the cells that are some rows below or above the given ones, or the same text if they would be
 * outside the sheet.
 */
export function withRowsMoved(text: string | undefined, rows: number): string | undefined {
  const data = rows === 0 ? undefined : readSparklineData(text)
  const range = data?.range.move({ rows, columns: 0 })
  return data && range ? sparklineDataText({ ...data, range }) : text
}

/**
 * Returns `No`, or an error if the data don't fit the location. The location must be one row or column, and each of its
 * cells shows one row or column of the data.
 */
export function checkSparklineRanges(data: CellRectangle, location: CellRectangle): ErrorId {
  const count = Math.max(location.width, location.height)
  const isLine = location.width === 1 || location.height === 1
  const fits = isLine && (data.height === count || data.width === count)
  return fits ? c_oZylError.ID.No : c_oZylError.ID.SparklineRangeError
}

/**
 * Creates a sparkline for each cell of the location. Each shows a row of the data if there are as many rows as cells,
 * otherwise a column.
 */
export function sparklinesFromRanges({ sheetName, range }: SparklineData, location: CellRectangle): Sparkline[] {
  const isColumn = location.c1 === location.c2
  const count = isColumn ? location.height : location.width
  const byRows = range.height === count
  const { c1, r1, c2, r2 } = range
  return Array.from({ length: count }, (_, i) => {
    const line = byRows ? new CellRectangle(c1, r1 + i, c2, r1 + i) : new CellRectangle(c1 + i, r1, c1 + i, r2)
    const column = location.c1 + (isColumn ? 0 : i)
    const row = location.r1 + (isColumn ? i : 0)
    return new Sparkline({
      formula: sparklineDataText({ sheetName, range: line }),
      location: new CellRectangle(column, row, column, row, C1 + R1 + C2 + R2),
    })
  })
}
