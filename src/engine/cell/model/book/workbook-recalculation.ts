import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { ZylCH } from '../history/change-kinds'
import { fromTo } from '../history/undo-data'
import type { Workbook } from '../workbook'

export const RecalculationKind = {
  /** All formulas are read anew from their texts, and calculated. */
  Full: 1,
  /** The formulas of one sheet are calculated. */
  Sheet: 2,
  /** All formulas are calculated. */
  All: 3,
} as const
export type RecalculationKind = (typeof RecalculationKind)[keyof typeof RecalculationKind]

/** Calculates formulas although nothing has changed. `sheetId`: for one sheet; the active one without it. */
export function recalculate(workbook: Workbook, kind: RecalculationKind, sheetId = workbook.activeSheet?.id): void {
  const { history } = workbook
  const ownSheetId = kind === RecalculationKind.Sheet ? sheetId : undefined
  history.runAction(ActionDescription.Unnamed, () => {
    markForRecalculation(workbook, kind, ownSheetId)
    history.addChange(ZylCH.Workbook.Recalculated, ownSheetId, undefined, fromTo<number>(undefined, kind))
  })
}

/** The formulas that `recalculate` means are marked, and calculated when the action ends. */
export function markForRecalculation(workbook: Workbook, kind: number | undefined, sheetId: string | undefined): void {
  const graph = workbook.dependencyGraph
  const formulas: ParsedFormula[] = []
  graph.flushReparseQueues()
  graph.visitCellFormulas(formula => void formulas.push(formula), sheetId)
  if (kind === RecalculationKind.Full) {
    graph.visitNameFormulas(formula => void formulas.push(formula))
    for (const formula of formulas) readAgain(workbook, formula)
  }
  for (const formula of formulas) graph.markFormulaDirty(formula)
}

/**
 * Formulas that could not be read, in cells and in names, are tried again: what they name may be there now. With `arraysOnly`, only
 * array formulas are. True when there were some.
 */
export function reparseFlaggedFormulas(workbook: Workbook, { arraysOnly = false } = {}): boolean {
  const graph = workbook.dependencyGraph
  const flagged: ParsedFormula[] = []
  const collect = (formula: ParsedFormula): void => {
    if (!formula.isParsed && (!arraysOnly || formula.array)) flagged.push(formula)
  }
  graph.visitNameFormulas(collect)
  graph.visitCellFormulas(collect)
  for (const formula of flagged) {
    readAgain(workbook, formula)
    graph.markFormulaDirty(formula)
  }
  return flagged.length > 0
}

function readAgain({ dependencyGraph }: Workbook, formula: ParsedFormula): void {
  dependencyGraph.changeFormula(formula, () => {
    // The text is made from the formula's entries first.
    if (formula.text !== '') formula.parse({ isFromFile: true })
  })
}
