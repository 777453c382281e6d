import { createGuid } from '../../common/base/guid'
import { ScriptObject } from '../../common/scripting/script-object'
import { choiceOf } from '../../word/api/api-object'
import { scanSheetPrefix } from '../formula/text/reference-parser'
import { CellRectangle } from '../model/cell-rectangle'
import { RangeAccess, RangeUser, UserAccessRange } from '../model/protection/user-access-range'
import type { Worksheet } from '../model/worksheet'
import { change, currentSheetScript, reportApiError } from './script-change'

const accessNames: Readonly<Record<string, RangeAccess>> = { CanView: RangeAccess.view, NotView: RangeAccess.notView }

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/** Adds a range that only some users can edit. At first this is only the user who runs the script. */
export function addProtectedRange(sheet: Worksheet, title: unknown, dataRange: unknown): ApiProtectedRange | null {
  if (!isFilled(title) || !isFilled(dataRange)) {
    reportApiError('The title or dataRange is invalid')
    return null
  }
  const cells = cellsNamed(sheet, dataRange.trim())
  const { user } = currentSheetScript() ?? {}
  const added =
    cells &&
    put(
      sheet,
      undefined,
      new UserAccessRange({
        id: createGuid(),
        name: title,
        range: cells,
        users: user && [new RangeUser({ id: user.id, name: user.name })],
      }),
    )
  if (added) return new ApiProtectedRange(sheet, added)
  reportApiError('Protected range cannot be added.')
  return null
}

/**
 * Returns the cells of an address, which can begin with the name of this sheet. Returns undefined for other sheets and
 * for texts that aren't an address.
 */
function cellsNamed(sheet: Worksheet, text: string): CellRectangle | undefined {
  const [prefix, start] = scanSheetPrefix(text, 0) ?? []
  const isElsewhere = prefix && sheet.workbook.getWorksheetByName(prefix.first) !== sheet
  const named = isElsewhere ? undefined : CellRectangle.fromA1(text.slice(start))
  return named && new CellRectangle(named.c1, named.r1, named.c2, named.r2)
}

/**
 * Adds a protected range, or replaces the range `from`, and returns it as it is on the sheet. Returns undefined if the
 * user may not do this.
 */
function put(
  sheet: Worksheet,
  from: Readonly<UserAccessRange> | undefined,
  to: UserAccessRange,
): Readonly<UserAccessRange> | undefined {
  const placed = change(sheet, [], [], false, () => sheet.editProtectedRange(from, to.share()))
  return typeof placed === 'object' ? placed : undefined
}

export class ApiProtectedRange extends ScriptObject {
  private readonly sheet: Worksheet
  private readonly id: string | undefined

  constructor(sheet: Worksheet, { id }: Readonly<UserAccessRange>) {
    super()
    this.sheet = sheet
    this.id = id
  }

  /** Adds a user after the existing ones. With the type "CanView" or "NotView", the user can't edit the range. */
  AddUser(id?: unknown, name?: unknown, type?: unknown): ApiProtectedRangeUser | null {
    const { sheet } = this
    const range = sheet.userAccessRanges.find(each => each.id === this.id)
    if (!range || !isFilled(id) || !isFilled(name)) return null
    const user = new RangeUser({ id, name, access: choiceOf(accessNames, type) })
    const next = Object.assign(range.copy(), { users: [...(range.users ?? []), user] })
    return put(sheet, range, next) ? new ApiProtectedRangeUser() : null
  }
}

/** Result of adding a user to a protected range. Scripts can do nothing else with it. */
export class ApiProtectedRangeUser extends ScriptObject {}
