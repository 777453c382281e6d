// A recalculation. It first marks all formulas that are affected by the changes, directly or through others, and then
// calculates them.

import { checkScriptTime, ScriptTimeOver } from '../../../common/base/script-limits'
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { formulaAt, visitFormulaCells } from '../../model/cells/formula-cells'
import { calculateForCell, storeResult } from '../../model/cells/formula-results'
import type { CellValue } from '../../model/cells/cell-value'
import type { Workbook } from '../../model/workbook'
import type { ArrayValue } from '../array-value'
import { longestCalculation, unfinished, withOwnTime } from '../calculation-budget'
import { errorValue } from '../error-value'
import { UnboundReference } from '../named-references'
import { OperandType } from '../operand-types'
import type { ParsedFormula } from '../parsed-formula'
import { emptyOperand, type ValueOperand } from '../value-operands'
import { CalculationOrder, CellState, type CellCalculation, type FormulaCell } from './calculation-order'
import { DirtyCells } from './dirty-cells'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when something has changed that a formula reads, but the formula can't be calculated here or takes too
     * long. The cell keeps its last value.
     */
    zyl_onFormulaKept: [cell: string]
  }
}

type Result = ValueOperand | ArrayValue

/** Settings for formulas that read themselves. */
export interface IterationSettings {
  /** Whether formulas that read themselves are calculated repeatedly. Otherwise they keep their last values. */
  readonly iterative: boolean
  readonly maximumIterations: number
  /** Largest change of a value in one iteration at which the result is good enough. */
  readonly maximumChange: number
}

/** Value of a cell whose formula reads itself. It is stored for undo, because no calculation would give it again. */
export interface CircleValue extends FormulaCell {
  readonly value: CellValue
}

/**
 * Maximum number of rounds in a recalculation. A result that spills over more cells than before changes what other
 * formulas read, and these can spill too.
 */
const maximumRounds = 100

/** Time that each formula always has for its arrays, in ms. It is enough for those of ordinary sheets. */
const shortestTime = 5

export interface RecalculationHost {
  readonly workbook: Workbook
  readonly iteration: IterationSettings
  /** Marks the readers of all changes as dirty, and then their readers, until nothing new is marked. */
  spreadNews(dirty: DirtyCells): void
  setCalculatedAlways(formula: ParsedFormula, isCalculatedAlways: boolean): void
  /** Runs the calculation of a formula for one of its cells. */
  runEvaluation(formula: ParsedFormula, row: number, column: number, calculate: () => Result): Result
}

export class Recalculation implements CellCalculation<Result> {
  /** Changes since the last recalculation. During a recalculation these are the changes for its next round. */
  dirty = new DirtyCells()
  private readonly host: RecalculationHost
  private readonly order = new CalculationOrder(this)
  /** Changes that the current round calculates. Undefined if no recalculation is running. */
  private current: DirtyCells | undefined
  /** Formulas that read themselves, with their `isCalculatedAlways` from before this was found. */
  private circular = new Map<ParsedFormula, boolean>()
  private newCircular = new Map<ParsedFormula, boolean>()
  private circleCells: FormulaCell[] = []
  /** First cell of this run that could not be calculated. */
  private keptCell: FormulaCell | undefined
  /** Time that each formula of this run has for its arrays, in ms. */
  private timeForEach = longestCalculation
  /** Values of all formulas that read themselves, after the last run. The list is never modified. */
  circleValues: readonly CircleValue[] = []
  /** Formulas of this run whose results would fill cells on which they depend. */
  private readonly unspilled = new Set<ParsedFormula>()
  /** Cells of circles whose values were restored. Only set in the run after an undo or a trial. */
  private restored: ReadonlySet<string> | undefined

  constructor(host: RecalculationHost) {
    this.host = host
  }

  get isRunning(): boolean {
    return this.current !== undefined
  }

  /** Whether the running calculation of a formula will be repeated with different values. */
  get isGivenUp(): boolean {
    return this.order.isGivingUp
  }

  /** Whether values that are read now may be cached until the next change. */
  get readsFinalValues(): boolean {
    return !this.isRunning || this.order.readsFinalValues
  }

  /**
   * Recalculates everything that the changes affect, and returns the areas that may show new values, by sheet id.
   * `includesCircles` means that all formulas that read themselves are out of date. Those that no longer read
   * themselves then become ordinary formulas.
   */
  run({ includesCircles = true } = {}): ReadonlyMap<string, readonly CellRectangle[]> {
    const shown = new Map<string, readonly CellRectangle[]>()
    this.timeForEach = longestCalculation
    let interrupted: DirtyCells | undefined
    try {
      for (let round = 0; round < maximumRounds && this.dirty.hasNews; round++) {
        this.host.spreadNews(this.dirty)
        const current = this.dirty
        this.current = current
        this.dirty = new DirtyCells()
        for (const cell of this.collectFormulas(current)) {
          checkScriptTime()
          this.order.run(cell)
        }
        for (const [id, areas] of current.describeAreas()) shown.set(id, [...(shown.get(id) ?? []), ...areas])
      }
    } catch (cause) {
      if (cause instanceof ScriptTimeOver) interrupted = this.current
      throw cause
    } finally {
      this.current = undefined
      this.dirty.clear()
      this.restored = undefined
      this.unspilled.clear()
      this.finishCircles(includesCircles && !interrupted)
      // The next run calculates the cells that were not reached.
      for (const [id, areas] of interrupted?.describeAreas() ?? []) {
        for (const area of areas) this.dirty.addRange(id, area)
      }
    }
    this.tellOfKeptCell()
    return shown
  }

