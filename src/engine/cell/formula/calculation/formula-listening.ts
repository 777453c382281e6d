// Determines the cells and names that a formula reads. For a shared formula, it also determines which of its cells read
// a change.

import { groupBy } from '../../../common/base/groups'
import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { formulaSeams } from '../formula-seams'
import { sheetsBetween } from '../formula-sheets'
import { groupCellsReading, spreadReference } from '../changes/group-references'
import type { Movement } from '../changes/reference-shift'
import { NameOperand } from '../named-references'
import { OperandType, type StackEntry } from '../operand-types'
import type { ParsedFormula } from '../parsed-formula'
import type { StructuredReference } from '../text/structured-reference'

export interface ListenedRange {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** Everything that a formula reads. */
export interface FormulaSources {
  readonly ranges: readonly ListenedRange[]
  /** Defined names and tables, in capitals. */
  readonly names: readonly string[]
  /** Whether a reference covers several sheets, as in Jan:Mar!A1. Other sheets can later be moved between them. */
  readonly hasSheetRange: boolean
}

const noNames: readonly string[] = []

export function formulaSources(formula: ParsedFormula): FormulaSources {
  const ranges: ListenedRange[] = []
  let names: string[] | undefined
  let hasSheetRange = false
  // The formula must be informed when cells become free that its result could fill.
  if (formula.array?.wantedRange) ranges.push({ sheet: formula.sheet, range: formula.array.wantedRange })
  for (const entry of formula.stack) {
    if (typeof entry === 'number') continue
    switch (entry.type) {
      case OperandType.Cell:
      case OperandType.Cell3D:
      case OperandType.Area:
      case OperandType.Area3D: {
        const range = formula.shared ? spreadReference(entry.range, formula.shared) : entry.range
        if (!range) break
        if (entry.sheet !== entry.lastSheet) {
          hasSheetRange = true
          for (const sheet of sheetsBetween(entry.sheet, entry.lastSheet)) ranges.push({ sheet, range })
        } else ranges.push(range === entry.range ? entry : { sheet: entry.sheet, range })
        break
      }
      case OperandType.Name:
      case OperandType.Name3D:
        ;(names ??= []).push(entry.value.toUpperCase())
        break
      case OperandType.Table: {
        const area = tableCells(entry, formula)
        if (area) ranges.push(area)
        // A reference without a table is registered under the empty name, because a table could be created later.
        ;(names ??= []).push(entry.tableName.toUpperCase())
        break
      }
      case OperandType.Unbound: {
        // The missing sheet is registered like a name, because it could be added later.
        const { book, first, last } = entry.prefix
        if (book === undefined) (names ??= []).push(sheetKey(first), sheetKey(last))
        break
      }
      default:
    }
  }
  return {
    ranges: hasRangeOperator(formula) ? [...ranges, ...unions(ranges)] : ranges,
    names: names ?? noNames,
    hasSheetRange,
  }
}

/**
 * Whether the formula has an operator ":" between two separate references, as in "A1:INDEX(B1:B9,2)". It reads the
 * cells between them.
 */
function hasRangeOperator({ stack }: ParsedFormula): boolean {
  return stack.some(entry => typeof entry === 'object' && entry.type === OperandType.Operator && entry.name === ':')
}

function unions(ranges: readonly ListenedRange[]): ListenedRange[] {
  const bySheet = groupBy(ranges, ({ sheet }) => sheet)
  return [...bySheet].map(([sheet, all]) => ({
    sheet,
    range: all.map(({ range }) => range).reduce((a, b) => a.union(b)),
  }))
}

/** Returns the key under which a missing sheet is registered among the names. No name has this form. */
export function sheetKey(sheetName: string): string {
  return `${sheetName.toUpperCase()}!`
}

/**
 * Returns the cells that a formula reads from a table. For a shared formula, these are all cells that any of its cells
 * reads. Some of its cells can be outside of the table.
 */
function tableCells(reference: StructuredReference, formula: ParsedFormula): ListenedRange | undefined {
  const { range } = formula.shared ?? { range: formula.cell }
  const ends = [new CellRectangle(range.c1, range.r1), new CellRectangle(range.c2, range.r2)]
  const listenedReference = formula.shared ? reference.inAnyRow() : reference
  const areas = ends.map(cell => listenedReference.resolveToArea(cell)).filter(area => 'range' in area)
  const [first] = areas
  return first && { sheet: first.sheet, range: areas.reduce((all, area) => all.union(area.range), first.range) }
}

/** Returns the cells of a shared formula that read any of the changed cells. The returned ranges can overlap. */
export function groupReaders(formula: ParsedFormula, sheet: Worksheet, changed: CellRectangle): CellRectangle[] {
  const { shared } = formula
  if (!shared) return []
  if (hasRangeOperator(formula)) return [shared.range]
  const readers: CellRectangle[] = []
  for (const entry of formula.stack) {
    if (typeof entry === 'number') continue
    switch (entry.type) {
      case OperandType.Cell:
      case OperandType.Cell3D:
      case OperandType.Area:
      case OperandType.Area3D: {
        const isThere = entry.sheet === sheet || sheetsBetween(entry.sheet, entry.lastSheet).includes(sheet)
        const cells = isThere && groupCellsReading(entry.range, shared, changed)
        if (cells) readers.push(cells)
        break
      }
      case OperandType.Table: {
        if (!tableCells(entry, formula)?.range.intersects(changed)) break
        if (!entry.selection.items.includes('thisRow')) return [shared.range]
        const rows = shared.range.intersection(
          new CellRectangle(shared.range.c1, changed.r1, shared.range.c2, changed.r2),
        )
        if (rows) readers.push(rows)
        break
      }
      default:
    }
  }
  return readers
}

/**
 * Returns the cells of a shared formula that a change of `cells` affects. If each cell reads the one above, these are
 * also all cells below. Chains that go upwards are marked cell by cell, which is the order of their calculation.
 */
export function chainFrom({ shared, sheet, stack }: ParsedFormula, cells: CellRectangle): CellRectangle {
  if (!shared || cells.r2 === shared.range.r2) return cells
  const { range, base } = shared
  const readsAbove = stack.some(entry => {
    if (typeof entry === 'number' || (entry.type !== OperandType.Cell && entry.type !== OperandType.Cell3D))
      return false
    const { c1, r1, absolute } = entry.range
    const isAbove = r1 === base.r1 - 1 && c1 === base.c1 && (absolute & AbsoluteEdge.R1) === 0
    return isAbove && entry.sheet === sheet && entry.lastSheet === sheet
  })
  return readsAbove ? new CellRectangle(cells.c1, cells.r1, cells.c2, range.r2) : cells
}

/** Functions whose results can change even if nothing changes that they refer to. */
const restlessFunctions = new Set([
  'NOW',
  'TODAY',
  'RAND',
  'RANDBETWEEN',
  'RANDARRAY',
  'CELL',
  'INFO',
  'SHEET',
  'SHEETS',
  'FORMULATEXT',
])

/** Whether every recalculation must calculate the formula. */
export function isRestless(formula: ParsedFormula, isCalculatedAlways = formula.isCalculatedAlways): boolean {
  return isCalculatedAlways || callsOneOf(formula, restlessFunctions)
}

/** Functions that read cells which the formula doesn't name. */
const roamingFunctions = new Set(['OFFSET', 'INDIRECT'])

/** Whether the formula must be calculated whenever any cell has changed. */
export function isRoaming(formula: ParsedFormula): boolean {
  const readsFromName = hasRangeOperator(formula) && formula.stack.some(entry => entry instanceof NameOperand)
  return readsFromName || formula.owner?.readsFromUsers?.() === true || callsOneOf(formula, roamingFunctions)
}

/** Functions whose results depend on the positions of cells, and not only on their values. */
const placeFunctions = new Set(['ROW', 'COLUMN', 'ROWS', 'COLUMNS'])

export function readsPlaces(formula: ParsedFormula): boolean {
  return callsOneOf(formula, placeFunctions)
}

/**
 * Whether a formula can take another value from an area after the formula or the area has moved, because it uses only
 * the value in its own row or column. If whole rows or columns move, this is only possible for areas on other sheets.
 * The formulas of defined names can be used on any sheet.
 */
export function readsOtherLine({ stack, sheet, array, owner }: ParsedFormula, { movesWholeLines }: Movement): boolean {
  const isInCell = owner?.getCell() !== undefined
  const isOther = (entrySheet: Worksheet) => !movesWholeLines || !isInCell || entrySheet !== sheet
  /** Number of open array arguments. Inside them, areas are read as a whole. */
  let arrayDepth = array ? 1 : 0
  const takesLine = (entry: StackEntry): boolean => {
    if (typeof entry === 'number') return false
    if ('range' in entry) return arrayDepth === 0 && !entry.range.isOneCell() && isOther(entry.sheet)
    if (entry.type !== OperandType.Table) return false
    const isCounted = arrayDepth === 0 || entry.selection.items.includes('thisRow')
    return isCounted && isOther(formulaSeams.findTable(entry.tableName, sheet)?.sheet ?? sheet)
  }
  return stack.some(entry => {
    if (typeof entry === 'number') return false
    if (entry.type === OperandType.ArrayArgumentStart) arrayDepth++
    if (entry.type === OperandType.ArrayArgumentEnd) arrayDepth--
    if (!(entry instanceof NameOperand)) return takesLine(entry)
    const name = sheet.workbook.dependencyGraph.findName(entry.value, entry.sheet.id)
    return name?.formula.stack.some(part => part instanceof NameOperand || takesLine(part)) === true
  })
}

function callsOneOf(formula: ParsedFormula, names: ReadonlySet<string>): boolean {
  return formula.stack.some(
    entry => typeof entry === 'object' && entry.type === OperandType.Function && names.has(entry.declaration.name),
  )
}
