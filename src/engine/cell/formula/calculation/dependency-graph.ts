import { CellRectangle, type CellOffset, wholeSheet } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { runsOfFormula, visitFormulaCells } from '../../model/cells/formula-cells'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { repairArrayRange } from '../array-range'
import { DefinedNames, type DefinedName } from '../defined-names'
import { formulaSeams, registerFormulaSeams, tellRecalculationFollowers } from '../formula-seams'
import { FunctionGroups } from '../function-registry'
import type { NameRecord } from '../changes/notices'
import type { ParsedFormula } from '../parsed-formula'
import { blockMovement, shiftMovement, type Movement } from '../changes/reference-shift'
import {
  beginSheetMove,
  beginSheetRemoval,
  beginSheetRename,
  bindReferences,
  lookForSheetAgain,
} from '../changes/sheet-references'
import { beginMovement, type StructureChange } from '../changes/structure-changes'
import { followTableColumns } from '../changes/table-references'
import { AsyncResultQueue, type Evaluation } from './async-result-queue'
import { DirtyCells } from './dirty-cells'
import { clearFormulaCaches, dropCellFromFormulaCaches, dropFromFormulaCaches } from './formula-caches'
import { FormulaListeners } from './formula-listeners'
import { chainFrom, groupReaders, isRestless, type ListenedRange } from './formula-listening'
import type { ListenerIndex } from './listener-index'
import { Recalculation, type CircleValue, type IterationSettings, type RecalculationHost } from './recalculation'
import { ReparseQueue } from './reparse-queues'

/**
 * Knows which formulas read which cells, and calculates those again that a change reaches. Each workbook has one.
 * Sheets are named by their ids.
 */
export class DependencyGraph extends FormulaListeners implements RecalculationHost {
  readonly workbook: Workbook
  iteration: IterationSettings = { iterative: false, maximumIterations: 100, maximumChange: 0.001 }
  readonly names = new DefinedNames(this)
  readonly asyncResults: AsyncResultQueue
  private readonly recalculation = new Recalculation(this)
  private readonly newFormats = new DirtyCells()
  private readonly reparseQueue = new ReparseQueue()
  private readonly rangesToRepair = new Set<ParsedFormula>()
  private readonly nameCounts = new Map<string, number>()
  private lockCount = 0
  private isTrying = false

  constructor(workbook: Workbook) {
    super()
    this.workbook = workbook
    this.asyncResults = new AsyncResultQueue({
      isGivenUp: () => this.recalculation.isGivenUp || this.isTrying,
      markEvaluationDirty: evaluation => this.markEvaluationDirty(evaluation),
      recalculate: () => this.recalculate(),
      redraw: () => workbook.eventBus.trigger('drawWS'),
    })
  }

  visitNameFormulas(visit: (formula: ParsedFormula) => void): void {
    for (const { formula } of this.names.all()) visit(formula)
  }

  // What has to be calculated

  markCellDirty(sheetId: string, row: number, column: number): void {
    dropCellFromFormulaCaches(sheetId, row, column)
    this.recalculation.dirty.addCell(sheetId, row, column)
  }

  markRangeDirty(sheetId: string, range: CellRectangle): void {
    if (range.isOneCell()) {
      this.markCellDirty(sheetId, range.r1, range.c1)
      return
    }
    dropFromFormulaCaches(sheetId, [range])
    this.recalculation.dirty.addRange(sheetId, range)
  }

  /** No formula has another result, but some owners show how the cells look. They hear of it with the next recalculation. */
  markFormatsDirty(sheetId: string, range: CellRectangle): void {
    if (range.isOneCell()) this.newFormats.addCell(sheetId, range.r1, range.c1)
    else this.newFormats.addRange(sheetId, range)
  }

  private tellOfFormats(): void {
    if (!this.newFormats.hasNews) return
    const { areas } = this.newFormats.takeNews()
    this.newFormats.clear()
    const readers = new Set(this.roaming)
    for (const [sheetId, ranges] of areas) {
      for (const range of ranges) for (const formula of this.readersOf(sheetId, range)) readers.add(formula)
    }
    // Those that are added meanwhile come, too.
    for (const { owner } of readers) {
      owner?.onFormatsChanged?.()
      const name = this.names.ownerRecord(owner)
      if (name) for (const formula of this.readersOfName(name.name)) readers.add(formula)
    }
  }

  /** See `Recalculation`. */
  get readsFinalValues(): boolean {
    return this.recalculation.readsFinalValues
  }

  /** A defined name or a table. */
  markNameDirty(name: string): void {
    this.recalculation.dirty.addName(name.toUpperCase())
  }

