import { commandLetter, isCommand } from '../../common/input/command-keys'
import type { InputKind, TextAroundCaret } from '../../common/input/text-input/input-target'
import { ContainerInput } from '../../word/blocks/container-input'
import { cursorMoveOf, keyInText, type KeyPress } from '../../word/blocks/text-keys'
import { TextFormCharCounter } from '../../word/text/containers/text-form-counter'
import { PdfTriggerType } from '../module/pdf-codes'
import { actionsOf } from './field-actions'
import { lineEnd, maskOf } from './field-content'
import type { WrittenField } from './written-field'

/** Handles what is typed into a field. Text that the form refuses is also removed from the keyboard's own text. */
export class FieldInput extends ContainerInput {
  private readonly field: WrittenField
  /** Text of the field after the running step. */
  private next = ''
  /** End of a password that the keyboard is still composing. */
  private composed = ''

  constructor(field: WrittenField) {
    super({
      current: () => field.text,
      runUndoStep: (_description, step) => field.write(step, this.next),
      keyDown: press => this.press(press),
    })
    this.field = field
  }

  /**
   * Returns the kind of keyboard that the field needs. Keyboards don't suggest or learn words for passwords, or if each
   * character is checked.
   */
  override inputKind(): InputKind {
    const { field } = this
    if (!field.takesTexts || super.inputKind() === 'none') return 'none'
    return field.isPassword || actionsOf(field, PdfTriggerType.Keystroke).length > 0 ? 'plain' : 'text'
  }

  /**
   * Returns the text around the cursor. The part of a password that is being composed is readable, because the keyboard
   * would otherwise take it for another text.
   */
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

  override acceptComposed(): void {
    this.composed = ''
    super.acceptComposed()
  }

  override replaceAroundCaret(seenBefore: number, after: number, text: string, composing: number): void {
    const { field } = this
    // The form removes a placeholder when the field is entered, but undo brings it back.
    if (field.showsPlaceholder) field.form?.fieldEntered(field)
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

  /**
   * Returns how many asterisks stand for the last `before` units of a password. A character is always one asterisk,
   * even if it consists of several units while it is composed.
   */
  private maskedLength(before: number): number {
    const { length } = this.composed
    return before <= length
      ? maskOf(this.composed.slice(length - before)).length
      : before - length + maskOf(this.composed).length
  }

  private press(pressed: KeyPress): boolean {
    const { field } = this
    const { text, form } = field
    if (!text) return false
    const press = keyInText(text, pressed)
    const { key, shiftKey, ctrlKey, metaKey } = press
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
    return isCommand(press) && commandLetter(press) === 'a' && field.selectAll()
  }

  /** Deletes the selection, or else a character or word beside the cursor. */
  removeBeside(direction: 1 | -1, isWord = false): void {
    const { field } = this
    const [start, end] = field.selectedPart
    const length = start < end ? 0 : lengthBeside(field.visibleText, start, direction, isWord)
    this.replaceAroundCaret(direction < 0 ? length : 0, direction > 0 ? length : 0, '', 0)
  }
}

/** Returns how many UTF-16 units a delete key removes. */
export function lengthBeside(text: string, at: number, direction: 1 | -1, isWord: boolean): number {
  if (isWord) {
    if (direction < 0) return at - (at < 2 ? 0 : text.lastIndexOf(' ', at - 2) + 1)
    const next = text.indexOf(' ', at + 1)
    return (next < 0 ? text.length : next) - at
  }
  const codes = Array.from(direction < 0 ? text.slice(0, at) : text.slice(at), sign => sign.codePointAt(0)!)
  const count = TextFormCharCounter.count(codes)
  const characterCodes =
    direction < 0 ? codes.slice(TextFormCharCounter.cut(codes, count - 1).length) : TextFormCharCounter.cut(codes, 1)
  return String.fromCodePoint(...characterCodes).length
}
