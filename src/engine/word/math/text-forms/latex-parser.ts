import { FractionKind, LimitKind, MathSide, SubSupKind } from '../objects/object-props'
import { LimitLocation } from '../math-kinds'
import { MathStyle } from '../text/math-letter-styles'
import { getStyledLetter, type LetterStyle } from '../text/styled-letters'
import { boxOf, phantomFlags, phantomOf } from './box-forms'
import { barCommands, fontCommands, matrixBrackets, signOfCommand } from './latex-commands'
import { tokenizeLatex, type LatexToken } from './latex-tokens'
import type { CLinearTextPiece } from './linear-text'
import {
  accent,
  bar,
  delimiter,
  equationArray,
  fraction,
  functionOf,
  groupCharacter,
  isText,
  matrix,
  naryOperator,
  radical,
  withLimit,
  withScripts,
  type MathRow,
  type MathSyntaxNode,
  type MathTextNode,
  type Scripts,
} from './syntax-nodes'
import { isFunctionName, takesLimits } from './tables/function-names'
import { isStackSign, sideOfGroupSign, tokenKindOf } from './token-kinds'

/** Reads LaTeX. What means nothing stays text. */
export function parseLatexMath(pieces: readonly CLinearTextPiece[]): MathRow {
  const tokens = tokenizeLatex(pieces)
  return new CLatexMathParser(tokens).readRow(tokens.length)
}

/** What lies deeper stays text. */
const maxDepth = 200

interface Element {
  readonly row: MathRow
  /** It stood in braces. */
  readonly isGroup?: boolean
  /** The name of a function or an operator, whose scripts can be limits. */
  readonly head?: string
}

const fractionKinds: ReadonlyMap<string, FractionKind> = new Map<string, FractionKind>([
  ['\\frac', FractionKind.Bar],
  ['\\dfrac', FractionKind.Bar],
  ['\\tfrac', FractionKind.Bar],
  ['\\sfrac', FractionKind.Skewed],
  ['\\binom', FractionKind.NoBar],
])

/** Each method reads from the current token on, and not beyond `end`. */
class CLatexMathParser {
  private readonly tokens: readonly LatexToken[]
  private at = 0
  private depth = 0
  private font: LetterStyle | null | undefined = undefined

  constructor(tokens: readonly LatexToken[]) {
    this.tokens = tokens
  }

  readRow(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    for (this.skipBlanks(end); this.at < end; this.skipBlanks(end)) {
      const text = this.textAt(end)
      if (text === '\\atop' || text === '\\over') {
        this.at++
        return [fraction(row, this.readRow(end), text === '\\over' ? FractionKind.Bar : FractionKind.NoBar)]
      }
      for (const node of this.readFactor(end)) row.push(node)
    }
    return row
  }

  private skipBlanks(end: number): void {
    while (this.at < end && !this.tokens[this.at]!.object && /^\s$/.test(this.tokens[this.at]!.text)) this.at++
  }

  /** Behind blanks; undefined at the end, and for objects. */
  private textAt(end: number): string | undefined {
    this.skipBlanks(end)
    const token = this.at < end ? this.tokens[this.at] : undefined
    return token?.object ? undefined : token?.text
  }

  private accepts(text: string, end: number): boolean {
    const isThere = this.textAt(end) === text
    if (isThere) this.at++
    return isThere
  }

  private take(): LatexToken {
    return this.tokens[this.at++]!
  }

  /** An element with what is attached to it. */
  private readFactor(end: number): MathRow {
    let element = this.readElement(end)
    for (;;) {
      const text = this.textAt(end)
      if (text === '_' || text === '^' || text === "'") element = { row: this.readScripted(element, end) }
      else if (text === '\\above' || text === '\\below') element = { row: [this.readLimit(element, end)] }
      else if (text !== undefined && tokenKindOf(text) === 'accent')
        element = { row: [accent(element.row, this.take().text)] }
      else break
    }
    return element.row
  }

  private readPlain(end: number): MathRow {
    const row: MathTextNode[] = []
    while (this.at < end) {
      const { text, style } = this.take()
      row.push({ text, style })
    }
    return row
  }

