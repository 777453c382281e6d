/*
 * Evaluates one conditional-format rule for one cell value at a time and returns what the cell
 * gets: a format, a data bar or an icon. `resultFor` is the entry point. Colour scales, bars and
 * icon sets turn the rule's element into thresholds, while the remaining types only answer yes or
 * no through `matches`. Statistics on the rule's cells and the thresholds are calculated on first
 * use and then shared by later calls, so results stay based on old values until `reset` is called.
 */
import type { CellFormat } from '../../format/cell-format'
import { CondFormatIconSet, CondFormatOperator, CondFormatType } from '../../format/format-names'
import { subtractNumbers } from '../../formula/comparisons'
import { testComparison, type ComparisonName } from '../../formula/operators'
import { OperandType } from '../../formula/operand-types'
import { StringOperand, type ValueOperand, emptyOperand } from '../../formula/value-operands'
import type { Worksheet } from '../worksheet'
import { condFormats } from './cond-format-store'
import type { CondElement, CondFormatRule } from './cond-format-rule'
import type { CondValueObject } from './cond-value-object'
import { evenThresholds, iconCount } from './icon-set'
import { baseOf, withoutOverlaps, type RangeList } from './range-list'
import { barMark, iconMark, scaleFormat, type BarMark, type IconMark } from './rule-marks'
import { contentKey, RuleStatistics } from './rule-statistics'
import { thresholdValue } from './thresholds'
import { isInPeriod } from './time-periods'

/** Effect of a rule on a cell that it matches. */
interface RuleResult {
  readonly format?: Readonly<CellFormat> | undefined
  readonly bar?: BarMark
  /**
   * Undefined if the set has no icon for the number. `showsValue` still applies then.
   */
  readonly icon?: IconMark | undefined
  /**
   * Set only by data bars and icon sets.
   */
  readonly showsValue?: boolean
}

/**
 * Operators that are missing here, such as `between` and the text operators, get no comparison
 * name, and `comparisonHolds` treats them separately.
 */
const comparisons: ReadonlyMap<CondFormatOperator | undefined, ComparisonName> = new Map([
  [CondFormatOperator.equal, '='],
  [CondFormatOperator.notEqual, '<>'],
  [CondFormatOperator.greaterThan, '>'],
  [CondFormatOperator.greaterThanOrEqual, '>='],
  [CondFormatOperator.lessThan, '<'],
  [CondFormatOperator.lessThanOrEqual, '<='],
])

/**
 * Lets the text rule types share `textOperatorMatches` with `cellIs` rules that have a text
 * operator.
 */
const textOperators: ReadonlyMap<CondFormatType | undefined, CondFormatOperator> = new Map([
  [CondFormatType.containsText, CondFormatOperator.containsText],
  [CondFormatType.notContainsText, CondFormatOperator.notContains],
  [CondFormatType.beginsWith, CondFormatOperator.beginsWith],
  [CondFormatType.endsWith, CondFormatOperator.endsWith],
])

/** Evaluates a single rule for the cells of its sheet. */
export class RuleEvaluation {
  readonly rule: Readonly<CondFormatRule>
  private readonly sheet: Worksheet
  private statistics: RuleStatistics
  /**
   * One list is enough, because a rule reads the value objects of its first element only.
   */
  private thresholds: readonly number[] | undefined
  // Copied from the record because they are read for every cell.
  private readonly ranges: RangeList
  private readonly type: CondFormatType | undefined
  private readonly operator: CondFormatOperator | undefined
  private readonly dxf: Readonly<CellFormat> | undefined
  private readonly element: Readonly<CondElement> | undefined
  private readonly formulas: readonly string[]

  constructor(sheet: Worksheet, rule: Readonly<CondFormatRule>) {
    this.sheet = sheet
    this.rule = rule
    // Statistics count the cells of each range in turn, so a cell in two overlapping ranges would
    // otherwise count twice, for example as its own duplicate.
    this.ranges = withoutOverlaps(rule.ranges ?? [])
    this.type = rule.type
    this.operator = rule.operator
    this.dxf = rule.dxf
    this.element = rule.ruleElements?.[0]
    this.formulas = rule.formulas
    this.statistics = new RuleStatistics(sheet, this.ranges)
  }

  /** Whether a changed cell can affect the results of all cells of the rule. */
  get isJoint(): boolean {
    // Turns true once a result has read the numbers or counts, and false again after `reset`. A
    // caller that needs the answer for a change must therefore read it before resetting.
    return this.statistics.isUsed
  }

  /**
   * Discards all values that were calculated from cells. Must be called when values have changed in cells of the rule
   * or in cells that its formulas read.
   */
  reset(): void {
    // The thresholds have to go together with the statistics, because they can be derived from
    // them or from formulas.
    this.statistics = new RuleStatistics(this.sheet, this.ranges)
    this.thresholds = undefined
  }

