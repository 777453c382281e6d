import type { InputTarget, TextAroundCaret, TypedKey } from './input-target'
import { type TypedDifference, isHighSurrogate, isLowSurrogate, typedDifference } from './typed-difference'

/** Characters on each side of the caret that the keyboard gets to see. */
const CONTEXT = 200

/** Backspace at the start of a paragraph takes this away, and so becomes an event. */
const START = '\n'

/** What the mirror needs of the text area. */
export type MirrorArea = Pick<
  HTMLTextAreaElement,
  'value' | 'selectionStart' | 'selectionEnd' | 'selectionDirection' | 'setSelectionRange'
>

/**
 * Keeps the text around the caret in a text area and hands the target what the keyboard does there: phone keyboards
 * correct, complete and delete in what they see, so the keys alone would not do.
 */
export class TextMirror {
  private readonly area: MirrorArea
  private readonly pressKey: (key: TypedKey, modifiers?: { shiftKey?: boolean; ctrlKey?: boolean }) => void
  private target: InputTarget | undefined

  /** The area's text and the target's caret in it, as they were last. */
  private text = START
  private caret = START.length
  private hasSelection = false
  private isComposing = false

  private isChanging = false
  private draw: (() => void) | undefined

  constructor(area: MirrorArea, pressKey: TextMirror['pressKey']) {
    this.area = area
    this.pressKey = pressKey
  }

  setTarget(target: InputTarget | undefined): void {
    this.endComposition()
    this.target = target
    this.fill()
  }

  /** The caret or the text may have changed for another reason than typing. */
  refresh(): void {
    // What a target reports while it takes an input is looked at when it has taken all of it.
    if (!this.isChanging && !this.shows(this.readTarget())) this.fill()
  }

  /** Ends a running composition; what was composed stays. */
  endComposition(): void {
    if (this.isComposing) this.fill()
  }

  /** Runs `draw` at once, or after the last of several changes that one input brings. */
  drawAfterInput(draw: () => void): void {
    if (this.isChanging) this.draw = draw
    else draw()
  }

  /** The keyboard has changed the area. `composed` is the text of a running composition, undefined when none runs. */
  takeInput(composed: string | undefined): void {
    const { text, caret } = this
    const typed = typedDifference(text, caret, this.area.value, this.area.selectionEnd)
    this.text = this.area.value
    this.caret = typed.caret
    const isEnd = this.isComposing && composed === undefined
    this.isComposing = composed !== undefined
    this.change(() => {
      this.passOn(typed, text.slice(caret - typed.before, caret), text.slice(caret, caret + typed.after), composed)
      if (isEnd) this.tellCompositionEnd()
      this.moveToSelection()
    })
  }

  /** The keyboard may have moved the area's caret, or selected something there. */
  followSelection(): void {
    if (this.area.value === this.text && !this.isSelectionShown()) this.change(() => this.moveToSelection())
  }

  /** Lets the target change by `step`, and shows in the area what has come of it. */
  change(step: () => void): void {
    this.isChanging = true
    let isDone = false
    try {
      step()
      this.draw?.()
      isDone = true
    } finally {
      this.draw = undefined
      this.isChanging = false
      if (!isDone) this.fill()
    }
    const around = this.readTarget()
    // A target that does not know its text lets a composition go on; nothing says that it went wrong.
    const isUnknown = this.isComposing && !around.before && !around.after
    if (!isUnknown && !this.shows(around)) this.fill()
  }

  /** `before` and `after` are what the area has lost on both sides of the caret. */
  private passOn(typed: TypedDifference, before: string, after: string, composed: string | undefined): void {
    if (!before && !after && !typed.text) return
    const isStartGone = before.length > 0 && this.caret === typed.text.length
    const removed = isStartGone ? before.slice(START.length) : before
    // Alone the start stands for the key; word deletion also takes it away together with the first word.
    if (!typed.text && (this.hasSelection || (!removed && !after)))
      return this.pressKey(before ? 'Backspace' : 'Delete')
    const lines = typed.text.split('\n')
    const composing = composed === undefined ? 0 : composedBefore(this.text, this.caret, composed)
    this.replace(removed, after, lines[0] ?? '', lines.length > 1 ? 0 : composing)
    for (const [index, line] of lines.slice(1).entries()) {
      this.pressKey('Enter')
      if (line) this.replace('', '', line, index === lines.length - 2 ? Math.min(composing, line.length) : 0)
    }
  }

