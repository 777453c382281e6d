import type { CellCommands } from './cell-queries'

/** The cell editor closes when the soft keyboard stays away this long. */
const KEYBOARD_GONE_AFTER = 300

/** What the soft keyboard and the timing of touches mean for typing into a cell. Times are in milliseconds. */
export class EditorInputHelper {
  private readonly cells: () => CellCommands | undefined
  private readonly isKeyboardVisible: () => boolean

  /** The cell input had the focus when the last touch began. */
  private wasFocused = false
  private anchorTime: number | undefined
  private touchEndTime: number | undefined
  /** Between the end of one touch and the start of the next. */
  private tapInterval: number | undefined
  private clearing: ReturnType<typeof setTimeout> | undefined
  private isHeld = false

  /** @param cells the command object, if the document is a spreadsheet */
  constructor(cells: () => CellCommands | undefined, isKeyboardVisible: () => boolean) {
    this.cells = cells
    this.isKeyboardVisible = isKeyboardVisible
  }

  /** While the page itself keeps the keyboard away, the cell stays open: what is chosen there may be meant for its text. */
  holdCellInput(isHeld: boolean): void {
    this.isHeld = isHeld
    clearTimeout(this.clearing)
  }

  onKeyboardVisible(visible: boolean): void {
    if (!visible && this.cells()) this.clearCellFocus()
  }

  cell_onTouchStart(): void {
    const now = Date.now()
    this.tapInterval = this.touchEndTime === undefined ? undefined : now - this.touchEndTime
    this.touchEndTime = undefined
    this.wasFocused = this.cells()?.zyl_isCellInputFocused() ?? false
    this.anchorTime = now
  }

  cell_onTouchEnd(): void {
    this.touchEndTime = Date.now()
    if (!this.wasFocused) return
    this.wasFocused = false
    this.clearCellFocus()
  }

  /** A touch that began while typing and has selected another cell goes on typing there; asked once for each touch. */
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
        // The sheet may have gone meanwhile; then there is nothing to leave.
      }
    }, KEYBOARD_GONE_AFTER)
  }
}
