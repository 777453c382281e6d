/*
 * Turns the tokens of a formula into a row of syntax nodes by recursive descent. Control goes from
 * an expression to fractions, to runs of operands, to one factor with its scripts and accents, and
 * to a single entity, whose brackets lead back to expressions. The methods share the cursor "at"
 * and pass down "end", the index before which the enclosing construct stops. An empty row means
 * that a level found nothing, and the expression loop then keeps the token as text. A shared depth
 * counter ends the recursion in deeply nested input.
 */
import { FractionKind, LimitKind, MathSide, SubSupKind } from '../objects/object-props'
import { LimitLocation } from '../math-kinds'
import { MathStyle } from '../text/math-letter-styles'
import { findPartners } from './bracket-partners'
import { boxOf, phantomOf, phantomFlags } from './box-forms'
import type { CLinearTextPiece } from './linear-text'
import { isGroupCharacter, withLimits, withoutGroup, withoutMarks } from './operand-groups'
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
import { takesLimits } from './tables/function-names'
import { isStackSign, limitsBeside, sideOfGroupSign, tokenKindOf, type MathTokenKind } from './token-kinds'
import { tokenizeLinearText, type MathToken } from './tokenizer'

/**
 * Parses the linear format, in which x² is written "x^2", a fraction "a/b", and a sum "∑_(k=1)^n▒k". Parts that have no
 * meaning remain text. With `isTyped`, the name of a function at the end gets an empty argument, which the user fills
 * in next.
 */
export function parseUnicodeMath(pieces: readonly CLinearTextPiece[], isTyped = false): MathRow {
  return new CUnicodeMathParser(tokenizeLinearText(pieces), isTyped).parse()
}

/** Nesting depth from which text is not parsed any further. */
const maxDepth = 200

/**
 * Kinds that can begin an operand. This is not sufficient for "open" and "bar", which also need a
 * partner, and startsOperand checks that.
 */
const operandKinds: ReadonlySet<MathTokenKind> = new Set([
  ...(['letter', 'digit', 'word', 'object', 'other', 'nary', 'root', 'box', 'array', 'group', 'open', 'bar'] as const),
])

/**
 * A sign without an entry, such as "/", gives a fraction with a bar.
 */
const fractionKinds: Readonly<Record<string, FractionKind>> = {
  '⁄': FractionKind.Skewed,
  '∕': FractionKind.Linear,
  '¦': FractionKind.NoBar,
  '⒞': FractionKind.NoBar,
}

/**
 * Parser for the linear format. Each method reads from the current token and stops before `end`. Matching brackets are
 * found beforehand, so that nothing is read twice.
 */
class CUnicodeMathParser {
  private readonly tokens: readonly MathToken[]
  /**
   * Holds the index of the matching bracket for a token. An opening bracket or bar counts as
   * matched if its entry is greater than its own index.
   */
  private readonly partners: Int32Array
  private readonly isTyped: boolean
  /**
   * Index of the next token to read. It is set back where a construct turns out not to apply, as
   * in readFreeScripts and readTwo.
   */
  private at = 0
  /**
   * Number of calls of deeper that are active now.
   */
  private depth = 0

  constructor(tokens: readonly MathToken[], isTyped: boolean) {
    this.tokens = tokens
    this.isTyped = isTyped
    this.partners = findPartners(tokens)
  }

  /**
   * Works once per instance, because the cursor is not set back to the start.
   */
  parse(): MathRow {
    return this.readExpression(this.tokens.length)
  }

  /**
   * Gives undefined from "end" on, so that the closing bracket or separator of the enclosing
   * construct is not taken for a part of the inner one.
   */
  private kindAt(end: number, index = this.at): MathTokenKind | undefined {
    return index < end ? this.tokens[index]?.kind : undefined
  }

  private isAt(text: string, end: number): boolean {
    return this.at < end && this.tokens[this.at]?.text === text
  }

  /**
   * Has no bounds check, so a caller must know that a token is left.
   */
  private nextToken(): MathToken {
    return this.tokens[this.at++]!
  }

  private readText(): MathTextNode {
    const { text, style, kind } = this.nextToken()
    // The name of a function keeps plain letters even where it ends up as text, as "max" does in
    // "y_max".
    return { text, style, ...(kind === 'word' && { letters: MathStyle.Plain }) }
  }

