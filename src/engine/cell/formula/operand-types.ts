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

/** Type of an entry in a parsed formula, or of a value in its calculation. */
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
  /** Parentheses that the user typed. They only matter for the text of the formula. */
  Parentheses: 16,
  /** Start of an argument that is calculated as in an array formula. */
  ArrayArgumentStart: 17,
  /** End of an argument that is calculated as in an array formula. */
  ArrayArgumentEnd: 18,
  /** A reference to another workbook, or to a sheet that doesn't exist in this workbook. */
  Unbound: 19,
  /** Precedes an argument that is only calculated if its function needs it. */
  ArgumentGate: 20,
} as const
export type OperandType = (typeof OperandType)[keyof typeof OperandType]

/** Values that are skipped when an area is read. */
export interface MatrixOptions {
  /** Whether to skip all hidden rows, or only those that a filter hides. */
  readonly skipHiddenRows?: 'all' | 'filtered'
  readonly skipErrors?: boolean
  /** Whether to skip cells whose formulas are subtotals. */
  readonly skipNestedSubtotals?: boolean
}

/** Values by rows. */
export type Matrix = readonly (readonly ValueOperand[])[]

/** An argument or a result of a function or operator. Names and tables have already been resolved to references. */
export type Operand = ValueOperand | RefOperand | AreaOperand | ArrayValue

/** A function call in a parsed formula. The number of its arguments precedes it. */
export interface FunctionOperand {
  readonly type: typeof OperandType.Function
  readonly declaration: FunctionDeclaration
}

export interface OperatorOperand {
  readonly type: typeof OperandType.Operator
  /** Text of the operator, or "un_minus" and "un_plus" for a sign before an operand. */
  readonly name: string
  readonly priority: number
  readonly isRightAssociative: boolean
  readonly argumentCount: 1 | 2
  evaluate(args: readonly Operand[], place: FormulaPlace): Operand
}

/**
 * An entry without a value, which affects only the text of the formula or the way in which an argument is calculated.
 */
export interface MarkerEntry {
  readonly type:
    | typeof OperandType.Parentheses
    | typeof OperandType.ArrayArgumentStart
    | typeof OperandType.ArrayArgumentEnd
}

/** Precedes an argument that is only calculated if the function needs it. */
export interface ArgumentGate {
  readonly type: typeof OperandType.ArgumentGate
  readonly declaration: FunctionDeclaration
  /** Number of arguments before this one. */
  readonly index: number
  /** Number of following entries that belong to the argument. */
  readonly length: number
}

/**
 * One entry of a parsed formula. Operands come before the functions and operators that use them. A number is the
 * argument count of the next function. Formulas share their entries, so an entry must be replaced instead of modified.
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
