/*
 * Turns LaTeX text into a row of syntax nodes by recursive descent over a flat token list. A row
 * is a run of factors, and a factor is a base together with the scripts, limits and accents that
 * follow it. The methods share one position, and each read gets an end index, often the partner or
 * closer stored in an opening token, so that a nested read stops at its own bracket. The callers
 * then step over that bracket themselves. The font in effect and the nesting depth are shared too,
 * and both are put back once a nested read returns.
 */
import { CMathAccentProps, FractionKind, LimitKind, MathSide, SubSupKind } from '../objects/object-props'
import { LimitLocation } from '../math-kinds'
import { MathStyle } from '../text/math-letter-styles'
import { mathPropsOf } from '../text/math-run-props'
import { getStyledLetter, type LetterStyle } from '../text/styled-letters'
import { boxOf, phantomFlags, phantomOf } from './box-forms'
import {
  doubleBar,
  fontCommands,
  fontSwitches,
  matrixBrackets,
  signOfCommand,
  struckOut,
  textCommands,
} from './latex-commands'
import { binomial, latexMacros } from './latex-macros'
import { LatexCursor } from './latex-cursor'
import { tokenizeLatex, type LatexToken } from './latex-tokens'
import type { CLinearTextPiece } from './linear-text'
import { withLimits } from './operand-groups'
import {
  accent,
  delimiter,
  equationArray,
  fraction,
  functionOf,
  groupCharacter,
  isKept,
  isText,
  matrix,
  naryOperator,
  noBase,
  radical,
  withLimit,
  withScripts,
  type MathRow,
  type MathSyntaxNode,
  type MathTextNode,
  type Scripts,
} from './syntax-nodes'
import { isFunctionName, takesLimits } from './tables/function-names'
import { isStackSign, sideOfGroupSign, tokenKindOf, type MathTokenKind } from './token-kinds'

/** Parses LaTeX. Parts that have no meaning remain text. */
export function parseLatexMath(pieces: readonly CLinearTextPiece[]): MathRow {
  const tokens = tokenizeLatex(pieces.map(withTextCommand))
  return new CLatexMathParser(tokens).readRow(tokens.length)
}

/** Adds the command for ordinary text to words that have already been built up, so that they keep their blanks. */
function withTextCommand(piece: CLinearTextPiece): CLinearTextPiece {
  // Text with a backslash or a brace is left as it is, because its braces could pair with the
  // added ones: "a}b" in a text command would end after "a".
  const { text, style } = piece
  const isBuilt = style !== undefined && mathPropsOf(style).nor === true && !/[\\{}]/.test(text)
  return isBuilt ? { ...piece, text: `\\text{${text}}` } : piece
}

/** Nesting depth from which LaTeX remains text. */
const maxDepth = 200

/**
 * Result of reading one element. It can have several nodes, as a group does, or a number, whose
 * digits are separate nodes.
 */
interface Element {
  readonly row: MathRow
  /** Whether the element was in braces. */
  readonly isGroup?: boolean
}

/**
 * Environments whose rows have no cells. In them "&" stays in the row as text instead of starting
 * a new cell.
 */
const environmentsOfRows: ReadonlySet<string> = new Set(['aligned', 'align', 'gathered', 'gather', 'eqarray', 'split'])
/**
 * Environments that hold a single row, so their content is read without looking for row breaks.
 */
const environmentsOfOne: ReadonlySet<string> = new Set(['equation', 'displaymath', 'math'])

/** Commands between the numerator and the denominator of a fraction that is the whole group. */
const infixFractions: ReadonlySet<string> = new Set(['\\atop', '\\over', '\\choose'])

/** Kinds of characters that can't begin the operand of a sum or a function. */
const endsArgument: ReadonlySet<MathTokenKind> = new Set(['operator', 'close', 'cell', 'separator', 'script'] as const)

/** Parser for LaTeX. Each method reads from the current token and stops before `end`. */
class CLatexMathParser extends LatexCursor {
  /**
   * Number of nested reads in progress. It is raised and lowered in deeper alone.
   */
  private depth = 0
  /**
   * A number selects styled letters, null means upright letters, and undefined means that no font
   * command applies.
   */
  private font: LetterStyle | null | undefined = undefined