  /** The formula has to be calculated again; of a shared one only the cells that read what changed, if that is given. */
  markFormulaDirty(formula: ParsedFormula, changed?: ListenedRange): void {
    const { shared, array, sheet } = formula
    if (shared) {
      const cells = changed ? groupReaders(formula, changed.sheet, changed.range) : [shared.range]
      for (const range of cells) {
        // One by one, the cells of a long chain would hear of the change in as many rounds.
        for (const run of runsOfFormula(formula, chainFrom(formula, range))) this.markRangeDirty(sheet.id, run)
      }
    } else if (array) {
      this.markRangeDirty(sheet.id, array.range)
    } else {
      formula.owner?.onFormulaDirty()
    }
  }

  /** The formula came back with its cells. What its result fills besides is found out by calculating it. */
  registerReturned(formula: ParsedFormula): void {
    if (this.isRegistered(formula)) return
    this.register(formula)
    if (formula.array?.wanted) this.markFormulaDirty(formula)
  }

  /** A new formula stands in place of the other one, in some of its cells or in all. */
  registerSuccessor(formula: ParsedFormula, before: ParsedFormula): void {
    formula.isCalculatedAlways = this.recalculation.isCalculatedAlways(before)
    this.register(formula)
    // Whether it still reads itself is found out by calculating it.
    if (formula.isCalculatedAlways !== before.isCalculatedAlways) this.markFormulaDirty(formula)
  }

  /** The flag that the formula has without the circle in which it reads itself: a circle is found anew by calculating it. */
  isCalculatedAlways(formula: ParsedFormula): boolean {
    return this.recalculation.isCalculatedAlways(formula)
  }

  setCalculatedAlways(formula: ParsedFormula, isCalculatedAlways: boolean): void {
    formula.isCalculatedAlways = isCalculatedAlways
    if (this.isRegistered(formula) && isRestless(formula)) this.restless.add(formula)
    else this.restless.delete(formula)
  }

  /** What formulas show that read themselves; to be given back when this state returns. */
  get circleValues(): readonly CircleValue[] {
    return this.recalculation.circleValues
  }

  restoreCircles(values: readonly CircleValue[]): void {
    this.recalculation.restoreCircles(values)
  }

  private markEvaluationDirty({ formula, rows, columns }: Evaluation): void {
    const { cell, sheet } = formula
    if (formula.shared) this.markCellDirty(sheet.id, cell.r1 + rows, cell.c1 + columns)
    else this.markFormulaDirty(formula)
  }

  // Recalculation

  /** Pairs nest; the last unlocking recalculates. */
  lockRecalc(): void {
    this.lockCount++
  }

  unlockRecalc(done?: () => void, options?: { readonly evenWhenClean: boolean }): void {
    if (this.lockCount > 0) this.lockCount--
    this.recalculate(done, options)
  }

  /**
   * Calculates what the dirty cells and names reach, then calls back, perhaps later: some functions wait for results.
   * While recalculation is locked it calls back at once.
   */
  recalculate(done?: () => void, { evenWhenClean = false } = {}): void {
    const { recalculation, asyncResults } = this
    if (this.lockCount === 0 && !recalculation.isRunning) {
      this.calculateChanges({ evenWhenClean })
      if (asyncResults.hasBatch && !asyncResults.isRunning) {
        void asyncResults.run(() => done?.())
        return
      }
    }
    done?.()
  }

  /** For whoever needs results before his action ends. */
  calculateNow(): void {
    if (!this.recalculation.isRunning) this.workbook.history.withoutRecording(() => this.calculateChanges())
  }

  /**
   * For values that are only tried: `calculate` brings what depends on them up to date, and nobody hears of it. The cells have
   * their own values again at the end.
   */
  runTrial<Result>(run: (calculate: () => void) => Result): Result {
    this.calculateChanges()
    this.isTrying = true
    try {
      return run(() => {
        this.recalculation.run({ includesCircles: false })
        clearFormulaCaches()
      })
    } finally {
      this.isTrying = false
    }
  }

  private calculateChanges({ evenWhenClean = false } = {}): void {
    const { recalculation, workbook } = this
    this.flushReparseQueues()
    this.repairArrayRanges()
    this.tellOfFormats()
    if (!recalculation.dirty.hasNews && !evenWhenClean) return tellRecalculationFollowers(workbook)
    this.markRestlessDirty({ knowsCircles: true })
    const changes = recalculation.run()
    formulaSeams.valuesChanged(workbook, changes)
    for (const [sheetId, ranges] of changes) {
      if (ranges.length > 0) workbook.eventBus.trigger('cleanCellCache', sheetId, ranges, true)
    }
    tellRecalculationFollowers(workbook)
    clearFormulaCaches()
  }

