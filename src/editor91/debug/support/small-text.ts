/*
 * Keeps a text as an array of paragraphs and changes it in answer to keys and text input. Edits
 * meet in `replace`, which stores the old state for undo, puts a new array in place and sets the
 * caret through `select`. `select` then calls `onChange`, so a listener sees the text and the
 * caret already in agreement. Arrays are replaced and not modified, which is why undo steps can
 * hold them without copying.
 */
import type { TextAroundCaret, TextInputTarget } from '../../../engine/common/input/text-input/input-target'

/**
 * A position between characters: the index of a paragraph and an offset in UTF-16 units, from 0 up
 * to and including the paragraph's length.
 */
export interface Place {
  readonly paragraph: number
  readonly offset: number
}

/**
 * The state before a change or an undo. The anchor is not kept, so restoring a step leaves no
 * selection.
 */
interface Step {
  readonly paragraphs: readonly string[]
  readonly caret: Place
}

/** Paragraphs with a caret, a selection and an undo history. It has only what is necessary for typing. */
export class SmallText implements TextInputTarget {
  paragraphs: readonly string[]
  /** End of the selection at which the user types. The other end is `anchor`. */
  caret: Place = { paragraph: 0, offset: 0 }
  anchor: Place = this.caret
  /** Number of characters before the caret that are being composed. */
  composing = 0
  /** Called after each change of the text or the selection. */
  onChange = () => {}
  /**
   * Stays true from the first composed text until `endComposition`, even while `composing` is 0,
   * so that the changes in between share one undo step.
   */
  private isComposing = false
  private readonly undoSteps: Step[] = []
  private readonly redoSteps: Step[] = []

  constructor(paragraphs: readonly string[]) {
    this.paragraphs = paragraphs
  }

  get selection(): { start: Place; end: Place } {
    const isForward = comparePlaces(this.anchor, this.caret) <= 0
    return isForward ? { start: this.anchor, end: this.caret } : { start: this.caret, end: this.anchor }
  }

  get hasSelection(): boolean {
    return comparePlaces(this.anchor, this.caret) !== 0
  }

  /**
   * Given one place, it removes the selection and sets `composing` back to 0.
   */
  select(anchor: Place, caret = anchor, composing = 0): void {
    this.anchor = anchor
    this.caret = caret
    this.composing = composing
    this.onChange()
  }

  /** Selects the word at the caret, or the space or punctuation mark there. */
  selectWord(): void {
    const { paragraph, offset } = this.caret
    const segments = new Intl.Segmenter(undefined, { granularity: 'word' }).segment(this.paragraph(this.caret))
    // At the end of a paragraph no segment contains the offset, so the one before it is taken: in
    // "abc" offset 3 selects 0 to 3. An empty paragraph has neither, and nothing changes.
    const word = segments.containing(offset) ?? segments.containing(offset - 1)
    if (!word) return
    this.select({ paragraph, offset: word.index }, { paragraph, offset: word.index + word.segment.length })
  }

  textAroundCaret(max: number): TextAroundCaret {
    const { start, end } = this.selection
    return {
      before: this.paragraph(start).slice(Math.max(0, start.offset - max), start.offset),
      after: this.paragraph(end).slice(end.offset, end.offset + max),
      hasSelection: this.hasSelection,
    }
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    const { start, end } = this.selection
    // The range grows around the selection but stays within its paragraphs, so this never joins a
    // neighbour. With the caret at 5, a `before` of 2 replaces 3 to 5.
    this.replace(
      { ...start, offset: Math.max(0, start.offset - before) },
      { ...end, offset: Math.min(end.offset + after, this.paragraph(end).length) },
      [text],
    )
    // Has to follow `replace`, which resets `composing` through `select`. The flag is also set
    // afterwards, so the first change of a composition still stores an undo step.
    this.composing = composing
    this.isComposing ||= composing > 0
    this.onChange()
  }

  endComposition(): void {
    this.composing = 0
    this.isComposing = false
    this.onChange()
  }

  inputKind() {
    return 'text' as const
  }

