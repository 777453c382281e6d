import type { PageHighlight } from './highlights'

// In mm.
const defaultSize = { width: 210, height: 297 }
const largestSide = 20_000

/** A page as the view knows it. */
export class ShownPage {
  readonly index: number
  /** In mm. */
  width = defaultSize.width
  height = defaultSize.height
  /** At the present zoom, in whole layout pixels, at least one. */
  pixelWidth = 1
  pixelHeight = 1
  /** Its upper edge in the stack of all pages. */
  top = 0
  highlights: readonly PageHighlight[] = []

  constructor(index: number) {
    this.index = index
  }

  /** Layout pixels for each millimetre, as its picture has them. */
  get scaleX(): number {
    return this.width > 0 ? this.pixelWidth / this.width : 1
  }

  get scaleY(): number {
    return this.height > 0 ? this.pixelHeight / this.height : 1
  }

  /** False when it had this size already. */
  setSize(width: number, height: number): boolean {
    const [before, beforeHeight] = [this.width, this.height]
    this.width = usable(width, defaultSize.width)
    this.height = usable(height, defaultSize.height)
    return this.width !== before || this.height !== beforeHeight
  }
}

/** Documents can state any size. */
function usable(length: number, otherwise: number): number {
  return Number.isFinite(length) && length >= 0 ? Math.min(length, largestSide) : otherwise
}
