/** Sizes of a scroll bar and its content, in device pixels unless noted. */
interface TrackSizes {
  /** Length of the whole bar, including its arrows. */
  readonly barLength: number
  /** Length of each arrow. 0 if none are shown. */
  readonly arrowLength: number
  /** Visible length of the content. */
  readonly viewLength: number
  /** Largest scroll position of the content, in layout pixels. */
  readonly maximum: number
  /** Smallest length of the thumb, in layout pixels. */
  readonly minThumbLength: number
  readonly maxThumbLength: number
  readonly pixelRatio: number
}

/** Length and range of a thumb, in device pixels of the bar. */
export interface Thumb {
  readonly length: number
  /** Start of the thumb when the content is at its beginning. */
  readonly lowest: number
  /** Start of the thumb when the content is scrolled to its end. */
  readonly highest: number
  /** Distance that the content scrolls for each pixel that the thumb moves, in layout pixels. */
  readonly amountPerPixel: number
}

export function computeThumb(sizes: TrackSizes): Thumb {
  const { barLength, arrowLength, viewLength, maximum, minThumbLength, maxThumbLength, pixelRatio } = sizes
  const track = Math.max(0, barLength - 2 * arrowLength)
  const share = viewLength / (maximum * pixelRatio + viewLength || 1)
  // The length is rounded to whole layout pixels so that the thumb doesn't flicker between two lengths.
  const visible = Math.ceil(Math.ceil((track * share) / pixelRatio) * pixelRatio)
  const length = Math.min(track, Math.max(Math.round(minThumbLength * pixelRatio), Math.min(visible, maxThumbLength)))
  const freeLength = track - length
  return {
    length,
    lowest: arrowLength,
    highest: arrowLength + freeLength,
    amountPerPixel: maximum / Math.max(1, freeLength),
  }
}

/** Returns the start of the thumb for a scroll position of the content. */
export function thumbStart({ lowest, highest, amountPerPixel }: Thumb, position: number): number {
  return Math.round(Math.min(highest, lowest + position / (amountPerPixel || 1)))
}
