/*
 * Finds one rectangle of cells that can stand for the separate references of a chart's series. It
 * spans all the references with a bounding rectangle, creates series from that again, and accepts
 * it only if these refer to the same cells in the same order. So the rectangle is just a candidate
 * until the comparison at the end.
 */
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import type { Range } from '../../../cell/model/range/range'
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
  const rangesOf = (text: string): readonly Range[] => getRangesOfReference(text, sheet, { resolvesNames: false })
  // Files can contain other texts for the same cells, and the categories only once.
  const texts = series.flatMap(({ name, categories = first.categories, values }) =>
    referencesIn({ name, categories, values }).map(text => referenceText(rangesOf(text))),
  )
  // The categories are in `texts` once per series, but are needed only once here.
  const ranges = [...new Set(texts)].flatMap(rangesOf)
  const [one] = ranges
  if (!one || ranges.some(range => range.sheet !== one.sheet)) return undefined
  const cells = ranges.map(({ rectangle }) => rectangle)
  // For example, the references B1:C1, A2 and B2:C2 give A1:C2.
  const range = one.sheet.getRangeByIndexes(
    ...([Math.min(...cells.map(({ r1 }) => r1)), Math.min(...cells.map(({ c1 }) => c1))] as const),
    ...([Math.max(...cells.map(({ r2 }) => r2)), Math.max(...cells.map(({ c2 }) => c2))] as const),
  )
  const grid = toGrid([range])
  const type = getChartType(chart.plotArea)
  const [hasNames, hasCategories] = [first.name?.f !== undefined, first.categories?.f !== undefined]
  // Columns are tried first, so they win if both directions give the same references.
  const inColumns = [true, false].find(isDown => {
    const [hasLabelRow, hasLabelColumn] = isDown ? [hasNames, hasCategories] : [hasCategories, hasNames]
    const again = grid ? seriesFromGrid(grid, { inColumns: isDown, hasLabelRow, hasLabelColumn }, type) : []
    // The order counts too: name, categories and values of one series, then those of the next.
    return again.flatMap(referencesIn).join() === texts.join()
  })
  return inColumns === undefined ? undefined : { inColumns, text: referenceText([range]) }
}

type SeriesSources = Pick<CChartSeriesData, 'name' | 'categories' | 'values'>

/**
 * A part without a reference adds no text.
 */
const referencesIn = ({ name, categories, values }: SeriesSources): readonly string[] =>
  [name, categories, values].flatMap(source => source?.f ?? [])
