/** An editor for documents of plain lines. It serves all three kinds until their own editors take over. */
import { History, useHistory } from '../../base/history/history'
import { registerCommands, type RestrictedCommandMethods } from '../command-table'
import { registerDocumentCodec } from '../document-io/document-codecs'
import { DocumentEditor } from '../document-io/document-editor'
import type { DocumentKind } from '../document-io/format-of-bytes'
import { linesCodec, LinesDocument, replaceLine } from './lines-document'
import { LinesView } from './lines-view'

const lineCommands = {
  changeLine(editor: LinesEditor, index: number, text: string): void {
    // The view reports the whole text of a field, also if nothing was typed, and can report it
    // again when the field closes. Without this check each report would add an undo step.
    if (editor.document.lines[index] === text) return
    editor.history.createPoint()
    replaceLine(editor.document, index, text)
    editor.showLines()
  },
}

export class LinesEditor extends DocumentEditor {
  readonly kind: DocumentKind
  /**
   * Stays the same object as long as the editor lives, because the codec registered in the
   * constructor reads into it and writes from it. Opening a document replaces only its lines.
   */
  readonly document = new LinesDocument()
  history = new History()
  declare readonly changeLine: RestrictedCommandMethods<typeof lineCommands>['changeLine']
  private readonly view: LinesView

  constructor(kind: DocumentKind, place: HTMLElement) {
    super()
    this.kind = kind
    registerDocumentCodec(linesCodec(kind, this.document))
    this.view = new LinesView(place, (index, text) => this.changeLine(index, text))
  }

  documentOpened(): void {
    // Steps recorded for the previous content hold line indexes that mean nothing in the new one,
    // so each opened document starts with an empty history.
    this.history = new History()
    useHistory(this.history)
    this.showLines()
  }

  areaResized(): void {
    this.view.draw()
  }

  commitPendingInput(): void {
    this.view.takeOverInput()
  }

  zyl_getDocumentHead(maxLength: number): string {
    return this.document.lines.join('\n').slice(0, maxLength)
  }

  showLines(): void {
    this.view.show(this.document.lines)
  }

  protected refreshAfterUndoRedo(): void {
    this.showLines()
  }
}

// Must follow the class, which can't be used before its declaration has run. `changeLine` is only
// declared in the class body.
registerCommands(LinesEditor, 'edit', lineCommands)
