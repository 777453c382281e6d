import { bool, double, enumeration, int32, record } from '../../common/base/records/records'
import type { IterationSettings } from '../formula/recalculation'

export const CalculationMode = { auto: 0, autoNoTable: 1, manual: 2 } as const
export type CalculationMode = (typeof CalculationMode)[keyof typeof CalculationMode]

export const ReferenceMode = { A1: 0, R1C1: 1 } as const
export type ReferenceMode = (typeof ReferenceMode)[keyof typeof ReferenceMode]

/** How the formulas of a workbook are calculated. What stands below the first three is kept as files have it. */
export class CalculationSettings extends record({
  /** Formulas that read themselves are calculated again and again until their results hardly change. */
  iterative: bool.default(false),
  maximumIterations: int32.default(100),
  maximumChange: double.default(0.001),
  calcId: int32,
  calcMode: enumeration(CalculationMode),
  fullCalcOnLoad: bool,
  refMode: enumeration(ReferenceMode),
  fullPrecision: bool,
  calcCompleted: bool,
  calcOnSave: bool,
  concurrentCalc: bool,
  concurrentManualCount: int32,
  forceFullCalc: bool,
}) {
  /** What the formulas ask for. */
  get iteration(): IterationSettings {
    const { iterative = false, maximumIterations = 100, maximumChange = 0.001 } = this
    return { iterative, maximumIterations, maximumChange }
  }
}
