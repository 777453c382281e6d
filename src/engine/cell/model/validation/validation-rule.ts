import { bool, enumeration, int32, nested, string } from '../../../common/base/records/records'
import { ImeMode, ValidationOperator } from '../../format/format-names'
import type { RangeList } from '../conditional/range-list'
import { denseRecord } from '../lines/dense-record'
import { rectangles } from '../rectangle-kinds'
import { ValidationFormula } from './validation-formula'

/** Kind of value that a cell can contain. */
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

/** Style of the message about an invalid value. With `stop`, the value can't be kept. */
export const ValidationErrorStyle = { information: 0, stop: 1, warning: 2 } as const
export type ValidationErrorStyle = (typeof ValidationErrorStyle)[keyof typeof ValidationErrorStyle]

const formula = nested(ValidationFormula)

/** Restricts what can be typed into its cells. Rules with the same settings are equal even if their cells differ. */
export class ValidationRule extends denseRecord({
  ranges: rectangles.aside,
  /** Whether an empty cell is valid. */
  allowBlank: bool.default(false),
  /** Whether the list of values is hidden. Files use this inverted meaning too. */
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
  /** Values of a list that the file stores separately from `formula1`. */
  list: formula.aside.notFor('write'),
  /** Id that stays the same as long as the rule is on its sheet. */
  id: string.aside.notFor('write'),
}) {
  with(changes: { readonly id?: string; readonly ranges?: RangeList }): Readonly<this> {
    return Object.assign(this.copy(), changes).share()
  }

  /** Returns the rule with `change` applied to all its formulas, or the same rule if nothing changes. */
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

/** Fields that users set, in the order in which they are changed. */
export const validationSettings = ValidationRule.fields.filter(({ name }) => Object.hasOwn(settings, name))
