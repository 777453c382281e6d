import type { PageHighlight } from './highlights'

/** Size of a page that has no usable one, in mm. */
const defaultSize = { width: 210, height: 297 }
/** Largest width and height of a page, in mm. */
const largestSide = 20_000

/** Page as the view knows it. */
export class ShownPage {
  readonly index: number
  /** Width, in mm. */
  width = defaultSize.width
  /** Height, in mm. */
  height = defaultSize.height
  /** Width at the current zoom, in whole layout pixels. At least 1. */
  pixelWidth = 1
  /** Height at the current zoom, in whole layout pixels. At least 1. */
  pixelHeight = 1
  /** Upper edge in the stack of all pages, in layout pixels. */
  top = 0
  highlights: readonly PageHighlight[] = []

  constructor(index: number) {
    this.index = index
  }

  /** Horizontal scale of the page's picture, in layout pixels per mm. */
  get scaleX(): number {
    return this.width > 0 ? this.pixelWidth / this.width : 1
  }

  /** Vertical scale of the page's picture, in layout pixels per mm. */
  get scaleY(): number {
    return this.height > 0 ? this.pixelHeight / this.height : 1
  }

  /** Sets the size, in mm. Returns false if the page already had this size. */
  setSize(width: number, height: number): boolean {
    const [before, beforeHeight] = [this.width, this.height]
    this.width = usable(width, defaultSize.width)
    this.height = usable(height, defaultSize.height)
    return this.width !== before || this.height !== beforeHeight
  }
}

/**
 * Returns a length that is possible for a page, because documents can contain any size. Too large lengths are limited,
 * and invalid ones are replaced by `otherwise`.
 */
function usable(length: number, otherwise: number): number {
  return Number.isFinite(length) && length >= 0 ? Math.min(length, largestSide) : otherwise
}
