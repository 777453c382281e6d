import { millimetresPerPixel } from '../../base/constants/units'
import { platform } from '../../base/platform'
import { onResetEngine } from '../../base/reset-engine'
import type { HitContext } from './path-hit-test'

/** Largest distance at which a press still hits a line, in layout pixels. */
const reach = { pointer: 6, finger: 20 } as const
const rotationHandleDistance = 30

/** Largest distance, in mm, at which a drawing still counts as not moved. */
export const movementTolerance = 0.001

/** Distances for hit tests, in mm on the page. They depend on the zoom, because they are constant on the screen. */
export const hitDistances = { outline: 0, rotationHandle: 0, pixel: 0 }

/**
 * Updates the hit distances. A view calls this before it looks for things at a point. `pixelSize` is the size of a
 * layout pixel in mm on the page.
 */
export function setHitDistances(pixelSize: number, isFinger: boolean): void {
  hitDistances.outline = (isFinger ? reach.finger : reach.pointer) * pixelSize
  setPixelSize(pixelSize)
}

/**
 * Updates only the distances that decide where handles are. A view can draw handles before anything has been pressed.
 */
export function setPixelSize(pixelSize: number): void {
  hitDistances.pixel = pixelSize
  hitDistances.rotationHandle = rotationHandleDistance * pixelSize
}

setHitDistances(millimetresPerPixel, false)

/** Runs one hit test with another distance for lines, for example for thick ones. */
export function withOutlineDistance<Result>(distance: number, test: () => Result): Result {
  const before = hitDistances.outline
  hitDistances.outline = distance
  try {
    return test()
  } finally {
    hitDistances.outline = before
  }
}

let context: HitContext | undefined

/**
 * Returns the shared canvas context that tests whether points are inside a path. Callers must not change its transform.
 */
export function getHitContext(): HitContext | undefined {
  return (context ??= platform.createCanvas(1, 1).getContext('2d') ?? undefined)
}

onResetEngine(() => {
  context = undefined
  setHitDistances(millimetresPerPixel, false)
})
