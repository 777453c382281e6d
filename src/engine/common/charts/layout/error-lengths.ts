import { ErrorBarType, ErrorValueType } from '../model/chart-codes'
import type { CErrorBars } from '../model/parts/error-bars'
import type { NumberCache } from '../model/data/value-cache'

/** Lengths of a point's error bars above and below the value. */
export interface ErrorLengths {
  readonly plus: number
  readonly minus: number
}

function deviationOf(values: Float64Array): number {
  const { length } = values
  if (length < 2) return 0
  const mean = values.reduce((sum, value) => sum + value / length, 0)
  return Math.sqrt(values.reduce((sum, value) => sum + (value - mean) ** 2 / (length - 1), 0))
}

/**
 * Returns a function that calculates the error bars of a point from its value and index. A missing bar has the length
 * 0.
 */
export function errorLengthsOf(
  { props }: CErrorBars,
  numbers: NumberCache | undefined,
): (value: number, index: number) => ErrorLengths {
  const { errBarType, errValType = ErrorValueType.fixedVal, minus, plus, val = 0 } = props
  const lengthAt = (): ((value: number, index: number) => ErrorLengths) => {
    if (errValType === ErrorValueType.cust) {
      const read = (source: typeof plus, index: number): number => {
        const { numbers: lengths } = source ?? {}
        // A single number applies to all points.
        return Math.abs(lengths?.at(lengths.count === 1 ? 0 : index) ?? 0)
      }
      return (_, index) => ({ plus: read(plus, index), minus: read(minus, index) })
    }
    if (errValType === ErrorValueType.percentage) {
      return value => ({ plus: Math.abs((value * val) / 100), minus: Math.abs((value * val) / 100) })
    }
    const values = numbers?.values ?? new Float64Array()
    const length =
      errValType === ErrorValueType.fixedVal
        ? Math.abs(val)
        : errValType === ErrorValueType.stdDev
          ? Math.abs(val) * deviationOf(values)
          : deviationOf(values) / Math.sqrt(values.length || 1)
    return () => ({ plus: length, minus: length })
  }
  const lengths = lengthAt()
  return (value, index) => {
    const { plus: up, minus: down } = lengths(value, index)
    return { plus: errBarType === ErrorBarType.minus ? 0 : up, minus: errBarType === ErrorBarType.plus ? 0 : down }
  }
}
