/** The cells that a text names, such as a print area, the source of a chart, or a list of references. */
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
  /** Names, too, count as references to their cells. */
  readonly resolvesNames?: boolean
  /** The text may be a whole formula that gives the cells, such as OFFSET; its result is tried first. */
  readonly isFormula?: boolean
}

/** The cells that the references of the text name, in its order. Relative names count from the active cell. */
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

/** The parts of "A1,B2", which may stand in parentheses. */
function splitList(text: string): readonly string[] {
  const parts = splitReferences(text.trim())
  const [only = ''] = parts
  return parts.length === 1 && /^\(.*\)$/s.test(only) ? splitReferences(only.slice(1, -1)) : parts
}

/** The cells on the sheet that the defined names in a formula stand for. */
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

/** One on each sheet of the reference; none of what is no reference. */
function rangesOf(operand: Operand): Range[] {
  if (!('range' in operand)) return []
  const { range, sheet, lastSheet } = operand
  return sheetsBetween(sheet, lastSheet).map(each => each.getRangeByIndexes(range.r1, range.c1, range.r2, range.c2))
}

function activeCell({ selection }: Worksheet): CellRectangle {
  return new CellRectangle(selection.activeCell.column, selection.activeCell.row)
}
