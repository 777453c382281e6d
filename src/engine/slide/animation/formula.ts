/** Evaluates the formulas that animations use for positions, such as "#ppt_x+(cos(-2*pi*(1-$))*-#ppt_x)*(1-$)". */

/** Values of a formula's variables by name. A formula that uses an undefined value is invalid. */
export type Variables = Readonly<Record<string, number | undefined>>

const longestFormula = 1000
const deepestBracket = 50

const functions: Readonly<Record<string, (...values: readonly number[]) => number>> = {
  abs: Math.abs,
  acos: Math.acos,
  asin: Math.asin,
  atan: Math.atan,
  ceil: Math.ceil,
  cosh: Math.cosh,
  cos: Math.cos,
  deg: (value = NaN) => (value * 180) / Math.PI,
  exp: Math.exp,
  floor: Math.floor,
  ln: Math.log,
  max: Math.max,
  min: Math.min,
  rad: (value = NaN) => (value * Math.PI) / 180,
  rand: (value = NaN) => Math.random() * value,
  sinh: Math.sinh,
  sin: Math.sin,
  sqrt: Math.sqrt,
  tanh: Math.tanh,
  tan: Math.tan,
}
const constants: Readonly<Record<string, number>> = { pi: Math.PI, e: Math.E }

/** Sorts names by length, longest first, so that "cosh" is not read as "cos". */
const longestFirst = (names: readonly string[]): string[] => [...names].sort((a, b) => b.length - a.length)
const functionNames = longestFirst(Object.keys(functions))
const constantNames = longestFirst(Object.keys(constants))

const operators: readonly string[] = ['+', '-', '*', '/', '^']
const number = /(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/iy

export type Token =
  | { readonly kind: 'open' | 'close' | 'separator' }
  | { readonly kind: 'operator' | 'function' | 'variable' | 'constant'; readonly name: string }
  | { readonly kind: 'number'; readonly value: number }

const signs: Readonly<Record<string, Token>> = {
  '(': { kind: 'open' },
  ')': { kind: 'close' },
  ',': { kind: 'separator' },
}

export class Tokenizer {
  private readonly text: string
  private readonly variableNames: readonly string[]
  private position = 0

  constructor(text: string, variables: Variables) {
    this.text = text.toLowerCase()
    this.variableNames = longestFirst(Object.keys(variables))
  }

  /** Returns the next token, or undefined at the end and before unknown text. */
  nextToken(): Token | undefined {
    const { text } = this
    while (text[this.position] === ' ') this.position++
    const sign = text[this.position]
    if (sign === undefined) return undefined
    const known = signs[sign]
    if (known || operators.includes(sign)) {
      this.position++
      return known ?? { kind: 'operator', name: sign }
    }
    number.lastIndex = this.position
    const digits = number.exec(text)?.[0]
    if (digits) {
      this.position += digits.length
      return { kind: 'number', value: Number(digits) }
    }
    return (
      this.readName('function', functionNames) ??
      this.readName('variable', this.variableNames) ??
      this.readName('constant', constantNames)
    )
  }

  get isAtEnd(): boolean {
    return this.text.slice(this.position).trim() === ''
  }

  private readName(kind: 'function' | 'variable' | 'constant', names: readonly string[]): Token | undefined {
    const name = names.find(known => this.text.startsWith(known, this.position))
    if (name === undefined) return undefined
    this.position += name.length
    return { kind, name }
  }
}

/** Returns the value of a formula, or undefined if it is invalid or its result is not a finite number. */
export function evaluate(text: string, variables: Variables): number | undefined {
  if (text.length > longestFormula) return undefined
  const value = new Reader(new Tokenizer(text, variables), variables).read()
  return Number.isFinite(value) ? value : undefined
}

/** Parses and evaluates a formula. The result is NaN if anything in it is invalid. */
class Reader {
  private readonly tokens: Tokenizer
  private readonly variables: Variables
  private token: Token | undefined
  private depth = 0

  constructor(tokens: Tokenizer, variables: Variables) {
    this.tokens = tokens
    this.variables = variables
    this.token = tokens.nextToken()
  }

  read(): number {
    const value = this.sum()
    return this.token === undefined && this.tokens.isAtEnd ? value : NaN
  }

  private next(): void {
    this.token = this.tokens.nextToken()
  }

  private readOperator(...names: readonly string[]): string | undefined {
    const { token } = this
    if (token?.kind !== 'operator' || !names.includes(token.name)) return undefined
    this.next()
    return token.name
  }

  private sum(): number {
    let value = this.product()
    for (let sign = this.readOperator('+', '-'); sign; sign = this.readOperator('+', '-')) {
      const other = this.product()
      value = sign === '+' ? value + other : value - other
    }
    return value
  }

  private product(): number {
    let value = this.signed()
    for (let sign = this.readOperator('*', '/'); sign; sign = this.readOperator('*', '/')) {
      const other = this.signed()
      value = sign === '*' ? value * other : value / other
    }
    return value
  }

  private signed(): number {
    let factor = 1
    for (let sign = this.readOperator('+', '-'); sign; sign = this.readOperator('+', '-')) {
      if (sign === '-') factor = -factor
    }
    return factor * this.power()
  }

  private power(): number {
    let value = this.operand()
    // Powers are evaluated from left to right, and each exponent can have a minus sign.
    while (this.readOperator('^')) value **= (this.readOperator('-') ? -1 : 1) * this.operand()
    return value
  }

  private operand(): number {
    const { token } = this
    this.next()
    if (token?.kind === 'number') return token.value
    if (token?.kind === 'constant') return constants[token.name] ?? NaN
    if (token?.kind === 'variable') return this.variables[token.name] ?? NaN
    if (token?.kind === 'open') return this.inBrackets()[0] ?? NaN
    if (token?.kind !== 'function' || this.token?.kind !== 'open') return NaN
    this.next()
    return functions[token.name]?.(...this.inBrackets()) ?? NaN
  }

  /**
   * Reads the values up to the closing bracket. The opening one has already been read. Returns an empty list if the
   * closing bracket is missing or too many brackets are open.
   */
  private inBrackets(): number[] {
    if (++this.depth > deepestBracket) return []
    const values = [this.sum()]
    while (this.token?.kind === 'separator') {
      this.next()
      values.push(this.sum())
    }
    this.depth--
    if (this.token?.kind !== 'close') return []
    this.next()
    return values
  }
}
