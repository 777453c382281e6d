type Close = () => void

/** Where the app learns how the topmost panel is closed when the user presses the phone's back key. */
interface BackKey {
  pop_registerCallback(close: Close): void
  pop_clear(): void
}

/** What is open over the page, in the order in which it was opened. */
export class OpenPanels {
  private readonly closers: Close[] = []
  private readonly backKey: BackKey

  constructor(backKey: BackKey) {
    this.backKey = backKey
  }

  get isAnyOpen(): boolean {
    return this.closers.length > 0
  }

  closeAll(): void {
    for (const close of this.closers.toReversed()) close()
  }

  /** Call the answer once the panel is closed, in whatever way. */
  opened(close: Close): () => void {
    // Two panels may share one way to close.
    const entry = () => close()
    this.closers.push(entry)
    this.backKey.pop_registerCallback(entry)
    return () => {
      const index = this.closers.indexOf(entry)
      if (index < 0) return
      this.closers.splice(index, 1)
      const top = this.closers.at(-1)
      if (top) this.backKey.pop_registerCallback(top)
      else this.backKey.pop_clear()
    }
  }
}
