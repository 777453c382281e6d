interface PageSize {
  readonly width: number
  readonly height: number
}

/** Pages that are at least this many times as wide as the median page count as exceptions. */
const exceptionalTimes = 1.5

/** Counts pages by their width, in mm. */
export class PageWidths {
  private readonly upright = new Map<number, number>()
  /** Number of landscape pages of each width. */
  private readonly lying = new Map<number, number>()
  private knownWidest: number | undefined = undefined
  private knownReading: number | undefined = undefined

  add(page: PageSize): void {
    this.count(page, 1)
  }

  remove(page: PageSize): void {
    this.count(page, -1)
  }

  private count({ width, height }: PageSize, change: 1 | -1): void {
    const widths = width > height ? this.lying : this.upright
    const count = (widths.get(width) ?? 0) + change
    if (count > 0) widths.set(width, count)
    else widths.delete(width)
    this.knownWidest = this.knownReading = undefined
  }

  /** Width of the widest page in mm, or 0 if there are no pages. */
  get widest(): number {
    return (this.knownWidest ??= [...this.upright.keys(), ...this.lying.keys()].reduce((a, b) => Math.max(a, b), 0))
  }

  /**
   * Width of the widest page that isn't an exception, in mm, or 0 if there are no pages. Landscape pages count only if
   * there are no others.
   */
  get reading(): number {
    return (this.knownReading ??= widestUsual(this.upright.size > 0 ? this.upright : this.lying))
  }
}

function widestUsual(widths: ReadonlyMap<number, number>): number {
  const sorted = [...widths].sort(([a], [b]) => a - b)
  const half = sorted.reduce((sum, [, count]) => sum + count, 0) / 2
  let [narrower, middle] = [0, 0]
  for (const [width, count] of sorted) {
    if (narrower < half) middle = width
    narrower += count
  }
  return sorted.reduce(
    (widest, [width]) => (width < middle * exceptionalTimes ? Math.max(widest, width) : widest),
    middle,
  )
}
