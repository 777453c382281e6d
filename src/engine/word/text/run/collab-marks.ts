import type { UserColor } from '../../../common/base/history/change'
import type { ColorMarks } from '../../../common/base/history/content-change'

interface ColorRange {
  readonly start: number
  /** Position after the last element. */
  readonly end: number
  readonly color: UserColor
}

/**
 * Ranges of a run that other users have changed, with these users' colours. The ranges are sorted and don't overlap.
 */
export class CCollabMarks implements ColorMarks {
  ranges: ColorRange[] = []

  colorAt(position: number): UserColor | undefined {
    return this.ranges.find(({ start, end }) => start <= position && position < end)?.color
  }

  /** Returns the marks of the elements from `position` on, with positions counted from there. */
  from(position: number): CCollabMarks {
    const marks = new CCollabMarks()
    marks.ranges = this.ranges
    marks.itemsRemoved(0, position)
    return marks
  }

  /** Sets the colour of a range, and joins it with ranges of the same colour that it touches. */
  mark(start: number, end: number, color: UserColor): void {
    if (start >= end) return
    const first = this.firstEndingFrom(start)
    let behind = first
    while (behind < this.ranges.length && this.ranges[behind]!.start <= end) behind++
    let joinedStart = start
    let joinedEnd = end
    const others = this.ranges.slice(first, behind).filter(range => {
      const isJoined = isSameColor(range.color, color)
      if (isJoined) {
        joinedStart = Math.min(joinedStart, range.start)
        joinedEnd = Math.max(joinedEnd, range.end)
      }
      return !isJoined
    })
    const marked = [
      ...others.map(range => ({ ...range, end: Math.min(range.end, joinedStart) })).filter(isFilled),
      { start: joinedStart, end: joinedEnd, color },
      ...others.map(range => ({ ...range, start: Math.max(range.start, joinedEnd) })).filter(isFilled),
    ]
    this.ranges.splice(first, behind - first, ...marked)
  }

  itemsAdded(position: number, count: number): void {
    for (let i = this.firstEndingFrom(position + 1); i < this.ranges.length; i++) {
      const { start, end, color } = this.ranges[i]!
      this.ranges[i] = { start: start >= position ? start + count : start, end: end + count, color }
    }
  }

  /**
   * Returns the index of the first range that ends at `position` or later. Searches from the end, where most changes
   * are, because there can be very many ranges.
   */
  private firstEndingFrom(position: number): number {
    return this.ranges.findLastIndex(({ end }) => end < position) + 1
  }

  itemsRemoved(position: number, count: number): void {
    const move = (edge: number): number => (edge <= position ? edge : Math.max(edge - count, position))
    this.ranges = this.ranges
      .map(({ start, end, color }) => ({ start: move(start), end: move(end), color }))
      .filter(isFilled)
  }
}

function isFilled({ start, end }: ColorRange): boolean {
  return start < end
}

function isSameColor(a: UserColor, b: UserColor): boolean {
  return a.r === b.r && a.g === b.g && a.b === b.b
}
