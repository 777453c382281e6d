import { clipboardLetterOf, commandLetter, isCommand, undoStepOf } from '../../common/input/command-keys'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import type { SlideEditorPage } from './slide-editor-page'

/** Passes keys and typed text to the part of the page that has the focus. */
export class SlidePageInput implements TextInputTarget {
  private readonly page: SlideEditorPage

  constructor(page: SlideEditorPage) {
    this.page = page
  }

  /** Handles a key. Returns whether the key was used. */
  keyDown(event: KeyboardEvent): boolean {
    const { page } = this
    const { editor, covers, thumbnails } = page
    if (covers.keyDown(event) || page.rulers.isDragging) return true
    const pressed = page.pointers.find(({ isPressed }) => isPressed)
    if (pressed && event.key === 'Escape') return pressed.cancel()
    // A thumb that rests on the slide must not swallow letters. A held mouse button means a drag, which ignores keys.
    if (pressed && !page.hasFingers) return true
    pressed?.end()
    const step = undoStepOf(event)
    if (step) {
      editor[`zyl_${step}`]()
      return true
    }
    const { focus } = editor.presentation
    // If the thumbnails have the focus but are hidden, all other keys are ignored, because slides could be deleted
    // unseen.
    if (focus === 'thumbnails' && !page.panels.thumbnails.isShown) return true
    const letter = clipboardLetterOf(event)
    if (letter && editor.zyl_pressClipboardKey(letter)) return true
    if (focus === 'thumbnails') return thumbnails.keyDown(event)
    if (focus === 'animation') return page.keyDownInAnimationPane(event)
    // In a shape, this key selects the shape. That of the notes isn't shown, and mustn't be deleted.
    if (focus === 'notes' && event.key === 'Escape') {
      page.focus('slide')
      return true
    }
    if (editor.input.keyDown(event)) return true
    // Selected drawings handle this key themselves.
    if (focus === 'slide' && isCommand(event) && commandLetter(event) === 'a') {
      editor.zyl_selectAll()
      return true
    }
    return this.turn(event)
  }

  /** Moves to another slide with the keys that scroll, if nothing is selected. */
  private turn({ key }: KeyboardEvent): boolean {
    const { page } = this
    const { currentIndex, pages, focus } = page.editor.presentation
    if (focus !== 'slide' || page.hasSelection) return false
    const [before, behind] = page.isRightToLeft ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight']
    const index = new Map([
      ...['PageUp', 'ArrowUp', before].map(name => [name, currentIndex - 1] as const),
      ...['PageDown', 'ArrowDown', behind].map(name => [name, currentIndex + 1] as const),
      ['Home', 0] as const,
      ['End', pages.length - 1] as const,
    ]).get(key)
    if (index === undefined) return false
    page.goToSlide(index)
    return true
  }

  textAroundCaret(max: number): TextAroundCaret {
    return this.page.editor.input.textAroundCaret(max)
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    if (!this.page.cover) this.page.editor.input.replaceAroundCaret(before, after, text, composing)
  }

  endComposition(): void {
    this.page.editor.input.endComposition()
  }

  inputKind(): InputKind {
    return this.page.cover ? 'keys' : this.page.editor.input.inputKind()
  }
}