  /** Brings a formula's cell up to date. Call it before reading the value. */
  update(formula: ParsedFormula, row: number, column: number): void {
    const { current } = this
    if (!current) return
    const { array, sheet } = formula
    const base = array?.base
    const state = current.getState(sheet.id, base?.r1 ?? row, base?.c1 ?? column)
    if (state !== CellState.UpToDate) {
      this.order.update({ sheetId: sheet.id, row: base?.r1 ?? row, column: base?.c1 ?? column })
    }
  }

  /**
   * Returns the changed cells with formulas and marks them as out of date. An array formula is calculated for its first
   * cell.
   */
  private collectFormulas(current: DirtyCells): readonly FormulaCell[] {
    const found: FormulaCell[] = []
    let lastArray: ParsedFormula | undefined
    const add = (formula: ParsedFormula, sheetId: string, row: number, column: number) => {
      const { array } = formula
      if (array && formula === lastArray) return
      if (array) lastArray = formula
      const cell = array ? { sheetId, row: array.base.r1, column: array.base.c1 } : { sheetId, row, column }
      current.setState(cell, CellState.OutOfDate)
      found.push(cell)
    }
    const { sheetsById } = this.host.workbook
    for (const { sheetId, row, column } of current.changedCells()) {
      const sheet = sheetsById.get(sheetId)
      const formula = sheet && formulaAt(sheet, row, column)
      if (formula) add(formula, sheetId, row, column)
    }
    for (const [sheetId, range] of current.changedRanges()) {
      const sheet = sheetsById.get(sheetId)
      if (sheet) visitFormulaCells(sheet, range, (formula, row, column) => add(formula, sheetId, row, column))
    }
    return found
  }

  getState({ sheetId, row, column }: FormulaCell): CellState {
    return this.current?.getState(sheetId, row, column) ?? CellState.UpToDate
  }

  setState(cell: FormulaCell, state: CellState): void {
    this.current?.setState(cell, state)
  }

  calculate({ sheetId, row, column }: FormulaCell): Result {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    const formula = sheet && formulaAt(sheet, row, column)
    if (!formula) return emptyOperand
    const result = withOwnTime(this.timeForEach, () =>
      this.host.runEvaluation(formula, row, column, () => calculateForCell(formula, sheet, row, column)),
    )
    // A file can be full of formulas that take too long, so each of them shortens the time for the next ones.
    if (result === unfinished) this.timeForEach = Math.max(this.timeForEach / 2, shortestTime)
    return result
  }

  store({ sheetId, row, column }: FormulaCell, result: Result): void {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    const formula = sheet && formulaAt(sheet, row, column)
    if (!formula) return
    // A formula that can't be calculated here keeps its last value.
    const isKept = result === unfinished || !formula.isCalculable || this.readsUnknownCells(formula)
    if (isKept && this.hasValue({ sheetId, row, column })) {
      this.keptCell ??= { sheetId, row, column }
      return
    }
    const shown = this.unspilled.has(formula) ? errorValue('spill') : result
    for (const range of storeResult(formula, sheet, row, column, shown)) this.dirty.addRange(sheetId, range)
  }

  private readsUnknownCells({ stack }: ParsedFormula): boolean {
    const hasLinks = this.host.workbook.externalReferences.length > 0
    return hasLinks && stack.some(entry => entry instanceof UnboundReference && entry.lacksCopies)
  }

  private tellOfKeptCell(): void {
    const { keptCell } = this
    this.keptCell = undefined
    if (!keptCell) return
    const { workbook } = this.host
    const sheet = workbook.sheetsById.get(keptCell.sheetId)
    const cell = new CellRectangle(keptCell.column, keptCell.row).toA1()
    workbook.eventBus.trigger('zyl_onFormulaKept', sheet === workbook.activeSheet ? cell : `${sheet?.name}!${cell}`)
  }

