import { columnName } from '../../common/base/column-name'
import { c_oZylSelectionType, type SelectionType } from '../../common/base/constants/selection-type'

export { columnName }

/** Index of the last row that a sheet can have. */
export const lastSheetRow = 1_048_575
/** Index of the last column that a sheet can have. */
export const lastSheetColumn = 16_383

const columnCount = lastSheetColumn + 1
const rowCount = lastSheetRow + 1

/**
 * Flags for the edges of a rectangle that are written with "$" and stay when a formula is copied. Several flags are
 * added up: C1 + C2 for "$B2".
 */
export const AbsoluteEdge = { None: 0, C1: 1, R1: 2, C2: 4, R2: 8 } as const
const { C1, R1, C2, R2 } = AbsoluteEdge

/** Number of rows down and of columns to the right. Negative numbers mean up and left. */
export interface CellOffset {
  readonly rows: number
  readonly columns: number
}

const corner = String.raw`(\$?)([A-Z]{1,3})(\$?)([1-9]\d{0,6})`
const cellsPattern = new RegExp(`^${corner}(?::${corner})?$`, 'i')
const columnsPattern = /^(\$?)([A-Z]{1,3}):(\$?)([A-Z]{1,3})$/i
const rowsPattern = /^(\$?)([1-9]\d{0,6}):(\$?)([1-9]\d{0,6})$/

/**
 * Range of cells from column `c1` and row `r1` to column `c2` and row `r2`. Indexes start at 0 and include both ends.
 * Immutable, so it can be shared: methods that change something return a new rectangle.
 */
export class CellRectangle {
  readonly c1: number
  readonly r1: number
  readonly c2: number
  readonly r2: number
  /** Sum of `AbsoluteEdge` flags. Only methods for references in formulas take them into account. */
  readonly absolute: number

  constructor(c1: number, r1: number, c2 = c1, r2 = r1, absolute: number = AbsoluteEdge.None) {
    this.c1 = c1
    this.r1 = r1
    this.c2 = c2
    this.r2 = r2
    this.absolute = absolute
  }

  /** Parses "B2", "$B$2:C9", "B:C" or "2:9". Returns undefined for any other text and for cells outside the sheet. */
  static fromA1(text: string): CellRectangle | undefined {
    const cells = cellsPattern.exec(text)
    if (cells) {
      const [, fixedC1, c1, fixedR1, r1, fixedC2 = fixedC1, c2 = c1, fixedR2 = fixedR1, r2 = r1] = cells
      return onSheet(
        new CellRectangle(
          columnIndex(c1!),
          Number(r1) - 1,
          columnIndex(c2!),
          Number(r2) - 1,
          (fixedC1 ? C1 : 0) + (fixedR1 ? R1 : 0) + (fixedC2 ? C2 : 0) + (fixedR2 ? R2 : 0),
        ),
      )
    }
    const columns = columnsPattern.exec(text)
    if (columns) {
      const [, fixedC1, c1, fixedC2, c2] = columns
      const absolute = (fixedC1 ? C1 : 0) + (fixedC2 ? C2 : 0)
      return onSheet(new CellRectangle(columnIndex(c1!), 0, columnIndex(c2!), lastSheetRow, absolute))
    }
    const rows = rowsPattern.exec(text)
    if (rows) {
      const [, fixedR1, r1, fixedR2, r2] = rows
      const absolute = (fixedR1 ? R1 : 0) + (fixedR2 ? R2 : 0)
      return onSheet(new CellRectangle(0, Number(r1) - 1, lastSheetColumn, Number(r2) - 1, absolute))
    }
    return undefined
  }

  /**
   * Returns the reference in A1 style, such as "$B2:C9". Whole columns have the form "B:C", whole rows and the whole
   * sheet the form "2:9".
   */
  toA1(): string {
    const c1 = (this.absolute & C1 ? '$' : '') + columnName(this.c1)
    const r1 = (this.absolute & R1 ? '$' : '') + (this.r1 + 1)
    const c2 = (this.absolute & C2 ? '$' : '') + columnName(this.c2)
    const r2 = (this.absolute & R2 ? '$' : '') + (this.r2 + 1)
    if (this.hasWholeRows) return `${r1}:${r2}`
    if (this.hasWholeColumns) return `${c1}:${c2}`
    return this.isOneCell() && c1 === c2 && r1 === r2 ? c1 + r1 : `${c1}${r1}:${c2}${r2}`
  }

  get width(): number {
    return this.c2 - this.c1 + 1
  }

  get height(): number {
    return this.r2 - this.r1 + 1
  }

  getType(): SelectionType {
    if (this.hasWholeRows) return this.hasWholeColumns ? c_oZylSelectionType.RangeMax : c_oZylSelectionType.RangeRow
    return this.hasWholeColumns ? c_oZylSelectionType.RangeCol : c_oZylSelectionType.RangeCells
  }

  isOneCell(): boolean {
    return this.c1 === this.c2 && this.r1 === this.r2
  }

