import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { buildChartFromSeries } from './build-chart'
import type { CChartDrawing } from './chart-drawing'
import { CChartSettings } from './chart-settings'
import type { ChartType } from './types/chart-type'
import { changeHeld, ChartPart } from './parts/chart-part'
import { CDataSource, textSource } from './parts/records'
import { sampleSeries } from './data/sample-series'
import { CChartSeriesData, seriesDataOf } from './data/series-data'
import { NumberCache, TextCache } from './data/value-cache'

/** Creates a series from text such as "North: 1 2 -", in which "-" is a gap. */
export function seriesData(text: string, categories?: string): CChartSeriesData {
  const [name = '', numbers = ''] = text.split(': ')
  const values = numbers.split(' ').map(number => (number === '-' ? undefined : Number(number)))
  return new CChartSeriesData({
    name: textSource(name),
    values: new CDataSource({ cache: NumberCache.of(values) }),
    ...(categories && { categories: new CDataSource({ cache: TextCache.of(...categories.split(' ')) }) }),
  })
}

/** Creates a chart of series that are written as for `seriesData`. Without any, it has the sample data of its type. */
export function chartOf(type: ChartType, ...series: readonly string[]): CChartDrawing {
  const data = series.length > 0 ? series.map(text => seriesData(text, 'a b c')) : sampleSeries(type)
  const chart = buildChartFromSeries(data, new CChartSettings({ type }))
  if (!chart) throw new Error('These series make no chart of that type')
  return chart
}

/** Returns the chart's series in the form that `seriesData` takes. */
export function describeData(chart: CChartDrawing): readonly string[] {
  return seriesDataOf(chart).map(({ name, values }) => {
    const { numbers } = values ?? {}
    const texts = Array.from({ length: numbers?.count ?? 0 }, (_, index) => numbers?.at(index) ?? '-')
    return `${name?.text}: ${texts.join(' ')}`
  })
}

/** Content of a number field after a text was typed over "7". The keys are the language and the typed text. */
export const typedNumbers: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  en: { '4.5': '4.5', '4,5': '7', '1,200': '1200', '1/2': '7', '10:30': '7', '50%': '0.5' },
  de: { '4.5': '4,5', '4,5': '4,5', '1,200': '1,2', '1/2': '7', '10:30': '7', '50%': '0,5' },
}

/** Returns everything that a document stores for the chart and its parts, as Base64. */
export function bytesOfChart(chart: CChartDrawing): string {
  const stream = new MemoryStream()
  const writeHeld = (part: ChartPart): void => {
    part.writeRecord(stream)
    changeHeld(part.props, object => {
      if (object instanceof ChartPart) writeHeld(object)
      else object.writeRecord(stream)
      return object
    })
  }
  chart.writeRecord(stream)
  if (chart.chart) writeHeld(chart.chart)
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}
