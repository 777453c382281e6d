/** Copies the contents of a sheet to a new sheet. */
import type { DefinedName } from '../formula/defined-names'
import { NameOperand } from '../formula/named-references'
import { ParsedFormula } from '../formula/parsed-formula'
import { copyReferences, type ReferenceTargets } from '../formula/changes/sheet-references'
import { wholeSheet } from './cell-rectangle'
import { CellFormulaParent } from './cells/cell-formula-parent'
import { copyParts, type CopiedNames } from './sheet-parts'
import { withCopiedColumnFormulas } from './tables/column-formulas'
import type { Worksheet } from './worksheet'

export function copySheetContent(source: Worksheet, target: Worksheet, names: CopiedNames): void {
  copyLines(source, target)
  copySettings(source, target)
  copyParts(source, target, names)
  const tableNames = new Map([...names.tables].map(([from, to]) => [from.toUpperCase(), to]))
  const targets: ReferenceTargets = { sheets: { from: source, to: target }, tableNames }
  copyCells(source, target, targets)
  // As in an opened file, formulas of table columns are newer than those of the cells.
  target.tables = target.tables.map(table =>
    withCopiedColumnFormulas(source, table, target, stack => copyReferences(stack, targets)),
  )
}

function copyLines(source: Worksheet, target: Worksheet): void {
  Object.assign(target.allRows, source.allRows)
  Object.assign(target.allColumns, source.allColumns)
  target.rows.records.copyRows(source.rows.records, 0, 0, source.rows.lastRow + 1)
  source.columns.forEach((column, index) => {
    if (column) Object.assign(target.getColumn(index), column)
  })
  Object.assign(target.selection, source.selection)
}

/** Copies the sheet's settings, but not the watched cells or the passwords that the user has entered. */
function copySettings(source: Worksheet, target: Worksheet): void {
  target.format.baseColumnWidth = source.format.baseColumnWidth
  const { views, properties, protection, passwordRanges, userAccessRanges, dataTables } = source
  Object.assign(target, { views, properties, protection, passwordRanges, userAccessRanges, dataTables })
  target.rowBreaks.set(source.rowBreaks.all)
  target.columnBreaks.set(source.columnBreaks.all)
  for (const area of source.merges.all()) target.merges.put(area)
  for (const area of source.hyperlinks.all()) target.hyperlinks.put(area)
}

/** Copies the cells. Cells that share a formula on the source also share one on the copy. */
function copyCells(source: Worksheet, target: Worksheet, targets: ReferenceTargets): void {
  const formulas = new Map<ParsedFormula, ParsedFormula>()
  source.visitExistingByColumn(wholeSheet, cell => {
    const { row, column, value, format, formula } = cell
    let copy = formula && formulas.get(formula)
    if (formula && !copy) formulas.set(formula, (copy = copyFormula(formula, target, row, column, targets)))
    target.changeCell(row, column, other => {
      other.value = value
      other.format = format
      other.formula = copy
    })
  })
}

function copyFormula(
  formula: ParsedFormula,
  target: Worksheet,
  row: number,
  column: number,
  targets: ReferenceTargets,
): ParsedFormula {
  const { shared, array, isCalculatedAlways, isParsed, sheet } = formula
  const { r1, c1 } = (shared ?? array)?.base ?? { r1: row, c1: column }
  const owner = new CellFormulaParent(target, r1, c1)
  let copy = new ParsedFormula(formula.text, owner, target)
  if (isParsed) copy.stack = copyReferences(formula.stack, targets)
  if (sheet.workbook !== target.workbook) {
    // Parsing the text again finds the other sheets by name in the target workbook.
    copy = new ParsedFormula(copy.text, owner, target)
    copy.parse({ isFromFile: true })
  }
  copy.shared = shared
  copy.array = array
  copy.isCalculatedAlways = isCalculatedAlways
  return copy
}

/**
 * Copies the defined names of `source`, a sheet of another workbook, and other names that its formulas use. They become
 * names of the sheet `target`, because the same names can mean something else in its workbook. Recorded for undo.
 */
export function bringNames(source: Worksheet, target: Worksheet): void {
  const { dependencyGraph: graph } = source.workbook
  const used = new Map<string, DefinedName>()
  const add = (name: DefinedName | undefined): void => {
    if (!name || name.isTable || used.has(name.name.toUpperCase())) return
    used.set(name.name.toUpperCase(), name)
    addNamesIn(name.formula)
  }
  const addNamesIn = ({ stack }: ParsedFormula): void => {
    for (const entry of stack) if (entry instanceof NameOperand) add(graph.findName(entry.value, entry.sheet.id))
  }
  graph.namesOf(source.id).forEach(add)
  graph.visitCellFormulas(addNamesIn, source.id)
  for (const { name, isHidden, formula } of used.values()) {
    const copy = new ParsedFormula(formula.text, new CellFormulaParent(target, 0, 0), target)
    copy.stack = copyReferences(formula.stack, { sheets: { from: source, to: target } })
    const record = { name, sheetId: target.id, reference: copy.text, isTable: false, isHidden }
    target.workbook.dependencyGraph.names.edit(undefined, record, { skipsChecks: true })
  }
}
