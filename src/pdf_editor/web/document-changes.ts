import type { PDFDocumentProxy } from 'pdfjs-dist'
import type { AnnotationStorage } from 'pdfjs-dist/types/src/display/annotation_storage'
import type { AnnotationEditorUIManager } from 'pdfjs-dist/types/src/display/editor/tools'
import { readButtons } from './form-fields'

/**
 * Detects whether the annotations differ from those in the app's copy of the file. The library itself only reports new
 * annotations, not changed, moved or removed ones, and it counts those in the file as new.
 */
export class DocumentChanges {
  readonly #storage: AnnotationStorage
  readonly #onChanged: (isChanged: boolean) => void
  /**
   * Description of the annotations that the app's file contains in addition to the file that was opened, as returned by
   * `describe`.
   */
  #delivered = ''
  #isChanged = false
  /** The text that the user edited last, with its content before that. */
  #writing: { text: HTMLElement; before: string } | undefined
  /** Whether each check box and radio button is switched on in the file, by its id. */
  #buttons: ReadonlyMap<string, boolean> = new Map()

  /**
   * `onChanged` is called with `true` at the first change since the app received the file, and with `false` when no
   * changes are left.
   */
  constructor(document: PDFDocumentProxy, onChanged: (isChanged: boolean) => void) {
    const storage = document.annotationStorage
    this.#storage = storage
    this.#onChanged = onChanged
    // The library waits for the same data before it draws form fields.
    readButtons(document).then(
      buttons => (this.#buttons = buttons),
      () => {},
    )
    // The library reports only the first change until the next reset. If that wasn't a real change, the next one has to
    // be reported again.
    const onSetModified = () => void setTimeout(() => !this.check() && storage.resetModified())
    Object.assign(storage, { onSetModified, onResetModified: () => this.check() })
  }

  /** Watches the library's `manager`, which executes every change that can be undone. */
  watchCommands(manager: AnnotationEditorUIManager): void {
    const { addCommands, undo, redo } = manager
    // Pen strokes are in the storage only after their drawing is finished. So these calls can report a change, but
    // never that there is none.
    Object.assign(manager, {
      addCommands: (command: object) => {
        addCommands.call(manager, command)
        this.#set(true)
      },
      undo: () => {
        undo.call(manager)
        if (this.#isDifferent()) this.#set(true)
      },
      redo: () => {
        redo.call(manager)
        if (this.#isDifferent()) this.#set(true)
      },
    })
  }

  /**
   * Watches texts while they are written on the pages. The library makes them annotations only at the end, but they
   * count as changes from the first letter.
   */
  watchWriting(pages: HTMLElement): void {
    const textOf = ({ target }: Event) => (target instanceof HTMLElement && target.isContentEditable ? target : null)
    pages.addEventListener('focusin', event => {
      const text = textOf(event)
      if (text && text !== this.#writing?.text) this.#writing = { text, before: text.innerText }
    })
    pages.addEventListener('input', event => textOf(event) && this.check())
  }

  /** Compares the annotations now and returns whether they have changed. Only correct while no drawing is open. */
  check(): boolean {
    this.#set(this.#isDifferent())
    return this.#isChanged
  }

  /** Returns a text that is the same for equal annotations. */
  describe(): string {
    const entries = [...this.#storage].map(([key, value]) => [key, 'serialize' in value ? value.serialize() : value])
    const changed = entries.filter(([key, value]) => value !== null && !this.#isButtonAsInFile(key, value))
    return changed.length > 0 ? JSON.stringify(changed) : ''
  }

  /**
   * Called after saving. `delivered` is what `describe` returned when the file was written, or undefined if the app
   * didn't receive the file.
   */
  endSave(delivered?: string): void {
    if (delivered !== undefined) this.#delivered = delivered
    // Changes that are still missing in the app's file are reported again.
    this.#isChanged = false
    this.#onChanged(false)
    this.check()
  }

  /**
   * Whether an entry only repeats the state of a button in the file. When the library draws a chosen radio button, it
   * adds such entries for the others of the group.
   */
  #isButtonAsInFile(id: string, entry: object): boolean {
    return 'value' in entry && entry.value === this.#buttons.get(id) && Object.keys(entry).length === 1
  }

  #isDifferent(): boolean {
    return this.#isWriting() || this.describe() !== this.#delivered
  }

  #isWriting(): boolean {
    if (!this.#writing) return false
    const { text, before } = this.#writing
    if (text.isConnected && text.isContentEditable) return text.innerText !== before
    this.#writing = undefined
    return false
  }

  #set(isChanged: boolean): void {
    if (this.#isChanged === isChanged) return
    this.#isChanged = isChanged
    this.#onChanged(isChanged)
  }
}
