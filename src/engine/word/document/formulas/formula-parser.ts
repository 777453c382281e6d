/*
 * Turns the tokens of a field's formula into nested closures that are evaluated later, so a syntax
 * error shows while parsing and a division by zero only when the closures run. Each operator level
 * reads the next stronger one, down to signs, percentages and single operands, and undefined from
 * one of them makes the whole parse fail. Position, depth and paragraph are state of the parser
 * that `parseTokens` resets, so a parser can be used again. Calculations in the text of cells go
 * through the same parser, but without access to other cells or bookmarks.
 */
import type { CParagraph } from '../../text/paragraph/paragraph'
import {
  FormulaError,
  formulaFunctions,
  numberOf,
  operatorLevels,
  syntaxError,
  type Expression,
  type FormulaValue,
} from './formula-functions'
import {
  readCellTokens,
  readFormulaTokens,
  type CellDirection,
  type CellRange,
  type FormulaToken,
} from './formula-tokens'
import { formatResult } from './result-text'

/** Largest nesting depth of parentheses, functions and signs. */
const deepest = 64

/** Provides the values of cells and bookmarks. `paragraph` is the one that contains the formula. */
export interface FormulaReferences {
  /** Returns the values of cells. `table` is the name of a bookmark in another table. */
  getCells(range: CellRange, paragraph: CParagraph | undefined, table?: string): FormulaValue
  getDirection(direction: CellDirection, paragraph: CParagraph | undefined): FormulaValue
  getBookmark(name: string): FormulaValue
}

/**
 * Cells and bookmarks still parse with these references. The error comes only when the expression
 * is evaluated.
 */
const noReferences: FormulaReferences = {
  getCells: syntaxError,
  getDirection: syntaxError,
  getBookmark: syntaxError,
}

/** A formula that can be evaluated. */
export class FieldFormula {
  /** Number format of the field, or "" if it has none. */
  format = ''
  /**
   * Undefined until `evaluate` succeeds, and again after an evaluation that fails.
   */
  result: number | undefined = undefined
  private readonly expression: Expression
  private readonly decimalSeparator: string

  constructor(expression: Expression, decimalSeparator: string) {
    this.expression = expression
    this.decimalSeparator = decimalSeparator
  }

  /** Evaluates the formula. Returns undefined if there is a result, otherwise the error. */
  evaluate(): FormulaError | undefined {
    const value = numberOf(this.expression())
    const isNumber = !(value instanceof FormulaError) && !Number.isNaN(value)
    // A power such as (-8)^0.5 gives NaN without a FormulaError, so NaN is turned into a syntax
    // error here.
    this.result = isNumber ? value : undefined
    return isNumber ? undefined : value instanceof FormulaError ? value : syntaxError()
  }

  /**
   * Needs a successful `evaluate` before it. The format is read at this call, so it can be set
   * after parsing.
   */
  resultText(): string | undefined {
    return this.result === undefined ? undefined : formatResult(this.result, this.format, this.decimalSeparator)
  }
}

/** Parser for the formulas of fields. */
export class FieldFormulaParser {
  readonly listSeparator: string
  readonly decimalSeparator: string
  private readonly references: FormulaReferences
  private paragraph: CParagraph | undefined = undefined
  private tokens: readonly FormulaToken[] = []
  private position = 0
  private depth = 0

  constructor(listSeparator = ',', decimalSeparator = '.', references = noReferences) {
    this.listSeparator = listSeparator
    this.decimalSeparator = decimalSeparator
    this.references = references
  }

  /** Parses a formula. `paragraph` is the one that contains the field. */
  parse(text: string, paragraph?: CParagraph): FieldFormula | FormulaError {
    const tokens = readFormulaTokens(text, this)
    const expression = tokens && this.parseTokens(tokens, paragraph)
    return expression ? new FieldFormula(expression, this.decimalSeparator) : syntaxError()
  }

  /** Parses tokens that were read before. Returns undefined if they are not a valid formula. */
  parseTokens(tokens: readonly FormulaToken[], paragraph?: CParagraph): Expression | undefined {
    this.tokens = tokens
    this.paragraph = paragraph
    this.position = this.depth = 0
    const expression = this.readOperation(0)
    // Tokens left over, such as the second number in "2 3", make the formula invalid even though
    // its beginning could be read.
    return this.position === tokens.length ? expression : undefined
  }

  private accept(kind: FormulaToken['kind']): boolean {
    const isNext = this.tokens[this.position]?.kind === kind
    if (isNext) this.position++
    return isNext
  }

