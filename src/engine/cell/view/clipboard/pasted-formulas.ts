/** Adjusts the formulas of copied cells to the place where they are pasted. */
import type { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { formulaSeams } from '../../formula/formula-seams'
import { formulaText } from '../../formula/text/formula-text'
import { NameOperand } from '../../formula/named-references'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { replaceCells } from '../../formula/changes/reference-shift'
import { copyReferences } from '../../formula/changes/sheet-references'
import { StructuredReference } from '../../formula/text/structured-reference'
import { AbsoluteEdge, CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../../model/cell-rectangle'
import type { Cell } from '../../model/cells/cell'
import { CellValueType } from '../../model/cells/cell-access'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import { stackFrom } from '../../model/cells/formula-results'
import type { CellPosition } from '../../model/sheet-selection'
import type { TableFinder } from '../../model/filters/table-structure'
import { keyOf } from '../../model/tables/table-column-names'
import type { Worksheet } from '../../model/worksheet'

export class PastedFormulas {
  private readonly pasted: PastedSheet
  private readonly sheet: Worksheet
  private readonly parts: PasteSpecialState
  private readonly findTable: TableFinder

  /** `findTable` finds the tables to which the pasted cells belong. */
  constructor(pasted: PastedSheet, targetSheet: Worksheet, parts: PasteSpecialState, findTable: TableFinder) {
    this.pasted = pasted
    this.sheet = targetSheet
    this.parts = parts
    this.findTable = findTable
  }

  /**
   * Returns the text of a formula for the cell `to`, or undefined if the formula uses a name, table or sheet that the
   * target's workbook doesn't have, or cells of its table row that the copy can't reach.
   */
  textAt(formula: ParsedFormula, cell: Cell, to: CellPosition): string | undefined {
    const { sheet } = this
    const { row, column } = to
    const copied: StackEntry[] = []
    for (const entry of stackFrom(formula, cell.row, cell.column)) {
      const next = this.outsideTable(entry, cell, to)
      if (next === undefined) return undefined
      copied.push(this.onOwnTable(next))
    }
    const stack = this.parts.transpose
      ? copied.map(entry => replaceCells(entry, range => turnReference(range, cell, to)))
      : copyReferences(copied, { offset: { rows: row - cell.row, columns: column - cell.column } })
    const targetCell = new CellRectangle(column, row)
    const text = formulaText(stack, targetCell, 'stored')
    if (!text.includes('!') && !stack.some(isName)) return text
    const parsedFormula = new ParsedFormula(text, new CellFormulaParent(sheet, row, column), sheet)
    parsedFormula.parse({ isFromFile: true })
    // A name that was already missing before is kept, so that the user sees the error.
    const hadResult = cell.valueType !== CellValueType.Error
    const isMissing = (entry: StackEntry): boolean =>
      typeof entry === 'object' &&
      (entry.type === OperandType.Unbound || (hadResult && isName(entry) && !this.isKnown(entry, targetCell)))
    return parsedFormula.stack.some(isMissing) ? undefined : text
  }

  /**
   * Returns an entry of a formula that is copied out of its table, where "this row" would mean another row. A reference
   * to cells of this row becomes an ordinary one, which reads their copies. Returns undefined if they aren't copied.
   */
  private outsideTable(entry: StackEntry, cell: Cell, to: CellPosition): StackEntry | undefined {
    const { sheet, range, original } = this.pasted
    if (!(entry instanceof StructuredReference)) return entry
    const tableName = this.findTable(new CellRectangle(to.column, to.row))
    if (keyOf(entry.tableName) === keyOf(tableName ?? '')) return entry
    const cells = entry.resolveInRow(new CellRectangle(cell.column, cell.row), sheet)
    if (!cells || range.contains(cells.range)) return cells ?? entry
    // In the same row, the reference still means the same cells.
    const isInSameRow = original?.sheet === this.sheet && original.range.r1 + cell.row - range.r1 === to.row
    return isInSameRow ? entry : undefined
  }

  /**
   * Makes a reference to a table that wasn't copied refer to the table of that name in the target's workbook, so that
   * its columns can be shifted.
   */
  private onOwnTable(entry: StackEntry): StackEntry {
    const { pasted, sheet } = this
    if (!(entry instanceof StructuredReference) || formulaSeams.findTable(entry.tableName, pasted.sheet)) return entry
    const table = formulaSeams.findTable(entry.tableName, sheet)
    return table ? entry.withTable(entry.tableName, sheet).withFoundColumns(table) : entry
  }

  private isKnown(entry: NameOperand | StructuredReference, targetCell: CellRectangle): boolean {
    const { parts, pasted } = this
    if (entry instanceof NameOperand)
      return formulaSeams.resolveName(entry.value, entry.sheet, targetCell) !== undefined
    const { tableName } = entry
    if (tableName === '' || formulaSeams.findTable(tableName, this.sheet)) return true
    // The table may be pasted together with the cells.
    if (!parts.tables || !parts.format || parts.transpose) return false
    const table = formulaSeams.findTable(tableName, pasted.sheet)
    return table !== undefined && pasted.range.contains(table.range)
  }
}

function isName(entry: StackEntry): entry is NameOperand | StructuredReference {
  return entry instanceof NameOperand || entry instanceof StructuredReference
}

/**
 * Transposes a reference: cells above the formula become cells to its left. An absolute column becomes an absolute row,
 * but completely absolute references are kept. Returns undefined if the result is outside the sheet.
 */
function turnReference(range: CellRectangle, from: CellPosition, to: CellPosition): CellRectangle | undefined {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const { absolute } = range
  const hasWholeColumns = range.height > lastSheetRow
  const hasWholeRows = range.width > lastSheetColumn
  const relative = (hasWholeRows ? 0 : C1 | C2) | (hasWholeColumns ? 0 : R1 | R2)
  if ((relative & ~absolute) === 0) return range
  const rowOf = (column: number, edge: number): number => (absolute & edge ? column : to.row + column - from.column)
  const columnOf = (row: number, edge: number): number => (absolute & edge ? row : to.column + row - from.row)
  const turned = new CellRectangle(
    hasWholeColumns ? 0 : columnOf(range.r1, R1),
    hasWholeRows ? 0 : rowOf(range.c1, C1),
    hasWholeColumns ? lastSheetColumn : columnOf(range.r2, R2),
    hasWholeRows ? lastSheetRow : rowOf(range.c2, C2),
    range.transposed().absolute,
  ).normalise()
  return wholeSheet.contains(turned) ? turned : undefined
}
