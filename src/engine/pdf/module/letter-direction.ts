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
