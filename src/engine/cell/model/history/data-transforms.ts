/** How the rows and columns that changes name move to the places that they have for somebody else. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'

/** Whole rows stay whole, and so do whole columns. The same rectangle when nothing moves. */
export function moveRange(range: CellRectangle, sheetId: string, places: PlaceMap): CellRectangle {
  const { c1, r1, c2, r2 } = range
  const hasAllColumns = c1 === 0 && c2 === lastSheetColumn
  const hasAllRows = r1 === 0 && r2 === lastSheetRow
  const moved = new CellRectangle(
    hasAllColumns ? c1 : places.column(sheetId, c1),
    hasAllRows ? r1 : places.row(sheetId, r1),
    hasAllColumns ? c2 : places.column(sheetId, c2),
    hasAllRows ? r2 : places.row(sheetId, r2),
    range.absolute,
  )
  return moved.isEqual(range) ? range : moved
}

interface RangeData {
  readonly range?: CellRectangle | undefined
  copy(): this
}

/** What changes tell of one range, for its new place; the same data when that does not move. */
export function moveRangeOf<Data extends RangeData>(data: Data, sheetId: string, places: PlaceMap): Data {
  const moved = data.range && moveRange(data.range, sheetId, places)
  return moved === data.range ? data : Object.assign(data.copy(), { range: moved })
}

/**
 * The first or last line of an insertion or deletion. It follows the line before it, so that lines which others inserted at
 * the same place stay behind it. The first line of the sheet never moves.
 */
export function moveBound(bound: number, moveLine: (index: number) => number): number {
  return bound > 0 ? moveLine(bound - 1) + 1 : 0
}

/** The id of a filter's button begins with its cell: "B2af0". When that moves, its new address is the id. */
export function moveButtonId(id: string, sheetId: string, places: PlaceMap): string {
  const cell = CellRectangle.fromA1(id.split('af', 1)[0]!)
  const moved = cell && moveRange(cell, sheetId, places)
  return moved === undefined || moved === cell ? id : moved.toA1()
}
