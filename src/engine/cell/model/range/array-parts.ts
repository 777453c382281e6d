import { c_oZylError } from '../../../common/base/constants/error-ids'
import { changedParts } from '../lines/filtered-rows'
import type { Range } from './range'

/**
 * Whether other contents in the range would replace a part of an array formula, which only changes as a whole. The user is told.
 * Results that take as many cells as they need are no such formulas.
 */
export function reportArrayCut({ sheet, rectangle }: Range): boolean {
  const { dependencyGraph, eventBus } = sheet.workbook
  const parts = changedParts(sheet, rectangle)
  for (const { sheet: on, array } of dependencyGraph.arrayFormulas) {
    if (!array || on !== sheet || array.wanted) continue
    const { range } = array
    if (!parts.some(part => range.intersects(part) && !part.contains(range))) continue
    eventBus.trigger('zyl_onError', c_oZylError.ID.ArrayFormulaCutError, c_oZylError.Level.Ordinary)
    return true
  }
  return false
}
