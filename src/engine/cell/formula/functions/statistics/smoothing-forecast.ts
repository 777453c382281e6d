/** Forecasts by exponential smoothing with a level, a trend and a season, which all adapt to the series. */
import { type ForecastSeries, tolerance } from './forecast-series'
import { inverseNormal } from './normal'

type Factor = 'alpha' | 'beta' | 'gamma'

interface ErrorStatistics {
  readonly mae: number
  readonly mase: number
  readonly rmse: number
  readonly smape: number
}

/** A season, which is either added to the level or multiplied by it. */
interface Season {
  /** Number of steps, or 0 for no season. The series must contain at least two seasons. */
  readonly length: number
  readonly isAdditive: boolean
}

export class SmoothingForecast {
  /** Speed at which the level (alpha), the trend (beta) and the season (gamma) adapt, from 0 to 1. */
  readonly factors: Record<Factor, number> = { alpha: 0, beta: 0, gamma: 0 }
  readonly seasonLength: number
  readonly step: number
  readonly statistics: ErrorStatistics
  private readonly series: ForecastSeries
  private readonly isAdditive: boolean
  private readonly level: Float64Array
  private readonly trend: Float64Array
  /**
   * Seasonal part of each value. Before the first pass, the items of the first season contain estimates and the others
   * are 0.
   */
  private readonly season: Float64Array
  /** Values that were expected one step before. */
  private readonly fitted: Float64Array
  /** Mean squared error of the last pass. */
  private error = 0

  /**
   * Fits a model to the series. Returns undefined if the season multiplies the level, but the values of a season have
   * the mean 0.
   */
  static fit(series: ForecastSeries, season: Season): SmoothingForecast | undefined {
    const model = new SmoothingForecast(series, season)
    return model.season.every(Number.isFinite) ? model : undefined
  }

  private constructor(series: ForecastSeries, { length, isAdditive }: Season) {
    const { values, step } = series
    const count = values.length
    this.series = series
    this.step = step
    this.seasonLength = length
    this.isAdditive = isAdditive
    this.level = new Float64Array(count)
    this.trend = new Float64Array(count)
    this.season = new Float64Array(count)
    this.fitted = new Float64Array(count)
    this.trend[0] = length > 0 ? this.seasonalTrend() : (values[count - 1]! - values[0]!) / (count - 1)
    if (length > 0) this.initialSeasonIndices()
    const first = this.season[0]!
    this.level[0] = length > 0 && !isAdditive ? values[0]! / first : values[0]! - first
    this.fitFactor('alpha')
    this.statistics = this.computeErrorStatistics()
  }

  private seasonMean(index: number): number {
    const { seasonLength: length, series } = this
    let sum = 0
    for (let i = index * length; i < (index + 1) * length; i++) sum += series.values[i]!
    return sum / length
  }

  /** Returns the mean trend per step, from the first whole season to the last. */
  private seasonalTrend(): number {
    const last = Math.floor(this.series.values.length / this.seasonLength) - 1
    return (this.seasonMean(last) - this.seasonMean(0)) / (last * this.seasonLength)
  }

  private initialSeasonIndices(): void {
    const { seasonLength: length, series, season, isAdditive } = this
    const trend = this.trend[0]!
    const seasons = Math.floor(series.values.length / length)
    for (let k = 0; k < seasons; k++) {
      const mean = this.seasonMean(k)
      for (let i = 0; i < length; i++) {
        const value = series.values[k * length + i]!
        const expected = mean + (i - 0.5 * (length - 1)) * trend
        season[i]! += (isAdditive ? value - expected : mean === 0 ? NaN : value / expected) / seasons
      }
    }
  }

  /** Goes through the series once. It begins with the seasonal parts that the previous pass has left. */
  private smoothingPass(): void {
    const { level, trend, season, fitted, seasonLength: length, isAdditive } = this
    const { values } = this.series
    const { alpha, beta, gamma } = this.factors
    let squares = 0
    for (let t = 1; t < values.length; t++) {
      const value = values[t]!
      const expected = level[t - 1]! + trend[t - 1]!
      if (length === 0) {
        fitted[t] = expected
        level[t] = alpha * value + (1 - alpha) * expected
      } else {
        const index = season[t >= length ? t - length : t]!
        fitted[t] = isAdditive ? expected + index : expected * index
        const now = alpha * (isAdditive ? value - index : value / index) + (1 - alpha) * expected
        level[t] = now
        season[t] = gamma * (isAdditive ? value - now : value / now) + (1 - gamma) * index
      }
      trend[t] = beta * (level[t]! - level[t - 1]!) + (1 - beta) * trend[t - 1]!
      squares += (fitted[t]! - value) ** 2
    }
    this.error = squares / (values.length - 1)
  }

  /**
   * Finds the value of a factor with the smallest error. For each value that is tried, the factors after it in the
   * order alpha, gamma, beta are fitted again.
   */
  private fitFactor(factor: Factor): void {
    const attempt = (value: number): number => {
      this.factors[factor] = value
      if (factor === 'beta') this.smoothingPass()
      else this.fitFactor(factor === 'alpha' && this.seasonLength > 0 ? 'gamma' : 'beta')
      return this.error
    }
    let lowError = attempt(0)
    let highError = attempt(1)
    let [low, middle, high] = [0, 0.5, 1]
    attempt(middle)
    if (lowError === this.error && this.error === highError) {
      attempt(0)
      return
    }
    while (high - middle > tolerance) {
      if (highError > lowError) {
        high = middle
        highError = this.error
        middle = (low + middle) / 2
      } else {
        low = middle
        lowError = this.error
        middle = (middle + high) / 2
      }
      attempt(middle)
    }
    if (highError > lowError) {
      if (lowError < this.error) attempt(low)
    } else if (highError < this.error) attempt(high)
  }

