/*
 * Turns a tap on a form field into a changed value, a cursor position or a request for a list or
 * calendar. Check boxes and radio buttons change at once, while list boxes and written fields are
 * entered first. Values change inside `changeValues`, whose `put` callback receives the changed
 * field. A popup's choice isn't handled here: the editor only gets an event with the field and a
 * screen position.
 */
import { PdfFieldFlag } from '../module/pdf-codes'
import type { Point } from '../../common/graphics/matrix-2d'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { hasSameItems } from '../../common/base/same-items'
import { turnInMillimetres } from '../document/page-transforms'
import { CPdfCheckBox, CPdfRadioButton } from './check-box'
import { CPdfComboBox } from './combo-box'
import type { CPdfField } from './field'
import { chosenIndexes } from './field-options'
import { chooseOptions, toggleBox } from './field-values'
import type { CPdfForm } from './form'
import { changeValues, checkChoice } from './form-steps'
import { CPdfListBox } from './list-box'
import { hasCalendar } from './text-formats'
import { WrittenField } from './written-field'

/** Handles a tap on a field that can be filled in. The field's own actions run afterwards. */
export function tapField(form: CPdfForm, field: CPdfField, point: Point): void {
  if (field instanceof CPdfCheckBox) {
    changeValues(form, put => {
      toggleBox(field, field instanceof CPdfRadioButton)
      put(field)
    })
  } else if (field instanceof CPdfListBox) {
    form.enter(field)
    const index = field.optionAt(point)
    if (index !== undefined) tapOption(form, field, index)
  } else if (field instanceof WrittenField) {
    // Must be read before `enter`, since afterwards the comparison can't tell whether this tap
    // entered the field.
    const isEntered = form.document.active.current !== field
    form.enter(field)
    if (isEntered) field.putCursor(point)
    // A combo box that takes no typed text opens its list on any tap, others only on their button.
    const showsList = field instanceof CPdfComboBox && (!field.takesTexts || field.isOnButton(point))
    if (showsList || (hasCalendar(field) && field.isOnButton(point))) showChoice(form, field, point)
  }
}

/** Chooses an option. If several can be chosen, a tap adds or removes one. */
function tapOption(form: CPdfForm, field: CPdfListBox, index: number): void {
  const chosen = chosenIndexes(field.fieldData)
  const isSeveral = field.hasFlag(PdfFieldFlag.MultiSelect)
  const others = chosen.filter(other => other !== index)
  // With options 0 and 2 chosen, a tap on 2 leaves 0, and a tap on 1 gives 0, 1, 2.
  const next = !isSeveral
    ? [index]
    : others.length < chosen.length
      ? others
      : [...chosen, index].toSorted((a, b) => a - b)
  // Tapping the chosen option of a single-choice list ends here, without calling `changeValues` or
  // `checkChoice`.
  if (hasSameItems(next, chosen)) return
  changeValues(form, put => {
    const option = field.fieldData.options?.[index]
    if (!option || !checkChoice(form, field, option, put)) return
    chooseOptions(field.holder, next)
    put(field)
  })
}

/** Asks the screens to show the options or the calendar of a field. */
function showChoice({ document }: CPdfForm, field: WrittenField, { x, y }: Point): void {
  const { page } = field
  const { editor } = document
  if (!page || !editor) return
  const turn = turnInMillimetres(page)
  const [left, top] = [x * millimetresPerPoint, y * millimetresPerPoint]
  const point = { page: page.index, x: turn.mapX(left, top), y: turn.mapY(left, top) }
  const shown = editor.viewer.toScreen(point)
  editor.raise('zyl_onShowPDFFormsActions', field, shown.x, shown.y)
}
