import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import { CellRectangle, packCell, unpackCell } from '../../model/cell-rectangle'
import type { ParsedFormula } from '../formula-owner'
import { sweepCells } from './area-sweep'

/** Formulas that read one area, which has more than one cell. */
interface AreaListeners {
  readonly area: CellRectangle
  readonly formulas: Set<ParsedFormula>
  /** Whether all formulas of the area have already been visited in this run. Further changes are ignored then. */
  isDone: boolean
  /** Number of ignored changes. */
  idleVisits: number
}

/** Number of ignored changes after which an area is removed from the search until the end of the run. */
const idleLimit = 16

type ListenerVisit = (formula: ParsedFormula, changed: CellRectangle) => void

/** Finds the formulas that read changed cells of one sheet. */
export class ListenerIndex {
  /**
   * Formulas by the cells that they read, which are numbers from `packCell`. Most cells have a single formula, which is
   * stored without a set.
   */
  private readonly cells = new Map<number, ParsedFormula | Set<ParsedFormula>>()
  private readonly areas = new Map<string, AreaListeners>()
  private areaSearch = new RangeIndex2D<AreaListeners>()
  /** Number of areas that were removed since the search was built. The search still has a place for each of them. */
  private removedAreas = 0
  /** Keys of `cells` in ascending order. Undefined if they must be sorted again. */
  private sortedCells: readonly number[] | undefined
  private readonly doneAreas = new Set<AreaListeners>()

  get isEmpty(): boolean {
    return this.cells.size === 0 && this.areas.size === 0
  }

  add(range: CellRectangle, formula: ParsedFormula): void {
    if (range.isOneCell()) {
      const cell = packCell(range.r1, range.c1)
      const listeners = this.cells.get(cell)
      if (listeners === undefined) {
        this.cells.set(cell, formula)
        this.sortedCells = undefined
      } else if (listeners instanceof Set) {
        listeners.add(formula)
      } else if (listeners !== formula) {
        this.cells.set(cell, new Set([listeners, formula]))
      }
      return
    }
    const key = areaKey(range)
    let listeners = this.areas.get(key)
    if (!listeners) {
      listeners = { area: range, formulas: new Set(), isDone: false, idleVisits: 0 }
      this.areas.set(key, listeners)
      this.areaSearch.insert(range, listeners)
    } else if (listeners.isDone) {
      this.listenAgain(listeners)
      this.doneAreas.delete(listeners)
    }
    listeners.formulas.add(formula)
  }

  remove(range: CellRectangle, formula: ParsedFormula): void {
    if (range.isOneCell()) {
      const cell = packCell(range.r1, range.c1)
      const listeners = this.cells.get(cell)
      if (listeners instanceof Set) listeners.delete(formula)
      if (listeners === formula || (listeners instanceof Set && listeners.size === 0)) {
        this.cells.delete(cell)
        this.sortedCells = undefined
      }
      return
    }
    const key = areaKey(range)
    const listeners = this.areas.get(key)
    if (!listeners?.formulas.delete(formula) || listeners.formulas.size > 0) return
    this.areas.delete(key)
    this.areaSearch.remove(listeners.area, listeners)
    this.doneAreas.delete(listeners)
    this.removedAreas++
    if (this.removedAreas > 1000 + this.areas.size) this.rebuildSearch()
  }

  /**
   * Calls `visit` for the formulas that read any of the changed areas, with the part that they read. A formula is
   * visited once for each of its references that the change affects. Areas are skipped if all of their formulas have
   * already been visited in this run.
   */
  visitReaders(changed: readonly CellRectangle[], visit: ListenerVisit): void {
    this.visitCellReaders(changed, visit)
    if (this.areas.size === 0) return
    for (const range of changed) {
      for (const { data: listeners } of this.areaSearch.searchRecords(range)) {
        if (listeners.isDone) this.countIdleVisit(listeners)
        else this.tellArea(listeners, range, visit)
      }
    }
  }

  /** Returns the formulas that read any cell of the range. */
  readersOf(range: CellRectangle): Set<ParsedFormula> {
    const found = new Set<ParsedFormula>()
    this.visitCellReaders([range], formula => found.add(formula))
    for (const { data } of this.areaSearch.searchRecords(range)) data.formulas.forEach(formula => found.add(formula))
    return found
  }

  allReaders(): Set<ParsedFormula> {
    const found = new Set<ParsedFormula>()
    for (const listeners of this.cells.values()) {
      for (const formula of listeners instanceof Set ? listeners : [listeners]) found.add(formula)
    }
    for (const { formulas } of this.areas.values()) for (const formula of formulas) found.add(formula)
    return found
  }

  /** Ends a run of notifications, after which all areas listen again. */
  endRun(): void {
    for (const listeners of this.doneAreas) this.listenAgain(listeners)
    this.doneAreas.clear()
  }

  private rebuildSearch(): void {
    this.areaSearch = new RangeIndex2D()
    for (const listeners of this.areas.values()) {
      if (listeners.idleVisits < idleLimit) this.areaSearch.insert(listeners.area, listeners)
    }
    this.removedAreas = 0
  }

  private listenAgain(listeners: AreaListeners): void {
    if (listeners.idleVisits >= idleLimit) this.areaSearch.insert(listeners.area, listeners)
    listeners.isDone = false
    listeners.idleVisits = 0
  }

  private countIdleVisit(listeners: AreaListeners): void {
    listeners.idleVisits++
    if (listeners.idleVisits === idleLimit) this.areaSearch.remove(listeners.area, listeners)
  }

  private tellCell(cell: number, visit: ListenerVisit): void {
    const listeners = this.cells.get(cell)
    if (listeners === undefined) return
    const { row, column } = unpackCell(cell)
    const changed = new CellRectangle(column, row)
    if (listeners instanceof Set) for (const formula of listeners) visit(formula, changed)
    else visit(listeners, changed)
  }

  private tellArea(listeners: AreaListeners, range: CellRectangle, visit: ListenerVisit): void {
    const { area, formulas } = listeners
    const isWhole = range.contains(area)
    const changed = isWhole ? area : area.intersection(range)!
    let isDone = true
    for (const formula of formulas) {
      visit(formula, changed)
      // Only some cells of a shared formula read the part that changed.
      if (formula.shared && !isWhole) isDone = false
    }
    if (!isDone) return
    listeners.isDone = true
    this.doneAreas.add(listeners)
  }

  private visitCellReaders(changed: readonly CellRectangle[], visit: ListenerVisit): void {
    if (this.cells.size === 0) return
    const count = changed.reduce((sum, { width, height }) => sum + width * height, 0)
    // A few changed cells are looked up one by one. If there are many, it is faster to go through the cells that
    // formulas read.
    if (count <= this.cells.size) {
      for (const { r1, c1, r2, c2 } of changed) {
        for (let row = r1; row <= r2; row++) {
          for (let column = c1; column <= c2; column++) this.tellCell(packCell(row, column), visit)
        }
      }
    } else {
      this.sortedCells ??= [...this.cells.keys()].sort((a, b) => a - b)
      sweepCells(this.sortedCells, changed, cell => this.tellCell(cell, visit))
    }
  }
}

function areaKey({ c1, r1, c2, r2 }: CellRectangle): string {
  return `${c1},${r1},${c2},${r2}`
}
