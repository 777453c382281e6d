import { bool, double, int32, record } from '../../common/base/records/records'

/** How formulas that read themselves are calculated: again and again until their results hardly change. */
export class CalculationSettings extends record({
  iterative: bool.default(false),
  maximumIterations: int32.default(100),
  maximumChange: double.default(0.001),
}) {}
