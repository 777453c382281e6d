import { columnName } from '../../../base/column-name'
import { CTransform2D } from '../../../drawing/format/transform'
import { drawingFields, shapeFields } from '../../../drawing/objects/drawing-props'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { buildChartFromSeries } from '../build-chart'
import { LegendPosition } from '../chart-codes'
import { chartFields, type CChartDrawing } from '../chart-drawing'
import { CChartSettings } from '../chart-settings'
import type { ChartType } from '../types/chart-type'
import { chartModelFields } from '../parts/chart-model'
import { CChartLegend, legendFields } from '../parts/legend'
import { CDataSource, CManualLayout } from '../parts/records'
import { CChartSeriesData } from './series-data'
import { NumberCache, TextCache } from './value-cache'

interface ChartValues {
  /** Width in mm. */
  readonly width: number
  /** Height in mm. */
  readonly height: number
  readonly type: ChartType
  readonly categories?: readonly (string | number)[]
  readonly names?: readonly (string | undefined)[]
  readonly values: readonly (readonly (number | undefined)[])[]
  readonly style?: number
  /** Number format of each series. */
  readonly formats?: readonly (string | undefined)[]
}

/**
 * Creates a chart with the given values. It refers to cells in which each series is a row, with names in the first
 * column and categories in the first row. Undefined if the values don't fit the chart type.
 */
export function createChartFromValues({
  width,
  height,
  type,
  categories = [],
  names = [],
  values,
  style,
  formats = [],
}: ChartValues): CChartDrawing | undefined {
  const categorySource =
    categories.length > 0
      ? new CDataSource({ f: cells(1, categories.length, 1), cache: TextCache.of(...categories.map(String)) })
      : undefined
  const series = values.map((numbers, index) => {
    const row = index + 2
    const [name, formatCode] = [names[index], formats[index]]
    const cache = NumberCache.of(numbers, { formatCode: formatCode || 'General' })
    return new CChartSeriesData({
      values: new CDataSource({ f: cells(1, numbers.length, row), cache }),
      categories: categorySource,
      formatCode,
      ...(name && { name: new CDataSource({ f: `${sheetName}!$A$${row}`, cache: TextCache.of(name) }) }),
    })
  })
  const chart = buildChartFromSeries(series, new CChartSettings({ type }))
  if (!chart) return undefined
  runWithoutHistory(() => {
    drawingFields.deleted.set(chart, false)
    shapeFields.xfrm.set(chart, new CTransform2D({ offX: 0, offY: 0, extX: width, extY: height }))
    if (style !== undefined) chartFields.style.set(chart, style)
  })
  return chart
}

const sheetName = 'Sheet1'

/** Returns a reference to cells of one row. Columns count from 0, rows from 1. */
function cells(firstColumn: number, lastColumn: number, row: number): string {
  return `${sheetName}!$${columnName(firstColumn)}$${row}:$${columnName(lastColumn)}$${row}`
}

const legendPositions: ReadonlyMap<string, LegendPosition> = new Map([
  ['left', LegendPosition.l],
  ['top', LegendPosition.t],
  ['right', LegendPosition.r],
  ['bottom', LegendPosition.b],
])

/**
 * Shows the legend at the "left", "top", "right" or "bottom", or removes it if `name` is "none". Other names change
 * nothing.
 */
export function setChartLegendPosition({ chart }: CChartDrawing, name: string): void {
  if (!chart) return
  if (name === 'none') {
    chartModelFields.legend.set(chart, undefined)
    return
  }
  const position = legendPositions.get(name)
  if (position === undefined) return
  const legend = chart.props.legend ?? new CChartLegend()
  chartModelFields.legend.set(chart, legend)
  legendFields.legendPos.set(legend, position)
  if (legend.props.overlay) legendFields.overlay.set(legend, false)
  if (legend.props.layout?.hasAny()) legendFields.layout.set(legend, new CManualLayout())
}
