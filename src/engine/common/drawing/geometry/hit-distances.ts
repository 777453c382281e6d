import { millimetresPerPixel } from '../../base/constants/units'
import { platform } from '../../base/platform'
import { onResetEngine } from '../../base/reset-engine'
import type { HitContext } from './path-hit-test'

/** In layout pixels: how near to a line a press still means it. */
const reach = { pointer: 6, finger: 20 } as const
const rotationHandleDistance = 30

/** Drawings that moved by less have not moved. In mm. */
export const movementTolerance = 0.001

/** How near something has to be to count as hit, in mm on the page: what is the same on the screen differs with the zoom. */
export const hitDistances = { outline: 0, rotationHandle: 0, pixel: 0 }

/** A view calls this before it asks what lies under a point. `pixelSize` is that of a layout pixel, in mm on the page. */
export function setHitDistances(pixelSize: number, isFinger: boolean): void {
  hitDistances.outline = (isFinger ? reach.finger : reach.pointer) * pixelSize
  hitDistances.pixel = pixelSize
  hitDistances.rotationHandle = rotationHandleDistance * pixelSize
}

setHitDistances(millimetresPerPixel, false)

/** Runs one test in which lines are hit from further away, such as thick ones. */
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

/** The context that tells whether points lie inside of paths. All share it, so nobody changes its transform. */
export function getHitContext(): HitContext | undefined {
  return (context ??= platform.createCanvas(1, 1).getContext('2d') ?? undefined)
}

onResetEngine(() => {
  context = undefined
  setHitDistances(millimetresPerPixel, false)
})
