/**
 * Touch timing that the app around the page measures. If it is missing, the click counter recognises double taps. Times
 * are in milliseconds.
 */
interface TapTiming {
  /** `time` is that of the event, because a busy page receives events late. */
  cell_onTouchStart(time?: number): void
  cell_onTouchEnd(time?: number): void
  /** Whether a touch that began while typing has selected another cell, so that typing continues there. */
  cell_shouldRefocusOnSelection(windowMs?: number): boolean
  cell_isDoubleClick(maxMs?: number): boolean
}

let timing: TapTiming | undefined

export function registerTapTiming(newTiming: TapTiming | undefined): void {
  timing = newTiming
}

export function tapTiming(): TapTiming | undefined {
  return timing
}