  /** Reads the tokens before `end` as text and objects, without parsing them. */
  private readAsTyped(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    while (this.at < end) {
      const object = this.tokens[this.at]?.object
      // An object is taken over as a node, since readText would keep only its text.
      if (object) this.at++
      row.push(object ? { object } : this.readText())
    }
    return row
  }

  /**
   * Reads everything before `end`. Blanks beside objects are dropped, because they only separate the objects from their
   * neighbours.
   */
  private readExpression(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    // Whether a blank stays depends on both neighbours, and the right one isn't read yet. The
    // nodes are therefore remembered by identity and filtered at the end.
    const blanks = new Set<MathSyntaxNode>()
    while (this.at < end) {
      const isBlank = this.kindAt(end) === 'space' && this.isAt(' ', end)
      const part = isBlank ? [] : this.kindAt(end) === 'script' ? this.readFreeScripts(end) : this.readFraction(end)
      // Taking one token as text when nothing was recognized moves the cursor on, so that the loop
      // ends for input such as "+)".
      if (part.length === 0) {
        const text = this.readText()
        row.push(text)
        if (isBlank) blanks.add(text)
      } else for (const node of part) row.push(node)
    }
    const isObject = (node: MathSyntaxNode | undefined): boolean => node !== undefined && !isText(node)
    // Neighbours are looked up in the unfiltered row. Of two blanks after a fraction, the first is
    // dropped and the second stays if text follows.
    return row.filter((node, i) => !blanks.has(node) || !(isObject(row[i - 1]) || isObject(row[i + 1])))
  }

  private readFraction(end: number): MathRow {
    const numerator = this.readOperands(end)
    if (this.kindAt(end) !== 'fraction') return numerator
    const sign = this.nextToken()
    // The recursion groups fractions to the right: in "a/b/c" the denominator of a is the fraction
    // b/c. A sign is read separately, because operands can't begin with one.
    const denominator = this.deeper(end, () => [...this.readSign(end), ...this.readFraction(end)])
    // Only a sign with nothing on both sides stays text. With one side missing, as in "1/", the
    // fraction gets an empty part.
    if (numerator.length + denominator.length === 0) return [{ text: sign.text, style: sign.style }]
    const kind = fractionKinds[sign.text] ?? FractionKind.Bar
    const node = { ...fraction(withoutGroup(numerator), withoutGroup(denominator), kind), style: sign.style }
    // This sign also brings its round brackets, so "n⒞k" needs none in the text.
    return sign.text === '⒞' ? [delimiter({ begin: '(', end: ')' }, [node])] : [node]
  }

  /** Reads the sign of an operand that can't contain operators, such as "-" in "e^-x". */
  private readSign(end: number): MathRow {
    const isSign = this.kindAt(end) === 'operator' && /^[+\-−±∓]$/.test(this.tokens[this.at]!.text)
    // Without an operand behind it the sign is left alone, and readScript can still take it as the
    // whole script, as in "e^-".
    return isSign && this.startsOperand(end, this.at + 1) ? [this.readText()] : []
  }

  private startsOperand(end: number, index = this.at): boolean {
    const kind = this.kindAt(end, index)
    // An arrow or equals sign is normally an operator, but in "→┬y" it is the base of a limit and
    // so begins an operand.
    const isStacked = kind === 'operator' && this.kindAt(end, index + 1) === 'limit'
    if (isStacked) return isStackSign(this.tokens[index]!.text)
    if (kind === undefined || !operandKinds.has(kind)) return false
    // The partner must lie ahead. The second bar of "|x|" therefore ends the run instead of
    // opening another pair.
    return (kind !== 'open' && kind !== 'bar') || (this.partners[index] ?? -1) > index
  }

  /** Reads consecutive operands without operators between them. In a script, an opening bracket ends them. */
  private readOperands(end: number, script?: string): MathRow {
    const row: MathSyntaxNode[] = []
    while (this.startsOperand(end)) {
      const kind = this.kindAt(end)
      const isHead = kind === 'word' || kind === 'nary'
      // A function or large operator can begin a run, but not continue it: in "2sin x/y" the 2
      // stays outside the numerator. An opening bracket ends a script, so "a_n(x)" has just n as
      // its subscript.
      if (row.length > 0 && (isHead || (script && kind === 'open'))) break
      const part = isHead ? this.readHead(end, script !== undefined) : this.readFactor(end, script)
      for (const node of part) row.push(node)
      // Outside a script, a bracket also ends the run behind it. In "(a+b)c/d" the numerator is c,
      // while in "2(a+b)/c" it is 2(a+b).
      if (isHead || (kind === 'open' && !script)) break
    }
    return row
  }

