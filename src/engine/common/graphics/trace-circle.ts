import type { RendererBase } from './renderer-base'

/** Distance of the control points of a quarter circle from its ends, relative to the radius. */
const roundness = 0.5523

/** Begins a path that is a closed circle. */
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