  keyDown(event: KeyboardEvent): boolean {
    const { start, end } = this.selection
    const isCommand = event.ctrlKey || event.metaKey
    if (isCommand && event.key === 'z') this.undo()
    else if (isCommand && event.key === 'y') this.redo()
    else if (isCommand && event.key === 'a') {
      const last = this.paragraphs.length - 1
      this.select({ paragraph: 0, offset: 0 }, { paragraph: last, offset: this.paragraphs[last]?.length ?? 0 })
    } else if (event.key === 'Enter') this.replace(start, end, ['', ''])
    else if (event.key === 'Backspace') this.replace(this.hasSelection ? start : this.step(start, -1), end, [''])
    else if (event.key === 'Delete') this.replace(start, this.hasSelection ? end : this.step(end, 1), [''])
    else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
      const isBack = event.key === 'ArrowLeft'
      // Without shift, an arrow key only collapses the selection to its edge on that side.
      if (this.hasSelection && !event.shiftKey) this.select(isBack ? start : end)
      else {
        const caret = this.step(this.caret, isBack ? -1 : 1)
        // The keyboard can move the caret within the composed text.
        const composing = this.composing && Math.max(0, this.composing + caret.offset - this.caret.offset)
        this.select(event.shiftKey ? this.anchor : caret, caret, composing)
      }
    } else return false
    return true
  }

  undo(): void {
    this.restore(this.undoSteps, this.redoSteps)
  }

  redo(): void {
    this.restore(this.redoSteps, this.undoSteps)
  }

  private paragraph({ paragraph }: Place): string {
    return this.paragraphs[paragraph] ?? ''
  }

  /** Returns the place one character further, or in the neighbouring paragraph. */
  private step({ paragraph, offset }: Place, direction: 1 | -1): Place {
    const text = this.paragraphs[paragraph] ?? ''
    const passed = direction > 0 ? text.slice(offset) : text.slice(0, offset)
    // Splits by code points, so a surrogate pair is passed as a whole and moves the offset by 2.
    const character = Array.from(passed).at(direction > 0 ? 0 : -1)
    if (character) return { paragraph, offset: offset + direction * character.length }
    const neighbour = this.paragraphs[paragraph + direction]
    if (neighbour === undefined) return { paragraph, offset }
    return { paragraph: paragraph + direction, offset: direction > 0 ? 0 : neighbour.length }
  }

  /** Replaces a part of the text. All changes during a composition are one undo step. */
  private replace(start: Place, end: Place, lines: readonly string[]): void {
    if (!this.isComposing) this.undoSteps.push({ paragraphs: this.paragraphs, caret: this.caret })
    // The undone states no longer follow from the text once it changes in another way.
    this.redoSteps.length = 0
    const last = lines.length - 1
    // The first line takes what stood before the range and the last line what stood behind it.
    // Enter between "ab" and "cd" passes two empty lines and gives "ab" and "cd"; a single line
    // takes both parts.
    const inserted = lines.map(
      (line, index) =>
        (index === 0 ? this.paragraph(start).slice(0, start.offset) : '') +
        line +
        (index === last ? this.paragraph(end).slice(end.offset) : ''),
    )
    this.paragraphs = this.paragraphs.toSpliced(start.paragraph, end.paragraph - start.paragraph + 1, ...inserted)
    // The caret lands behind the inserted text. Typing "xy" at offset 2 gives 4, while Enter gives
    // offset 0 of the next paragraph.
    const offset = (last === 0 ? start.offset : 0) + (lines[last]?.length ?? 0)
    this.select({ paragraph: start.paragraph + last, offset })
  }

  private restore(from: Step[], to: Step[]): void {
    const step = from.pop()
    if (!step) return
    // The current state moves to the other stack first, so undo and redo reverse each other. With
    // an empty stack nothing happens, not even `onChange`.
    to.push({ paragraphs: this.paragraphs, caret: this.caret })
    this.paragraphs = step.paragraphs
    this.select(step.caret)
  }
}

function comparePlaces(one: Place, other: Place): number {
  return one.paragraph - other.paragraph || one.offset - other.offset
}