  covers(row: number, column: number): boolean {
    for (const range of this.ranges) if (range.containsCell(row, column)) return true
    return false
  }

  /** Returns the effect of the rule on one of its cells, or undefined if it doesn't match. */
  resultFor(value: ValueOperand, row: number, column: number): RuleResult | undefined {
    const { element } = this
    const { theme } = this.sheet.workbook
    switch (this.type) {
      case CondFormatType.colorScale:
        // The element's type is checked as well as the rule's, because the two are stored
        // separately and could differ. Texts, errors and empty cells get no colour.
        if (value.type !== OperandType.Number || element?.type !== CondFormatType.colorScale) return undefined
        return { format: scaleFormat(element, this.thresholdsOf(element.valueObjects), value.value, theme) }
      case CondFormatType.dataBar: {
        if (value.type !== OperandType.Number || element?.type !== CondFormatType.dataBar) return undefined
        const thresholds = this.thresholdsOf(element.valueObjects)
        const bar = barMark(element, thresholds, value.value, theme, this.sheet.view.rightToLeft ?? false)
        return { bar, showsValue: element.showValue ?? true }
      }
      case CondFormatType.iconSet: {
        if (value.type !== OperandType.Number || element?.type !== CondFormatType.iconSet) return undefined
        // Without value objects, the thresholds are spread evenly over the icons of the set, for
        // example 0, 33 and 67 for three icons.
        const { iconSet = CondFormatIconSet['3TrafficLights1'], valueObjects = evenThresholds(iconCount(iconSet)) } =
          element
        const icon = iconMark(element, this.thresholdsOf(valueObjects), value.value)
        return { icon, showsValue: element.showValue ?? true }
      }
      default:
        // A match without a format still returns an object, so it differs from no match.
        return this.matches(value, row, column) ? { format: this.dxf } : undefined
    }
  }

  /**
   * After the first call the stored list is returned and the argument is ignored until `reset`.
   * Threshold formulas are calculated for the base cell of the ranges, not for the cell being
   * formatted, so that all cells are measured against the same thresholds.
   */
  private thresholdsOf(valueObjects: readonly Readonly<CondValueObject>[] = []): readonly number[] {
    const { r1, c1 } = baseOf(this.ranges)
    return (this.thresholds ??= valueObjects.map(object =>
      thresholdValue(this.statistics, object, formula => {
        const value = this.calculate(formula, r1, c1)?.toNumber()
        return value?.type === OperandType.Number ? value.value : undefined
      }),
    ))
  }

  /** Calculates a formula of the rule. It is looked up every time, because undo restores rules with new formulas. */
  private calculate(formula: string, row: number, column: number): ValueOperand | undefined {
    return condFormats.formulaOf(this.sheet, this.rule, formula)?.valueAt(row, column)
  }

  /**
   * Undefined if the rule has fewer formulas than the index asks for. Callers treat that as no
   * match.
   */
  private formulaValue(index: number, row: number, column: number): ValueOperand | undefined {
    const formula = this.formulas[index]
    return formula === undefined ? undefined : this.calculate(formula, row, column)
  }

  private matches(value: ValueOperand, row: number, column: number): boolean {
    const { rule, statistics } = this
    switch (this.type) {
      case CondFormatType.cellIs:
        return this.comparisonHolds(value, row, column)
      case CondFormatType.expression:
        return isTrue(this.formulaValue(0, row, column))
      case CondFormatType.containsText:
      case CondFormatType.notContainsText:
      case CondFormatType.beginsWith:
      case CondFormatType.endsWith: {
        // The formula decides only if the rule has no text of its own. Otherwise it is ignored and
        // the texts are compared directly.
        if (rule.text === undefined) return isTrue(this.formulaValue(0, row, column))
        return textOperatorMatches(textOperators.get(rule.type), value, new StringOperand(rule.text))
      }
      case CondFormatType.containsBlanks:
        return isBlank(value)
      case CondFormatType.notContainsBlanks:
        return !isBlank(value)
      case CondFormatType.containsErrors:
        return value.type === OperandType.Error
      case CondFormatType.notContainsErrors:
        return value.type !== OperandType.Error
      case CondFormatType.duplicateValues:
      case CondFormatType.uniqueValues: {
        const key = contentKey(value)
        const isUnique = rule.type === CondFormatType.uniqueValues
        // `>` binds tighter than `!==`, so this compares "occurs more than once" with `isUnique`.
        // A count of 2 gives true for duplicates and false for unique values, and a count of 1 the
        // reverse. Empty cells have no key and match neither type.
        return key !== undefined && (statistics.counts.get(key) ?? 0) > 1 !== isUnique
      }
      case CondFormatType.top10:
        return value.type === OperandType.Number && this.isAmongFirst(value.value)
      case CondFormatType.aboveAverage:
        return value.type === OperandType.Number && this.isBeyondAverage(value.value)
      case CondFormatType.timePeriod:
        return value.type === OperandType.Number && isInPeriod(value.value, rule.timePeriod)
      default:
        return false
    }
  }

