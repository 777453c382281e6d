/** Creates and changes rules of conditional formats for scripts. The rules don't have to be on a sheet. */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { c_oZylCfvoType, CondFormatOperator, CondFormatType } from '../format/format-names'
import { ParsedFormula } from '../formula/parsed-formula'
import { quotedText } from '../formula/text/literals'
import { RgbColor } from '../format/cell-colors'
import { CellFormat } from '../format/cell-format'
import { sheetPrefixText } from '../formula/text/reference-parser'
import { AbsoluteEdge, CellRectangle } from '../model/cell-rectangle'
import { CondColorScale } from '../model/conditional/color-scale'
import { CondFormulaElement } from '../model/conditional/cond-formula'
import type { CondElement, CondFormatRule } from '../model/conditional/cond-format-rule'
import { CondValueObject } from '../model/conditional/cond-value-object'
import { CondDataBar } from '../model/conditional/data-bar'
import { CondIconSet } from '../model/conditional/icon-set'
import { baseOf } from '../model/conditional/range-list'
import type { Worksheet } from '../model/worksheet'
import { HeldCells } from './held-cells'
import { asText } from './script-values'

const { aboveAverage, colorScale, containsText, dataBar, iconSet, notContainsText, top10 } = CondFormatType
const { min, max, percent } = c_oZylCfvoType

const barColor = 0x63_8e_c6
const white = 0xff_ff_ff

const colorOfRgb = (rgb: number): RgbColor => new RgbColor({ rgb })
const ends = (): readonly CondValueObject[] => [min, max].map(type => new CondValueObject({ type, gte: true }))

/**
 * Returns the data bar, colour scale or icon set of a new rule. Returns undefined for other types, which have a cell
 * format instead.
 */
function newElement(type: CondFormatType | undefined): CondElement | undefined {
  if (type === dataBar) {
    return Object.assign(new CondDataBar().setDefaults(), { valueObjects: ends(), color: colorOfRgb(barColor) })
  }
  if (type === colorScale) {
    return new CondColorScale({ valueObjects: ends(), colors: [white, barColor].map(colorOfRgb) })
  }
  if (type !== iconSet) return undefined
  const valueObjects = ['0', '33', '67'].map(val => new CondValueObject({ type: percent, val, gte: true }))
  return Object.assign(new CondIconSet().setDefaults(), { valueObjects })
}

export function newRuleSettings(type: CondFormatType): Partial<CondFormatRule> {
  const element = newElement(type)
  return {
    type,
    ...(element ? { ruleElements: [element] } : { dxf: new CellFormat() }),
    ...(type === top10 && { rank: 10 }),
    ...(type === aboveAverage && { aboveAverage: true, stdDev: 0 }),
  }
}

/** Types of text conditions by their operators. */
const textTypes: ReadonlyMap<CondFormatOperator | undefined, CondFormatType> = new Map([
  [CondFormatOperator.containsText, containsText],
  [CondFormatOperator.notContains, notContainsText],
  [CondFormatOperator.beginsWith, CondFormatType.beginsWith],
  [CondFormatOperator.endsWith, CondFormatType.endsWith],
])

export function asksForText(type: CondFormatType | undefined): boolean {
  return Array.from(textTypes.values()).some(each => each === type)
}

const { C1, R1, C2, R2 } = AbsoluteEdge

/**
 * Returns the formula for a value that a script gives, or undefined if the value can't be a formula. A range becomes an
 * absolute reference, which is the same for each cell of the rule.
 */
export function formulaOf(value: unknown): CondFormulaElement | undefined {
  const isGiven = typeof value === 'string' || (typeof value === 'number' && Number.isFinite(value))
  if (value instanceof HeldCells) {
    const { rectangle, sheet } = value
    const { c1, r1, c2, r2 } = rectangle
    const prefix = sheetPrefixText({ book: undefined, first: sheet.name, last: sheet.name })
    return new CondFormulaElement({ Text: prefix + new CellRectangle(c1, r1, c2, r2, C1 + R1 + C2 + R2).toA1() })
  }
  return isGiven ? new CondFormulaElement({ Text: asText(value).replace(/^=/, '') }) : undefined
}

/** Returns the error in a formula that a script gives, or undefined if the formula is valid or there is none. */
export function formulaError(sheet: Worksheet, value: unknown): ErrorId | undefined {
  const { Text } = formulaOf(value) ?? {}
  if (!Text) return undefined
  const { isFormula, error } = new ParsedFormula(Text, undefined, sheet).parse({ isFromFile: true })
  return isFormula ? undefined : (error ?? c_oZylError.ID.FormulaSyntaxError)
}

/**
 * Changes the type, operator and formulas of a rule. Undefined arguments leave them as they are. Type, operator and
 * formulas are then adjusted to each other.
 */
export function modifyRule(
  rule: CondFormatRule,
  type: CondFormatType | undefined,
  operator: CondFormatOperator | undefined,
  formulas: readonly unknown[],
): void {
  if (type !== undefined) rule.type = type
  if (operator !== undefined) rule.operator = operator
  if (asksForText(rule.type) && (type !== undefined || operator !== undefined)) {
    // In text conditions, both the type and the operator say how texts are compared.
    const [ownOperator] = Array.from(textTypes).find(([, each]) => each === rule.type) ?? []
    if (!textTypes.has(rule.operator)) rule.operator = ownOperator
    rule.type = textTypes.get(rule.operator)
  }
  const { ruleElements = [], text } = rule
  const element = newElement(rule.type)
  if (element) {
    if (!ruleElements.some(each => each.type === element.type)) rule.ruleElements = [element]
    return
  }
  const next = ruleElements.filter(each => each instanceof CondFormulaElement)
  formulas.forEach((value, index) => {
    const formula = formulaOf(value)
    while (formula && next.length < index) next.push(new CondFormulaElement({ Text: '' }))
    if (formula) next[index] = formula
  })
  rule.ruleElements = next.length > 0 ? next : undefined
  // A text condition without a text goes by its formula.
  if (formulaOf(formulas[0])) rule.text = undefined
  else if (text !== undefined) setRuleText(rule, text)
}

export function setRuleRanges(rule: CondFormatRule, ranges: readonly CellRectangle[]): void {
  rule.ranges = ranges
  if (rule.text !== undefined) setRuleText(rule, rule.text)
}

/**
 * Sets the text that a rule searches for. If the rule is a text condition and has cells, also sets an equivalent
 * formula, which other programs use.
 */
export function setRuleText(rule: CondFormatRule, text: string): void {
  rule.text = text
  const { ranges = [] } = rule
  if (ranges.length === 0 || !asksForText(rule.type)) return
  const cell = baseOf(ranges).toA1()
  const formula = new CondFormulaElement({ Text: textFormula(rule.type, quotedText(text), cell) })
  rule.ruleElements = [formula, ...(rule.ruleElements ?? []).slice(1)]
}

function textFormula(type: CondFormatType | undefined, text: string, cell: string): string {
  if (type === containsText) return `NOT(ISERROR(SEARCH(${text},${cell})))`
  if (type === notContainsText) return `ISERROR(SEARCH(${text},${cell}))`
  return `${type === CondFormatType.beginsWith ? 'LEFT' : 'RIGHT'}(${cell},LEN(${text}))=${text}`
}
