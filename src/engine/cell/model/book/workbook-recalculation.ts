import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { ZylCH } from '../history/change-kinds'
import { fromTo } from '../history/undo-data'
import type { Workbook } from '../workbook'

export const RecalculationKind = {
  /** Parses all formulas again and calculates them. */
  Full: 1,
  /** Calculates the formulas of one sheet. */
  Sheet: 2,
  /** Calculates all formulas. */
  All: 3,
} as const
export type RecalculationKind = (typeof RecalculationKind)[keyof typeof RecalculationKind]

/**
 * Calculates formulas even if nothing has changed. `sheetId` is only used for the kind `Sheet`; by default it is the
 * active sheet.
 */
export function recalculate(workbook: Workbook, kind: RecalculationKind, sheetId = workbook.activeSheet?.id): void {
  const { history } = workbook
  const ownSheetId = kind === RecalculationKind.Sheet ? sheetId : undefined
  history.runAction(ActionDescription.Unnamed, () => {
    markForRecalculation(workbook, kind, ownSheetId)
    history.addChange(ZylCH.Workbook.Recalculated, ownSheetId, undefined, fromTo<number>(undefined, kind))
  })
}

/** Marks the formulas for a recalculation of this kind. They are calculated when the action ends. */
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
 * Parses all formulas again that couldn't be parsed before, in cells and in names, because what they refer to may exist
 * now. With `arraysOnly`, only array formulas are parsed. Returns whether there were any.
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
    // Reading `text` first generates it from the formula's current entries.
    if (formula.text !== '') formula.parse({ isFromFile: true })
  })
}
