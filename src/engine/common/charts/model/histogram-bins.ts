import type { CBinning } from './parts/extended-parts'

interface DataRange {
  readonly min: number
  readonly max: number
  /** Smaller or greater values have a bin of their own. */
  readonly hasUnderflow: boolean
  readonly hasOverflow: boolean
}

/** How values are put into bins; those for smaller and greater ones come on top. */
interface Bins {
  /** Undefined when there are no bins between the outer ones. */
  readonly binSize: number | undefined
  readonly binCount: number
  readonly underflow: CBinning['underflow']
  readonly overflow: CBinning['overflow']
}

/** A damaged file could ask for billions; the bins are wider then. */
const mostBins = 10_000

/** As many bins of that width as the values need. */
function divide(range: number, binSize: number): Pick<Bins, 'binSize' | 'binCount'> {
  const binCount = Math.max(Math.ceil(range / binSize), 1)
  return binCount > mostBins ? { binSize: range / mostBins, binCount: mostBins } : { binSize, binCount }
}

/** Up to two significant digits: the greatest value must not lie behind the last bin. */
function roundUp(value: number): number {
  const digits = 1 - Math.floor(Math.log10(value))
  // Dividing by whole numbers gives the decimal that is nearest.
  const scale = 10 ** Math.abs(digits)
  const scaled = Number((digits > 0 ? value * scale : value / scale).toPrecision(12))
  return digits > 0 ? Math.ceil(scaled) / scale : Math.ceil(scaled) * scale
}

/** The bins of a histogram: as the user has set them, otherwise as wide as the spread of the values suggests. */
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
  const { binCount: needed } = divide(range, width)
  return { binSize: roundUp(width), binCount: needed, underflow, overflow }
}
