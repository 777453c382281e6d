/**
 * Fills a row or column with copies of one formula. The cells share the formula, and the history has a single change
 * for them.
 */
import { bool, record, string } from '../../../common/base/records/records'
import { ParsedFormula } from '../../formula/parsed-formula'
import { releaseFormulas } from '../../formula/changes/structure-changes'
import type { CellRectangle } from '../cell-rectangle'
import { shareFormula } from '../cells/cell-formula'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { emptyValue } from '../cells/cell-value'
import { formulaAt, visitFormulaCells } from '../cells/formula-cells'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { ZylCH } from '../history/change-kinds'
import { KeptHere, registerDataRecords } from '../history/data-classes'
import { moveRangeOf } from '../history/data-transforms'
import { LostCells } from '../history/undo-data'
import { rectangle } from '../rectangle-kinds'
import { CellBlock } from '../structure/cell-block'
import { withdrawSpills } from '../structure/move-block'
import type { Worksheet } from '../worksheet'

/** Recorded change that fills cells with copies of a formula. */
export class FormulaFillData extends record({
  range: rectangle,
  /** Formula of the first cell, without "=". */
  text: string,
  isCalculatedAlways: bool.default(false),
  lost: new KeptHere<LostCells>(),
  /** Formula object that redo gives to the cells again, because later changes refer to it. */
  formula: new KeptHere<ParsedFormula>(),
}) {
  transform(sheetId: string, places: PlaceMap): FormulaFillData {
    return moveRangeOf(this, sheetId, places)
  }
}

registerDataRecords(72, FormulaFillData)

/** Fills the cells with copies of `formula`, which belongs to the first cell. */
export function fillWithFormula(sheet: Worksheet, range: CellRectangle, formula: ParsedFormula): void {
  if (hasSharedFormula(sheet, range, formula)) return
  const lost = new LostCells(putSharedFormula(sheet, range, formula))
  const { text, isCalculatedAlways } = formula
  const data = new FormulaFillData({ range, text, isCalculatedAlways, lost, formula })
  sheet.workbook.history.addChange(ZylCH.Cell.FormulaFilled, sheet.id, range, data)
}

function hasSharedFormula(sheet: Worksheet, range: CellRectangle, { text }: ParsedFormula): boolean {
  const present = formulaAt(sheet, range.r1, range.c1)
  if (!present?.shared?.range.isEqual(range) || present.text !== text) return false
  let count = 0
  visitFormulaCells(sheet, range, other => {
    if (other === present) count++
  })
  return count === range.width * range.height
}

/** Repeats a recorded fill, for redo and for changes of other users. */
export function refillWithFormula(sheet: Worksheet, data: FormulaFillData): void {
  const { range, text, isCalculatedAlways, lost } = data
  if (!range || text === undefined) return
  const parsed = new ParsedFormula(text, new CellFormulaParent(sheet, range.r1, range.c1), sheet)
  parsed.parse({ isFromFile: true })
  const formula = data.formula?.sheet === sheet ? data.formula : parsed
  // The recorded text can have been adapted to changes of other users, so it is parsed again.
  formula.stack = parsed.stack
  formula.isCalculatedAlways ||= isCalculatedAlways ?? false
  const before = putSharedFormula(sheet, range, formula)
  if (lost) lost.block = before
}

/** Gives the cells a shared formula and returns their former contents. The cells keep their formats. */
function putSharedFormula(sheet: Worksheet, range: CellRectangle, formula: ParsedFormula): CellBlock {
  const { dependencyGraph } = sheet.workbook
  withdrawSpills(sheet, range)
  const before = new CellBlock(sheet, range)
  releaseFormulas(dependencyGraph, sheet, range)
  if (!range.isOneCell()) shareFormula(formula, range)
  sheet.visitEveryCell(range, cell => {
    cell.value = emptyValue
    cell.formula = formula
  })
  dependencyGraph.register(formula)
  dependencyGraph.markRangeDirty(sheet.id, range)
  return before
}
