// Saved states of formulas, from which undo restores them exactly. Reversing a change is not enough if a reference was
// cut or lost, or if a shared formula was removed from some of its cells.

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
  /** A cell that has the formula, or undefined for the formula of a defined name. */
  readonly cell?: CellRectangle
  readonly name?: NameRecord
  /** The formula itself if it is a shared one. `cell` may have lost it. */
  readonly shared?: ParsedFormula
  /** Cells that get the shared formula back. */
  readonly lostCells?: readonly CellRectangle[] | undefined
  /** Whether `lostCells` are all cells that the shared formula had. */
  readonly areAllLost?: boolean | undefined
}

/** The state of a formula before a change. It is used only by undo on this page and not sent to other users. */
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
  readonly areAllLost?: boolean
  /** A cell that has the formula, if the first cell of its range doesn't have it. */
  readonly holder?: CellRectangle
}

/**
 * Saves the state of a formula for undo. Must be called before the formula changes, and before the change that it
 * adapts to is recorded.
 */
export function recordFormula(
  { workbook }: DependencyGraph,
  formula: ParsedFormula,
  { state = stateOf(formula), lostCells, areAllLost, holder }: RepairOptions = {},
): void {
  const { history } = workbook
  if (!history.canAdd()) return
  const { owner, sheet } = formula
  const name = workbook.dependencyGraph.names.ownerRecord(owner)
  const cell = holder ?? (state.shared ?? state.array)?.base ?? owner?.getCell()
  // Other owners of formulas record the texts themselves.
  if (!name && !cell) return
  const target: FormulaTarget = name
    ? { name }
    : { cell, ...(state.shared && { shared: formula, lostCells, areAllLost }) }
  history.addChange(
    ZylCH.ArrayFormula.ArrayRangeChanged,
    name ? undefined : sheet.id,
    cell,
    new FormulaRepair(target, state),
  )
}

/** Records that the cell is about to lose its shared formula, which stays in the other cells. */
export function recordSharedLink({ workbook }: DependencyGraph, shared: ParsedFormula, cell: CellRectangle): void {
  const repair = new FormulaRepair({ cell, shared, lostCells: [cell] }, stateOf(shared))
  if (workbook.history.canAdd()) workbook.history.addChange(ZylCH.Cell.SharedLinkRemoved, shared.sheet.id, cell, repair)
}
