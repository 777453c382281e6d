import type { RulerUnit } from './ruler-marks'
import type { RulerState, RulerTarget } from './ruler-target'

/** View beside which the rulers are shown. */
export interface RulerView {
  readonly target: RulerTarget
  readonly unit: RulerUnit
  /** Zoom of the pages, where 1 is 100 %. */
  readonly zoom: number
  /** Returns the state that the rulers show, or undefined if there is no page. */
  readState(): RulerState | undefined
  /** Returns the upper left corner of a page in the view, in layout pixels. */
  cornerOfPage(page: number): { readonly x: number; readonly y: number }
  /**
   * Shows a line across the whole view. `position` is in layout pixels of the view. If it is undefined,
   * the line is removed.
   */
  showGuide(direction: 'horizontal' | 'vertical', position: number | undefined): void
  dragStarted(): void
  dragEnded(): void
}
