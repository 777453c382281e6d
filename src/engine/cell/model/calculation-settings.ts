import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { bool, double, enumeration, int32, record } from '../../common/base/records/records'
import type { IterationSettings } from '../formula/calculation/recalculation'
import { CellRectangle } from './cell-rectangle'
import { ZylCH, type ChangeKind } from './history/change-kinds'
import { fromTo, type UndoDataFromTo } from './history/undo-data'
import type { Workbook } from './workbook'

export const CalculationMode = { auto: 0, autoNoTable: 1, manual: 2 } as const
export type CalculationMode = (typeof CalculationMode)[keyof typeof CalculationMode]

const ReferenceMode = { A1: 0, R1C1: 1 } as const
type ReferenceMode = (typeof ReferenceMode)[keyof typeof ReferenceMode]

/** Settings for the calculation of a workbook's formulas. Some of them have no effect and are only saved again. */
export class CalculationSettings extends record({
  /** Whether formulas that depend on themselves are calculated repeatedly, until their results hardly change. */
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
  /** Settings for formulas that depend on themselves. */
  get iteration(): IterationSettings {
    const { iterative = false, maximumIterations = 100, maximumChange = 0.001 } = this
    return { iterative, maximumIterations, maximumChange }
  }
}

/**
 * Sets how formulas that depend on themselves are calculated. Each changed setting is recorded as a separate change.
 */
export function setCalculationSettings(workbook: Workbook, iterationSettings: IterationSettings): void {
  const { calculationSettings: settings, history, activeSheet } = workbook
  const range = new CellRectangle(
    0,
    0,
    Math.max(0, (activeSheet?.cellColumnCount ?? 0) - 1),
    Math.max(0, (activeSheet?.cellRowCount ?? 0) - 1),
  )
  const { IterateChanged, IterateCountChanged, IterateDeltaChanged } = ZylCH.Workbook
  const record = <Value>(kind: ChangeKind<UndoDataFromTo<Value>>, from: Value | undefined, to: Value): void => {
    if (from !== to) history.addChange(kind, activeSheet?.id, range, fromTo(from, to))
  }
  history.runAction(ActionDescription.Unnamed, () => {
    const { iterative, maximumIterations, maximumChange } = iterationSettings
    workbook.calculationSettings = Object.assign(settings.copy(), { iterative, maximumIterations, maximumChange })
    record(IterateChanged, settings.iterative, iterative)
    record(IterateCountChanged, settings.maximumIterations, maximumIterations)
    record(IterateDeltaChanged, settings.maximumChange, maximumChange)
  })
}
