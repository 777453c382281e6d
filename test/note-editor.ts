/** A small editor whose document is a single text that can only grow. */
import type { Change } from '../src/engine/common/base/history/change'
import { History } from '../src/engine/common/base/history/history'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { utf8Decode } from '../src/engine/common/base/utf8'
import { registerDocumentCodec } from '../src/engine/common/editor/document-io/document-codecs'
import { DocumentEditor } from '../src/engine/common/editor/document-io/document-editor'

/**
 * Defines a document kind with its own file format, so that opening, saving, typing and undo have
 * something to work on. Creating an instance registers its codec, whose `read` fills the `text` of
 * that same instance.
 */
export class NoteEditor extends DocumentEditor {
  readonly kind = 'word'
  readonly history = new History()
  text = ''
  /** Typed text that is not yet part of `text`. */
  pendingText = ''

  constructor() {
    super()
    registerDocumentCodec({
      kind: 'word',
      signature: 'DOCY',
      read: bytes => {
        // The final "." marks a complete file: "DOCY;Hi." gives "Hi", while "DOCY;Hi" throws
        // before `text` is touched.
        const text = utf8Decode(bytes)
        if (!text.endsWith('.')) throw new Error('The note has no end')
        this.text = text.slice('DOCY;'.length, -1)
      },
      write: () => new TextEncoder().encode(`DOCY;${this.text}.`),
    })
  }

  type(text: string): void {
    const before = this.text
    // Both directions store a whole text rather than a difference, so undo simply puts back what
    // stood before.
    const set = (value: string) => () => void (this.text = value)
    const change: Change = {
      target: objectRegistry,
      type: 0,
      undo: set(before),
      redo: set(before + text),
      writeBody() {},
      readBody() {},
    }
    this.history.createPoint()
    this.history.add(change)
    // The first insertion runs through `redo` too, so typing and redoing have the same effect.
    change.redo()
    this.reportState()
  }

  commitPendingInput(): void {
    // Without pending text no history point is created.
    if (this.pendingText) this.type(this.pendingText)
    this.pendingText = ''
  }

  zyl_getDocumentHead(maxLength: number): string {
    return this.text.slice(0, maxLength)
  }

  documentOpened(): void {}
  areaResized(): void {}
  redrawAll(): void {}
  protected refreshAfterUndoRedo(): void {}
}
