import { c_oZylSelectionType, type SelectionType } from '../../common/base/constants/selection-type'

/** Indexes of the last row and the last column that a sheet can have. */
export const lastSheetRow = 1_048_575
export const lastSheetColumn = 16_383

/** Edges that stay when a formula is copied, written with "$". Flags to be added up; "$B2" has both of the columns. */
export const AbsoluteEdge = { None: 0, C1: 1, R1: 2, C2: 4, R2: 8 } as const
const { C1, R1, C2, R2 } = AbsoluteEdge

/** Rows down and columns to the right; negative for the other way. */
export interface CellOffset {
  readonly rows: number
  readonly columns: number
}

const corner = String.raw`(\$?)([A-Z]{1,3})(\$?)([1-9]\d{0,6})`
const cellsPattern = new RegExp(`^${corner}(?::${corner})?$`, 'i')
const columnsPattern = /^(\$?)([A-Z]{1,3}):(\$?)([A-Z]{1,3})$/i
const rowsPattern = /^(\$?)([1-9]\d{0,6}):(\$?)([1-9]\d{0,6})$/

/**
 * The cells from column c1 and row r1 to column c2 and row r2, counted from 0, both ends inside. A rectangle never
 * changes and can be shared; what would change it answers another one.
 */
export class CellRectangle {
  readonly c1: number
  readonly r1: number
  readonly c2: number
  readonly r2: number
  /** A sum of `AbsoluteEdge` flags. They matter for `move`, `grow` and the text; the other operations pass them over. */
  readonly absolute: number

  constructor(c1: number, r1: number, c2 = c1, r2 = r1, absolute: number = AbsoluteEdge.None) {
    this.c1 = c1
    this.r1 = r1
    this.c2 = c2
    this.r2 = r2
    this.absolute = absolute
  }

  /** Reads "B2", "$B$2:C9", "B:C" or "2:9"; undefined for any other text and for cells that no sheet has. */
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

  /** The reference text in A1 style, such as "$B2:C9"; whole columns are "B:C", whole rows and the whole sheet "2:9". */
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

  /** As everywhere, the row of a single cell comes first. */
  containsCell(row: number, column: number): boolean {
    return this.c1 <= column && column <= this.c2 && this.r1 <= row && row <= this.r2
  }

  contains(other: CellRectangle): boolean {
    return this.c1 <= other.c1 && other.c2 <= this.c2 && this.r1 <= other.r1 && other.r2 <= this.r2
  }

  intersects(other: CellRectangle): boolean {
    return this.c1 <= other.c2 && other.c1 <= this.c2 && this.r1 <= other.r2 && other.r1 <= this.r2
  }

  /** The cells that both have; undefined when they lie apart. */
  intersection(other: CellRectangle): CellRectangle | undefined {
    if (!this.intersects(other)) return undefined
    return new CellRectangle(
      Math.max(this.c1, other.c1),
      Math.max(this.r1, other.r1),
      Math.min(this.c2, other.c2),
      Math.min(this.r2, other.r2),
    )
  }

  /** The smallest rectangle that contains both. */
  union(other: CellRectangle): CellRectangle {
    return new CellRectangle(
      Math.min(this.c1, other.c1),
      Math.min(this.r1, other.r1),
      Math.max(this.c2, other.c2),
      Math.max(this.r2, other.r2),
    )
  }

  /** What the other one leaves over: at most four pieces that don't overlap, those above and below over the full width. */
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

  /** The same cells with the first column and row not after the last; an edge keeps its flag when it changes sides. */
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
   * Moves the relative edges, as in the copy of a formula; undefined when one would leave the sheet. With an absolute
   * edge beside a relative one, the first may come to lie behind the last.
   */
  move(offset: CellOffset): CellRectangle | undefined {
    const moved = this.moveEdges(offset, C1 | R1 | C2 | R2)
    return isOnSheet(moved) ? moved : undefined
  }

  /** Moves the relative ones of the first or the last edges only, at most to the sheet's end. */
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
   * True when cells that are inserted in `block`, or deleted from it, take the rectangle along or change its size. It has
   * to lie within the block's columns when the offset goes down or up, and within its rows when it goes sideways.
   */
  isShiftedBy(block: CellRectangle, offset: CellOffset): boolean {
    if (offset.rows !== 0) return block.c1 <= this.c1 && this.c2 <= block.c2 && block.r1 <= this.r2
    return block.r1 <= this.r1 && this.r2 <= block.r2 && block.c1 <= this.c2
  }

  /**
   * Where the rectangle's cells are after an insertion or a deletion. Inserting cells in `block` moves what stood there
   * and behind it by the block's height down or by its width to the right; deleting has the negative offset. Undefined
   * when all of its cells are deleted or pushed off the sheet; the same rectangle when nothing changes.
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

/** Sorts rectangles by their first cells: row by row, and from left to right in a row. */
export function compareCells(first: CellRectangle, second: CellRectangle): number {
  return first.r1 - second.r1 || first.c1 - second.c1
}

const columnCount = lastSheetColumn + 1

/** One number for a cell. Sorting by it orders cells by rows, then by columns. */
export function packCell(row: number, column: number): number {
  return row * columnCount + column
}

export function unpackCell(cell: number): { readonly row: number; readonly column: number } {
  return { row: Math.floor(cell / columnCount), column: cell % columnCount }
}

/** "A" for 0, "AA" for 26. */
export function columnName(index: number): string {
  const last = String.fromCharCode(65 + (index % 26))
  return index < 26 ? last : columnName(Math.floor(index / 26) - 1) + last
}

/** The other way round; the name consists of Latin letters. */
export function columnIndex(name: string): number {
  let count = 0
  for (const letter of name.toUpperCase()) count = count * 26 + letter.charCodeAt(0) - 64
  return count - 1
}

/** Where a span of rows or columns lies after `offset` of them were inserted in front of `at`, or deleted from there. */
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
