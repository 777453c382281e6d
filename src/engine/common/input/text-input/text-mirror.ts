import { codePointsOf } from '../../base/code-points'
import type { InputTarget, TextAroundCaret, TypedKey } from './input-target'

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

  /** The area's text as it was last, and in it the target's selection, which reaches from the anchor to the caret. */
  private text = START
  private anchor = START.length
  private caret = START.length
  /** The target has selected at the caret what the area does not show. */
  private hidesSelection = false
  /** The text of a running composition. */
  private composed: string | undefined

  private isChanging = false
  private draw: (() => void) | undefined

  constructor(area: MirrorArea, pressKey: TextMirror['pressKey']) {
    this.area = area
    this.pressKey = pressKey
  }

  get isComposing(): boolean {
    return this.composed !== undefined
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
    if (this.composed !== undefined) this.fill()
  }

  /** What is composed so far counts as typed, but the keyboard can go on with it. */
  keepComposed(): void {
    if (this.composed !== undefined) this.tellCompositionEnd()
  }

  /** Runs `draw` at once, or after the last of several changes that one input brings. */
  drawAfterInput(draw: () => void): void {
    if (this.isChanging) this.draw = draw
    else draw()
  }

  /** The keyboard has changed the area. `composed` is the text of a running composition, undefined when none runs. */
  takeInput(composed: string | undefined): void {
    const ended = composed === undefined ? this.composed : undefined
    this.composed = composed
    this.change(() => {
      if (this.area.value !== this.text) this.passOn()
      if (ended !== undefined) this.finishComposition(ended)
      // Where an input method leaves its caret shows only afterwards.
      if (composed === undefined) this.moveToSelection()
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
    if (!this.isComposedIn(around) && !this.shows(around)) this.fill()
  }

  /**
   * A composition goes on where its text has come into the target, whatever stands around it there: of selected cells and
   * drawings, nobody knew before where it would go. A target that does not know its text never says that it went wrong.
   */
  private isComposedIn({ before, after, hasSelection = false }: TextAroundCaret): boolean {
    if (this.composed === undefined || hasSelection) return false
    if (!before && !after) return true
    const length = this.composedBefore(this.composed)
    const composed = this.text.slice(this.caret - length, this.caret)
    return length > 0 && blankLineFeeds(before).endsWith(blankLineFeeds(composed))
  }

  /** The target does what the keyboard has done to the text. */
  private passOn(): void {
    const old = { text: this.text, ...this.selected() }
    const typed = typedDifference(old, this.area.value, this.area.selectionEnd)
    this.text = this.area.value
    this.anchor = this.caret = typed.caret
    const isStartGone = typed.before === old.start
    const before = old.text.slice(isStartGone ? START.length : old.start - typed.before, old.start)
    const after = old.text.slice(old.end, old.end + typed.after)
    // Alone the start stands for the key; word deletion also takes it away together with the first word.
    if (!typed.text && (this.hidesSelection || (!before && !after)))
      return this.pressKey(after ? 'Delete' : 'Backspace')
    if (this.composed === undefined) return this.type(before, after, typed.text)
    // Only the end of a composition tells which line feeds stay.
    this.replace(before, after, blankLineFeeds(typed.text), this.composedBefore(this.composed))
  }

  /** Each line feed is the Enter key. */
  private type(before: string, after: string, text: string): void {
    const [first = '', ...lines] = text.split('\n')
    this.replace(before, after, first)
    for (const line of lines) {
      this.pressKey('Enter')
      this.replace('', '', line)
    }
  }

  private replace(before: string, after: string, text: string, composing = 0): void {
    const { target } = this
    if (!target || !(before || after || text)) return
    this.hidesSelection = false
    if (!('enterText' in target)) return target.replaceAroundCaret(before.length, after.length, text, composing)
    for (const _ of before) this.pressKey('Backspace')
    for (const _ of after) this.pressKey('Delete')
    if (text) target.enterText(codePointsOf(text))
  }

  /** How many characters before the caret are part of what is being composed; the caret may stand inside it. */
  private composedBefore(composed: string): number {
    const { text, caret } = this
    let length = Math.min(composed.length, caret)
    while (length > 0 && !text.startsWith(composed, caret - length)) length--
    return length
  }

  private finishComposition(composed: string): void {
    const text = this.text.slice(this.caret - this.composedBefore(composed), this.caret)
    if (text.includes('\n')) this.type(text, '', text)
    this.tellCompositionEnd()
  }

  /** The target's selection goes by keys where the area's own has gone. */
  private moveToSelection(): void {
    if (this.isSelectionShown()) return
    const { start, end } = this.selectedInArea()
    // Keyboards extend a selection from the end that stays.
    const isBackward = end === this.anchor || (start !== this.anchor && this.area.selectionDirection === 'backward')
    const [anchor, caret] = isBackward ? [end, start] : [start, end]
    if (this.hidesSelection || anchor !== this.anchor || start === end) {
      this.dropSelection()
      this.moveCaret(anchor)
      this.anchor = anchor
    }
    this.moveCaret(caret, { shiftKey: true })
  }

  /** The first arrow key only leads to an end of what is selected. */
  private dropSelection(): void {
    if (!this.hidesSelection && this.anchor === this.caret) return
    this.hidesSelection = false
    this.caret = this.selected().start
    this.pressKey('ArrowLeft')
  }

  private moveCaret(position: number, modifiers?: { shiftKey: boolean }): void {
    const isBack = position < this.caret
    const seen = isBack ? this.text.slice(position, this.caret) : this.text.slice(this.caret, position)
    const { target } = this
    const known = target && 'textPassed' in target ? (target.textPassed?.(position - this.caret) ?? '') : ''
    // Beyond the paragraph's text, what the area shows is all that is known.
    const passed = known.length > seen.length ? known : seen
    this.caret = position
    // A letter is passed together with its accents, an emoji as a whole.
    for (const _ of new Intl.Segmenter().segment(passed)) this.pressKey(isBack ? 'ArrowLeft' : 'ArrowRight', modifiers)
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

  private selected(): { start: number; end: number } {
    return { start: Math.min(this.anchor, this.caret), end: Math.max(this.anchor, this.caret) }
  }

  /** Without the start, which is no text to be selected. */
  private selectedInArea(): { start: number; end: number } {
    const { selectionStart, selectionEnd } = this.area
    return {
      start: selectionEnd > START.length ? Math.max(START.length, selectionStart) : selectionStart,
      end: selectionEnd,
    }
  }

  private isSelectionShown(): boolean {
    const { start, end } = this.selectedInArea()
    // What an input method selects inside a composition is its own affair.
    if (this.composed !== undefined && start !== end) return true
    const selected = this.selected()
    return start === selected.start && end === selected.end
  }

  private shows({ before, after, hasSelection = false }: TextAroundCaret): boolean {
    const { start, end } = this.selected()
    // A keyboard that selects more and more, as for deleting by a slide, must not lose its place.
    const agree = start < end ? (shown: string, actual: string, isAlike: Comparison) => isAlike(shown, actual) : mayStay
    return (
      hasSelection === (this.hidesSelection || start < end) &&
      start >= START.length &&
      (this.composed !== undefined || this.isSelectionShown()) &&
      agree(blankLineFeeds(this.text.slice(START.length, start)), blankLineFeeds(before), endAlike) &&
      agree(blankLineFeeds(this.text.slice(end)), blankLineFeeds(after), beginAlike)
    )
  }

  /** Writes the area anew. That ends a composition, and the web view does not report such an end. */
  private fill(): void {
    const wasComposing = this.composed !== undefined
    this.composed = undefined
    let around: TextAroundCaret = { before: '', after: '' }
    try {
      if (wasComposing) this.tellCompositionEnd()
      around = this.readTarget()
    } finally {
      this.hidesSelection = around.hasSelection ?? false
      this.text = START + around.before + around.after
      this.anchor = this.caret = START.length + around.before.length
      // An equal text would let the composition live on.
      if (wasComposing) this.area.value = ''
      this.area.value = this.text
      this.area.setSelectionRange(this.caret, this.caret)
    }
  }
}

/** As a target shows them that are still being composed. */
const blankLineFeeds = (text: string) => text.replaceAll('\n', ' ')

/** Compares two texts as far as the shorter one goes. */
type Comparison = (one: string, other: string) => boolean
const endAlike: Comparison = (one, other) => one.endsWith(other) || other.endsWith(one)
const beginAlike: Comparison = (one, other) => one.startsWith(other) || other.startsWith(one)

/**
 * Whether the area may go on showing one side of the caret. Of a long text both see a part only, and the parts need not
 * begin at the same place: writing the area anew at each letter would disturb the keyboard.
 */
function mayStay(shown: string, actual: string, isAlike: Comparison): boolean {
  if (actual.length < CONTEXT - 1) return shown === actual
  return shown.length >= CONTEXT / 2 && shown.length <= CONTEXT * 2 && isAlike(shown, actual)
}

/** What the keyboard has done to a text, as seen from what was selected there. Lengths are in UTF-16 units. */
interface TypedDifference {
  /** Removed in front of the selection and behind it; the selected text has gone as well. */
  readonly before: number
  readonly after: number
  /** Inserted in its place. */
  readonly text: string
  /** The end of the insertion in the new text. */
  readonly caret: number
}

/** `start` and `end` are equal where a caret stands. */
interface SelectedText {
  readonly text: string
  readonly start: number
  readonly end: number
}

/**
 * Compares a text with what it was. What both begin with, as far as the caret, and what both end with, from the caret
 * on, has stayed; the rest was replaced. No character outside the basic plane is cut in two.
 */
function typedDifference(old: SelectedText, text: string, caret: number): TypedDifference {
  const commonStart = Math.min(old.start, caret)
  let start = 0
  while (start < commonStart && old.text[start] === text[start]) start++
  if (splitsPair(old.text, start) || splitsPair(text, start)) start--

  // The new caret is no bound here: input methods first put it behind the whole word, and then where it belongs.
  const commonEnd = Math.min(old.text.length - old.end, text.length - start)
  let end = 0
  while (end < commonEnd && old.text.at(-1 - end) === text.at(-1 - end)) end++
  if (splitsPair(old.text, old.text.length - end) || splitsPair(text, text.length - end)) end--

  return {
    before: old.start - start,
    after: old.text.length - end - old.end,
    text: text.slice(start, text.length - end),
    caret: text.length - end,
  }
}

/** Whether the position lies between the two halves of a character. */
function splitsPair(text: string, position: number): boolean {
  return isHighSurrogate(text, position - 1) && isLowSurrogate(text, position)
}

const isHighSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xd800
const isLowSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xdc00
