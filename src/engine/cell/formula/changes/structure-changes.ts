// How formulas follow cells that are inserted, deleted or moved.

import { CellRectangle } from '../../model/cell-rectangle'
import { withdrawSpill } from '../../model/cells/array-spill'
import { CellValueType } from '../../model/cells/cell-access'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import { visitFormulaCells } from '../../model/cells/formula-cells'
import { followSharedFormula } from '../../model/cells/shared-formula-split'
import type { Worksheet } from '../../model/worksheet'
import type { DependencyGraph } from '../calculation/dependency-graph'
import { readsOtherLine, readsPlaces } from '../calculation/formula-listening'
import type { FormulaRange } from '../formula-owner'
import { OperandType, type StackEntry } from '../operand-types'
import { ParsedFormula } from '../parsed-formula'
import { recordFormula } from './formula-repairs'
import type { MovementNotice } from './notices'
import { followReferences, isCellReference, keepsValues, type Movement, type SheetRange } from './reference-shift'
import { movementInNames } from './rule-references'

/** A change of the workbook's structure that formulas follow in two steps, one before and one after the change. */
export interface StructureChange {
  /**
   * Updates the references, cells, shared groups and array ranges of formulas, and marks formulas that must be
   * calculated. Call it while moved cells still have their formulas. When undo has put cells back into an inserted
   * range, these must have their formulas too.
   */
  finish(): void
}

/** Current place of a cell with a formula. */
interface CellPlace {
  readonly sheet: Worksheet
  readonly row: number
  readonly column: number
}

/**
 * Prepares formulas for a movement of cells. Must be called while the cells are still in their old places. The list of
 * cells that must be recalculated is not updated here, but by `followDirtyCells`.
 */
export function beginMovement(graph: DependencyGraph, movement: Movement, notice: MovementNotice): StructureChange {
  const { sheetsById } = graph.workbook
  const sheetOf = (sheetId: string) => sheetsById.get(sheetId)
  for (const formula of [...graph.arrayFormulas]) {
    const { sheet, array } = formula
    const isTouched = movement.touched.some(
      cells => cells.sheetId === sheet.id && array?.wantedRange?.intersects(cells.range),
    )
    // Formulas that can't be calculated keep their results, because no calculation would restore them.
    if (isTouched && formula.isCalculable) withdrawSpill(formula)
  }
  const formulas = new Set<ParsedFormula>()
  // Formulas of deleted cells keep their references, because undo restores them as they are.
  for (const { sheetId, range } of movement.removed) {
    const sheet = sheetOf(sheetId)
    if (sheet) releaseFormulas(graph, sheet, range).forEach(formula => formulas.add(formula))
  }
  for (const { sheetId, range } of movement.touched) {
    for (const formula of graph.readersOf(sheetId, range)) {
      if (hasLostItsCells(formula)) graph.unregister(formula)
      else formulas.add(formula)
    }
  }
  return {
    finish() {
      const arrived = findArrivedFormulas(graph, movement)
      for (const formula of new Set([...formulas, ...arrived.keys()])) {
        if (formula.owner?.handleNotice?.(notice)) continue
        if (formula.shared) {
          for (const each of followSharedFormula(graph, formula, movement)) followTables(graph, each, notice)
        } else {
          followFormula(graph, formula, movement, arrived.get(formula), notice)
        }
      }
    },
  }
}

/**
 * Whether none of the cells has the shared formula any more. Such a formula needn't follow changes, because undo
 * restores it as it was.
 */
export function hasLostItsCells(formula: ParsedFormula): boolean {
  const { shared, sheet } = formula
  return shared !== undefined && !visitFormulaCells(sheet, shared.range, other => other === formula || undefined)
}

/** Unregisters the formulas whose cells are all in `range`, and returns the other formulas in `range`. */
export function releaseFormulas(graph: DependencyGraph, sheet: Worksheet, range: CellRectangle): Set<ParsedFormula> {
  const found = new Set<ParsedFormula>()
  visitFormulaCells(sheet, range, formula => void found.add(formula))
  for (const formula of found) {
    const cells = formula.shared ?? formula.array
    if (cells && !range.contains(cells.range)) continue
    graph.unregister(formula)
    found.delete(formula)
  }
  return found
}

/**
 * Returns the formulas in cells that have moved, each with its first cell. Formulas that undo has restored are
 * registered again instead, and calculated if they have no value yet.
 */
