/** Lengths in device pixels, but for those of the content, which are in layout pixels. */
interface TrackSizes {
  /** The bar from end to end. */
  readonly barLength: number
  /** Of each arrow; 0 when none are shown. */
  readonly arrowLength: number
  /** The visible length of the content. */
  readonly viewLength: number
  /** How far the content can scroll, in layout pixels. */
  readonly maximum: number
  readonly minThumbLength: number
  readonly maxThumbLength: number
  readonly pixelRatio: number
}

/** In device pixels of the bar. */
export interface Thumb {
  readonly length: number
  /** Where it begins when the content is at its start, and at its end. */
  readonly lowest: number
  readonly highest: number
  /** How far the content scrolls for each pixel of the thumb's way: both come to their ends together. */
  readonly amountPerPixel: number
}

export function computeThumb(sizes: TrackSizes): Thumb {
  const { barLength, arrowLength, viewLength, maximum, minThumbLength, maxThumbLength, pixelRatio } = sizes
  const track = Math.max(0, barLength - 2 * arrowLength)
  const share = viewLength / (maximum * pixelRatio + viewLength || 1)
  // Whole layout pixels, so that the thumb doesn't flicker between lengths.
  const visible = Math.ceil(Math.ceil((track * share) / pixelRatio) * pixelRatio)
  const length = Math.min(track, Math.max(Math.round(minThumbLength * pixelRatio), Math.min(visible, maxThumbLength)))
  const way = track - length
  return {
    length,
    lowest: arrowLength,
    highest: arrowLength + way,
    amountPerPixel: maximum / Math.max(1, way),
  }
}

/** Where the thumb begins when the content is scrolled that far. */
export function thumbStart({ lowest, highest, amountPerPixel }: Thumb, position: number): number {
  return Math.round(Math.min(highest, lowest + position / (amountPerPixel || 1)))
}
