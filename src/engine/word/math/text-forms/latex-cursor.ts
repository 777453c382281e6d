import { hasLayoutArgument, isLayoutOnly, signOfToken } from './latex-commands'
import type { LatexToken } from './latex-tokens'
import type { MathRow, MathSyntaxNode } from './syntax-nodes'
import { tokenKindOf, type MathTokenKind } from './token-kinds'

const isBlank = ({ object, text }: LatexToken): boolean => !object && isLayoutOnly(text)

/**
 * Moves over the tokens of a LaTeX text. Methods with a parameter `end` never read the token with this index or later
 * ones, and most of them skip blanks.
 */
export class LatexCursor {
  protected readonly tokens: readonly LatexToken[]
  protected at = 0

  constructor(tokens: readonly LatexToken[]) {
    this.tokens = tokens
  }

  /** Skips blanks, and commands for the layout with their arguments. */
  protected skipBlanks(end: number): void {
    let hasArgument = false
    while (this.at < end) {
      const token = this.tokens[this.at]!
      const { text, partner } = token
      if (hasArgument && text === '{' && partner >= 0 && partner < end) {
        this.at = partner
        hasArgument = false
      } else if (!isBlank(token)) return
      else if (hasLayoutArgument(text)) hasArgument = true
      this.at++
    }
  }

  /** Returns the text of the next token that isn't blank. Returns undefined at the end and for objects. */
  protected textAt(end: number): string | undefined {
    this.skipBlanks(end)
    const token = this.at < end ? this.tokens[this.at] : undefined
    return token?.object ? undefined : token?.text
  }

  protected accepts(text: string, end: number): boolean {
    const isThere = this.textAt(end) === text
    if (isThere) this.at++
    return isThere
  }

  protected nextToken(): LatexToken {
    return this.tokens[this.at++]!
  }

  /** Whether a script follows the token at `index`, which is by default the next one. */
  protected isBeforeScript(end: number, index = this.at): boolean {
    let next = index + 1
    while (next < end && isBlank(this.tokens[next]!)) next++
    return next < end && ['_', '^', "'"].includes(this.tokens[next]!.text)
  }

  /**
   * Returns the kind of the next character, even if it is written as a command. Returns undefined for other commands
   * and for braces.
   */
  protected kindAt(end: number): MathTokenKind | undefined {
    const text = this.textAt(end)
    if (text === undefined || text === '{' || text === '}') return undefined
    const sign = signOfToken(text)
    return /^\\./.test(sign) ? undefined : tokenKindOf(sign)
  }

  protected findNext(end: number, isWanted: (token: LatexToken) => boolean): number {
    for (let i = this.at; i < end; i++) {
      const token = this.tokens[i]!
      if (!token.object && isWanted(token)) return i
      i = Math.max(i, token.partner)
    }
    return end
  }

  /** Returns the index of the closing brace if a group begins here, otherwise undefined. */
  protected groupEnd(end: number): number | undefined {
    const { partner } = this.textAt(end) === '{' ? this.tokens[this.at]! : { partner: -1 }
    return partner < 0 || partner >= end ? undefined : partner
  }

  /** Returns the tokens of a group without parsing them, and moves to the token after it. */
  protected readRawGroup(end: number): readonly LatexToken[] {
    const close = this.groupEnd(end)
    if (close === undefined) return []
    const tokens = this.tokens.slice(this.at + 1, close)
    this.at = close + 1
    return tokens
  }

  /** Reads a name in braces, such as "{pmatrix}". */
  protected readName(end: number): string {
    return this.readRawGroup(end)
      .map(({ text }) => text)
      .join('')
  }

  /** Returns all remaining tokens as text and objects. */
  protected readPlain(end: number): MathRow {
    const row: MathSyntaxNode[] = []
    while (this.at < end) {
      const { text, style, object } = this.nextToken()
      row.push(object ? { object } : { text, style })
    }
    return row
  }
}
