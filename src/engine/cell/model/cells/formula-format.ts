// Number formats that cells get when a formula is entered.

import { CellNumberFormat } from '../../format/cell-format'
import { builtInFormatCode } from '../../format/numbers/format-codes'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { formatProperties } from '../../format/style-manager'
import { isFormulaReference } from '../../formula/text/parse-result'
import { type Operand, OperandType, type StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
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
 * Gives a cell without a number format that of the formula's result. If the result has none, the cell gets the date,
 * time, percent or currency format of the first cell that the formula adds or refers to.
 */
export function takeResultFormat(cell: Cell, formula: ParsedFormula, result: Operand | undefined): void {
  if (!NumberFormatCache.get(codeOf(cell.format)).isGeneral()) return
  const format = result?.type === OperandType.Number ? result.format : undefined
  if (format === noFormat) return
  const code = format === undefined ? formatOfFirstCell(formula) : builtInFormatCode(format)
  if (code !== undefined) setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code }))
}

export const isSumFunction = (entry: StackEntry): boolean =>
  typeof entry === 'object' && entry.type === OperandType.Function && entry.declaration.name === 'SUM'

function formatOfFirstCell({ stack, cell }: ParsedFormula): string | undefined {
  const isSum = stack.every(
    entry =>
      typeof entry === 'number' ||
      (entry.type === OperandType.Operator && (entry.name === '+' || entry.name === '-')) ||
      isSumFunction(entry) ||
      (entry.type !== OperandType.Operator && entry.type !== OperandType.Function),
  )
  const first = isSum ? stack.find(isFormulaReference) : undefined
  const area = first && ('resolveToArea' in first ? first.resolveToArea(cell) : first)
  if (!area || !('range' in area)) return undefined
  const code = area.sheet.visitCell(area.range.r1, area.range.c1, other => codeOf(other?.format))
  const { kind } = NumberFormatCache.get(code)
  // A sum of times can exceed 24 hours, which the format of a clock would not show.
  if (kind === NumberFormatKind.Time && stack.some(isSumFunction)) return code.includes(':ss') ? '[h]:mm:ss' : '[h]:mm'
  return takenKinds.has(kind) ? code : undefined
}
