import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import type { Worksheet } from '../worksheet'

/** Whether the first row looks like a header: some column has another kind of value there than in the second row. */
export function detectHeaderRow(sheet: Worksheet, { r1, c1, c2, height }: CellRectangle): boolean {
  if (height < 2) return false
  const { skipsHiddenRows } = sheet
  sheet.skipsHiddenRows = false
  try {
    const types = new Map<number, CellValueType>()
    const isDifferent = sheet.visitExistingCells(
      new CellRectangle(c1, r1, c2, r1 + 1),
      ({ valueType }, row, column) => {
        if (valueType === CellValueType.Empty) return undefined
        if (row === r1) types.set(column, valueType)
        return row > r1 && (types.get(column) ?? valueType) !== valueType ? true : undefined
      },
    )
    return isDifferent ?? false
  } finally {
    sheet.skipsHiddenRows = skipsHiddenRows
  }
}
