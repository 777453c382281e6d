/** Non-standard properties of wheel events. Each web view has only some of them. */
export interface WheelInput {
  /** 120 for each notch, positive upwards. */
  readonly wheelDelta?: number
  readonly wheelDeltaX?: number
  readonly wheelDeltaY?: number
  /** 3 for each notch (three lines), positive downwards. */
  readonly detail?: number
  readonly axis?: number
  readonly HORIZONTAL_AXIS?: number
}

export interface WheelOptions {
  /** Whether a diagonal turn scrolls in both directions. */
  bothAxes?: boolean
  horizontal?: boolean
  /** Whether only the greater distance of a diagonal turn counts. Otherwise the horizontal distance is used. */
  dominantAxis?: boolean
}

/** Distance scrolled for each notch of the wheel, in scroll units. */
const NOTCH = 45

/** Returns how far a turn of the wheel scrolls, in whole scroll units. Down and right are positive. */
export function normalizeWheelDelta(event: WheelInput, options: WheelOptions): { x: number; y: number } {
  const base = turned(event.wheelDelta) || (NOTCH * finite(event.detail)) / 3
  let y = event.wheelDeltaY === undefined ? base : turned(event.wheelDeltaY)
  let x = 0
  if (options.horizontal) {
    x = turned(event.wheelDeltaX)
    if (event.axis !== undefined && event.axis === event.HORIZONTAL_AXIS) {
      y = 0
      x ||= base
    }
  }
  x = Math.trunc(x)
  y = Math.trunc(y)
  if (!options.bothAxes) {
    const isVertical = options.dominantAxis ? Math.abs(y) >= Math.abs(x) : x === 0
    if (isVertical) x = 0
    else y = 0
  }
  // Adding 0 turns -0 into 0, which matters where values are compared.
  return { x: x + 0, y: y + 0 }
}

const turned = (delta: number | undefined) => (-NOTCH * finite(delta)) / 120

const finite = (value: number | undefined) => (Number.isFinite(value) ? Number(value) : 0)
