import type { InputKind, TextAroundCaret } from '../../common/input/text-input/input-target'
import { ContainerInput } from '../../word/blocks/container-input'
import { cursorMoveOf, type KeyPress } from '../../word/blocks/text-keys'
import { TextFormCharCounter } from '../../word/text/containers/text-form-counter'
import { PdfTriggerType } from '../module/pdf-codes'
import { actionsOf } from './field-actions'
import { lineEnd, maskOf } from './field-content'
import type { WrittenField } from './written-field'

/** Takes what is typed into a field. What its form refuses disappears from the keyboard's own text, too. */
export class FieldInput extends ContainerInput {
  private readonly field: WrittenField
  /** What the field says after the step that runs. */
  private next = ''
  /** The end of a password, as long as a keyboard composes it. */
  private composed = ''

  constructor(field: WrittenField) {
    super({
      current: () => field.text,
      run: (_description, step) => field.write(step, this.next),
      keyDown: press => this.press(press),
    })
    this.field = field
  }

  /** Where each letter is checked, or nobody may read along, keyboards neither guess words nor learn them. */
  override inputKind(): InputKind {
    const { field } = this
    if (!field.takesTexts || super.inputKind() === 'none') return 'none'
    return field.isPassword || actionsOf(field, PdfTriggerType.Keystroke).length > 0 ? 'plain' : 'text'
  }

  /** Of a password, a keyboard sees what it composes: it would take anything else for another text. */
  override textAroundCaret(max: number): TextAroundCaret {
    const around = super.textAroundCaret(max)
    return {
      ...around,
      before: around.before.slice(0, around.before.length - maskOf(this.composed).length) + this.composed,
    }
  }

  override endComposition(): void {
    this.composed = ''
    super.endComposition()
  }

  override takeComposed(): void {
    this.composed = ''
    super.takeComposed()
  }

  override replaceAroundCaret(seenBefore: number, after: number, text: string, composing: number): void {
    const { field } = this
    const { visibleText, writtenText, isPassword } = field
    const before = isPassword ? this.maskedLength(seenBefore) : seenBefore
    const [first, last] = field.selectedPart
    const [start, end] = [Math.max(first - before, 0), Math.min(last + after, visibleText.length)]
    if (text === '' && start === end) return
    const accepted = field.accept(start, end, text)
    const isSame = accepted?.change === text
    const composed = this.composed.slice(0, Math.max(this.composed.length - seenBefore, 0)) + text
    this.composed = ''
    if (accepted) {
      this.next = writtenText.slice(0, accepted.start) + accepted.change + writtenText.slice(accepted.end)
      const shown = isPassword ? maskOf(accepted.change) : accepted.change
      super.replaceAroundCaret(before, after, shown, isSame ? composing : 0)
      if (isPassword && isSame && composing > 0) this.composed = composed.slice(-composing)
    }
    if (!isSame) field.page?.document?.editor?.page?.textInput.refresh()
  }

  /** A sign of a password is one star, however long it is for the keyboard that composes it. */
  private maskedLength(before: number): number {
    const { length } = this.composed
    return before <= length
      ? maskOf(this.composed.slice(length - before)).length
      : before - length + maskOf(this.composed).length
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
