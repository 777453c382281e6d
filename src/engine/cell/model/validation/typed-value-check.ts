/** Checks a typed value against the validation rule of its cell. */
import { translate } from '../../../common/base/translate'
import { ValidationOperator } from '../../format/format-names'
import { GeneralFormatter } from '../../format/numbers/general-format'
import { testComparison, type ComparisonName } from '../../formula/operators'
import { OperandType } from '../../formula/operand-types'
import { tryValues } from '../../formula/solver/trial-values'
import { NumberOperand, valueOfTypedText } from '../../formula/value-operands'
import { readTypedText } from '../cells/typed-value'
import { CellValueType } from '../cells/cell-access'
import type { CellValue } from '../cells/cell-value'
import type { Worksheet } from '../worksheet'
import { listValues, typedEntries } from './list-entries'
import { validationAt } from './validation-list'
import { ValidationErrorStyle, ValidationType, type ValidationRule } from './validation-rule'
import { validationRules } from './validation-store'

/** Message to the user about an invalid value. With the style "stop", the value can't be kept. */
export interface ValidationRefusal {
  readonly style: 'stop' | 'warning' | 'information'
  readonly title: string
  readonly text: string
}

const styleNames = ['information', 'stop', 'warning'] as const

/**
 * Returns "yes" if the cell accepts the typed text, otherwise the message for the user. The text must not be a formula.
 */
export function checkTypedValue(
  sheet: Worksheet,
  row: number,
  column: number,
  typed: string,
): 'yes' | ValidationRefusal {
  const rule = validationAt(sheet, { row, column })
  if (!rule?.showErrorMessage || !isComplete(rule)) return 'yes'
  if ((typed === '' && rule.allowBlank) || new TypedValueCheck(sheet, rule, row, column, typed).passes()) return 'yes'
  return {
    style: styleNames[rule.errorStyle ?? ValidationErrorStyle.stop],
    title: rule.errorTitle || translate('Data validation'),
    text: rule.error || translate('This value is not allowed in this cell.'),
  }
}

/**
 * Whether the rule has the formulas that it needs. Rules from damaged files can lack them and then restrict nothing.
 */
function isComplete({
  type = ValidationType.none,
  operator,
  formula1,
  formula2,
  list,
}: Readonly<ValidationRule>): boolean {
  if (type === ValidationType.none) return false
  if (type === ValidationType.list) return Boolean((formula1 ?? list)?.text)
  return (
    Boolean(formula1?.text) && (type === ValidationType.custom || !hasTwoLimits(operator) || Boolean(formula2?.text))
  )
}

function hasTwoLimits(operator: ValidationOperator = ValidationOperator.between): boolean {
  return operator === ValidationOperator.between || operator === ValidationOperator.notBetween
}

const comparisons: ReadonlyMap<ValidationOperator, ComparisonName> = new Map([
  [ValidationOperator.equal, '='],
  [ValidationOperator.notEqual, '<>'],
  [ValidationOperator.lessThan, '<'],
  [ValidationOperator.lessThanOrEqual, '<='],
  [ValidationOperator.greaterThan, '>'],
  [ValidationOperator.greaterThanOrEqual, '>='],
])

class TypedValueCheck {
  private readonly sheet: Worksheet
  private readonly rule: Readonly<ValidationRule>
  private readonly row: number
  private readonly column: number
  private readonly typed: string
  private readonly value: CellValue

  constructor(sheet: Worksheet, rule: Readonly<ValidationRule>, row: number, column: number, typed: string) {
    this.sheet = sheet
    this.rule = rule
    this.row = row
    this.column = column
    this.typed = typed
    this.value = sheet.visitCell(row, column, cell => readTypedText(typed, cell?.format).value)
  }

  passes(): boolean {
    const { type, number } = this.value
    const isNumber = type === CellValueType.Number && number !== undefined
    switch (this.rule.type) {
      case ValidationType.whole:
        return isNumber && Number.isInteger(number) && this.isWithinLimits(number)
      case ValidationType.decimal:
      case ValidationType.date:
      case ValidationType.time:
        return isNumber && this.isWithinLimits(number)
      case ValidationType.textLength:
        return this.isWithinLimits(this.textLength)
      case ValidationType.list:
        return this.isInList()
      case ValidationType.custom:
        return this.isAccepted()
      default:
        return true
    }
  }

