/**
 * Checks whether the contents of cells can be changed. Array formulas and other objects that keep cells together can
 * prevent it.
 */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CellRectangle } from '../cell-rectangle'
import { changedParts } from '../lines/filtered-rows'
import { refusalOfFollowers } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { Range } from './range'

interface ContentsChange {
  /** Whether the cells are only emptied. Objects that are completely inside them can then be removed as well. */
  readonly empties?: boolean
}

/** Returns the reason why the contents of the cells can't be changed, or undefined if they can. */
export function refuseContents(
  sheet: Worksheet,
  cells: CellRectangle,
  { empties = false }: ContentsChange = {},
): ErrorId | undefined {
  if (cutsArrayFormula(sheet, cells)) return c_oZylError.ID.ArrayFormulaCutError
  return refuseContentsByFollowers(sheet, cells, empties)
}

/** Returns whether the contents of the cells can't be changed, and reports the reason to the user. */
export function reportRefusedContents({ sheet, rectangle }: Range, change?: ContentsChange): boolean {
  const error = refuseContents(sheet, rectangle, change)
  if (error === undefined) return false
  sheet.workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
  return true
}

/**
 * Does the same as `refuseContents` without checking array formulas, for changes that have their own rules for them.
 */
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
 * Whether a change of these cells would replace a part of an array formula, which can only change as a whole. Formulas
 * whose results take as many cells as they need don't count.
 */
export function cutsArrayFormula(sheet: Worksheet, cells: CellRectangle): boolean {
  const parts = changedParts(sheet, cells)
  for (const { sheet: on, array } of sheet.workbook.dependencyGraph.arrayFormulas) {
    if (!array || on !== sheet || array.wantedRange) continue
    const { range } = array
    if (parts.some(part => range.intersects(part) && !part.contains(range))) return true
  }
  return false
}
