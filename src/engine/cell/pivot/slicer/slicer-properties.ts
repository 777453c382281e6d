/** Settings of a slicer that users can change: the appearance of its panel, and how its cache lists the items. */
import { bool, byte, record, string } from '../../../common/base/records/records'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { drawingFields } from '../../../common/drawing/objects/drawing-props'
import type { Workbook } from '../../model/workbook'
import { drawingsOfSlicers, replaceSlicer, replaceSlicerCache } from './slicer-changes'
import { CrossFilter, panelFields, type SlicerCacheInfo, type SlicerInfo } from './slicer-records'
import { findSlicer, findSlicerCache, freeSlicerName } from './slicer-registry'

/**
 * Settings of a slicer. When settings are changed, undefined fields keep their values. For several slicers, fields are
 * undefined where the slicers differ.
 */
export class SlicerProperties extends record({
  name: string,
  ...panelFields,

  // Settings of the cache

  /** Order of the items: see `SlicerSortOrder`. */
  sortOrder: byte,
  /** Whether items are shown that no longer exist in the data. */
  showMissing: bool,
  /** Whether items without data are hidden. */
  hidesNoData: bool,
  /** Whether items without data are shown in a paler style. */
  marksNoData: bool,
  /** Whether items without data are listed last. */
  noDataLast: bool,
  // Read-only fields
  customListSort: bool,
  sourceName: string,
  isPivot: bool,
}) {
  /** Returns the settings that are equal in both records. */
  common(other: Readonly<SlicerProperties>): SlicerProperties {
    const result = this.copy()
    for (const { get, set } of SlicerProperties.fields) if (get(this) !== get(other)) set(result, undefined)
    return result
  }
}

const displayFields = [
  'caption',
  'startItem',
  'columnCount',
  'showCaption',
  'level',
  'style',
  'lockedPosition',
  'rowHeight',
] as const

export function propertiesOf(workbook: Workbook, slicer: Readonly<SlicerInfo>): Readonly<SlicerProperties> {
  const cache = findSlicerCache(workbook, slicer.cache)
  const { isDescending, usesLists, crossFilter } = cache?.options ?? {}
  const properties = new SlicerProperties({
    name: slicer.name,

    sortOrder: cache && Number(isDescending),
    customListSort: usesLists,
    sourceName: cache?.sourceName,
    isPivot: cache && !cache.tableCache,
    showMissing: cache?.tabular && cache.tabular.showMissing !== false,
    hidesNoData: cache && cache.hideList !== undefined,
    marksNoData: cache && crossFilter !== CrossFilter.none,
    noDataLast: cache && crossFilter === CrossFilter.withDataFirst,
  })
  for (const name of displayFields) Object.assign(properties, { [name]: slicer[name] })
  return properties.share()
}

/**
 * Changes the settings of a slicer as one undoable action. Settings of its cache also apply to other slicers of the
 * cache.
 */
export function setSlicerProperties(workbook: Workbook, name: string, properties: Readonly<SlicerProperties>): void {
  const { sheet, slicer } = findSlicer(workbook, name) ?? {}
  if (!sheet || !slicer) return
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    const next = slicer.copy()
    for (const field of displayFields) {
      if (properties[field] !== undefined) Object.assign(next, { [field]: properties[field] })
    }
    if (properties.name && properties.name !== name) {
      next.name = freeSlicerName(workbook, properties.name)
      for (const drawing of drawingsOfSlicers(workbook, new Set([name]))) {
        drawingFields.slicerName.set(drawing, next.name)
      }
    }
    replaceSlicer(sheet, slicer, next)
    const cache = findSlicerCache(workbook, slicer.cache)
    if (cache) replaceSlicerCache(workbook, cache, withOptions(cache, properties))
  })
}

function withOptions(cache: Readonly<SlicerCacheInfo>, properties: Readonly<SlicerProperties>): SlicerCacheInfo {
  const next = cache.copy()
  const { hidesNoData = cache.hideList !== undefined } = properties
  next.hideList = hidesNoData ? (cache.hideList ?? []) : undefined
  const changes = {
    ...(properties.sortOrder !== undefined && { sortOrder: properties.sortOrder }),
    ...crossFilterOf(next, properties),
  }
  const { tableCache, tabular } = cache
  if (tableCache) next.tableCache = Object.assign(tableCache.copy(), changes)
  if (tabular) {
    const { showMissing = tabular.showMissing, sortOrder } = properties
    // Items of pivot fields are stored in the order of their buttons.
    const isTurned = sortOrder !== undefined && sortOrder !== Number(cache.options.isDescending)
    const items = isTurned ? tabular.items?.toReversed() : tabular.items
    next.tabular = Object.assign(tabular.copy(), changes, { showMissing, items })
  }
  return next
}

function crossFilterOf(
  { options, hideList }: Readonly<SlicerCacheInfo>,
  properties: Readonly<SlicerProperties>,
): { readonly crossFilter?: number } {
  if (
    properties.hidesNoData === undefined &&
    properties.marksNoData === undefined &&
    properties.noDataLast === undefined
  )
    return {}
  const { none, marked, withDataFirst } = CrossFilter
  const { marksNoData = options.crossFilter !== none, noDataLast = options.crossFilter === withDataFirst } = properties
  if (hideList || !marksNoData) return { crossFilter: none }
  return { crossFilter: noDataLast ? withDataFirst : marked }
}