  /**
   * Reads an operand with its scripts, primes, accents and limits. `script` is the character that began the script
   * around the operand.
   */
  private readFactor(end: number, script?: string): MathRow {
    let base = this.deeper(end, () => this.readEntity(end))
    const isRaised = script === '_' || script === '^'
    for (;;) {
      // A no-break space can separate an accent from its letter if the accent couldn't be typed directly after it.
      if (this.isAt('\u00a0', end) && this.kindAt(end, this.at + 1) === 'accent') this.at++
      const kind = this.kindAt(end)
      // Within a script, only the same mark continues the operand: "e^x^2" nests the 2 at x. In
      // "x_a^b" the "^" is left to the outer x, which then gets both scripts.
      if (kind === 'script' && (!isRaised || this.isAt(script, end))) {
        const scripts = this.readScripts(end)
        // Scripts of a brace become its limits, so "⏟x_n" places n at the brace and not at x.
        base = isGroupCharacter(base) ? withLimits(base, scripts) : [withScripts(withoutMarks(base), scripts)]
      } else if (kind === 'prime') base = [this.readPrimes(base, end)]
      else if (kind === 'accent') base = [accent(withoutGroup(base), this.nextToken().text)]
      else if (kind === 'limit' && (!script || this.isAt(script, end))) base = [this.readLimit(base, end)]
      else if (kind === 'apply' && !script) {
        // Whatever was read so far becomes the name of the function, even if it isn't a known one.
        this.at++
        base = [functionOf(withoutMarks(base), withoutMarks(this.readOperands(end)))]
      } else return base
    }
  }

  private readLimit(base: MathRow, end: number): MathSyntaxNode {
    const isBelow = this.nextToken().text === '┬'
    const limit = this.readScript(end, isBelow ? '┬' : '┴')
    const [only] = base
    if (base.length === 1 && only && isText(only) && isStackSign(only.text)) {
      // The roles are exchanged here: the limit becomes the content, and the arrow is drawn beside
      // it. Text below the arrow, written with "┬", therefore means that the arrow is on top.
      return groupCharacter(limit, only.text, isBelow ? MathSide.Top : MathSide.Bottom)
    }
    return withLimit(withoutGroup(base), limit, isBelow ? LimitKind.Lower : LimitKind.Upper)
  }

  /** Reads one script, or both in any order. */
  private readScripts(end: number): Scripts {
    const first = this.nextToken().text
    const one = this.readScript(end, first)
    const hasBoth = this.kindAt(end) === 'script' && !this.isAt(first, end)
    const other = hasBoth ? this.readScript(end, this.nextToken().text) : undefined
    // A script that wasn't written is undefined, but a mark with nothing behind it gives an empty
    // row: "x_" has an empty lower script and no upper one.
    return first === '_' ? { lower: one, upper: other } : { lower: other, upper: one }
  }

  private readScript(end: number, mark: string): MathRow {
    return this.deeper(end, () => {
      const row = [...this.readSign(end), ...this.readOperands(end, mark)]
      if (row.length > 0) return withoutGroup(row)
      const kind = this.kindAt(end)
      // A single operator or prime can be the whole script, as in "x^+".
      return kind === 'operator' || kind === 'prime' ? [this.readText()] : []
    })
  }

  /** Reads primes, which become a superscript together with one that follows. */
  private readPrimes(base: MathRow, end: number): MathSyntaxNode {
    const primes: MathTextNode[] = []
    while (this.kindAt(end) === 'prime') {
      const { text, style } = this.nextToken()
      primes.push({ text: text === "'" ? '′' : text, style })
    }
    // Primes take the place of the superscript, so one that follows is appended to them: "y'^2"
    // has the superscript ′2. A subscript stays separate.
    const { lower, upper = [] } = this.kindAt(end) === 'script' ? this.readScripts(end) : {}
    return withScripts(withoutMarks(base), { lower, upper: [...primes, ...upper] })
  }

