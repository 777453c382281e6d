import type { RulerUnit } from './ruler-marks'
import type { RulerState, RulerTarget } from './ruler-target'

/** What rulers ask of the view that they stand beside. */
export interface RulerView {
  readonly target: RulerTarget
  readonly unit: RulerUnit
  /** 1 for 100 %. */
  readonly zoom: number
  /** Undefined while there is no page. */
  readState(): RulerState | undefined
  /** The upper left corner of a page in the view, in layout pixels. */
  cornerOfPage(page: number): { readonly x: number; readonly y: number }
  /** A line across the whole view, in layout pixels of the view; undefined takes it away. */
  showGuide(direction: 'horizontal' | 'vertical', place: number | undefined): void
  dragStarted(): void
  dragEnded(): void
}
