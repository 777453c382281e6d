import type { CellRectangle } from '../../model/cell-rectangle'
import { sameValidations } from '../../model/validation/validation-list'
import type { ValidationRule } from '../../model/validation/validation-rule'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/**
 * Ranges that were selected before `selectSameValidationRanges` changed the selection. The keys are the rules that were
 * passed to it.
 */
const selectedBefore = new WeakMap<Readonly<ValidationRule>, readonly CellRectangle[]>()

/**
 * Selects all cells whose validation rules have the same settings as this one. If `isOn` is false, restores the
 * previous selection.
 */
export function selectSameValidationRanges(
  view: SheetGridView,
  validation: Readonly<ValidationRule>,
  isOn: boolean,
): void {
  const { model } = view
  if (!isOn) {
    const before = selectedBefore.get(validation)
    if (before) setSelection(view, before)
    return
  }
  const known = model.validations.find(({ id }) => id === validation.id)
  if (!known) return
  selectedBefore.set(validation, [...model.selection.ranges])
  setSelection(
    view,
    sameValidations(model, known).flatMap(({ ranges = [] }) => ranges),
  )
}
