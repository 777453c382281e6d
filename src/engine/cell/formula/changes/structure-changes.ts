// How formulas follow when cells are inserted, deleted or moved.

import { CellRectangle } from '../../model/cell-rectangle'
import { withdrawSpill } from '../../model/cells/array-spill'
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
import type { MoveNotice, ShiftNotice } from './notices'
import { followReferences, isCellReference, keepsValues, type Movement, type SheetRange } from './reference-shift'

/** A change of the workbook's structure that formulas follow in two steps, before and after it. */
export interface StructureChange {
  /**
   * References are rewritten, and formulas take their new places: cells, shared groups and array ranges. Cells that moved
   * still have the formula that they had, and so have those that an undo has put back into the inserted range; nobody
   * else moves a formula's place. What has to be calculated is marked.
   */
  finish(): void
}

/** Where a cell with a formula stands now. */
interface CellPlace {
  readonly sheet: Worksheet
  readonly row: number
  readonly column: number
}

/** To be called while the cells still stand in their old places. */
export function beginMovement(
  graph: DependencyGraph,
  movement: Movement,
  notice: ShiftNotice | MoveNotice,
): StructureChange {
  const { sheetsById } = graph.workbook
  const sheetOf = (sheetId: string) => sheetsById.get(sheetId)
  for (const formula of [...graph.arrayFormulas]) {
    const { sheet, array } = formula
    const isTouched = movement.touched.some(
      place => place.sheetId === sheet.id && array?.wanted?.intersects(place.range),
    )
    // No calculation would give the others their results again.
    if (isTouched && formula.isCalculable) withdrawSpill(formula)
  }
  const formulas = new Set<ParsedFormula>()
  // Formulas of deleted cells keep their references: undo puts them back as they are.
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
      graph.followDirtyCells(movement)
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

/** Its cells have others by now. It need not follow any change: undo gives it back as it was then. */
export function hasLostItsCells(formula: ParsedFormula): boolean {
  const { shared, sheet } = formula
  return shared !== undefined && !visitFormulaCells(sheet, shared.range, other => other === formula || undefined)
}

/** The formulas that stand nowhere else than in these cells do not listen any more. Answers the others that stand there. */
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

/** Formulas in cells that have moved, with the first of them; those that undo brought back listen again. */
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
  notice: ShiftNotice | MoveNotice,
): void {
  const { owner, array } = formula
  const sheet = place?.sheet ?? formula.sheet
  const stack = followReferences(formula.stack, movement, {
    own: owner?.getCell() && sheet,
    find: id => graph.workbook.sheetsById.get(id),
  })
  const isRewritten = stack !== formula.stack
  const references = formula.stack
    .filter(isCellReference)
    .map(entry => ({ sheetId: entry.sheet.id, range: entry.range }))
  const mustCalculate =
    !references.every(reference => keepsValues(reference, movement)) ||
    graph.overSheets.has(formula) ||
    ((place !== undefined || isRewritten) && readsPlaces(formula)) ||
    (place !== undefined && readsOtherLine(formula, movement))
  const isSheetLeft = place !== undefined && sheet !== formula.sheet
  // What reaches to the end of the sheet stays when cells are inserted, but the way back would make it shorter.
  if (isSheetLeft || !references.every(reference => canComeBack(reference, movement))) recordFormula(graph, formula)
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

/** A table that the formula reads has moved, or will; a moved block can also have changed only its cells. */
function followTables(graph: DependencyGraph, formula: ParsedFormula, { kind }: ShiftNotice | MoveNotice): void {
  if (formula.stack.some(isTableReference)) graph.queueForParsing(formula, { mustCalculate: kind === 'move' })
}

function isTableReference(entry: StackEntry): boolean {
  return typeof entry === 'object' && entry.type === OperandType.Table
}

/** Whether the reverse of the movement alone gives the reference back, with or without the name of its sheet. */
function canComeBack(reference: SheetRange, movement: Movement): boolean {
  const next = movement.follow(reference)
  if (next?.sheetId !== reference.sheetId) return false
  return movement.reverse.follow(next)?.range.isEqual(reference.range) === true
}

/** An array formula stays in one piece: who would cut it is refused. */
function movedArray(array: FormulaRange, movement: Movement, sheetId: string): FormulaRange {
  const range = movement.follow({ sheetId, range: array.range })?.range ?? array.range
  const base = movement.follow({ sheetId, range: array.base })?.range ?? new CellRectangle(range.c1, range.r1)
  if (!array.wanted) return { range, base }
  const { width, height } = array.wanted
  return { range, base, wanted: new CellRectangle(range.c1, range.r1, range.c1 + width - 1, range.r1 + height - 1) }
}

/** The cells have brought the formula of another sheet; they get one of their own sheet. */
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
