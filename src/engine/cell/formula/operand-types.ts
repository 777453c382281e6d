import type { CellRectangle } from '../model/cell-rectangle'
import type { SheetCells } from '../model/cells/cell-access'
import type { FunctionDeclaration } from './formula-function'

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
} as const
export type OperandType = (typeof OperandType)[keyof typeof OperandType]

/** Names an error; its texts are looked up by it. "nil" is the empty intersection, "getdata" a result on its way. */
export type FormulaErrorKind =
  | 'value'
  | 'nil'
  | 'div'
  | 'ref'
  | 'name'
  | 'num'
  | 'na'
  | 'getdata'
  | 'uf'
  | 'calc'
  | 'spill'
  | 'busy'

interface OperandBase {
  /** Id of the number format that a function wants for its result. */
  readonly format?: number
  /** The conversions answer an error when the value has no such form; those of an array convert each element. */
  toNumber(): Operand
  toText(): Operand
  toBool(): Operand
}

export interface NumberOperand extends OperandBase {
  readonly type: typeof OperandType.Number
  readonly value: number
}

export interface StringOperand extends OperandBase {
  readonly type: typeof OperandType.String
  readonly value: string
}

export interface BoolOperand extends OperandBase {
  readonly type: typeof OperandType.Bool
  readonly value: boolean
}

/** Errors are values: a function that meets one among its arguments answers it. */
export interface ErrorValue extends OperandBase {
  readonly type: typeof OperandType.Error
  /** The error's text, such as "#DIV/0!". */
  readonly value: string
  readonly kind: FormulaErrorKind
}

/** An empty cell, a missing argument, or what an array has outside its stored part. */
export interface EmptyOperand extends OperandBase {
  readonly type: typeof OperandType.Empty
}

/** What a single cell can give to a calculation. */
export type ValueOperand = NumberOperand | StringOperand | BoolOperand | ErrorValue | EmptyOperand

interface ReferenceBase extends OperandBase {
  /** The reference's text without its sheet, such as "$B2:C3". */
  readonly value: string
  readonly range: CellRectangle
  readonly sheet: SheetCells
}

export interface RefOperand extends ReferenceBase {
  readonly type: typeof OperandType.Cell | typeof OperandType.Cell3D
  /** The referenced cell's value. */
  getValue(): ValueOperand
}

export interface AreaOperand extends ReferenceBase {
  readonly type: typeof OperandType.Area | typeof OperandType.Area3D
  /** The last sheet when the area goes over several; `sheet` is the first. */
  readonly lastSheet: SheetCells
  /** The value in the row or column of the formula's cell; an error when the area has neither. */
  cross(cell: CellRectangle): ValueOperand
  /** The values by rows, without what the options leave out. Of several sheets, the first. */
  getMatrix(options?: MatrixOptions): Matrix
}

export interface MatrixOptions {
  readonly skipHiddenRows?: boolean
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

export interface FunctionOperand extends OperandBase {
  readonly type: typeof OperandType.Function
  readonly declaration: FunctionDeclaration
}

export type ReferenceOperand = RefOperand | AreaOperand | NameOperand | StructuredReference
/** What a function or an operator gets and answers. */
export type Operand = ValueOperand | ReferenceOperand | ArrayValue
