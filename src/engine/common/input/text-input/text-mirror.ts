import { codePointsOf } from '../../base/code-points'
import type { InputTarget, TextAroundCaret, TypedKey } from './input-target'

/** Number of UTF-16 units on each side of the caret that the keyboard can see. */
const CONTEXT = 200

/**
 * Length of the text on one side of the caret, in UTF-16 units, above which the text area is shortened again. While
 * somebody dictates, phones replace everything since the last pause, and write nothing more if they can't find it.
 */
const LONGEST = 2000

/**
 * Line feed before the text in the area. Backspace at the start of a paragraph deletes it, which causes an input event.
 */
const START = '\n'

/** Members of a text area that the mirror uses. */
export type MirrorArea = Pick<
  HTMLTextAreaElement,
  'value' | 'selectionStart' | 'selectionEnd' | 'selectionDirection' | 'setSelectionRange'
>

/**
 * Copies the text around the caret into a text area, and repeats in the target what the keyboard changes in the area.
 * Phone keyboards correct, complete and delete the text that they see, so handling keys is not enough.
 */
export class TextMirror {
  private readonly area: MirrorArea
  private readonly pressKey: (key: TypedKey, modifiers?: { shiftKey?: boolean; ctrlKey?: boolean }) => void
  private target: InputTarget | undefined

  /** Last known text of the area. */
  private text = START
  /** Fixed end of the target's selection, as a position in `text`. */
  private anchor = START.length
  /** Caret of the target, as a position in `text`. Equal to `anchor` if nothing is selected. */
  private caret = START.length
  /** Whether the target has a selection at the caret that the area doesn't show. */
  private hidesSelection = false
  /** Text of a running composition, or undefined. */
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

  /** Must be called when the caret or the text may have changed for a reason other than typing. */
  refresh(): void {
    // While the target handles an input its text may be incomplete, so it is compared only afterwards.
    if (!this.isChanging && !this.shows(this.readTarget())) this.fill()
  }

  /** Ends a running composition and keeps the composed text. */
  endComposition(): void {
    if (this.composed !== undefined) this.fill()
  }

  /** Treats the text composed so far as typed, while the keyboard can continue the composition. */
  keepComposed(): void {
    if (this.composed !== undefined) this.tellCompositionEnd()
  }

  /** Runs `draw` at once, or after the last of several changes caused by one input. */
  drawAfterInput(draw: () => void): void {
    if (this.isChanging) this.draw = draw
    else draw()
  }

  /**
   * Handles a change that the keyboard made in the area. `composed` is the text of a running composition, or undefined.
   */
  handleInput(composed: string | undefined): void {
    const ended = composed === undefined ? this.composed : undefined
    this.composed = composed
    this.change(() => {
      if (this.area.value !== this.text) this.passOn()
      if (ended !== undefined) this.finishComposition(ended)
      // The final caret position of an input method is known only after the composition.
      if (composed === undefined) this.moveToSelection()
    })
  }

  /** Handles a caret or selection that the keyboard may have changed in the area. */
  followSelection(): void {
    if (this.area.value === this.text && !this.isSelectionShown()) this.change(() => this.moveToSelection())
  }

  /** Runs `step`, which may change the target, and updates the area if it no longer matches. */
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
   * Whether a running composition can continue, because its text is before the target's caret. The text around it may
   * differ: when cells or drawings are selected, the place of typed text isn't known in advance. If the target doesn't
   * know its text, the composition always continues.
   */
  private isComposedIn({ before, after, hasSelection = false }: TextAroundCaret): boolean {
    if (this.composed === undefined || hasSelection) return false
    if (!before && !after) return true
    const length = this.composedBefore(this.composed)
    const composed = this.text.slice(this.caret - length, this.caret)
    return length > 0 && blankLineFeeds(before).endsWith(blankLineFeeds(composed))
  }

  /** Repeats in the target what the keyboard has changed in the area. */
  private passOn(): void {
    this.moveToCorrection()
    const old = { text: this.text, ...this.selected() }
    const typed = typedDifference(old, this.area.value, this.area.selectionEnd)
    this.text = this.area.value
    this.anchor = this.caret = typed.caret
    const isStartGone = typed.before === old.start
    const before = old.text.slice(isStartGone ? START.length : old.start - typed.before, old.start)
    const after = old.text.slice(old.end, old.end + typed.after)
    // If only `START` was deleted, Backspace was pressed. Deleting the first word can delete `START` too.
    if (!typed.text && (this.hidesSelection || (!before && !after)))
      return this.pressKey(after ? 'Delete' : 'Backspace')
    if (this.composed === undefined) return this.type(before, after, typed.text)
    // Which line feeds remain is known only at the end of the composition.
    this.replace(before, after, blankLineFeeds(typed.text), this.composedBefore(this.composed))
  }

