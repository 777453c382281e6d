/** Lengths in the unit that the user has chosen. */
import { millimetresPerInch, millimetresPerPoint } from '../../../../../engine/common/base/constants/units'
import { onResetEngine } from '../../../../../engine/common/base/reset-engine'

const units = [
  { name: 'pt', perMillimetre: 1 / millimetresPerPoint },
  { name: 'cm', perMillimetre: 0.1 },
  { name: 'inch', perMillimetre: 1 / millimetresPerInch },
] as const

export const MetricUnit = { Point: 0, Centimetre: 1, Inch: 2 } as const
export type MetricUnit = (typeof MetricUnit)[keyof typeof MetricUnit]

/** The stored item with the unit that the user has chosen. */
export const STORED_UNIT = 'mobile-settings-unit'

let current: MetricUnit = MetricUnit.Centimetre
onResetEngine(() => (current = MetricUnit.Centimetre))

export const Metric = {
  setCurrentMetric(unit: MetricUnit): void {
    current = unit
  },
  getCurrentMetric: (): MetricUnit => current,
  getCurrentMetricName: (): string => units[current].name,
  /** Rounded to two digits, for showing. */
  fnRecalcFromMM: (millimetres: number): number => Math.round(millimetres * units[current].perMillimetre * 100) / 100,
  /** As screens show it, with its unit. */
  lengthText: (millimetres: number): string => `${Metric.fnRecalcFromMM(millimetres)} ${units[current].name}`,
  fnRecalcToMM: (length: number): number => length / units[current].perMillimetre,
}
