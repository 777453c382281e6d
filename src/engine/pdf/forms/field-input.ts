import { ContainerInput } from '../../word/blocks/container-input'
import { cursorMoveOf, type KeyPress } from '../../word/blocks/text-keys'
import { TextFormCharCounter } from '../../word/text/containers/text-form-counter'
import { lineEnd } from './field-content'
import { maskOf } from './text-mask'
import type { WrittenField } from './written-field'

/** Takes what is typed into a field. What its form refuses disappears from the keyboard's own text, too. */
export class FieldInput extends ContainerInput {
  private readonly field: WrittenField
  /** What the field says after the step that runs. */
  private next = ''

  constructor(field: WrittenField) {
    super({
      current: () => field.text,
      run: (_description, step) => field.write(step, this.next),
      keyDown: press => this.press(press),
    })
    this.field = field
  }

  override inputKind(): 'text' | 'none' {
    return this.field.takesTexts ? super.inputKind() : 'none'
  }

  override replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    const { field } = this
    const { visibleText, writtenText, isPassword } = field
    const [first, last] = field.selectedPart
    const [start, end] = [Math.max(first - before, 0), Math.min(last + after, visibleText.length)]
    if (text === '' && start === end) return
    const accepted = field.accept(start, end, text)
    const isSame = accepted?.change === text
    if (accepted) {
      this.next = writtenText.slice(0, accepted.start) + accepted.change + writtenText.slice(accepted.end)
      const shown = isPassword ? maskOf(accepted.change) : accepted.change
      super.replaceAroundCaret(before, after, shown, isSame ? composing : 0)
    }
    if (!isSame) field.page?.document?.editor?.page?.textInput.refresh()
  }

  private press(press: KeyPress): boolean {
    const { field } = this
    const { key, shiftKey, ctrlKey, metaKey } = press
    const { text, form } = field
    if (!text) return false
    if (key === 'Tab') {
      form?.focusNext(shiftKey ? -1 : 1)
      return true
    }
    if (key === 'Escape' || (key === 'Enter' && !field.isMultiline)) {
      form?.leave()
      return true
    }
    if (key === 'Enter') {
      this.replaceAroundCaret(0, 0, lineEnd, 0)
      return true
    }
    const move = cursorMoveOf(press)
    if (move) {
      move(text, { extend: shiftKey })
      field.showCursor()
      return true
    }
    if (key === 'Backspace' || key === 'Delete') {
      this.removeBeside(key === 'Delete' ? 1 : -1, ctrlKey || metaKey)
      return true
    }
    if ((ctrlKey || metaKey) && key.toLowerCase() === 'a') {
      return field.selectAll()
    }
    return false
  }

  /** The selection, or a character or word beside the cursor. */
  removeBeside(direction: 1 | -1, isWord = false): void {
    const { field } = this
    const [start, end] = field.selectedPart
    const length = start < end ? 0 : lengthBeside(field.visibleText, start, direction, isWord)
    this.replaceAroundCaret(direction < 0 ? length : 0, direction > 0 ? length : 0, '', 0)
  }
}

/** How much a delete key takes away. */
export function lengthBeside(text: string, at: number, direction: 1 | -1, isWord: boolean): number {
  if (isWord) {
    if (direction < 0) return at - (at < 2 ? 0 : text.lastIndexOf(' ', at - 2) + 1)
    const next = text.indexOf(' ', at + 2)
    return (next < 0 ? text.length : next) - at
  }
  const codes = Array.from(direction < 0 ? text.slice(0, at) : text.slice(at), sign => sign.codePointAt(0)!)
  const count = TextFormCharCounter.count(codes)
  const taken =
    direction < 0 ? codes.slice(TextFormCharCounter.cut(codes, count - 1).length) : TextFormCharCounter.cut(codes, 1)
  return String.fromCodePoint(...taken).length
}
