/** May what stands in these cells change? Array formulas have a say in that, and whatever else keeps cells together. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CellRectangle } from '../cell-rectangle'
import { changedParts } from '../lines/filtered-rows'
import { refusalOfFollowers } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { Range } from './range'

interface ContentsChange {
  /** The cells only lose what they have: what lies in them as a whole can go. */
  readonly empties?: boolean
}

/** Why the cells can't get other contents; undefined when they can. */
export function refuseContents(
  sheet: Worksheet,
  cells: CellRectangle,
  { empties = false }: ContentsChange = {},
): ErrorId | undefined {
  if (cutsArrayFormula(sheet, cells)) return c_oZylError.ID.ArrayFormulaCutError
  return refuseContentsByFollowers(sheet, cells, empties)
}

/** Whether the cells refuse other contents. The user is told why. */
export function reportRefusedContents({ sheet, rectangle }: Range, change?: ContentsChange): boolean {
  const error = refuseContents(sheet, rectangle, change)
  if (error === undefined) return false
  sheet.workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
  return true
}

/** `refuseContents` without array formulas, for changes that have rules of their own for them. */
export function refuseContentsByFollowers(
  sheet: Worksheet,
  cells: CellRectangle,
  empties = false,
): ErrorId | undefined {
  const parts = changedParts(sheet, cells)
  return refusalOfFollowers(follower => {
    for (const part of parts) {
      const error = follower.refusesContents?.(sheet, part, empties)
      if (error !== undefined) return error
    }
    return undefined
  })
}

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
