// A shared formula stays one formula after a change of the sheet's structure, as long as its references change in the
// same way for all of its cells. Otherwise some of the cells get a formula of their own.

import { joinCells } from '../../formula/calculation/area-sweep'
import type { DependencyGraph } from '../../formula/calculation/dependency-graph'
import { readsOtherLine, readsPlaces } from '../../formula/calculation/formula-listening'
import type { FormulaRange } from '../../formula/formula-owner'
import { recordFormula, stateOf } from '../../formula/changes/formula-repairs'
import { followGroup, referenceFrom, type GroupPart } from '../../formula/changes/group-references'
import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import {
  keepsValues,
  placeReferences,
  referencesOf,
  type Movement,
  type SheetRange,
} from '../../formula/changes/reference-shift'
import { type CellRectangle, packCell } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { CellFormulaParent } from './cell-formula-parent'
import { runsOfFormula } from './formula-cells'
import { successorFor } from './formula-successors'

/**
 * Updates a shared formula after a movement of cells. Returns the formulas that its cells have now: the same one, and
 * new ones for cells whose references changed differently.
 */
export function followSharedFormula(
  graph: DependencyGraph,
  formula: ParsedFormula,
  movement: Movement,
): readonly ParsedFormula[] {
  const { shared, sheet } = formula
  if (!shared) return []
  const before = stateOf(formula)
  const references = referencesOf(formula.stack)
  const parts = followGroup(sheet.id, shared, references, movement)
  const remainingPart = parts.find(part => part.sheetId === sheet.id)
  const follower = new GroupFollower(graph, formula, shared, references, movement)
  const lostCells = parts.filter(part => part !== remainingPart).flatMap(part => follower.split(part))
  // If the reverse movement would split the formula again instead of restoring it, undo needs all of its cells.
  const isReversible = !remainingPart || follower.canComeBack(remainingPart)
  if (lostCells.length > 0 || !isReversible) {
    const cells = isReversible ? lostCells : [...lostCells, ...follower.cellsOf(remainingPart)]
    const areAllLost = !remainingPart || runsOfFormula(formula, remainingPart.range).length === 0
    recordFormula(graph, formula, { state: before, lostCells: cells, areAllLost })
  }
  if (!remainingPart) {
    graph.unregister(formula)
    return follower.successors
  }
  graph.changeFormula(formula, () => {
    formula.stack = follower.stackOf(remainingPart, sheet)
    formula.shared = { range: remainingPart.range, base: remainingPart.base }
  })
  if (formula.owner instanceof CellFormulaParent) formula.owner.moveTo(remainingPart.base.r1, remainingPart.base.c1)
  follower.markChangedResults(formula, remainingPart)
  return [formula, ...follower.successors]
}

class GroupFollower {
  readonly successors: ParsedFormula[] = []
  private readonly graph: DependencyGraph
  private readonly formula: ParsedFormula
  private readonly shared: FormulaRange
  private readonly references: readonly SheetRange[]
  private readonly movement: Movement
  private readonly stack: readonly StackEntry[]

  constructor(
    graph: DependencyGraph,
    formula: ParsedFormula,
    shared: FormulaRange,
    references: readonly SheetRange[],
    movement: Movement,
  ) {
    this.graph = graph
    this.formula = formula
    this.shared = shared
    this.references = references
    this.movement = movement
    this.stack = formula.stack
  }

  stackOf(part: GroupPart, ownSheet: Worksheet): readonly StackEntry[] {
    const sheets = { ownSheet, find: (id: string) => this.graph.workbook.sheetsById.get(id) }
    return placeReferences(this.stack, part.references, sheets)
  }

  /** Gives the cells of a part a formula of their own. Returns where these cells were before the movement. */
  split(part: GroupPart): readonly CellRectangle[] {
    const { graph, formula } = this
    const sheet = graph.workbook.sheetsById.get(part.sheetId)
    if (!sheet) return []
    const copy = successorFor(formula, sheet, part)
    copy.stack = this.stackOf(part, sheet)
    copy.shared = part.range.isOneCell() ? undefined : { range: part.range, base: part.base }
    const cells: number[] = []
    for (const { piece, movedPiece } of this.movedPiecesOf(part)) {
      sheet.visitExistingCells(movedPiece, (cell, row, column) => {
        if (cell.formula !== formula) return
        cell.formula = copy
        cells.push(packCell(row - movedPiece.r1 + piece.r1, column - movedPiece.c1 + piece.c1))
      })
    }
    if (cells.length === 0) return []
    graph.registerSuccessor(copy, formula)
    this.successors.push(copy)
    this.markChangedResults(copy, part)
    return joinCells(cells)
  }

  /** Returns where the cells of a part that still have the shared formula were before the movement. */
  cellsOf(part: GroupPart): readonly CellRectangle[] {
    return this.movedPiecesOf(part).flatMap(({ piece, movedPiece }) => {
      const offset = { rows: piece.r1 - movedPiece.r1, columns: piece.c1 - movedPiece.c1 }
      return runsOfFormula(this.formula, movedPiece).flatMap(run => run.move(offset) ?? [])
    })
  }

  /** Whether the reverse movement alone would restore the old state of the formula. */
  canComeBack(part: GroupPart): boolean {
    const references = part.references.filter(reference => reference !== undefined)
    if (references.length < part.references.length) return false
    const { range, base } = this.shared
    const backParts = followGroup(part.sheetId, part, references, this.movement.reverse)
    const [back] = backParts
    if (!back || backParts.length > 1 || !back.range.isEqual(range)) return false
    return this.references.every((reference, i) => {
      const seen = referenceFrom(reference.range, base, back.base.r1, back.base.c1)
      const found = back.references[i]
      // A reference that has pointed to another sheet in between keeps an explicit sheet name.
      const isNamed = part.references[i]?.sheetId !== reference.sheetId
      return found ? !isNamed && found.sheetId === reference.sheetId && seen?.isEqual(found.range) : seen === undefined
    })
  }

  /**
   * Marks the cells of a part for recalculation, except those whose references only moved along with the cells they
   * refer to.
   */
  markChangedResults(formula: ParsedFormula, part: GroupPart): void {
    const isAlwaysOther = readsPlaces(formula) || this.graph.sheetRangeFormulas.has(formula)
    const isOtherElsewhere = readsOtherLine(formula, this.movement)
    for (const { piece, movedPiece } of this.movedPiecesOf(part)) {
      const readAreas = this.references.flatMap(({ sheetId, range }) => {
        const seen = referenceFrom(range, this.shared.base, piece.r1, piece.c1)
        return seen ? [{ sheetId, range: seen }] : []
      })
      const isSame = readAreas.every(cells => keepsValues(cells, this.movement))
      const hasMoved = movedPiece !== piece || readAreas.some(cells => this.movement.follow(cells) !== cells)
      if (isSame && !isAlwaysOther && !(isOtherElsewhere && hasMoved)) continue
      for (const run of runsOfFormula(formula, movedPiece)) this.graph.markRangeDirty(formula.sheet.id, run)
    }
  }

  private movedPiecesOf(part: GroupPart): { readonly piece: CellRectangle; readonly movedPiece: CellRectangle }[] {
    return part.cells.flatMap(piece => {
      const moved = this.movement.follow({ sheetId: this.formula.sheet.id, range: piece })
      return moved ? [{ piece, movedPiece: moved.range }] : []
    })
  }
}
