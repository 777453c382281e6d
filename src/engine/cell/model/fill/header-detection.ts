import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import type { Worksheet } from '../worksheet'

/**
 * Whether the first row looks like a header. This is so if the type of value in a column differs from that in the
 * second row, or if all values in the first row are emphasized and none in the second.
 */
export function detectHeaderRow(sheet: Worksheet, range: CellRectangle): boolean {
  const { r1, c1, c2, height } = range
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
    return isDifferent ?? isFirstRowEmphasized(sheet, range)
  } finally {
    sheet.skipsHiddenRows = skipsHiddenRows
  }
}

/** Whether all values in the first row are bold or have a background, and none in the second row. */
export function isFirstRowEmphasized(sheet: Worksheet, { r1, c1, c2 }: CellRectangle): boolean {
  let hasValues = false
  const isOther = sheet.visitExistingCells(new CellRectangle(c1, r1, c2, r1 + 1), (cell, row) => {
    if (cell.valueType === CellValueType.Empty) return undefined
    hasValues ||= row === r1
    return isEmphasized(cell) !== (row === r1) || undefined
  })
  return hasValues && !isOther
}

function isEmphasized({ format }: CellAccess): boolean {
  return format?.font?.bold === true || format?.fill?.hasVisibleFill() === true
}
