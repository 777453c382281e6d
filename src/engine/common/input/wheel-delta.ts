/** What wheel events carry beside the standard distances, where they carry it. */
export interface WheelInput {
  /** 120 for each notch, upwards positive. */
  readonly wheelDelta?: number
  readonly wheelDeltaX?: number
  readonly wheelDeltaY?: number
  /** Three lines for each notch, downwards positive. */
  readonly detail?: number
  readonly axis?: number
  readonly HORIZONTAL_AXIS?: number
}

export interface WheelOptions {
  /** A slanted turn scrolls in both directions. */
  bothAxes?: boolean
  horizontal?: boolean
  /** Of a slanted turn only the greater distance counts; otherwise the horizontal one wins. */
  dominantAxis?: boolean
}

/** Scroll units for each notch of a wheel. */
const NOTCH = 45

/** How far a turn of the wheel scrolls, in whole units; down and right are positive. */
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
  // A negative zero would differ from zero where values are compared.
  return { x: x + 0, y: y + 0 }
}

const turned = (delta: number | undefined) => (-NOTCH * finite(delta)) / 120

const finite = (value: number | undefined) => (Number.isFinite(value) ? Number(value) : 0)
