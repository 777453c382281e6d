/** First four numbers of the text matrix of a letter. */
type TextMatrix = ArrayLike<number>

/**
 * Returns the direction in which the line of a letter runs: its clockwise rotation in radians. A font size below zero
 * turns the letter by another half turn.
 */
export function letterDirection(matrix: TextMatrix, fontSize: number): number {
  return Math.atan2(-matrix[1]!, matrix[0]!) + (fontSize < 0 ? Math.PI : 0)
}

/**
 * Returns how far the top of a letter is shifted along its baseline, as a share of the letter's height. It is above zero
 * for artificial italics.
 */
export function letterLean(matrix: TextMatrix): number {
  const [a, b, c, d] = [matrix[0]!, matrix[1]!, matrix[2]!, matrix[3]!]
  return (a * c + b * d) / (a * d - b * c || 1)
}

/**
 * Returns the height of a slanted letter. Its upright box has the sides `boxWidth` and `boxHeight` and is larger than the
 * letter. `width` is the width of the letter along its baseline, and `sine` is that of its clockwise rotation.
 */
export function letterHeight(
  [boxWidth, boxHeight]: readonly [number, number],
  width: number,
  [cosine, sine]: readonly [number, number],
  lean: number,
): number {
  // Extents of the side of a letter, as shares of its height.
  const [across, upright] = [Math.abs(sine + lean * cosine), Math.abs(cosine - lean * sine)]
  return across > upright
    ? (boxWidth - width * Math.abs(cosine)) / across
    : (boxHeight - width * Math.abs(sine)) / upright
}
