/** Converts between the formulas of cells and their records in files. */
import { isCellReference } from '../../../cell/formula/changes/reference-shift'
import { errorTextOfKind } from '../../../cell/formula/error-value'
import type { ParsedFormula as Formula } from '../../../cell/formula/formula-owner'
import { ParsedFormula } from '../../../cell/formula/parsed-formula'
import { isCopyBelow } from '../../../cell/formula/text/copy-below'
import type { FormulaForm } from '../../../cell/formula/text/formula-language'
import { parseFormulaText } from '../../../cell/formula/text/formula-parser'
import { AbsoluteEdge, CellRectangle, lastSheetRow } from '../../../cell/model/cell-rectangle'
import type { Cell } from '../../../cell/model/cells/cell'
import { copyCellFormula, shareFormula } from '../../../cell/model/cells/cell-formula'
import { CellFormulaParent } from '../../../cell/model/cells/cell-formula-parent'
import { cellSeams } from '../../../cell/model/cells/cell-seams'
import { visitFormulaCells } from '../../../cell/model/cells/formula-cells'
import { stackFrom } from '../../../cell/model/cells/formula-results'
import { setDataTables } from '../../../cell/model/data-tables'
import { rectangle, rectangleText } from '../../../cell/model/rectangle-kinds'
import { SheetRangeSet } from '../../../cell/model/sheet-range-set'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList } from '../../base/records/forms'
import { bool, enumeration, int32, record, string } from '../../base/records/records'
import { formulaNumbers } from './record-numbers'

const { R1, R2 } = AbsoluteEdge

export const FormulaType = { array: 0, dataTable: 1, normal: 2, shared: 3 } as const

export class StoredFormula extends record({
  /** Whether the formula is calculated in every recalculation. */
  ca: bool,
  /** Cells that share the formula, or that show the results of an array formula or data table. */
  ref: rectangle,
  /** Number of a formula that several cells share. Only the first of these cells has the text. */
  si: int32,
  t: enumeration(FormulaType),
  text: string,
  /** Entry of the cell metadata, from 1, that marks the result as a dynamic array. */
  cm: int32,
  /** First input cell of a data table. */
  r1: rectangle,
  /** Second input cell of a data table. */
  r2: rectangle,
  /** Whether the first input cell of a data table was deleted. */
  del1: bool,
  /** Whether the second input cell of a data table was deleted. */
  del2: bool,
  /** Whether a data table has two input cells. */
  dt2D: bool,
  /** Whether the only input cell of a data table is its row input cell. */
  dtr: bool,
  /** Unused, but saved unchanged for data tables. */
  aca: bool,
  /** Unused, but saved unchanged for data tables. */
  bx: bool,
}) {}

const { ref, r1, r2, ...otherNumbers } = formulaNumbers
export const storedFormula = propertyList(StoredFormula, {
  ...otherNumbers,
  ref: [ref, rectangleText],
  r1: [r1, rectangleText],
  r2: [r2, rectangleText],
})

/**
 * Returns a function that converts formulas to the given form, in which newer functions can have different names. Texts
 * that aren't formulas, or contain no functions, stay unchanged.
 */
export function formulaIn(form: FormulaForm, sheet: Worksheet): (text: string) => string {
  return text => {
    if (!text.includes('(')) return text
    const formula = new ParsedFormula(text, undefined, sheet)
    return formula.parse({ isFromFile: true }).isFormula ? formula.getText(form) : text
  }
}

/** Converts the formulas of a sheet's cells into records. The cells must come row by row. */
export class FormulaWriter {
  private readonly numbers = new Map<Formula, number>()
  /** The record that all cells of a shared formula except the first get, by that formula. */
  private readonly members = new Map<Formula, Readonly<StoredFormula>>()
  /** Whether all cells of an array still belong to it, by the array's formula. */
  private readonly wholeArrays = new Map<Formula, boolean>()
  private readonly getDynamicEntry: () => number
  private readonly dataTables: SheetRangeSet<Readonly<StoredFormula>> | undefined

  constructor(getDynamicEntry: () => number, dataTables?: SheetRangeSet<Readonly<StoredFormula>>) {
    this.getDynamicEntry = getDynamicEntry
    this.dataTables = dataTables
  }

  /**
   * Returns the record of the cell's formula. Undefined if there is none, or if the cell shows part of another cell's
   * array.
   */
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
   * Returns the record of a formula whose cell is `rows` rows further up in the file, because the hidden rows of the
   * `copied` cells are left out. Its references move too, as in a copy. Undefined if there is no formula to store, if it
   * would read other cells or leave the sheet, or if rows of an array are left out. The cell then only keeps its value.
   */
  prepareMoved(cell: Cell, rows: number, copied: CellRectangle): StoredFormula | undefined {
    const { formula, sheet, row, column } = cell
    const { array } = formula ?? {}
    const copy = copyCellFormula(cell, { sheet, row: row - rows, column })
    if (!copy || (array && !array.base.containsCell(row, column)) || readsPastHiddenRows(cell, copied)) return undefined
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
    if (array.wantedRange) stored.cm = this.getDynamicEntry()
    return stored
  }

