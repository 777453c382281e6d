import { DocumentEditor } from './document-io/document-editor'

/** Command object of a document in which the user can write anywhere: a text document, a presentation or a PDF file. */
export abstract class TextDocumentEditor extends DocumentEditor {
  /** Receives the keyboard input. */
  abstract input: { endComposition(): void; takeComposed(): void }
  /** Shows the document. The document can also be edited without it. */
  abstract page: { resize(): void; skinChanged(): void } | undefined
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

  override zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    super.zyl_setSkin(skin)
    this.page?.skinChanged()
  }

  /**
   * Does nothing, because typed characters are in the document immediately. A word that is still being composed is
   * corrected once it is complete.
   */
  commitPendingInput(): void {}

  override finishInput(): boolean {
    this.input.endComposition()
    return true
  }

  override zyl_undo(): void {
    this.input.takeComposed()
    super.zyl_undo()
  }

  override zyl_redo(): void {
    this.input.takeComposed()
    super.zyl_redo()
  }
}
