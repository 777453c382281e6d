import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import { filledControl } from '../document/control-rights'
import { isDrawingSelected } from '../document/document-pointer'
import { isDrawingToolInUse } from './drawing-pointer'
import type { WordEditorPage } from './word-editor-page'

/** Sends keyboard input to the open document, unless something is being dragged. */
export class PageInput implements TextInputTarget {
  private readonly page: WordEditorPage

  constructor(page: WordEditorPage) {
    this.page = page
  }

  /** Returns whether the key was handled. */
  keyDown(event: KeyboardEvent): boolean {
    const { page } = this
    if (page.rulers.isDragging) return true
    if (page.pointer.isPressed && event.key === 'Escape') {
      const isTaken = page.pointer.cancelDrag() || page.editor.input.keyDown(event)
      page.pointer.end()
      return isTaken
    }
    if (page.pointer.isPressed) {
      // On touch screens a key ends the press, because a thumb that rests on the text must not suppress characters.
      // With a mouse, the drag continues.
      if (!page.endsPressByKeys) return true
      page.pointer.end()
    }
    return page.editor.input.keyDown(event)
  }

  textAroundCaret(max: number): TextAroundCaret {
    return this.page.editor.input.textAroundCaret(max)
  }

  textPassed(length: number): string {
    return this.page.editor.input.textPassed(length)
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    this.page.editor.input.replaceAroundCaret(before, after, text, composing)
  }

  endComposition(): void {
    this.page.editor.input.endComposition()
  }

  inputKind(): InputKind {
    const { document, input } = this.page.editor
    const kind = input.inputKind()
    // The soft keyboard would hide half of a selected drawing, and much of a page that the user draws on.
    const isDrawing = isDrawingSelected(document) || isDrawingToolInUse(document)
    // A form without text, such as a check box, needs keys, because the space key toggles it.
    const isChosen = kind === 'none' && filledControl(document) !== undefined
    return isChosen || (kind === 'text' && isDrawing) ? 'keys' : kind
  }
}
