import type { RendererBase } from './renderer-base'

/** How far the control points of a quarter circle stand from its ends, as a share of the radius. */
const roundness = 0.5523

/** Begins a path, and closes it. */
export function traceCircle(renderer: RendererBase, x: number, y: number, radius: number): void {
  const reach = radius * roundness
  renderer.beginPath()
  renderer.moveTo(x + radius, y)
  renderer.curveTo(x + radius, y + reach, x + reach, y + radius, x, y + radius)
  renderer.curveTo(x - reach, y + radius, x - radius, y + reach, x - radius, y)
  renderer.curveTo(x - radius, y - reach, x - reach, y - radius, x, y - radius)
  renderer.curveTo(x + reach, y - radius, x + radius, y - reach, x + radius, y)
  renderer.closePath()
}
