/** How cells of a file have their formulas, and how those come back to the model. */
import { errorTextOfKind } from '../../../cell/formula/error-value'
import type { ParsedFormula as Formula } from '../../../cell/formula/formula-owner'
import { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { isCopyBelow } from '../../../cell/formula/text/copy-below'
import type { FormulaForm } from '../../../cell/formula/text/formula-language'
import { parseFormulaText } from '../../../cell/formula/text/formula-parser'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import type { Cell } from '../../../cell/model/cells/cell'
import { copyCellFormula, shareFormula } from '../../../cell/model/cells/cell-formula'
import { CellFormulaParent } from '../../../cell/model/cells/cell-formula-parent'
import { cellSeams } from '../../../cell/model/cells/cell-seams'
import { visitFormulaCells } from '../../../cell/model/cells/formula-cells'
import { setDataTables } from '../../../cell/model/data-tables'
import { rectangle, rectangleText } from '../../../cell/model/rectangle-kinds'
import { SheetRangeSet } from '../../../cell/model/sheet-range-set'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList } from '../../base/records/forms'
import { bool, enumeration, int32, record, string } from '../../base/records/records'
import { formulaNumbers } from './record-numbers'

export const FormulaType = { array: 0, dataTable: 1, normal: 2, shared: 3 } as const

export class StoredFormula extends record({
  /** It is calculated in every recalculation. */
  ca: bool,
  /** The cells that have the formula together. */
  ref: rectangle,
  /** The number of a formula that several cells have; only the first has its text. */
  si: int32,
  t: enumeration(FormulaType),
  text: string,
  /** The entry of the cell metadata, from 1, that says that the result takes the cells it needs. */
  cm: int32,
  /** Of a data table: its input cells, whether they were deleted, whether it has two, and whether the one is that of its row. */
  r1: rectangle,
  r2: rectangle,
  del1: bool,
  del2: bool,
  dt2D: bool,
  dtr: bool,
  /** Say nothing here; those of data tables are kept. */
  aca: bool,
  bx: bool,
}) {}

const { ref, r1, r2, ...otherNumbers } = formulaNumbers
export const storedFormula = propertyList(StoredFormula, {
  ...otherNumbers,
  ref: [ref, rectangleText],
  r1: [r1, rectangleText],
  r2: [r2, rectangleText],
})

/** Newer functions have other names in files. A text that is no formula stays as it is. */
export function formulaIn(form: FormulaForm, sheet: Worksheet): (text: string) => string {
  return text => {
    if (!text.includes('(')) return text
    const formula = new ParsedFormula(text, undefined, sheet)
    return formula.parse({ isFromFile: true }).isFormula ? formula.getText(form) : text
  }
}

/** Prepares the formulas of a sheet's cells, which come row by row. */
export class FormulaWriter {
  private readonly numbers = new Map<Formula, number>()
  /** What all cells of a shared formula have but the first. */
  private readonly members = new Map<Formula, Readonly<StoredFormula>>()
  private readonly wholeArrays = new Map<Formula, boolean>()
  private readonly getDynamicEntry: () => number
  private readonly dataTables: SheetRangeSet<Readonly<StoredFormula>> | undefined

  constructor(getDynamicEntry: () => number, dataTables?: SheetRangeSet<Readonly<StoredFormula>>) {
    this.getDynamicEntry = getDynamicEntry
    this.dataTables = dataTables
  }

  /** Undefined for a cell without a formula, and for one that shows a part of another cell's array. */
  prepare(cell: Cell): Readonly<StoredFormula> | undefined {
    const { formula, row, column } = cell
    if (!formula) return this.findDataTable(cell)
    const { shared, array } = formula
    if (array) return this.prepareArray(cell, formula, array.base.containsCell(row, column))
    if (!shared) return describe(cell, formula)
    const member = this.members.get(formula)
    if (member) return member
    const stored = describe(cell, formula)
    stored.ref = shared.range
    stored.si = this.numberOf(formula)
    stored.t = FormulaType.shared
    this.members.set(formula, new StoredFormula({ si: stored.si, t: FormulaType.shared }).share())
    return stored
  }

