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

/** Remembers the position of a view that scrolls while a panel covers it, so that it can return when the panel closes. */
export class ScrollBesidePanel {
  private last: { readonly from: Point; readonly to: Point } | undefined = undefined

  /**
   * Returns the scroll position that the view had before the panel opened. If the view has been scrolled since, that is
   * the current position.
   */
  startOf(scroll: Point): Point {
    const { from, to } = this.last ?? {}
    return from && to && to.x === scroll.x && to.y === scroll.y ? from : scroll
  }

  /** Called when the view has scrolled because of the panel. */
  moved(from: Point, to: Point): void {
    this.last = { from, to }
  }

  /** Called when the panel has closed, or when something else is shown. */
  forget(): void {
    this.last = undefined
  }
}
