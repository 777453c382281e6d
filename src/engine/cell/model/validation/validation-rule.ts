import { bool, enumeration, int32, nested, string } from '../../../common/base/records/records'
import { ImeMode, ValidationOperator } from '../../format/format-names'
import type { RangeList } from '../conditional/range-list'
import { denseRecord } from '../lines/dense-record'
import { rectangles } from '../rectangle-kinds'
import { ValidationFormula } from './validation-formula'

/** What a cell may hold. */
export const ValidationType = {
  custom: 0,
  date: 1,
  decimal: 2,
  list: 3,
  none: 4,
  textLength: 5,
  time: 6,
  whole: 7,
} as const
export type ValidationType = (typeof ValidationType)[keyof typeof ValidationType]

/** Only "stop" never lets a wrong value in. */
export const ValidationErrorStyle = { information: 0, stop: 1, warning: 2 } as const
export type ValidationErrorStyle = (typeof ValidationErrorStyle)[keyof typeof ValidationErrorStyle]

const formula = nested(ValidationFormula)

/** Restricts what may be typed into its cells. Two rules are equal when their settings are, whatever cells they have. */
export class ValidationRule extends denseRecord({
  ranges: rectangles.aside,
  /** An empty cell passes. */
  allowBlank: bool.default(false),
  /** As files have it: true hides the list of values. */
  showDropDown: bool.default(false),
  showErrorMessage: bool.default(false),
  showInputMessage: bool.default(false),
  type: enumeration(ValidationType, int32).default(ValidationType.none),
  errorStyle: enumeration(ValidationErrorStyle, int32).default(ValidationErrorStyle.stop),
  imeMode: enumeration(ImeMode, int32).default(ImeMode.noControl),
  operator: enumeration(ValidationOperator, int32).default(ValidationOperator.between),
  error: string,
  errorTitle: string,
  prompt: string,
  promptTitle: string,
  formula1: formula,
  formula2: formula,
  /** The values of a list, where a file has them apart from `formula1`. */
  list: formula.aside.notFor('write'),
  /** It stays as long as the rule stands on its sheet. */
  id: string.aside.notFor('write'),
}) {
  with(changes: { readonly id?: string; readonly ranges?: RangeList }): Readonly<this> {
    return Object.assign(this.copy(), changes).share()
  }

  /** All formulas of the rule, each as `change` gives it. The same rule when nothing changes. */
  mapFormulas(change: (text: string) => string): Readonly<this> {
    const next = this.copy()
    for (const name of ['formula1', 'formula2', 'list'] as const) {
      const text = this[name]?.text
      const changed = text === undefined ? text : change(text)
      if (changed !== text) next[name] = new ValidationFormula({ text: changed })
    }
    return next.isEqual(this, true) ? this : next.share()
  }
}

const { ranges: _ranges, list: _list, id: _id, ...settings } = ValidationRule.rows

/** The fields that users set, in the order in which they are changed. */
export const validationSettings = ValidationRule.fields.filter(({ name }) => Object.hasOwn(settings, name))
