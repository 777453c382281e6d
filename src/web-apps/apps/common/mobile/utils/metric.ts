/** Conversion of lengths to the unit that the user has chosen. */
import { millimetresPerInch, millimetresPerPoint } from '../../../../../engine/common/base/constants/units'
import { onResetEngine } from '../../../../../engine/common/base/reset-engine'
import { numberText } from './number-text'

const units = [
  { name: 'pt', perMillimetre: 1 / millimetresPerPoint },
  { name: 'cm', perMillimetre: 0.1 },
  { name: 'inch', perMillimetre: 1 / millimetresPerInch },
] as const

export const MetricUnit = { Point: 0, Centimetre: 1, Inch: 2 } as const
export type MetricUnit = (typeof MetricUnit)[keyof typeof MetricUnit]

/** Name under which the unit that the user has chosen is stored. */
export const STORED_UNIT = 'mobile-settings-unit'

let current: MetricUnit = MetricUnit.Centimetre
onResetEngine(() => (current = MetricUnit.Centimetre))

export const Metric = {
  setCurrentMetric(unit: MetricUnit): void {
    current = unit
  },
  getCurrentMetric: (): MetricUnit => current,
  getCurrentMetricName: (): string => units[current].name,
  /** Converts a length to the current unit, rounded to two decimal places. */
  fnRecalcFromMM: (millimetres: number): number => Math.round(millimetres * units[current].perMillimetre * 100) / 100,
  /** Returns a length in the current unit, with the unit's name: "2.54 cm". */
  lengthText: (millimetres: number): string =>
    `${numberText(Metric.fnRecalcFromMM(millimetres))} ${units[current].name}`,
  fnRecalcToMM: (length: number): number => length / units[current].perMillimetre,
}