  /**
   * The same for a cell that stands so many rows further up in the file: its references go with it, as in a copy. Undefined also
   * when they would leave the sheet, or when rows of an array are left out: the cell keeps its value.
   */
  prepareMoved(cell: Cell, rows: number): StoredFormula | undefined {
    const { formula, sheet, row, column } = cell
    const { array } = formula ?? {}
    const copy = copyCellFormula(cell, { sheet, row: row - rows, column })
    if (!copy || (array && !array.base.containsCell(row, column))) return undefined
    const text = copy.getText('file')
    const lostReference = errorTextOfKind('ref')
    if (text.includes(lostReference) && !cellSeams.getFormulaText(cell, 'file').includes(lostReference))
      return undefined
    const stored = new StoredFormula({ ca: copy.isCalculatedAlways || undefined, text })
    if (!array) return stored
    const { c1, r1, c2, r2 } = array.range
    if (sheet.countHiddenRows(r1, r2 + 1) > 0) return undefined
    stored.ref = new CellRectangle(c1, r1 - rows, c2, r2 - rows)
    stored.t = FormulaType.array
    if (array.wanted) stored.cm = this.getDynamicEntry()
    return stored
  }

  /** The first cell of a data table has its formula in the file. */
  private findDataTable(cell: Cell): Readonly<StoredFormula> | undefined {
    const { row, column } = cell
    const table = this.dataTables?.at(row, column)
    return table?.range.r1 === row && table.range.c1 === column && !cell.isEmpty() ? table.data : undefined
  }

  /** Where a part of the array was overwritten, the cells that still have it name its number. */
  private prepareArray(cell: Cell, formula: Formula, isFirst: boolean): StoredFormula | undefined {
    const { range, wanted } = formula.array!
    const number = range.isOneCell() || this.isWhole(formula, range) ? undefined : this.numberOf(formula)
    if (!isFirst) return number === undefined ? undefined : new StoredFormula({ si: number, t: FormulaType.array })
    const stored = describe(cell, formula)
    stored.ref = range
    stored.si = number
    stored.t = FormulaType.array
    if (wanted) stored.cm = this.getDynamicEntry()
    return stored
  }

  /** No cell of the range has anything else. */
  private isWhole(formula: Formula, range: CellRectangle): boolean {
    let isWhole = this.wholeArrays.get(formula)
    if (isWhole === undefined) {
      let count = 0
      visitFormulaCells(formula.sheet, range, other => {
        if (other === formula) count++
      })
      this.wholeArrays.set(formula, (isWhole = count === range.width * range.height))
    }
    return isWhole
  }

  private numberOf(formula: Formula): number {
    let number = this.numbers.get(formula)
    if (number === undefined) this.numbers.set(formula, (number = this.numbers.size))
    return number
  }
}

function describe(cell: Cell, formula: Formula): StoredFormula {
  return new StoredFormula({
    ca: formula.isCalculatedAlways || undefined,
    text: cellSeams.getFormulaText(cell, 'file'),
  })
}

/** A formula and the copies of it that stand below, without a gap. They become one formula for all of these cells. */
interface FilledColumn {
  readonly formula: ParsedFormula
  readonly firstRow: number
  lastRow: number
  /** As the last row has it in the file. */
  lastText: string
}

/** Gives cells of a sheet the formulas that a file has for them. */
export class FormulaReader {
  private readonly sheet: Worksheet
  private readonly isDynamicEntry: (entry: number) => boolean
  private readonly byNumber = new Map<number, ParsedFormula>()
  private readonly arrays: { readonly formula: ParsedFormula; readonly number: number | undefined }[] = []
  /** Cells that name the number of an array. */
  private readonly members: { readonly row: number; readonly column: number; readonly number: number }[] = []
  private readonly dataTables: Readonly<StoredFormula>[] = []
  /** The last ones, by their columns. */
  private readonly filled = new Map<number, FilledColumn>()

