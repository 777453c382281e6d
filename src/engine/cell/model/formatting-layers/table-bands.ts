import type { CellBorder } from '../../format/cell-border'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import type { CellRectangle } from '../cell-rectangle'

/** Stripes of a table style: `size` rows or columns are formatted, the next `offset` are not, and so on. */
export interface TableBand {
  readonly byRows: boolean
  readonly size: number
  readonly offset: number
  /** Number of rows or columns before the first stripe. */
  readonly start: number
}

/** Returns the two alternating stripes of a table style. A size of 0 counts as 1. */
export function tableBands(
  byRows: boolean,
  firstSize: number,
  secondSize: number,
): [first: TableBand, second: TableBand] {
  const first = Math.max(firstSize, 1)
  const second = Math.max(secondSize, 1)
  return [
    { byRows, size: first, offset: second, start: 0 },
    { byRows, size: second, offset: first, start: first },
  ]
}

/**
 * Counts of hidden rows and columns on a sheet. They are read for every displayed cell, so the methods have to be fast.
 */
export interface HiddenLines {
  /** Returns the number of hidden rows from `first` up to but not including `end`. */
  countHiddenRows(first: number, end: number): number
  /** Returns the number of hidden columns from `first` up to but not including `end`. */
  countHiddenColumns(first: number, end: number): number
}

/**
 * Flags for differences between the border of a single cell and that of the whole table or stripe. At sides that aren't
 * an edge of the table or stripe, a cell gets the inner lines of the border.
 */
const BorderMask = {
  startIsInner: 1,
  topIsInner: 2,
  endIsInner: 4,
  bottomIsInner: 8,
  noDiagonals: 16,
  /** The cell is between two stripes and has no format. */
  notFormatted: -1,
} as const

/** Returns the changes to the border for one cell. The result is a sum of `BorderMask` flags, or `notFormatted`. */
function borderMask(
  sheet: HiddenLines,
  range: CellRectangle,
  band: TableBand | undefined,
  row: number,
  column: number,
  format: Readonly<CellFormat>,
): number {
  let atStart = column === range.c1
  let atEnd = column === range.c2
  let atTop = row === range.r1
  let atBottom = row === range.r2
  if (band !== undefined) {
    const size = Math.max(band.size, 1)
    const line = band.byRows
      ? row - range.r1 - sheet.countHiddenRows(range.r1, row)
      : column - range.c1 - sheet.countHiddenColumns(range.c1, column)
    const period = size + band.offset
    const positionInPeriod = (((line - band.start) % period) + period) % period
    if (positionInPeriod >= size) return BorderMask.notFormatted
    if (band.byRows) [atTop, atBottom] = [positionInPeriod === 0, positionInPeriod === size - 1]
    else [atStart, atEnd] = [positionInPeriod === 0, positionInPeriod === size - 1]
  }

  const { border } = format
  if (border === undefined) return 0
  const { start, top, end, bottom, vertical, horizontal } = border
  let mask = 0
  if (!atStart && (start ?? vertical)) mask |= BorderMask.startIsInner
  if (!atTop && (top ?? horizontal)) mask |= BorderMask.topIsInner
  if (!atEnd && (end ?? vertical)) mask |= BorderMask.endIsInner
  if (!atBottom && (bottom ?? horizontal)) mask |= BorderMask.bottomIsInner
  if (border.diagonalDown || border.diagonalUp) mask |= BorderMask.noDiagonals
  return mask
}

/** Format of one element of a table style, and the cells of the table to which it applies. */
export class TableStyleEntry {
  readonly range: CellRectangle
  readonly format: Readonly<CellFormat>
  readonly band: TableBand | undefined
  private readonly byMask = new Map<number, CellFormat>()

  constructor(range: CellRectangle, format: Readonly<CellFormat>, band?: TableBand) {
    this.range = range
    this.format = format
    this.band = band
  }

  /** Returns the format for a cell of the range, or undefined if the cell is between two stripes. */
  getFormat(sheet: HiddenLines, row: number, column: number): Readonly<CellFormat> | undefined {
    const mask = borderMask(sheet, this.range, this.band, row, column, this.format)
    if (mask === BorderMask.notFormatted) return undefined
    return mask === 0 ? this.format : this.withMask(mask)
  }

  private withMask(mask: number): CellFormat {
    let format = this.byMask.get(mask)
    if (format === undefined) {
      const changed: CellFormat = this.format.copy()
      changed.border = maskedBorder(this.format.border ?? DefaultStyles.border, mask)
      format = styleCache.internFormat(changed)
      this.byMask.set(mask, format)
    }
    return format
  }
}

function maskedBorder(original: Readonly<CellBorder>, mask: number): CellBorder {
  const border: CellBorder = original.copy()
  const { vertical, horizontal } = original
  if (mask & BorderMask.startIsInner) border.start = vertical
  if (mask & BorderMask.topIsInner) border.top = horizontal
  if (mask & BorderMask.endIsInner) border.end = vertical
  if (mask & BorderMask.bottomIsInner) border.bottom = horizontal
  if (mask & BorderMask.noDiagonals) border.diagonalDown = border.diagonalUp = false
  return border
}
