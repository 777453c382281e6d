/** A distribution on the numbers from 0 on, and the probability whose place is looked for. */
export interface InverseTarget {
  /** The probability of less, and of more, than x. */
  readonly left: (x: number) => number
  readonly right: (x: number) => number
  /** That of the tail `side`. */
  readonly probability: number
  readonly side: 'left' | 'right'
  /** The end of the distribution, if it has one. */
  readonly end?: number
}

const maximumSteps = 300

/** Where the tail has the wanted probability; undefined when no number is that large. The interval is where to begin. */
export function inverseByIteration(target: InverseTarget, from: number, to: number): number | undefined {
  const { probability, end = Number.MAX_VALUE } = target
  // The smaller tail has all its digits, and its logarithm is almost straight.
  const isLeft = (target.side === 'left') === probability <= 0.5
  const wanted = Math.min(probability, 1 - probability)
  if (wanted === 0) return isLeft ? 0 : target.end
  const logWanted = Math.log(wanted)
  const distance = (x: number) =>
    isLeft ? Math.log(target.left(x)) - logWanted : logWanted - Math.log(target.right(x))

  let [low, high] = [from, to]
  let [below, above] = [distance(low), distance(high)]
  for (let factor = 2; below > 0 && low > 0; factor *= factor) {
    ;[high, above] = [low, below]
    low /= factor
    below = distance(low)
  }
  for (let factor = 2; above < 0; factor *= factor) {
    if (high === end) return undefined
    ;[low, below] = [high, above]
    high = Math.min(high * factor, end)
    above = distance(high)
  }
  if (!(below <= 0 && above >= 0)) return below > 0 ? 0 : undefined

  let repeated = 0
  for (let step = 0; step < maximumSteps && below !== 0 && above !== 0; step++) {
    const isWide = high > 4 * low
    const secant = low + (high - low) * (below / (below - above))
    const usesSecant = !isWide && Math.abs(repeated) < 3 && secant > low && secant < high
    const half = isWide && low > 0 ? Math.sqrt(low) * Math.sqrt(high) : low + (high - low) / 2
    const x = usesSecant ? secant : half
    if (x <= low || x >= high) break
    const found = distance(x)
    if (Number.isNaN(found)) return undefined
    if (found < 0) {
      ;[low, below] = [x, found]
      repeated = Math.min(repeated, 0) - 1
      // An end that stays keeps the secant from coming near the other one.
      if (repeated < -1 && Number.isFinite(above)) above /= 2
    } else {
      ;[high, above] = [x, found]
      repeated = Math.max(repeated, 0) + 1
      if (repeated > 1 && Number.isFinite(below)) below /= 2
    }
    if (!usesSecant) repeated = 0
  }
  return -below < above ? low : high
}
