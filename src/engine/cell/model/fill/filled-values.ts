/** Fills cells with values. The history has a single change for any number of cells. */
import { list, record } from '../../../common/base/records/records'
import { type CellRectangle, lastSheetRow } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { CellValue, emptyValue } from '../cells/cell-value'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataRecords } from '../history/data-classes'
import { moveRangeOf } from '../history/data-transforms'
import { anything } from '../history/typed-values'
import { LostCells } from '../history/undo-data'
import { rectangle } from '../rectangle-kinds'
import type { CellBlock } from '../structure/cell-block'
import { replaceCells } from '../structure/move-block'
import type { Worksheet } from '../worksheet'

export class ValuesFillData extends record({
  range: rectangle,
  /**
   * Values row by row, or a single one for all cells. To save space, numbers and plain texts are stored without a
   * `CellValue`.
   */
  values: list(anything),
  lost: new KeptHere<LostCells>(),
}) {
  transform(sheetId: string, places: PlaceMap): ValuesFillData {
    return moveRangeOf(this, sheetId, places)
  }
}

registerDataRecords(75, ValuesFillData)

function shortForm(value: CellValue): number | string | CellValue {
  const { type, number, text } = value
  const plain = type === CellValueType.Number ? number : type === CellValueType.String ? text : undefined
  return plain ?? value
}

function fromShortForm(value: unknown): CellValue {
  if (typeof value === 'number') return CellValue.number(value)
  if (typeof value === 'string') return CellValue.text(value)
  return value instanceof CellValue ? value : emptyValue
}

/**
 * Fills the cells with `values`: one for each cell, row by row, or a single one for all of them. The cells keep their
 * formats.
 */
export function fillWithValues(sheet: Worksheet, range: CellRectangle, values: readonly CellValue[]): void {
  const next = inOrder(values)
  const hasNews = sheet.visitEveryCell(range, cell => {
    return cell.formula !== undefined || !cell.value.isEqual(next()) || undefined
  })
  if (!hasNews) return
  const data = new ValuesFillData({ range, values: values.map(shortForm) })
  data.lost = new LostCells(putValues(sheet, range, values))
  sheet.workbook.history.addChange(ZylCH.Cell.ValuesFilled, sheet.id, range, data)
}

/** Returns a function that returns the value of the next cell with each call. */
function inOrder(values: readonly CellValue[]): () => CellValue {
  let index = 0
  return values.length === 1 ? () => values[0]! : () => values[index++] ?? emptyValue
}

/** Largest number of cells that are filled with a single value. */
const mostCells = lastSheetRow + 1

/** Repeats a recorded fill, for redo and for changes of other users. */
export function refillWithValues(sheet: Worksheet, { range, values = [], lost }: ValuesFillData): void {
  // Changes of other users can contain any data.
  const count = range ? range.width * range.height : 0
  if (!range || !(values.length === count || (values.length === 1 && count <= mostCells))) return
  const before = putValues(sheet, range, values.map(fromShortForm))
  if (lost) lost.block = before
}

/** Replaces the values of the cells and returns their former contents. */
function putValues(sheet: Worksheet, range: CellRectangle, values: readonly CellValue[]): CellBlock {
  return replaceCells(sheet, range, before => {
    before.putFormatsBack(sheet)
    const next = inOrder(values)
    sheet.visitEveryCell(range, cell => {
      const value = next()
      if (value.type !== CellValueType.Empty) cell.value = value
    })
  })
}
