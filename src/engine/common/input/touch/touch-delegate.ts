import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import type { ScrollerState } from './touch-scroller'

/** A point in the document's units, with its page if the document has pages. */
export interface DocumentPoint extends Point {
  readonly page?: number
}

export interface DocumentRect extends DocumentPoint {
  readonly width: number
  readonly height: number
}

/** First and last position of a selection, each as high as its line. */
export interface SelectionBounds {
  readonly start?: DocumentRect
  readonly end?: DocumentRect
  readonly page?: number
}

/** Target of the context menu. At most one member is set. */
export interface MenuTarget {
  target?: DocumentPoint
  selection?: { x1: number; y1: number; page1: number; x2: number; y2: number; page2: number }
  object?: { x: number; y: number; right: number; bottom: number; page: number }
}

/**
 * Range on each axis, in pixels, near whose ends a dragged handle scrolls the view. An axis without a range doesn't
 * scroll.
 */
export interface ScrollArea {
  readonly x?: readonly [from: number, to: number]
  readonly y?: readonly [from: number, to: number]
}

/** Kinds of targets that a context menu opens for. */
export const TouchMenuKind = { None: 0, Cursor: 1, Text: 2, Object: 3 } as const
export type TouchMenuKind = (typeof TouchMenuKind)[keyof typeof TouchMenuKind]

/** Upper end of what a context menu belongs to, horizontally in its middle. */
export interface MenuPlace extends Point {
  /** Height of the selection or the caret below the point. */
  readonly height: number
  readonly kind: TouchMenuKind
}

type Transform = Pick<Matrix2D, 'mapX' | 'mapY'>

/**
 * Connects the touch manager to an editor: provides the selection and performs gestures. Editors override only what
 * they support. Screen points are in pixels of the touched element.
 */
export abstract class MobileTouchDelegateBase {
  /**
   * Handles a press at a point of the screen, like one with a mouse. The pointer state is already updated, also for
   * pointerMove() and pointerUp().
   */
  abstract pointerDown(event: PointerEvent, point: Point): void
  abstract pointerMove(event: PointerEvent, point: Point): void
  abstract pointerUp(event: PointerEvent, point: Point): void
  /**
   * Called when a press must end without any effect, for example because the finger scrolls or the web view has taken
   * over the touch.
   */
  abstract pointerCancel(): void
  abstract scrollByOffset(state: ScrollerState): void

  /** Called when a finger has grabbed the handle at one end of the selection. The other end stays fixed. */
  grabHandle(_handle: 'start' | 'end'): void {}

  /** Moves the grabbed end of the selection to a point, which can be beyond the other end. */
  moveHandle(_point: Point): void {}

  /** Returns the range near whose ends a dragged handle scrolls a view of the given size. */
  getScrollArea({ width, height }: { readonly width: number; readonly height: number }): ScrollArea {
    return { x: [0, width], y: [0, height] }
  }

  /** Returns the zoom in per cent. */
  getZoom(): number {
    return 100
  }

  /** Sets the zoom in per cent and moves the content that is at `from` to `to`. */
  setZoom(_zoom: number, _from: Point, _to: Point): void {}

  hasSelection(): boolean {
    return false
  }

  getCaret(): DocumentRect | undefined {
    return undefined
  }

  /** Returns the transform from the text with the caret to its page, or undefined if both have the same coordinates. */
  getTextTransform(): Transform | undefined {
    return undefined
  }

  getSelectionBounds(): SelectionBounds | undefined {
    return undefined
  }

  /** Returns the transform from the selected text to its page, or undefined if both have the same coordinates. */
  getSelectionTransform(): Transform | undefined {
    return undefined
  }

  getSelectedObject(): { left: number; top: number; right: number; bottom: number; page: number } | undefined {
    return undefined
  }

  toScreen({ x, y }: DocumentPoint): Point {
    return { x, y }
  }

  fillSelectionInfo(info: MenuTarget): void {
    delete info.target
    delete info.selection
    delete info.object
    const caret = this.getCaret()
    const ends = this.getSelectionEnds()
    const object = this.getSelectedObject()
    if (caret && !this.hasSelection()) {
      info.target = transformed(caret, this.getTextTransform())
    } else if (ends) {
      const { start, end } = ends
      info.selection = { x1: start.x, y1: start.y, page1: start.page ?? 0, x2: end.x, y2: end.y, page2: end.page ?? 0 }
    } else if (object) {
      const { left, top, right, bottom, page } = object
      info.object = { x: left, y: top, right, bottom, page }
    }
  }

  /** Returns the place that the context menu belongs to. `kind` is `None` if there is nothing to open it for. */
  getContextMenuPosition(): MenuPlace {
    const object = this.getSelectedObject()
    if (object) {
      const { left, top, right, bottom, page } = object
      return between(
        this.toScreen({ x: left, y: top, page }),
        this.toScreen({ x: right, y: bottom, page }),
        TouchMenuKind.Object,
      )
    }
    const ends = this.getSelectionEnds()
    if (ends) return between(this.toScreen(ends.start), this.toScreen(ends.end), TouchMenuKind.Text)
    const caret = this.hasSelection() ? undefined : this.getCaret()
    if (!caret) return { x: 0, y: 0, height: 0, kind: TouchMenuKind.None }
    const transform = this.getTextTransform()
    const { x, y, height, page } = caret
    return between(
      this.toScreen(transformed(caret, transform)),
      this.toScreen(transformed({ x, y: y + height, page }, transform)),
      TouchMenuKind.Cursor,
    )
  }

  /**
   * Returns the upper corner of the selection's start and the lower corner of its end, on their pages. Returns
   * undefined if nothing is selected.
   */
  getSelectionEnds(bounds = this.getSelectionBounds()): { start: DocumentPoint; end: DocumentPoint } | undefined {
    const { start, end } = bounds ?? {}
    if (!start || !end) return undefined
    const transform = this.getSelectionTransform()
    return {
      start: transformed(start, transform),
      end: transformed({ x: end.x + end.width, y: end.y + end.height, page: end.page }, transform),
    }
  }
}

function transformed({ x, y, page }: DocumentPoint, transform: Transform | undefined): DocumentPoint {
  return transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y), page } : { x, y, page }
}

/** Returns a place that is horizontally half-way between two points, and reaches from the upper to the lower one. */
function between(first: Point, last: Point, kind: TouchMenuKind): MenuPlace {
  const y = Math.min(first.y, last.y)
  return { x: (first.x + last.x) >> 1, y, height: Math.max(first.y, last.y) - y, kind }
}

/** Returns the part of a menu's place that is inside a view, or the closest point of the view. */
export function menuPlaceWithin(
  { x, y, height, kind }: MenuPlace,
  view: { readonly width: number; readonly height: number },
): MenuPlace {
  const top = Math.max(0, Math.min(y, view.height))
  const bottom = Math.max(0, Math.min(y + height, view.height))
  return { x: Math.max(0, Math.min(x, view.width)), y: top, height: bottom - top, kind }
}
