/**
 * Finds the cells that a reference text names, such as a print area, the source of a chart, or a list of references.
 */
import { CellRectangle } from '../../model/cell-rectangle'
import type { Range } from '../../model/range/range'
import type { Worksheet } from '../../model/worksheet'
import { evaluateStack } from '../evaluate-formula'
import { sheetsBetween } from '../formula-sheets'
import { NameOperand } from '../named-references'
import { type Operand, OperandType, type StackEntry } from '../operand-types'
import { parseFormulaText } from './formula-parser'
import { type FormulaReference, isFormulaReference } from './parse-result'
import { splitReferences } from './reference-parser'

export interface ReferenceTextOptions {
  /** Whether defined names are resolved to their cells. If not, names are skipped. */
  readonly resolvesNames?: boolean
  /** Whether the text may be a formula that returns cells, such as OFFSET. Its result is used unless it is an error. */
  readonly isFormula?: boolean
}

/** Returns the cells of all references in the text, in text order. Relative names are resolved from the active cell. */
export function getRangesOfReference(
  text: string,
  sheet: Worksheet,
  { resolvesNames = true, isFormula = false }: ReferenceTextOptions = {},
): Range[] {
  const whole = isFormula ? evaluateText(text, sheet) : undefined
  if (whole && whole.type !== OperandType.Error) return rangesOf(whole)
  return splitList(text).flatMap(part =>
    referencesIn(part.trim().replace(/^\[0\]!/, ''), sheet).flatMap(reference => {
      const isName = reference.type === OperandType.Name || reference.type === OperandType.Name3D
      return isName && !resolvesNames ? [] : rangesOfReference(reference, sheet)
    }),
  )
}

/** Splits a list such as "A1,B2" or "(A1,B2)" at its separators. */
function splitList(text: string): readonly string[] {
  const parts = splitReferences(text.trim())
  const [only = ''] = parts
  return parts.length === 1 && /^\(.*\)$/s.test(only) ? splitReferences(only.slice(1, -1)) : parts
}

/** Returns the cells on the given sheet to which the defined names in a formula refer. */
export function getNameRangesInFormula(text: string, sheet: Worksheet): Range[] {
  return referencesIn(text, sheet)
    .filter(({ type }) => type === OperandType.Name || type === OperandType.Name3D)
    .flatMap(name => rangesOfReference(name, sheet))
    .filter(range => range.sheet === sheet)
}

function referencesIn(text: string, sheet: Worksheet): readonly FormulaReference[] {
  return (parseText(text, sheet) ?? []).filter(isFormulaReference)
}

function evaluateText(text: string, sheet: Worksheet): Operand | undefined {
  const stack = parseText(text, sheet)
  return stack && evaluateStack(stack, { cell: activeCell(sheet), sheet, isArrayFormula: false })
}

function parseText(text: string, sheet: Worksheet): readonly StackEntry[] | undefined {
  return parseFormulaText(text, { sheet, cell: activeCell(sheet) }, { isFromFile: true }).stack
}

function rangesOfReference(reference: FormulaReference, sheet: Worksheet): Range[] {
  if (!('resolveToArea' in reference)) return rangesOf(reference)
  const cell = activeCell(sheet)
  if (reference instanceof NameOperand) {
    const { names } = sheet.workbook.dependencyGraph
    const list = names.resolveList(reference.value, reference.sheet, cell)
    if (list) return list.flatMap(rangesOf)
  }
  return rangesOf(reference.resolveToArea(cell))
}

/** Returns one range for each sheet of a reference, or an empty array if the operand isn't a reference. */
function rangesOf(operand: Operand): Range[] {
  if (!('range' in operand)) return []
  const { range, sheet, lastSheet } = operand
  return sheetsBetween(sheet, lastSheet).map(each => each.getRangeByIndexes(range.r1, range.c1, range.r2, range.c2))
}

function activeCell({ selection }: Worksheet): CellRectangle {
  return new CellRectangle(selection.activeCell.column, selection.activeCell.row)
}
