// What undo needs to give a formula back exactly: the way back alone does not restore a reference that was cut or lost, or a
// shared formula that was taken off some of its cells.

import type { CellRectangle } from '../../model/cell-rectangle'
import { KeptHere, registerDataClass } from '../../model/history/data-classes'
import { ZylCH } from '../../model/history/change-kinds'
import type { DependencyGraph } from '../calculation/dependency-graph'
import type { FormulaRange } from '../formula-owner'
import type { StackEntry } from '../operand-types'
import type { ParsedFormula } from '../parsed-formula'
import type { NameRecord } from './notices'

export interface FormulaState {
  readonly stack: readonly StackEntry[]
  readonly shared: FormulaRange | undefined
  readonly array: FormulaRange | undefined
}

interface FormulaTarget {
  /** A cell that has the formula; undefined for that of a defined name. */
  readonly cell?: CellRectangle
  readonly name?: NameRecord
  /** A shared formula, which may have lost that cell. */
  readonly shared?: ParsedFormula
  /** Cells that the shared formula gets back. */
  readonly lostCells?: readonly CellRectangle[]
}

/** The state of a formula before a change. Only this page's own undo uses it. */
export class FormulaRepair {
  readonly target: FormulaTarget
  readonly state: FormulaState

  constructor(target: FormulaTarget, state: FormulaState) {
    this.target = target
    this.state = state
  }
}

registerDataClass(50, FormulaRepair, { target: new KeptHere<FormulaTarget>(), state: new KeptHere<FormulaState>() })

export function stateOf({ stack, shared, array }: ParsedFormula): FormulaState {
  return { stack, shared, array }
}

interface RepairOptions {
  readonly state?: FormulaState
  readonly lostCells?: readonly CellRectangle[]
  /** Has the formula, where its first cell has not. */
  readonly holder?: CellRectangle
}

/** To be called before the formula changes, in front of the record of the change that it follows. */
export function recordFormula(
  { workbook }: DependencyGraph,
  formula: ParsedFormula,
  { state = stateOf(formula), lostCells, holder }: RepairOptions = {},
): void {
  const { history } = workbook
  if (!history.canAdd()) return
  const { owner, sheet } = formula
  const name = workbook.dependencyGraph.names.ownerRecord(owner)
  const cell = holder ?? (state.shared ?? state.array)?.base ?? owner?.getCell()
  // Whoever else owns formulas records their texts by himself.
  if (!name && !cell) return
  const target: FormulaTarget = name ? { name } : { cell, ...(state.shared && { shared: formula, lostCells }) }
  history.addChange(
    ZylCH.ArrayFormula.ArrayRangeChanged,
    name ? undefined : sheet.id,
    cell,
    new FormulaRepair(target, state),
  )
}

/** The cell is about to lose its shared formula, which keeps its other cells. */
export function recordSharedLink({ workbook }: DependencyGraph, shared: ParsedFormula, cell: CellRectangle): void {
  const repair = new FormulaRepair({ cell, shared, lostCells: [cell] }, stateOf(shared))
  if (workbook.history.canAdd()) workbook.history.addChange(ZylCH.Cell.SharedLinkRemoved, shared.sheet.id, cell, repair)
}
