import { AbsoluteEdge, CellRectangle, lastSheetColumn, lastSheetRow } from '../../../cell/model/cell-rectangle'
import type { Range } from '../../../cell/model/range/range'
import type { Worksheet } from '../../../cell/model/worksheet'
import { sheetPrefixText } from '../../../cell/formula/text/reference-parser'

/** Consecutive rows or columns of a sheet, including both ends. */
type Band = readonly [first: number, last: number]

/** Part of a grid. Its rows and columns are counted from 0, without the gaps between the areas. */
interface GridPart {
  readonly top?: number
  readonly left?: number
  /** Row after the last one. */
  readonly bottom?: number
  /** Column after the last one. */
  readonly right?: number
}

/**
 * Cells of one sheet that form rows of equal length. They are one area, or several areas beside and below each other.
 */
export class RangeGrid {
  readonly sheet: Worksheet
  private readonly rowBands: readonly Band[]
  private readonly columnBands: readonly Band[]
  readonly height: number
  readonly width: number

  constructor(sheet: Worksheet, rowBands: readonly Band[], columnBands: readonly Band[]) {
    this.sheet = sheet
    this.rowBands = rowBands
    this.columnBands = columnBands
    this.height = countLines(rowBands)
    this.width = countLines(columnBands)
  }

  /** Returns the cells of a part of the grid, as one range for each area. */
  part({ top = 0, left = 0, bottom = this.height, right = this.width }: GridPart): readonly Range[] {
    const columns = cutBands(this.columnBands, left, right)
    return cutBands(this.rowBands, top, bottom).flatMap(([r1, r2]) =>
      columns.map(([c1, c2]) => this.sheet.getRangeByIndexes(r1, c1, r2, c2)),
    )
  }
}

const countLines = (bands: readonly Band[]): number => bands.reduce((sum, [first, last]) => sum + last - first + 1, 0)

function cutBands(bands: readonly Band[], from: number, end: number): readonly Band[] {
  let before = 0
  return bands.flatMap(([first, last]) => {
    const start = first + Math.max(from - before, 0)
    const stop = Math.min(last, first + end - before - 1)
    before += last - first + 1
    return start <= stop ? ([[start, stop]] as const) : []
  })
}

/**
 * Returns the grid that the ranges form. Undefined if there are none, or if they are on several sheets, overlap, or
 * don't form rows of equal length.
 */
export function toGrid(ranges: readonly Range[]): RangeGrid | undefined {
  const [first] = ranges
  if (!first || ranges.some(({ sheet }) => sheet !== first.sheet)) return undefined
  const cells = ranges.map(({ sheet, rectangle }) => filledPart(sheet, rectangle))
  const rows = bandsOf(cells.map(({ r1, r2 }) => [r1, r2]))
  const columns = bandsOf(cells.map(({ c1, c2 }) => [c1, c2]))
  const corners = new Set(cells.map(({ r1, c1 }) => `${r1} ${c1}`))
  const isFull = rows && columns && corners.size === cells.length && cells.length === rows.length * columns.length
  return isFull ? new RangeGrid(first.sheet, rows, columns) : undefined
}

/** Returns the bands in ascending order without duplicates, or undefined if some overlap. */
function bandsOf(bands: readonly Band[]): readonly Band[] | undefined {
  const sorted = [...new Map(bands.map(band => [band.join(), band])).values()].sort(([a], [b]) => a - b)
  return sorted.some(([first], i) => first <= (sorted[i - 1]?.[1] ?? -1)) ? undefined : sorted
}

/** Shortens whole rows and columns so that they end with the last used column or row of the sheet. */
export function filledPart(sheet: Worksheet, { r1, c1, r2, c2 }: CellRectangle): CellRectangle {
  const lastColumn = c2 === lastSheetColumn ? Math.max(c1, sheet.cellColumnCount - 1) : c2
  const lastRow = r2 === lastSheetRow ? Math.max(r1, sheet.cellRowCount - 1) : r2
  return new CellRectangle(c1, r1, lastColumn, lastRow)
}

const { C1, R1, C2, R2 } = AbsoluteEdge

/** Returns the reference that charts use for these cells. Several areas are in parentheses. */
export function referenceText(ranges: readonly Range[]): string {
  const texts = ranges.map(({ sheet: { name }, rectangle: { c1, r1, c2, r2 } }) => {
    const cells = new CellRectangle(c1, r1, c2, r2, C1 | R1 | C2 | R2)
    return sheetPrefixText({ book: undefined, first: name, last: name }) + cells.toA1()
  })
  return texts.length > 1 ? `(${texts.join()})` : (texts[0] ?? '')
}
