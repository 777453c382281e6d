/** Changes the selected cells, after checking rights and locks. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { SheetLock } from '../../model/co-editing/sheet-co-editing'
import { changeShownCells } from '../../model/lines/filtered-rows'
import { maySelectCells } from '../../model/protection/sheet-protection'
import type { ProtectionKind } from '../../model/protection/sheet-protection-info'
import { Range } from '../../model/range/range'
import { checkProtectedRanges } from '../commands/protected-range-check'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** The change that a command makes to each selected range. */
export interface CellChange<Value> {
  /**
   * Action that the sheet protection must allow. If undefined, the change is one of contents, which is allowed in
   * unlocked cells.
   */
  readonly needs?: ProtectionKind
  apply(range: Range, value: Value): void
}

/**
 * Changes the selected cells of the sheet in one undo step. If a filter hides rows of a selected range, all hidden rows
 * of the range are left out. `done` is called with whether the change was made. The call can come later, when other
 * users or this user have to be asked.
 */
export function changeCells<Value>(
  view: SheetGridView,
  change: CellChange<Value>,
  value: Value,
  done?: (wasMade: boolean) => void,
): void {
  const { model } = view
  const { ranges } = model.selection
  const step = (): void => {
    for (const range of ranges) changeShownCells(model, range, () => change.apply(new Range(model, range), value))
  }
  changeRanges(view, ranges, step, { ...change, done })
}

interface RangeChangeOptions extends Pick<CellChange<never>, 'needs'> {
  readonly done?: ((wasMade: boolean) => void) | undefined
  /** Objects that are locked in addition to the cells. */
  readonly locks?: readonly SheetLock[]
}

/** Runs `step` as one undo step if the user may change `ranges` and gets a lock on them. */
export function changeRanges(
  view: SheetGridView,
  ranges: readonly CellRectangle[],
  step: () => void,
  { needs, done, locks = [] }: RangeChangeOptions = {},
): void {
  const { model, bookView } = view
  checkCellRights(view, ranges, needs, isAllowed => {
    if (!isAllowed) return done?.(false)
    const cells = ranges.map(range => ({ sheetId: model.id, range }))
    bookView.coEditing.lock([...cells, ...locks], isGranted => {
      if (isGranted) model.workbook.history.runAction(ActionDescription.Unnamed, step)
      done?.(isGranted)
    })
  })
}

/**
 * Checks whether the user may change these cells, and passes the result to `done`. The user may be asked for a
 * password. Ranges of other users and locked cells are reported as errors; a missing permission for `needs` is not.
 */
export function checkCellRights(
  view: SheetGridView,
  ranges: readonly CellRectangle[],
  needs: ProtectionKind | undefined,
  done: (isAllowed: boolean) => void,
): void {
  const { model, bookView } = view
  if (bookView.coEditing.isGloballyLocked || (needs && model.isForbidden(needs))) return done(false)
  if (model.touchesDeniedUserRange(ranges)) {
    bookView.bus.trigger('zyl_onError', c_oZylError.ID.UserRangeDeniedError, c_oZylError.Level.Ordinary)
    return done(false)
  }
  if (needs) return done(true)
  // `checkProtectedRanges()` doesn't call `done` if no cell of the sheet may be selected.
  if (model.isForbidden() && !maySelectCells(model)) return done(false)
  checkProtectedRanges(view, ranges, done)
}