  private computeErrorStatistics(): ErrorStatistics {
    const { values } = this.series
    const count = values.length - 1
    let [absolute, relative, changes] = [0, 0, 0]
    for (let t = 1; t <= count; t++) {
      const [value, expected] = [values[t]!, this.fitted[t]!]
      const error = Math.abs(expected - value)
      absolute += error
      if (error > 0) relative += error / (Math.abs(expected) + Math.abs(value))
      if (t > 1) changes += Math.abs(value - values[t - 1]!)
    }
    const mae = absolute / count
    return { mae, mase: mae / (changes / (count - 1)), rmse: Math.sqrt(this.error), smape: (2 / count) * relative }
  }

  /** Returns the whole steps from a point of the series to `x`, and the remaining part of a step. */
  private stepsFrom(index: number, x: number): { whole: number; part: number } {
    const { first, step, scale } = this.series
    const steps = (scale(x) - first) / step - index
    const nearest = Math.round(steps)
    if (Math.abs(steps - nearest) * step < tolerance) return { whole: nearest, part: 0 }
    return { whole: Math.floor(steps), part: steps - Math.floor(steps) }
  }

  forecastAt(x: number): number {
    const { values } = this.series
    const last = values.length - 1
    const behind = this.stepsFrom(last, x)
    if (behind.whole > 0 || (behind.whole === 0 && behind.part > 0)) {
      const value = this.ahead(behind.whole)
      return behind.part === 0 ? value : value + behind.part * (this.ahead(behind.whole + 1) - value)
    }
    const { whole, part } = this.stepsFrom(0, x)
    const value = values[whole] ?? 0
    return whole < 0 || part === 0 ? value : value + part * (this.fitted[whole + 1]! - value)
  }

  private ahead(steps: number): number {
    const { level, trend, season, seasonLength: length, isAdditive } = this
    const last = level.length - 1
    const value = level[last]! + steps * trend[last]!
    if (length === 0) return value
    const index = season[last - length + (steps % length)]!
    return isAdditive ? value + index : value * index
  }

  /**
   * Returns half the width of the interval that contains the value with the given probability. Returns undefined if `x`
   * is not after the end of the series.
   */
  confidenceInterval(x: number, probability: number): number | undefined {
    return this.intervalAt(x, probability, steps => {
      const rest = 1 - probability
      const width = (k: number) =>
        1 + 4 * rest + 5 * rest ** 2 + 2 * k * probability * (1 + 3 * rest) + 2 * (k * probability) ** 2
      const growth = (k: number) => Math.sqrt(1 + (probability / (1 + rest) ** 3) * width(k))
      return growth(steps - 1) / growth(0)
    })
  }

  seasonalConfidenceInterval(x: number, probability: number): number | undefined {
    const { alpha, beta, gamma } = this.factors
    const length = this.seasonLength
    /** Returns the sum of 1 + j · rate, for j from 1 to `count`. */
    const sum = (count: number, rate: number) => count + (rate * count * (count + 1)) / 2
    /** Returns the sum of the squares of 1 + j · rate, for j from 1 to `count`. */
    const squares = (count: number, rate: number) =>
      count + rate * count * (count + 1) + (rate ** 2 * count * (count + 1) * (2 * count + 1)) / 6
    return this.intervalAt(x, probability, steps => {
      const seasons = length === 0 ? 0 : Math.floor((steps - 1) / length)
      const seasonWeight = gamma * (1 - alpha)
      const seasonal = 2 * alpha * seasonWeight * sum(seasons, length * beta) + seasons * seasonWeight ** 2
      return Math.sqrt(1 + alpha ** 2 * squares(steps - 1, beta) + seasonal)
    })
  }

  /**
   * Returns half the width of the interval at `x`, or undefined if `x` is not after the end of the series. `growth`
   * returns how many times wider the interval is after several steps than after one.
   */
  private intervalAt(x: number, probability: number, growth: (steps: number) => number): number | undefined {
    const { whole, part } = this.stepsFrom(this.series.values.length - 1, x)
    if (!(whole > 0 || (whole === 0 && part > 0))) return undefined
    const size = inverseNormal((1 + probability) / 2) * this.statistics.rmse
    const widthAt = (steps: number) => (steps === 0 ? 0 : size * growth(steps))
    const width = widthAt(whole)
    return part === 0 ? width : width + part * (widthAt(whole + 1) - width)
  }

  /** Returns the statistic with the given number from 1 to 9, or undefined for other numbers. */
  statisticByType(type: number): number | undefined {
    const { alpha, beta, gamma } = this.factors
    const { mase, smape, mae, rmse } = this.statistics
    return [alpha, beta, gamma, mase, smape, mae, rmse, this.step, this.seasonLength][type - 1]
  }
}
