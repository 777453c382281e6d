import type { CellRectangle } from '../../model/cell-rectangle'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import type { ParsedFormula } from '../parsed-formula'
import { formulaSources, isRestless, isRoaming, type FormulaSources } from './formula-listening'
import { ListenerIndex } from './listener-index'

/** All formulas of a workbook that hear of changes, and what each of them listens to. */
export class FormulaListeners {
  /** The readers of each sheet's cells. */
  protected readonly indexes = new Map<string, ListenerIndex>()
  /** By names and tables in capitals. */
  private readonly nameReaders = new Map<string, Set<ParsedFormula>>()
  /** All formulas that listen, with what they listen to. */
  private readonly sources = new Map<ParsedFormula, FormulaSources>()
  /** They are calculated in every recalculation. */
  protected readonly restless = new Set<ParsedFormula>()
  /** They are calculated whenever any cell has changed. */
  protected readonly roaming = new Set<ParsedFormula>()
  /** They refer to all sheets from one to another. */
  readonly overSheets = new Set<ParsedFormula>()
  readonly arrayFormulas = new Set<ParsedFormula>()

  /** The formula hears of changes in all that it refers to from now on. */
  register(formula: ParsedFormula): void {
    if (this.sources.has(formula)) return
    const sources = formulaSources(formula)
    this.sources.set(formula, sources)
    for (const { sheet, range } of sources.ranges) this.addListener(sheet.id, range, formula)
    for (const name of sources.names) this.addNameListener(name, formula)
    if (sources.isOverSheets) this.overSheets.add(formula)
    if (formula.array) this.arrayFormulas.add(formula)
    if (isRestless(formula)) this.restless.add(formula)
    if (isRoaming(formula)) this.roaming.add(formula)
  }

  /** Nothing happens when it does not listen. */
  unregister(formula: ParsedFormula): void {
    const sources = this.sources.get(formula)
    if (!sources) return
    this.sources.delete(formula)
    for (const { sheet, range } of sources.ranges) this.removeListener(sheet.id, range, formula)
    for (const name of sources.names) this.removeNameListener(name, formula)
    this.overSheets.delete(formula)
    this.arrayFormulas.delete(formula)
    this.restless.delete(formula)
    this.roaming.delete(formula)
  }

  isRegistered(formula: ParsedFormula): boolean {
    return this.sources.has(formula)
  }

  /** For changes of what the formula refers to, or of the cells that have it. */
  changeFormula(formula: ParsedFormula, change: () => void): void {
    const isRegistered = this.isRegistered(formula)
    this.unregister(formula)
    try {
      change()
    } finally {
      if (isRegistered) this.register(formula)
    }
  }

  /** For owners of formulas that are not registered as a whole; each range counts once for a formula. */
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

  /** Formulas that use the defined name or the table. */
  readersOfName(name: string): readonly ParsedFormula[] {
    return [...(this.nameReaders.get(name.toUpperCase()) ?? [])]
  }

  /** Formulas that read something of the cells. */
  readersOf(sheetId: string, range: CellRectangle): ReadonlySet<ParsedFormula> {
    return this.indexes.get(sheetId)?.readersOf(range) ?? new Set()
  }

  /** Formulas, wherever they stand, that refer to cells of the sheet. */
  formulasReadingSheet(sheetId: string): ReadonlySet<ParsedFormula> {
    return this.indexes.get(sheetId)?.allReaders() ?? new Set()
  }

  /** The formulas in cells, of one sheet or of all. Those that several cells share come once. */
  visitCellFormulas(visit: (formula: ParsedFormula) => void, sheetId?: string): void {
    for (const formula of [...this.sources.keys()]) {
      const isWanted = sheetId === undefined || formula.sheet.id === sheetId
      if (isWanted && formula.owner instanceof CellFormulaParent) visit(formula)
    }
  }

  /** All formulas that listen, whoever owns them. */
  visitFormulas(visit: (formula: ParsedFormula) => void): void {
    for (const formula of [...this.sources.keys()]) visit(formula)
  }
}
