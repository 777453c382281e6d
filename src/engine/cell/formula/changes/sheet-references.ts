// How formulas follow sheets that are renamed, moved, removed or copied.

import { type CellOffset, wholeSheet } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { DependencyGraph } from '../calculation/dependency-graph'
import { errorValue } from '../error-value'
import { sheetKey } from '../calculation/formula-listening'
import { formulaSeams } from '../formula-seams'
import { findSheet } from '../formula-sheets'
import { NameOperand, UnboundReference } from '../named-references'
import { OperandType, type StackEntry } from '../operand-types'
import type { ParsedFormula } from '../parsed-formula'
import type { AreaOperand } from '../reference-operands'
import { StructuredReference, wholeTable } from '../text/structured-reference'
import { recordFormula } from './formula-repairs'
import type { SheetNotice } from './notices'
import { replaceCells } from './reference-shift'
import { hasLostItsCells, releaseFormulas, type StructureChange } from './structure-changes'

/** Replaces entries of the formula, except where `replace` returns undefined. Returns whether anything has changed. */
function replaceEntries(
  graph: DependencyGraph,
  formula: ParsedFormula,
  notice: SheetNotice,
  replace: (entry: StackEntry) => StackEntry | undefined,
): boolean {
  const { stack } = formula
  const replaced = stack.map(entry => replace(entry) ?? entry)
  if (replaced.every((entry, i) => entry === stack[i])) return false
  recordFormula(graph, formula)
  graph.changeFormula(formula, () => {
    formula.stack = replaced
  })
  formula.owner?.onFormulaTextChanged(formula.text, notice)
  graph.markFormulaDirty(formula)
  return true
}

function namesSheet(entry: StackEntry, sheet: Worksheet): boolean {
  if (typeof entry === 'number') return false
  if (entry.type === OperandType.Name3D) return entry.sheet === sheet
  return 'isSheetNamed' in entry && entry.isSheetNamed && (entry.sheet === sheet || entry.lastSheet === sheet)
}

/**
 * Prepares formulas for a new name of the sheet. Must be called before the sheet is renamed. Afterwards formulas use
 * the new name, and formulas that already contained it find the sheet.
 */
export function beginSheetRename(graph: DependencyGraph, sheet: Worksheet): StructureChange {
  const formulas = new Set<ParsedFormula>()
  graph.visitFormulas(formula => {
    if (formula.stack.some(entry => namesSheet(entry, sheet))) formulas.add(formula)
  })
  const { name: oldName } = sheet
  return {
    finish() {
      for (const formula of formulas) {
        formula.stack = [...formula.stack]
        formula.owner?.onFormulaTextChanged(formula.text, { kind: 'sheetRenamed', sheetId: sheet.id })
      }
      lookForSheetAgain(graph, oldName)
      lookForSheetAgain(graph, sheet.name)
    },
  }
}

/** Parses all formulas again that contain the name of a missing or newly added sheet. */
export function lookForSheetAgain(graph: DependencyGraph, sheetName: string): void {
  for (const formula of graph.readersOfName(sheetKey(sheetName)))
    graph.queueForParsing(formula, { mustCalculate: true })
}

/**
 * Connects references in the formula to the sheets and tables that now exist, so that the references follow their
 * changes. Undo disconnects them again.
 */
export function bindReferences(graph: DependencyGraph, formula: ParsedFormula): void {
  const stack = formula.stack.map(entry => {
    if (entry instanceof NameOperand && entry.type === OperandType.Name) {
      return wholeTable(entry.value, entry.sheet) ?? entry
    }
    if (entry instanceof StructuredReference) {
      const { tableName, sheet } = entry
      const isNamed = tableName !== ''
      const table = isNamed ? formulaSeams.findTable(tableName, sheet) : formulaSeams.findTableAt(sheet, formula.cell)
      return table ? (isNamed ? entry : entry.withTable(table.name)).withFoundColumns(table) : entry
    }
    if (!(entry instanceof UnboundReference) || entry.prefix.book !== undefined) return entry
    if (typeof entry.target === 'string') {
      const sheet = findSheet(entry.prefix.first, formula.sheet)
      return sheet ? new NameOperand(entry.target, sheet, true) : entry
    }
    const area = entry.resolveToArea(formula.cell)
    return 'range' in area ? area : entry
  })
  if (stack.every((entry, i) => entry === formula.stack[i])) return
  recordFormula(graph, formula)
  formula.stack = stack
}

/**
 * Prepares formulas for a move of the sheet. Must be called before the move. If an end of a reference over several
 * sheets moves past the other end, the sheet that was next to it becomes the new end.
 */
export function beginSheetMove(graph: DependencyGraph, sheet: Worksheet): StructureChange {
  const before = [...graph.workbook.sheets]
  const formulas = new Set(graph.sheetRangeFormulas)
  return {
    finish() {
      const { sheets } = graph.workbook
      const sheetIndex = before.indexOf(sheet)
      for (const formula of formulas) {
        const notice = { kind: 'sheetMoved', sheetId: sheet.id } as const
        replaceEntries(graph, formula, notice, entry => {
          if (typeof entry === 'number' || entry.type !== OperandType.Area3D || entry.sheet === entry.lastSheet)
            return undefined
          if (sheets.indexOf(entry.sheet) <= sheets.indexOf(entry.lastSheet)) return undefined
          return sheet === entry.sheet
            ? withSheets(entry, before[sheetIndex + 1], entry.lastSheet)
            : withSheets(entry, entry.sheet, before[sheetIndex - 1])
        })
      }
      graph.updateSheetRanges()
    },
  }
}

