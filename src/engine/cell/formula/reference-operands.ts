/** References to cells and areas, and the values that they read. */
import { AbsoluteEdge, CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { ArrayValue } from './array-value'
import { operandOfCell, readMatrix, readValues } from './cell-reading'
import { type ErrorValue, errorValue } from './error-value'
import { type Matrix, type MatrixOptions, OperandType } from './operand-types'
import { sheetsBetween } from './formula-sheets'
import { emptyOperand, NumberOperand, type ValueOperand } from './value-operands'

interface SheetOptions {
  /** The reference's text names its sheet. */
  readonly isNamed: boolean
  /** The end of an area over several sheets. */
  readonly lastSheet?: Worksheet
}

/** A reference to a single cell or to an area, as the range is. */
export function referenceTo(
  range: CellRectangle,
  sheet: Worksheet,
  { isNamed, lastSheet = sheet }: SheetOptions = { isNamed: false },
): RefOperand | AreaOperand {
  return lastSheet === sheet && isWrittenAsCell(range)
    ? new RefOperand(range, sheet, isNamed)
    : new AreaOperand(range, sheet, isNamed, lastSheet)
}

/** "$A$1:A1" is an area: its end moves away when the formula is copied. */
function isWrittenAsCell(range: CellRectangle): boolean {
  const { absolute } = range
  const { C1, R1, C2, R2 } = AbsoluteEdge
  return range.isOneCell() && !(absolute & C1) === !(absolute & C2) && !(absolute & R1) === !(absolute & R2)
}

abstract class CellReference {
  readonly format = undefined
  readonly range: CellRectangle
  /** Of an area over several sheets, the first. */
  readonly sheet: Worksheet

  constructor(range: CellRectangle, sheet: Worksheet) {
    this.range = range
    this.sheet = sheet
  }

  /** The reference's text without its sheet, such as "$B2:C3". */
  get value(): string {
    return this.range.toA1()
  }

  /** Whether the text names the sheet. */
  abstract readonly isSheetNamed: boolean
  abstract readonly lastSheet: Worksheet

  /** The same reference to other cells: a single cell or an area, as the range is. Without a range it is the ref error. */
  withRange(range: CellRectangle | undefined): RefOperand | AreaOperand | ErrorValue {
    const { sheet, isSheetNamed: isNamed, lastSheet } = this
    return range ? referenceTo(range, sheet, { isNamed, lastSheet }) : errorValue('ref')
  }

  /** The same cells of another sheet, or of several. */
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

  /** The referenced cell's value. */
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
   * The value that a formula which wants a single one takes: of a column that in the formula's row, of a row that in its
   * column. Everything else is an error.
   */
  cross(cell: CellRectangle): ValueOperand {
    const { c1, r1, c2, r2 } = this.range
    if (this.lastSheet !== this.sheet) return errorValue('value')
    if (this.range.isOneCell()) return this.valueAt(r1, c1)
    if (c1 === c2 && r1 <= cell.r1 && cell.r1 <= r2) return this.valueAt(cell.r1, c1)
    if (r1 === r2 && c1 <= cell.c1 && cell.c1 <= c2) return this.valueAt(r1, cell.c1)
    return errorValue('value')
  }

  /** The value of a cell of the first sheet, by its place on the sheet. */
  private valueAt(row: number, column: number): ValueOperand {
    return this.sheet.visitCell(row, column, operandOfCell)
  }

  /** The value so many rows and columns from the first cell; undefined outside the area. */
  getElement(row: number, column: number): ValueOperand | undefined {
    const { c1, r1, width, height } = this.range
    return row < height && column < width ? this.valueAt(r1 + row, c1 + column) : undefined
  }

  /**
   * The values by rows, without what the options leave out. Of several sheets, the first. Rows and columns behind the last
   * cell of the sheet are missing.
   */
  getMatrix(options: MatrixOptions = {}): Matrix {
    return readMatrix(this.sheet, this.range, options)
  }

  /** The values of the cells that there are, row by row, on all of the sheets. A missing sheet is the ref error. */
  getValues(options: MatrixOptions = {}): readonly ValueOperand[] {
    const sheets = sheetsBetween(this.sheet, this.lastSheet)
    if (sheets.length === 0) return [errorValue('ref')]
    return sheets.flatMap(sheet => readValues(sheet, this.range, options))
  }

  /** The cells without a value, on all of the sheets. */
  countEmptyCells(): NumberOperand | ErrorValue {
    const sheets = sheetsBetween(this.sheet, this.lastSheet)
    if (sheets.length === 0) return errorValue('ref')
    return new NumberOperand(this.range.width * this.range.height * sheets.length - this.getValues().length)
  }

  /**
   * All of the area, or its first rows and columns up to the limits, which are offsets: 0 takes one. What lies behind the last
   * cell of the sheet is not stored. The filler stands for empty cells.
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

  /** Only a single value can be converted; `cross` gives it. */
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
