/** Rules for replaying changes of defined names, and for restoring formulas on undo. */
import { FormulaRepair, type FormulaState } from '../../../formula/changes/formula-repairs'
import { NameData } from '../../../formula/defined-names'
import type { ParsedFormula } from '../../../formula/parsed-formula'
import type { CellRectangle } from '../../cell-rectangle'
import { withdrawSpill } from '../../cells/array-spill'
import { CellFormulaParent } from '../../cells/cell-formula-parent'
import { formulaAt, visitFormulaCells } from '../../cells/formula-cells'
import type { Workbook } from '../../workbook'
import type { Worksheet } from '../../worksheet'
import { ZylCH } from '../change-kinds'
import { fromTo, UndoDataFromTo } from '../undo-data'
import { registerKind, registerWorkbookKind } from '../undo-handlers'

registerWorkbookKind(ZylCH.Workbook.NameEdited, {
  data: UndoDataFromTo<NameData>,
  apply({ workbook, isUndo }, { from, to }) {
    const { names } = workbook.dependencyGraph
    if (isUndo) names.replace(to, from)
    else names.replace(from, to)
  },
  formula: {
    get: ({ to }) => to?.reference,
    with: ({ from, to }, reference) => fromTo(from, to && new NameData({ ...to, reference })),
  },
})

registerWorkbookKind(ZylCH.Workbook.NameUpdated, {
  data: UndoDataFromTo<NameData>,
  onlyOnUndo: true,
  apply({ workbook }, { from, to }) {
    workbook.dependencyGraph.names.replace(to, from)
  },
})

/** Restores a shared formula in the given cells. The formulas that it replaces are unregistered. */
function returnToCells(sheet: Worksheet, formula: ParsedFormula, cells: readonly CellRectangle[]): void {
  const graph = sheet.workbook.dependencyGraph
  const others = new Set<ParsedFormula>()
  for (const range of cells) {
    sheet.visitEveryCell(range, cell => {
      if (cell.formula && cell.formula !== formula) others.add(cell.formula)
      cell.formula = formula
    })
  }
  for (const other of others) graph.unregister(other)
  graph.register(formula)
}

registerKind(ZylCH.Cell.SharedLinkRemoved, {
  data: FormulaRepair,
  onlyOnUndo: true,
  apply({ sheet }, { target: { shared, lostCells = [] }, state }) {
    if (!shared) return
    // A formula that has lost all its cells isn't updated by later changes, so its former state is restored.
    if (!sheet.workbook.dependencyGraph.isRegistered(shared)) {
      shared.stack = state.stack
      shared.shared = state.shared
      const base = state.shared?.base
      if (base && shared.owner instanceof CellFormulaParent) shared.owner.moveTo(base.r1, base.c1)
    }
    returnToCells(sheet, shared, lostCells)
  },
})

registerWorkbookKind(ZylCH.ArrayFormula.ArrayRangeChanged, {
  data: FormulaRepair,
  onlyOnUndo: true,
  apply({ workbook, sheet }, { target, state }) {
    const { dependencyGraph } = workbook
    const { cell, shared, lostCells } = target
    for (const formula of findTargets(workbook, sheet, target, state)) {
      // The calculation determines again which cells the result fills.
      withdrawSpill(formula)
      dependencyGraph.changeFormula(formula, () => {
        formula.stack = state.stack
        formula.shared = state.shared
        formula.array = state.array?.wantedRange ? { ...state.array, range: state.array.base } : state.array
      })
      if (sheet && lostCells && formula === shared) returnToCells(sheet, formula, lostCells)
      const baseCell = (state.shared ?? state.array)?.base ?? cell
      if (baseCell && formula.owner instanceof CellFormulaParent) formula.owner.moveTo(baseCell.r1, baseCell.c1)
      dependencyGraph.markFormulaDirty(formula)
    }
  },
})

/**
 * Returns the formulas that have to be restored. If a shared formula has lost its cells, a redo can have created new
 * formula objects for them. These are returned, too.
 */
function findTargets(
  workbook: Workbook,
  sheet: Worksheet | undefined,
  { name, shared, areAllLost = false, cell }: FormulaRepair['target'],
  { shared: group }: FormulaState,
): Iterable<ParsedFormula> {
  const single = name
    ? workbook.dependencyGraph.names.findIn(name.name, name.sheetId)?.formula
    : (shared ?? (sheet && cell && formulaAt(sheet, cell.r1, cell.c1)))
  const found = new Set(single && [single])
  if (!sheet || !shared || !group || areAllLost || workbook.dependencyGraph.isRegistered(shared)) return found
  visitFormulaCells(sheet, group.range, other => {
    if (other.shared?.range.isEqual(group.range) && other.shared.base.isEqual(group.base)) found.add(other)
  })
  return found
}
