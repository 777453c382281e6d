/** References as formulas write them, and the cells that a text with references names. */
import type { CellRectangle } from '../model/cell-rectangle'
import type { FormulaNotation } from './formula-language'
import type { Worksheet } from '../model/worksheet'
import { OperandType } from './operand-types'
import type { FormulaReference } from './parse-result'
import { toR1C1 } from './r1c1'
import { sheetPrefixText } from './reference-parser'
import { tableSelectionText } from './structured-reference'

/** With the sheet in front when the reference names it. */
export function referenceText(reference: FormulaReference, cell: CellRectangle, notation: FormulaNotation): string {
  // R1C1 text counts relative rows and columns from `cell`, so the same reference reads
  // differently in another cell. A1 text does not depend on it.
  const cellsText = (range: CellRectangle) => (notation.isR1C1 ? toR1C1(range, cell) : range.toA1())
  switch (reference.type) {
    case OperandType.Table:
      return reference.tableName + tableSelectionText(reference.selection, notation)
    case OperandType.Unbound: {
      // The target is either plain text or a range, and only a range follows the notation. The
      // prefix is kept as it was parsed, without a sheet object.
      const { prefix, target } = reference
      return sheetPrefixText(prefix) + (typeof target === 'string' ? target : cellsText(target))
    }
    case OperandType.Name:
      return reference.value
    case OperandType.Name3D:
      return sheetText(reference.sheet) + reference.value
    // Cells and areas. A single cell returns its own sheet as `lastSheet`, so both names passed on
    // are then equal.
    default: {
      const { range, sheet, lastSheet, isSheetNamed } = reference
      return (isSheetNamed ? sheetText(sheet, lastSheet) : '') + cellsText(range)
    }
  }
}

function sheetText(first: Worksheet, last = first): string {
  return sheetPrefixText({ book: undefined, first: first.name, last: last.name })
}
