import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import type { ScrollerState } from './touch-scroller'

/** In the document's units, on one of its pages where it has any. */
export interface DocumentPoint extends Point {
  readonly page?: number
}

export interface DocumentRect extends DocumentPoint {
  readonly width: number
  readonly height: number
}

/** The first and the last position of a selection, each as high as its line. */
export interface SelectionBounds {
  readonly start?: DocumentRect
  readonly end?: DocumentRect
  readonly page?: number
}

/** What the context menu is for; at most one member is there. */
export interface SelectionInfo {
  target?: DocumentPoint
  selection?: { x1: number; y1: number; page1: number; x2: number; y2: number; page2: number }
  object?: { x: number; y: number; right: number; bottom: number; page: number }
}

export interface ScrollArea {
  readonly x?: readonly [from: number, to: number]
  readonly y?: readonly [from: number, to: number]
}

/** What a context menu opens for. */
export const TouchMenuKind = { None: 0, Cursor: 1, Text: 2, Object: 3 } as const
export type TouchMenuKind = (typeof TouchMenuKind)[keyof typeof TouchMenuKind]

type Transform = Pick<Matrix2D, 'mapX' | 'mapY'>

/**
 * Stands between the touch manager and an editor: answers what is selected and where, and carries out gestures. What an
 * editor does not override, it does not have. Points on the screen are in pixels of the touched element.
 */
export abstract class MobileTouchDelegateBase {
  /**
   * A press at a point of the screen, as with a mouse. The pointer state has taken the event already, here and in the two
   * that follow.
   */
  abstract pointerDown(event: PointerEvent, point: Point): void
  abstract pointerMove(event: PointerEvent, point: Point): void
  abstract pointerUp(event: PointerEvent, point: Point): void
  /** The web view has taken the finger away: the press is to end as if there had been none. */
  abstract pointerCancel(): void
  abstract scrollByOffset(state: ScrollerState): void

  /** A finger has taken the handle at the selection's start (1) or end (2); the other end stays where it is. */
  grabHandle(_handle: 1 | 2): void {}

  /** The grabbed end of the selection goes to this point, also past the other end. */
  moveHandle(_point: Point): void {}

  /** Between which places, in pixels, a dragged handle scrolls the view of this size. A direction that is missing rests. */
  getScrollArea({ width, height }: { readonly width: number; readonly height: number }): ScrollArea {
    return { x: [0, width], y: [0, height] }
  }

  /** In per cent. */
  getZoom(): number {
    return 100
  }

  /** What is seen at `from` comes to `to`. */
  setZoom(_zoom: number, _from: Point, _to: Point): void {}

  hasSelection(): boolean {
    return false
  }

  getCaret(): DocumentPoint | undefined {
    return undefined
  }

  /** From the text that holds the caret to its page. */
  getTextTransform(): Transform | undefined {
    return undefined
  }

  getSelectionBounds(): SelectionBounds | undefined {
    return undefined
  }

  /** From the selected text to its page. */
  getSelectionTransform(): Transform | undefined {
    return undefined
  }

  getSelectedObject(): { left: number; top: number; right: number; bottom: number; page: number } | undefined {
    return undefined
  }

  toScreen({ x, y }: DocumentPoint): Point {
    return { x, y }
  }

  fillSelectionInfo(info: SelectionInfo): void {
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

  /** Where the menu points at; of kind `None` when there is nothing to open it for. */
  getContextMenuPosition(): Point & { kind: TouchMenuKind } {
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
    if (!caret) return { x: 0, y: 0, kind: TouchMenuKind.None }
    return { ...this.toScreen(transformed(caret, this.getTextTransform())), kind: TouchMenuKind.Cursor }
  }

  /** The upper corner where the selection begins and the lower one where it ends, on their pages. */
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

/** The middle between two points, at the height of the first. */
function between(first: Point, last: Point, kind: TouchMenuKind): Point & { kind: TouchMenuKind } {
  return { x: (first.x + last.x) >> 1, y: first.y, kind }
}
