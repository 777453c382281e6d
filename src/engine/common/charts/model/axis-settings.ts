import type {
  BuiltInUnit,
  CrossBetween,
  CrossingRule,
  GridlinesChoice,
  TickLabelPosition,
  TickMark,
  TimeUnit,
} from './chart-codes'
import type { CChartNumberFormat } from './parts/records'

/** What screens show of every axis. */
interface CommonAxisSettings {
  readonly show: boolean
  readonly isReversed: boolean
  /** It has a title. */
  readonly hasTitle: boolean
  readonly gridlines: GridlinesChoice
  /** Where the partner crosses the axis. */
  readonly crossing: { readonly rule: CrossingRule; readonly value?: number | undefined }
  readonly tickLabelPos: TickLabelPosition
  readonly majorTickMark: TickMark
  readonly minorTickMark: TickMark
  readonly numFmt: Readonly<CChartNumberFormat> | undefined
}

interface IntervalSettings {
  readonly tickInterval: number
  /** Undefined while it is automatic. */
  readonly labelInterval: number | undefined
}

export interface CategoryAxisSettings extends CommonAxisSettings, IntervalSettings {
  readonly kind: 'category'
  /** Of the labels, in per cent. */
  readonly labelDistance: number
  readonly labelPosition: CrossBetween
  readonly auto: boolean
}

/** Undefined values are automatic. */
export interface ValueAxisSettings extends CommonAxisSettings {
  readonly kind: 'value'
  readonly min: number | undefined
  readonly max: number | undefined
  readonly majorUnit: number | undefined
  readonly minorUnit: number | undefined
  /** Undefined for an axis that is not logarithmic. */
  readonly logBase: number | undefined
  readonly displayUnits: BuiltInUnit
}

export interface DateAxisSettings extends CommonAxisSettings {
  readonly kind: 'date'
  readonly labelDistance: number
  readonly labelPosition: CrossBetween
  readonly auto: boolean
  readonly baseTimeUnit: TimeUnit | undefined
  readonly majorTimeUnit: TimeUnit | undefined
  readonly minorTimeUnit: TimeUnit | undefined
}

export interface SeriesAxisSettings extends CommonAxisSettings, IntervalSettings {
  readonly kind: 'series'
}

export type AxisSettings = CategoryAxisSettings | ValueAxisSettings | DateAxisSettings | SeriesAxisSettings
