import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import type { Workbook } from './workbook'
import type { Worksheet } from './worksheet'

export const maxSheetNameLength = 31
const forbidden = /[:\\/?*[\]]|^'|'$/

/** Why a sheet cannot get this name; undefined when it can. `sheet` may keep its own name, or change its case. */
export function refuseSheetName(workbook: Workbook, name: string, sheet?: Worksheet): ErrorId | undefined {
  const { SheetNameError, SheetNameInUseError } = c_oZylError.ID
  if (name.trim() === '' || name.length > maxSheetNameLength || forbidden.test(name)) return SheetNameError
  const other = workbook.getWorksheetByName(name)
  return other && other !== sheet ? SheetNameInUseError : undefined
}

/**
 * The first free name of a row. "Sheet" gives "Sheet1", "Sheet2"; in parentheses "Data" gives "Data (1)", and "Data (1)" goes
 * on with "Data (2)". What is too long loses the end of `base`.
 */
export function makeUniqueSheetName(workbook: Workbook, base: string, { inParentheses = false } = {}): string {
  const isNumbered = inParentheses && /\(\d\)$/.test(base)
  const start = isNumbered ? base.slice(0, -3) : base
  for (let n = 1; ; n++) {
    const suffix = inParentheses ? `${isNumbered ? '' : ' '}(${n})` : String(n)
    // No character is cut into halves.
    const name = start.slice(0, maxSheetNameLength - suffix.length).replace(/[\uD800-\uDBFF]$/, '') + suffix
    if (!workbook.getWorksheetByName(name)) return name
  }
}
