import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf, type ChartReference } from '../model/data/chart-references'
import { type CategoryCache, NumberCache, TextCache } from '../model/data/value-cache'
import { readReference, skipsHidden } from './cell-references'
import { sheetOf } from './followed-cells'

/** Whether the cells that the chart refers to contain its data. Only points that the chart has are compared. */
export function cachesMatchSheet(chart: CChartDrawing): boolean {
  const sheet = sheetOf(chart)
  if (!sheet) return false
  return referencesOf(chart).every(({ cache, text, role }: ChartReference) => {
    const found = cache && readReference(sheet, text, role, skipsHidden(chart))
    return !cache || (found !== undefined && holdsPointsOf(found, cache))
  })
}

function holdsPointsOf(found: CategoryCache, cache: CategoryCache): boolean {
  if (!(cache instanceof NumberCache || cache instanceof TextCache)) {
    return (
      !(found instanceof NumberCache || found instanceof TextCache) &&
      cache.every((level, i) => found[i] !== undefined && holdsPointsOf(found[i], level))
    )
  }
  if (!(found instanceof NumberCache || found instanceof TextCache)) return false
  let areSame = true
  cache.forEach((value: number | string, index: number) => {
    areSame &&= String(found.at(index)) === String(value)
  })
  return areSame
}

/**
 * Connects a pasted chart with the cells of this workbook if it was copied here, or if they contain its data. Otherwise
 * the chart keeps its data and loses its references.
 */
export function settlePastedChart(chart: CChartDrawing, isFromHere: boolean): void {
  if (isFromHere || cachesMatchSheet(chart)) {
    chartFields.workbookData.set(chart, undefined)
    chartFields.externalReference.set(chart, undefined)
  } else {
    for (const reference of referencesOf(chart)) reference.setText(undefined)
  }
}
