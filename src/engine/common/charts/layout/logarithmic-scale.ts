interface LogarithmicEnds {
  readonly fixedMin?: number | undefined
  readonly fixedMax?: number | undefined
}

const isPositive = (value: number | undefined): value is number => value !== undefined && value > 0

/**
 * Returns consecutive powers of the base that enclose all values from `low` to `high`. `fixedMin` and `fixedMax`
 * replace these limits if they are positive. Without a positive `fixedMin`, the scale begins at 1, or lower if `low` is
 * between 0 and 1.
 */
export function buildLogScale(
  low: number | undefined,
  high: number | undefined,
  givenBase: number,
  { fixedMin, fixedMax }: LogarithmicEnds = {},
): readonly number[] {
  const base = Math.max(givenBase, 2)
  if (low === undefined || high === undefined) return [1, base]
  const lower = isPositive(fixedMin) ? fixedMin : low > 0 && low < 1 ? low : 1
  const upper = isPositive(fixedMax) ? fixedMax : high > 0 ? high : base
  const exponentOf = (value: number): number => Number((Math.log(value) / Math.log(base)).toFixed(9))
  const first = Math.floor(exponentOf(Math.min(lower, upper)))
  const last = Math.max(Math.ceil(exponentOf(Math.max(lower, upper))), first + 1)
  const scale: number[] = []
  for (let exponent = first; exponent <= last; exponent++) {
    // Negative powers of ten are only exact as the result of a division.
    const value = exponent < 0 ? 1 / base ** -exponent : base ** exponent
    if (Number.isFinite(value) && value > 0) scale.push(value)
  }
  return scale
}