  /**
   * Reads operators of one level from left to right, so 10-4-3 is (10-4)-3 = 3 and 2^3^2 is 8^2 =
   * 64. Past the last level come the signs.
   */
  private readOperation(level: number): Expression | undefined {
    const operators = operatorLevels[level]
    if (!operators) return this.readSigned()
    let left = this.readOperation(level + 1)
    for (;;) {
      const token = this.tokens[this.position]
      const compute = token?.kind === 'operator' ? operators.get(token.sign) : undefined
      if (!left || !compute) return left
      this.position++
      const right = this.readOperation(level + 1)
      left = right && combine(left, right, compute)
    }
  }

  /**
   * A sign binds more strongly than a power, so -2^2 is (-2)^2 = 4. Repeated signs count towards
   * the nesting depth.
   */
  private readSigned(): Expression | undefined {
    const token = this.tokens[this.position]
    if (token?.kind !== 'operator' || (token.sign !== '-' && token.sign !== '+')) return this.readPercentage()
    this.position++
    const expression = this.readInside(() => this.readSigned())
    return expression && token.sign === '-' ? change(expression, value => -value) : expression
  }

  /**
   * Each percent sign divides by 100 before a leading minus applies: 50% is 0.5, and 50%% is
   * 0.005.
   */
  private readPercentage(): Expression | undefined {
    let expression = this.readOperand()
    for (;;) {
      const token = this.tokens[this.position]
      if (!expression || token?.kind !== 'operator' || token.sign !== '%') return expression
      this.position++
      expression = change(expression, value => value / 100)
    }
  }

  private readOperand(): Expression | undefined {
    // The closures run after parsing, so they keep this paragraph even if the parser has since
    // been given another one.
    const { references, paragraph } = this
    const token = this.tokens[this.position++]
    switch (token?.kind) {
      case 'number':
        return () => token.value
      case 'cells':
        return () => references.getCells(token.range, paragraph)
      case 'direction':
        return () => references.getDirection(token.direction, paragraph)
      case 'function':
        return this.readFunction(token.name)
      case 'name': {
        const next = this.tokens[this.position]
        // A name directly before cells is the bookmark of their table. On its own it is a bookmark
        // with a value.
        if (next?.kind !== 'cells') return () => references.getBookmark(token.name)
        this.position++
        return () => references.getCells(next.range, paragraph, token.name)
      }
      case '(': {
        const inner = this.readInside(() => this.readOperation(0))
        return inner && this.accept(')') ? inner : undefined
      }
      default:
        return undefined
    }
  }

  /**
   * Parentheses may be missing if no arguments are needed, so TRUE and TRUE() are equal. A wrong
   * number of arguments fails while parsing. Arguments are passed unevaluated, which lets IF skip
   * a branch and DEFINED catch an error.
   */
  private readFunction(name: string): Expression | undefined {
    const called = formulaFunctions.get(name)
    if (!called) return undefined
    const args: Expression[] = []
    if (this.accept('(') && !this.accept(')')) {
      do {
        const arg = this.readInside(() => this.readOperation(0))
        if (!arg) return undefined
        args.push(arg)
      } while (this.accept('separator'))
      if (!this.accept(')')) return undefined
    }
    return called.fewest <= args.length && args.length <= called.most ? () => called.compute(args) : undefined
  }

  private readInside(read: () => Expression | undefined): Expression | undefined {
    // The 65th nested level is refused, so that deep input ends as an invalid formula and not in a
    // stack overflow.
    if (this.depth >= deepest) return undefined
    this.depth++
    const expression = read()
    this.depth--
    return expression
  }
}

function combine(
  left: Expression,
  right: Expression,
  compute: (a: number, b: number) => number | FormulaError,
): Expression {
  // An error on the left is returned without evaluating the right side.
  return () => {
    const a = numberOf(left())
    if (a instanceof FormulaError) return a
    const b = numberOf(right())
    return b instanceof FormulaError ? b : compute(a, b)
  }
}

function change(expression: Expression, compute: (value: number) => number): Expression {
  return () => {
    const value = numberOf(expression())
    return value instanceof FormulaError ? value : compute(value)
  }
}

/**
 * Returns the number in the text of a cell, which can be a calculation. Numbers that are separated by words or line
 * ends are added. Returns undefined if there is none.
 */
export function readCellNumber(text: string, decimalSeparator = '.'): number | undefined {
  // Stays undefined until a number is found, which keeps a cell without numbers apart from one
  // that contains 0.
  let total: number | undefined
  for (const tokens of readCellTokens(text, decimalSeparator)) {
    const value = new FieldFormulaParser(',', decimalSeparator).parseTokens(tokens)?.()
    const numbers = tokens.map(token => (token.kind === 'number' ? token.value : NaN))
    // If the tokens are no valid calculation, they are added: 5 and 7 side by side give 12. One
    // token of another kind makes the sum NaN, and the check below then skips the whole group.
    const number = typeof value === 'number' ? value : numbers.reduce((sum, one) => sum + one, 0)
    if (Number.isFinite(number)) total = (total ?? 0) + number
  }
  return total
}