  private get textLength(): number {
    const { type, text, number = 0 } = this.value
    return type === CellValueType.Number ? new NumberOperand(number).toText().value.length : (text ?? this.typed).length
  }

  private isWithinLimits(value: number): boolean {
    const { operator = ValidationOperator.between } = this.rule
    const hasTwo = hasTwoLimits(operator)
    const limits = (hasTwo ? (['formula1', 'formula2'] as const) : (['formula1'] as const)).map(name =>
      this.limit(name),
    )
    if (this.rule.allowBlank && limits.includes('blank')) return true
    const [first, second] = limits.map(limit => (limit === 'blank' ? 0 : limit))
    if (first === undefined) return false
    const compare = (name: ComparisonName, limit: number): boolean =>
      testComparison(name, new NumberOperand(value), new NumberOperand(limit))
    if (!hasTwo) return compare(comparisons.get(operator) ?? '=', first)
    return (
      second !== undefined &&
      (compare('>=', first) && compare('<=', second)) === (operator === ValidationOperator.between)
    )
  }

  /**
   * Returns a limit of the rule, or "blank" if its formula reads only empty cells. Returns undefined if the limit is an
   * error or not a number.
   */
  private limit(name: 'formula1' | 'formula2'): number | 'blank' | undefined {
    const { sheet, rule, row, column } = this
    const formula = validationRules.formulaOf(sheet, rule, rule[name]?.text ?? '')
    if (!formula) return undefined
    const value = formula.valueAt(row, column).toNumber()
    if (value.type === OperandType.Error) return undefined
    return formula.readsOnlyEmptyCells(row, column) ? 'blank' : value.value
  }

  private isInList(): boolean {
    const { sheet, rule, row, column, typed } = this
    // In a cell with text format a typed number is a text, but the list can contain it as a number.
    const { type, text = typed } = this.value
    const contents = [...(type === CellValueType.String ? [text] : []), valueOfTypedText(typed).value]
    const isNumber = (value: number): boolean =>
      contents.some(one => typeof one === 'number' && isWrittenAs(one, value))
    const isEntry = (entry: string): boolean => [typed, text].some(one => one.trim() === entry.trim())
    const entries = typedEntries(rule)
    if (entries) return entries.some(entry => (typeof entry === 'number' ? isNumber(entry) : isEntry(entry)))
    const [values, cells] = listValues(sheet, rule, { row, column }) ?? []
    if (!values) return false
    if (values.length === 0) return rule.allowBlank === true
    return values.some(value => {
      if (typeof value === 'number') return isNumber(value)
      if (typeof value === 'boolean') return contents.includes(value)
      const isText = contents.some(one => typeof one === 'string' && one.toLowerCase() === value.toLowerCase())
      return isText || (cells?.length === 0 && isEntry(value))
    })
  }

  /**
   * Whether the rule's own formula accepts the value. The formula is calculated as if the value were already in its
   * cell.
   */
  private isAccepted(): boolean {
    const { sheet, rule, row, column, value } = this
    const formula = validationRules.formulaOf(sheet, rule, rule.formula1?.text ?? '')
    if (!formula) return false
    const cell = { sheet, row, column }
    const before = sheet.visitCell(row, column, present => present?.formula)
    if (before) sheet.changeCell(row, column, present => (present.formula = undefined))
    try {
      return tryValues(sheet.workbook, trial => {
        trial.set(cell, value)
        trial.read(cell)
        const result = formula.valueAt(row, column)
        if (result.type === OperandType.Error) return false
        if (rule.allowBlank && formula.readsOnlyEmptyCells(row, column)) return true
        return (result.type === OperandType.Bool || result.type === OperandType.Number) && Boolean(result.value)
      })
    } finally {
      if (before) sheet.changeCell(row, column, present => (present.formula = before))
    }
  }
}

/**
 * Whether two numbers have the same text. The result of "=1/3" has more digits than the text that is entered when it is
 * chosen.
 */
function isWrittenAs(typed: number, value: number): boolean {
  return GeneralFormatter.formatExactly(typed) === GeneralFormatter.formatExactly(value)
}
