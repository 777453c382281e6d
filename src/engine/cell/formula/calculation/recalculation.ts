// One recalculation: what changed is told to the formulas that read it, until nobody new has to hear of it; then those
// formulas are calculated.

import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { formulaAt, visitFormulaCells } from '../../model/cells/formula-cells'
import { calculateForCell, storeResult } from '../../model/cells/formula-results'
import type { CellValue } from '../../model/cells/cell-value'
import type { Workbook } from '../../model/workbook'
import type { ArrayValue } from '../array-value'
import { errorValue } from '../error-value'
import { UnboundReference } from '../named-references'
import { OperandType } from '../operand-types'
import type { ParsedFormula } from '../parsed-formula'
import { emptyOperand, type ValueOperand } from '../value-operands'
import { CalculationOrder, CellState, type CellCalculation, type FormulaCell } from './calculation-order'
import { DirtyCells } from './dirty-cells'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** What this formula reads has changed, but it cannot be calculated here: the cell still shows its last value. */
    zyl_onFormulaKept: [cell: string]
  }
}

type Result = ValueOperand | ArrayValue

/** How formulas are calculated that read themselves. */
export interface IterationSettings {
  /** Otherwise they keep their last values. */
  readonly iterative: boolean
  readonly maximumIterations: number
  /** When no value moves by more, the result is good enough. */
  readonly maximumChange: number
}

/** What a cell shows whose formula reads itself: no calculation would give it again after an undo. */
export interface CircleValue extends FormulaCell {
  readonly value: CellValue
}

/** Results that spill over more cells than before change what others read, who may spill themselves. */
const maximumRounds = 100

export interface RecalculationHost {
  readonly workbook: Workbook
  readonly iteration: IterationSettings
  /** Tells everybody who reads what changed, which marks further cells as dirty, until nothing is new. */
  spreadNews(dirty: DirtyCells): void
  setCalculatedAlways(formula: ParsedFormula, isCalculatedAlways: boolean): void
  /** Wraps the calculation of a formula for one of its cells. */
  runEvaluation(formula: ParsedFormula, row: number, column: number, calculate: () => Result): Result
}

export class Recalculation implements CellCalculation<Result> {
  /** What changes from now on; during the calculation it is what the next round begins with. */
  dirty = new DirtyCells()
  private readonly host: RecalculationHost
  private readonly order = new CalculationOrder(this)
  /** What this round calculates. */
  private current: DirtyCells | undefined
  /** Formulas that read themselves, with the flag that they had before that was found. */
  private circular = new Map<ParsedFormula, boolean>()
  private newCircular = new Map<ParsedFormula, boolean>()
  private circleCells: FormulaCell[] = []
  /** The first one that could not be calculated. */
  private keptCell: FormulaCell | undefined
  /** Of all formulas that read themselves, after the last run. The list never changes. */
  circleValues: readonly CircleValue[] = []
  /** In this run, formulas whose results would fill cells on which they depend. */
  private readonly unspilled = new Set<ParsedFormula>()
  /** In the run after an undo, the cells of circles that have their values already. */
  private restored: ReadonlySet<string> | undefined

  constructor(host: RecalculationHost) {
    this.host = host
  }

  get isRunning(): boolean {
    return this.current !== undefined
  }

  /** The running calculation of a formula will be repeated, with other values. */
  get isGivenUp(): boolean {
    return this.order.isGivingUp
  }

  /** Values that are read now may be remembered until the next change. */
  get readsFinalValues(): boolean {
    return !this.isRunning || this.order.readsFinalValues
  }

  /**
   * Answers the cells, by their sheets, that may show something else now. `includesCircles`: all formulas that read themselves
   * are out of date, so those that are not found to do so any more are ordinary ones again.
   */
  run({ includesCircles = true } = {}): ReadonlyMap<string, readonly CellRectangle[]> {
    const shown = new Map<string, readonly CellRectangle[]>()
    try {
      for (let round = 0; round < maximumRounds && this.dirty.hasNews; round++) {
        this.host.spreadNews(this.dirty)
        const current = this.dirty
        this.current = current
        this.dirty = new DirtyCells()
        for (const cell of this.collectFormulas(current)) this.order.run(cell)
        for (const [id, areas] of current.describeAreas()) shown.set(id, [...(shown.get(id) ?? []), ...areas])
      }
    } finally {
      this.current = undefined
      this.dirty.clear()
      this.restored = undefined
      this.unspilled.clear()
      this.finishCircles(includesCircles)
    }
    this.tellOfKeptCell()
    return shown
  }

  /** To be called before the value of a cell with a formula is read. */
  update(formula: ParsedFormula, row: number, column: number): void {
    const { current } = this
    if (!current) return
    const { array, sheet } = formula
    const place = array?.base
    const state = current.getState(sheet.id, place?.r1 ?? row, place?.c1 ?? column)
    if (state !== CellState.UpToDate) {
      this.order.update({ sheetId: sheet.id, row: place?.r1 ?? row, column: place?.c1 ?? column })
    }
  }

  /** Array formulas are calculated for their first cell. */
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
    return this.host.runEvaluation(formula, row, column, () => calculateForCell(formula, sheet, row, column))
  }

  store({ sheetId, row, column }: FormulaCell, result: Result): void {
    const sheet = this.host.workbook.sheetsById.get(sheetId)
    const formula = sheet && formulaAt(sheet, row, column)
    if (!formula) return
    // What cannot be calculated here keeps the value that the file has for it.
    if ((!formula.isCalculable || this.readsUnknownCells(formula)) && this.hasValue({ sheetId, row, column })) {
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
   * Formulas that read each other in a circle are calculated again and again, in the order of their cells, until no value
   * moves by more than the settings allow; without iteration each keeps its last value, 0 at first.
   */
  settleCircle(cells: readonly FormulaCell[]): void {
    const { workbook, iteration } = this.host
    const placeOf = (cell: FormulaCell) => workbook.sheetsById.get(cell.sheetId)?.index ?? 0
    const ordered = cells.toSorted((a, b) => placeOf(a) - placeOf(b) || a.row - b.row || a.column - b.column)
    for (const cell of ordered) {
      this.markCircular(cell)
      this.circleCells.push(cell)
    }
    this.refuseSpills(ordered)
    const unknown = ordered.filter(cell => this.restored?.has(keyOf(cell)) === false)
    // Nobody knew of this circle before the undo, and what has failed in the undone state would fail for ever.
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

  /** Results that fill cells on which they depend would never come to rest. */
  private refuseSpills(cells: readonly FormulaCell[]): void {
    for (const cell of cells) {
      const sheet = this.host.workbook.sheetsById.get(cell.sheetId)
      const formula = sheet && formulaAt(sheet, cell.row, cell.column)
      if (!formula?.array?.wanted) continue
      const result = this.calculate(cell)
      if (result.type !== OperandType.Array || result.rowCount * result.columnCount === 1) continue
      this.unspilled.add(formula)
      this.store(cell, result)
    }
  }

  /** NaN for a value that is no number; undefined for an empty cell. */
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

  /** The flag that the formula has without the circle in which it was found. */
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
    // The history holds the list for each action: most change nothing in it.
    const { circleValues } = this
    const isSame = values.length === circleValues.length && values.every((one, i) => isSameValue(one, circleValues[i]!))
    if (!isSame) this.circleValues = values
  }

  /** The state returns that had these values: by undo, or after a trial. */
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