  /**
   * An infix fraction takes all that the row has so far as its upper part and the rest up to the
   * end as its lower part. In "{x+1\over 2}" the end is the closing brace, so the fraction stays
   * within the group. As the lower part is read by the same method, "a\over b\over c" becomes a
   * over (b over c).
   */
  readRow(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    for (this.skipBlanks(end); this.at < end; this.skipBlanks(end)) {
      const text = this.textAt(end)
      if (text !== undefined && infixFractions.has(text)) {
        this.at++
        const lower = this.readRow(end)
        if (text === '\\choose') return [binomial(row, lower)]
        return [fraction(row, lower, text === '\\over' ? FractionKind.Bar : FractionKind.NoBar)]
      }
      for (const node of this.readFactor(end)) row.push(node)
    }
    return row
  }

  /** Reads an element with its scripts, limits and accents. */
  private readFactor(end: number): MathRow {
    return this.attach(this.readBase(end), end)
  }

  /**
   * Reads an element to which scripts can belong. In contrast to the argument of a command, it can be a number or a
   * bracket with its content.
   */
  private readBase(end: number): Element {
    if (this.kindAt(end) === 'digit') return { row: this.readNumber(end) }
    // Empty braces before a script mean a script without a base. Both braces are skipped, so
    // "{}^{14}_6C" continues at "^" and the two scripts then take "C" as their base.
    if (this.textAt(end) === '{' && this.isBeforeScript(end, this.at + 1) && this.groupEnd(end) === this.at + 1) {
      this.at += 2
      return { row: [this.placeFreeScripts(this.readScripts(end), end)] }
    }
    return this.isBracketWithScripts(end) ? this.deeper(end, () => this.readBrackets()) : this.readElement(end)
  }

  /**
   * All digits form one row, which becomes the base as a whole: in "12^2" the script belongs to
   * 12, not to 2. A point joins only after a first digit and before another one, so "3.14" gives
   * four nodes, while "5." leaves the point to be read as text.
   */
  private readNumber(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    while (this.kindAt(end) === 'digit' || (row.length > 0 && this.isAtPoint(end))) {
      const token = this.nextToken()
      row.push(this.styled(token.text, token))
    }
    return row
  }

  /** Whether a decimal point is next. */
  private isAtPoint(end: number): boolean {
    return this.textAt(end) === '.' && this.at + 1 < end && /^\d$/.test(this.tokens[this.at + 1]!.text)
  }

  /** Returns scripts that have no base before them. Two of them belong to the next element, as in "{}^{14}_6C". */
  private placeFreeScripts(scripts: Scripts, end: number): MathSyntaxNode {
    // Both scripts and something that can be an operand are needed for scripts in front of a base.
    // Otherwise the marker for a missing base is put in, and what follows is read on its own.
    const isPre = scripts.lower && scripts.upper && this.startsOperand(end)
    return isPre
      ? withScripts(this.readArgument(end), scripts, SubSupKind.Pre)
      : withScripts([{ text: noBase }], scripts)
  }

  /** Whether a bracket is next that has scripts after it, as in "(a+b)^2". */
  private isBracketWithScripts(end: number): boolean {
    if (this.textAt(end) !== '(') return false
    const { closer } = this.tokens[this.at]!
    // The closer is -1 for an open bracket, and it can lie behind the end, as in a matrix cell
    // "(a" whose ")" is in the next cell. Neither counts as a bracket here.
    return closer > 0 && closer < end && this.isBeforeScript(end, closer)
  }

  /**
   * Makes the bracket a delimiter node, so that the scripts after it belong to the whole of
   * "(a+b)" and not to ")". Round brackets without scripts don't get here and remain characters of
   * the row.
   */
  private readBrackets(): Element {
    const { closer, style } = this.nextToken()
    const content = this.readRow(closer)
    this.at = closer + 1
    return { row: [{ ...delimiter({ begin: '(', end: ')' }, content), style }] }
  }

  /**
   * Each pass wraps what has been built so far, so a later mark encloses the earlier ones: in
   * "x_1_2" the second script has "x_1" as its base. A "\nolimits" is skipped without effect, and
   * the loop ends at the first token that is no such mark.
   */
  private attach(base: Element, end: number): MathRow {
    let element = base
    for (;;) {
      const text = this.textAt(end)
      if (text === '_' || text === '^' || text === "'") element = { row: this.readScripted(element, end) }
      else if (text === '\\above' || text === '\\below') element = { row: [this.readLimit(element, end)] }
      else if (text !== undefined && tokenKindOf(text) === 'accent')
        element = { row: [accent(element.row, this.nextToken().text)] }
      else if (this.accepts('\\limits', end)) element = { row: withLimits(element.row, this.readScripts(end)) }
      else if (!this.accepts('\\nolimits', end)) break
    }
    return element.row
  }