  /** What a command takes: a group, or a single element. */
  private readArgument(end: number): MathRow {
    if (this.textAt(end) === undefined && !this.tokens[this.at]?.object) return []
    return this.at < end ? this.readElement(end).row : []
  }

  /** What a function or an operator is applied to, with its scripts. Round brackets belong to it as a whole. */
  private readApplied(end: number): MathRow {
    const text = this.textAt(end)
    const isSign = text !== undefined && ['operator', 'close', 'cell'].includes(tokenKindOf(text))
    if (this.at >= end || isSign || text === '\\\\') return []
    if (text !== '(') return this.readFactor(end)
    const row: MathSyntaxNode[] = []
    let depth = 0
    do {
      if (this.textAt(end) === '(') depth++
      if (this.textAt(end) === ')') depth--
      row.push(...this.readFactor(end))
    } while (depth > 0 && this.at < end)
    return row
  }

  private readScripts(end: number): Scripts {
    let [lower, upper]: (MathRow | undefined)[] = []
    for (;;) {
      const text = this.textAt(end)
      if (text === "'") {
        const { style } = this.take()
        upper = [...(upper ?? []), { text: '′', style }]
      } else if (text === '_' && !lower) {
        this.at++
        lower = this.readArgument(end)
      } else if (text === '^' && (!upper || upper.every(node => isText(node) && node.text === '′'))) {
        this.at++
        upper = [...(upper ?? []), ...this.readArgument(end)]
      } else return { lower, upper }
    }
  }

  private readScripted({ row }: Element, end: number): MathRow {
    return [withScripts(row, this.readScripts(end))]
  }

  private readLimit({ row, isGroup }: Element, end: number): MathSyntaxNode {
    const isBelow = this.take().text === '\\below'
    const limit = this.readArgument(end)
    const [only] = row
    if (
      !isGroup &&
      row.length === 1 &&
      only &&
      isText(only) &&
      (isStackSign(only.text) || sideOfGroupSign(only.text))
    ) {
      return groupCharacter(limit, only.text, isBelow ? MathSide.Top : MathSide.Bottom)
    }
    return withLimit(row, limit, isBelow ? LimitKind.Lower : LimitKind.Upper)
  }

  private readElement(end: number): Element {
    this.skipBlanks(end)
    if (this.at >= end) return { row: [] }
    if (this.depth >= maxDepth) return { row: this.readPlain(end) }
    this.depth++
    const element = this.readToken(this.take(), end)
    this.depth--
    return element
  }

  private readToken(token: LatexToken, end: number): Element {
    const { text, object, partner } = token
    if (object) return { row: [{ object }] }
    if (text === '{' && partner >= this.at && partner < end) return this.readGroup(partner, end)
    if (text === '\\left' && partner >= this.at && partner < end) return { row: [this.readDelimiter(partner, end)] }
    if (text === '\\begin' && partner >= this.at && partner < end) return { row: [this.readEnvironment(partner, end)] }
    if (text.length > 1 && text.startsWith('\\')) return { row: this.readCommand(token, end) }
    return { row: [this.styled(text, token)] }
  }

  private styled(text: string, { style }: LatexToken): MathTextNode {
    const { font } = this
    const letter = typeof font === 'number' ? getStyledLetter(text.codePointAt(0) ?? 0, font) : undefined
    if (letter !== undefined) return { text: String.fromCodePoint(letter), style }
    return font === null ? { text, style, letters: MathStyle.Plain } : { text, style }
  }

  private readGroup(close: number, end: number): Element {
    const first = this.textAt(close)
    if (first === '_' || first === '^') {
      const { lower = [], upper = [] } = this.readScripts(close)
      const rest = this.readRow(close)
      this.at = close + 1
      return { row: [withScripts([...rest, ...this.readArgument(end)], { lower, upper }, SubSupKind.Pre)] }
    }
    const row = this.readRow(close)
    this.at = close + 1
    return { row, isGroup: true }
  }

