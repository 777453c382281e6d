/** The validation rules of a sheet: finding, editing and replacing the rule of a selection. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { areRangesEqual, cutOut, type RangeList } from '../conditional/range-list'
import { type ChangeKind, ZylCH } from '../history/change-kinds'
import { fromTo, type UndoDataFromTo } from '../history/undo-data'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { toInterfaceForm, toStoredForm } from './formula-texts'
import { ValidationRule, validationSettings } from './validation-rule'
import { validationRules } from './validation-store'

type Rule = Readonly<ValidationRule>

export function validationAt(sheet: Worksheet, { row, column }: CellPosition): Rule | undefined {
  return sheet.validations.find(({ ranges }) => ranges?.some(range => range.containsCell(row, column)))
}

/** Returns all rules with the same settings, including `rule` itself. */
export function sameValidations(sheet: Worksheet, rule: Rule): readonly Rule[] {
  return sheet.validations.filter(other => other.isEqual(rule))
}

function newRule(): ValidationRule {
  return Object.assign(new ValidationRule().setDefaults(), {
    showErrorMessage: true,
    showInputMessage: true,
    allowBlank: true,
  })
}

function rulesAt(
  sheet: Worksheet,
  cells: RangeList,
): { readonly partly: readonly Rule[]; readonly whole: readonly Rule[] } {
  const touching = sheet.validations.filter(({ ranges = [] }) =>
    ranges.some(range => cells.some(other => range.intersects(other))),
  )
  const containsAll = ({ ranges = [] }: Rule): boolean => cutOut(cells, ranges).length === 0
  return { partly: touching.filter(rule => !containsAll(rule)), whole: touching.filter(containsAll) }
}

/**
 * Returns the rule that the user edits for the cells, with formulas as users see them. If the cells have several rules,
 * or a rule covers only some of them, the result is an error whose message asks the user what to do. `choice` is the
 * user's answer: true extends the existing rule, false or null starts a new one.
 */
export function ruleForSelection(sheet: Worksheet, cells: RangeList, choice?: boolean | null): Rule | ErrorId {
  const { partly, whole } = rulesAt(sheet, cells)
  if (choice === undefined) {
    if (partly.length > 1 || whole.length > 1) return c_oZylError.ID.SeveralValidationsError
    if (partly.length === 1) return c_oZylError.ID.PartlyValidatedError
  }
  const found = choice === true ? partly[0] : choice === undefined ? whole[0] : undefined
  return toInterfaceForm(found ? validationRules.withCells(sheet, found, cells) : newRule().share(), sheet)
}

/** Sets the rule for the cells. Its formulas are as the user has typed them. */
export function applyToSelection(sheet: Worksheet, cells: RangeList, rule: Rule): void {
  const stored = toStoredForm(rule, sheet).with({ ranges: cells })
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const exact = sheet.validations.filter(({ ranges = [] }) => areRangesEqual(ranges, cells))
    for (const known of exact) setValidation(sheet, known, stored)
    if (exact.length > 0) return
    clearValidation(sheet, cells)
    validationRules.add(sheet, stored)
  })
}

/** Removes the validation of the cells. */
function clearValidation(sheet: Worksheet, cells: RangeList): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const rule of sheet.validations) {
      const { ranges: before = [] } = rule
      const ranges = cutOut(before, cells)
      if (areRangesEqual(ranges, before)) continue
      validationRules.replace(
        sheet,
        rule,
        ranges.length > 0 ? validationRules.withCells(sheet, rule, ranges) : undefined,
      )
    }
  })
}

const { Validation } = ZylCH

/** Kinds of changes in the history, one for each of `validationSettings` in the same order. */
export const settingChanges: readonly ChangeKind<UndoDataFromTo>[] = [
  Validation.AllowBlankChanged,
  Validation.ShowDropDownChanged,
  Validation.ShowErrorMessageChanged,
  Validation.ShowInputMessageChanged,
  Validation.TypeChanged,
  Validation.ErrorStyleChanged,
  Validation.ImeModeChanged,
  Validation.OperatorChanged,
  Validation.ErrorChanged,
  Validation.ErrorTitleChanged,
  Validation.PromptChanged,
  Validation.PromptTitleChanged,
  Validation.Formula1Changed,
  Validation.Formula2Changed,
]

/** Copies the settings of another rule to a rule, which keeps its cells. */
function setValidation(sheet: Worksheet, rule: Rule, other: Rule): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    validationSettings.forEach(({ kind, get }, i) => {
      const [from, to] = [get(rule), get(other)]
      if (from === to || (from !== undefined && to !== undefined && kind.isSame(from, to))) return
      history.addChange(settingChanges[i]!, sheet.id, undefined, fromTo(from, to, rule.id))
      applyValidationSetting(sheet, rule.id, i, to)
    })
    const changed = validationRules.find(sheet, rule.id)
    // A list that the file stored separately is outdated when the formula has changed.
    if (changed?.list && changed.formula1?.text !== rule.formula1?.text) {
      validationRules.replace(sheet, changed, Object.assign(changed.copy(), { list: undefined }).share())
    }
  })
}

/** Changes one setting of a rule without recording it. `setting` is its index in `validationSettings`. */
export function applyValidationSetting(
  sheet: Worksheet,
  id: string | undefined,
  setting: number,
  value: unknown,
): void {
  const rule = validationRules.find(sheet, id)
  if (!rule) return
  const next = rule.copy()
  validationSettings[setting]?.set(next, value)
  validationRules.put(
    sheet,
    sheet.validations.map(other => (other === rule ? next.share() : other)),
  )
}
