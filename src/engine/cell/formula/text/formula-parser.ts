/**
 * Converts the text of a formula to its output stack, in which operands come before their operators and functions.
 * Operators and parentheses wait on another stack until their right side is complete, so formulas can be nested to any
 * depth.
 */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { argumentKind } from '../formula-function'
import { UnknownFunction } from '../function-registry'
import { operators, referenceUnion } from '../operators'
import { type MarkerEntry, type OperatorOperand, OperandType, type StackEntry } from '../operand-types'
import { emptyOperand } from '../value-operands'
import { type FormulaForm, formulaNotation } from './formula-language'
import { formulaText } from './formula-text'
import { type FormulaReference, isFormulaReference, type ParsedCall, ParseResult, type TextSpan } from './parse-result'
import { type FormulaSite, Tokenizer } from './tokenizer'

export interface ParseOptions {
  /** Form of the text. The default is "stored". */
  readonly form?: FormulaForm
  /** Whether the formula comes from a file. Such formulas have no limits of length and depth. */
  readonly isFromFile?: boolean
  /** Whether several references with separators between them are also a formula. */
  readonly acceptsReferenceList?: boolean
  /** Whether references in parentheses may have separators between them. */
  readonly acceptsUnions?: boolean
  /**
   * Position of the cursor in the cell editor. If it is set, the parser is in editor mode: it continues after errors,
   * and finds the argument at the cursor.
   */
  readonly cursor?: number
}

interface ParsedText {
  /**
   * The output stack, or undefined if the text is not a formula. In editor mode it contains everything that could be
   * read.
   */
  readonly stack: readonly StackEntry[] | undefined
  readonly result: ParseResult
}

export function parseFormulaText(text: string, site: FormulaSite, options: ParseOptions = {}): ParsedText {
  return new FormulaParser(text, site, options).parse()
}

const { ID } = c_oZylError
const typedLimits = { length: 8192, nestedCalls: 64, arguments: 255 }
const noLimits = { length: Infinity, nestedCalls: Infinity, arguments: Infinity }

const parentheses: MarkerEntry = { type: OperandType.Parentheses }
const arrayArgumentStart: MarkerEntry = { type: OperandType.ArrayArgumentStart }
const arrayArgumentEnd: MarkerEntry = { type: OperandType.ArrayArgumentEnd }

/** An open parenthesis. It belongs to a function if `call` is set. */
interface OpenParenthesis {
  readonly type: 'open'
  readonly call: ParsedCall | undefined
  /** Number of arguments before the current one. */
  argumentCount: number
  /** Position in the text at which the current argument begins. */
  argumentStart: number
  /** Index of the current argument's `ArgumentGate` in the output, or undefined if it has none. */
  gate: number | undefined
}

/** Stops the parser at the first error. It is only thrown and caught in this file. */
class ParseFailure extends Error {}

class FormulaParser {
  private readonly text: string
  private readonly options: ParseOptions
  private readonly isEditing: boolean
  private readonly limits: typeof typedLimits
  private readonly separator: string
  private readonly tokenizer: Tokenizer
  private readonly site: FormulaSite
  private readonly output: StackEntry[] = []
  private readonly waiting: (OperatorOperand | OpenParenthesis)[] = []
  private readonly result = new ParseResult()
  private call: ParsedCall | undefined
  private callDepth = 0
  private isOperandExpected = true
  private hasUnknownName = false

  constructor(text: string, site: FormulaSite, options: ParseOptions) {
    const notation = formulaNotation(options.form ?? 'stored')
    this.text = text
    this.site = site
    this.options = options
    this.isEditing = options.cursor !== undefined
    this.limits = options.isFromFile ? noLimits : typedLimits
    this.separator = notation.separators.argument
    this.tokenizer = new Tokenizer(text, site, notation)
  }

  parse(): ParsedText {
    const { result } = this
    try {
      if (this.text.length > this.limits.length) this.fail(ID.FormulaLimitError)
      this.readAll()
      this.finish()
      result.isFormula = true
    } catch (error) {
      if (!(error instanceof ParseFailure)) throw error
    }
    result.isOperandExpected = this.isOperandExpected
    if (this.hasUnknownName) result.error ??= ID.FormulaNameError
    return { stack: result.isFormula ? this.output : undefined, result }
  }

  private readAll(): void {
    const { tokenizer, text } = this
    for (;;) {
      const before = tokenizer.position
      if (!tokenizer.skipBlanks()) return
      const character = text[tokenizer.position]!
      if (character === ')') {
        this.close()
        this.addElement(')', 1)
      } else if (character === this.separator) this.separate()
      else if (this.isOperandExpected) this.readOperand(character)
      else this.readOperator(character, tokenizer.position > before)
    }
  }

