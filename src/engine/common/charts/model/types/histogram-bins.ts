import type { CBinning } from '../parts/extended-parts'

interface DataRange {
  readonly min: number
  readonly max: number
  /** Whether the smallest values share a separate bin. */
  readonly hasUnderflow: boolean
  /** Whether the greatest values share a separate bin. */
  readonly hasOverflow: boolean
}

/** Division of values into bins. */
interface Bins {
  /**
   * Width of a bin. Undefined if there are no bins between the underflow and overflow bins, or if the values give no
   * usable width.
   */
  readonly binSize: number | undefined
  /** Number of bins, without the underflow and overflow bins. */
  readonly binCount: number
  readonly underflow: CBinning['underflow']
  readonly overflow: CBinning['overflow']
}

/** Largest number of bins. If a damaged file asks for more, perhaps for billions, the bins become wider. */
const mostBins = 10_000

/** Returns as many bins of the given width as the range needs. */
function divide(range: number, binSize: number): Pick<Bins, 'binSize' | 'binCount'> {
  const binCount = Math.max(Math.ceil(range / binSize), 1)
  return binCount > mostBins ? { binSize: range / mostBins, binCount: mostBins } : { binSize, binCount }
}

/** Rounds up to two significant digits, so that the greatest value is not beyond the last bin. */
function roundUp(value: number): number {
  const digits = 1 - Math.floor(Math.log10(value))
  // Division by a whole number gives the nearest decimal number.
  const scale = 10 ** Math.abs(digits)
  const scaled = Number((digits > 0 ? value * scale : value / scale).toPrecision(12))
  return digits > 0 ? Math.ceil(scaled) / scale : Math.ceil(scaled) * scale
}

/**
 * Returns the bins of a histogram. If the user has set neither width nor number, the width follows from the spread of
 * the values.
 */
export function computeBinning(
  { binCount, binSize, overflow, underflow }: Readonly<CBinning>,
  { min, max, hasOverflow, hasUnderflow }: DataRange,
  values: readonly number[],
): Bins {
  const range = max - min
  if (binSize !== undefined && binSize > 0) return { ...divide(range, binSize), underflow, overflow }
  if (binCount !== undefined) {
    const count = Math.min(Math.max(binCount - Number(hasOverflow) - Number(hasUnderflow), 0), mostBins)
    return { binSize: count > 0 && range > 0 ? range / count : undefined, binCount: count, underflow, overflow }
  }
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length
  const squares = values.reduce((sum, value) => sum + (value - mean) ** 2, 0)
  const width = (3.5 * Math.sqrt(squares / Math.max(values.length - 1, 1))) / Math.cbrt(values.length)
  if (!(width > 0) || values.every(value => value === values[0])) {
    return { binSize: 5, binCount: 1, underflow: undefined, overflow: undefined }
  }
  if (width === Infinity) return { binSize: undefined, binCount: 1, underflow, overflow }
  const { binCount: needed } = divide(range, width)
  return { binSize: roundUp(width), binCount: needed, underflow, overflow }
}
