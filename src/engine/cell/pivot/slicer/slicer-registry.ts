/** Finds slicers and their caches, and names for new ones. */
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

/** The column that a cache filters. */
export interface SlicedColumn {
  readonly sheet: Worksheet
  readonly table: Readonly<TablePart>
  /** Counted from the first one of the table. */
  readonly column: number
}

/** Undefined without the table, the column, or a header row to filter by. */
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

/** Its table has gone: there is nothing that it could filter again. */
export function isLostCache({ sheets }: Workbook, { tableCache }: Cache): boolean {
  const wanted = keyOf(tableCache?.table ?? '')
  return tableCache !== undefined && !sheets.some(({ tables }) => tables.some(({ name }) => keyOf(name) === wanted))
}

/** Those that some slicer needs. */
export function cachesInUse(workbook: Workbook): readonly Cache[] {
  const used = new Set(allSlicers(workbook).map(({ slicer }) => slicer.cache))
  return workbook.slicerCaches.filter(cache => used.has(cache.name) && !isLostCache(workbook, cache))
}

/** "Region", "Region 1", "Region 2". */
export function freeSlicerName(workbook: Workbook, wanted: string, taken: ReadonlySet<string> = new Set()): string {
  const isTaken = (name: string): boolean => taken.has(name) || findSlicer(workbook, name) !== undefined
  return firstFree(wanted, number => `${wanted} ${number}`, isTaken)
}

/** "Slicer_Region", "Slicer_Region1". No defined name of the workbook is called so either. */
export function freeCacheName(workbook: Workbook, sourceName: string): string {
  const { names } = workbook.dependencyGraph
  const wanted = `Slicer_${sourceName.replaceAll(/[^\p{L}\p{N}_.]/gu, '_')}`.slice(0, longestBase)
  const isTaken = (name: string): boolean =>
    workbook.slicerCaches.some(cache => keyOf(cache.name ?? '') === keyOf(name)) ||
    names.all().some(defined => keyOf(defined.name) === keyOf(name))
  return firstFree(wanted, number => `${wanted}${number}`, isTaken)
}

/** Defined names have at most 255 characters: a number still fits behind. */
const longestBase = 240

function firstFree(wanted: string, numbered: (number: number) => string, isTaken: (name: string) => boolean): string {
  let name = wanted
  for (let number = 1; isTaken(name); number++) name = numbered(number)
  return name
}
