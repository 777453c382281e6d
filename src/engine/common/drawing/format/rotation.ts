const fullTurn = 2 * Math.PI

/** Turned by so many radians, a box is still rather as wide as it was than as high. */
export function isNormalRotation(rotation: number): boolean {
  const turn = ((rotation % fullTurn) + fullTurn) % fullTurn
  const eighths = turn / (fullTurn / 8)
  return eighths < 1 || eighths >= 7 || (eighths >= 3 && eighths < 5)
}
