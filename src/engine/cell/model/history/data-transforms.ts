/** How rows and columns that changes name get the places that they have for all users. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { CoEditOffsets } from '../co-editing/co-edit-offsets'

/** Whole rows stay whole, and so do whole columns. The same rectangle when nothing has moved. */
export function rangeToShared(range: CellRectangle, sheetId: string, offsets: CoEditOffsets): CellRectangle {
  const { rowToShared, columnToShared } = offsets
  return mapped(
    range,
    row => rowToShared(sheetId, row),
    column => columnToShared(sheetId, column),
  )
}

/** The other way round: where the cells of other users' changes are here. */
export function rangeToLocal(range: CellRectangle, sheetId: string, offsets: CoEditOffsets): CellRectangle {
  const { rowToLocal, columnToLocal } = offsets
  return mapped(
    range,
    row => rowToLocal(sheetId, row),
    column => columnToLocal(sheetId, column),
  )
}

function mapped(range: CellRectangle, mapRow: MapIndex, mapColumn: MapIndex): CellRectangle {
  const { c1, r1, c2, r2 } = range
  const hasAllColumns = c1 === 0 && c2 === lastSheetColumn
  const hasAllRows = r1 === 0 && r2 === lastSheetRow
  const result = new CellRectangle(
    hasAllColumns ? c1 : mapColumn(c1),
    hasAllRows ? r1 : mapRow(r1),
    hasAllColumns ? c2 : mapColumn(c2),
    hasAllRows ? r2 : mapRow(r2),
    range.absolute,
  )
  return result.isEqual(range) ? range : result
}

type MapIndex = (index: number) => number

/**
 * The first or last row or column of an insertion or deletion. It goes along with the line before it: lines that another
 * user inserted right there stay behind it. The sheet's first line never moves.
 */
export function boundToShared(bound: number, map: MapIndex): number {
  return bound > 0 ? map(bound - 1) + 1 : 0
}

/** The id of a filter's button begins with its cell, "B2af0". When the cell has moved, the new id is its new address. */
export function mapButtonId(id: string, mapRange: (cell: CellRectangle) => CellRectangle): string {
  const cell = CellRectangle.fromA1(id.split('af', 1)[0]!)
  const moved = cell && mapRange(cell)
  return moved === cell ? id : moved!.toA1()
}
