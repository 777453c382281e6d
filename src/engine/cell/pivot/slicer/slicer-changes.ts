/**
 * Adds, changes and removes slicers and their caches, including the defined names of caches and the drawings of removed
 * slicers.
 */
import { createGuid } from '../../../common/base/guid'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { refitGroup } from '../../../common/drawing/control/commands/grouping'
import { drawingFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf, removeFromGroup } from '../../../common/drawing/objects/shape/shape-group'
import { removeDrawingFromSheet } from '../../model/drawings/sheet-drawings'
import { ZylCH } from '../../model/history/change-kinds'
import { registerDataRecords } from '../../model/history/data-classes'
import { changeList, ListChangeData } from '../../model/history/list-change'
import { registerKind, registerWorkbookKind } from '../../model/history/undo-handlers'
import { registerSheetPart } from '../../model/sheet-parts'
import { registerSheetSeams } from '../../model/sheet-seams'
import { keyOf } from '../../model/tables/table-column-names'
import { onTableChanged, onTableRemoved } from '../../model/tables/table-changes'
import type { TablePart } from '../../model/tables/table-part'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import {
  olapRecords,
  SlicedPivotTable,
  SlicerCacheInfo,
  SlicerInfo,
  TableSlicerCache,
  TabularItem,
  usualRowHeight,
} from './slicer-records'
import {
  allSlicers,
  cachesOfTable,
  findSlicer,
  findSlicerCache,
  freeCacheName,
  freeSlicerName,
  slicersOfCache,
} from './slicer-registry'

type Slicer = Readonly<SlicerInfo>
type Cache = Readonly<SlicerCacheInfo>

registerDataRecords(180, SlicerInfo, SlicerCacheInfo, SlicedPivotTable, TabularItem, ...Object.values(olapRecords))

// Lists of slicers and caches

const isSameName = (one: Slicer | Cache, other: Slicer | Cache): boolean => one.name === other.name

function applySlicer(sheet: Worksheet, change: ListChangeData<Slicer>): void {
  sheet.slicers = changeList(sheet.slicers, change, isSameName)
  sheet.workbook.eventBus.trigger('redrawSheet')
}

function applyCache(workbook: Workbook, change: ListChangeData<Cache>): void {
  workbook.slicerCaches = changeList(workbook.slicerCaches, change, isSameName)
  workbook.eventBus.trigger('redrawSheet')
}

registerKind(ZylCH.Slicer.SlicerReplaced, {
  data: ListChangeData<Slicer>,
  apply: ({ sheet, isUndo }, change) => applySlicer(sheet, isUndo ? change.reverse() : change),
})

registerWorkbookKind(ZylCH.Slicer.CacheReplaced, {
  data: ListChangeData<Cache>,
  apply: ({ workbook, isUndo }, change) => applyCache(workbook, isUndo ? change.reverse() : change),
})

/** Adds, replaces or removes a slicer. Its drawing doesn't change. */
export function replaceSlicer(sheet: Worksheet, from: Slicer | undefined, to: Slicer | undefined): void {
  if (from === to || (from && to?.isEqual(from))) return
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const index = from ? sheet.slicers.findIndex(({ name }) => name === from.name) : sheet.slicers.length
    const change = new ListChangeData<Slicer>({ index, from, to: to?.share() })
    applySlicer(sheet, change)
    history.addChange(ZylCH.Slicer.SlicerReplaced, sheet.id, undefined, change)
  })
}

/** Adds, replaces or removes a slicer cache. */
export function replaceSlicerCache(workbook: Workbook, from: Cache | undefined, to: Cache | undefined): void {
  if (from === to || (from && to?.isEqual(from))) return
  const { history, slicerCaches } = workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const index = from ? slicerCaches.findIndex(({ name }) => name === from.name) : slicerCaches.length
    const change = new ListChangeData<Cache>({ index, from, to: to?.share() })
    applyCache(workbook, change)
    history.addChange(ZylCH.Slicer.CacheReplaced, undefined, undefined, change)
  })
}

// New slicers

/** Column or pivot field that a new slicer filters. An existing cache for the same source is shared. */
export interface SlicerSource {
  /** Name of the column or pivot field. */
  readonly name: string
  /** Whether the cache filters this source. */
  isSource(cache: Cache): boolean
  /** Called if the new slicer uses an existing cache. */
  join?(cache: Cache): void
  /** Returns a new cache. Its names are set by `addSlicer`. */
  createCache(): SlicerCacheInfo
}

export function tableColumnSource(table: Readonly<TablePart>, column: string): SlicerSource {
  const isColumn = (cache: Readonly<TableSlicerCache> | undefined): boolean =>
    keyOf(cache?.table ?? '') === keyOf(table.name) && keyOf(cache?.column ?? '') === keyOf(column)
  return {
    name: column,
    isSource: ({ tableCache }) => tableCache !== undefined && isColumn(tableCache),
    createCache: () => new SlicerCacheInfo({ tableCache: new TableSlicerCache({ table: table.name, column }) }),
  }
}

