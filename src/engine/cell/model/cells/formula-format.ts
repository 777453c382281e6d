// Number formats that cells get when a formula is entered.

import { CellNumberFormat } from '../../format/cell-format'
import { builtInFormatCode } from '../../format/numbers/format-codes'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { formatProperties } from '../../format/style-manager'
import { type FormulaReference, isFormulaReference } from '../../formula/text/parse-result'
import { type FunctionOperand, type Operand, OperandType, type StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { type OperandEntry, reduceStack } from '../../formula/reduce-stack'
import type { CellRectangle } from '../cell-rectangle'
import type { Cell } from './cell'
import { setFormatPart } from './cell-changes'
import { codeOf } from './typed-value'

/** Format id of a result that must not change the format of the cell. */
const noFormat = -1

const takenKinds: ReadonlySet<NumberFormatKind> = new Set([
  NumberFormatKind.Date,
  NumberFormatKind.Time,
  NumberFormatKind.Percent,
  NumberFormatKind.Currency,
])

/**
 * If the cell has no number format, sets that of the formula's result. If the result has none either, sets the date,
 * time, percent or currency format of the first value that the formula adds or refers to.
 */
export function applyResultFormat(cell: Cell, formula: ParsedFormula, result: Operand | undefined): void {
  if (!NumberFormatCache.get(codeOf(cell.format)).isGeneral()) return
  const format = result?.type === OperandType.Number ? result.format : undefined
  if (format === noFormat) return
  const code = format === undefined ? formatOfResult(formula) : builtInFormatCode(format)
  if (code !== undefined) setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code }))
}

/** Returns the English name of a function in a formula, or undefined for other entries. */
export const functionNameOf = (entry: StackEntry): string | undefined =>
  typeof entry === 'object' && entry.type === OperandType.Function ? entry.declaration.name : undefined

export const isSumFunction = (entry: StackEntry): boolean => functionNameOf(entry) === 'SUM'

/** Functions whose result has the same unit as their values, with the index of the argument where the values begin. */
const keepingFunctions: ReadonlyMap<string, number> = new Map([
  ['SUM', 0],
  ['SUMIF', 2],
  ['SUMIFS', 0],
  ['AVERAGE', 0],
  ['AVERAGEIF', 2],
  ['AVERAGEIFS', 0],
  ['MIN', 0],
  ['MINIFS', 0],
  ['MAX', 0],
  ['MAXIFS', 0],
  ['MEDIAN', 0],
  ['SMALL', 0],
  ['LARGE', 0],
  ['MOD', 0],
  ['ABS', 0],
  ['ROUND', 0],
  ['IFERROR', 0],
  ['IF', 1],
])

/** Functions that add up times, besides SUBTOTAL. */
const sumFunctions: ReadonlySet<string | undefined> = new Set(['SUM', 'SUMIF', 'SUMIFS'])

const comparisons: ReadonlySet<string> = new Set(['=', '<>', '<', '<=', '>', '>='])

/** First arguments with which SUBTOTAL works like one of the `keepingFunctions`. */
const keepingSubtotals: ReadonlySet<number | undefined> = new Set([1, 4, 5, 9, 101, 104, 105, 109])

export const isSubtotal = (entry: StackEntry): boolean => functionNameOf(entry) === 'SUBTOTAL'

const kindOf = (code: string | undefined): NumberFormatKind | undefined =>
  code === undefined ? undefined : NumberFormatCache.get(code).kind

function hasUnit(code: string | undefined): boolean {
  const kind = kindOf(code)
  return kind !== undefined && takenKinds.has(kind)
}

function formatOfResult({ stack, cell }: ParsedFormula): string | undefined {
  const code = combinedFormat(stack, cell)
  // A sum of times can exceed 24 hours, which the format of a clock would not show.
  const isSum = stack.some(entry => sumFunctions.has(functionNameOf(entry)) || isSubtotal(entry))
  if (kindOf(code) === NumberFormatKind.Time && isSum) return `[h]:mm${code?.match(/:ss(\.0+)?/)?.[0] ?? ''}`
  return hasUnit(code) ? code : undefined
}

/** Value in a formula, as far as it matters for the number format of the result. */
interface FormattedValue {
  readonly code?: string | undefined
  readonly number?: number
}

/** Result of a calculation that changes the unit, such as a price times a number, or the year of a date. */
const otherUnit: FormattedValue = {}

/** Operators whose result has the same unit as their values. "un_plus" is a plus in front of a value. */
const keepingOperators: ReadonlySet<string> = new Set(['+', '-', 'un_plus'])

/**
 * Returns the format of the first value with a format: a cell, or the result of a function such as TODAY. Returns
 * undefined if there is none, if the formula does more with such values than comparing, adding, subtracting and
 * summarising them, or if the result is the number of days between two dates.
 */
function combinedFormat(stack: readonly StackEntry[], cell: CellRectangle): string | undefined {
  const valueOf = (entry: OperandEntry): FormattedValue => {
    if (isFormulaReference(entry)) return { code: formatOfFirstCell(entry, cell) }
    return entry.type === OperandType.Number ? { number: entry.value } : {}
  }
  const result = reduceStack(stack, valueOf, (entry, values) =>
    entry.type === OperandType.Function ? resultOfFunction(entry, values) : resultOfOperator(entry.name, values),
  )
  return result?.code
}

function resultOfFunction(entry: FunctionOperand, values: readonly FormattedValue[]): FormattedValue {
  const { name, resultFormat } = entry.declaration
  if (resultFormat !== undefined) return { code: builtInFormatCode(resultFormat) }
  const isKeeping = isSubtotal(entry) ? keepingSubtotals.has(values[0]?.number) : keepingFunctions.has(name)
  if (!isKeeping) return withOtherUnit(values)
  const start = keepingFunctions.get(name) ?? 0
  // Without a third argument, SUMIF adds up the cells that it compares.
  const result = withSameUnit(start < values.length ? values.slice(start) : values)
  // The remainder of a date is a weekday or a time.
  return name === 'MOD' && kindOf(result.code) === NumberFormatKind.Date ? otherUnit : result
}

function resultOfOperator(name: string, values: readonly FormattedValue[]): FormattedValue {
  if (comparisons.has(name)) return {}
  if (!keepingOperators.has(name)) return withOtherUnit(values)
  const isDays = name === '-' && kindOf(values[1]?.code) === NumberFormatKind.Date
  return isDays && !values.includes(otherUnit) ? {} : withSameUnit(values)
}

function withSameUnit(values: readonly FormattedValue[]): FormattedValue {
  return values.includes(otherUnit) ? otherUnit : { code: values.find(({ code }) => code !== undefined)?.code }
}

/** Returns the result of a calculation such as a product. That of plain numbers is a plain number too. */
function withOtherUnit(values: readonly FormattedValue[]): FormattedValue {
  return values.some(({ code }) => hasUnit(code)) ? otherUnit : withSameUnit(values)
}

function formatOfFirstCell(reference: FormulaReference, cell: CellRectangle): string | undefined {
  const area = 'resolveToArea' in reference ? reference.resolveToArea(cell) : reference
  if (!area || !('range' in area)) return undefined
  return area.sheet.visitCell(area.range.r1, area.range.c1, other => codeOf(other?.format))
}
