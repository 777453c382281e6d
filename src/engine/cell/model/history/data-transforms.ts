/** Converts the rows and columns in a change to their positions in the workbook of another user. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'

/** Returns the new position of a range, or the same rectangle if it doesn't move. Whole rows and columns stay whole. */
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

/** Returns the data with the new position of their range, or the same data if it doesn't move. */
export function moveRangeOf<Data extends RangeData>(data: Data, sheetId: string, places: PlaceMap): Data {
  const moved = data.range && moveRange(data.range, sheetId, places)
  return moved === data.range ? data : Object.assign(data.copy(), { range: moved })
}

/**
 * Returns the new position of the first or last row (or column) of an insertion or deletion. It moves together with the
 * row before it, so that rows that other users have inserted at the same position come after it. Row 0 never moves.
 */
export function moveBound(bound: number, moveLine: (index: number) => number): number {
  return bound > 0 ? moveLine(bound - 1) + 1 : 0
}

/**
 * Returns the new id of a filter button. The id begins with the address of its cell, such as "B2af0". If the cell
 * moves, the new id is only its new address.
 */
export function moveButtonId(id: string, sheetId: string, places: PlaceMap): string {
  const cell = CellRectangle.fromA1(id.split('af', 1)[0]!)
  const moved = cell && moveRange(cell, sheetId, places)
  return moved === undefined || moved === cell ? id : moved.toA1()
}
