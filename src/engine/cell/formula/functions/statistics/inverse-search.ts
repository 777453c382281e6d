/** A distribution of numbers from 0 on, and the probability to find. */
export interface InverseTarget {
  /** Returns the probability of numbers less than x. */
  readonly left: (x: number) => number
  /** Returns the probability of numbers greater than x. */
  readonly right: (x: number) => number
  /** Probability of the tail on `side`. */
  readonly probability: number
  readonly side: 'left' | 'right'
  /** Largest number in the distribution, or undefined if there is none. */
  readonly end?: number
}

const maximumSteps = 300

/**
 * Returns the number at which the tail has the wanted probability, or undefined if none is found. `from` and `to` are
 * the interval to start with.
 */
export function inverseByIteration(target: InverseTarget, from: number, to: number): number | undefined {
  const { probability, end = Number.MAX_VALUE } = target
  // The smaller tail keeps all its digits, and its logarithm is almost linear.
  const isLeft = (target.side === 'left') === probability <= 0.5
  const tailProbability = Math.min(probability, 1 - probability)
  if (tailProbability === 0) return isLeft ? 0 : target.end
  const logProbability = Math.log(tailProbability)
  const distance = (x: number) =>
    isLeft ? Math.log(target.left(x)) - logProbability : logProbability - Math.log(target.right(x))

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
      // Halving the value of the end that doesn't move brings the next secant closer to this end.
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
