import { c_oZylError } from '../../../common/base/constants/error-ids'
import type { Range } from './range'

/**
 * Whether other contents in the range would replace a part of an array formula, which only changes as a whole. The user is told.
 * Results that take as many cells as they need are no such formulas.
 */
export function reportArrayCut({ sheet, rectangle }: Range): boolean {
  const { dependencyGraph, eventBus } = sheet.workbook
  for (const { sheet: on, array } of dependencyGraph.arrayFormulas) {
    const isCut = array && on === sheet && !array.wanted && array.range.intersects(rectangle)
    if (!isCut || rectangle.contains(array.range)) continue
    eventBus.trigger('zyl_onError', c_oZylError.ID.ArrayFormulaCutError, c_oZylError.Level.Ordinary)
    return true
  }
  return false
}