  /** Reads the argument of a command: a group or a single element. */
  private readArgument(end: number): MathRow {
    // An object counts as an argument even though it may have no text. At the end the argument is
    // an empty row.
    if (this.textAt(end) === undefined && !this.tokens[this.at]?.object) return []
    return this.at < end ? this.readElement(end).row : []
  }

  /**
   * Reads the operand of a function or an operator: brackets or braces, or else letters, numbers and what is in
   * brackets after them, as in "\sin 2x" and "\max f(x)". Returns undefined if there is no operand.
   */
  private readApplied(end: number): MathRow | undefined {
    // The position is kept so that blanks skipped in search of an operand are given back if there
    // is none.
    const start = this.at
    while (this.kindAt(end) === 'space') this.at++
    if (!this.startsOperand(end)) {
      this.at = start
      return undefined
    }
    // A bracket or a group is the whole operand, so in "\sin(x)y" the "y" stays outside. Otherwise
    // parts are added as long as letters, digits or closed brackets follow: "\sin 2x+1" takes 2
    // and x and stops before "+".
    const isWhole = this.kindAt(end) === 'open' || this.textAt(end) === '{'
    const parts = [this.readOperand(end)]
    while (!isWhole && this.continuesOperand(end)) parts.push(this.readOperand(end))
    return parts.flat()
  }

  /** Reads a bracket up to its end, or another element. A bracket that is never closed reaches up to `end`. */
  private readOperand(end: number): MathRow {
    // "\left" also counts as an opening character, but it has a partner instead of a closer and is
    // read as an element.
    const isBracket = this.kindAt(end) === 'open' && this.textAt(end) !== '\\left'
    if (!isBracket || this.isBracketWithScripts(end)) return this.readFactor(end)
    const { closer } = this.tokens[this.at]!
    // The row up to the closer includes the opening bracket as text. The closing bracket is then
    // read as a factor, so that scripts after it, as in "[x]^2", are still taken.
    return closer < 0 || closer >= end ? this.readRow(end) : [...this.readRow(closer), ...this.readFactor(end)]
  }

  private continuesOperand(end: number): boolean {
    const kind = this.kindAt(end)
    if (kind !== 'open') return kind === 'letter' || kind === 'digit'
    // "\left" has its other end in partner and a plain bracket in closer, and the missing one is
    // -1, so the larger is the one to test. An unclosed bracket doesn't continue an operand,
    // although it can begin one.
    const { partner, closer } = this.tokens[this.at]!
    const last = Math.max(partner, closer)
    return last >= 0 && last < end
  }

  /**
   * A row break or an infix fraction can't begin an operand, or else "\sin \over 2" would lose its
   * fraction bar to the function.
   */
  private startsOperand(end: number): boolean {
    const kind = this.kindAt(end)
    const text = this.textAt(end) ?? ''
    return this.at < end && !(kind && endsArgument.has(kind)) && text !== '\\\\' && !infixFractions.has(text)
  }

