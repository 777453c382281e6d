import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import type { Workbook } from './workbook'
import type { Worksheet } from './worksheet'

export const maxSheetNameLength = 31
const forbidden = /[:\\/?*[\]]|^'|'$/

/**
 * Returns the reason why a sheet can't have this name, or undefined if it can. `sheet` is the sheet to rename: it may
 * keep its own name or change its case.
 */
export function refuseSheetName(workbook: Workbook, name: string, sheet?: Worksheet): ErrorId | undefined {
  const { SheetNameError, SheetNameInUseError } = c_oZylError.ID
  if (name.trim() === '' || name.length > maxSheetNameLength || forbidden.test(name)) return SheetNameError
  const other = workbook.getWorksheetByName(name)
  return other && other !== sheet ? SheetNameInUseError : undefined
}

/**
 * Returns the first free numbered name. "Sheet" gives "Sheet1", "Sheet2" and so on. With `inParentheses`, "Data" gives
 * "Data (1)", and "Data (1)" gives "Data (2)". If a name is too long, the end of `base` is cut off.
 */
export function makeUniqueSheetName(workbook: Workbook, base: string, { inParentheses = false } = {}): string {
  const isNumbered = inParentheses && /\(\d\)$/.test(base)
  const start = isNumbered ? base.slice(0, -3) : base
  for (let n = 1; ; n++) {
    const suffix = inParentheses ? `${isNumbered ? '' : ' '}(${n})` : String(n)
    // Never cuts a surrogate pair in half.
    const name = start.slice(0, maxSheetNameLength - suffix.length).replace(/[\uD800-\uDBFF]$/, '') + suffix
    if (!workbook.getWorksheetByName(name)) return name
  }
}
