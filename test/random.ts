/** Number that is added to all seeds, so that random tests try other cases. */
const offset = Number(process.env.SEEDS ?? 0)

/** Random choices that are the same in every run with the same `SEEDS`, so that failures can be reproduced. */
export class Random {
  private state: number

  constructor(seed: number) {
    this.state = seed + offset
  }

  /** Returns a number from 0 up to, but not including, 1. */
  next(): number {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), this.state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  /** Returns an integer from 0 up to, but not including, `end`. */
  below(end: number): number {
    return Math.floor(this.next() * end)
  }

  pick<const Values extends readonly unknown[]>(...values: Values): Values[number] {
    return values[this.below(values.length)]
  }
}