  /**
   * Moves the caret back to a word that the keyboard has corrected, if more words follow. Otherwise, they would be typed
   * again too, and lose their formatting, links and comments.
   */
  private moveToCorrection(): void {
    const { text, area } = this
    const start = commonStart(text, area.value)
    const kept = commonEnd(text, area.value, start)
    // Spaces and punctuation after the last word are typed again, because phones change them with the word.
    const nextWord = text.slice(text.length - kept).search(/\s(?=\P{M}.*[\p{L}\p{N}])/su)
    if (nextWord < 0) return
    const end = text.length - kept + nextWord
    // Keyboards also compose the corrected word. But if the composed text contains all these words, it stays whole.
    const isWhole = this.composed !== undefined && area.selectionEnd > area.value.length - kept + nextWord
    if (end < this.selected().start && !isWhole) this.placeCaret(end)
  }

  /** Replaces text in the target. Each line feed becomes an Enter key. */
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
    if (!('typeText' in target)) return target.replaceAroundCaret(before.length, after.length, text, composing)
    for (const _ of before) this.pressKey('Backspace')
    for (const _ of after) this.pressKey('Delete')
    if (text) target.typeText(codePointsOf(text))
  }

  /** Returns how many UTF-16 units before the caret belong to the composed text. The caret can be inside it. */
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

  /** Moves the target's selection to that of the area, in steps of one character. */
  private moveToSelection(): void {
    if (this.isSelectionShown()) return
    const { start, end } = this.selectedInArea()
    // Keyboards extend a selection from its fixed end.
    const isBackward = end === this.anchor || (start !== this.anchor && this.area.selectionDirection === 'backward')
    const [anchor, caret] = isBackward ? [end, start] : [start, end]
    if (this.hidesSelection || anchor !== this.anchor || start === end) this.placeCaret(anchor)
    this.moveCaret(caret, true)
  }

  /** Moves the caret without selecting anything. */
  private placeCaret(position: number): void {
    this.dropSelection()
    this.moveCaret(position)
    this.anchor = position
  }

  /**
   * Ends the target's selection. This takes one step, which only moves the caret to the start of the selection.
   */
  private dropSelection(): void {
    if (!this.hidesSelection && this.anchor === this.caret) return
    this.hidesSelection = false
    this.caret = this.selected().start
    this.stepCaret(true, false)
  }

  private moveCaret(position: number, selects = false): void {
    const isBack = position < this.caret
    const seen = isBack ? this.text.slice(position, this.caret) : this.text.slice(this.caret, position)
    const { target } = this
    const known = target && 'textPassed' in target ? (target.textPassed?.(position - this.caret) ?? '') : ''
    // Outside the paragraph's text, only the area's text is known.
    const passed = known.length > seen.length ? known : seen
    this.caret = position
    // An arrow key passes a letter with its accents, or a whole emoji, at once.
    for (const _ of new Intl.Segmenter().segment(passed)) this.stepCaret(isBack, selects)
  }

  private stepCaret(isBack: boolean, shiftKey: boolean): void {
    const { target } = this
    if (target && 'stepCaret' in target && target.stepCaret?.(isBack, shiftKey)) return
    const { isRightToLeft = false } = target && !('typeText' in target) ? target.textAroundCaret(0) : {}
    this.pressKey(isBack === isRightToLeft ? 'ArrowRight' : 'ArrowLeft', { shiftKey })
  }

  private tellCompositionEnd(): void {
    if (this.target && !('typeText' in this.target)) this.target.endComposition()
  }

  private readTarget(): TextAroundCaret {
    if (!this.target || 'typeText' in this.target) return { before: '', after: '' }
    const { before, after, hasSelection } = this.target.textAroundCaret(CONTEXT)
    return {
      // Halves of surrogate pairs are cut off. Carriage returns are replaced, because the text area would remove them.
      before: before.slice(isLowSurrogate(before, 0) ? 1 : 0).replaceAll('\r', ' '),
      after: after.slice(0, isHighSurrogate(after, after.length - 1) ? -1 : undefined).replaceAll('\r', ' '),
      hasSelection,
    }
  }

  private selected(): { start: number; end: number } {
    return { start: Math.min(this.anchor, this.caret), end: Math.max(this.anchor, this.caret) }
  }

  /** Returns the area's selection without `START`, which is not part of the text. */
  private selectedInArea(): { start: number; end: number } {
    const { selectionStart, selectionEnd } = this.area
    return {
      start: selectionEnd > START.length ? Math.max(START.length, selectionStart) : selectionStart,
      end: selectionEnd,
    }
  }

  private isSelectionShown(): boolean {
    const { start, end } = this.selectedInArea()
    // A selection that an input method makes inside its composition is ignored.
    if (this.composed !== undefined && start !== end) return true
    const selected = this.selected()
    return start === selected.start && end === selected.end
  }

  private shows({ before, after, hasSelection = false }: TextAroundCaret): boolean {
    const { start, end } = this.selected()
    // The area must not be rewritten while a keyboard extends a selection, such as when sliding to delete.
    const agree = start < end ? (shown: string, actual: string, isAlike: Comparison) => isAlike(shown, actual) : mayStay
    return (
      hasSelection === (this.hidesSelection || start < end) &&
      start >= START.length &&
      (this.composed !== undefined || this.isSelectionShown()) &&
      agree(blankLineFeeds(this.text.slice(START.length, start)), blankLineFeeds(before), endAlike) &&
      agree(blankLineFeeds(this.text.slice(end)), blankLineFeeds(after), beginAlike)
    )
  }

  /** Rewrites the area from the target. This ends a composition, which the web view doesn't report. */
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
      // Setting the same text again would not end the composition.
      if (wasComposing) this.area.value = ''
      this.area.value = this.text
      this.area.setSelectionRange(this.caret, this.caret)
    }
  }
}