  private comparisonHolds(value: ValueOperand, row: number, column: number): boolean {
    const { operator } = this
    const first = this.formulaValue(0, row, column)
    // This comes before any operator is looked at, so an error on either side fails even
    // `notEqual` and `notBetween`.
    if (!first || first.type === OperandType.Error || value.type === OperandType.Error) return false
    const comparison = comparisons.get(operator)
    if (comparison) return testComparison(comparison, value, first)
    const { between, notBetween } = CondFormatOperator
    // What is left are text operators, or no known operator, for which `textOperatorMatches`
    // returns false.
    if (operator !== between && operator !== notBetween) return textOperatorMatches(operator, value, first)
    const second = this.formulaValue(1, row, column)
    if (!second || second.type === OperandType.Error) return false
    const isBetween = testComparison('>=', value, first) && testComparison('<=', value, second)
    // Both limits belong to the range. With limits 1 and 5, the value 5 matches `between` and not
    // `notBetween`, and 6 the other way round.
    return isBetween === (operator === between)
  }

  /**
   * Whether the number is among the largest or smallest numbers that the rule selects. Equal numbers are treated alike.
   */
  private isAmongFirst(value: number): boolean {
    const { rank = 10, percent, bottom } = this.rule
    const { sorted } = this.statistics
    // A percentage is rounded down but selects at least one number: 10% of 25 numbers gives 2, and
    // 10% of 5 gives 1 instead of 0.
    const count = percent ? Math.max(1, Math.floor((sorted.length * rank) / 100)) : rank
    // Needed because the minimum of 1 above would let a rank of 0 percent select a number.
    if (rank <= 0) return false
    // The limit is the last number selected. For 1, 5, 5, 9 and rank 2 it is `sorted[2]`, which is
    // 5, so three cells match. If the rank exceeds the amount of numbers, the index is outside the
    // array, the limit is undefined and every number matches.
    const limit = bottom ? sorted[count - 1] : sorted[sorted.length - count]
    return limit === undefined || (bottom ? value <= limit : value >= limit)
  }

  private isBeyondAverage(value: number): boolean {
    const { aboveAverage = true, equalAverage, stdDev = 0 } = this.rule
    const { mean, deviation } = this.statistics.moments
    const sign = aboveAverage ? 1 : -1
    // Positive if the value lies beyond the limit on the side that the rule asks for. With mean
    // 10, deviation 2 and `stdDev` 1, the limit is 12 above or 8 below; for the lower side, 7
    // gives -1 * (7 - 8) = 1 and matches.
    const distance = sign * subtractNumbers(value, mean + sign * stdDev * deviation)
    return distance > 0 || (distance === 0 && equalAverage === true)
  }
}

function isTrue(value: ValueOperand | undefined): boolean {
  // Numbers other than 0 count as true. Texts, errors and a missing formula count as false.
  return (value?.type === OperandType.Bool || value?.type === OperandType.Number) && Boolean(value.value)
}

function isBlank(value: ValueOperand): boolean {
  // A text of nothing but spaces is blank too, but one with a tab or line break isn't.
  return value.type === OperandType.Empty || (value.type === OperandType.String && /^ *$/.test(value.value))
}

/** Compares texts without regard to case. An error only matches `notContains`. */
function textOperatorMatches(
  operator: CondFormatOperator | undefined,
  cellValue: ValueOperand,
  ruleValue: ValueOperand = emptyOperand,
): boolean {
  const { beginsWith, containsText, endsWith, notContains } = CondFormatOperator
  // Must stay before the check for errors: `containsText` is false for an error, and its negation
  // makes `notContains` true.
  if (operator === notContains) return !textOperatorMatches(containsText, cellValue, ruleValue)
  if (cellValue.type === OperandType.Error || ruleValue.type === OperandType.Error) return false
  const cellText = cellValue.toText().value.toLowerCase()
  const ruleText = ruleValue.toText().value.toLowerCase()
  // Every text includes the empty one, so an empty rule text matches all cells whose text isn't
  // empty.
  if (operator === containsText) return cellText !== '' && cellText.includes(ruleText)
  if (operator !== beginsWith && operator !== endsWith) return false
  // Unlike `containsText`, an empty start or end also matches an empty cell, because this precedes
  // the check of the types.
  if (ruleText === '') return true
  // Starts and ends are compared only between texts, whereas `containsText` also searches the
  // converted text of numbers.
  if (ruleValue.type !== OperandType.String || cellValue.type !== OperandType.String) return false
  return operator === beginsWith ? cellText.startsWith(ruleText) : cellText.endsWith(ruleText)
}
