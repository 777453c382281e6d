interface Size {
  readonly width: number
  readonly height: number
}

/** Largest font size of a single line, in points. */
const largestLine = 100
/** Largest font size of a text with several lines, in points. */
const largestText = 12
/** Smallest difference between the font sizes that are tried, in points. */
const step = 0.05

/**
 * Returns the text size, in points, at which a text fits into a field. `measured` is the size of the text when its text
 * size is `size`. A single line fills the height, unless it would be too long. Several lines are made smaller until all
 * of them fit, which is tested with `measure`.
 */
export function fitFontSize(
  size: number,
  measured: Size,
  room: Size,
  isMultiline: boolean,
  measure: (size: number) => Size,
): number {
  if (Math.min(measured.width, measured.height, room.width, room.height) < 0.001) return size
  if (!isMultiline) {
    const fitting = Math.min(
      (size * room.height * 0.9) / measured.height,
      largestLine,
      (size * room.width) / measured.width,
    )
    return Math.max(Math.floor(fitting * 100) / 100, 1)
  }
  let [fitting, tooLarge] = [1 / step, largestText / step + 1]
  while (tooLarge - fitting > 1) {
    const middle = (fitting + tooLarge) >> 1
    if (measure(middle * step).height <= room.height) fitting = middle
    else tooLarge = middle
  }
  return Math.round(fitting * step * 100) / 100
}
