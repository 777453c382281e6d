import { AbsoluteEdge, CellRectangle } from './cell-rectangle'
import { displayedText } from './cells/displayed-text'
import { cellSeams } from './cells/cell-seams'
import { sheetPrefixText } from '../formula/text/reference-parser'
import type { Worksheet } from './worksheet'

/** One row in the list of watched cells, with the texts that the list shows. */
export class CellWatch {
  readonly sheet: Worksheet
  /** Always a single cell. */
  readonly cell: CellRectangle
  /** Whether the cell may have changed since the last call of `recompute`. */
  isDirty = true
  /** Defined name that refers to exactly this cell, or undefined. */
  name: string | undefined
  reference = ''
  /** Title of the document at the first call of `recompute`. Later titles are ignored. */
  bookName: string | undefined
  sheetName = ''
  value = ''
  formula = ''

  constructor(sheet: Worksheet, cell: CellRectangle) {
    this.sheet = sheet
    this.cell = cell
  }

  /**
   * Updates the shown texts and returns whether any of them has changed. Does nothing if `isDirty` is false, unless
   * `isForced` is true.
   */
  recompute({ isForced = false, title = '' } = {}): boolean {
    if (!this.isDirty && !isForced) return false
    this.isDirty = false
    const { sheet, cell, bookName = title } = this
    const { r1: row, c1: column } = cell
    const shown = sheet.visitCell(row, column, found => ({
      value: found ? displayedText(found) : '',
      formula: found?.formula ? `=${cellSeams.getFormulaText(found, 'screen')}` : '',
    }))
    const next = { ...shown, name: nameOf(sheet, cell), reference: cell.toA1(), bookName, sheetName: sheet.name }
    const hasChanged = Object.entries(next).some(([field, value]) => Reflect.get(this, field) !== value)
    Object.assign(this, next)
    return hasChanged
  }
}

function nameOf({ id, name, workbook }: Worksheet, { r1, c1 }: CellRectangle): string | undefined {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const cellReference =
    sheetPrefixText({ book: undefined, first: name, last: name }) +
    new CellRectangle(c1, r1, c1, r1, C1 + R1 + C2 + R2).toA1()
  const { names } = workbook.dependencyGraph
  return [...names.of(id), ...names.of(undefined)].find(({ reference }) => reference === cellReference)?.name
}