function findArrivedFormulas(graph: DependencyGraph, movement: Movement): Map<ParsedFormula, CellPlace> {
  const arrived = new Map<ParsedFormula, CellPlace>()
  const returned = new Set<ParsedFormula>()
  for (const { sheetId, range } of movement.arrived) {
    const sheet = graph.workbook.sheetsById.get(sheetId)
    if (!sheet) continue
    let last: ParsedFormula | undefined
    visitFormulaCells(sheet, range, (formula, row, column) => {
      if (formula === last) return
      last = formula
      if (!graph.isRegistered(formula)) {
        graph.registerReturned(formula)
        returned.add(formula)
        const isCalculated = sheet.visitCell(row, column, cell => cell?.valueType !== CellValueType.Empty)
        if (!isCalculated) graph.markFormulaDirty(formula)
      } else if (!arrived.has(formula) && !returned.has(formula)) arrived.set(formula, { sheet, row, column })
    })
  }
  return arrived
}

function followFormula(
  graph: DependencyGraph,
  formula: ParsedFormula,
  movement: Movement,
  place: CellPlace | undefined,
  notice: MovementNotice,
): void {
  const { owner, array } = formula
  const sheet = place?.sheet ?? formula.sheet
  const readMovement = owner?.readsFromUsers?.() ? movementInNames(movement) : movement
  const stack = followReferences(formula.stack, readMovement, {
    ownSheet: owner?.getCell() && sheet,
    find: id => graph.workbook.sheetsById.get(id),
  })
  const isRewritten = stack !== formula.stack
  const references = formula.stack
    .filter(isCellReference)
    .map(entry => ({ sheetId: entry.sheet.id, range: entry.range }))
  const mustCalculate =
    !references.every(reference => keepsValues(reference, readMovement)) ||
    graph.sheetRangeFormulas.has(formula) ||
    ((place !== undefined || isRewritten) && (readsPlaces(formula) || readsOtherLine(formula, movement)))
  const isSheetLeft = place !== undefined && sheet !== formula.sheet
  // A reference to the end of the sheet stays the same when cells are inserted, but the reverse movement would shorten
  // it.
  if (isSheetLeft || !references.every(reference => canComeBack(reference, readMovement))) recordFormula(graph, formula)
  if (isSheetLeft) {
    moveToSheet(graph, formula, stack, array && movedArray(array, movement, formula.sheet.id), place)
    return
  }
  if (isRewritten || (array && place)) {
    graph.changeFormula(formula, () => {
      formula.stack = stack
      if (array && place) formula.array = movedArray(array, movement, sheet.id)
    })
  }
  if (place && owner instanceof CellFormulaParent) {
    const first = formula.array?.base
    owner.moveTo(first?.r1 ?? place.row, first?.c1 ?? place.column)
  }
  if (isRewritten) owner?.onFormulaTextChanged(formula.text, notice)
  if (mustCalculate) graph.markFormulaDirty(formula)
  followTables(graph, formula, notice)
}

/**
 * Parses the formula again if it reads a table, which may move. If a block was moved, the formula is also calculated,
 * because the table's cells can have changed.
 */
function followTables(graph: DependencyGraph, formula: ParsedFormula, { kind }: MovementNotice): void {
  if (formula.stack.some(isTableReference)) graph.queueForParsing(formula, { mustCalculate: kind === 'move' })
}

function isTableReference(entry: StackEntry): boolean {
  return typeof entry === 'object' && entry.type === OperandType.Table
}

/**
 * Whether the reverse movement alone restores the reference. It doesn't if the cells move to another sheet, because the
 * reference then names that sheet.
 */
function canComeBack(reference: SheetRange, movement: Movement): boolean {
  const next = movement.follow(reference)
  if (next?.sheetId !== reference.sheetId) return false
  return movement.reverse.follow(next)?.range.isEqual(reference.range) === true
}

/**
 * Returns the place of an array formula after the movement. Its range always moves as a whole, because changes that
 * would split it are refused.
 */
function movedArray(array: FormulaRange, movement: Movement, sheetId: string): FormulaRange {
  const range = movement.follow({ sheetId, range: array.range })?.range ?? array.range
  const base = movement.follow({ sheetId, range: array.base })?.range ?? new CellRectangle(range.c1, range.r1)
  if (!array.wantedRange) return { range, base }
  const { width, height } = array.wantedRange
  return {
    range,
    base,
    wantedRange: new CellRectangle(range.c1, range.r1, range.c1 + width - 1, range.r1 + height - 1),
  }
}

/** Replaces a formula that moved here from another sheet with a copy that belongs to the new sheet. */
function moveToSheet(
  graph: DependencyGraph,
  formula: ParsedFormula,
  stack: readonly StackEntry[],
  array: FormulaRange | undefined,
  { sheet, row, column }: CellPlace,
): void {
  const copy = new ParsedFormula(formula.text, new CellFormulaParent(sheet, row, column), sheet)
  copy.stack = stack
  copy.array = array
  sheet.visitExistingCells(array?.range ?? new CellRectangle(column, row), cell => {
    if (cell.formula === formula) cell.formula = copy
  })
  graph.unregister(formula)
  graph.registerSuccessor(copy, formula)
  graph.markFormulaDirty(copy)
}