/** Replaces line feeds by spaces, as targets show them during a composition. */
const blankLineFeeds = (text: string) => text.replaceAll('\n', ' ')

/** Compares two texts up to the length of the shorter one. */
type Comparison = (one: string, other: string) => boolean
const endAlike: Comparison = (one, other) => one.endsWith(other) || other.endsWith(one)
const beginAlike: Comparison = (one, other) => one.startsWith(other) || other.startsWith(one)

/**
 * Whether the area can keep its text on one side of the caret. Both texts can be parts of a longer one, with different
 * starts. Rewriting the area at each character would disturb the keyboard.
 */
function mayStay(shown: string, actual: string, isAlike: Comparison): boolean {
  if (actual.length < CONTEXT - 1) return shown === actual
  return shown.length >= CONTEXT / 2 && shown.length <= LONGEST && isAlike(shown, actual)
}

/** Change that the keyboard made to a text, relative to the previous selection. Lengths are in UTF-16 units. */
interface TypedDifference {
  /** Length removed before the selection. The selected text is removed as well. */
  readonly before: number
  /** Length removed after the selection. */
  readonly after: number
  /** Text inserted instead. */
  readonly text: string
  /** End of the inserted text in the new text. */
  readonly caret: number
}

/** A text with its selection. `start` equals `end` if nothing is selected. */
interface SelectedText {
  readonly text: string
  readonly start: number
  readonly end: number
}

/**
 * Finds out what was replaced in a text. Equal text at the start, up to the caret, and at the end, after the old
 * selection, was kept. Surrogate pairs are never split.
 */
function typedDifference(old: SelectedText, text: string, caret: number): TypedDifference {
  let start = Math.min(old.start, caret, commonStart(old.text, text))
  if (splitsPair(old.text, start) || splitsPair(text, start)) start--

  // The new caret is no limit here, because input methods first put it after the whole word and then move it.
  let end = Math.min(old.text.length - old.end, commonEnd(old.text, text, start))
  if (splitsPair(old.text, old.text.length - end) || splitsPair(text, text.length - end)) end--

  return {
    before: old.start - start,
    after: old.text.length - end - old.end,
    text: text.slice(start, text.length - end),
    caret: text.length - end,
  }
}

/** Returns how many units two texts have in common at their starts. */
function commonStart(one: string, other: string): number {
  const longest = Math.min(one.length, other.length)
  let length = 0
  while (length < longest && one[length] === other[length]) length++
  return length
}

/** Returns how many units two texts have in common at their ends, without the first `start` units of both. */
function commonEnd(one: string, other: string, start: number): number {
  const longest = Math.min(one.length, other.length) - start
  let length = 0
  while (length < longest && one.at(-1 - length) === other.at(-1 - length)) length++
  return length
}

/** Whether the position is between the two halves of a surrogate pair. */
function splitsPair(text: string, position: number): boolean {
  return isHighSurrogate(text, position - 1) && isLowSurrogate(text, position)
}

const isHighSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xd800
const isLowSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xdc00
