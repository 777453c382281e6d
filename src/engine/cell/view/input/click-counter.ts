/*
 * Counts a click as a repeat by comparing it with the one before, and clears the shared click
 * state when the pointer has travelled.
 */
import { platform } from '../../../common/base/platform'
import { pointerState } from '../../../common/input/pointer-state'
import { isNativeEditor } from '../text/native-host'

/** In pixels; fingers are less exact. */
const tolerance = 3
const touchScale = 2
const longestPause = 500

/** Counts clicks of one button that follow each other at one place: 2 for a double click. */
export class ClickCounter {
  count = 0
  private x = 0
  private y = 0
  private button = -1
  /**
   * Makes the first pause infinite, so the first click counts as 1.
   */
  private time = -Infinity

  registerClick(x: number, y: number, button = 0): number {
    const isTouch = platform.screen.isTouch && !isNativeEditor()
    // At a page zoom of 1, this gives 3, or 6 for touch.
    const most = tolerance * pointerState.pageZoom * (isTouch ? touchScale : 1)
    const state = pointerState
    if (Math.max(Math.abs(state.x - state.lastPressX), Math.abs(state.y - state.lastPressY)) > most) {
      state.lastClickTime = -1
      state.clickCount = 0
    }
    const now = platform.now()
    const isNear = Math.abs(x - this.x) <= most && Math.abs(y - this.y) <= most
    // Each click is measured from the previous one: clicks at 0, 400 and 800 ms count 1, 2, 3, but
    // a pause of exactly 500 ms restarts at 1.
    const goesOn = button === this.button && isNear && now - this.time < longestPause
    this.count = goesOn ? this.count + 1 : 1
    Object.assign(this, { x, y, button, time: now })
    return this.count
  }
}
