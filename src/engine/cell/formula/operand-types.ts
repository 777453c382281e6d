import type { ArrayValue } from './array-value'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import type { NameOperand, UnboundReference } from './named-references'
import type { AreaOperand, RefOperand } from './reference-operands'
import type { StructuredReference } from './text/structured-reference'
import type { ValueOperand } from './value-operands'

export type { ArrayValue } from './array-value'
export type { ErrorValue, FormulaErrorKind } from './error-value'
export type { NameOperand, UnboundReference } from './named-references'
export type { AreaOperand, RefOperand } from './reference-operands'
export type { StructuredReference } from './text/structured-reference'
export type { BoolOperand, EmptyOperand, NumberOperand, StringOperand, ValueOperand } from './value-operands'

/** What a token of a formula, or a value of its calculation, is. */
export const OperandType = {
  Number: 1,
  String: 2,
  Bool: 3,
  Error: 4,
  Empty: 5,
  Cell: 6,
  Cell3D: 7,
  Area: 8,
  Area3D: 9,
  Name: 10,
  Name3D: 11,
  Table: 12,
  Array: 13,
  Function: 14,
  Operator: 15,
  /** Parentheses that the user typed around an expression; they are kept for the text alone. */
  Parentheses: 16,
  /** Between these two the calculation works through arrays, as an array formula does. */
  ArrayArgumentStart: 17,
  ArrayArgumentEnd: 18,
  /** A reference to another workbook, or to a sheet that this one does not have. */
  Unbound: 19,
  /** In front of an argument that is only calculated when its function needs it. */
  ArgumentGate: 20,
} as const
export type OperandType = (typeof OperandType)[keyof typeof OperandType]

export interface MatrixOptions {
  /** All rows that are hidden, or only those that a filter hides. */
  readonly skipHiddenRows?: 'all' | 'filtered'
  readonly skipErrors?: boolean
  /** Leaves out cells whose own formulas are subtotals. */
  readonly skipNestedSubtotals?: boolean
}

/** Rows of elements. */
export type Matrix = readonly (readonly ValueOperand[])[]

/**
 * What a function or an operator gets and answers. Names and tables are references that the calculation has resolved before.
 */
export type Operand = ValueOperand | RefOperand | AreaOperand | ArrayValue

/** A function in a formula. The number of its arguments stands in front of it. */
export interface FunctionOperand {
  readonly type: typeof OperandType.Function
  readonly declaration: FunctionDeclaration
}

export interface OperatorOperand {
  readonly type: typeof OperandType.Operator
  /** The operator's text; "un_minus" and "un_plus" for signs in front of an operand. */
  readonly name: string
  readonly priority: number
  readonly isRightAssociative: boolean
  readonly argumentCount: 1 | 2
  evaluate(args: readonly Operand[], place: FormulaPlace): Operand
}

/** What matters to the text, or to the way of calculating, and has no value. */
export interface MarkerEntry {
  readonly type:
    | typeof OperandType.Parentheses
    | typeof OperandType.ArrayArgumentStart
    | typeof OperandType.ArrayArgumentEnd
}

export interface ArgumentGate {
  readonly type: typeof OperandType.ArgumentGate
  readonly declaration: FunctionDeclaration
  /** The number of the arguments in front. */
  readonly index: number
  /** The number of the argument's entries, which follow. */
  readonly length: number
}

/**
 * One entry of a parsed formula, which is a list with the operands in front of what takes them. A number is the count of
 * arguments of the function behind it. Entries are shared between formulas: to change one, put another in its place.
 */
export type StackEntry =
  | Operand
  | NameOperand
  | StructuredReference
  | UnboundReference
  | FunctionOperand
  | OperatorOperand
  | MarkerEntry
  | ArgumentGate
  | number
