import type { Point } from '../graphics/matrix-2d'

/** Parts of a view that a panel covers: their sizes at the edges, in layout pixels. */
export interface CoveredEdges {
  readonly left: number
  readonly right: number
  readonly bottom: number
}

export const uncovered: CoveredEdges = { left: 0, right: 0, bottom: 0 }

interface CoveredView {
  readonly size: { readonly width: number; readonly height: number }
  readonly covered: CoveredEdges
}

/** Returns the size of the part of a view that no panel covers, in layout pixels. */
export function openSizeOf({ size, covered }: CoveredView): { readonly width: number; readonly height: number } {
  return {
    width: Math.max(size.width - covered.left - covered.right, 0),
    height: Math.max(size.height - covered.bottom, 0),
  }
}

/** Returns the edges as whole pixels that are at least 0. */
export function validEdges({ left, right, bottom }: CoveredEdges): CoveredEdges {
  const valid = (length: number): number => (Number.isFinite(length) ? Math.max(Math.round(length), 0) : 0)
  return { left: valid(left), right: valid(right), bottom: valid(bottom) }
}

export function isAnyCovered({ left, right, bottom }: CoveredEdges): boolean {
  return left > 0 || right > 0 || bottom > 0
}

export function areSameEdges(one: CoveredEdges, other: CoveredEdges): boolean {
  return one.left === other.left && one.right === other.right && one.bottom === other.bottom
}

/** Place of the selection on its page, or in a view that is at the position to which it returns. */
interface SelectedPlace extends Point {
  readonly page?: number
}

/** Smallest distance between two places that don't count as one, in the unit of the places. */
const leastDistance = 1

const isSamePlace = (one: SelectedPlace, other: SelectedPlace): boolean =>
  one.page === other.page && Math.abs(one.x - other.x) <= leastDistance && Math.abs(one.y - other.y) <= leastDistance

/** View that a panel can cover. */
interface ViewBesidePanel<Place extends SelectedPlace> {
  getScroll(): Point
  scrollTo(scroll: Point): void
  findSelected(): Place | undefined
  /** Scrolls `selected` into the part that isn't covered. Without it, the view only adapts to its new size. */
  show(selected: Place | undefined): void
}

/** Keeps the selection visible while a panel covers a part of a view. */
export class ScrollBesidePanel {
  private last: { readonly from: Point; readonly to: Point; readonly selected: SelectedPlace | undefined } | undefined =
    undefined

  /**
   * Called when a panel covers other parts of the view than before. The view returns to its position before the panel
   * opened, unless it has been scrolled in another way since. From there, it scrolls to the selection while it is
   * covered, and after the panel has closed only to what has been selected beside the panel.
   */
  coverChanged<Place extends SelectedPlace>(isCovered: boolean, view: ViewBesidePanel<Place>): void {
    const scroll = view.getScroll()
    const last = this.lastAt(scroll)
    const from = last?.from ?? scroll
    view.scrollTo(from)
    const selected = view.findSelected()
    const isNew = selected && last?.selected && !isSamePlace(selected, last.selected)
    view.show(isCovered || isNew ? selected : undefined)
    this.last = isCovered ? { from, to: view.getScroll(), selected: last?.selected ?? selected } : undefined
  }

  /** Returns the position to which a view at the position `scroll` returns when the panel closes. */
  positionWithoutPanel(scroll: Point): Point {
    return this.lastAt(scroll)?.from ?? scroll
  }

  /** Returns the last change, unless the view has been scrolled in another way since. */
  private lastAt({ x, y }: Point): typeof this.last {
    return this.last?.to.x === x && this.last.to.y === y ? this.last : undefined
  }

  /** Called when something else is shown. */
  forget(): void {
    this.last = undefined
  }
}
