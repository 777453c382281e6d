import { emuPerMillimetre } from '../../common/base/constants/units'
import { CChartDrawing } from '../../common/charts/model/chart-drawing'
import { createChartFromValues, setChartLegendPosition } from '../../common/charts/model/data/chart-from-values'
import { ChartType } from '../../common/charts/model/types/chart-type'
import { isRecord } from '../../common/scripting/script-values'
import { choiceOf, asNumber, positiveOr, registerApiClass } from './api-object'
import { ApiDrawing } from './drawing'
import { change } from './script-change'

const legendPlaces: ReadonlySet<unknown> = new Set(['none', 'left', 'top', 'right', 'bottom'])
/** Default width of a new chart, in EMU. */
const usualWidth = 5_486_400
/** Default height of a new chart, in EMU. */
const usualHeight = 3_200_400

export class ApiChart extends ApiDrawing {
  protected override readonly kindName = 'chart'

  SetLegendPosition(name: unknown): boolean {
    const chart = this.element
    if (!(chart instanceof CChartDrawing) || !chart.chart || typeof name !== 'string' || !legendPlaces.has(name)) {
      return false
    }
    return change([chart], false, () => {
      setChartLegendPosition(chart, name)
      return true
    })
  }
}

registerApiClass(element => (element instanceof CChartDrawing ? new ApiChart(element) : undefined))

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])
const textsOf = (value: unknown): readonly (string | undefined)[] =>
  listOf(value).map(item => (typeof item === 'string' ? item : undefined))

/**
 * Creates a chart from values: {type, values, categories, names, width, height, style, formats}. The type is a name
 * from `ChartType`, and each series in `values` is a list of numbers. Width and height are in EMU. Returns null if no
 * chart is possible.
 */
export function createChart(options: unknown): ApiChart | null {
  if (!isRecord(options)) return null
  const { values, categories, names, formats, style, width, height } = options
  const type = choiceOf(ChartType, options['type'])
  if (type === undefined) return null
  const chart = createChartFromValues({
    type,
    width: positiveOr(width, usualWidth) / emuPerMillimetre,
    height: positiveOr(height, usualHeight) / emuPerMillimetre,
    categories: listOf(categories).map(category => (typeof category === 'number' ? category : String(category ?? ''))),
    names: textsOf(names),
    formats: textsOf(formats),
    values: listOf(values).map(series => listOf(series).map(asNumber)),
    ...(asNumber(style) !== undefined && { style: asNumber(style) }),
  })
  return chart ? new ApiChart(chart) : null
}
