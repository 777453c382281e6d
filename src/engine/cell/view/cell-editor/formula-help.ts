/** Finds the references in the edited formula, and suggests how to complete it. */
import { parseFormulaText } from '../../formula/text/formula-parser'
import { formulaNotation, localWords } from '../../formula/text/formula-language'
import { FunctionGroups } from '../../formula/function-registry'
import type { ParseResult } from '../../formula/text/parse-result'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { formulaRangeColors } from '../sheet/view-settings'
import { RgbColor } from '../../format/cell-colors'
import type { CellTextEditor } from './cell-text-editor'
import type { EditorOptions } from './editor-options'
import { extractFragments, replaceRuns, type StyledRun, styledRun } from './editor-runs'
import { withOrdinarySigns } from './ordinary-signs'

/** Reference to cells in the edited formula. `start` and `end` are positions in the whole text, including its "=". */
interface EditedReference {
  readonly start: number
  readonly end: number
  readonly sheet: Worksheet
  readonly range: CellRectangle
  /** Index of the colour that marks the cells. Equal ranges have the same colour. */
  readonly colorIndex: number
}

export interface EditedFormula {
  readonly text: string
  readonly caret: number
  readonly result: ParseResult
  readonly references: readonly EditedReference[]
}

/** Matches text that begins with an operand. */
const atOperand = /^\s*[\p{L}\p{N}"'$({[]/u

/** Parses the text of a formula that is edited in `cell`. With a cursor, most errors are ignored. */
export function parseEdited(
  text: string,
  { sheet, row, column }: NonNullable<EditorOptions['cell']>,
  mode: { readonly cursor?: number } = {},
): ParseResult {
  const site = { sheet, cell: new CellRectangle(column, row) }
  return parseFormulaText(withOrdinarySigns(text).slice(1), site, { form: 'screen', ...mode }).result
}

/** Parses the formula as far as possible. Returns undefined if the text isn't a formula. */
export function readFormula(editor: CellTextEditor): EditedFormula | undefined {
  const { text, caret, options, picked } = editor
  if (!editor.isFormula || !options?.cell) return undefined
  const { row, column } = options.cell
  const cell = new CellRectangle(column, row)
  // A picked reference would be read as one word with an operand directly after it.
  const gap = picked && atOperand.test(text.slice(picked.end)) ? picked.end : text.length
  const separated = gap < text.length ? `${text.slice(0, gap)} ${text.slice(gap)}` : text
  const placeOf = (position: number): number => (position < gap ? position + 1 : position)
  const result = parseEdited(separated, options.cell, { cursor: Math.max(0, caret - 1) })
  const references: EditedReference[] = []
  const colors = new Map<string, number>()
  for (const { operand, start, end } of result.references) {
    const area = 'range' in operand ? operand : operand.resolveToArea(cell)
    if (!('range' in area)) continue
    const range = area.range.normalise()
    const key = `${area.sheet.id} ${[range.c1, range.r1, range.c2, range.r2].join(' ')}`
    const colorIndex = colors.get(key) ?? colors.size
    colors.set(key, colorIndex)
    references.push({ start: placeOf(start), end: placeOf(end), sheet: area.sheet, range, colorIndex })
  }
  return { text, caret, result, references }
}

/** Returns the text with its references in the colours that mark their cells on the grid. */
export function coloredFragments({ runs, formula }: CellTextEditor): readonly StyledRun[] {
  let colored = runs
  for (const { start, end, colorIndex } of formula?.references ?? []) {
    const color = new RgbColor({ rgb: formulaRangeColors[colorIndex % formulaRangeColors.length]! }).share()
    const pieces = extractFragments(colored, start, end - start).map(({ text, font }) => {
      return styledRun(text, Object.assign(font.copy(), { color }).share())
    })
    colored = replaceRuns(colored, start, end - start, pieces)
  }
  return colored
}

// Function at the caret

interface FunctionHint {
  /** Name of the function in the user's language. */
  readonly name: string
  /** Index of the argument at the caret, from 0. */
  readonly argument: number
}

/** Returns the innermost function whose parentheses contain the caret. */
export function functionAtCaret(formula: EditedFormula | undefined): FunctionHint | undefined {
  const { activeCall, activeArgument = 0 } = formula?.result ?? {}
  return activeCall && { name: localWords().functionName(activeCall.declaration.name), argument: activeArgument }
}

const namePattern = /[\p{L}_][\p{L}\p{N}_.]*$/u
const mostNames = 50

export interface NameCompletion {
  /** Typed part of the name. */
  readonly prefix: string
  /** Names that begin with the prefix: first functions, then defined names. */
  readonly names: readonly string[]
}

/**
 * Returns names that complete the word before the caret, or undefined if there are none. A reference that was picked on
 * the grid, such as B:B, is already complete.
 */
export function completeName({ text, caret, options, isFormula, picked }: CellTextEditor): NameCompletion | undefined {
  if (picked) return undefined
  const before = text.slice(0, caret)
  const prefix = isFormula && isOutsideOfQuotes(before) ? (namePattern.exec(before)?.[0] ?? '') : ''
  if (prefix === '' || !options?.cell || /^[\p{L}\p{N}_.!]/u.test(text.slice(caret))) return undefined
  const upperPrefix = prefix.toUpperCase()
  const words = localWords()
  const functions = [...FunctionGroups.values()].flat().map(({ name }) => words.functionName(name))
  const defined = options.cell.sheet.workbook.dependencyGraph.names
    .list({ kind: 'sheetAndWorkbook' })
    .map(({ name }) => name)
  const names = [...functions.sort(), ...defined].filter(name => name.toUpperCase().startsWith(upperPrefix))
  // A prefix without names is a reference, or is already complete.
  return names.length > 0 ? { prefix, names: names.slice(0, mostNames) } : undefined
}

function isOutsideOfQuotes(text: string): boolean {
  return (text.match(/"/g)?.length ?? 0) % 2 === 0
}

// Picking references on the grid

/** Matches text after which an operand can follow. */
const beforeOperand = /[=+\-*/^&<>(,;:{]\s*$/

/**
 * Returns the span that a picked reference replaces. Undefined if no reference can be inserted at the caret. In front of
 * another operand, one can only be inserted if the formula isn't complete yet, as when "IF(" was typed before "SUM(A1:A3)".
 */
export function pickingPlace(editor: CellTextEditor): { readonly start: number; readonly end: number } | undefined {
  const { text, picked, isFormula, options } = editor
  if (!isFormula || !options?.cell) return undefined
  const { start, end } = editor.selected
  if (picked && picked.end === end && (start === end || start === picked.start)) return picked
  const before = withOrdinarySigns(text.slice(0, start))
  const isOperandPlace = beforeOperand.test(before) && isOutsideOfQuotes(before)
  const canInsert = isOperandPlace && (!atOperand.test(text.slice(end)) || !parseEdited(text, options.cell).isFormula)
  return canInsert ? { start, end } : undefined
}

/**
 * Returns the reference as it is written in the edited cell. A reference to another sheet includes the name of that
 * sheet.
 */
export function referenceText({ options }: CellTextEditor, sheet: Worksheet, ranges: readonly CellRectangle[]): string {
  const cell = options?.cell
  const base = cell && new CellRectangle(cell.column, cell.row)
  const separator = formulaNotation('screen').separators.argument
  return ranges
    .map(range => {
      const merge = sheet.getMergedArea(range.r1, range.c1)
      const shown = merge?.isEqual(range) ? new CellRectangle(range.c1, range.r1) : range
      return sheet === cell?.sheet
        ? ReferenceParser.rangeText(shown, base)
        : ReferenceParser.sheetRangeText(sheet.name, shown, base)
    })
    .join(separator)
}
