/** Entries of the drop-down list in cells, and the message that a selected cell shows. */
import { GeneralFormatter } from '../../format/numbers/general-format'
import { neutralLocale } from '../../format/numbers/locales'
import { isArea, isCell, toMatrix, toPlainRows } from '../../formula/function-arguments'
import { OperandType, type Operand } from '../../formula/operand-types'
import { boolOperand, type ValueOperand, valueOfTypedText } from '../../formula/value-operands'
import { operandOfCell } from '../../formula/cell-reading'
import { baseOf } from '../conditional/range-list'
import type { Cell } from '../cells/cell'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import type { CellValue } from '../cells/cell-value'
import { displayedText } from '../cells/displayed-text'
import { beginsFormula } from '../cells/typed-value'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { unquoted } from './formula-texts'
import { validationAt } from './validation-list'
import { ValidationType, type ValidationRule } from './validation-rule'
import { validationRules } from './validation-store'

type Rule = Readonly<ValidationRule>

/** Separator of the entries in files, which doesn't depend on the language. */
const separator = ','

/** Returns the entries that are written in the rule itself, or undefined if a formula gives them. */
export function typedEntries({ formula1, list }: Rule): readonly (string | number)[] | undefined {
  const text = unquoted((formula1 ?? list)?.text ?? '')
  return text === undefined ? undefined : splitEntries(text)
}

function splitEntries(text: string): readonly (string | number)[] {
  return text.split(separator).map(entry => readEntry(entry.replace(/^ +/, '')))
}

/**
 * Returns the entry as a number only if a file would write the number in exactly this way. "1-2" and "007" are texts.
 */
function readEntry(entry: string): string | number {
  const text = entry.trimEnd()
  const number = Number(text)
  const isNumber = text !== '' && Number.isFinite(number)
  return isNumber && GeneralFormatter.formatExactly(number, neutralLocale) === text ? number : entry
}

/** Returns the result of the list's formula for a cell, or undefined if it is an error. */
function listResult(sheet: Worksheet, rule: Rule, { row, column }: CellPosition): Operand | undefined {
  const { text } = rule.formula1 ?? rule.list ?? {}
  const result = text ? validationRules.formulaOf(sheet, rule, text)?.resultAt(row, column) : undefined
  return result?.type === OperandType.Error ? undefined : result
}

/**
 * Calls `read` for the cells from which a list takes its values, and returns the results. Empty cells and repeated
 * contents are skipped. Returns undefined if the formula doesn't refer to cells.
 */
function listCells<Result>(result: Operand, read: (cell: Cell, value: ValueOperand) => Result): Result[] | undefined {
  if (!isArea(result) && !isCell(result)) return undefined
  const found = new Map<string, Result>()
  result.sheet?.visitExistingCells(result.range, cell => {
    const value = operandOfCell(cell)
    const key = `${value.type} ${value.value}`
    if (value.type !== OperandType.Empty && !found.has(key)) found.set(key, read(cell, value))
  })
  return [...found.values()]
}

type PlainValue = string | number | boolean

/**
 * Returns the values of a list rule and, if these come from cells, the contents of the cells. Returns undefined if the
 * formula gives an error. Without `cell`, the list is that of the rule's first cell.
 */
export function listValues(
  sheet: Worksheet,
  rule: Rule,
  cell?: CellPosition,
): readonly [values: readonly PlainValue[], cellValues: readonly CellValue[]] | undefined {
  const typed = typedEntries(rule)
  if (typed) return [typed, []]
  const { r1: row, c1: column } = baseOf(rule.ranges ?? [])
  const result = listResult(sheet, rule, cell ?? { row, column })
  if (!result) return undefined
  const cells = listCells(result, (found, { value }) => ({ content: found.value, value }))
  if (cells) return [cells.flatMap(({ value }) => plainOf(value)), cells.map(({ content }) => content)]
  if (result.type === OperandType.String) return [splitEntries(result.value), []]
  if (result.type !== OperandType.Array) return 'value' in result ? [plainOf(result.value), []] : undefined
  return [[...new Set(toPlainRows(toMatrix(result), { keepsBools: true }).flat().flatMap(plainOf))], []]
}

function plainOf(value: unknown): readonly PlainValue[] {
  return typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? [value] : []
}

interface ListEntries {
  /** Texts that the list shows. */
  readonly captions: readonly string[]
  /** Texts to enter into the cell for each entry. */
  readonly values: readonly string[]
}

/**
 * Returns a function that reads the entries of a cell's list, or undefined if the cell has no list or hides it. The
 * entries are read separately, because the existence of a list is checked much more often.
 */
export function findList(sheet: Worksheet, cell: CellPosition): (() => ListEntries) | undefined {
  const rule = validationAt(sheet, cell)
  return rule?.type === ValidationType.list && !rule.showDropDown ? () => entriesOf(sheet, rule, cell) : undefined
}

/** Returns the entries of a cell's list, or undefined if the cell has no list or hides it. */
export function listEntries(sheet: Worksheet, cell: CellPosition): ListEntries | undefined {
  return findList(sheet, cell)?.()
}

function entriesOf(sheet: Worksheet, rule: Rule, cell: CellPosition): ListEntries {
  const result = typedEntries(rule) ? undefined : listResult(sheet, rule, cell)
  const entries =
    result && listCells(result, (found, value) => [displayedText(found), typedForm(found, value)] as const)
  if (entries) return { captions: entries.map(([caption]) => caption), values: entries.map(([, value]) => value) }
  const plain = listValues(sheet, rule, cell)?.[0] ?? []
  const textsOf = (numberText: (value: number) => string, textOf: (value: string) => string): string[] =>
    plain.map(value => {
      if (typeof value === 'boolean') return boolOperand(value).toText().value
      return typeof value === 'number' ? numberText(value) : textOf(value)
    })
  return {
    captions: textsOf(
      value => GeneralFormatter.format(value),
      text => text,
    ),
    values: textsOf(value => GeneralFormatter.formatExactly(value), typedFormOfText),
  }
}

/** Returns the text that must be typed to give a cell the same value. */
function typedForm(cell: CellAccess, value: ValueOperand): string {
  if (cell.valueType === CellValueType.Number) return GeneralFormatter.formatExactly(cell.number ?? 0)
  return value.type === OperandType.String ? typedFormOfText(value.value) : displayedText(cell)
}

/** Returns the text to type so that a cell contains exactly `text`, and not a number, a date or a formula. */
export function typedFormOfText(text: string): string {
  const isRead = valueOfTypedText(text).type !== OperandType.String
  return isRead || text.startsWith("'") || beginsFormula(text) ? `'${text}` : text
}

/** Message that is shown while a cell is selected. Either part can be empty. */
export interface InputMessage {
  readonly title: string
  readonly text: string
}

/** Returns the message for a selected cell, or undefined if it has none. */
export function inputMessageAt(sheet: Worksheet, cell: CellPosition): InputMessage | undefined {
  if (sheet.hidesInputMessages) return undefined
  const { showInputMessage, promptTitle: title = '', prompt: text = '' } = validationAt(sheet, cell) ?? {}
  return showInputMessage && (title || text) ? { title, text } : undefined
}
