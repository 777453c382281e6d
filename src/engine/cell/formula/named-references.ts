/** References that are looked up by name each time a formula is calculated. */
import type { CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import { errorValue, type ErrorValue } from './error-value'
import { formulaSeams } from './formula-seams'
import { findSheet } from './formula-sheets'
import { type Operand, OperandType } from './operand-types'
import { referenceTo } from './reference-operands'
import type { SheetPrefix } from './text/reference-parser'

/** A defined name. */
export class NameOperand {
  readonly type: typeof OperandType.Name | typeof OperandType.Name3D
  readonly value: string
  /** The formula's sheet, or for a 3-D name the one that it names. */
  readonly sheet: Worksheet

  constructor(name: string, sheet: Worksheet, isSheetNamed = false) {
    this.type = isSheetNamed ? OperandType.Name3D : OperandType.Name
    this.value = name
    this.sheet = sheet
  }

  /** What the name stands for in a formula of the cell; the name error when it is not defined. */
  resolveToArea(cell: CellRectangle): Operand {
    return formulaSeams.resolveName(this.value, this.sheet, cell) ?? errorValue('name')
  }

  /** The same for a name such as "Sheet1!$A$1,Sheet1!$C$1". There is at least one. */
  resolveToList(cell: CellRectangle): readonly Operand[] {
    const found = formulaSeams.resolveNameList(this.value, this.sheet, cell) ?? [errorValue('name')]
    return found.length > 0 ? found : [errorValue('value')]
  }
}

/** A reference to cells or a name of another workbook, or of a sheet that this one does not have. */
export class UnboundReference {
  readonly type = OperandType.Unbound
  readonly prefix: SheetPrefix
  /** A name is a text. */
  readonly target: CellRectangle | string
  /** The formula's own sheet. */
  readonly sheet: Worksheet

  constructor(prefix: SheetPrefix, target: CellRectangle | string, sheet: Worksheet) {
    this.prefix = prefix
    this.target = target
    this.sheet = sheet
  }

  /** The same reference to other cells; without them it is the ref error. */
  withTarget(target: CellRectangle | undefined): UnboundReference | ErrorValue {
    return target ? new UnboundReference(this.prefix, target, this.sheet) : errorValue('ref')
  }

  /** It leads to a sheet of another workbook of which this one has not a single cell: nobody can say what stands there. */
  get lacksCopies(): boolean {
    const { book, first } = this.prefix
    const sheet = book === undefined ? undefined : formulaSeams.findExternalSheet(book, first, this.sheet)
    return sheet?.cellRowCount === 0
  }

  /** What it refers to by now; the ref error when that is still missing. */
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
