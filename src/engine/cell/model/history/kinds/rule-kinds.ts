/** Rules for replaying changes of conditional formats, data validation, protection and named views. */
import { int32, string } from '../../../../common/base/records/records'
import { RgbColor, ThemeColor } from '../../../format/cell-colors'
import { CondColorScale } from '../../conditional/color-scale'
import { CondFormatRule } from '../../conditional/cond-format-rule'
import { condFormats } from '../../conditional/cond-format-store'
import { CondFormulaElement } from '../../conditional/cond-formula'
import { CondValueObject } from '../../conditional/cond-value-object'
import { CondDataBar } from '../../conditional/data-bar'
import { CondIcon, CondIconSet } from '../../conditional/icon-set'
import { applyBookProtection, applySheetProtection, bookProtectionChanges } from '../../protection/protection-changes'
import { BookProtectionInfo } from '../../protection/book-protection-info'
import { applyPasswordRange, applyPasswordRangeField, passwordRangeChanges } from '../../protection/protected-ranges'
import { SheetProtectionInfo } from '../../protection/sheet-protection-info'
import { UserProtectedRange } from '../../protection/user-protected-range'
import { NamedSheetView, NamedSheetViewFilter, NsvColumnFilter, NsvSortRule } from '../../sheet-views/named-sheet-view'
import { applyViewChange, applyViewName } from '../../sheet-views/view-changes'
import { ValidationFormula } from '../../validation/validation-formula'
import { applyValidationSetting, settingChanges } from '../../validation/validation-list'
import { ValidationRule, validationSettings } from '../../validation/validation-rule'
import { validationRules } from '../../validation/validation-store'
import type { Worksheet } from '../../worksheet'
import { type ChangeKind, ZylCH } from '../change-kinds'
import { registerDataRecords } from '../data-classes'
import { ListChangeData } from '../list-change'
import { InstanceOf } from '../typed-values'
import { registerKind, registerWorkbookKind, setsValue } from '../undo-handlers'

// Connects changes of rules, protection and views to the functions that carry them out. Changes of
// list items hold the old and the new object and are undone by swapping the two, so the functions
// that apply them need no undo flag. Changes of a single setting go through `setsValue`, which
// gets the kind of the value and a callback that stores it. Some of the protection changes also
// ask the workbook for a view at the time of replay.
registerDataRecords(120, CondFormatRule, CondColorScale, CondDataBar, CondIconSet, CondFormulaElement, CondValueObject)
registerDataRecords(126, CondIcon, ValidationRule, ValidationFormula, SheetProtectionInfo, UserProtectedRange)
registerDataRecords(131, NamedSheetView, NamedSheetViewFilter, NsvColumnFilter, NsvSortRule, RgbColor, ThemeColor)

/**
 * Registers a kind of change that adds, replaces or removes an object in a list. `type` is the class of the objects.
 */
function registerList<Value extends object>(
  kind: ChangeKind<ListChangeData<Value>>,
  type: new () => Value,
  apply: (sheet: Worksheet, change: ListChangeData<Value>) => void,
): void {
  registerKind(kind, {
    data: ListChangeData<Value>,
    apply({ sheet, isUndo }, change) {
      // Both ends are checked before anything happens. One object of the wrong class blocks the
      // whole change, in either direction, so the list never gets half of a replacement. Undefined
      // is sound, because it stands for the missing side of an addition or a removal.
      const isSound = [change.from, change.to].every(value => value === undefined || value instanceof type)
      // Reversing swaps `from` and `to` and keeps the index. For example, a rule added at index 2
      // has no `from`; reversed, it has no `to`, which removes the rule.
      if (isSound) apply(sheet, isUndo ? change.reverse() : change)
    },
  })
}

registerList(ZylCH.ConditionalFormat.RuleReplaced, CondFormatRule, (sheet, change) => condFormats.apply(sheet, change))
registerList(ZylCH.Validation.RuleReplaced, ValidationRule, (sheet, change) => validationRules.apply(sheet, change))
registerList(ZylCH.ProtectedRange.RangeReplaced, UserProtectedRange, applyPasswordRange)
registerList(ZylCH.NamedView.ViewReplaced, NamedSheetView, applyViewChange)

settingChanges.forEach((kind, i) => {
  // The two lists are matched by position only, so they must have the same order and
  // `validationSettings` must be at least as long. The same `i` also tells
  // `applyValidationSetting` which setting to change.
  const { kind: valueKind } = validationSettings[i]!
  registerKind(
    kind,
    setsValue(valueKind, ({ sheet }, value, id) => applyValidationSetting(sheet, id, i, value)),
  )
})

registerKind(
  ZylCH.NamedView.ViewRenamed,
  setsValue(string, ({ sheet }, name, id) => applyViewName(sheet, id, name)),
)

registerKind(
  ZylCH.SheetProtection.ProtectionChanged,
  setsValue(new InstanceOf(SheetProtectionInfo), ({ sheet }, protection) => applySheetProtection(sheet, protection)),
)

// Changes that are only applied if the workbook has a view

for (const [name, kind] of passwordRangeChanges) {
  const field = UserProtectedRange.fields.find(one => one.name === name)
  // A name without a field of `UserProtectedRange` gets no handler, since there would be no kind
  // to read its values with.
  if (!field) continue
  registerKind(
    kind,
    setsValue(field.kind, ({ workbook, sheet }, value, id) => {
      // The id of the change holds the index of the range in this case. An id that isn't an
      // integer leaves all ranges as they are.
      const index = int32.fromPlain(id)
      if (index !== undefined && workbook.eventBus.trigger('hasView'))
        applyPasswordRangeField(sheet, index, name, value)
    }),
  )
}

bookProtectionChanges.forEach((kind, i) => {
  // As with the validation settings, position links each kind of change to its field, so
  // reordering either list would pair values with the wrong field.
  const { kind: valueKind } = BookProtectionInfo.fields[i]!
  registerWorkbookKind(
    kind,
    setsValue(valueKind, ({ workbook }, value) => {
      // The view is asked for on each replay and not at registration, when there is no workbook
      // yet.
      if (workbook.eventBus.trigger('hasView')) applyBookProtection(workbook, i, value)
    }),
  )
})
