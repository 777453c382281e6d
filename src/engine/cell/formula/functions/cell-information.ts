/** Results of the functions CELL and INFO. */
import { HorizontalAlign } from '../../format/cell-alignment'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { isLockedFormat } from '../../format/style-cache'
import { CalculationMode } from '../../model/calculation-settings'
import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { CellAccess } from '../../model/cells/cell-access'
import { codeOf } from '../../model/cells/typed-value'
import type { Workbook } from '../../model/workbook'
import { operandOfCell } from '../cell-reading'
import { errorValue } from '../error-value'
import type { FormulaPlace } from '../formula-function'
import { isArea, isCell } from '../function-arguments'
import { type Operand, OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { functionSeams } from './function-seams'
import type { PlainResult } from './scalar-function'

/** Codes that CELL returns for date and time formats, by the displayed parts in order: "dmy" is day, month, year. */
const dateCodes = new Map([
  ['dmy', 'D1'],
  ['dm', 'D2'],
  ['my', 'D3'],
  ['mdy', 'D4'],
  ['md', 'D5'],
  ['hmsa', 'D6'],
  ['hma', 'D7'],
  ['hms', 'D8'],
  ['hm', 'D9'],
])

/**
 * Removes quoted texts, parts in brackets, escaped characters, and underscores with the character
 * after them, so that letters and parentheses that are not part of the pattern aren't mistaken for
 * it. For example, 0.00_) becomes 0.00. Colours are in brackets, so they must be looked up in the
 * original code.
 */
function withoutLiterals(code: string): string {
  return code.replace(/"[^"]*"|\[[^\]]*\]|\\.|_./g, '')
}

/**
 * Returns the code that CELL returns for a number format, such as "G", "F2", ",0", "C2-", "P0" or "D4". "-" is added if
 * negative numbers are coloured, and "()" if positive numbers are in parentheses.
 */
function formatCode(code: string): string {
  const format = NumberFormatCache.get(code)
  const [positive = '', negative = ''] = code.split(';')
  const shown = withoutLiterals(positive).toLowerCase()
  if (format.isDateTime()) {
    // Reduces the format to one letter per displayed part: h:mm AM/PM becomes h:mm a, then hmma,
    // then hma, which is D7. The AM/PM marker has to be replaced first, or its m would be taken
    // for a month or minute.
    const parts = shown
      .replace(/am\/pm|a\/p/, 'a')
      .replace(/[^dmyhsa]/g, '')
      .replace(/(.)\1+/g, '$1')
    // A date followed by a time is found by its first three parts: d/m/yy h:mm gives dmyhm, which
    // is cut to dmy and returns D1. Other orders, such as year first, end at D4.
    return dateCodes.get(parts) ?? dateCodes.get(parts.slice(0, 3)) ?? 'D4'
  }
  // Counts the placeholders directly after the decimal point. The format #,##0.00 has two and
  // contains a comma, so it returns ",2".
  const decimalCount = /\.([0#?]+)/.exec(shown)?.[1]?.length ?? 0
  const letters: Partial<Record<NumberFormatKind, string>> = {
    [NumberFormatKind.Percent]: 'P',
    [NumberFormatKind.Scientific]: 'S',
    [NumberFormatKind.Currency]: 'C',
    [NumberFormatKind.Accounting]: 'C',
  }
  // These formats return G without a number of decimals, but can still get the marks.
  const isPlain = format.isGeneral() || format.isText() || format.kind === NumberFormatKind.Fraction
  const letter = letters[format.kind] ?? (shown.includes(',') ? ',' : 'F')
  // The colour is looked up in the second section and the parentheses in the first. So
  // 0.00;[Red](0.00) returns F2-, without parentheses.
  const marks = (hasColor(negative) ? '-' : '') + (hasParentheses(code) ? '()' : '')
  return (isPlain ? 'G' : letter + decimalCount) + marks
}

/**
 * Expects the section with its brackets. Numbered colours such as [Color 12] count as well.
 */
function hasColor(section: string): boolean {
  return /\[(?:black|blue|cyan|green|magenta|red|white|yellow|color ?\d+)\]/i.test(section)
}

function hasParentheses(code: string): boolean {
  return withoutLiterals(code.split(';')[0]!).includes('(')
}

/**
 * Alignments that are not listed here give an empty prefix.
 */
const prefixes: Readonly<Partial<Record<HorizontalAlign, string>>> = {
  [HorizontalAlign.left]: "'",
  [HorizontalAlign.right]: '"',
  [HorizontalAlign.center]: '^',
  [HorizontalAlign.storedCenter]: '^',
}

function prefixOf(cell: CellAccess | undefined): string {
  // Only cells with text have a prefix. Without a stored alignment, a text counts as aligned to
  // the left.
  if (!cell || operandOfCell(cell).type !== OperandType.String) return ''
  return prefixes[cell.format?.align?.horizontal ?? HorizontalAlign.left] ?? ''
}

/** Returns a property of the first cell of the reference, or of the formula's own cell if `argument` is undefined. */
export function cellInformation(kind: ValueOperand, argument: Operand | undefined, place: FormulaPlace): PlainResult {
  if (kind.type === OperandType.Error) return kind
  if (argument?.type === OperandType.Error) return argument
  // Anything else than a reference, such as a plain number, has no cell to describe.
  if (argument !== undefined && !isArea(argument) && !isCell(argument)) return errorValue('value')
  const { range, sheet } = argument ?? { range: place.cell, sheet: place.sheet }
  const { r1: row, c1: column } = range
  // All reads go through the top left cell of the reference. The callback can receive undefined,
  // so each one has to cope with a missing cell.
  const read = <Result>(pick: (cell: CellAccess | undefined) => Result): Result => sheet.visitCell(row, column, pick)
  // A function rather than a value, so the format is only read for the kinds that need it.
  const code = () => read(cell => codeOf(cell?.format))
  switch (String(kind.value).toLowerCase()) {
    case 'address': {
      // Both corners of the rectangle are the same cell, and all four edges are marked as
      // absolute.
      const fixed = AbsoluteEdge.C1 + AbsoluteEdge.R1 + AbsoluteEdge.C2 + AbsoluteEdge.R2
      return new CellRectangle(column, row, column, row, fixed).toA1()
    }
    case 'col':
      // Indexes start at 0, but the results for columns and rows start at 1.
      return column + 1
    case 'row':
      return row + 1
    case 'color':
      // A format without a second section has no colour for negative numbers and returns 0.
      return Number(hasColor(code().split(';')[1] ?? ''))
    case 'contents':
      return read(operandOfCell)
    case 'filename':
      return `[${functionSeams.getDocumentTitle(sheet.workbook)}]${sheet.name}`
    case 'format':
      return formatCode(code())
    case 'parentheses':
      return Number(hasParentheses(code()))
    case 'prefix':
      return read(prefixOf)
    case 'protect':
      return Number(read(cell => isLockedFormat(cell?.format)))
    case 'type':
      return read(cell => {
        const { type } = operandOfCell(cell)
        // Numbers, booleans and errors all fall under v.
        return type === OperandType.Empty ? 'b' : type === OperandType.String ? 'l' : 'v'
      })
    case 'width':
      return Math.round(functionSeams.getColumnWidth(sheet, column))
    default:
      return errorValue('value')
  }
}

/** Kinds of information that INFO refuses to return, because they would reveal details of the user's device. */
const privateKinds = new Set(['directory', 'memavail', 'memused', 'origin', 'osversion', 'release', 'system', 'totmem'])

/**
 * Answers two kinds from the workbook itself. The other names fall into two groups: known but
 * withheld ones return a different error than unknown ones. Upper and lower case make no
 * difference.
 */
export function workbookInformation(kind: ValueOperand, { calculationSettings, sheets }: Workbook): PlainResult {
  if (kind.type === OperandType.Error) return kind
  const name = String(kind.value).toLowerCase()
  if (name === 'numfile') return sheets.length
  // Every mode other than manual is reported as automatic.
  if (name === 'recalc') return calculationSettings.calcMode === CalculationMode.manual ? 'Manual' : 'Automatic'
  return errorValue(privateKinds.has(name) ? 'na' : 'value')
}