  /**
   * Takes at most one "_" and one "^", in either order, and leaves a repeated one to the caller.
   * Primes gather in the upper script and a "^" may follow them, so "f'^2" has the upper script
   * ′2. Both parts are undefined if no script is next.
   */
  private readScripts(end: number): Scripts {
    let [lower, upper]: (MathRow | undefined)[] = []
    for (;;) {
      const text = this.textAt(end)
      if (text === "'") {
        const { style } = this.nextToken()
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

  /**
   * A lone brace character or stack sign without braces is not a base but the sign itself, and the
   * argument becomes what it spans. With "\above" the argument is above, so the sign is at the
   * bottom, and the reverse with "\below". In braces the same character is an ordinary base with a
   * limit.
   */
  private readLimit({ row, isGroup }: Element, end: number): MathSyntaxNode {
    const isBelow = this.nextToken().text === '\\below'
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
    return this.at < end ? this.deeper(end, () => this.readToken(this.nextToken(), end)) : { row: [] }
  }

  /**
   * Nested elements recurse through here, so this bounds the call stack. Up to 200 reads can be
   * open at once; the next one takes plain text instead of calling read.
   */
  private deeper(end: number, read: () => Element): Element {
    if (this.depth >= maxDepth) return { row: this.readPlain(end) }
    this.depth++
    const element = read()
    this.depth--
    return element
  }

  /**
   * The token has already been consumed, so a partner at or after the position is one that still
   * lies ahead. An opening brace with no partner before the end falls through to the last line and
   * stays a character.
   */
  private readToken(token: LatexToken, end: number): Element {
    const { text, object, partner } = token
    if (object) return { row: [{ object }] }
    if (text === '{' && partner >= this.at && partner < end) return this.readGroup(partner, end)
    if (text === '\\left' && partner >= this.at && partner < end) return { row: [this.readDelimiter(partner, end)] }
    if (text === '\\begin' && partner >= this.at && partner < end) return { row: this.readEnvironment(partner, end) }
    if (text.length > 1 && text.startsWith('\\')) return { row: this.readCommand(token, end) }
    return { row: [this.styled(text === '~' ? '\u00a0' : text, token)] }
  }

  private styled(text: string, { style }: LatexToken): MathTextNode {
    const { font } = this
    // The result is undefined if the font has no form for the character, which then keeps its
    // usual form.
    const letter = typeof font === 'number' ? getStyledLetter(text.codePointAt(0) ?? 0, font) : undefined
    if (letter !== undefined) return { text: String.fromCodePoint(letter), style }
    return font === null ? { text, style, letters: MathStyle.Plain } : { text, style }
  }

  /**
   * A group that has nothing but scripts puts them before the element after the group, so
   * "{_6^{14}}C" reads like "{}^{14}_6C". If more follows inside, as in "{_6^{14}C}", the base is
   * looked for up to the closing brace only.
   */
  private readGroup(close: number, end: number): Element {
    const first = this.textAt(close)
    const scripts = first === '_' || first === '^' ? this.readScripts(close) : undefined
    this.skipBlanks(close)
    if (scripts && this.at === close) {
      this.at++
      return { row: [this.placeFreeScripts(scripts, end)] }
    }
    const free = scripts ? [this.placeFreeScripts(scripts, close)] : []
    const row = [...free, ...this.readRow(close)]
    this.at = close + 1
    return { row, isGroup: true }
  }

  /**
   * The checks run in order and the first match wins, so a macro takes precedence over a font
   * command, a function name or a sign with the same text. A check that fails must leave the
   * position alone, because the later ones read on from it.
   */
  private readCommand(token: LatexToken, end: number): MathRow {
    const { text, style } = token
    const macro = latexMacros.get(text)
    if (macro)
      return macro(
        () => this.readArgument(end),
        () => this.readOption(end),
      ).map(node => styledAs(node, style))
    if (fontCommands.has(text)) {
      // A font switch without a brace after it applies up to the end of the row it is in. With a
      // brace it acts like the other font commands, on that group only.
      const isSwitch = fontSwitches.has(text) && this.textAt(end) !== '{'
      return this.inFont(fontCommands.get(text), () => (isSwitch ? this.readRow(end) : this.readArgument(end)))
    }
    if (textCommands.has(text)) return this.readOrdinaryText(end)
    // The next token is taken whole, so a command is replaced by its sign before it is struck out.
    // At the end of the row "\not" goes on to the checks below.
    if (text === '\\not' && this.textAt(end) !== undefined) {
      const next = this.nextToken()
      return [{ text: struckOut(signOfCommand(next.text) ?? next.text, next.text), style }]
    }
    if (text === '\\sqrt') {
      // The degree stands before the radicand and has to be read first, or "[" would be taken as
      // the argument.
      const degree = this.readOption(end)
      return [{ ...radical(this.readArgument(end), degree), style }]
    }
    if (text === '\\operatorname') {
      const usesLimits = this.accepts('*', end)
      const name = this.inFont(null, () => this.readArgument(end))
      return this.applyScripted(name, usesLimits, end)
    }
    const rows = this.readRowsCommand(text, end)
    if (rows) return [rows]
    const name = text.slice(1)
    if (isFunctionName(name)) {
      return this.applyScripted([{ text: name, style, letters: MathStyle.Plain }], takesLimits(name), end)
    }
    const sign = signOfCommand(text)
    if (sign !== undefined) return this.readSign(sign, token, end)
    // An escaped character means itself. An unknown command is a function if it has an argument, otherwise text.
    if (!/^\\[A-Za-z]/.test(text)) return [{ text: name, style }]
    if (this.textAt(end) !== '{') return [{ text, style }]
    return [functionOf([{ text: name, style, letters: MathStyle.Plain }], this.readArgument(end))]
  }

  /**
   * The inner font replaces the outer one instead of combining with it, and the outer one resumes
   * afterwards: "c" in "\mathbf{a\mathrm{b}c}" is bold again.
   */
  private inFont(font: LetterStyle | null | undefined, read: () => MathRow): MathRow {
    const before = this.font
    this.font = font
    const row = read()
    this.font = before
    return row
  }

  /**
   * Takes the tokens of the group without parsing them. The backslash goes from an escaped
   * character, so "\%" becomes "%", but a command with letters is kept as it was typed.
   */
  private readOrdinaryText(end: number): MathRow {
    return this.readRawGroup(end).map(({ text, style }) => ({
      text: text.replace(/^\\(?=[^A-Za-z])/, ''),
      style,
      isOrdinary: true,
    }))
  }

  /** Reads an optional argument, such as "[n]". */
  private readOption(end: number): MathRow | undefined {
    if (this.textAt(end) !== '[') return undefined
    const { partner } = this.tokens[this.at]!
    // A bracket that isn't closed before the end is no option. It stays unread, so the caller
    // finds it as an ordinary character.
    if (partner < 0 || partner >= end) return undefined
    this.at++
    const row = this.readRow(partner)
    this.at = partner + 1
    return row
  }

  /**
   * Reads a symbol with its arguments if it is an accent, a brace, a large operator or a box. Returns other symbols as
   * they are.
   */
  private readSign(sign: string, token: LatexToken, end: number): MathRow {
    const { text, style } = token
    const next = this.textAt(end)
    const isStacked = next === '\\above' || next === '\\below'
    switch (tokenKindOf(sign)) {
      case 'accent': {
        const base = this.readArgument(end)
        // A bar over a lone bar becomes one accent with the double bar over the inner base, which
        // is how "\bar{\bar{x}}" reads back.
        const barred = text === '\\bar' ? baseOfBar(base) : undefined
        return [{ ...(barred ? accent(barred, doubleBar) : accent(base, sign)), style }]
      }
      case 'group': {
        const side = sideOfGroupSign(sign) === 'top' ? MathSide.Top : MathSide.Bottom
        // Before "\above" or "\below" the sign is returned alone, and readLimit then makes the
        // group character from it.
        if (isStacked) return [{ text: sign, style }]
        const group = { ...groupCharacter(this.readArgument(end), sign, side), style }
        const { lower, upper } = this.readScripts(end)
        // Scripts after a brace become limits. The lower one is applied first, so with both, the
        // upper limit encloses the lower.
        const below = lower ? withLimit([group], lower, LimitKind.Lower) : group
        return [upper ? withLimit([below], upper, LimitKind.Upper) : below]
      }
      case 'box': {
        const flags = this.readOption(end)
        // The digits of an option are separate nodes, so "[10]" is joined before it is converted.
        // An empty option gives 0, not undefined, and so still overrides the usual flags of a
        // phantom.
        const flagValue = flags && Number(flags.map(node => (isText(node) ? node.text : '')).join(''))
        const base = this.readArgument(end)
        return [
          {
            ...(sign in phantomFlags
              ? phantomOf(base, flagValue ?? phantomFlags[sign]!)
              : boxOf(sign, base, flagValue)),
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
        // Scripts come before the operand. In "\sum_{i=1}^n ix+1" they are taken first, then "ix"
        // is the operand and "+1" stays in the row outside.
        const scripts = this.readScripts(end)
        return [{ ...naryOperator(sign, scripts, this.readApplied(end) ?? [], limits), style }]
      }
      default:
        // A sign of several characters gives one node for each, and each is subject to the current
        // font.
        return Array.from(sign, character => this.styled(character, token))
    }
  }

  /**
   * Reads the scripts and the operand of a function. Without an operand, the name is ordinary upright text. `usesLimits`
   * says where a script is if neither "\limits" nor "\nolimits" follows the name.
   */
  private applyScripted(name: MathRow, usesLimits: boolean, end: number): MathRow {
    const hasLimits = this.accepts('\\limits', end) || (!this.accepts('\\nolimits', end) && usesLimits)
    const scripted = this.readNameScripts(name, hasLimits, end)
    const operand = this.readApplied(end)
    return operand ? [functionOf(scripted, operand)] : scripted
  }

  private readNameScripts(name: MathRow, hasLimits: boolean, end: number): MathRow {
    const next = this.textAt(end)
    // The name is passed as a group so that readLimit can't take it for a brace character.
    if (next === '\\above' || next === '\\below') return [this.readLimit({ row: name, isGroup: true }, end)]
    const { lower, upper } = this.readScripts(end)
    if (!lower && !upper) return name
    // A limit node holds one script. Thus "\operatorname*{f}_x" gets a lower limit, but
    // "\operatorname*{f}_a^b" gets ordinary scripts on one node.
    const isLimit = hasLimits && !(lower && upper)
    return [
      isLimit
        ? withLimit(name, lower ?? upper ?? [], lower ? LimitKind.Lower : LimitKind.Upper)
        : withScripts(name, { lower, upper }),
    ]
  }

  /**
   * Splits the content at each middle mark into slots. A delimiter has one separator for all of
   * them, so the first mark that names a sign decides: "\left(a\middle/b\middle|c\right)" has
   * three slots separated by "/". The bar is stored as undefined, the same as for "\mid".
   */
  private readDelimiter(close: number, end: number): MathSyntaxNode {
    const begin = this.readBracket(close)
    const slots: MathRow[] = []
    let separator: string | undefined
    for (;;) {
      const next = this.findNext(close, ({ text }) => ['\\middle', '\\mid', '∣', 'ⓜ'].includes(text))
      slots.push(this.readRow(next))
      if (next >= close) break
      const mark = this.nextToken().text
      const sign = mark === '\\middle' || mark === 'ⓜ' ? this.readBracket(close) : undefined
      separator ??= sign
    }
    this.at = close + 1
    // The closing bracket stands after "\right", beyond the content, so it is read up to the outer
    // end.
    return delimiter(
      { begin, end: this.readBracket(end), separator: separator === '|' ? undefined : separator },
      ...slots,
    )
  }

  /**
   * An empty string means an invisible bracket, written as "." or missing at the end.
   */
  private readBracket(end: number): string {
    if (this.textAt(end) === undefined) return ''
    const { text } = this.nextToken()
    if (text === '.') return ''
    return signOfCommand(text) ?? text.replace(/^\\/, '')
  }

  /**
   * A row break at the very end adds no row: "a&b\\c\\" gives the rows [a, b] and [c]. An empty
   * last row therefore needs a break of its own. Empty input gives one row with one empty cell.
   * The position can end up past the end, so the callers set it anew.
   */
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

  /** Reads a command with rows in braces, such as "\matrix{…}" or "\array{…}". */
  private readRowsCommand(text: string, end: number): MathSyntaxNode | undefined {
    const name = text.slice(1)
    if (!['array', 'eqarray', 'matrix', 'substack'].includes(name) && !matrixBrackets.has(name)) return undefined
    // Nothing has been consumed yet, so without a group the caller can still try other meanings of
    // the command.
    const close = this.groupEnd(end)
    if (close === undefined) return undefined
    this.at++
    const isArray = name === 'array' || name === 'eqarray'
    const rows = this.readRows(close, !isArray)
    this.at = close + 1
    return isArray ? equationArray(rows.flat()) : inBrackets(name, rows)
  }

  /**
   * The environment "array" is read with cells, unlike the command "\array". Its column
   * specification has to be skipped, or it would land in the first cell. The name after "\end"
   * lies beyond the content and is read last, up to the outer end.
   */
  private readEnvironment(close: number, end: number): MathRow {
    const name = this.readName(close).replace(/\*$/, '')
    this.readOption(close)
    if (name === 'array') this.readName(close)
    const isArray = environmentsOfRows.has(name)
    const content = environmentsOfOne.has(name) ? this.readRow(close) : undefined
    const rows = content ? [] : this.readRows(close, !isArray)
    this.at = close + 1
    this.readName(end)
    return content ?? [isArray ? equationArray(rows.flat()) : inBrackets(name, rows)]
  }
}

/** Returns what is below a bar, or undefined if a row is anything but one bar with its base. */
function baseOfBar(row: MathRow): MathRow | undefined {
  const [node] = row
  if (row.length !== 1 || !node || isText(node) || isKept(node)) return undefined
  const { props, slots } = node
  return props instanceof CMathAccentProps && props.sign === 0x305 ? slots[0] : undefined
}

/** Gives a node the formatting of a command, unless the node has its own. */
function styledAs(node: MathSyntaxNode, style: MathTextNode['style']): MathSyntaxNode {
  // Nodes read from the argument keep the formatting they were typed with; the command's
  // formatting fills in for those without any.
  return isKept(node) || node.style ? node : { ...node, style }
}

/**
 * A name without a pair of brackets, which includes an unknown environment, gives the bare matrix.
 */
function inBrackets(name: string, rows: MathRow[][]): MathSyntaxNode {
  const [begin, end] = matrixBrackets.get(name) ?? []
  const cells = matrix(rows)
  return begin === undefined || end === undefined ? cells : delimiter({ begin, end }, [cells])
}