  isEqual(other: CellRectangle): boolean {
    return this.c1 === other.c1 && this.r1 === other.r1 && this.c2 === other.c2 && this.r2 === other.r2
  }

  /** Whether the cell lies in the rectangle. The row comes first. */
  containsCell(row: number, column: number): boolean {
    return this.c1 <= column && column <= this.c2 && this.r1 <= row && row <= this.r2
  }

  contains(other: CellRectangle): boolean {
    return this.c1 <= other.c1 && other.c2 <= this.c2 && this.r1 <= other.r1 && other.r2 <= this.r2
  }

  intersects(other: CellRectangle): boolean {
    return this.c1 <= other.c2 && other.c1 <= this.c2 && this.r1 <= other.r2 && other.r1 <= this.r2
  }

  /** Returns the cells that both rectangles contain, or undefined if there are none. */
  intersection(other: CellRectangle): CellRectangle | undefined {
    if (!this.intersects(other)) return undefined
    return new CellRectangle(
      Math.max(this.c1, other.c1),
      Math.max(this.r1, other.r1),
      Math.min(this.c2, other.c2),
      Math.min(this.r2, other.r2),
    )
  }

  /** Returns the rectangle with rows and columns swapped. It can be larger than a sheet. */
  transposed(): CellRectangle {
    const { c1, r1, c2, r2, absolute } = this
    const flags =
      (absolute & C1 ? R1 : 0) | (absolute & R1 ? C1 : 0) | (absolute & C2 ? R2 : 0) | (absolute & R2 ? C2 : 0)
    return new CellRectangle(r1, c1, r2, c2, flags)
  }

  /** Returns the smallest rectangle that contains both. */
  union(other: CellRectangle): CellRectangle {
    return new CellRectangle(
      Math.min(this.c1, other.c1),
      Math.min(this.r1, other.r1),
      Math.max(this.c2, other.c2),
      Math.max(this.r2, other.r2),
    )
  }

  /**
   * Returns the cells that `other` doesn't contain, as at most four pieces that don't overlap. The pieces above and
   * below `other` have the full width.
   */
  difference(other: CellRectangle): CellRectangle[] {
    const hole = this.intersection(other)
    if (!hole) return [this]
    const pieces: CellRectangle[] = []
    if (this.r1 < hole.r1) pieces.push(new CellRectangle(this.c1, this.r1, this.c2, hole.r1 - 1))
    if (this.c1 < hole.c1) pieces.push(new CellRectangle(this.c1, hole.r1, hole.c1 - 1, hole.r2))
    if (hole.c2 < this.c2) pieces.push(new CellRectangle(hole.c2 + 1, hole.r1, this.c2, hole.r2))
    if (hole.r2 < this.r2) pieces.push(new CellRectangle(this.c1, hole.r2 + 1, this.c2, this.r2))
    return pieces
  }

  /** Returns the same cells with c1 <= c2 and r1 <= r2. An edge that changes sides keeps its absolute flag. */
  normalise(): CellRectangle {
    let { c1, r1, c2, r2, absolute } = this
    if (c1 > c2) {
      ;[c1, c2] = [c2, c1]
      absolute = (absolute & (R1 | R2)) | (absolute & C1 ? C2 : 0) | (absolute & C2 ? C1 : 0)
    }
    if (r1 > r2) {
      ;[r1, r2] = [r2, r1]
      absolute = (absolute & (C1 | C2)) | (absolute & R1 ? R2 : 0) | (absolute & R2 ? R1 : 0)
    }
    return c1 === this.c1 && r1 === this.r1 ? this : new CellRectangle(c1, r1, c2, r2, absolute)
  }

  /**
   * Returns the rectangle with its relative edges moved, as when a formula is copied. Returns undefined if an edge
   * would leave the sheet. If only one of two opposite edges is absolute, the first can end up after the last.
   */
  move(offset: CellOffset): CellRectangle | undefined {
    const moved = this.moveEdges(offset, C1 | R1 | C2 | R2)
    return isOnSheet(moved) ? moved : undefined
  }

  /**
   * Like `move`, but an edge that would leave the sheet comes back on the other side: row 0 is the row after the last.
   */
  moveAround(offset: CellOffset): CellRectangle {
    const { c1, r1, c2, r2, absolute } = this.moveEdges(offset, C1 | R1 | C2 | R2)
    const column = (index: number): number => (index + columnCount) % columnCount
    const row = (index: number): number => (index + rowCount) % rowCount
    return new CellRectangle(column(c1), row(r1), column(c2), row(r2), absolute)
  }

  /** Whether no edge is relative. Whole rows and columns need no "$" at the edges of the sheet. */
  isAbsolute(): boolean {
    const atEdges = (this.hasWholeColumns ? R1 | R2 : 0) | (this.hasWholeRows ? C1 | C2 : 0)
    return (this.absolute | atEdges) === (C1 | R1 | C2 | R2)
  }

