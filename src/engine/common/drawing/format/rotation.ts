export const fullTurn = 2 * Math.PI

/** In radians, from 0 up to a full turn. */
export function normalizeAngle(angle: number): number {
  const turned = angle % fullTurn
  const normal = turned < 0 ? turned + fullTurn : turned
  // A tiny negative angle is rounded up to the full turn.
  return normal < fullTurn ? normal : 0
}

/** Turned by so many radians, a box is still rather as wide as it was than as high. */
export function isNormalRotation(rotation: number): boolean {
  const eighths = normalizeAngle(rotation) / (fullTurn / 8)
  return eighths < 1 || eighths >= 7 || (eighths >= 3 && eighths < 5)
}

/** The tolerance is a length for numbers up to 1, and a part of larger ones. */
export function nearlyEqual(a: number, b: number, tolerance = 1e-6): boolean {
  return Math.abs(a - b) <= tolerance * Math.max(1, Math.abs(a), Math.abs(b))
}
