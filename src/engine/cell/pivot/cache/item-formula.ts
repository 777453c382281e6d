/** Formulas of calculated items and fields in pivot tables, such as `(North + 'New York') / Region[East]`. */
import type { ErrorId } from '../../../common/base/constants/error-ids'
import { evaluateStack } from '../../formula/evaluate-formula'
import { type Operand, OperandType } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'

/** An item or a field that a formula uses. */
export interface ItemName {
  /** Name in front of the brackets, as in `Region[East]`. Undefined if `name` is written alone. */
  readonly field: string | undefined
  readonly name: string
}

interface FoundName extends ItemName {
  readonly start: number
  readonly end: number
}

const quoted = String.raw`'(?:[^']|'')+'`
const word = String.raw`[\p{L}_][\p{L}\p{M}\p{N}_.]*`
/** Matches names. Texts, errors and numbers are skipped, and so are words before a parenthesis, which are functions. */
const tokens = new RegExp(
  String.raw`"(?:[^"]|"")*"|#[\p{L}\p{N}/]+[!?]?|\d[\d.]*(?:E[+-]?\d+)?|(${quoted}|${word})(?:\[(${quoted}|[^\]]*)\])?(?![\p{L}\p{M}\p{N}_.]|\s*\()`,
  'giu',
)
const constants = new Set(['TRUE', 'FALSE'])
const plainName = new RegExp(`^${word}$`, 'u')

const unquoted = (text: string): string =>
  /^'.+'$/s.test(text) ? text.slice(1, -1).replaceAll("''", "'") : text.trim()

/** Returns a name as written in formulas: in quotes, unless it is a plain word. */
export function quotedName(name: string): string {
  const isPlain = plainName.test(name) && !constants.has(name.toUpperCase())
  return isPlain ? name : `'${name.replaceAll("'", "''")}'`
}

function findNames(text: string): readonly FoundName[] {
  return [...text.matchAll(tokens)].flatMap(({ 0: all, 1: first, 2: inner, index }) => {
    if (first === undefined || constants.has(all.toUpperCase())) return []
    const range = { start: index, end: index + all.length }
    return inner === undefined
      ? { ...range, field: undefined, name: unquoted(first) }
      : { ...range, field: unquoted(first), name: unquoted(inner) }
  })
}

/**
 * Returns the placeholder for the name at this position in `names`. It replaces the name while the formula is parsed
 * and calculated.
 */
const standIn = (index: number): string => `_name.${index}_`
const firstCell = new CellRectangle(0, 0)

export class ItemFormula {
  readonly text: string
  readonly names: readonly FoundName[]
  /** Error to show if the text isn't a valid formula. */
  readonly error: ErrorId | undefined
  private readonly formula: ParsedFormula

  /** Parses a formula that is written without "=". `sheet` is the sheet of the pivot table. */
  constructor(text: string, sheet: Worksheet) {
    this.text = text
    this.names = findNames(text)
    const replaced = this.replaceNames(standIn)
    this.formula = new ParsedFormula(replaced, undefined, sheet)
    const { isFormula, error } = this.formula.parse()
    this.error = isFormula ? undefined : error
  }

  get isFormula(): boolean {
    return this.formula.isParsed
  }

  /** Calculates the formula. `valueOf` returns the value of a name, and also gets its position in `names`. */
  calculate(valueOf: (name: ItemName, index: number) => Operand): Operand {
    const indexes = new Map(this.names.map((_, index) => [standIn(index).toUpperCase(), index]))
    const stack = this.formula.stack.map(entry => {
      if (typeof entry !== 'object' || entry.type !== OperandType.Name) return entry
      const index = indexes.get(entry.value.toUpperCase())
      return index === undefined ? entry : valueOf(this.names[index]!, index)
    })
    return evaluateStack(stack, { cell: firstCell, sheet: this.formula.sheet, isArrayFormula: false })
  }

  /** Returns the formula text with renamed names. A name for which `rename` returns undefined stays as it is. */
  withNames(rename: (name: ItemName) => string | undefined): string {
    return this.replaceNames((index, written) => {
      const found = this.names[index]!
      const name = rename(found)
      if (name === undefined) return written
      return found.field === undefined ? quotedName(name) : `${quotedName(found.field)}[${quotedName(name)}]`
    })
  }

  private replaceNames(replace: (index: number, written: string) => string): string {
    let end = 0
    const parts = this.names.map((found, index) => {
      const between = this.text.slice(end, found.start)
      end = found.end
      return between + replace(index, this.text.slice(found.start, found.end))
    })
    return parts.join('') + this.text.slice(end)
  }
}