  /**
   * Returns the rectangle with the relative edges of one side moved: the first (c1, r1) or the last (c2, r2). The edges
   * stop at the borders of the sheet.
   */
  grow(edges: 'first' | 'last', offset: CellOffset): CellRectangle {
    const { c1, r1, c2, r2, absolute } = this.moveEdges(offset, edges === 'first' ? C1 | R1 : C2 | R2)
    return new CellRectangle(
      Math.max(0, c1),
      Math.max(0, r1),
      Math.min(c2, lastSheetColumn),
      Math.min(r2, lastSheetRow),
      absolute,
    )
  }

  /**
   * Whether inserting or deleting the cells of `block` moves or resizes this rectangle. For a vertical offset the
   * rectangle must lie within the columns of `block`, for a horizontal one within its rows.
   */
  isShiftedBy(block: CellRectangle, offset: CellOffset): boolean {
    if (offset.rows !== 0) return block.c1 <= this.c1 && this.c2 <= block.c2 && block.r1 <= this.r2
    return block.r1 <= this.r1 && this.r2 <= block.r2 && block.c1 <= this.c2
  }

  /**
   * Returns the position of the rectangle's cells after the cells of `block` were inserted or deleted. An insertion has
   * a positive offset: the height of `block` in rows, or its width in columns. A deletion has the negative one. Returns
   * undefined if all cells are deleted or pushed off the sheet, and this same rectangle if nothing changes.
   */
  shift(block: CellRectangle, offset: CellOffset): CellRectangle | undefined {
    if (!this.isShiftedBy(block, offset)) return this
    if (offset.rows !== 0) {
      const span = shiftSpan(this.r1, this.r2, block.r1, offset.rows, lastSheetRow)
      return span && this.withSpans(this.c1, span[0], this.c2, span[1])
    }
    const span = shiftSpan(this.c1, this.c2, block.c1, offset.columns, lastSheetColumn)
    return span && this.withSpans(span[0], this.r1, span[1], this.r2)
  }

  private get hasWholeRows(): boolean {
    return this.c1 === 0 && this.c2 === lastSheetColumn
  }

  private get hasWholeColumns(): boolean {
    return this.r1 === 0 && this.r2 === lastSheetRow
  }

  private moveEdges(offset: CellOffset, edges: number): CellRectangle {
    const moving = edges & ~this.absolute
    const rows = this.hasWholeColumns ? 0 : offset.rows
    const columns = this.hasWholeRows ? 0 : offset.columns
    return new CellRectangle(
      this.c1 + (moving & C1 ? columns : 0),
      this.r1 + (moving & R1 ? rows : 0),
      this.c2 + (moving & C2 ? columns : 0),
      this.r2 + (moving & R2 ? rows : 0),
      this.absolute,
    )
  }

  private withSpans(c1: number, r1: number, c2: number, r2: number): CellRectangle {
    const isSame = c1 === this.c1 && r1 === this.r1 && c2 === this.c2 && r2 === this.r2
    return isSame ? this : new CellRectangle(c1, r1, c2, r2, this.absolute)
  }
}

export const wholeSheet = new CellRectangle(0, 0, lastSheetColumn, lastSheetRow)

/** Compares rectangles by their first cells: by row, then by column. */
export function compareCells(first: CellRectangle, second: CellRectangle): number {
  return first.r1 - second.r1 || first.c1 - second.c1
}

/** Returns one number for a cell. Sorting these numbers orders cells by row, then by column. */
export function packCell(row: number, column: number): number {
  return row * columnCount + column
}

export function unpackCell(cell: number): { readonly row: number; readonly column: number } {
  return { row: Math.floor(cell / columnCount), column: cell % columnCount }
}

/** Returns the index of a column name: 0 for "A", 26 for "AA". `name` must consist of Latin letters. */
export function columnIndex(name: string): number {
  let count = 0
  for (const letter of name.toUpperCase()) count = count * 26 + letter.charCodeAt(0) - 64
  return count - 1
}

/**
 * Returns the first and last index of a span of rows or columns after an insertion at `at`, or a deletion if `offset`
 * is negative. Returns undefined if nothing of the span is left.
 */
function shiftSpan(first: number, last: number, at: number, offset: number, end: number): [number, number] | undefined {
  if (first === 0 && last === end) return [first, last]
  const moved = (index: number, deleted: number) => (index < at ? index : Math.max(index + offset, deleted))
  const from = moved(first, at)
  const to = Math.min(moved(last, at - 1), end)
  return from <= to ? [from, to] : undefined
}

function isOnSheet({ c1, r1, c2, r2 }: CellRectangle): boolean {
  return Math.min(c1, r1, c2, r2) >= 0 && Math.max(c1, c2) <= lastSheetColumn && Math.max(r1, r2) <= lastSheetRow
}

function onSheet(rectangle: CellRectangle): CellRectangle | undefined {
  return isOnSheet(rectangle) ? rectangle.normalise() : undefined
}
