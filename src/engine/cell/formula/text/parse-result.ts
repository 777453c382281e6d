/** Information about the text of a parsed formula, with which the cell editor colours and explains formulas. */
import type { ErrorId } from '../../../common/base/constants/error-ids'
import type { FunctionDeclaration } from '../formula-function'
import type { NameOperand, UnboundReference } from '../named-references'
import { OperandType, type StackEntry } from '../operand-types'
import type { AreaOperand, RefOperand } from '../reference-operands'
import type { StructuredReference } from './structured-reference'

/** A part of the formula's text, which doesn't include "=". `end` is the position after the last character. */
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

export interface ParsedCall {
  readonly declaration: FunctionDeclaration
  /** The call that contains this one, if there is one. */
  readonly outer: ParsedCall | undefined
  /** Arguments whose end has been read. In editor mode also the argument in which the text ends. */
  readonly argumentSpans: TextSpan[]
}

interface ParsedReference extends TextSpan {
  readonly operand: FormulaReference
  /** The innermost call that contains the reference. */
  readonly call: ParsedCall | undefined
}

interface ParsedElement extends TextSpan {
  readonly kind: 'function' | 'operator' | '(' | ')'
  /** Declaration of the function, if the element is one. */
  readonly declaration?: FunctionDeclaration
}

export class ParseResult {
  /**
   * Whether the text is a formula. False if it can't be read or if parentheses had to be added. In editor mode most
   * errors are ignored.
   */
  isFormula = false
  /** The first error. A formula with an unknown name also has one, although it can be used. */
  error: ErrorId | undefined
  /** The text with parentheses that were missing, or undefined if none were. */
  correctedText: string | undefined
  /** References in the order of the text. */
  readonly references: ParsedReference[] = []
  /** Functions, operators and parentheses in the order of the text. */
  readonly elements: ParsedElement[] = []
  isOperandExpected = true
  /** The call that contains the cursor, in editor mode only. */
  activeCall: ParsedCall | undefined
  /** Index of the argument that contains the cursor, in editor mode only. */
  activeArgument: number | undefined
}
