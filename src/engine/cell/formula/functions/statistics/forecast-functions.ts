/** Functions that forecast series with a trend and a season. */
import type { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { registerFunctions } from '../../function-registry'
import { OperandType } from '../../operand-types'
import { integer, number, orEmpty, scalarFunction, type ArgumentReader, value } from '../scalar-function'
import { dataArray } from './data-arguments'
import { prepareSeries } from './forecast-series'
import { seasonLength } from './season-length'
import { SmoothingForecast } from './smoothing-forecast'

interface Options {
  /** Length of the season, 0 for no season, or 1 to detect it. */
  readonly seasonality: number
  /**
   * 1 fills missing steps on the line between their neighbours, and 0 leaves them as 0. Other
   * numbers are rejected by `fitModel`.
   */
  readonly completion: number
  /**
   * Number of the function that combines values at the same point, from 1 to 7. Decimals are cut
   * off only after the range check, so 6.9 counts as 6.
   */
  readonly aggregation: number
}

/**
 * Checks the options, builds the series and fits the model, in this order, because the limit for
 * the season depends on the length of the series. Errors are returned, not thrown, so callers test
 * the result with `instanceof`.
 */
function fitModel(
  values: ArrayValue,
  timeline: ArrayValue,
  { seasonality, completion, aggregation }: Options,
): SmoothingForecast | ErrorValue {
  if (aggregation < 1 || aggregation > 7 || (completion !== 0 && completion !== 1)) return errorValue('num')
  const series = prepareSeries(values, timeline, completion === 1, Math.trunc(aggregation))
  // Only an error operand has a `type`; a series doesn't.
  if ('type' in series) return series
  // The series must cover the season at least twice: 4 values allow a season of 2, but 3 gives
  // #NUM!. Filled gaps count as values. 1 is exempt because it asks for detection.
  if (seasonality < 0 || (seasonality > 1 && seasonality > series.values.length / 2)) return errorValue('num')
  const length = seasonality === 1 ? seasonLength(series.values) : seasonality
  return SmoothingForecast.fit(series, { length, isAdditive: true }) ?? errorValue('value')
}

/** Reads the point of the forecast. An empty argument gives the #NUM! error. */
const target: ArgumentReader<number> = {
  kind: 'number',
  read(operand, place, leavesOut) {
    const point = value.read(operand, place, leavesOut)
    // Emptiness is tested before the conversion to a number, so a missing point is an error and
    // not a position on the timeline.
    return point.type === OperandType.Empty ? errorValue('num') : number.read(point, place)
  },
}
const seasonOption = orEmpty(integer, 1)
/** Reads an option without rounding it, so that 7.5 counts as more than 7. */
const option = orEmpty(number, 1)
const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  scalarFunction(
    'FORECAST.ETS',
    [target, dataArray, dataArray, seasonOption, option, option],
    (x, values, timeline, seasonality, completion, aggregation) => {
      const model = fitModel(values, timeline, { seasonality, completion, aggregation })
      return model instanceof SmoothingForecast ? model.forecastAt(x) : model
    },
    newer,
  ),
  scalarFunction(
    'FORECAST.ETS.CONFINT',
    [target, dataArray, dataArray, orEmpty(number, 0.95), seasonOption, option, option],
    (x, values, timeline, probability, seasonality, completion, aggregation) => {
      // Checked before the model is fitted, so a wrong probability gives #NUM! whatever the data
      // are. The limits 0 and 1 pass.
      if (probability < 0 || probability > 1) return errorValue('num')
      const model = fitModel(values, timeline, { seasonality, completion, aggregation })
      if (!(model instanceof SmoothingForecast)) return model
      // The argument decides, not the season that was found: with 1, the seasonal calculation is
      // used even if detection gives 0.
      const width =
        seasonality === 0 ? model.confidenceInterval(x, probability) : model.seasonalConfidenceInterval(x, probability)
      return width ?? errorValue('num')
    },
    newer,
  ),
  scalarFunction(
    'FORECAST.ETS.SEASONALITY',
    [dataArray, dataArray, option, option],
    (values, timeline, completion, aggregation) => {
      // The fixed 1 makes `fitModel` detect the season, so the result is 0 for data without one.
      const model = fitModel(values, timeline, { seasonality: 1, completion, aggregation })
      return model instanceof SmoothingForecast ? model.seasonLength : model
    },
    newer,
  ),
  scalarFunction(
    'FORECAST.ETS.STAT',
    [dataArray, dataArray, integer, seasonOption, option, option],
    (values, timeline, type, seasonality, completion, aggregation) => {
      const model = fitModel(values, timeline, { seasonality, completion, aggregation })
      // An unknown type, such as 10, has no statistic and gives #VALUE!.
      return model instanceof SmoothingForecast ? (model.statisticByType(type) ?? errorValue('value')) : model
    },
    newer,
  ),
])
