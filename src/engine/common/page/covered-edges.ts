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

/** Remembers the position of a view that scrolls while a panel covers it, so that it can return when the panel closes. */
export class ScrollBesidePanel {
  private last: { readonly from: Point; readonly to: Point; readonly selected: SelectedPlace | undefined } | undefined =
    undefined

  /**
   * Returns the scroll position that the view had before the panel opened. If the view has been scrolled since, that is
   * the current position.
   */
  startOf(scroll: Point): Point {
    const { from, to } = this.last ?? {}
    if (from && to && to.x === scroll.x && to.y === scroll.y) return from
    this.forget()
    return scroll
  }

  /**
   * Whether something else has been selected since the panel opened. It must stay visible when the view returns to its
   * position. False if the view has been scrolled since.
   */
  isNew({ x, y, page }: SelectedPlace): boolean {
    const { selected } = this.last ?? {}
    if (!selected) return false
    return (
      page !== selected.page || Math.abs(x - selected.x) > leastDistance || Math.abs(y - selected.y) > leastDistance
    )
  }

  /** Called when the view has scrolled because of the panel. */
  moved(from: Point, to: Point, selected: SelectedPlace | undefined): void {
    this.last = { from, to, selected: this.last?.selected ?? selected }
  }

  /** Called when the panel has closed, or when something else is shown. */
  forget(): void {
    this.last = undefined
  }
}