  private readCommand(token: LatexToken, end: number): MathRow {
    const { text, style } = token
    const kind = fractionKinds.get(text)
    if (kind !== undefined) {
      const node = { ...fraction(this.readArgument(end), this.readArgument(end), kind), style }
      return [text === '\\binom' ? delimiter({ begin: '(', end: ')' }, [node]) : node]
    }
    const side = barCommands.get(text)
    if (side !== undefined) return [{ ...bar(this.readArgument(end), side), style }]
    if (fontCommands.has(text)) return this.inFont(fontCommands.get(text), () => this.readArgument(end))
    if (['\\text', '\\mbox', '\\textrm'].includes(text)) return this.readOrdinaryText(end)
    if (text === '\\sqrt') {
      const degree = this.readOption(end)
      return [{ ...radical(this.readArgument(end), degree), style }]
    }
    if (text === '\\operatorname') return [functionOf(this.readArgument(end), this.readApplied(end))]
    const rows = this.readRowsCommand(text, end)
    if (rows) return [rows]
    const name = text.slice(1)
    if (isFunctionName(name)) return [this.readFunction(name, token, end)]
    const sign = signOfCommand(text)
    if (sign !== undefined) return this.readSign(sign, token, end)
    // An unknown command is a function; what only stands behind a backslash means itself.
    if (!/^\\[A-Za-z]/.test(text)) return [{ text: name, style }]
    if (this.textAt(end) !== '{') return [{ text, style }]
    return [functionOf([{ text: name, style, letters: MathStyle.Plain }], this.readArgument(end))]
  }

  private inFont(font: LetterStyle | null | undefined, read: () => MathRow): MathRow {
    const before = this.font
    this.font = font
    const row = read()
    this.font = before
    return row
  }

  private readOrdinaryText(end: number): MathRow {
    this.skipBlanks(end)
    const { partner = -1 } = this.at < end ? this.tokens[this.at]! : {}
    if (partner <= this.at || partner >= end) return []
    const words = this.tokens.slice(this.at + 1, partner)
    this.at = partner + 1
    return words.map(({ text, style }) => ({ text: text.replace(/^\\(?=[^A-Za-z])/, ''), style, isOrdinary: true }))
  }

  /** "[n]" */
  private readOption(end: number): MathRow | undefined {
    if (this.textAt(end) !== '[') return undefined
    const { partner } = this.tokens[this.at]!
    if (partner < 0 || partner >= end) return undefined
    this.at++
    const row = this.readRow(partner)
    this.at = partner + 1
    return row
  }

  /** A sign that takes something: an accent, a brace, a sum, a box; or else the sign. */
  private readSign(sign: string, token: LatexToken, end: number): MathRow {
    const { style } = token
    const next = this.textAt(end)
    const isStacked = next === '\\above' || next === '\\below'
    switch (tokenKindOf(sign)) {
      case 'accent':
        return [{ ...accent(this.readArgument(end), sign), style }]
      case 'group': {
        const side = sideOfGroupSign(sign) === 'top' ? MathSide.Top : MathSide.Bottom
        if (isStacked) return [{ text: sign, style }]
        const group = { ...groupCharacter(this.readArgument(end), sign, side), style }
        const { lower, upper } = this.readScripts(end)
        const below = lower ? withLimit([group], lower, LimitKind.Lower) : group
        return [upper ? withLimit([below], upper, LimitKind.Upper) : below]
      }
      case 'box': {
        const flags = this.readOption(end)
        const given = flags && Number(flags.map(node => (isText(node) ? node.text : '')).join(''))
        const base = this.readArgument(end)
        return [
          {
            ...(sign in phantomFlags ? phantomOf(base, given ?? phantomFlags[sign]!) : boxOf(sign, base, given)),
            style,
          },
        ]
      }
      case 'nary': {
        const limits = this.accepts('\\limits', end)
          ? LimitLocation.UnderOver
          : this.accepts('\\nolimits', end)
            ? LimitLocation.Beside
            : undefined
        const scripts = this.readScripts(end)
        return [{ ...naryOperator(sign, scripts, this.readApplied(end), limits), style }]
      }
      default:
        return Array.from(sign, character => this.styled(character, token))
    }
  }

