/** What the app around the page knows of touches, in milliseconds. Without it the click counter decides. */
interface TapTiming {
  cell_onTouchStart(): void
  cell_onTouchEnd(): void
  /** A touch that began while typing has selected another cell: typing goes on there. */
  cell_shouldRefocusOnSelection(windowMs?: number): boolean
  cell_isDoubleClick(maxMs?: number): boolean
}

let timing: TapTiming | undefined

export function registerTapTiming(given: TapTiming | undefined): void {
  timing = given
}

export function tapTiming(): TapTiming | undefined {
  return timing
}
