/** The road that every change of the selected cells takes. */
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

/** What a command does to each selected range. */
export interface CellChange<Value> {
  /** What the protection of the sheet has to allow. Without it the change is one of contents, which unlocked cells take. */
  readonly needs?: ProtectionKind
  apply(range: Range, value: Value): void
}

/**
 * Changes what is selected on the sheet, apart from rows that a filter hides, in one step of undo. `done` hears whether it was
 * made: at once, or later when others or the user have to be asked.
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
  /** What is changed beside the cells. */
  readonly locks?: readonly SheetLock[]
}

/** The same for other cells than those that are selected. */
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
 * Whether the user may change these cells; he may be asked for their password. What he cannot know is reported; what the sheet's
 * protection forbids is not.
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
  // Nobody who waits for the answer is left without one.
  if (model.isForbidden() && !maySelectCells(model)) return done(false)
  checkProtectedRanges(view, ranges, done)
}