function withSheets(reference: AreaOperand, first: Worksheet | undefined, last: Worksheet | undefined): StackEntry {
  return first && last ? reference.onSheet(first, { isNamed: true, lastSheet: last }) : errorValue('ref')
}

/**
 * Prepares formulas for the removal of the sheet. Must be called while the sheet is still in the workbook. The sheet's
 * own formulas are unregistered and its defined names removed. Other formulas' references to the sheet become the #REF!
 * error.
 */
export function beginSheetRemoval(
  graph: DependencyGraph,
  sheet: Worksheet,
  tableNames: readonly string[],
): StructureChange {
  const before = [...graph.workbook.sheets]
  const sheetIndex = before.indexOf(sheet)
  const tables = new Set(tableNames.map(name => name.toUpperCase()))
  releaseFormulas(graph, sheet, wholeSheet)
  for (const name of graph.names.of(sheet.id)) graph.names.removeWithSheet(name)
  const isLost = (entry: StackEntry) =>
    typeof entry === 'object' &&
    (('range' in entry && (entry.sheet === sheet || entry.lastSheet === sheet)) ||
      (entry.type === OperandType.Name3D && entry.sheet === sheet) ||
      (entry.type === OperandType.Table && tables.has(entry.tableName.toUpperCase())))
  const formulas = new Set<ParsedFormula>()
  graph.visitFormulas(formula => {
    if (formula.stack.some(isLost)) formulas.add(formula)
  })
  for (const formula of [...formulas].filter(hasLostItsCells)) {
    graph.unregister(formula)
    formulas.delete(formula)
  }
  return {
    finish() {
      for (const formula of formulas) {
        replaceEntries(graph, formula, { kind: 'sheetRemoved', sheetId: sheet.id }, entry => {
          if (!isLost(entry)) return undefined
          if (typeof entry === 'number' || entry.type !== OperandType.Area3D || entry.sheet === entry.lastSheet) {
            return errorValue('ref')
          }
          return entry.sheet === sheet
            ? withSheets(entry, before[sheetIndex + 1], entry.lastSheet)
            : withSheets(entry, entry.sheet, before[sheetIndex - 1])
        })
      }
      graph.updateSheetRanges()
      lookForSheetAgain(graph, sheet.name)
    },
  }
}

/** Changes that are made to the references in a copied formula. */
export interface ReferenceTargets {
  /** References to cells and defined names of `from` change to those of `to`. */
  readonly sheets?: { readonly from: Worksheet; readonly to: Worksheet }
  /** Distance between the formula and its copy. Relative references move by it. */
  readonly offset?: CellOffset
  /** Returns the distance by which a relative reference moves. By default, this is `offset`. */
  readonly distanceOf?: (entry: StackEntry) => CellOffset
  /** New names of copied tables, by their old names in upper case. References to them keep their columns. */
  readonly tableNames?: ReadonlyMap<string, string>
}

/** Whether the entry refers to cells of another sheet, which can be in another workbook. */
export function isOnOtherSheet(entry: StackEntry, sheet: Worksheet): boolean {
  if (typeof entry === 'number') return false
  return 'range' in entry ? entry.sheet !== sheet : entry.type === OperandType.Unbound
}

/** Returns the entries of a formula for its copy in another place. */
export function copyReferences(
  stack: readonly StackEntry[],
  { sheets, offset, distanceOf, tableNames }: ReferenceTargets,
): readonly StackEntry[] {
  return stack.map(original => {
    const distance = distanceOf?.(original) ?? offset
    const entry = distance ? replaceCells(original, range => range.move(distance)?.normalise()) : original
    if (typeof entry === 'number') return entry
    if ('range' in entry) {
      if (!sheets) return entry
      const { from, to } = sheets
      const { sheet, lastSheet, isSheetNamed: isNamed } = entry
      if (sheet === lastSheet) return sheet === from ? entry.onSheet(to, { isNamed }) : entry
      return sheet === from || lastSheet === from ? errorValue('ref') : entry
    }
    const sheet = sheets && 'sheet' in entry && entry.sheet === sheets.from ? sheets.to : undefined
    switch (entry.type) {
      case OperandType.Name:
      case OperandType.Name3D:
        return sheet ? new NameOperand(entry.value, sheet, entry.type === OperandType.Name3D) : entry
      case OperandType.Unbound:
        return sheet ? new UnboundReference(entry.prefix, entry.target, sheet) : entry
      case OperandType.Table: {
        const newName = tableNames?.get(entry.tableName.toUpperCase())
        if (newName !== undefined) return entry.withTable(newName, sheet)
        const table = offset?.columns ? formulaSeams.findTable(entry.tableName, entry.sheet) : undefined
        const moved = table && offset ? entry.moveColumns(table, offset.columns) : entry
        return sheet ? moved.withTable(entry.tableName, sheet) : moved
      }
      default:
        return entry
    }
  })
}