  private replace(before: string, after: string, text: string, composing: number): void {
    const { target } = this
    if (!target || !(before || after || text)) return
    this.hasSelection = false
    if (!('enterText' in target)) return target.replaceAroundCaret(before.length, after.length, text, composing)
    for (const _ of before) this.pressKey('Backspace')
    for (const _ of after) this.pressKey('Delete')
    if (text) target.enterText(Array.from(text, character => character.codePointAt(0) ?? 0))
  }

  /** The target's caret goes by keys where the area's own has gone. */
  private moveToSelection(): void {
    if (this.isSelectionShown()) return
    const { value, selectionStart, selectionEnd, selectionDirection } = this.area
    if (selectionStart === 0 && selectionEnd === value.length) return this.pressKey('a', { ctrlKey: true })
    const isBackward = selectionDirection === 'backward'
    this.moveCaret(isBackward ? selectionEnd : selectionStart)
    this.moveCaret(isBackward ? selectionStart : selectionEnd, { shiftKey: true })
  }

  private moveCaret(position: number, modifiers?: { shiftKey: boolean }): void {
    const isBack = position < this.caret
    const passed = isBack ? this.text.slice(position, this.caret) : this.text.slice(this.caret, position)
    this.caret = position
    for (const _ of passed) this.pressKey(isBack ? 'ArrowLeft' : 'ArrowRight', modifiers)
  }

  private tellCompositionEnd(): void {
    if (this.target && !('enterText' in this.target)) this.target.endComposition()
  }

  private readTarget(): TextAroundCaret {
    if (!this.target || 'enterText' in this.target) return { before: '', after: '' }
    const { before, after, hasSelection } = this.target.textAroundCaret(CONTEXT)
    return {
      // Neither side shows half a character, nor the carriage returns that an area would swallow.
      before: before.slice(isLowSurrogate(before, 0) ? 1 : 0).replaceAll('\r', ' '),
      after: after.slice(0, isHighSurrogate(after, after.length - 1) ? -1 : undefined).replaceAll('\r', ' '),
      hasSelection,
    }
  }

  /** While a composition runs, the area's caret is the input method's own affair. */
  private isSelectionShown(): boolean {
    const { selectionStart, selectionEnd } = this.area
    return this.isComposing || (selectionStart === this.caret && selectionEnd === this.caret)
  }

  private shows({ before, after, hasSelection = false }: TextAroundCaret): boolean {
    return (
      hasSelection === this.hasSelection &&
      this.caret >= START.length &&
      this.isSelectionShown() &&
      agrees(this.text.slice(START.length, this.caret), before, (text, part) => text.endsWith(part)) &&
      agrees(this.text.slice(this.caret), after, (text, part) => text.startsWith(part))
    )
  }

  /** Writes the area anew. That ends a composition, and the web view does not report such an end. */
  private fill(): void {
    const wasComposing = this.isComposing
    this.isComposing = false
    let around: TextAroundCaret = { before: '', after: '' }
    try {
      if (wasComposing) this.tellCompositionEnd()
      around = this.readTarget()
    } finally {
      this.hasSelection = around.hasSelection ?? false
      this.text = START + around.before + around.after
      this.caret = START.length + around.before.length
      // An equal text would let the composition live on.
      if (wasComposing) this.area.value = ''
      this.area.value = this.text
      this.area.setSelectionRange(this.caret, this.caret)
    }
  }
}

/** How many characters before the caret are part of what is being composed; the caret may stand inside it. */
function composedBefore(text: string, caret: number, composed: string): number {
  let length = Math.min(composed.length, caret)
  while (length > 0 && !text.startsWith(composed, caret - length)) length--
  return length
}

/**
 * Whether the area may go on showing one side of the caret. Of a long text both see a part only, and the parts need not
 * begin at the same place: writing the area anew at each letter would disturb the keyboard.
 */
function agrees(shown: string, actual: string, hasPart: (text: string, part: string) => boolean): boolean {
  if (actual.length < CONTEXT - 1) return shown === actual
  if (shown.length < CONTEXT / 2 || shown.length > CONTEXT * 2) return false
  return hasPart(shown, actual) || hasPart(actual, shown)
}
