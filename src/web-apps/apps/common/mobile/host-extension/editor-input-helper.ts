import type { CellCommands } from './cell-queries'

/** Time without a soft keyboard after which the cell editor closes, in ms. */
const KEYBOARD_GONE_AFTER = 300

/** Decides from the soft keyboard and the timing of touches when a cell editor closes. Times are in milliseconds. */
export class EditorInputHelper {
  private readonly cells: () => CellCommands | undefined
  private readonly isKeyboardVisible: () => boolean

  /** Whether the cell input had the focus when the last touch began. */
  private wasFocused = false
  private anchorTime: number | undefined
  private touchEndTime: number | undefined
  /**
   * Time between the end of the previous touch and the start of the current one. Undefined if there was no previous
   * touch, or if the two have already been reported as a double click.
   */
  private tapInterval: number | undefined
  private clearing: ReturnType<typeof setTimeout> | undefined
  private isHeld = false

  /** @param cells Returns the command object if the document is a spreadsheet, otherwise undefined. */
  constructor(cells: () => CellCommands | undefined, isKeyboardVisible: () => boolean) {
    this.cells = cells
    this.isKeyboardVisible = isKeyboardVisible
  }

  /**
   * Sets whether the cell editor stays open without a keyboard. This is the case while a panel or dialog hides the
   * keyboard, because what the user chooses there may be meant for the text of the cell.
   */
  holdCellInput(isHeld: boolean): void {
    this.isHeld = isHeld
    clearTimeout(this.clearing)
  }

  onKeyboardVisible(visible: boolean): void {
    if (!visible && this.cells()) this.clearCellFocus()
  }

  /** @param time Time of the event, on the same clock as that of cell_onTouchEnd(). */
  cell_onTouchStart(time = Date.now()): void {
    this.tapInterval = this.touchEndTime === undefined ? undefined : time - this.touchEndTime
    this.touchEndTime = undefined
    this.wasFocused = this.cells()?.zyl_isCellInputFocused() ?? false
    this.anchorTime = Date.now()
  }

  cell_onTouchEnd(time = Date.now()): void {
    this.touchEndTime = time
    if (!this.wasFocused) return
    this.wasFocused = false
    this.clearCellFocus()
  }

  /**
   * Returns whether typing continues in the cell that has just been selected. This is the case if a touch that began
   * while typing, at most `windowMs` ago, has selected it. Returns true only once for each touch.
   */
  cell_shouldRefocusOnSelection(windowMs = 400): boolean {
    if (!this.wasFocused || this.anchorTime === undefined || Date.now() - this.anchorTime > windowMs) return false
    this.anchorTime = undefined
    return true
  }

  cell_isDoubleClick(maxMs = 200): boolean {
    const interval = this.tapInterval ?? 0
    if (interval <= 0 || interval > maxMs) return false
    this.tapInterval = undefined
    return true
  }

  private clearCellFocus(): void {
    clearTimeout(this.clearing)
    if (this.isHeld) return
    this.clearing = setTimeout(() => {
      try {
        if (this.isKeyboardVisible()) return
        this.cells()?.zyl_closeCellEditor()
        this.cells()?.zyl_blurCellInput()
      } catch {
        // The sheet may no longer exist. Then there is nothing to close.
      }
    }, KEYBOARD_GONE_AFTER)
  }
}