/** Adds a slicer to the sheet, without a drawing, and returns it. */
export function addSlicer(sheet: Worksheet, source: SlicerSource): Slicer {
  const { workbook } = sheet
  return workbook.history.runAction(ActionDescription.Unnamed, () => {
    const known = workbook.slicerCaches.find(cache => source.isSource(cache))
    if (known) source.join?.(known)
    const slicer = new SlicerInfo({
      name: freeSlicerName(workbook, source.name),
      uid: createGuid(),
      caption: source.name,
      cache: (known ?? addCache(workbook, source)).name,
      rowHeight: usualRowHeight,
    }).share()
    replaceSlicer(sheet, undefined, slicer)
    return slicer
  })
}

function addCache(workbook: Workbook, source: SlicerSource): Cache {
  const name = freeCacheName(workbook, source.name)
  const cache = Object.assign(source.createCache(), { name, uid: createGuid(), sourceName: source.name })
  addSlicerCache(workbook, cache)
  return cache
}

/** Returns the hidden defined name of a cache. Files must have one for each cache. */
const definedNameOf = ({ name = '' }: Cache) => ({
  name,
  reference: '#N/A',
  isTable: false,
  isHidden: true,
  sheetId: undefined,
})

/** Adds a slicer cache. Its name must not be used by another cache or defined name. */
export function addSlicerCache(workbook: Workbook, cache: Cache): void {
  replaceSlicerCache(workbook, undefined, cache)
  workbook.dependencyGraph.names.edit(undefined, definedNameOf(cache))
}

registerSheetPart({
  finishOpened({ workbook, index }) {
    if (index > 0) return
    const { names } = workbook.dependencyGraph
    for (const cache of workbook.slicerCaches) {
      const known = names.findIn(cache.name ?? '', undefined)
      if (!known) names.load(definedNameOf(cache))
      else if (known.reference === definedNameOf(cache).reference) known.isHidden = true
    }
  },
})

// Removal

/** Removes a slicer, and its cache if it was the last one. Drawings aren't removed. */
function removeRecords(workbook: Workbook, name: string | undefined): void {
  const { sheet, slicer } = findSlicer(workbook, name) ?? {}
  if (!sheet || !slicer) return
  const cache = findSlicerCache(workbook, slicer.cache)
  replaceSlicer(sheet, slicer, undefined)
  if (!cache?.name || slicersOfCache(workbook, cache.name).length > 0) return
  replaceSlicerCache(workbook, cache, undefined)
  const defined = workbook.dependencyGraph.names.findIn(cache.name, undefined)
  if (defined?.isHidden) workbook.dependencyGraph.names.remove(defined)
}

/** Returns the drawings that show these slicers, including those in groups. */
export function drawingsOfSlicers(
  { sheets }: Workbook,
  names: ReadonlySet<string | undefined>,
): readonly GraphicObjectBase[] {
  return sheets
    .flatMap(({ drawings }) => drawings.list)
    .flatMap(leavesOf)
    .filter(({ kind, props }) => kind === 'slicer' && names.has(props.slicerName))
}

/** Removes the slicers with these names, together with their drawings. */
export function removeSlicers(workbook: Workbook, names: readonly (string | undefined)[]): void {
  const gone = new Set(names)
  if (gone.size === 0) return
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const drawing of drawingsOfSlicers(workbook, gone)) removeSlicerDrawing(drawing)
    for (const name of gone) removeRecords(workbook, name)
  })
}

/** Removes the drawing of a slicer, and its group if that is then empty. */
export function removeSlicerDrawing(drawing: GraphicObjectBase): void {
  const { group } = drawing
  if (group) {
    removeFromGroup(group, drawing)
    if (group.spTree.length === 0) removeSlicerDrawing(group)
    else refitGroup(group)
  } else removeDrawingFromSheet(drawing)
  drawingFields.deleted.set(drawing, true)
}

registerSheetSeams({
  removeSlicers(workbook, drawings) {
    removeSlicers(
      workbook,
      drawings.map(({ props }) => props.slicerName),
    )
  },
  hasSlicers: (workbook, { name }) => cachesOfTable(workbook, name).length > 0,
})

// Changes of tables

onTableRemoved(({ workbook }, { name }) => {
  const caches = new Set(cachesOfTable(workbook, name).map(cache => cache.name))
  const slicers = allSlicers(workbook).filter(({ slicer }) => caches.has(slicer.cache))
  removeSlicers(
    workbook,
    slicers.map(({ slicer }) => slicer.name),
  )
})

/** Returns the new name of a table column. A removed column keeps its name, because undo can restore it. */
function columnNameIn(from: Readonly<TablePart>, to: Readonly<TablePart>, name: string): string {
  const [before, after] = [from, to].map(({ columns = [] }) => columns.map(column => column.name ?? ''))
  const index = before!.findIndex(column => keyOf(column) === keyOf(name))
  const next = after![index]
  const isRenamed = next !== undefined && before!.length === after!.length && !after!.includes(before![index]!)
  return isRenamed && !before!.includes(next) ? next : name
}

onTableChanged((workbook, from, to) => {
  const caches = cachesOfTable(workbook, from.name)
  if (caches.length === 0) return
  workbook.slicerCaches = workbook.slicerCaches.map(cache => {
    const { tableCache } = cache
    if (!tableCache || !caches.includes(cache)) return cache
    const column = columnNameIn(from, to, tableCache.column ?? '')
    if (column === tableCache.column && to.name === tableCache.table) return cache
    const changed = Object.assign(tableCache.copy(), { table: to.name, column })
    return Object.assign(cache.copy(), { tableCache: changed, sourceName: column }).share()
  })
  workbook.eventBus.trigger('redrawSheet')
})
