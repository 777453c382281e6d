// References of shared formulas. They are written for the base cell of a group, and every other cell reads them as if
// it had a copy of the formula.

import { AbsoluteEdge, CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { FormulaRange } from '../formula-owner'
import type { Movement, SheetRange } from './reference-shift'

const { C1, R1, C2, R2 } = AbsoluteEdge

/** Returns the reference as the cell in `row` and `column` reads it, or undefined if it leaves the sheet. */
export function referenceFrom(
  reference: CellRectangle,
  base: CellRectangle,
  row: number,
  column: number,
): CellRectangle | undefined {
  return reference.move({ rows: row - base.r1, columns: column - base.c1 })?.normalise()
}

/** The rows or the columns of a reference. An edge that is not fixed moves with the cell that reads it. */
export interface Span {
  readonly first: number
  readonly last: number
  readonly isFirstFixed: boolean
  readonly isLastFixed: boolean
  /** Row or column of the base cell. */
  readonly base: number
  /** Last row or column of the sheet. */
  readonly end: number
}

export function rowSpan({ r1, r2, absolute }: CellRectangle, base: CellRectangle): Span {
  const isWhole = r1 === 0 && r2 === lastSheetRow
  return {
    first: r1,
    last: r2,
    isFirstFixed: isWhole || (absolute & R1) !== 0,
    isLastFixed: isWhole || (absolute & R2) !== 0,
    base: base.r1,
    end: lastSheetRow,
  }
}

export function columnSpan({ c1, c2, absolute }: CellRectangle, base: CellRectangle): Span {
  const isWhole = c1 === 0 && c2 === lastSheetColumn
  return {
    first: c1,
    last: c2,
    isFirstFixed: isWhole || (absolute & C1) !== 0,
    isLastFixed: isWhole || (absolute & C2) !== 0,
    base: base.c1,
    end: lastSheetColumn,
  }
}

/**
 * Returns all cells that the cells of a shared formula read through one of its references, or undefined if there are
 * none.
 */
export function spreadReference(reference: CellRectangle, { range, base }: FormulaRange): CellRectangle | undefined {
  const rows = spread(rowSpan(reference, base), range.r1, range.r2)
  const columns = spread(columnSpan(reference, base), range.c1, range.c2)
  return rows && columns && new CellRectangle(columns[0], rows[0], columns[1], rows[1])
}

/**
 * Returns the first and last row or column that cells from `from` to `to` read. Cells whose reference leaves the sheet
 * are ignored.
 */
function spread(span: Span, from: number, to: number): [number, number] | undefined {
  const cells = cellsOnSheet(span, from, to)
  if (!cells) return undefined
  const edges = cells.flatMap(cell => edgesFrom(span, cell))
  return [Math.min(...edges), Math.max(...edges)]
}

function edgesFrom({ first, last, isFirstFixed, isLastFixed, base }: Span, cell: number): [number, number] {
  return [isFirstFixed ? first : first + cell - base, isLastFixed ? last : last + cell - base]
}

/** Returns the first and last cell between `from` and `to` for which no relative edge leaves the sheet. */
function cellsOnSheet(span: Span, from: number, to: number): [number, number] | undefined {
  const { first, last, isFirstFixed, isLastFixed, base, end } = span
  const moving = [...(isFirstFixed ? [] : [first]), ...(isLastFixed ? [] : [last])]
  const start = Math.max(from, ...moving.map(edge => base - edge))
  const stop = Math.min(to, ...moving.map(edge => base + end - edge))
  return start <= stop ? [start, stop] : undefined
}

/**
 * Returns the cells of a shared formula that read part of `changed` through one of its references, or undefined if
 * there are none.
 */
export function groupCellsReading(
  reference: CellRectangle,
  { range, base }: FormulaRange,
  changed: CellRectangle,
): CellRectangle | undefined {
  const rows = readers(rowSpan(reference, base), range.r1, range.r2, changed.r1, changed.r2)
  const columns = readers(columnSpan(reference, base), range.c1, range.c2, changed.c1, changed.c2)
  return rows && columns && new CellRectangle(columns[0], rows[0], columns[1], rows[1])
}

function readers(span: Span, from: number, to: number, first: number, last: number): [number, number] | undefined {
  const cells = cellsOnSheet(span, from, to)
  if (!cells) return undefined
  let [start, stop] = cells
  const { isFirstFixed, isLastFixed, base } = span
  if (isFirstFixed && isLastFixed) {
    if (span.first > last || span.last < first) return undefined
  } else if (isFirstFixed || isLastFixed) {
    const fixed = isFirstFixed ? span.first : span.last
    const moving = isFirstFixed ? span.last : span.first
    // The relative edge can be on either side of the fixed edge.
    if (fixed < first) start = Math.max(start, first - moving + base)
    else if (fixed > last) stop = Math.min(stop, last - moving + base)
  } else {
    start = Math.max(start, first - span.last + base)
    stop = Math.min(stop, last - span.first + base)
  }
  return start <= stop ? [start, stop] : undefined
}

/** Cells of a group that can still share one formula after a movement. */
export interface GroupPart {
  /** Cells before the movement, in pieces that don't overlap. */
  readonly cells: readonly CellRectangle[]
  /** Sheet of the cells after the movement. */
  readonly sheetId: string
  /** Smallest range that contains all cells after the movement. */
  readonly range: CellRectangle
  /** Place of the first cell of the first piece after the movement. */
  readonly base: CellRectangle
  /** References as the base cell reads them, in the given order. Lost references are undefined. */
  readonly references: readonly (SheetRange | undefined)[]
}

/**
 * Divides the cells of a shared formula into parts that can share one formula after a movement. There is one part if
 * the references move alike for all cells. The part with the most cells comes first, and deleted cells belong to no
 * part.
 */
export function followGroup(
  sheetId: string,
  group: FormulaRange,
  references: readonly SheetRange[],
  movement: Movement,
): GroupPart[] {
  const { range, base } = group
  const rowSpans = references.map(reference => rowSpan(reference.range, base))
  const columnSpans = references.map(reference => columnSpan(reference.range, base))
  const parts = new Map<string, { pieces: CellRectangle[]; movedPieces: SheetRange[]; part: FollowedCell }>()

  const add = (piece: CellRectangle, first: FollowedCell) => {
    const known = parts.get(first.key)
    const movedPiece = movement.follow({ sheetId, range: piece })
    if (!movedPiece) return
    if (known) {
      known.pieces.push(piece)
      known.movedPieces.push(movedPiece)
    } else {
      parts.set(first.key, { pieces: [piece], movedPieces: [movedPiece], part: first })
    }
  }
  const follow = (row: number, column: number) => followCell(sheetId, group, references, movement, row, column)
  const divide = (piece: CellRectangle) => {
    const { c1, r1, c2, r2 } = piece
    const first = follow(r1, c1)
    if (!first) return
    const isLikeFirst = (row: number, column: number) => follow(row, column)?.key === first.key
    if (piece.isOneCell() || (isLikeFirst(r2, c2) && isLikeFirst(r1, c2) && isLikeFirst(r2, c1))) {
      add(piece, first)
      return
    }
    // If a reference was cut, its edge stays while the cells continue, so each cell needs its own formula. But the last
    // row can also be the only different one, so that long columns are halved instead of read row by row.
    const [middleRow, middleColumn] = [(r1 + r2) >> 1, (c1 + c2) >> 1]
    if (r1 < r2) {
      divide(new CellRectangle(c1, r1, c2, middleRow))
      divide(new CellRectangle(c1, middleRow + 1, c2, r2))
    } else {
      divide(new CellRectangle(c1, r1, middleColumn, r2))
      divide(new CellRectangle(middleColumn + 1, r1, c2, r2))
    }
  }
  const columns = sections(columnSpans, range.c1, range.c2, movement.columnEdges)
  for (const [r1, r2] of sections(rowSpans, range.r1, range.r2, movement.rowEdges)) {
    for (const [c1, c2] of columns) divide(new CellRectangle(c1, r1, c2, r2))
  }

  const found = [...parts.values()].map(({ pieces, movedPieces, part }) => ({
    cells: pieces,
    sheetId: part.movedCell.sheetId,
    range: movedPieces.map(piece => piece.range).reduce((all, next) => all.union(next)),
    base: part.movedCell.range,
    references: part.references,
  }))
  const size = (part: GroupPart) => part.cells.reduce((sum, piece) => sum + piece.width * piece.height, 0)
  return found.sort((a, b) => size(b) - size(a))
}

interface FollowedCell {
  /** Equal for cells that can share one formula. */
  readonly key: string
  readonly movedCell: SheetRange
  readonly references: readonly (SheetRange | undefined)[]
}

function followCell(
  sheetId: string,
  { base }: FormulaRange,
  references: readonly SheetRange[],
  movement: Movement,
  row: number,
  column: number,
): FollowedCell | undefined {
  const movedCell = movement.follow({ sheetId, range: new CellRectangle(column, row) })
  if (!movedCell) return undefined
  const followed = references.map(reference => {
    const range = referenceFrom(reference.range, base, row, column)
    return range && movement.follow({ sheetId: reference.sheetId, range })
  })
  const { r1, c1 } = movedCell.range
  const relative = followed.map(reference => reference && relativeKey(reference, r1, c1))
  return { key: `${movedCell.sheetId}|${relative.join('|')}`, movedCell, references: followed }
}

/** Returns a key that is equal for all cells in which copies of one formula would contain the reference. */
function relativeKey({ sheetId, range }: SheetRange, row: number, column: number): string {
  const rows = rowSpan(range, range)
  const columns = columnSpan(range, range)
  const edges = [
    rows.isFirstFixed ? range.r1 : range.r1 - row,
    rows.isLastFixed ? range.r2 : range.r2 - row,
    columns.isFirstFixed ? range.c1 : range.c1 - column,
    columns.isLastFixed ? range.c2 : range.c2 - column,
  ]
  return `${sheetId}!${range.absolute},${edges.join()}`
}

/** Divides the cells from `from` to `to` wherever they, or the edges of their references, cross one of `lines`. */
function sections(spans: readonly Span[], from: number, to: number, lines: readonly number[]): [number, number][] {
  const cuts = new Set(lines)
  for (const { first, last, isFirstFixed, isLastFixed, base, end } of spans) {
    for (const edge of [...(isFirstFixed ? [] : [first]), ...(isLastFixed ? [] : [last])]) {
      for (const line of [...lines, 0, end + 1]) cuts.add(line - edge + base)
    }
    // Where a relative edge passes an absolute one, the two edges swap.
    if (isFirstFixed !== isLastFixed) {
      const cell = isFirstFixed ? first - last + base : last - first + base
      cuts.add(cell).add(cell + 1)
    }
  }
  const starts = [...cuts].filter(cut => cut > from && cut <= to).sort((a, b) => a - b)
  return [from, ...starts].map((start, i) => [start, i < starts.length ? starts[i]! - 1 : to])
}
