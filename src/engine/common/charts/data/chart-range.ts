import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartRange } from '../model/data/data-source'
import { getChartType } from '../model/types/plot-type'
import { seriesDataOf, type CChartSeriesData } from '../model/data/series-data'
import { sheetOf } from './followed-cells'
import { referenceText, toGrid } from './range-grid'
import { seriesFromGrid } from './series-from-range'

/**
 * Returns the single range from which the same chart could be created. Undefined if there is none, for example if the
 * series are in separate places.
 */
export function findChartRange(chart: CChartDrawing): ChartRange | undefined {
  const sheet = sheetOf(chart)
  const series = seriesDataOf(chart)
  const [first] = series
  if (!sheet || !first) return undefined
  const texts = new Set(series.flatMap(referencesIn))
  const ranges = [...texts].flatMap(text => getRangesOfReference(text, sheet, { resolvesNames: false }))
  const [one] = ranges
  if (!one || ranges.some(range => range.sheet !== one.sheet)) return undefined
  const cells = ranges.map(({ rectangle }) => rectangle)
  const range = one.sheet.getRangeByIndexes(
    ...([Math.min(...cells.map(({ r1 }) => r1)), Math.min(...cells.map(({ c1 }) => c1))] as const),
    ...([Math.max(...cells.map(({ r2 }) => r2)), Math.max(...cells.map(({ c2 }) => c2))] as const),
  )
  const grid = toGrid([range])
  const type = getChartType(chart.plotArea)
  const [hasNames, hasCategories] = [first.name?.f !== undefined, first.categories?.f !== undefined]
  const inColumns = [true, false].find(isDown => {
    const [hasLabelRow, hasLabelColumn] = isDown ? [hasNames, hasCategories] : [hasCategories, hasNames]
    const again = grid ? seriesFromGrid(grid, { inColumns: isDown, hasLabelRow, hasLabelColumn }, type) : []
    return again.flatMap(referencesIn).join() === series.flatMap(referencesIn).join()
  })
  return inColumns === undefined ? undefined : { inColumns, text: referenceText([range]) }
}

const referencesIn = ({ name, categories, values }: CChartSeriesData): readonly string[] =>
  [name, categories, values].flatMap(source => source?.f ?? [])