  spreadNews(dirty: DirtyCells): void {
    const { sheetsById } = this.workbook
    const reached = new Set<ListenerIndex>()
    for (const formula of this.roaming) this.markFormulaDirty(formula)
    while (dirty.hasNews) {
      const { areas, names } = dirty.takeNews()
      for (const name of names) {
        for (const formula of this.readersOfName(name)) this.markFormulaDirty(formula)
      }
      for (const [sheetId, changed] of areas) {
        dropFromFormulaCaches(sheetId, changed)
        const index = this.indexes.get(sheetId)
        const sheet = sheetsById.get(sheetId)
        if (!index || !sheet) continue
        reached.add(index)
        index.visitReaders(changed, (formula, range) => this.markFormulaDirty(formula, { sheet, range }))
      }
    }
    for (const index of reached) index.endRun()
  }

  runEvaluation<Result>(formula: ParsedFormula, row: number, column: number, calculate: () => Result): Result {
    return this.names.runForCell(() => {
      // Only functions that came with the document answer later.
      if (!FunctionGroups.has('Custom')) return calculate()
      const { r1, c1 } = formula.cell
      return this.asyncResults.runEvaluation({ formula, rows: row - r1, columns: column - c1 }, calculate)
    })
  }

  /** The formula's cell is up to date when this returns. */
  updateCell(formula: ParsedFormula, row: number, column: number): void {
    this.recalculation.update(formula, row, column)
  }

  // Formulas that come and go

  /** The formula is parsed before the next recalculation: it came out of a file, or from another user. */
  queueForParsing(formula: ParsedFormula, { mustCalculate = false } = {}): void {
    this.reparseQueue.add(formula, { mustCalculate, isListening: this.isRegistered(formula) })
  }

  flushReparseQueues(): void {
    this.reparseQueue.flush((formula, { mustCalculate, isListening }) => {
      if (isListening && !this.isRegistered(formula)) return
      this.unregister(formula)
      if (!formula.isParsed) formula.parse({ isFromFile: true })
      bindReferences(this, formula)
      this.register(formula)
      if (mustCalculate) this.markFormulaDirty(formula)
    })
  }

  /** Some cells of the array formula got other contents: its range shrinks to those that are left. */
  queueRangeRepair(formula: ParsedFormula): void {
    this.rangesToRepair.add(formula)
  }

  private repairArrayRanges(): void {
    const formulas = [...this.rangesToRepair]
    this.rangesToRepair.clear()
    for (const formula of formulas) repairArrayRange(this, formula)
  }

  /** After a file was read: stored values count, and only formulas that need it are calculated. */
  buildAfterOpen({ calculateAll = false } = {}): void {
    this.flushReparseQueues()
    for (const sheet of this.workbook.sheets) {
      this.addSheet(sheet.id)
      sheet.visitExistingByColumn(wholeSheet, (cell, row, column) => {
        const mustCalculate = calculateAll || cell.valueType === CellValueType.Empty
        if (cell.formula && mustCalculate) this.markCellDirty(sheet.id, row, column)
      })
    }
    this.recalculate(undefined, { evenWhenClean: true })
  }

  // Changes of the workbook's structure

  /**
   * Cells are about to be inserted in `range`, or deleted from it, and what lies behind moves by the offset. To be called
   * while the cells still stand in their old places; `finish` follows when their records have moved.
   */
  notifyShift(sheetId: string, range: CellRectangle, offset: CellOffset): StructureChange {
    this.flushReparseQueues()
    const notice = { kind: 'shift', sheetId, range, offset } as const
    return this.withRestless(beginMovement(this, shiftMovement(sheetId, range, offset), notice))
  }

  /** The cells of `range` are about to move, perhaps to another sheet, and to overwrite those that stand there. */
  notifyMove(sheetId: string, range: CellRectangle, offset: CellOffset, targetSheetId = sheetId): StructureChange {
    this.flushReparseQueues()
    const movement = blockMovement({ sheetId, range }, offset, targetSheetId)
    return this.withRestless(beginMovement(this, movement, { kind: 'move', sheetId, range, offset, targetSheetId }))
  }

  /** Changes that no recalculation has seen yet go along with their cells. */
  followDirtyCells(movement: Movement): void {
    this.recalculation.dirty.follow(movement)
    this.newFormats.follow(movement)
  }