  private readFunction(name: string, { style }: LatexToken, end: number): MathSyntaxNode {
    const hasLimits = this.accepts('\\limits', end) || (!this.accepts('\\nolimits', end) && takesLimits(name))
    const { lower, upper } = this.readScripts(end)
    const word: MathTextNode = { text: name, style, letters: MathStyle.Plain }
    const argument = (): MathRow => this.readApplied(end)
    if (!lower && !upper) return functionOf([word], argument())
    const isLimit = hasLimits && !(lower && upper)
    const scripted = isLimit
      ? withLimit([word], lower ?? upper ?? [], lower ? LimitKind.Lower : LimitKind.Upper)
      : withScripts([word], { lower, upper })
    return functionOf([scripted], argument())
  }

  private readDelimiter(close: number, end: number): MathSyntaxNode {
    const begin = this.readBracket(close)
    const slots: MathRow[] = []
    let separator: string | undefined
    for (;;) {
      const next = this.findNext(close, ({ text }) => ['\\middle', '\\mid', '∣', 'ⓜ'].includes(text))
      slots.push(this.readRow(next))
      if (next >= close) break
      const mark = this.take().text
      if (mark === '\\middle' || mark === 'ⓜ') separator ??= this.readBracket(close)
    }
    this.at = close + 1
    return delimiter(
      { begin, end: this.readBracket(end), separator: separator === '|' ? undefined : separator },
      ...slots,
    )
  }

  private readBracket(end: number): string {
    if (this.textAt(end) === undefined) return ''
    const { text } = this.take()
    if (text === '.') return ''
    return signOfCommand(text) ?? text.replace(/^\\/, '')
  }

  private findNext(end: number, isWanted: (token: LatexToken) => boolean): number {
    for (let i = this.at; i < end; i++) {
      const token = this.tokens[i]!
      if (!token.object && isWanted(token)) return i
      i = Math.max(i, token.partner)
    }
    return end
  }

  private readRows(end: number, hasCells: boolean): MathRow[][] {
    const rows: MathRow[][] = []
    while (this.at < end) {
      const rowEnd = this.findNext(end, ({ text }) => text === '\\\\')
      const cells: MathRow[] = []
      for (;;) {
        const cellEnd = hasCells ? this.findNext(rowEnd, ({ text }) => text === '&') : rowEnd
        cells.push(this.readRow(cellEnd))
        if (cellEnd >= rowEnd) break
        this.at = cellEnd + 1
      }
      rows.push(cells)
      this.at = rowEnd + 1
      this.skipBlanks(end)
    }
    return rows.length > 0 ? rows : [[[]]]
  }

  /** "\matrix{…}", "\array{…}" and their like, without an environment. */
  private readRowsCommand(text: string, end: number): MathSyntaxNode | undefined {
    const name = text.slice(1)
    if (!['array', 'eqarray', 'matrix', 'substack'].includes(name) && !matrixBrackets.has(name)) return undefined
    const { partner } = this.textAt(end) === '{' ? this.tokens[this.at]! : { partner: -1 }
    if (partner < 0 || partner >= end) return undefined
    this.at++
    const isArray = name === 'array' || name === 'eqarray'
    const rows = this.readRows(partner, !isArray)
    this.at = partner + 1
    return isArray ? equationArray(rows.flat()) : inBrackets(name, rows)
  }

  private readEnvironment(close: number, end: number): MathSyntaxNode {
    const name = this.readName(close)
    this.readOption(close)
    if (name === 'array') this.readName(close)
    const isArray = ['aligned', 'align', 'align*', 'gathered', 'eqarray', 'split'].includes(name)
    const rows = this.readRows(close, !isArray)
    this.at = close + 1
    this.readName(end)
    return isArray ? equationArray(rows.flat()) : inBrackets(name, rows)
  }

  /** "{pmatrix}" */
  private readName(end: number): string {
    const { partner } = this.textAt(end) === '{' ? this.tokens[this.at]! : { partner: -1 }
    if (partner < 0 || partner >= end) return ''
    const name = this.tokens.slice(this.at + 1, partner).map(({ text }) => text)
    this.at = partner + 1
    return name.join('')
  }
}

function inBrackets(name: string, rows: MathRow[][]): MathSyntaxNode {
  const [begin, end] = matrixBrackets.get(name) ?? []
  const cells = matrix(rows)
  return begin === undefined || end === undefined ? cells : delimiter({ begin, end }, [cells])
}
