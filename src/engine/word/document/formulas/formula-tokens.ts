/** Splits formulas of fields, and the numbers that people type into table cells, into tokens. */

/** Direction in which a formula takes the cells, seen from its own cell. */
export type CellDirection = 'LEFT' | 'RIGHT' | 'ABOVE' | 'BELOW'

/** Block of cells in a table. Rows and cells are counted from 0. In whole rows or columns the end is Infinity. */
export interface CellRange {
  readonly firstRow: number
  readonly lastRow: number
  readonly firstColumn: number
  readonly lastColumn: number
}

export type FormulaToken =
  | { readonly kind: '(' | ')' | 'separator' }
  | { readonly kind: 'number'; readonly value: number }
  | { readonly kind: 'cells'; readonly range: CellRange }
  | { readonly kind: 'direction'; readonly direction: CellDirection }
  | { readonly kind: 'function'; readonly name: string }
  | { readonly kind: 'operator'; readonly sign: string }
  /** Name of a bookmark. */
  | { readonly kind: 'name'; readonly name: string }

export interface Separators {
  readonly listSeparator: string
  readonly decimalSeparator: string
}

const wordEnd = String.raw`(?![\p{L}\p{N}_])`
const cell = String.raw`(?:[A-Za-z]{1,2}[1-9]\d{0,4}|[A-Za-z]{1,2}|[1-9]\d{0,4})`
const cellsPattern = new RegExp(
  String.raw`(${cell})\s*:\s*(${cell})${wordEnd}|([A-Za-z]{1,2}[1-9]\d{0,4})${wordEnd}`,
  'uy',
)
const directionPattern = new RegExp(`(?:LEFT|ABOVE|BELOW|RIGHT)${wordEnd}`, 'uy')
const functionPattern = new RegExp(String.raw`(?:(?:TRUE|FALSE)${wordEnd}|[a-z]+(?=\s*\())`, 'iuy')
const operatorPattern = /<>|<=|>=|[-+*/^%=<>]/y
const namePattern = /[\p{L}_][\p{L}\p{N}_]*/uy
const blanks = /[ \u00a0]*/y
/** The sign that typography uses for negative numbers instead of a hyphen. */
const minusSign = '\u2212'
/** Matches spaces and currency symbols, which are allowed between the numbers and operators of a cell. */
const passedPattern = /[ \u00a0]+|\p{Sc}/uy

function escaped(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`)
}

/** Matches a pattern with the flag "y" at exactly this position. */
function matchAt(pattern: RegExp, text: string, position: number): RegExpExecArray | null {
  pattern.lastIndex = position
  return pattern.exec(text)
}

/** Returns the tokens of a formula, or undefined if the text contains something that no formula can contain. */
export function readFormulaTokens(
  text: string,
  { listSeparator, decimalSeparator }: Separators,
): readonly FormulaToken[] | undefined {
  const point = escaped(decimalSeparator)
  const numberPattern = new RegExp(String.raw`(?:\d+(?:${point}\d*)?|${point}\d+)(?!\s*:|[\p{L}\d_])`, 'uy')
  const tokens: FormulaToken[] = []
  for (let position = 0; ;) {
    position += matchAt(blanks, text, position)?.[0].length ?? 0
    const sign = text[position]
    if (sign === undefined) return tokens
    if (sign === '(' || sign === ')' || sign === listSeparator) {
      tokens.push({ kind: sign === '(' || sign === ')' ? sign : 'separator' })
      position++
      continue
    }
    const match = (pattern: RegExp) => matchAt(pattern, text, position)
    let found: RegExpExecArray | null
    if ((found = match(numberPattern))) {
      tokens.push({ kind: 'number', value: Number(found[0].replace(decimalSeparator, '.')) })
    } else if ((found = match(cellsPattern))) {
      const [, first, last, single = ''] = found
      tokens.push({ kind: 'cells', range: rangeBetween(first ?? single, last ?? single) })
    } else if ((found = match(directionPattern))) {
      tokens.push({ kind: 'direction', direction: found[0] as CellDirection })
    } else if ((found = match(functionPattern))) {
      tokens.push({ kind: 'function', name: found[0].toUpperCase() })
    } else if ((found = match(operatorPattern))) {
      tokens.push({ kind: 'operator', sign: found[0] })
    } else if ((found = match(namePattern))) {
      tokens.push({ kind: 'name', name: found[0] })
    } else {
      return undefined
    }
    position += found[0].length
  }
}

/** Returns the block between two corners, which can be given in any order. */
function rangeBetween(first: string, last: string): CellRange {
  const [a, b] = [cornerOf(first), cornerOf(last)]
  return {
    firstRow: Math.min(a.row ?? 0, b.row ?? 0),
    lastRow: Math.max(a.row ?? Infinity, b.row ?? Infinity),
    firstColumn: Math.min(a.column ?? 0, b.column ?? 0),
    lastColumn: Math.max(a.column ?? Infinity, b.column ?? Infinity),
  }
}

/** Returns the row and column that a name gives: "B" has only a column, "2" only a row. */
function cornerOf(name: string): { readonly row: number | undefined; readonly column: number | undefined } {
  const [, letters = '', digits = ''] = /^([A-Za-z]*)(\d*)$/.exec(name) ?? []
  let column = 0
  for (const letter of letters.toUpperCase()) column = column * 26 + letter.charCodeAt(0) - 64
  return { row: digits === '' ? undefined : Number(digits) - 1, column: letters === '' ? undefined : column - 1 }
}

/** Returns the name of the first cell in a range: "B3" for the second cell of the third row. */
export function nameOfCell({ firstRow, firstColumn }: CellRange): string {
  let letters = ''
  for (let rest = firstColumn + 1; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters
  }
  return letters + (firstRow + 1)
}

/**
 * Returns the numbers and operators in the text of a cell. A word, a line end or any other character begins a new part.
 * Numbers can have groups of three digits, and currency symbols are skipped.
 */
export function readCellTokens(text: string, decimalSeparator: string): readonly (readonly FormulaToken[])[] {
  const point = escaped(decimalSeparator)
  const group = decimalSeparator === ',' ? '.' : ','
  const groups = String.raw`\d{1,3}(?:([${group}' \u2019\u00a0\u202f])\d{3}(?:\1\d{3})*)(?!\d)`
  const numberPattern = new RegExp(String.raw`(?:${groups}|\d+)(?:${point}\d*)?|${point}\d+`, 'uy')
  const parts: FormulaToken[][] = [[]]
  for (let position = 0; position < text.length;) {
    const tokens = parts.at(-1)!
    const sign = text[position]
    const match = (pattern: RegExp) => matchAt(pattern, text, position)
    let found: RegExpExecArray | null
    if ((found = match(numberPattern))) {
      const [whole = '', fraction = ''] = found[0].split(decimalSeparator)
      tokens.push({ kind: 'number', value: Number(`${whole.replace(/\D/g, '')}.${fraction}`) })
    } else if ((found = match(operatorPattern))) {
      tokens.push({ kind: 'operator', sign: found[0] })
    } else if (sign === minusSign) {
      tokens.push({ kind: 'operator', sign: '-' })
    } else if (sign === '(' || sign === ')') {
      tokens.push({ kind: sign })
    } else if (!(found = match(passedPattern))) {
      found = match(namePattern)
      parts.push([])
    }
    position += found?.[0].length ?? 1
  }
  return parts.filter(tokens => tokens.length > 0)
}
