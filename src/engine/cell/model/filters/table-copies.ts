/** Copies tables, or their appearance, together with their cells. */
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { ParsedFormula } from '../../formula/parsed-formula'
import { copyReferences } from '../../formula/changes/sheet-references'
import { CellRectangle } from '../cell-rectangle'
import { getValueData, replaceFormat } from '../cells/cell-changes'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { setValueData } from '../cells/cell-values'
import { stackFrom } from '../cells/formula-results'
import { resolveCellFormat } from '../formatting-layers/layers'
import { transferOffset } from '../structure/copied-cells'
import type { BlockTransfer } from '../structure/structure-followers'
import { withCopiedColumnFormulas } from '../tables/column-formulas'
import type { TablePart } from '../tables/table-part'
import { addFilterOrTable } from './filter-creation'

type Stack = readonly StackEntry[]

/**
 * Copies the appearance of a table to cells that are in no table. This is done for a part of a table, and for a whole
 * table if only formats are copied.
 */
export function bakeTableFormats(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target, copiesAppearanceOnly, joinsTable = false } = transfer
  const met = sheet.tables.filter(({ ref }) => ref?.intersects(source))
  const [table] = met
  const isPart =
    met.length === 1 && table?.ref?.contains(source) && (copiesAppearanceOnly || !source.contains(table.ref))
  if (!isPart || joinsTable || targetSheet.tables.some(({ ref }) => ref?.intersects(target))) return
  const { rows, columns } = transferOffset(transfer)
  sheet.prepareFormatting()
  sheet.visitEveryCell(source, (cell, row, column) => {
    // Conditional formatting rules are copied separately.
    const layers = { ...sheet.formattingLayers.collect(sheet, row, column), conditional: [] }
    const format = resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell, layers })
    if (format && format !== cell.format) {
      targetSheet.changeCell(row + rows, column + columns, copy => replaceFormat(copy, format))
    }
    return undefined
  })
}

/**
 * Copies the tables that are completely inside the source and have style settings, unless another table or a filter is
 * in the way. The copies get new names, which are also used in the copied formulas.
 */
export function copyTablesWithRange(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet } = transfer
  const { rows, columns } = transferOffset(transfer)
  for (const table of sheet.tables) {
    const { ref, tableStyleInfo } = table
    if (!ref || !tableStyleInfo || !source.contains(ref)) continue
    const range = new CellRectangle(ref.c1 + columns, ref.r1 + rows, ref.c2 + columns, ref.r2 + rows)
    if (targetSheet.autoFilters.owners.some(other => other.ref.intersects(range))) continue
    const displayName = targetSheet.workbook.dependencyGraph.nextTableName()
    const withoutFilter = table.autoFilter === undefined
    const copyStack = (stack: Stack): Stack => redirectStack(stack, transfer, table, displayName)
    const copy = withCopiedColumnFormulas(sheet, table, targetSheet, copyStack)
    addFilterOrTable(targetSheet, range, tableStyleInfo.name ?? '', { displayName, source: copy, withoutFilter })
    redirectFormulas(transfer, table, copyStack)
  }
}

const isAbout =
  ({ name }: Readonly<TablePart>) =>
  (entry: StackEntry): boolean =>
    typeof entry === 'object' &&
    entry.type === OperandType.Table &&
    entry.tableName.toUpperCase() === name.toUpperCase()

/**
 * Returns the entries of a copied formula. References to `table` refer to its copy instead. All other relative
 * references move by the distance between source and target, including those to columns of other tables.
 */
function redirectStack(stack: Stack, transfer: BlockTransfer, table: Readonly<TablePart>, newName: string): Stack {
  const targets = { tableNames: new Map([[table.name.toUpperCase(), newName]]) }
  const offset = transferOffset(transfer)
  return stack.flatMap(entry => copyReferences([entry], isAbout(table)(entry) ? targets : { offset }))
}

function redirectFormulas(
  transfer: BlockTransfer,
  table: Readonly<TablePart>,
  copyStack: (stack: Stack) => Stack,
): void {
  const { sheet, source, targetSheet } = transfer
  const offset = transferOffset(transfer)
  sheet.visitExistingCells(source, ({ formula, row, column }) => {
    if (!formula || formula.array) return
    const stack = stackFrom(formula, row, column)
    if (!stack.some(isAbout(table))) return
    const position = { row: row + offset.rows, column: column + offset.columns }
    const copy = new ParsedFormula('', new CellFormulaParent(targetSheet, position.row, position.column), targetSheet)
    copy.stack = copyStack(stack)
    targetSheet.changeCell(position.row, position.column, cell => {
      setValueData(cell, getValueData(cell).withFormula(copy.text))
    })
  })
}
