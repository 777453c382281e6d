/** Gives copied slicer panels their own slicers, so that each can be changed and removed separately. */
import { createGuid } from '../../../common/base/guid'
import { drawingFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { leavesOf } from '../../../common/drawing/objects/shape/shape-group'
// Copies the drawings of a sheet. It must be imported first, because the slicers are then found by their copied
// drawings.
import '../../model/drawings/drawings-with-sheets'
import { type CopiedNames, registerSheetPart } from '../../model/sheet-parts'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { addSlicerCache, removeSlicerDrawing, replaceSlicer } from './slicer-changes'
import { SlicedPivotTable, type SlicerCacheInfo, type SlicerInfo } from './slicer-records'
import { findSlicer, findSlicerCache, freeCacheName, freeSlicerName } from './slicer-registry'

type Cache = Readonly<SlicerCacheInfo>

/** Creates a new slicer for a drawing that still refers to the copied one. Call it in an action. */
function giveOwnSlicer(sheet: Worksheet, drawing: GraphicObjectBase, source: Readonly<SlicerInfo>, cache: Cache): void {
  const name = freeSlicerName(sheet.workbook, cache.sourceName ?? source.name ?? '')
  const slicer = Object.assign(source.copy(), { name, uid: createGuid(), cache: cache.name })
  replaceSlicer(sheet, undefined, slicer)
  drawingFields.slicerName.set(drawing, name)
}

/** The slicer that a copied panel showed. */
export interface CopiedSlicer {
  readonly slicer: Readonly<SlicerInfo>
  readonly cache: Cache
}

/** Creates a slicer for a drawing that was pasted into the workbook from which it was copied or cut. */
export function addPastedSlicer(sheet: Worksheet, drawing: GraphicObjectBase, copied: CopiedSlicer): void {
  const { workbook } = sheet
  const { slicer, cache } = copied
  const known =
    workbook.slicerCaches.find(({ name, uid }) => name === cache.name && uid === cache.uid) ??
    workbook.slicerCaches.find(each => hasSameSource(each, cache))
  giveOwnSlicer(sheet, drawing, slicer, known ?? addCopiedCache(workbook, cache))
}

const hasSameSource = (one: Cache, other: Cache): boolean =>
  one.sourceName === other.sourceName &&
  one.tableCache?.table === other.tableCache?.table &&
  one.tabular?.pivotCacheId === other.tabular?.pivotCacheId &&
  one.olap?.pivotCacheId === other.olap?.pivotCacheId

function addCopiedCache(workbook: Workbook, source: Cache): Cache {
  const name = freeCacheName(workbook, source.sourceName ?? '')
  const cache = Object.assign(source.copy(), { name, uid: createGuid() }).share()
  addSlicerCache(workbook, cache)
  return cache
}

// Copied sheets

/**
 * Returns a cache that filters the tables of the copied sheet like those of the original. Returns undefined if the
 * cache filters no tables of the original sheet, or if pivot tables were copied to another workbook.
 */
function cacheForCopy(source: Worksheet, target: Worksheet, cache: Cache, { tables }: CopiedNames): Cache | undefined {
  const { tableCache, pivotTables = [] } = cache
  const table = source.tables.some(({ name }) => name === tableCache?.table) && tables.get(tableCache?.table ?? '')
  if (tableCache && table) {
    return Object.assign(cache.copy(), { tableCache: Object.assign(tableCache.copy(), { table }) })
  }
  const copied = pivotTables.filter(({ sheetId }) => sheetId === source.id)
  if (copied.length === 0 || source.workbook !== target.workbook) return undefined
  const references = copied.map(({ name }) => new SlicedPivotTable({ sheetId: target.id, name }))
  return Object.assign(cache.copy(), { pivotTables: references })
}

registerSheetPart({
  copyRecorded(source, target, names) {
    const { workbook } = target
    const caches = new Map<Cache, Cache | undefined>()
    const copies = target.drawings.list.flatMap(leavesOf)
    for (const drawing of copies.filter(({ kind }) => kind === 'slicer')) {
      const { slicerName = '' } = drawing.props
      const { slicer } = findSlicer(source.workbook, slicerName) ?? {}
      const cache = findSlicerCache(source.workbook, slicer?.cache)
      if (cache && !caches.has(cache)) {
        const ownCache = cacheForCopy(source, target, cache, names)
        const shared = source.workbook === workbook ? cache : undefined
        caches.set(cache, ownCache ? addCopiedCache(workbook, ownCache) : shared)
      }
      const next = cache && caches.get(cache)
      if (slicer && next) {
        giveOwnSlicer(target, drawing, slicer, next)
        names.slicers.set(slicerName, drawing.props.slicerName ?? '')
      } else {
        removeSlicerDrawing(drawing)
        names.hasLostSlicer = true
      }
    }
  },
})
