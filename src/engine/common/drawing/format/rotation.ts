export const fullTurn = 2 * Math.PI

/** Converts an angle in radians to the range from 0 to less than a full turn. */
export function normalizeAngle(angle: number): number {
  const turned = angle % fullTurn
  const normal = turned < 0 ? turned + fullTurn : turned
  // Adding a full turn to a tiny negative angle can be rounded to exactly a full turn.
  return normal < fullTurn ? normal : 0
}

/**
 * Whether a box keeps its orientation when it is rotated by `rotation` radians, so that its width remains closer to
 * horizontal than to vertical.
 */
export function isNormalRotation(rotation: number): boolean {
  const eighths = normalizeAngle(rotation) / (fullTurn / 8)
  return eighths < 1 || eighths >= 7 || (eighths >= 3 && eighths < 5)
}

/**
 * Whether two numbers are equal within a tolerance. It is absolute for numbers up to 1 and relative for larger ones.
 */
export function nearlyEqual(a: number, b: number, tolerance = 1e-6): boolean {
  return Math.abs(a - b) <= tolerance * Math.max(1, Math.abs(a), Math.abs(b))
}
