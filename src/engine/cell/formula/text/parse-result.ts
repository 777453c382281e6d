/** What a parse tells about the text besides the formula itself. The cell editor colours and explains formulas by it. */
import type { ErrorId } from '../../../common/base/constants/error-ids'
import type { FunctionDeclaration } from '../formula-function'
import type { NameOperand, UnboundReference } from '../named-references'
import { OperandType, type StackEntry } from '../operand-types'
import type { AreaOperand, RefOperand } from '../reference-operands'
import type { StructuredReference } from './structured-reference'

/** A part of the formula's text, which has no "=" in front: from the first character to the one behind the last. */
export interface TextSpan {
  readonly start: number
  readonly end: number
}

export type FormulaReference = RefOperand | AreaOperand | NameOperand | StructuredReference | UnboundReference

export function isFormulaReference(entry: StackEntry): entry is FormulaReference {
  if (typeof entry === 'number') return false
  const { type } = entry
  return (type >= OperandType.Cell && type <= OperandType.Table) || type === OperandType.Unbound
}

/** A call of a function. */
export interface ParsedCall {
  readonly declaration: FunctionDeclaration
  /** The call around it. */
  readonly outer: ParsedCall | undefined
  /** Those whose end has been read, in editor mode also the one that the text breaks off in. */
  readonly argumentSpans: TextSpan[]
}

interface ParsedReference extends TextSpan {
  readonly operand: FormulaReference
  /** The innermost call that it stands in. */
  readonly call: ParsedCall | undefined
}

interface ParsedElement extends TextSpan {
  readonly kind: 'function' | 'operator' | '(' | ')'
  /** Of a function. */
  readonly declaration?: FunctionDeclaration
}

export class ParseResult {
  /** False when the text can't be read, and when parentheses had to be added. The editor gets past most errors. */
  isFormula = false
  /** The first error. A formula with an unknown name has one too, although it can be used. */
  error: ErrorId | undefined
  /** With the parentheses that were missing. */
  correctedText: string | undefined
  /** In the order of the text. */
  readonly references: ParsedReference[] = []
  readonly elements: ParsedElement[] = []
  isOperandExpected = true
  /** The call that the cursor stands in, and the argument, counted from 0. In editor mode only. */
  activeCall: ParsedCall | undefined
  activeArgument: number | undefined
}