  /** The sheet is about to get another name. */
  prepareSheetRename(sheetId: string): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetRename(this, sheet))
  }

  /** The sheet is about to get another place among the sheets: references over several sheets follow. */
  prepareSheetMove(sheetId: string): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetMove(this, sheet))
  }

  /** The sheet is about to go away, with its own names and its tables. */
  prepareSheetRemoval(sheetId: string, tableNames: readonly string[]): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetRemoval(this, sheet, tableNames))
  }

  /** Functions such as INDIRECT read cells by their places, so they have to be calculated even if no value has changed. */
  private withRestless(change: StructureChange): StructureChange {
    return {
      finish: () => {
        change.finish()
        this.markRestlessDirty()
      },
    }
  }

  /**
   * `knowsCircles`: the cells of circles stand where the last recalculation found them. So where one cell of a shared formula
   * reads itself, the others need not be calculated.
   */
  private markRestlessDirty({ knowsCircles = false } = {}): void {
    for (const formula of this.roaming) this.markFormulaDirty(formula)
    for (const formula of this.restless) {
      const isWhole = !knowsCircles || !formula.shared || isRestless(formula, this.isCalculatedAlways(formula))
      if (isWhole) this.markFormulaDirty(formula)
    }
    if (knowsCircles) for (const { sheetId, row, column } of this.circleValues) this.markCellDirty(sheetId, row, column)
  }

  private withSheet(sheetId: string, begin: (sheet: Worksheet) => StructureChange): StructureChange {
    this.flushReparseQueues()
    const sheet = this.workbook.sheetsById.get(sheetId)
    return sheet ? this.withRestless(begin(sheet)) : { finish() {} }
  }

  /** A sheet has come to the workbook with its cells, or has come back: their formulas listen from now on. */
  addSheet(sheetId: string): void {
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (!sheet) return
    this.registerFormulas(sheetId, wholeSheet)
    lookForSheetAgain(this, sheet.name)
    this.readSheetsAnew()
    this.markRestlessDirty()
  }

  /** Other sheets may lie between those that formulas name. */
  readSheetsAnew(): void {
    for (const formula of [...this.overSheets]) {
      this.changeFormula(formula, () => {})
      this.markFormulaDirty(formula)
    }
  }

  /** Cells with formulas were put in as they are, without a change of each. */
  registerFormulas(sheetId: string, range: CellRectangle): void {
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (sheet) visitFormulaCells(sheet, range, formula => this.registerReturned(formula))
  }

  /** The copy has its cells already; it gets the names that belong to the source sheet. */
  copySheet(sourceSheetId: string, targetSheetId: string): void {
    const { sheetsById } = this.workbook
    const [from, to] = [sheetsById.get(sourceSheetId), sheetsById.get(targetSheetId)]
    if (from && to) this.names.copyToSheet(from, to)
  }

  // Names and tables

  /** A sheet's own name comes before the workbook's. */
  findName(name: string, sheetId: string | undefined): DefinedName | undefined {
    return this.names.find(name, sheetId)
  }

  /** See `DefinedNames.edit`. */
  editName(from: NameRecord | undefined, to: NameRecord): DefinedName | undefined {
    return this.names.edit(from, to)
  }

  removeName(name: NameRecord): void {
    this.names.remove(name)
  }

  namesOf(sheetId: string | undefined): readonly DefinedName[] {
    return this.names.of(sheetId)
  }

  /** The table has another range: formulas that refer to it are calculated again. */
  notifyTableChange(tableName: string): void {
    for (const formula of this.readersOfName(tableName)) this.queueForParsing(formula, { mustCalculate: true })
    this.markNameDirty(tableName)
  }

  notifyTableColumnsRenamed(tableName: string): void {
    followTableColumns(this, tableName, (reference, table) => reference.withNewColumnNames(table))
  }

  /** To be called before the table has its new name. */
  notifyTableRename(tableName: string, newName: string): void {
    followTableColumns(this, tableName, reference => reference.withTable(newName))
  }

  notifyTableColumnsRemoved(tableName: string, columnNames: ReadonlySet<string>): void {
    followTableColumns(this, tableName, (reference, table) => reference.withoutColumns(table, columnNames))
  }

  nextTableName(): string {
    return this.nextName('Table')
  }

  nextPivotTableName(): string {
    return this.nextName('PivotTable')
  }

  /** Names that were given out once are not given out again, even if nobody took them. */
  private nextName(prefix: string): string {
    const sheet = this.workbook.sheets[0]
    for (;;) {
      const number = (this.nameCounts.get(prefix) ?? 0) + 1
      this.nameCounts.set(prefix, number)
      const name = `${prefix}${number}`
      if (!this.names.find(name, undefined) && !(sheet && formulaSeams.findTable(name, sheet))) return name
    }
  }
}

registerFormulaSeams({
  valueOfFormulaCell(cell) {
    cell.sheet.workbook.dependencyGraph.updateCell(cell.formula!, cell.row, cell.column)
    return undefined
  },
  resolveName: (name, sheet, cell) => sheet.workbook.dependencyGraph.names.resolve(name, sheet, cell),
  resolveNameList: (name, sheet, cell) => sheet.workbook.dependencyGraph.names.resolveList(name, sheet, cell),
})
