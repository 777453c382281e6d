import { IntervalClosedSide } from '../model/chart-codes'
import { computeBinning } from '../model/types/histogram-bins'
import type { CBinning } from '../model/parts/extended-parts'
import type { ColumnItem } from './category-sums'

const numberOf = (limit: CBinning['overflow']): number | undefined => (limit === 'auto' ? undefined : limit)

/**
 * Counts the values in each bin. Bins begin at the smallest value or at the underflow limit. The upper end of a bin
 * belongs to it, unless bins are closed at the lower side. `format` writes the ends of bins such as "[1, 5]" and "(5,
 * 9]".
 */
export function countBins(
  binning: Readonly<CBinning>,
  values: readonly number[],
  format: (value: number) => string,
): readonly ColumnItem[] {
  if (values.length === 0) return []
  const limits = { underflow: numberOf(binning.underflow), overflow: numberOf(binning.overflow) }
  const least = values.reduce((a, b) => Math.min(a, b))
  const greatest = values.reduce((a, b) => Math.max(a, b))
  const min = limits.underflow ?? least
  const max = Math.max(min, limits.overflow ?? greatest)
  // The difference of such numbers is infinite, so it can't be divided into bins.
  if (max - min === Infinity) return [{ text: `[${format(min)}, ${format(max)}]`, value: values.length }]
  const hasUnderflow = limits.underflow !== undefined
  const hasOverflow = limits.overflow !== undefined
  const bins = computeBinning(binning, { min, max, hasOverflow, hasUnderflow }, values)
  // There is always at least one bin between the outer ones.
  const { binSize = max - min } = bins
  const binCount = Math.max(bins.binCount, 1)
  const [underflow, overflow] = [numberOf(bins.underflow), numberOf(bins.overflow)]
  const isLowerClosed = binning.intervalClosed === IntervalClosedSide.l
  const counts = new Array<number>(binCount).fill(0)
  let [below, above] = [0, 0]
  for (const value of values) {
    if (underflow !== undefined && (isLowerClosed ? value < underflow : value <= underflow)) below++
    else if (overflow !== undefined && (isLowerClosed ? value >= overflow : value > overflow)) above++
    else {
      const position = binSize > 0 ? (value - min) / binSize : 0
      const bin = isLowerClosed ? Math.floor(position) : Math.ceil(position) - 1
      counts[Math.max(0, Math.min(bin, counts.length - 1))]!++
    }
  }
  // The ends are rounded, because digits far below the width of a bin are meaningless.
  const unit = binSize > 0 ? 10 ** (Math.floor(Math.log10(binSize)) - 2) : 1
  const endOf = (bin: number): string => {
    const end = min + bin * binSize
    if (overflow !== undefined && bin === counts.length) return format(Math.min(end, overflow))
    return format(Number((Math.round(end / unit) * unit).toPrecision(12)))
  }
  const items = counts.map((value, bin): ColumnItem => {
    const [from, to] = [endOf(bin), endOf(bin + 1)]
    if (isLowerClosed) return { text: `[${from}, ${to})`, value }
    return { text: `${bin === 0 && underflow === undefined ? '[' : '('}${from}, ${to}]`, value }
  })
  return [
    ...(underflow === undefined ? [] : [{ text: `${isLowerClosed ? '<' : '≤'} ${format(underflow)}`, value: below }]),
    ...items,
    ...(overflow === undefined ? [] : [{ text: `${isLowerClosed ? '≥' : '>'} ${format(overflow)}`, value: above }]),
  ]
}