  /** Reads a function or a large operator such as ∑, with its limits and its operand. */
  private readHead(end: number, isInScript: boolean): MathRow {
    const isOperator = this.kindAt(end) === 'nary'
    const head = this.nextToken()
    let scripts: Scripts = {}
    // Stays undefined unless the text says where the limits belong.
    let limits: LimitLocation | undefined
    if (isOperator && this.isAt(limitsBeside, end)) {
      this.at++
      limits = LimitLocation.Beside
    }
    if (this.kindAt(end) === 'script') scripts = this.readScripts(end)
    else if (this.kindAt(end) === 'limit') {
      limits = LimitLocation.UnderOver
      // Both marks can follow in any order. If one is repeated, the later limit replaces the
      // earlier one.
      while (this.kindAt(end) === 'limit') {
        const mark = this.nextToken().text
        const limit = this.readScript(end, mark)
        scripts = mark === '┬' ? { ...scripts, lower: limit } : { ...scripts, upper: limit }
      }
    }
    // Has to come after the scripts, because the operand is written behind them: "∑_(k=1)^n▒a_k".
    const hasBody = this.skipToBody(end)
    if (isOperator) {
      const body = this.readBody(end, hasBody)
      return [{ ...naryOperator(head.text, scripts, body, limits), style: head.style }]
    }
    const name: MathTextNode = { text: head.text, style: head.style, letters: MathStyle.Plain }
    const hasScripts = scripts.lower !== undefined || scripts.upper !== undefined
    // While typing, a name that is the last token gets an empty argument to fill in. In a script
    // it stays a name, so that "y_max" can be typed.
    const waits = this.isTyped && !isInScript && this.at === this.tokens.length
    // A name without operand and scripts remains text. With scripts it becomes a function, whose
    // argument may be empty.
    if (hasBody === undefined && !hasScripts && !waits) return [name]
    const argument = hasBody === undefined ? [] : withoutMarks(this.deeper(end, () => this.readOperands(end)))
    const isLimit = limits !== undefined || takesLimits(head.text)
    // Names such as "lim" get their script as a limit, others as a normal script: compare
    // "lim_(n→∞)" with "log_2".
    if (isLimit) return [functionOf(withLimits([name], scripts), argument)]
    return [functionOf([hasScripts ? withScripts([name], scripts) : name], argument)]
  }

  /**
   * Moves to the operand of a function or a large operator. Returns true after the character "▒", and undefined if
   * there is no operand.
   */
  private skipToBody(end: number): boolean | undefined {
    // One blank before the operand is skipped, but the cursor moves only if an operand follows.
    // Otherwise the caller still finds the blank.
    const next = this.kindAt(end) === 'space' ? this.at + 1 : this.at
    const kind = this.kindAt(end, next)
    if (kind === 'body' || kind === 'apply') {
      this.at = next + 1
      return kind === 'body'
    }
    // A closing bracket without an opening one is text, and ends the operand of the function or operator.
    const isClosed = kind === 'other' && tokenKindOf(this.tokens[next]!.text) === 'close'
    if (isClosed || !this.startsOperand(end, next)) return undefined
    this.at = next
    return false
  }

  private readBody(end: number, isMarked: boolean | undefined): MathRow {
    if (isMarked === undefined) return []
    // Only the group itself is the operand then, so in "∫▒〖x〗+1" the "+1" stays outside.
    const isGroup = this.isAt('〖', end) && this.startsOperand(end)
    return this.deeper(end, () => {
      if (isGroup) return withoutMarks(this.readEntity(end))
      // After "▒" the operand reaches up to the end of the enclosing part, including operators.
      // Without it, just one run or fraction is taken: "∑ a+b" sums a alone.
      return isMarked ? this.readExpression(end) : this.readFraction(end)
    })
  }

  private readEntity(end: number): MathRow {
    const token = this.tokens[this.at]
    switch (this.kindAt(end)) {
      case 'object':
        return token?.object ? [{ object: this.nextToken().object! }] : []
      case 'digit':
        return this.readNumber(end)
      case 'letter':
        return this.readLetters(end)
      case 'open':
      case 'bar':
        // A bracket or bar without a partner ahead is kept as a character.
        return this.startsOperand(end) ? [this.readBrackets()] : [this.readText()]
      case 'root':
        return [this.readRoot(end)]
      case 'box':
        return [this.readBox(end)]
      case 'array':
        return [this.readArray(end)]
      case 'group':
        return [this.readGroupCharacter(end)]
      case undefined:
        return []
      default:
        // An arrow before a limit mark also arrives here, and readLimit then recognizes it by its
        // text.
        return [this.readText()]
    }
  }

