import { CellRectangle, type CellOffset, wholeSheet } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { runsOfFormula, visitFormulaCells } from '../../model/cells/formula-cells'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { repairArrayRange } from '../array-range'
import { DefinedNames, type DefinedName } from '../defined-names'
import { formulaSeams, registerFormulaSeams, tellRecalculationFollowers } from '../formula-seams'
import { FunctionGroups } from '../function-registry'
import type { MovementNotice, NameRecord } from '../changes/notices'
import type { ParsedFormula } from '../parsed-formula'
import { joinedDeletion } from '../changes/joined-deletion'
import {
  blockMovement,
  type Movement,
  type ReferenceMove,
  referenceMovement,
  shiftMovement,
} from '../changes/reference-shift'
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
 * Knows which formulas read which cells, and recalculates the formulas that a change affects. Each workbook has one.
 * Sheets are identified by their ids.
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
  /** Change of several blocks of cells that has begun but not ended. Formulas are updated at its end. */
  private joinedShifts: StructureChange | undefined

  constructor(workbook: Workbook) {
    super()
    this.workbook = workbook
    this.asyncResults = new AsyncResultQueue({
      isGivenUp: () => this.recalculation.isGivenUp || this.isTrying,
      markEvaluationDirty: evaluation => this.markEvaluationDirty(evaluation),
      recalculate: () => this.recalculate(),
      redraw: () => workbook.eventBus.trigger('redrawSheet'),
    })
  }

  visitNameFormulas(visit: (formula: ParsedFormula) => void): void {
    for (const { formula } of this.names.all()) visit(formula)
  }

  // Marking of changes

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

  /**
   * Marks cells whose formats have changed. The results of formulas stay the same, but owners that show the formats are
   * informed in the next recalculation.
   */
  markFormatsDirty(sheetId: string, range: CellRectangle): void {
    if (range.isOneCell()) this.newFormats.addCell(sheetId, range.r1, range.c1)
    else this.newFormats.addRange(sheetId, range)
  }

  private tellOfFormats(): void {
    if (!this.newFormats.hasNews) return
    const { areas } = this.newFormats.takeNews()
    this.newFormats.clear()
    const readers = new Set(this.roamingFormulas)
    for (const [sheetId, ranges] of areas) {
      for (const range of ranges) for (const formula of this.readersOf(sheetId, range)) readers.add(formula)
    }
    // Formulas that are added during this loop are visited too.
    for (const { owner } of readers) {
      owner?.onFormatsChanged?.()
      const name = this.names.ownerRecord(owner)
      if (name) for (const formula of this.readersOfName(name.name)) readers.add(formula)
    }
  }

  /** Whether values that are read now may be cached until the next change. */
  get readsFinalValues(): boolean {
    return this.recalculation.readsFinalValues
  }

  /** Marks a defined name or a table as changed. */
  markNameDirty(name: string): void {
    this.recalculation.dirty.addName(name.toUpperCase())
  }

  /**
   * Marks a formula for recalculation. If `changed` is given, only those cells of a shared formula are marked that read
   * the change.
   */
  markFormulaDirty(formula: ParsedFormula, changed?: ListenedRange): void {
    const { shared, array, sheet } = formula
    if (shared) {
      const cells = changed ? groupReaders(formula, changed.sheet, changed.range) : [shared.range]
      for (const range of cells) {
        // A long chain is marked at once, because it would otherwise take as many rounds as it has cells.
        for (const run of runsOfFormula(formula, chainFrom(formula, range))) this.markRangeDirty(sheet.id, run)
      }
    } else if (array) {
      this.markRangeDirty(sheet.id, array.range)
    } else {
      formula.owner?.onFormulaDirty()
    }
  }

  /**
   * Registers a formula that was put back with its cells. A result that can fill several cells is recalculated to find
   * out which.
   */
  registerReturned(formula: ParsedFormula): void {
    if (this.isRegistered(formula)) return
    this.register(formula)
    if (formula.array?.wantedRange) this.markFormulaDirty(formula)
  }

  /** Registers a formula that replaces another one in some or all of its cells. */
  registerSuccessor(formula: ParsedFormula, before: ParsedFormula): void {
    formula.isCalculatedAlways = this.recalculation.isCalculatedAlways(before)
    this.register(formula)
    // Whether the new formula still reads itself is found out by calculating it.
    if (formula.isCalculatedAlways !== before.isCalculatedAlways) this.markFormulaDirty(formula)
  }

  /**
   * Returns `isCalculatedAlways` as it was before the formula was found to read itself. Calculating the formula finds
   * such a circle again.
   */
  isCalculatedAlways(formula: ParsedFormula): boolean {
    return this.recalculation.isCalculatedAlways(formula)
  }

  setCalculatedAlways(formula: ParsedFormula, isCalculatedAlways: boolean): void {
    formula.isCalculatedAlways = isCalculatedAlways
    if (this.isRegistered(formula) && isRestless(formula)) this.restlessFormulas.add(formula)
    else this.restlessFormulas.delete(formula)
  }

  /** Values of the formulas that read themselves. `restoreCircles` must get them when undo restores this state. */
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

  /**
   * Prevents recalculation until `unlockRecalc` is called. Calls can be nested, and the last unlocking recalculates.
   */
  lockRecalc(): void {
    this.lockCount++
  }

  unlockRecalc(done?: () => void, options?: { readonly evenWhenClean: boolean }): void {
    if (this.lockCount > 0) this.lockCount--
    this.recalculate(done, options)
  }

  /**
   * Calculates everything that the changes affect, and then calls `done`. This can happen later, because some functions
   * wait for results. While recalculation is locked, `done` is called at once.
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

  /** Recalculates without recording, for results that are needed before an action ends. */
  calculateNow(): void {
    if (!this.recalculation.isRunning) this.workbook.history.withoutRecording(() => this.calculateChanges())
  }

  /**
   * Runs calculations with trial values. `calculate` updates everything that depends on them without informing the
   * view. `run` must restore the values of the cells at its end.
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
    // An error during undo can have left shifts unfinished.
    this.finishShifts()
    this.flushReparseQueues()
    this.repairArrayRanges()
    this.tellOfFormats()
    // The formulas of an excerpt keep their results, because it can lack cells that they read.
    const isCurrent = workbook.isExcerpt || (!recalculation.dirty.hasNews && !evenWhenClean)
    if (isCurrent) return tellRecalculationFollowers(workbook)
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
    for (const formula of this.roamingFormulas) this.markFormulaDirty(formula)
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
      // Only custom functions can return their results later.
      if (!FunctionGroups.has('Custom')) return calculate()
      const { r1, c1 } = formula.cell
      return this.asyncResults.runEvaluation({ formula, rows: row - r1, columns: column - c1 }, calculate)
    })
  }

  /** Brings the formula's cell up to date. */
  updateCell(formula: ParsedFormula, row: number, column: number): void {
    this.recalculation.update(formula, row, column)
  }

  // Adding and changing formulas

  /** Queues a formula from a file or another user, to be parsed before the next recalculation. */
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

  /**
   * Queues an array formula in which the contents of some cells were replaced. Its range shrinks to the remaining cells
   * before the next recalculation.
   */
  queueRangeRepair(formula: ParsedFormula): void {
    this.rangesToRepair.add(formula)
  }

  private repairArrayRanges(): void {
    const formulas = [...this.rangesToRepair]
    this.rangesToRepair.clear()
    for (const formula of formulas) repairArrayRange(this, formula)
  }

  /**
   * Registers the formulas of an opened file. Formulas with a stored value keep it and aren't calculated, unless
   * `calculateAll` is set.
   */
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
   * Prepares an insertion or deletion of cells in `range`, which moves the cells after it by `offset`. Call it while
   * the cells are still in their old places, and call `finish` when their records have moved.
   */
  notifyShift(sheetId: string, range: CellRectangle, offset: CellOffset): StructureChange {
    const movement = shiftMovement(sheetId, range, offset)
    if (this.joinedShifts) return { finish: () => this.followDirtyCells(movement) }
    return this.beginMovement(movement, 'shift')
  }

  /**
   * Prepares a deletion of several blocks from the last to the first, or with `isReversed`, their insertion from the
   * first to the last. The blocks are as for `joinedDeletion`. `notifyShift` is still called for each of them, but
   * formulas are only updated in `finishShifts`. Until then, nothing may change or calculate them.
   */
  beginShifts(sheetId: string, blocks: readonly CellRectangle[], { isReversed = false } = {}): void {
    this.flushReparseQueues()
    const movement = joinedDeletion(sheetId, blocks, { isReversed })
    this.joinedShifts = this.withRestless(beginMovement(this, movement, { kind: 'shift' }))
  }

  /** Updates the formulas after the changes that `beginShifts` has prepared. Does nothing if this was already done. */
  finishShifts(): void {
    const change = this.joinedShifts
    this.joinedShifts = undefined
    change?.finish()
  }

  /** Gives up the changes that `beginShifts` has prepared. All cells must be back in their old places. */
  cancelShifts(sheetId: string): void {
    this.joinedShifts = undefined
    this.registerFormulas(sheetId, wholeSheet)
  }

  /**
   * Prepares a move of the cells in `range`, possibly to another sheet. They overwrite the cells there. Call `finish`
   * when their records have moved.
   */
  notifyMove(sheetId: string, range: CellRectangle, offset: CellOffset, targetSheetId = sheetId): StructureChange {
    return this.beginMovement(blockMovement({ sheetId, range }, offset, targetSheetId), 'move')
  }

  /** Moves references to other cells of the sheet. The cells stay where they are. */
  moveReferences(sheetId: string, moves: readonly ReferenceMove[]): void {
    this.flushReparseQueues()
    this.withRestless(beginMovement(this, referenceMovement(sheetId, moves), { kind: 'move' })).finish()
    for (const { to } of moves) this.markRangeDirty(sheetId, to)
  }

  private beginMovement(movement: Movement, kind: MovementNotice['kind']): StructureChange {
    this.flushReparseQueues()
    const change = beginMovement(this, movement, { kind })
    return this.withRestless({
      finish: () => {
        this.followDirtyCells(movement)
        change.finish()
      },
    })
  }

  /** Moves changes that haven't been recalculated yet together with their cells. */
  followDirtyCells(movement: Movement): void {
    this.recalculation.dirty.follow(movement)
    this.newFormats.follow(movement)
  }

  /** Prepares formulas for a new name of a sheet. Call it before the sheet is renamed. */
  prepareSheetRename(sheetId: string): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetRename(this, sheet))
  }

  /**
   * Prepares formulas for a move of a sheet, which changes references over several sheets. Call it before the sheet is
   * moved.
   */
  prepareSheetMove(sheetId: string): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetMove(this, sheet))
  }

  /**
   * Prepares formulas for the removal of a sheet with its own names and tables. Call it before the sheet is removed.
   */
  prepareSheetRemoval(sheetId: string, tableNames: readonly string[]): StructureChange {
    return this.withSheet(sheetId, sheet => beginSheetRemoval(this, sheet, tableNames))
  }

  /**
   * Adds the recalculation of functions such as INDIRECT to a change. They read cells by their positions, so their
   * results can change even if no value does.
   */
  private withRestless(change: StructureChange): StructureChange {
    return {
      finish: () => {
        change.finish()
        this.markRestlessDirty()
      },
    }
  }

  /**
   * Marks the formulas that every recalculation must calculate. `knowsCircles` means that circular cells haven't moved
   * since the last recalculation. Then only the circular cells of a shared formula are marked, not all of its cells.
   */
  private markRestlessDirty({ knowsCircles = false } = {}): void {
    for (const formula of this.roamingFormulas) this.markFormulaDirty(formula)
    for (const formula of this.restlessFormulas) {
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

  /** Registers the formulas of a sheet that was added or restored with its cells. */
  addSheet(sheetId: string): void {
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (!sheet) return
    this.registerFormulas(sheetId, wholeSheet)
    lookForSheetAgain(this, sheet.name)
    this.updateSheetRanges()
    this.markRestlessDirty()
  }

  /** Updates references over several sheets, because other sheets can now be between those that the formulas name. */
  updateSheetRanges(): void {
    for (const formula of [...this.sheetRangeFormulas]) {
      this.changeFormula(formula, () => {})
      this.markFormulaDirty(formula)
    }
  }

  /** Registers the formulas in a range whose cells were put in without changing each one separately. */
  registerFormulas(sheetId: string, range: CellRectangle): void {
    const sheet = this.workbook.sheetsById.get(sheetId)
    if (sheet) visitFormulaCells(sheet, range, formula => this.registerReturned(formula))
  }

  /** Copies the names that belong to a sheet to its copy, which already has its cells. */
  copySheet(sourceSheetId: string, targetSheetId: string): void {
    const { sheetsById } = this.workbook
    const [from, to] = [sheetsById.get(sourceSheetId), sheetsById.get(targetSheetId)]
    if (from && to) this.names.copyToSheet(from, to)
  }

  // Names and tables

  /** Returns the sheet's own name if there is one, otherwise the workbook's. */
  findName(name: string, sheetId: string | undefined): DefinedName | undefined {
    return this.names.find(name, sheetId)
  }

  /** Changes or adds a name, and returns undefined if it is invalid. See `DefinedNames.edit`. */
  editName(from: NameRecord | undefined, to: NameRecord): DefinedName | undefined {
    return this.names.edit(from, to)
  }

  removeName(name: NameRecord): void {
    this.names.remove(name)
  }

  namesOf(sheetId: string | undefined): readonly DefinedName[] {
    return this.names.of(sheetId)
  }

  /** Marks formulas that refer to a table for recalculation, because the range of the table has changed. */
  notifyTableChange(tableName: string): void {
    for (const name of [tableName, '']) {
      for (const formula of this.readersOfName(name)) this.queueForParsing(formula, { mustCalculate: true })
    }
    this.markNameDirty(tableName)
  }

  notifyTableColumnsRenamed(tableName: string): void {
    followTableColumns(this, tableName, (reference, table) => reference.withNewColumnNames(table))
  }

  /** Renames a table in formulas. Call it before the table has its new name. */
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

  /** Returns an unused name. The same name is never returned twice, even if it was not used. */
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