  /**
   * Calculates formulas that read each other in a circle. With iteration they are calculated repeatedly, in the order
   * of their cells, until no value changes by more than the settings allow. Without iteration each keeps its last
   * value, or starts with 0.
   */
  settleCircle(cells: readonly FormulaCell[]): void {
    const { workbook, iteration } = this.host
    const sheetIndexOf = (cell: FormulaCell) => workbook.sheetsById.get(cell.sheetId)?.index ?? 0
    const ordered = cells.toSorted((a, b) => sheetIndexOf(a) - sheetIndexOf(b) || a.row - b.row || a.column - b.column)
    for (const cell of ordered) {
      this.markCircular(cell)
      this.circleCells.push(cell)
    }
    this.refuseSpills(ordered)
    const unknown = ordered.filter(cell => this.restored?.has(keyOf(cell)) === false)
    // The restored state has no values for these cells. Errors from the undone state are removed, because they would
    // stay forever.
    for (const cell of unknown) if (this.isError(cell)) this.store(cell, emptyOperand)
    if (!iteration.iterative || (this.restored && unknown.length === 0)) {
      for (const cell of ordered) if (this.readNumber(cell) === undefined) this.store(cell, emptyOperand)
      return
    }
    for (let round = 0; round < iteration.maximumIterations; round++) {
      let greatestChange = 0
      for (const cell of ordered) {
        const before = this.readNumber(cell) ?? 0
        this.store(cell, this.calculate(cell))
        const after = this.readNumber(cell) ?? 0
        greatestChange = Math.max(greatestChange, Math.abs(after - before))
      }
      if (greatestChange <= iteration.maximumChange) return
    }
  }

  /**
   * Gives the error "#SPILL!" to results that would fill cells on which they depend, because they would never settle.
   */
  private refuseSpills(cells: readonly FormulaCell[]): void {
    for (const cell of cells) {
      const sheet = this.host.workbook.sheetsById.get(cell.sheetId)
      const formula = sheet && formulaAt(sheet, cell.row, cell.column)
      if (!formula?.array?.wantedRange) continue
      const result = this.calculate(cell)
      if (result.type !== OperandType.Array || result.rowCount * result.columnCount === 1) continue
      this.unspilled.add(formula)
      this.store(cell, result)
    }
  }

  /** Returns the number in a cell, NaN for any other value, or undefined for an empty cell. */
  private readNumber({ sheetId, row, column }: FormulaCell): number | undefined {
    return this.host.workbook.sheetsById.get(sheetId)?.visitCell(row, column, cell => {
      if (!cell || cell.valueType === CellValueType.Empty) return undefined
      return cell.number ?? NaN
    })
  }

  private hasValue({ sheetId, row, column }: FormulaCell): boolean {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    return sheet?.visitCell(row, column, cell => cell && cell.valueType !== CellValueType.Empty) ?? false
  }

  private isError({ sheetId, row, column }: FormulaCell): boolean {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    return sheet?.visitCell(row, column, cell => cell?.valueType) === CellValueType.Error
  }

  /** Returns `isCalculatedAlways` as it was before the formula was found to read itself. */
  isCalculatedAlways(formula: ParsedFormula): boolean {
    return this.circular.get(formula) ?? formula.isCalculatedAlways
  }

  private markCircular({ sheetId, row, column }: FormulaCell): void {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    const formula = sheet && formulaAt(sheet, row, column)
    if (!formula || this.newCircular.has(formula)) return
    this.newCircular.set(formula, this.circular.get(formula) ?? formula.isCalculatedAlways)
    this.host.setCalculatedAlways(formula, true)
  }

  private finishCircles(areAllCalculated: boolean): void {
    for (const [formula, wasCalculatedAlways] of this.circular) {
      if (this.newCircular.has(formula)) continue
      if (areAllCalculated) this.host.setCalculatedAlways(formula, wasCalculatedAlways)
      else this.newCircular.set(formula, wasCalculatedAlways)
    }
    this.circular = this.newCircular
    this.newCircular = new Map()
    if (areAllCalculated) this.keepCircleValues()
    this.circleCells = []
  }

  private keepCircleValues(): void {
    const values: CircleValue[] = []
    for (const { sheetId, row, column } of this.circleCells) {
      const sheet = this.host.workbook.sheetsById.get(sheetId)
      const range = sheet && (formulaAt(sheet, row, column)?.array?.range ?? new CellRectangle(column, row))
      if (!range) continue
      sheet.visitExistingCells(range, (cell, r, c) => {
        values.push({ sheetId, row: r, column: c, value: cell.value })
      })
    }
    // The history stores the list for each action, so an unchanged list is reused.
    const { circleValues } = this
    const isSame = values.length === circleValues.length && values.every((one, i) => isSameValue(one, circleValues[i]!))
    if (!isSame) this.circleValues = values
  }

  /** Restores the values of formulas that read themselves, by undo or after a trial. */
  restoreCircles(values: readonly CircleValue[]): void {
    for (const { sheetId, row, column, value } of values) {
      const sheet = this.host.workbook.sheetsById.get(sheetId)
      if (!sheet || !formulaAt(sheet, row, column)) continue
      sheet.changeCell(row, column, cell => {
        cell.value = value
      })
      this.dirty.addCell(sheetId, row, column)
    }
    if (this.dirty.hasNews) this.restored = new Set(values.map(keyOf))
  }
}

function keyOf({ sheetId, row, column }: FormulaCell): string {
  return `${row},${column},${sheetId}`
}

function isSameValue(one: CircleValue, other: CircleValue): boolean {
  return keyOf(one) === keyOf(other) && one.value.isEqual(other.value)
}
