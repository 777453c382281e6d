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
  const { dependencyGraph: graph } = targetSheet.workbook
  const offset = transferOffset(transfer)
  const copies = sheet.tables.flatMap(table => {
    const { ref, tableStyleInfo } = table
    if (!ref || !tableStyleInfo || !source.contains(ref)) return []
    const { c1, r1, c2, r2 } = ref
    const { rows, columns } = offset
    const range = new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows)
    if (targetSheet.autoFilters.owners.some(other => other.ref.intersects(range))) return []
    return [{ table, range, styleName: tableStyleInfo.name ?? '', displayName: graph.nextTableName() }]
  })
  const tableNames = new Map(copies.map(({ table, displayName }) => [table.name.toUpperCase(), displayName]))
  const copyStack = (stack: Stack): Stack => copyReferences(stack, { offset, tableNames })
  for (const { table, range, styleName, displayName } of copies) {
    const copy = withCopiedColumnFormulas(sheet, table, targetSheet, copyStack)
    const withoutFilter = table.autoFilter === undefined
    addFilterOrTable(targetSheet, range, styleName, { displayName, source: copy, withoutFilter })
  }
  if (copies.length > 0) renameTablesInFormulas(transfer, tableNames, copyStack)
}

/** Makes copied formulas refer to the copies of their tables. Cells that kept only their value stay as they are. */
function renameTablesInFormulas(
  transfer: BlockTransfer,
  tableNames: ReadonlyMap<string, string>,
  copyStack: (stack: Stack) => Stack,
): void {
  const { sheet, source, targetSheet } = transfer
  const offset = transferOffset(transfer)
  const isRenamed = (entry: StackEntry): boolean =>
    typeof entry === 'object' && entry.type === OperandType.Table && tableNames.has(entry.tableName.toUpperCase())
  sheet.visitExistingCells(source, ({ formula, row, column }) => {
    const stack = formula && stackFrom(formula, row, column)
    if (!stack?.some(isRenamed)) return
    targetSheet.changeCell(row + offset.rows, column + offset.columns, cell => {
      const data = getValueData(cell)
      if (data.formula === undefined) return
      const copy = new ParsedFormula('', new CellFormulaParent(targetSheet, cell.row, cell.column), targetSheet)
      copy.stack = copyStack(stack)
      setValueData(cell, data.withFormula(copy.text))
    })
  })
}
