/** References to cells and areas, which read the values of these cells. */
import { AbsoluteEdge, CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { ArrayValue } from './array-value'
import { operandOfCell, readMatrix, readValues } from './cell-reading'
import { type ErrorValue, errorValue } from './error-value'
import { type Matrix, type MatrixOptions, OperandType } from './operand-types'
import { sheetsBetween } from './formula-sheets'
import { emptyOperand, NumberOperand, type ValueOperand } from './value-operands'

interface SheetOptions {
  /** Whether the text of the reference names its sheet. */
  readonly isNamed: boolean
  /** Last sheet of an area over several sheets. */
  readonly lastSheet?: Worksheet
}

/** Creates a reference to a single cell or to an area, depending on the range. */
export function referenceTo(
  range: CellRectangle,
  sheet: Worksheet,
  { isNamed, lastSheet = sheet }: SheetOptions = { isNamed: false },
): RefOperand | AreaOperand {
  return lastSheet === sheet && isWrittenAsCell(range)
    ? new RefOperand(range, sheet, isNamed)
    : new AreaOperand(range, sheet, isNamed, lastSheet)
}

/**
 * Whether a range is written as a single cell. "$A$1:A1" is an area, because its end moves when the formula is copied.
 */
function isWrittenAsCell(range: CellRectangle): boolean {
  const { absolute } = range
  const { C1, R1, C2, R2 } = AbsoluteEdge
  return range.isOneCell() && !(absolute & C1) === !(absolute & C2) && !(absolute & R1) === !(absolute & R2)
}

abstract class CellReference {
  readonly format = undefined
  readonly range: CellRectangle
  /** Sheet of the cells, or the first sheet of an area over several sheets. */
  readonly sheet: Worksheet

  constructor(range: CellRectangle, sheet: Worksheet) {
    this.range = range
    this.sheet = sheet
  }

  /** Text of the reference without its sheet, such as "$B2:C3". */
  get value(): string {
    return this.range.toA1()
  }

  /** Whether the text of the reference names the sheet. */
  abstract readonly isSheetNamed: boolean
  abstract readonly lastSheet: Worksheet

  /** Returns the same reference to other cells, or the error "#REF!" if `range` is undefined. */
  withRange(range: CellRectangle | undefined): RefOperand | AreaOperand | ErrorValue {
    const { sheet, isSheetNamed: isNamed, lastSheet } = this
    return range ? referenceTo(range, sheet, { isNamed, lastSheet }) : errorValue('ref')
  }

  /** Returns a reference to the same cells of another sheet, or of several sheets. */
  onSheet(sheet: Worksheet, options: SheetOptions): RefOperand | AreaOperand {
    return referenceTo(this.range, sheet, options)
  }
}

export class RefOperand extends CellReference {
  readonly type: typeof OperandType.Cell | typeof OperandType.Cell3D

  constructor(range: CellRectangle, sheet: Worksheet, isSheetNamed = false) {
    super(range, sheet)
    this.type = isSheetNamed ? OperandType.Cell3D : OperandType.Cell
  }

  get isSheetNamed(): boolean {
    return this.type === OperandType.Cell3D
  }

  get lastSheet(): Worksheet {
    return this.sheet
  }

  getValue(): ValueOperand {
    return this.sheet.visitCell(this.range.r1, this.range.c1, operandOfCell)
  }

  toNumber(): ValueOperand {
    return this.getValue().toNumber()
  }

  toText(): ValueOperand {
    return this.getValue().toText()
  }

  toBool(): ValueOperand {
    return this.getValue().toBool()
  }
}

/** The part of an area that `toArrayValue` reads. */
interface ArrayPart {
  readonly filler?: ValueOperand
  readonly lastRow?: number
  readonly lastColumn?: number
}

export class AreaOperand extends CellReference {
  readonly type: typeof OperandType.Area | typeof OperandType.Area3D
  readonly lastSheet: Worksheet

  constructor(range: CellRectangle, sheet: Worksheet, isSheetNamed = false, lastSheet = sheet) {
    super(range, sheet)
    this.type = isSheetNamed ? OperandType.Area3D : OperandType.Area
    this.lastSheet = lastSheet
  }

  get isSheetNamed(): boolean {
    return this.type === OperandType.Area3D
  }

  /**
   * Returns the value for a formula in `cell` that needs a single one: the value of a single cell, or the value in the
   * same row of a column or in the same column of a row. Everything else is an error.
   */
  cross(cell: CellRectangle): ValueOperand {
    const { c1, r1, c2, r2 } = this.range
    if (this.lastSheet !== this.sheet) return errorValue('value')
    if (this.range.isOneCell()) return this.valueAt(r1, c1)
    if (c1 === c2 && r1 <= cell.r1 && cell.r1 <= r2) return this.valueAt(cell.r1, c1)
    if (r1 === r2 && c1 <= cell.c1 && cell.c1 <= c2) return this.valueAt(r1, cell.c1)
    return errorValue('value')
  }

  /** Returns the value of a cell on the first sheet. The row and column are those of the sheet. */
  private valueAt(row: number, column: number): ValueOperand {
    return this.sheet.visitCell(row, column, operandOfCell)
  }

  /** Returns the value at this offset from the first cell, or undefined outside the area. */
  getElement(row: number, column: number): ValueOperand | undefined {
    const { c1, r1, width, height } = this.range
    return row < height && column < width ? this.valueAt(r1 + row, c1 + column) : undefined
  }

  /**
   * Returns the values by rows, without those that `options` skip. Only the first of several sheets is read. Rows and
   * columns after the last cell of the sheet are missing.
   */
  getMatrix(options: MatrixOptions = {}): Matrix {
    return readMatrix(this.sheet, this.range, options)
  }

  /**
   * Returns the values of all cells that are not empty, row by row, on all sheets. If a sheet was removed, this is the
   * error "#REF!".
   */
  getValues(options: MatrixOptions = {}): readonly ValueOperand[] {
    const sheets = sheetsBetween(this.sheet, this.lastSheet)
    if (sheets.length === 0) return [errorValue('ref')]
    return sheets.flatMap(sheet => readValues(sheet, this.range, options))
  }

  /** Returns the number of cells without a value, on all sheets. */
  countEmptyCells(): NumberOperand | ErrorValue {
    const sheets = sheetsBetween(this.sheet, this.lastSheet)
    if (sheets.length === 0) return errorValue('ref')
    return new NumberOperand(this.range.width * this.range.height * sheets.length - this.getValues().length)
  }

  /**
   * Returns the values of the area, or only of its first rows and columns. `lastRow` and `lastColumn` are offsets, so 0
   * means one row or column. Cells after the last one of the sheet aren't stored. Empty cells become `filler`.
   */
  toArrayValue({ filler = emptyOperand, lastRow = Infinity, lastColumn = Infinity }: ArrayPart = {}): ArrayValue {
    const { c1, r1, c2, r2 } = this.range
    const range = new CellRectangle(c1, r1, Math.min(c2, c1 + lastColumn), Math.min(r2, r1 + lastRow))
    const { width, height } = range
    const matrix = readMatrix(this.sheet, range)
    const storedWidth = matrix[0]?.length ?? 0
    const isNarrower = storedWidth < width
    const rows = matrix.map(row => (isNarrower ? [...row, filler] : row))
    if (rows.length < height) rows.push(new Array<ValueOperand>(storedWidth + Number(isNarrower)).fill(filler))
    const array = new ArrayValue(rows, height, width)
    return filler === emptyOperand ? array : array.map(value => (value.type === OperandType.Empty ? filler : value))
  }

  /** Returns an error, because only single values can be converted. Use `cross` to get one. */
  toNumber(): ErrorValue {
    return errorValue('value')
  }

  toText(): ErrorValue {
    return errorValue('value')
  }

  toBool(): ErrorValue {
    return errorValue('value')
  }
}
