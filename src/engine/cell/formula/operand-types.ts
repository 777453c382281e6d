import type { CellRectangle } from '../model/cell-rectangle'
import type { SheetCells } from '../model/cells/cell-access'
import type { ErrorValue } from './error-value'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import type { ValueOperand } from './value-operands'

export type { ErrorValue, FormulaErrorKind } from './error-value'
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
} as const
export type OperandType = (typeof OperandType)[keyof typeof OperandType]

interface OperandBase {
  readonly format?: number | undefined
  /** The conversions answer an error when the value has no such form; those of an array convert each element. */
  toNumber(): Operand
  toText(): Operand
  toBool(): Operand
}

interface CellReference extends OperandBase {
  /** The reference's text without its sheet, such as "$B2:C3". */
  readonly value: string
  readonly range: CellRectangle
  /** Of an area over several sheets, the first. */
  readonly sheet: SheetCells
  /** The same reference to other cells: a single cell or an area, as the range is. Without a range it is the ref error. */
  withRange(range: CellRectangle | undefined): RefOperand | AreaOperand | ErrorValue
  /** The same cells of another sheet; `isNamed` says whether the text names it. */
  onSheet(sheet: SheetCells, options: { readonly isNamed: boolean }): RefOperand | AreaOperand
}

export interface RefOperand extends CellReference {
  readonly type: typeof OperandType.Cell | typeof OperandType.Cell3D
  /** The referenced cell's value. */
  getValue(): ValueOperand
}

export interface AreaOperand extends CellReference {
  readonly type: typeof OperandType.Area | typeof OperandType.Area3D
  readonly lastSheet: SheetCells
  /** The value in the row or column of the formula's cell; an error when the area has neither. */
  cross(cell: CellRectangle): ValueOperand
  /**
   * The values by rows, without what the options leave out. Of several sheets, the first. Rows and columns behind the last
   * cell of the sheet are missing.
   */
  getMatrix(options?: MatrixOptions): Matrix
}

export interface MatrixOptions {
  /** All rows that are hidden, or only those that a filter hides. */
  readonly skipHiddenRows?: 'all' | 'filtered'
  readonly skipErrors?: boolean
  /** Leaves out cells whose own formulas are subtotals. */
  readonly skipNestedSubtotals?: boolean
}

/** Rows of elements. */
export type Matrix = readonly (readonly ValueOperand[])[]

/** A defined name. */
export interface NameOperand extends OperandBase {
  readonly type: typeof OperandType.Name | typeof OperandType.Name3D
  readonly value: string
  readonly sheet: SheetCells
  /** What the name stands for in a formula of the cell; an error when there is no such name. */
  resolveToArea(cell: CellRectangle): Operand
}

/** A reference to columns of a table. */
export interface StructuredReference extends OperandBase {
  readonly type: typeof OperandType.Table
  readonly value: string
  readonly tableName: string
  resolveToArea(cell: CellRectangle): Operand
}

export interface ArrayValue extends OperandBase {
  readonly type: typeof OperandType.Array
  /** The size that counts; an area's empty rest is not stored. */
  readonly rowCount: number
  readonly columnCount: number
  /** The filler of the array outside the stored part, undefined outside the array. */
  getElement(row: number, column: number): ValueOperand | undefined
  /** The stored part. */
  getMatrix(): Matrix
}

export type ReferenceOperand = RefOperand | AreaOperand | NameOperand | StructuredReference
/** What a function or an operator gets and answers. */
export type Operand = ValueOperand | ReferenceOperand | ArrayValue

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

export interface UnboundReference {
  readonly type: typeof OperandType.Unbound
  /** As files write it, such as "[1]Sheet1!A1". */
  readonly value: string
  /** What it refers to by now; the ref error when that is still missing. */
  resolve(): Operand
}

/** What matters to the text, or to the way of calculating, and has no value. */
export interface MarkerEntry {
  readonly type:
    | typeof OperandType.Parentheses
    | typeof OperandType.ArrayArgumentStart
    | typeof OperandType.ArrayArgumentEnd
}

/**
 * One entry of a parsed formula, which is a list with the operands in front of what takes them. A number is the count of
 * arguments of the function behind it. Entries are shared between formulas: to change one, put another in its place.
 */
export type StackEntry = Operand | UnboundReference | FunctionOperand | OperatorOperand | MarkerEntry | number
