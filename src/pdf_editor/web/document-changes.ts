import type { AnnotationStorage } from 'pdfjs-dist/types/src/display/annotation_storage'
import type { AnnotationEditorUIManager } from 'pdfjs-dist/types/src/display/editor/tools'

/**
 * Knows whether the annotations are others than those in the file that the app has. The library itself tells of new
 * annotations only, not of changed, moved and removed ones, and it takes those of the file for new ones.
 */
export class DocumentChanges {
  readonly #storage: AnnotationStorage
  readonly #onChanged: (isChanged: boolean) => void
  /** The annotations that the app's file has more than the file that was opened. */
  #delivered = ''
  #isChanged = false
  /** The text that the user was in last, and how it was before. */
  #writing: { text: HTMLElement; before: string } | undefined

  /** @param onChanged hears of the first change since the app got the file, and when there is none any more */
  constructor(storage: AnnotationStorage, onChanged: (isChanged: boolean) => void) {
    this.#storage = storage
    this.#onChanged = onChanged
    // Only the first change is told until the next reset; when it was none, the next one has to be told again.
    const onSetModified = () => void setTimeout(() => !this.check() && storage.resetModified())
    Object.assign(storage, { onSetModified, onResetModified: () => this.check() })
  }

  /** Every change that can be undone goes through the manager. */
  watchCommands(manager: AnnotationEditorUIManager): void {
    const { addCommands, undo, redo } = manager
    // Strokes are in the storage only when their drawing is finished, so these never take a change back.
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

  /** A text on the pages is an annotation only when its writing ends, but counts from the first letter on. */
  watchWriting(pages: HTMLElement): void {
    const textOf = ({ target }: Event) => (target instanceof HTMLElement && target.isContentEditable ? target : null)
    pages.addEventListener('focusin', event => {
      const text = textOf(event)
      if (text && text !== this.#writing?.text) this.#writing = { text, before: text.innerText }
    })
    pages.addEventListener('input', event => textOf(event) && this.check())
  }

  /** Compares now; for when no drawing is open. */
  check(): boolean {
    this.#set(this.#isDifferent())
    return this.#isChanged
  }

  /** A text that is equal for equal annotations. */
  describe(): string {
    const entries = [...this.#storage].map(([key, value]) => [key, 'serialize' in value ? value.serialize() : value])
    const changed = entries.filter(([, value]) => value !== null)
    return changed.length > 0 ? JSON.stringify(changed) : ''
  }

  /** After a save, with what `describe` answered when the bytes were taken; with nothing when the app did not get them. */
  endSave(delivered?: string): void {
    if (delivered !== undefined) this.#delivered = delivered
    // What is still missing in the app's file is told as new.
    this.#isChanged = false
    this.#onChanged(false)
    this.check()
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
