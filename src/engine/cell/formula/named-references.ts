/** References that are resolved by name each time a formula is calculated. */
import type { CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { errorValue, type ErrorValue } from './error-value'
import { formulaSeams } from './formula-seams'
import { findSheet } from './formula-sheets'
import { type Operand, OperandType } from './operand-types'
import { referenceTo } from './reference-operands'
import type { SheetPrefix } from './text/reference-parser'

/** A defined name in a formula. */
export class NameOperand {
  readonly type: typeof OperandType.Name | typeof OperandType.Name3D
  readonly value: string
  /** Sheet of the formula, or the sheet in front of the name, as in "Sheet2!Total". */
  readonly sheet: Worksheet

  constructor(name: string, sheet: Worksheet, isSheetNamed = false) {
    this.type = isSheetNamed ? OperandType.Name3D : OperandType.Name
    this.value = name
    this.sheet = sheet
  }

  /** Returns the value of the name in a formula of the cell, or the error "#NAME?" if it is not defined. */
  resolveToArea(cell: CellRectangle): Operand {
    return formulaSeams.resolveName(this.value, this.sheet, cell) ?? errorValue('name')
  }

  /**
   * Returns all values of a name that can refer to several areas, such as "Sheet1!$A$1,Sheet1!$C$1". There is always at
   * least one.
   */
  resolveToList(cell: CellRectangle): readonly Operand[] {
    const found = formulaSeams.resolveNameList(this.value, this.sheet, cell) ?? [errorValue('name')]
    return found.length > 0 ? found : [errorValue('value')]
  }
}

/** A reference to cells or a name in another workbook, or in a sheet that doesn't exist in this workbook. */
export class UnboundReference {
  readonly type = OperandType.Unbound
  readonly prefix: SheetPrefix
  /** Cells, or the text of a name. */
  readonly target: CellRectangle | string
  /** Sheet of the formula. */
  readonly sheet: Worksheet

  constructor(prefix: SheetPrefix, target: CellRectangle | string, sheet: Worksheet) {
    this.prefix = prefix
    this.target = target
    this.sheet = sheet
  }

  /** Returns the same reference to other cells, or the error "#REF!" if `target` is undefined. */
  withTarget(target: CellRectangle | undefined): UnboundReference | ErrorValue {
    return target ? new UnboundReference(this.prefix, target, this.sheet) : errorValue('ref')
  }

  /**
   * Whether the reference leads to a sheet of another workbook of which no cell is stored here, so that its values are
   * unknown.
   */
  get lacksCopies(): boolean {
    const { book, first } = this.prefix
    const sheet = book === undefined ? undefined : formulaSeams.findExternalSheet(book, first, this.sheet)
    return sheet?.cellRowCount === 0
  }

  /** Returns the current value of the reference, or the error "#REF!" if its sheet is still missing. */
  resolveToArea(cell: CellRectangle): Operand {
    const { book, first, last } = this.prefix
    const [sheet, lastSheet] = [first, last].map(name =>
      book === undefined ? findSheet(name, this.sheet) : formulaSeams.findExternalSheet(book, name, this.sheet),
    )
    if (!sheet || !lastSheet) return errorValue('ref')
    if (typeof this.target !== 'string') return referenceTo(this.target, sheet, { isNamed: true, lastSheet })
    return formulaSeams.resolveName(this.target, sheet, cell) ?? errorValue('name')
  }
}
