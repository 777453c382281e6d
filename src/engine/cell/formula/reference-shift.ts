import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../model/cell-rectangle'

/** Cells of a sheet. */
export interface SheetRange {
  readonly sheetId: string
  readonly range: CellRectangle
}

/** Where cells, and the references to them, are after a change of a sheet's structure. */
export interface Movement {
  /** The same object when nothing changes for the cells; undefined when none of them is left. */
  follow(place: SheetRange): SheetRange | undefined
  /** What takes the cells back. A reference that lost something does not find it again. */
  readonly reverse: Movement
  /** The cells that move or go. References that don't meet them stay. */
  readonly touched: readonly SheetRange[]
  /** Lines at which something else happens to a cell, or to the edge of a reference, than in the line before. */
  readonly rowEdges: readonly number[]
  readonly columnEdges: readonly number[]
  /** Cells keep their neighbours in the same row and column, because whole lines move. */
  readonly movesWholeLines: boolean
}

/** Cells are inserted in `block`, or deleted from it with a negative offset, and what lies behind moves. */
export function shiftMovement(sheetId: string, block: CellRectangle, offset: CellOffset): Movement {
  const isVertical = offset.rows !== 0
  const touched = isVertical
    ? new CellRectangle(block.c1, block.r1, block.c2, lastSheetRow)
    : new CellRectangle(block.c1, block.r1, lastSheetColumn, block.r2)
  return {
    follow(place) {
      if (place.sheetId !== sheetId) return place
      const range = place.range.shift(block, offset)
      if (range === place.range) return place
      return range && { sheetId, range }
    },
    get reverse() {
      return shiftMovement(sheetId, block, { rows: -offset.rows, columns: -offset.columns })
    },
    touched: [{ sheetId, range: touched }],
    rowEdges: [block.r1, block.r2 + 1, ...(isVertical ? [lastSheetRow + 1 - Math.abs(offset.rows)] : [])],
    columnEdges: [block.c1, block.c2 + 1, ...(isVertical ? [] : [lastSheetColumn + 1 - Math.abs(offset.columns)])],
    movesWholeLines: isVertical
      ? block.c1 === 0 && block.c2 === lastSheetColumn
      : block.r1 === 0 && block.r2 === lastSheetRow,
  }
}

/**
 * The cells of `source` move, perhaps to another sheet, and overwrite those that stand there: references wholly inside
 * the source go along, other ones wholly inside the destination are lost.
 */
export function blockMovement(source: SheetRange, offset: CellOffset, targetSheetId: string): Movement {
  const target = { sheetId: targetSheetId, range: translated(source.range, offset) }
  const isWithin = (place: SheetRange, other: SheetRange) =>
    place.sheetId === other.sheetId && other.range.contains(place.range)
  return {
    follow(place) {
      if (isWithin(place, source)) return { sheetId: targetSheetId, range: translated(place.range, offset) }
      return isWithin(place, target) ? undefined : place
    },
    get reverse() {
      return blockMovement(target, { rows: -offset.rows, columns: -offset.columns }, source.sheetId)
    },
    touched: [source, target],
    rowEdges: [source.range.r1, source.range.r2 + 1, target.range.r1, target.range.r2 + 1],
    columnEdges: [source.range.c1, source.range.c2 + 1, target.range.c1, target.range.c2 + 1],
    movesWholeLines: false,
  }
}

/** Moves all edges, the absolute ones too. */
function translated({ c1, r1, c2, r2, absolute }: CellRectangle, { rows, columns }: CellOffset): CellRectangle {
  return new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows, absolute)
}
