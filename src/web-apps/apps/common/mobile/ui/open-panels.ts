type Close = () => void

/** Where the app learns how the topmost panel is closed when the user presses the phone's back key. */
interface BackKey {
  pop_registerCallback(close: Close): void
  pop_clear(): void
}

interface OpenPanel {
  readonly close: Close
  readonly coversDocument: boolean
}

/**
 * Everything that is open over the page or beside the document, in the order in which it was opened: panels and their
 * pages, dialogs, the search. Which of the main page's panels show is decided in `MainPanels`.
 */
export class OpenPanels {
  private readonly open: OpenPanel[] = []
  private readonly backKey: BackKey

  constructor(backKey: BackKey) {
    this.backKey = backKey
  }

  /** Whether something lies over the document. */
  get isDocumentCovered(): boolean {
    return this.open.some(({ coversDocument }) => coversDocument)
  }

  closeAll(): void {
    for (const { close } of this.open.toReversed()) close()
  }

  /** Takes in what opens now. Call the answer as soon as it closes, in whatever way. */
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
      // The next press closes the panel below, even while this one is still moving out.
      this.remove(top)
      top.close()
    })
  }
}