  private readOperand(character: string): void {
    const { tokenizer } = this
    if (character === '(') {
      this.addElement('(', 1)
      this.open(undefined)
      return
    }
    const name = this.scanOperator(character)
    if (name !== undefined) {
      if (name !== '-' && name !== '+') this.stop(ID.FormulaOperatorError)
      this.addElement('operator', 1)
      this.waiting.push(operators.get(name === '-' ? 'un_minus' : 'un_plus')!)
      return
    }
    const start = tokenizer.position
    const operand = tokenizer.readOperand()
    if (operand === undefined) {
      this.fail(character === '{' ? ID.FormulaArrayError : ID.FormulaSyntaxError)
      this.skipUnreadable(character)
      return
    }
    if (operand.type === OperandType.Function) {
      const { declaration } = operand
      const end = tokenizer.position - 1
      this.result.elements.push({ kind: 'function', start, end, declaration }, { kind: '(', start: end, end: end + 1 })
      this.hasUnknownName ||= declaration instanceof UnknownFunction
      this.open({ declaration, outer: this.call, argumentSpans: [] })
      return
    }
    this.output.push(operand)
    this.isOperandExpected = false
    if (isFormulaReference(operand)) {
      this.result.references.push({ operand, start, end: tokenizer.position, call: this.call })
      this.hasUnknownName ||= isUnknownName(operand)
    }
  }

  /** Replaces text that can't be read with one operand, in editor mode. */
  private skipUnreadable(character: string): void {
    const { tokenizer, text } = this
    const brace = character === '{' ? text.indexOf('}', tokenizer.position) : -1
    tokenizer.position = brace < 0 ? text.length : brace + 1
    this.output.push(emptyOperand)
    this.isOperandExpected = false
  }

  private readOperator(character: string, hasBlanks: boolean): void {
    const name = this.scanOperator(character)
    if (name !== undefined) {
      this.addElement('operator', name.length)
      this.addOperator(operators.get(name)!)
    } else if (hasBlanks && this.output.at(-1) !== operators.get('%')) {
      // Blanks between two operands are an operator.
      this.addOperator(operators.get(' ')!)
    } else {
      this.fail(ID.FormulaOperatorError)
      this.tokenizer.position++
    }
  }

  /**
   * Returns the operator at the current position, or undefined if there is none. Blanks alone are not recognised here.
   */
  private scanOperator(character: string): string | undefined {
    const two = character + (this.text[this.tokenizer.position + 1] ?? '')
    if (two === '<>' || two === '<=' || two === '>=') return two
    return character !== ' ' && operators.has(character) ? character : undefined
  }

  private addOperator(operator: OperatorOperand): void {
    for (;;) {
      const top = this.waiting.at(-1)
      if (top === undefined || top.type === 'open') break
      if (operator.isRightAssociative ? top.priority <= operator.priority : top.priority < operator.priority) break
      this.output.push(top)
      this.waiting.pop()
    }
    if (operator.name === '%') {
      this.output.push(operator)
      return
    }
    this.waiting.push(operator)
    this.isOperandExpected = true
  }

  private open(call: ParsedCall | undefined): void {
    const { position } = this.tokenizer
    const open: OpenParenthesis = { type: 'open', call, argumentCount: 0, argumentStart: position, gate: undefined }
    this.waiting.push(open)
    this.isOperandExpected = true
    if (!call) return
    this.call = call
    if (++this.callDepth > this.limits.nestedCalls) this.fail(ID.FormulaLimitError)
    this.beginArgument(open, call)
  }

  /**
   * Moves the waiting operators since the last open parenthesis to the output. Returns this parenthesis, which stays on
   * the stack, or undefined if there is none.
   */
  private completeOperators(): OpenParenthesis | undefined {
    for (;;) {
      const top = this.waiting.at(-1)
      if (top === undefined || top.type === 'open') return top
      this.output.push(top)
      this.waiting.pop()
    }
  }

  private separate(): void {
    const { tokenizer } = this
    const top = this.waiting.at(-1)
    if (this.isOperandExpected) {
      if (top?.type === 'open' && top.call) this.output.push(emptyOperand)
      else this.fail(ID.FormulaOperatorError)
    }
    const open = this.completeOperators()
    if (open?.call) {
      this.endArgument(open, open.call, tokenizer.position)
      open.argumentCount++
      open.argumentStart = tokenizer.position + 1
      if (open.argumentCount >= this.limits.arguments) this.fail(ID.FormulaLimitError)
      this.beginArgument(open, open.call)
    } else if (open && this.options.acceptsUnions) {
      this.waiting.push(referenceUnion)
    } else if (open || !this.options.acceptsReferenceList) {
      this.fail(open ? ID.FormulaOperatorError : ID.FormulaSeparatorError)
    }
    tokenizer.position++
    this.isOperandExpected = true
  }