  private readNumber(end: number): MathRow {
    const row = [this.readText()]
    for (;;) {
      const isPoint = this.isAt('.', end) || this.isAt(',', end)
      // A point or comma belongs to the number only between digits. "3.14" is read as a whole, but
      // "3," leaves the comma to the caller.
      if (isPoint && this.kindAt(end, this.at + 1) === 'digit') row.push(this.readText())
      else if (this.kindAt(end) !== 'digit') return row
      row.push(this.readText())
    }
  }

  /**
   * Reads consecutive letters. The last one is left out if an accent follows, because the accent belongs to that letter
   * only.
   */
  private readLetters(end: number): MathRow {
    const row = [this.readText()]
    // The first letter is taken without this check, since it may be the accented one itself. For
    // "abx" with an accent, this call returns a and b, and the next one returns x.
    while (this.kindAt(end) === 'letter' && this.kindAt(end, this.at + 1) !== 'accent') row.push(this.readText())
    return row
  }

  private readBrackets(): MathSyntaxNode {
    const start = this.at
    // The callers have checked with startsOperand that a partner exists.
    const close = this.partners[start]!
    const before = this.kindAt(close, start + 1)
    const begin = signOf(this.nextToken())
    if (before === 'script' && begin === '(') return this.readPreScripts(close)
    const { parts, separators } = this.readParts(close, 'separator')
    this.at = close
    const end = signOf(this.nextToken())
    // A delimiter has a single separator sign, so the first one counts for all parts.
    return delimiter({ begin, end, separator: separators[0] }, ...parts)
  }

  /** Reads scripts before their base, such as "_a^b x". A single script without a base remains text. */
  private readFreeScripts(end: number): MathRow {
    const start = this.at
    const { lower = [], upper = [] } = this.readScripts(end)
    // Missing and empty scripts are treated alike. The cursor goes back to the mark, and the same
    // tokens are read again as text, so "_n x" keeps its underscore.
    if (lower.length === 0 || upper.length === 0) {
      const behind = this.at
      this.at = start
      return this.readAsTyped(behind)
    }
    // This blank only ended the script, as in "_92^238 U".
    if (this.isAt(' ', end)) this.at++
    const base = this.startsOperand(end) ? this.deeper(end, () => this.readEntity(end)) : []
    return [withScripts(withoutMarks(base), { lower, upper }, SubSupKind.Pre)]
  }

  /** Reads scripts in brackets before their base, such as "(_a^b)x". */
  private readPreScripts(close: number): MathSyntaxNode {
    const { lower = [], upper = [] } = this.readScripts(close)
    const rest = this.readExpression(close)
    this.at = close + 1
    const end = this.tokens.length
    const base = this.startsOperand(end) ? this.readEntity(end) : []
    // Anything left in the brackets after the scripts comes before the operand that follows them,
    // and both form the base.
    return withScripts([...rest, ...withoutMarks(base)], { lower, upper }, SubSupKind.Pre)
  }

  /** Reads everything before `end`, divided at tokens of the given kind. */
  private readParts(end: number, kind: MathTokenKind): { parts: MathRow[]; separators: (string | undefined)[] } {
    const parts: MathRow[] = []
    const separators: (string | undefined)[] = []
    for (;;) {
      const next = this.findNext(kind, end)
      parts.push(this.readExpression(next))
      if (next >= end) return { parts, separators }
      const { text } = this.nextToken()
      // The token after "ⓜ" is the separator sign itself and not a part of the next expression.
      // Other separators give undefined.
      separators.push(text === 'ⓜ' && this.at < end ? this.nextToken().text : undefined)
    }
  }

  private findNext(kind: MathTokenKind, end: number): number {
    for (let i = this.at; i < end; i++) {
      if (this.tokens[i]?.kind === kind) return i
      // Jumps over a bracketed part, so that "&" in an inner bracket doesn't divide the outer one.
      // The maximum keeps a closing bracket from leading back to its opening one.
      i = Math.max(i, this.partners[i] ?? i)
    }
    return end
  }