  constructor(sheet: Worksheet, isDynamicEntry: (entry: number) => boolean) {
    this.sheet = sheet
    this.isDynamicEntry = isDynamicEntry
  }

  attach(cell: Cell, stored: StoredFormula): void {
    const { row, column } = cell
    const { si: number, t: type } = stored
    if (type === FormulaType.dataTable) {
      if (stored.ref?.r1 === row && stored.ref.c1 === column) this.dataTables.push(stored.share())
      return
    }
    if (stored.text === undefined) {
      if (number === undefined) return
      if (type === FormulaType.array) this.members.push({ row, column, number })
      else cell.formula = this.byNumber.get(number)
      return
    }
    const { sheet } = this
    const isOrdinary = (type ?? FormulaType.normal) === FormulaType.normal && !stored.ca
    if (isOrdinary && this.joinAbove(cell, stored.text)) return
    const formula = new ParsedFormula(stored.text, new CellFormulaParent(sheet, row, column), sheet)
    formula.isCalculatedAlways = stored.ca ?? false
    const place = new CellRectangle(column, row)
    const range = stored.ref?.containsCell(row, column) ? stored.ref : place
    if (type === FormulaType.shared && number !== undefined) {
      formula.shared = { range, base: place }
      this.byNumber.set(number, formula)
    } else if (type === FormulaType.array) {
      const isDynamic = stored.cm !== undefined && this.isDynamicEntry(stored.cm)
      formula.array = { range, base: place, ...(isDynamic && { wanted: range }) }
      if (!range.isOneCell()) this.arrays.push({ formula, number })
    }
    // What was in the way of the result may be gone by now.
    const isBlocked = formula.array?.wanted !== undefined && cell.text === errorTextOfKind('spill')
    sheet.workbook.dependencyGraph.queueForParsing(formula, { mustCalculate: isBlocked })
    cell.formula = formula
    if (isOrdinary) this.filled.set(column, { formula, firstRow: row, lastRow: row, lastText: stored.text })
  }

  /** The cell gets the formula above when it has a copy of that. */
  private joinAbove(cell: Cell, text: string): boolean {
    const { row, column } = cell
    const above = this.filled.get(column)
    if (!above) return false
    const { formula, firstRow, lastRow, lastText } = above
    const isCopy = lastRow === row - 1 && isCopyBelow(lastText, text)
    // What cannot be read has no copies.
    if (!isCopy || (lastRow === firstRow && !isReadable(formula))) {
      shareFilled(above)
      return false
    }
    above.lastRow = row
    above.lastText = text
    cell.formula = formula
    return true
  }

  /** All cells of the sheet are there: those of arrays belong to them again. */
  finish(): void {
    const { sheet } = this
    for (const column of this.filled.values()) shareFilled(column)
    const taken = new SheetRangeSet()
    const partial = new Map<number, ParsedFormula>()
    for (const { formula, number } of this.arrays) {
      const { range, base } = formula.array!
      if (number !== undefined) {
        partial.set(number, formula)
      } else if (taken.meeting(range).length > 0) {
        formula.array = { range: base, base }
      } else {
        taken.add(range, undefined)
        sheet.visitExistingCells(range, cell => {
          cell.formula ??= formula
        })
      }
    }
    setDataTables(sheet, this.dataTables)
    for (const { row, column, number } of this.members) {
      const formula = partial.get(number)
      if (formula?.array?.range.containsCell(row, column)) {
        sheet.changeCell(row, column, cell => void (cell.formula = formula))
      }
    }
  }
}

function isReadable({ text, sheet, cell }: ParsedFormula): boolean {
  return parseFormulaText(text, { sheet, cell }, { isFromFile: true, acceptsUnions: true }).result.isFormula
}

function shareFilled({ formula, firstRow, lastRow }: FilledColumn): void {
  const { c1: column } = formula.cell
  if (lastRow > firstRow) shareFormula(formula, new CellRectangle(column, firstRow, column, lastRow))
}
