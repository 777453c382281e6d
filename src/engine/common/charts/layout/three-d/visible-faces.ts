import type { Point3D } from '../chart-space'

const difference = (a: Point3D, b: Point3D): Point3D => ({ x: a.x - b.x, y: a.y - b.y, z: a.z - b.z })

const dot = (a: Point3D, b: Point3D): number => a.x * b.x + a.y * b.y + a.z * b.z

/** Returns a vector that is perpendicular to the plane through the three points. */
function normalOf(a: Point3D, b: Point3D, c: Point3D): Point3D {
  const [p, q] = [difference(b, a), difference(c, a)]
  return { x: p.y * q.z - p.z * q.y, y: p.z * q.x - p.x * q.z, z: p.x * q.y - p.y * q.x }
}

/**
 * Whether a face of a convex body is turned towards the viewer. The face is given by three points. `inside` is any
 * point in the body.
 */
export function isFaceVisible(
  [a, b, c]: readonly [Point3D, Point3D, Point3D],
  inside: Point3D,
  viewer: Point3D,
): boolean {
  const normal = normalOf(a, b, c)
  const [toInside, toViewer] = [dot(normal, difference(inside, a)), dot(normal, difference(viewer, a))]
  return toInside === 0 ? toViewer !== 0 : toInside < 0 !== toViewer < 0
}

/**
 * Returns the distance between the viewer and an object from `a` to `b`, measured along one axis. 0 if the viewer is
 * between them.
 */
export function distanceAlong(a: number, b: number, viewer: number): number {
  return Math.max(0, Math.min(a, b) - viewer, viewer - Math.max(a, b))
}
