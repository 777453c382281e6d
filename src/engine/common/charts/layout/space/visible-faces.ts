import type { Point3D } from '../chart-space'

const difference = (a: Point3D, b: Point3D): Point3D => ({ x: a.x - b.x, y: a.y - b.y, z: a.z - b.z })

const dot = (a: Point3D, b: Point3D): number => a.x * b.x + a.y * b.y + a.z * b.z

/** Upright on the plane of three points. */
function normalOf(a: Point3D, b: Point3D, c: Point3D): Point3D {
  const [p, q] = [difference(b, a), difference(c, a)]
  return { x: p.y * q.z - p.z * q.y, y: p.z * q.x - p.x * q.z, z: p.x * q.y - p.y * q.x }
}

/** The face of a body turns towards the viewer. `inside`: any point in the body, which has no dents. */
export function isFaceVisible(
  [a, b, c]: readonly [Point3D, Point3D, Point3D],
  inside: Point3D,
  viewer: Point3D,
): boolean {
  const normal = normalOf(a, b, c)
  const [toInside, toViewer] = [dot(normal, difference(inside, a)), dot(normal, difference(viewer, a))]
  return toInside === 0 ? toViewer !== 0 : toInside < 0 !== toViewer < 0
}

/** How far away something is that reaches from `a` to `b`, seen from `viewer` along that direction alone. */
export function distanceAlong(a: number, b: number, viewer: number): number {
  return Math.max(0, Math.min(a, b) - viewer, viewer - Math.max(a, b))
}
