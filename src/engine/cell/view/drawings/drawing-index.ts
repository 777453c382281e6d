import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import type { PageArea } from '../../../common/graphics/renderer-base'
import { anchorOf, type SheetDrawings } from '../../model/drawings/sheet-drawings'

/** Distance, in mm, by which lines, shadows and the tips of callouts can extend beyond the box of a drawing. */
const margin = 15

/** Returns the distance, in mm, by which a drawing can extend beyond its box. Text counts once it has been laid out. */
function reachOf({ bounds, boundsWithText: all }: GraphicObjectBase): number {
  const { left, top, right, bottom } = bounds
  return Math.max(margin, left - all.left, top - all.top, all.right - right, all.bottom - bottom)
}

/** Finds the drawings in a part of the sheet without checking all of them. */
export class DrawingIndex {
  private readonly drawings: SheetDrawings
  private version = -1
  /** Drawings sorted by their upper edges. */
  private sorted: readonly Entry[] = []
  /** Largest lower edge in each subtree of the sorted list. The root of a subtree is its middle entry. */
  private lowest = new Float64Array(0)
  /** Result of `reachOf` for each drawing when the list was sorted. */
  private reaches: ReadonlyMap<GraphicObjectBase, number> = new Map()

  constructor(drawings: SheetDrawings) {
    this.drawings = drawings
  }

  /** Returns the drawings in an area, from back to front. */
  findIn({ left, top, right, bottom }: PageArea): readonly GraphicObjectBase[] {
    this.refresh()
    const found: Entry[] = []
    const search = (first: number, end: number): void => {
      if (first >= end) return
      const middle = (first + end) >> 1
      const entry = this.sorted[middle]!
      if (this.lowest[middle]! < top) return
      search(first, middle)
      if (entry.top > bottom) return
      if (entry.bottom >= top && entry.right >= left && entry.left <= right) found.push(entry)
      search(middle + 1, end)
    }
    search(0, this.sorted.length)
    return found.sort((one, other) => one.order - other.order).map(({ drawing }) => drawing)
  }

  /** Called when a drawing has been laid out. Its text can extend farther beyond its box than before. */
  onLaidOut(drawing: GraphicObjectBase): void {
    if (reachOf(drawing) > (this.reaches.get(drawing) ?? Infinity)) this.version = -1
  }

  private refresh(): void {
    const { anchorsVersion, list } = this.drawings
    if (this.version === anchorsVersion) return
    this.version = anchorsVersion
    this.sorted = list.map(entryOf).sort((one, other) => one.top - other.top)
    this.lowest = new Float64Array(this.sorted.length)
    this.measure(0, this.sorted.length)
    this.reaches = new Map(list.map(drawing => [drawing, reachOf(drawing)]))
  }

  private measure(first: number, end: number): number {
    if (first >= end) return -Infinity
    const middle = (first + end) >> 1
    const below = Math.max(this.measure(first, middle), this.measure(middle + 1, end))
    return (this.lowest[middle] = Math.max(this.sorted[middle]!.bottom, below))
  }
}

interface Entry extends PageArea {
  readonly drawing: GraphicObjectBase
  readonly order: number
}

function entryOf(drawing: GraphicObjectBase, order: number): Entry {
  const { x, y, width, height } = anchorOf(drawing).boundsFromCells()
  // A rotated drawing stays within a circle around its centre.
  const turn = drawing.props.spPr.xfrm.rot ? Math.hypot(width, height) / 2 : 0
  const reach = reachOf(drawing)
  const reachX = Math.max(0, turn - width / 2) + reach
  const reachY = Math.max(0, turn - height / 2) + reach
  return {
    drawing,
    order,
    left: x - reachX,
    right: x + width + reachX,
    top: y - reachY,
    bottom: y + height + reachY,
  }
}