  private beginArgument(open: OpenParenthesis, { declaration }: ParsedCall): void {
    const { output } = this
    const { argumentCount: index } = open
    open.gate = undefined
    if (index > 0 && declaration.needsNextArgument) {
      open.gate = output.length
      output.push({ type: OperandType.ArgumentGate, declaration, index, length: 0 })
    }
    if (argumentKind(declaration, index) === 'array') output.push(arrayArgumentStart)
  }

  private endArgument(open: OpenParenthesis, call: ParsedCall, end: number): void {
    const span: TextSpan = { start: open.argumentStart, end }
    call.argumentSpans.push(span)
    this.findCursor(open, call, span)
    const { output } = this
    const { declaration } = call
    const { argumentCount: index, gate } = open
    if (argumentKind(declaration, index) === 'array') output.push(arrayArgumentEnd)
    if (gate === undefined) return
    output[gate] = { type: OperandType.ArgumentGate, declaration, index, length: output.length - gate - 1 }
  }

  /** Records the argument that contains the cursor. Inner calls end first, so the first match is kept. */
  private findCursor(open: OpenParenthesis, call: ParsedCall, { start, end }: TextSpan): void {
    const { result } = this
    const { cursor } = this.options
    if (cursor === undefined || result.activeCall || cursor < start || cursor > end) return
    result.activeCall = call
    result.activeArgument = open.argumentCount
  }

  /** Handles a closing parenthesis, including one that is missing at the end of the text. */
  private close(): void {
    const top = this.waiting.at(-1)
    const isEmpty = this.isOperandExpected
    if (isEmpty && !(top?.type === 'open' && top.call)) {
      this.fail(top && top.type !== 'open' ? ID.FormulaOperatorError : ID.FormulaParenthesesError)
    }
    const open = this.completeOperators()
    if (open === undefined) this.fail(ID.FormulaParenthesesError)
    else {
      this.waiting.pop()
      if (open.call) this.closeCall(open, open.call, isEmpty)
      else this.output.push(parentheses)
    }
    this.isOperandExpected = false
  }

  private closeCall(open: OpenParenthesis, call: ParsedCall, isEmpty: boolean): void {
    const { declaration } = call
    const hasArguments = !isEmpty || open.argumentCount > 0
    if (hasArguments) {
      if (isEmpty) this.output.push(emptyOperand)
      this.endArgument(open, call, this.tokenizer.position)
    } else {
      this.findCursor(open, call, { start: open.argumentStart, end: this.tokenizer.position })
      // The last marker can also belong to an outer argument that begins with this call, so the declaration is checked.
      if (argumentKind(declaration, 0) === 'array') this.output.pop()
    }
    const count = hasArguments ? open.argumentCount + 1 : 0
    if (count < declaration.minArguments || count > declaration.maxArguments) this.fail(ID.FormulaArgumentCountError)
    this.output.push(count, { type: OperandType.Function, declaration })
    this.call = call.outer
    this.callDepth--
  }

  private finish(): void {
    const { result, text } = this
    if (this.isEditing) {
      for (const open of this.waiting.toReversed()) {
        if (open.type !== 'open' || !open.call) continue
        const span = { start: open.argumentStart, end: text.length }
        open.call.argumentSpans.push(span)
        this.findCursor(open, open.call, span)
      }
      if (!this.isOperandExpected) this.completeOperators()
      return
    }
    const missing = this.waiting.filter(({ type }) => type === 'open').length
    const last = this.waiting.at(-1)
    if (this.isOperandExpected && !(last?.type === 'open' && last.call)) this.fail(ID.FormulaOperatorError)
    if (missing > 0) {
      for (let i = 0; i < missing; i++) this.close()
      this.completeOperators()
      result.correctedText = formulaText(this.output, this.site.cell, this.options.form)
      this.fail(ID.FormulaCorrectedError)
    }
    this.completeOperators()
  }

  /** Records an operator or parenthesis and continues after it. */
  private addElement(kind: '(' | ')' | 'operator', length: number): void {
    const { tokenizer, result } = this
    const start = tokenizer.position
    tokenizer.position += length
    result.elements.push({ kind, start, end: tokenizer.position })
  }

  /** Records the error unless there was an earlier one, and stops the parser unless it is in editor mode. */
  private fail(error: ErrorId): void {
    this.result.error ??= error
    if (!this.isEditing) throw new ParseFailure()
  }

  private stop(error: ErrorId): never {
    this.result.error ??= error
    throw new ParseFailure()
  }
}

function isUnknownName(reference: FormulaReference): boolean {
  if (reference.type === OperandType.Unbound) return reference.prefix.book === undefined
  if (reference.type !== OperandType.Name && reference.type !== OperandType.Name3D) return false
  const { value, sheet } = reference
  return sheet.workbook.dependencyGraph.findName(value, sheet.id) === undefined
}
