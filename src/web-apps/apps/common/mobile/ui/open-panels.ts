type Close = () => void

/** Interface through which the app learns how to close the topmost panel when the user presses the phone's back key. */
interface BackKey {
  pop_registerCallback(close: Close): void
  pop_clear(): void
}

interface OpenPanel {
  readonly close: Close
  readonly coversDocument: boolean
  readonly closesOnEscape: boolean
}

/** Lets Escape close what is open over the document. */
export function closeByEscape(openPanels: OpenPanels): void {
  document.addEventListener('keydown', event => {
    // The document and keyboards use the key first, for example to cancel a drag or a word that is being composed.
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing) openPanels.pressEscape()
  })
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
  add(close: Close, { coversDocument = true, closesOnEscape = true } = {}): () => void {
    const panel = { close, coversDocument, closesOnEscape }
    this.open.push(panel)
    this.tellBackKey()
    return () => this.remove(panel)
  }

  /** Closes the topmost thing that covers the document, if Escape may close it. */
  pressEscape(): void {
    const top = this.open.findLast(({ coversDocument }) => coversDocument)
    if (top?.closesOnEscape) this.leave(top)
  }

  private leave(panel: OpenPanel): void {
    // The next press must close the panel below, even if this one is still moving out of sight.
    this.remove(panel)
    panel.close()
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
    this.backKey.pop_registerCallback(() => this.leave(top))
  }
}
