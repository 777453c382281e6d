type Close = () => void

/** Interface through which the app learns how to close the topmost panel when the user presses the phone's back key. */
interface BackKey {
  pop_registerCallback(close: Close): void
  pop_clear(): void
}

interface OpenPanel {
  readonly close: Close
  readonly coversDocument: boolean
}

/**
 * Everything that is open over the page or beside the document, in the order of opening: panels and their pages,
 * dialogs, and the search. `MainPanels` decides which panels of the main page are open.
 */
export class OpenPanels {
  private readonly open: OpenPanel[] = []
  private readonly backKey: BackKey

  constructor(backKey: BackKey) {
    this.backKey = backKey
  }

  /** Whether anything covers the document. */
  get isDocumentCovered(): boolean {
    return this.open.some(({ coversDocument }) => coversDocument)
  }

  closeAll(): void {
    for (const { close } of this.open.toReversed()) close()
  }

  /** Adds something that opens now. The returned function must be called as soon as it closes, for whatever reason. */
  add(close: Close, { coversDocument = true } = {}): () => void {
    const panel = { close, coversDocument }
    this.open.push(panel)
    this.tellBackKey()
    return () => this.remove(panel)
  }

  private remove(panel: OpenPanel): void {
    const index = this.open.indexOf(panel)
    if (index < 0) return
    this.open.splice(index, 1)
    this.tellBackKey()
  }

  private tellBackKey(): void {
    const top = this.open.at(-1)
    if (!top) return this.backKey.pop_clear()
    this.backKey.pop_registerCallback(() => {
      // The next press must close the panel below, even if this one is still moving out of sight.
      this.remove(top)
      top.close()
    })
  }
}
