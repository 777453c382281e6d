import { DocumentEditor } from './document-io/document-editor'

/** The command object of a document that people write in at any place: a text or a presentation. */
export abstract class TextDocumentEditor extends DocumentEditor {
  /** What the keyboard writes into. */
  abstract input: { endComposition(): void; takeComposed(): void }
  /** Shows the document; without one it can be edited all the same. */
  abstract page: { resize(): void; skinChanged(): void } | undefined
  /** Whether found text is marked. */
  protected showsFound = false

  /** For what the pages show behind the text: no layout would draw them again. */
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

  /** The document has each letter at once. A word that is still being composed is corrected when it is whole. */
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
