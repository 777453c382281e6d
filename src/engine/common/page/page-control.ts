import { millimetresPerPixel } from '../base/constants/units'

/** Distances from the edges of the parent, in mm. If an edge has no distance, a size can be given instead. */
interface ControlPlace {
  readonly left?: number
  readonly top?: number
  readonly right?: number
  readonly bottom?: number
  readonly width?: number
  readonly height?: number
}

export interface ControlRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

const noRect: ControlRect = { left: 0, top: 0, right: 0, bottom: 0 }

/** Element of the page that is positioned by its distances from the edges of its parent. */
export class PageControl {
  readonly element: HTMLElement
  readonly children: readonly PageControl[]
  place: ControlPlace
  isShown = true
  /** Position in the parent after the last layout, in mm. */
  rect: ControlRect = noRect

  constructor(element: HTMLElement, place: ControlPlace = {}, children: readonly PageControl[] = []) {
    this.element = element
    this.place = place
    this.children = children
  }

  /** Size in whole layout pixels. */
  get size(): { readonly width: number; readonly height: number } {
    const { left, top, right, bottom } = inPixels(this.rect)
    return { width: right - left, height: bottom - top }
  }

  /**
   * Lays out everything inside the control for a size in mm. All positions are computed before any is written, so that
   * the browser does only one layout.
   */
  layOut(width: number, height: number): void {
    this.rect = { left: 0, top: 0, right: width, bottom: height }
    this.computeChildren()
    this.writeChildren()
  }

  private computeChildren(): void {
    const width = this.rect.right - this.rect.left
    const height = this.rect.bottom - this.rect.top
    for (const child of this.children) {
      const { place } = child
      const [left, right] = edges(place.left, place.right, place.width, width)
      const [top, bottom] = edges(place.top, place.bottom, place.height, height)
      child.rect = child.isShown ? { left, top, right, bottom } : noRect
      child.computeChildren()
    }
  }

  private writeChildren(): void {
    for (const { element, rect, isShown } of this.children) {
      const { left, top, right, bottom } = inPixels(rect)
      const { style } = element
      style.display = isShown ? '' : 'none'
      if (!isShown) continue
      style.left = `${left}px`
      style.top = `${top}px`
      style.width = `${right - left}px`
      style.height = `${bottom - top}px`
    }
    for (const child of this.children) child.writeChildren()
  }
}

/** Returns the edges of a control in one direction. A control without any distances and sizes fills its parent. */
function edges(
  start: number | undefined,
  end: number | undefined,
  size: number | undefined,
  length: number,
): readonly [start: number, end: number] {
  if (size === undefined) return [start ?? 0, Math.max(length - (end ?? 0), start ?? 0)]
  if (start === undefined && end !== undefined) return [length - end - size, length - end]
  return [start ?? 0, (start ?? 0) + size]
}

function inPixels({ left, top, right, bottom }: ControlRect): ControlRect {
  const pixels = (length: number): number => Math.round(length / millimetresPerPixel)
  return { left: pixels(left), top: pixels(top), right: pixels(right), bottom: pixels(bottom) }
}
