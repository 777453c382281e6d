/** A position in two sequences. Before it are `x` symbols of the first sequence and `x - k` symbols of the second. */
export interface EditPoint {
  readonly x: number
  /**
   * Number of the diagonal. It stays the same for equal symbols, increases by 1 for a removed symbol and decreases by 1
   * for an added one.
   */
  readonly k: number
}

/** A section of both sequences between two positions. */
interface EditLimit {
  readonly left: EditPoint
  readonly right: EditPoint
}

/**
 * Finds the smallest number of symbols to remove from `a` and to add from `b` that turn one sequence into the other.
 * The time grows with the lengths times that number: E. W. Myers, "An O(ND) difference algorithm and its variations",
 * 1986.
 */
export class SequenceDiff<Item> {
  private readonly a: ArrayLike<Item>
  private readonly b: ArrayLike<Item>
  private readonly isSame: (a: Item, b: Item) => boolean
  /** The x that the search from the left has reached on each diagonal. Diagonal 0 is at index `origin`. */
  private readonly reached: Int32Array
  /** The x that the search from the right has reached on each diagonal. Diagonal 0 is at index `origin`. */
  private readonly reachedBack: Int32Array
  private readonly origin: number

  constructor(a: ArrayLike<Item>, b: ArrayLike<Item>, isSame: (a: Item, b: Item) => boolean = (a, b) => a === b) {
    this.a = a
    this.b = b
    this.isSame = isSame
    this.reached = new Int32Array(a.length + b.length + 3)
    this.reachedBack = new Int32Array(a.length + b.length + 3)
    this.origin = b.length + 1
  }

  /**
   * Reports the edits from left to right as segments. Each segment consists of at most one removed or added symbol,
   * followed by equal symbols.
   */
  compute(report: (from: EditPoint, to: EditPoint) => void, limit = this.wholeLimit()): void {
    const { left, right } = limit
    const dropped = right.x - left.x
    const added = dropped - (right.k - left.k)
    if (dropped <= 0 || added <= 0) {
      const [dx, dk] = dropped > 0 ? [1, 1] : [0, -1]
      const count = Math.max(dropped, added)
      for (let i = 0; i < count; i++) report(moved(left, i * dx, i * dk), moved(left, (i + 1) * dx, (i + 1) * dk))
      return
    }

    const { start, end, edits } = this.middleSnake(left, dropped, added)
    const reportApart = (from: EditPoint, to: EditPoint) => {
      if (from.x !== to.x || from.k !== to.k) report(from, to)
    }
    const goThrough =
      edits > 1 ? (from: EditPoint, to: EditPoint) => this.compute(report, { left: from, right: to }) : reportApart
    goThrough(left, start)
    reportApart(start, end)
    goThrough(end, right)
  }

  /** Calls `callback` for each symbol that both sequences have in common, in order. */
  forEachCommonSymbol(callback: (indexInA: number, indexInB: number) => void): void {
    this.compute((from, to) => {
      for (let x = to.k > from.k ? from.x + 1 : from.x; x < to.x; x++) callback(x, x - to.k)
    })
  }

  private wholeLimit(): EditLimit {
    const { length } = this.a
    return { left: { x: 0, k: 0 }, right: { x: length, k: length - this.b.length } }
  }

  /**
   * Returns the middle segment of a shortest edit path through the next `n` symbols of `a` and `m` symbols of `b`, and
   * the number of edits on the whole path. The searches from both ends advance alternately by one edit until they meet
   * on a diagonal.
   */
  private middleSnake(left: EditPoint, n: number, m: number): { start: EditPoint; end: EditPoint; edits: number } {
    const { a, b, isSame, reached, reachedBack, origin } = this
    const leftY = left.x - left.k
    const delta = n - m
    const isOdd = delta % 2 !== 0
    // These values make sure that no path comes from outside the grid, whose outermost diagonals are -m and n.
    reached[origin - m - 1] = reached[origin + n + 1] = -1
    reachedBack[origin - m - 1] = reachedBack[origin + n + 1] = n + 1
    reached[origin + 1] = 0
    reachedBack[origin + delta - 1] = n

    for (let d = 0; ; d++) {
      const last = d - 2 * Math.max(0, d - n)
      for (let k = -d + 2 * Math.max(0, d - m); k <= last; k += 2) {
        const before = reached[origin + k - 1]!
        const after = reached[origin + k + 1]!
        const isAdded = k === -d || (k !== d && before < after)
        let x = isAdded ? after : before + 1
        while (x < n && x - k < m && isSame(a[left.x + x]!, b[leftY + x - k]!)) x++
        reached[origin + k] = x
        if (isOdd && Math.abs(k - delta) < d && x >= reachedBack[origin + k]!) {
          const start = isAdded ? moved(left, after, k + 1) : moved(left, before, k - 1)
          return { start, end: moved(left, x, k), edits: 2 * d - 1 }
        }
      }
      const lastBack = delta + d - 2 * Math.max(0, d - m)
      for (let k = delta - d + 2 * Math.max(0, d - n); k <= lastBack; k += 2) {
        const before = reachedBack[origin + k - 1]!
        const after = reachedBack[origin + k + 1]!
        const isAdded = k === delta + d || (k !== delta - d && before < after)
        const end = isAdded ? before : after - 1
        let x = end
        while (x > 0 && x > k && isSame(a[left.x + x - 1]!, b[leftY + x - k - 1]!)) x--
        reachedBack[origin + k] = x
        if (!isOdd && Math.abs(k) <= d && x <= reached[origin + k]!) {
          // The edit at the end belongs to the next segment, because the edit of a segment is at its beginning.
          return { start: moved(left, x, k), end: moved(left, end, k), edits: 2 * d }
        }
      }
    }
  }
}

function moved(point: EditPoint, x: number, k: number): EditPoint {
  return { x: point.x + x, k: point.k + k }
}
