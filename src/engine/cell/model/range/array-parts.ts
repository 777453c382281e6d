import { c_oZylError } from '../../../common/base/constants/error-ids'
import type { CellRectangle } from '../cell-rectangle'
import { changedParts } from '../lines/filtered-rows'
import type { Worksheet } from '../worksheet'
import type { Range } from './range'

/**
 * Whether other contents in the cells would replace a part of an array formula, which only changes as a whole. Results that take as
 * many cells as they need are no such formulas.
 */
export function cutsArrayFormula(sheet: Worksheet, cells: CellRectangle): boolean {
  const parts = changedParts(sheet, cells)
  for (const { sheet: on, array } of sheet.workbook.dependencyGraph.arrayFormulas) {
    if (!array || on !== sheet || array.wanted) continue
    const { range } = array
    if (parts.some(part => range.intersects(part) && !part.contains(range))) return true
  }
  return false
}

/** The same, and the user is told. */
export function reportArrayCut({ sheet, rectangle }: Range): boolean {
  if (!cutsArrayFormula(sheet, rectangle)) return false
  const { ID, Level } = c_oZylError
  sheet.workbook.eventBus.trigger('zyl_onError', ID.ArrayFormulaCutError, Level.Ordinary)
  return true
}
