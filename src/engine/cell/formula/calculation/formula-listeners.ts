import type { CellRectangle } from '../../model/cell-rectangle'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import type { ParsedFormula } from '../parsed-formula'
import { formulaSources, isRestless, isRoaming, type FormulaSources } from './formula-listening'
import { ListenerIndex } from './listener-index'

/** The formulas of a workbook that are informed of changes, and the cells and names that each of them reads. */
export class FormulaListeners {
  /** Formulas that read cells of a sheet, by the id of that sheet. */
  protected readonly indexes = new Map<string, ListenerIndex>()
  /** Formulas by the names and tables that they read, in capitals. */
  private readonly nameReaders = new Map<string, Set<ParsedFormula>>()
  /** All registered formulas, with everything that they read. */
  private readonly sources = new Map<ParsedFormula, FormulaSources>()
  /** Formulas that every recalculation calculates, for example because they call NOW. */
  protected readonly restlessFormulas = new Set<ParsedFormula>()
  /** Formulas that are calculated whenever any cell has changed, for example because they call OFFSET. */
  protected readonly roamingFormulas = new Set<ParsedFormula>()
  /** Formulas with a reference to several sheets, such as Jan:Mar!A1. */
  readonly sheetRangeFormulas = new Set<ParsedFormula>()
  readonly arrayFormulas = new Set<ParsedFormula>()

  /** Registers a formula. It is then informed of changes in everything that it refers to. */
  register(formula: ParsedFormula): void {
    if (this.sources.has(formula)) return
    const sources = formulaSources(formula)
    this.sources.set(formula, sources)
    for (const { sheet, range } of sources.ranges) this.addListener(sheet.id, range, formula)
    for (const name of sources.names) this.addNameListener(name, formula)
    if (sources.hasSheetRange) this.sheetRangeFormulas.add(formula)
    if (formula.array) this.arrayFormulas.add(formula)
    if (isRestless(formula)) this.restlessFormulas.add(formula)
    if (isRoaming(formula)) this.roamingFormulas.add(formula)
  }

  /** Removes a formula, if it is registered. */
  unregister(formula: ParsedFormula): void {
    const sources = this.sources.get(formula)
    if (!sources) return
    this.sources.delete(formula)
    for (const { sheet, range } of sources.ranges) this.removeListener(sheet.id, range, formula)
    for (const name of sources.names) this.removeNameListener(name, formula)
    this.sheetRangeFormulas.delete(formula)
    this.arrayFormulas.delete(formula)
    this.restlessFormulas.delete(formula)
    this.roamingFormulas.delete(formula)
  }

  isRegistered(formula: ParsedFormula): boolean {
    return this.sources.has(formula)
  }

  /** Runs a change of the formula's references or of its cells. The formula is unregistered meanwhile. */
  changeFormula(formula: ParsedFormula, change: () => void): void {
    const isRegistered = this.isRegistered(formula)
    this.unregister(formula)
    try {
      change()
    } finally {
      if (isRegistered) this.register(formula)
    }
  }

  /**
   * Registers a formula for changes in a range. Used by owners that don't register the whole formula. Adding the same
   * range twice has no effect.
   */
  addListener(sheetId: string, range: CellRectangle, formula: ParsedFormula): void {
    let index = this.indexes.get(sheetId)
    if (!index) this.indexes.set(sheetId, (index = new ListenerIndex()))
    index.add(range, formula)
  }

  removeListener(sheetId: string, range: CellRectangle, formula: ParsedFormula): void {
    this.indexes.get(sheetId)?.remove(range, formula)
  }

  addNameListener(name: string, formula: ParsedFormula): void {
    const key = name.toUpperCase()
    const readers = this.nameReaders.get(key)
    if (readers) readers.add(formula)
    else this.nameReaders.set(key, new Set([formula]))
  }

  removeNameListener(name: string, formula: ParsedFormula): void {
    const key = name.toUpperCase()
    const readers = this.nameReaders.get(key)
    if (readers?.delete(formula) && readers.size === 0) this.nameReaders.delete(key)
  }

  /** Returns the formulas that use a defined name or a table. */
  readersOfName(name: string): readonly ParsedFormula[] {
    return [...(this.nameReaders.get(name.toUpperCase()) ?? [])]
  }

  /** Returns the formulas that read any cell of the range. */
  readersOf(sheetId: string, range: CellRectangle): ReadonlySet<ParsedFormula> {
    return this.indexes.get(sheetId)?.readersOf(range) ?? new Set()
  }

  /** Returns the formulas on all sheets that refer to cells of this sheet. */
  formulasReadingSheet(sheetId: string): ReadonlySet<ParsedFormula> {
    return this.indexes.get(sheetId)?.allReaders() ?? new Set()
  }

  /** Visits the formulas in cells, of one sheet or of all. A formula that several cells share is visited once. */
  visitCellFormulas(visit: (formula: ParsedFormula) => void, sheetId?: string): void {
    for (const formula of [...this.sources.keys()]) {
      const isWanted = sheetId === undefined || formula.sheet.id === sheetId
      if (isWanted && formula.owner instanceof CellFormulaParent) visit(formula)
    }
  }

  /** Visits all registered formulas, including those outside of cells. */
  visitFormulas(visit: (formula: ParsedFormula) => void): void {
    for (const formula of [...this.sources.keys()]) visit(formula)
  }
}