  /** Reads two values such as "(a&b)". In "(b)" and "b" the first one is undefined. */
  private readTwo(end: number): readonly [first: MathRow | undefined, second: MathRow] {
    if (this.isAt('(', end) && this.startsOperand(end)) {
      const close = this.partners[this.at]!
      this.at++
      const isPair = this.findNext('cell', close) < close
      // Without a "&" the bracket belongs to the value, and readFactor below must see it again.
      if (!isPair) this.at--
      else {
        const { parts } = this.readParts(close, 'cell')
        this.at = close + 1
        // The first "&" separates the two values. Contents of further cells are joined to the
        // second one.
        return [parts[0], parts.slice(1).flat()]
      }
    }
    const sign = this.readSign(end)
    return [undefined, [...sign, ...withoutGroup(this.startsOperand(end) ? this.readFactor(end) : [])]]
  }

  private readRoot(end: number): MathSyntaxNode {
    const { text, style } = this.nextToken()
    if (text === '⒭') {
      const degree = this.readOperands(end)
      // In this form "▒" separates the degree from the base, as in "⒭n▒x".
      if (this.kindAt(end) === 'body') this.at++
      return { ...radical(withoutGroup(this.readOperands(end)), withoutGroup(degree)), style }
    }
    const [degree, base] = this.readTwo(end)
    const usual = text === '∛' ? '3' : text === '∜' ? '4' : undefined
    // The degree of "∛" and "∜" takes precedence over one written in brackets.
    return { ...radical(base, usual ? [{ text: usual, style }] : degree), style }
  }

  private readBox(end: number): MathSyntaxNode {
    const { text, style } = this.nextToken()
    const [flags, base] = this.readTwo(end)
    // The digits are separate nodes and are joined before the conversion. Without a first value
    // this stays undefined, and a default applies.
    const flagValue = flags && Number(flags.map(node => (isText(node) ? node.text : '')).join(''))
    const isPhantom = text in phantomFlags
    return { ...(isPhantom ? phantomOf(base, flagValue ?? phantomFlags[text]!) : boxOf(text, base, flagValue)), style }
  }

  private readArray(end: number): MathRow[number] {
    // An array sign without a complete bracket directly behind it is an ordinary character, as in
    // "■ x".
    if (this.kindAt(end, this.at + 1) !== 'open' || !this.startsOperand(end, this.at + 1)) return this.readText()
    const { text, style } = this.nextToken()
    const close = this.partners[this.at++]!
    const rows: MathRow[][] = []
    for (;;) {
      const rowEnd = this.findNext('row', close)
      // Rows of an equation array are not divided at "&", which stays in the row as text. Matrix
      // rows are split into cells.
      rows.push(text === '█' ? [this.readExpression(rowEnd)] : this.readParts(rowEnd, 'cell').parts)
      if (rowEnd >= close) break
      this.at = rowEnd + 1
    }
    this.at = close + 1
    if (text === '█') return { ...equationArray(rows.flat()), style }
    const cells = { ...matrix(rows), style }
    if (text === '■') return cells
    // The remaining sign has an opening brace and an empty closing sign.
    const [begin, last] = text === '⒨' ? ['(', ')'] : text === '⒩' ? ['‖', '‖'] : ['{', '']
    return delimiter({ begin: begin!, end: last! }, [cells])
  }

  private readGroupCharacter(end: number): MathSyntaxNode {
    const { text, style } = this.nextToken()
    const isTop = sideOfGroupSign(text) === 'top'
    const mark = this.kindAt(end) === 'limit' ? this.nextToken().text : undefined
    // A limit mark decides the side and overrides the usual one of the sign: "┬" puts the content
    // below, so the sign is on top.
    const side = (mark ? mark === '┬' : isTop) ? MathSide.Top : MathSide.Bottom
    const base = withoutGroup(this.startsOperand(end) ? this.readEntity(end) : [])
    // With a limit mark, even "¯" and "▁" become a group character instead of a bar.
    const isBar = !mark && (text === '¯' || text === '▁')
    return { ...(isBar ? bar(base, side) : groupCharacter(base, text, side)), style }
  }

  /** Calls `read` one level deeper. Below `maxDepth` the text is not parsed. */
  private deeper(end: number, read: () => MathRow): MathRow {
    // Takes everything up to "end" at once, so that the callers find no tokens left and return.
    if (this.depth >= maxDepth) return this.readAsTyped(end)
    this.depth++
    const row = read()
    this.depth--
    return row
  }
}

/**
 * These characters group or mark a missing bracket, so that side of the delimiter gets an empty
 * sign.
 */
const signOf = ({ text }: MathToken): string => ('〖〗├┤'.includes(text) ? '' : text)
