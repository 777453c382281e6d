import { DocumentEditor } from './document-io/document-editor'

declare module './event-registry' {
  interface EngineEvents {
    /**
     * Raised before the document is written or sent. Fields that apply their text later apply it now, but the user can
     * continue typing. Text that isn't complete yet is neither changed nor reported.
     */
    zyl_onTypedTextNeeded: []
  }
}

/** Command object of a document in which the user can write anywhere: a text document, a presentation or a PDF file. */
export abstract class TextDocumentEditor extends DocumentEditor {
  /** Receives the keyboard input. */
  abstract input: { endComposition(): void; acceptComposed(): void }
  /** Shows the document. The document can also be edited without it. */
  abstract page: { resize(): void; redrawAll(): void; skinChanged(): void } | undefined
  /** Whether search results are highlighted. */
  protected showsFound = false

  /** Redraws all pages after a change behind the text, which causes no new layout. */
  abstract redrawPages(): void

  override zyl_selectSearchingResults(isShown: boolean): void {
    if (isShown === this.showsFound) return
    this.showsFound = isShown
    this.redrawPages()
  }

  areaResized(): void {
    this.page?.resize()
  }

  redrawAll(): void {
    this.page?.redrawAll()
  }

  override zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    super.zyl_setSkin(skin)
    this.page?.skinChanged()
  }

  /**
   * Asks for the text in fields of the screens. Characters typed into the document are in it immediately, and a word
   * that is still being composed is corrected once it is complete.
   */
  commitPendingInput(): void {
    this.raise('zyl_onTypedTextNeeded')
  }

  override finishInput(): boolean {
    this.input.endComposition()
    return super.finishInput()
  }

  override undoNow(): void {
    this.input.acceptComposed()
    super.undoNow()
  }

  override redoNow(): void {
    this.input.acceptComposed()
    super.redoNow()
  }
}