  /** Returns the record of a data table if the cell is the table's first one. */
  private findDataTable(cell: Cell): Readonly<StoredFormula> | undefined {
    const { row, column } = cell
    const table = this.dataTables?.at(row, column)
    return table?.range.r1 === row && table.range.c1 === column && !cell.isEmpty() ? table.data : undefined
  }

  /**
   * Returns the record for a cell of an array, or undefined if the record of the first cell is enough. If part of the
   * array was overwritten, the remaining cells refer to it by a number.
   */
  private prepareArray(cell: Cell, formula: Formula, isFirst: boolean): StoredFormula | undefined {
    const { range, wantedRange } = formula.array!
    const number = range.isOneCell() || this.isWhole(formula, range) ? undefined : this.numberOf(formula)
    if (!isFirst) return number === undefined ? undefined : new StoredFormula({ si: number, t: FormulaType.array })
    const stored = describe(cell, formula)
    stored.ref = range
    stored.si = number
    stored.t = FormulaType.array
    if (wantedRange) stored.cm = this.getDynamicEntry()
    return stored
  }

  /** Whether all cells of the range still belong to the array. */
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

/**
 * Whether a formula reads other cells, or fewer, if the hidden rows of the `copied` cells are left out. "$" and whole
 * columns keep their rows, which only matters if the cells there are copied.
 */
function readsPastHiddenRows({ formula, sheet, row, column }: Cell, copied: CellRectangle): boolean {
  const hasHidden = (first: number, last: number): boolean =>
    sheet.countHiddenRows(Math.max(first, copied.r1), Math.min(last, copied.r2) + 1) > 0
  return stackFrom(formula!, row, column).some(entry => {
    if (!isCellReference(entry) || entry.sheet !== sheet) return false
    const { r1, r2, height, absolute } = entry.range
    const fixed = height > lastSheetRow ? R1 | R2 : absolute & (R1 | R2)
    if (fixed !== (R1 | R2) && hasHidden(Math.min(r1, row), Math.max(r2, row))) return true
    return fixed !== 0 && copied.intersects(entry.range) && hasHidden(copied.r1, r2)
  })
}

function describe(cell: Cell, formula: Formula): StoredFormula {
  return new StoredFormula({
    ca: formula.isCalculatedAlways || undefined,
    text: cellSeams.getFormulaText(cell, 'file'),
  })
}

/** A formula and its copies in the cells directly below. They become one shared formula. */
interface FilledColumn {
  readonly formula: ParsedFormula
  readonly firstRow: number
  lastRow: number
  /** Text of the formula in the last row, as the file has it. */
  lastText: string
}

/** Gives the cells of a sheet the formulas that were read from a file. */
export class FormulaReader {
  private readonly sheet: Worksheet
  private readonly isDynamicEntry: (entry: number) => boolean
  private readonly byNumber = new Map<number, ParsedFormula>()
  private readonly arrays: { readonly formula: ParsedFormula; readonly number: number | undefined }[] = []
  /** Cells that refer to an array by its number. */
  private readonly members: { readonly row: number; readonly column: number; readonly number: number }[] = []
  private readonly dataTables: Readonly<StoredFormula>[] = []
  /** The last filled column of formulas in each sheet column. */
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
    const base = new CellRectangle(column, row)
    const range = stored.ref?.containsCell(row, column) ? stored.ref : base
    if (type === FormulaType.shared && number !== undefined) {
      formula.shared = { range, base }
      this.byNumber.set(number, formula)
    } else if (type === FormulaType.array) {
      const isDynamic = stored.cm !== undefined && this.isDynamicEntry(stored.cm)
      formula.array = { range, base, ...(isDynamic && { wantedRange: range }) }
      if (!range.isOneCell()) this.arrays.push({ formula, number })
    }
    // The cells that blocked the result may be empty now.
    const isBlocked = formula.array?.wantedRange !== undefined && cell.text === errorTextOfKind('spill')
    sheet.workbook.dependencyGraph.queueForParsing(formula, { mustCalculate: isBlocked })
    cell.formula = formula
    if (isOrdinary) this.filled.set(column, { formula, firstRow: row, lastRow: row, lastText: stored.text })
  }

  /** Gives the cell the formula above it if its own text is a copy of that formula. Returns whether it did. */
  private joinAbove(cell: Cell, text: string): boolean {
    const { row, column } = cell
    const above = this.filled.get(column)
    if (!above) return false
    const { formula, firstRow, lastRow, lastText } = above
    const isCopy = lastRow === row - 1 && isCopyBelow(lastText, text)
    // A formula that can't be read has no copies.
    if (!isCopy || (lastRow === firstRow && !isReadable(formula))) {
      shareFilled(above)
      return false
    }
    above.lastRow = row
    above.lastText = text
    cell.formula = formula
    return true
  }

  /** Connects the cells of arrays with their formulas. Called after all cells of the sheet have been read. */
  finish(): void {
    const { sheet } = this
    for (const column of this.filled.values()) shareFilled(column)
    const usedAreas = new SheetRangeSet()
    const partial = new Map<number, ParsedFormula>()
    for (const { formula, number } of this.arrays) {
      const { range, base } = formula.array!
      if (number !== undefined) {
        partial.set(number, formula)
      } else if (usedAreas.meeting(range).length > 0) {
        formula.array = { range: base, base }
      } else {
        usedAreas.add(range, undefined)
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
