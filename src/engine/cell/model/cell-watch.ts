import { AbsoluteEdge, CellRectangle } from './cell-rectangle'
import { displayedText } from './cells/displayed-text'
import { cellSeams } from './cells/cell-seams'
import { sheetPrefixText } from '../formula/text/reference-parser'
import type { Worksheet } from './worksheet'

/** What the list of watched cells shows of one of them. */
export class CellWatch {
  readonly sheet: Worksheet
  /** One cell. */
  readonly cell: CellRectangle
  /** The cell may have changed since `recompute`. */
  isDirty = true
  /** The defined name that stands for exactly this cell. */
  name: string | undefined
  reference = ''
  /** The title of the document; it is taken once. */
  bookName: string | undefined
  sheetName = ''
  value = ''
  formula = ''

  constructor(sheet: Worksheet, cell: CellRectangle) {
    this.sheet = sheet
    this.cell = cell
  }

  /** True when something that is shown has changed. `isForced`: looks even if the cell is not known to have changed. */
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
  const wanted =
    sheetPrefixText({ book: undefined, first: name, last: name }) +
    new CellRectangle(c1, r1, c1, r1, C1 + R1 + C2 + R2).toA1()
  const { names } = workbook.dependencyGraph
  return [...names.of(id), ...names.of(undefined)].find(({ reference }) => reference === wanted)?.name
}
