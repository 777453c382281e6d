import type { RecordedField } from '../../base/records/recorded-fields'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartReference } from '../model/data/chart-references'
import { seriesInOrder } from '../model/chart-walks'
import { CExtendedSeries, extendedPlotAreaFields } from '../model/parts/extended-parts'
import { plotFields } from '../model/parts/plots'
import type { CDataSource } from '../model/parts/records'
import type { ChartSeries } from '../model/parts/series'
import { NumberCache } from '../model/data/value-cache'

/** Sets a field without adding this to the undo history. Returns a function that restores the previous value. */
function exchange<Owner, Value>(field: RecordedField<Owner, Value>, owner: Owner, value: Value): () => void {
  const before = field.get(owner)
  field.put(owner, value)
  return () => field.put(owner, before)
}

const valuesOf = (series: ChartSeries | CExtendedSeries): Readonly<CDataSource> | undefined =>
  series instanceof CExtendedSeries ? series.data?.numDim?.source : series.values

/**
 * Removes the series whose numbers come from deleted cells. `deleted` are the references to these cells. The last
 * series of a chart stays, without numbers. Nothing is added to the undo history: the returned function restores the
 * series.
 */
export function removeDeletedSeries(chart: CChartDrawing, deleted: readonly ChartReference[]): () => void {
  const { plotArea } = chart
  const { plotAreaRegion: region } = plotArea?.props ?? {}
  const all = region ? region.series.filter(({ props }) => props.dataId !== undefined) : seriesInOrder(plotArea)
  const numbers = deleted.filter(({ role }) => role === 'values')
  const sources = new Set(numbers.map(({ source }) => source))
  const removed = new Set<unknown>(all.filter(series => sources.has(valuesOf(series))))
  const restores: (() => void)[] = []
  if (removed.size > 0 && removed.size === all.length) {
    removed.delete(all.at(-1))
    for (const values of numbers) {
      const { cache } = values
      values.putCache(NumberCache.of([]))
      restores.push(() => values.putCache(cache))
    }
  }
  if (removed.size > 0) {
    const isKept = (series: unknown): boolean => !removed.has(series)
    if (region) restores.push(exchange(extendedPlotAreaFields.series, region, region.series.filter(isKept)))
    for (const plot of plotArea?.plots ?? []) {
      restores.push(exchange(plotFields.ser, plot, plot.series.filter(isKept)))
    }
  }
  return () => {
    for (const restore of restores) restore()
  }
}
