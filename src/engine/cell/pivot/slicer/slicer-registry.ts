/** Finds slicers and their caches, and free names for new ones. */
import type { TablePart } from '../../model/tables/table-part'
import { keyOf } from '../../model/tables/table-column-names'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { SlicerCacheInfo, SlicerInfo } from './slicer-records'

type Slicer = Readonly<SlicerInfo>
type Cache = Readonly<SlicerCacheInfo>

export interface PlacedSlicer {
  readonly sheet: Worksheet
  readonly slicer: Slicer
}

export function allSlicers({ sheets }: Workbook): readonly PlacedSlicer[] {
  return sheets.flatMap(sheet => sheet.slicers.map(slicer => ({ sheet, slicer })))
}

export function findSlicer({ sheets }: Workbook, name: string | undefined): PlacedSlicer | undefined {
  for (const sheet of sheets) {
    const slicer = sheet.slicers.find(each => each.name === name)
    if (slicer) return { sheet, slicer }
  }
  return undefined
}

export function findSlicerCache({ slicerCaches }: Workbook, name: string | undefined): Cache | undefined {
  return slicerCaches.find(cache => cache.name === name)
}

export function slicersOfCache(workbook: Workbook, name: string | undefined): readonly PlacedSlicer[] {
  return allSlicers(workbook).filter(({ slicer }) => slicer.cache === name)
}

export function cachesOfTable({ slicerCaches }: Workbook, tableName: string): readonly Cache[] {
  return slicerCaches.filter(({ tableCache }) => tableCache && keyOf(tableCache.table ?? '') === keyOf(tableName))
}

export function cachesOfPivotTable({ slicerCaches }: Workbook, sheet: Worksheet, name: string): readonly Cache[] {
  return slicerCaches.filter(({ pivotTables = [] }) =>
    pivotTables.some(each => each.sheetId === sheet.id && each.name === name),
  )
}

/** The table column that a slicer cache filters. */
export interface SlicedColumn {
  readonly sheet: Worksheet
  readonly table: Readonly<TablePart>
  /** Position of the column in the table. */
  readonly column: number
}

/** Returns the column that a cache filters, or undefined if the table, the column or the header row is missing. */
export function findSlicedColumn({ sheets }: Workbook, { tableCache }: Cache): SlicedColumn | undefined {
  if (!tableCache) return undefined
  const { table: tableName = '', column: columnName = '' } = tableCache
  for (const sheet of sheets) {
    const table = sheet.tables.find(({ name }) => keyOf(name) === keyOf(tableName))
    if (!table) continue
    const column = table.columns?.findIndex(({ name = '' }) => keyOf(name) === keyOf(columnName)) ?? -1
    return column >= 0 && table.hasHeaderRow ? { sheet, table, column } : undefined
  }
  return undefined
}

/** Whether the table or the column that the cache filters no longer exists. Undo can bring both back. */
export function isLostCache({ sheets }: Workbook, { tableCache }: Cache): boolean {
  if (!tableCache) return false
  const [table, column] = [tableCache.table, tableCache.column].map(name => keyOf(name ?? ''))
  return !sheets.some(({ tables }) =>
    tables.some(
      ({ name, columns }) => keyOf(name) === table && columns?.some(each => keyOf(each.name ?? '') === column),
    ),
  )
}

/** Returns the caches that have slicers and whose tables and columns exist. */
export function cachesInUse(workbook: Workbook): readonly Cache[] {
  const used = new Set(allSlicers(workbook).map(({ slicer }) => slicer.cache))
  return workbook.slicerCaches.filter(cache => used.has(cache.name) && !isLostCache(workbook, cache))
}

/** Returns a free slicer name, such as "Region", "Region 1" or "Region 2". */
export function freeSlicerName(
  workbook: Workbook,
  preferredName: string,
  usedNames: ReadonlySet<string> = new Set(),
): string {
  const isTaken = (name: string): boolean => usedNames.has(name) || findSlicer(workbook, name) !== undefined
  return firstFree(preferredName, number => `${preferredName} ${number}`, isTaken)
}

/** Returns a free cache name, such as "Slicer_Region" or "Slicer_Region1". It also isn't used as a defined name. */
export function freeCacheName(workbook: Workbook, sourceName: string): string {
  const { names } = workbook.dependencyGraph
  const baseName = `Slicer_${sourceName.replaceAll(/[^\p{L}\p{N}_.]/gu, '_')}`.slice(0, longestBase)
  const isTaken = (name: string): boolean =>
    workbook.slicerCaches.some(cache => keyOf(cache.name ?? '') === keyOf(name)) ||
    names.all().some(defined => keyOf(defined.name) === keyOf(name))
  return firstFree(baseName, number => `${baseName}${number}`, isTaken)
}

/** Largest length of a name without its number. Defined names can have up to 255 characters. */
const longestBase = 240

function firstFree(baseName: string, numbered: (number: number) => string, isTaken: (name: string) => boolean): string {
  let name = baseName
  for (let number = 1; isTaken(name); number++) name = numbered(number)
  return name
}
