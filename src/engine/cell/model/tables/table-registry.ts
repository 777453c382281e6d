/** Finds tables by name or position for formulas, copies them with their sheets and repairs them in opened files. */
import { hasSameItems } from '../../../common/base/same-items'
import { registerFormulaSeams, type TableInfo } from '../../formula/formula-seams'
import { registerSheetPart } from '../sheet-parts'
import { registerSheetSeams } from '../sheet-seams'
import type { Workbook } from '../workbook'
import { registerWorkbookSeams } from '../book/workbook-seams'
import type { Worksheet } from '../worksheet'
import { compareTables } from './table-changes'
import { keyOf, reserveColumnName } from './table-column-names'
import { TableColumn, type TablePart } from './table-part'

/** Information about the tables of a sheet, cached for each list of tables. Such a list is replaced, never modified. */
const infosOfTables = new WeakMap<Worksheet['tables'], ReadonlyMap<string, TableInfo>>()

function infosOf(sheet: Worksheet): ReadonlyMap<string, TableInfo> {
  const { tables } = sheet
  const known = infosOfTables.get(tables)
  if (known) return known
  const infos = new Map<string, TableInfo>()
  for (const { ref, name, hasHeaderRow, hasTotalsRow, columns = [] } of tables) {
    if (!ref) continue
    const columnNames = columns.map(column => column.name ?? '')
    infos.set(keyOf(name), { name, sheet, range: ref, hasHeaders: hasHeaderRow, hasTotals: hasTotalsRow, columnNames })
  }
  infosOfTables.set(tables, infos)
  return infos
}

/** Finds a table by its name, regardless of case. */
export function findTable({ sheets }: Workbook, name: string): TableInfo | undefined {
  const key = keyOf(name)
  for (const sheet of sheets) {
    const found = sheet.tables.length > 0 ? infosOf(sheet).get(key) : undefined
    if (found) return found
  }
  return undefined
}

registerFormulaSeams({
  findTable: (name, { workbook }) => findTable(workbook, name),
  findTableAt(sheet, cell) {
    for (const info of sheet.tables.length > 0 ? infosOf(sheet).values() : []) {
      if (info.range.contains(cell)) return info
    }
    return undefined
  },
})
registerWorkbookSeams({ getTableNames: ({ tables }) => tables.map(({ name }) => name) })
registerSheetSeams({ getTableRanges: ({ tables }) => tables.flatMap(({ ref }) => ref ?? []) })

registerSheetPart({
  copy(source, target, { tables: names }) {
    const { dependencyGraph } = target.workbook
    target.tables = source.tables.map(table => {
      const displayName = names.get(table.name) ?? dependencyGraph.nextTableName()
      names.set(table.name, displayName)
      return Object.assign(table.copy(), { displayName }).share()
    })
    target.autoFilter = source.autoFilter
    target.sortState = source.sortState
  },
  finishOpened(sheet) {
    if (sheet.tables.length > 0) sheet.tables = soundTables(sheet)
  },
})

/**
 * Repairs the tables of an opened file. If tables overlap, only the first is kept. A table whose name is missing or
 * taken gets the next free one, and the names of columns become unique.
 */
function soundTables(sheet: Worksheet): readonly Readonly<TablePart>[] {
  const { workbook, index, tables } = sheet
  const names = new Set(workbook.sheets.slice(0, index).flatMap(other => other.tables.map(({ name }) => keyOf(name))))
  const sound: Readonly<TablePart>[] = []
  for (const table of tables) {
    const { ref, name } = table
    if (!ref || (table.dataRange?.height ?? 0) < 0 || sound.some(other => other.ref?.intersects(ref))) continue
    const isNamed = name !== '' && !names.has(keyOf(name))
    const displayName = isNamed ? name : freeTableName(workbook, names)
    names.add(keyOf(displayName))
    const columns = soundColumns(table)
    const autoFilter = soundFilter(table)
    const isSound = isNamed && columns === table.columns && autoFilter === table.autoFilter
    sound.push(isSound ? table : Object.assign(table.copy(), { displayName, columns, autoFilter }).share())
  }
  return sound.sort(compareTables)
}

function freeTableName({ dependencyGraph }: Workbook, usedNames: ReadonlySet<string>): string {
  let name
  do name = dependencyGraph.nextTableName()
  while (usedNames.has(keyOf(name)))
  return name
}

/** Returns columns with unique names, and not more of them than the range has. */
function soundColumns({ ref, columns = [] }: Readonly<TablePart>): TablePart['columns'] {
  const { width } = ref!
  const storedColumns =
    columns.length > 0 ? columns.slice(0, width) : Array.from({ length: width }, () => new TableColumn())
  const usedNames = new Map<string, number>()
  const sound = storedColumns.map((column, i) => {
    const name = reserveColumnName(column.name || `Column${i + 1}`, usedNames)
    return name === column.name ? column : Object.assign(column.copy(), { name })
  })
  return hasSameItems(sound, columns) ? columns : sound
}

/**
 * Returns the table's filter with the right range: everything except the totals row. Returns undefined if the table has
 * no filter.
 */
function soundFilter({ autoFilter, filterRange }: Readonly<TablePart>): TablePart['autoFilter'] {
  if (!autoFilter || !filterRange || autoFilter.ref?.isEqual(filterRange)) return autoFilter
  return Object.assign(autoFilter.copy(), { ref: filterRange })
}
