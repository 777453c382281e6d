/*
 * Runs the same random edits on a container and on a plain string that serves as its model, and
 * compares the two after each edit. The model keeps an anchor and a caret as offsets into the
 * string, where a paragraph mark counts as one character. Both sides are written as strings that
 * show text, caret and selection, so one comparison covers all three. Each step starts from the
 * result of the step before.
 */
import { describe as suite, expect, test } from 'vitest'
import '../text/registrations'
import { moveCursorLeft, moveCursorRight, moveCursorToEnd, moveCursorToStart } from './container-cursor'
import { typeTextIn } from './container-typing'
import { describe, textContainer } from './container.test-model'
import { addNewParagraph, removeSelected } from './enter-and-delete'

/** Returns a generator of random numbers that are the same in each run of a test. */
function randomOf(seed: number): (below: number) => number {
  let state = seed * 2_654_435_761 + 1
  return below => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0
    // `state` can be negative, but the unsigned shift and the mask leave 24 bits, so the result is
    // from 0 to `below - 1`.
    return ((state >>> 8) & 0xffffff) % below
  }
}

/** Text as a string, with `¶` at the end of each paragraph. The last `¶` can be selected, but is never removed. */
class PlainText {
  text = '¶'
  anchor = 0
  /**
   * Equals `text.length` only while a selection includes the last `¶`. Without a selection it
   * stays before that mark.
   */
  caret = 0

  get range(): readonly [number, number] {
    return [Math.min(this.anchor, this.caret), Math.max(this.anchor, this.caret)]
  }
  /**
   * Limiting `to` keeps the last `¶`, so deleting forwards at the end of the text changes nothing.
   */
  private replace(from: number, to: number, text: string): void {
    this.text = this.text.slice(0, from) + text + this.text.slice(Math.min(to, this.text.length - 1))
    this.anchor = this.caret = from + text.length
  }
  /**
   * With `ab¶cd¶` and the range 0 to 3, typing `x` gives `x¶cd¶`, while `remove` gives `cd¶`.
   */
  type(text: string): void {
    const [from, to] = this.range
    // The mark of the last selected paragraph stays.
    this.replace(from, to > from && this.text[to - 1] === '¶' ? to - 1 : to, text)
  }
  remove(direction: -1 | 1): void {
    const [from, to] = this.range
    if (from < to) this.replace(from, to, '')
    else if (direction > 0) this.replace(from, from + 1, '')
    else if (from > 0) this.replace(from - 1, from, '')
  }
  /**
   * Without `extend`, a selection collapses to its edge in the direction of the move, and the
   * caret goes no further.
   */
  move(direction: -1 | 1, extend: boolean): void {
    const [from, to] = this.range
    if (from < to && !extend) this.caret = direction < 0 ? from : to
    else this.caret = Math.max(0, Math.min(this.caret + direction, this.text.length))
    if (extend) return
    this.moveTo(this.caret)
  }
  moveTo(position: number): void {
    this.anchor = this.caret = Math.min(position, this.text.length - 1)
  }
  describe(): string {
    const [from, to] = this.range
    const { text, caret } = this
    const [open, close] = from === to ? ['|', ''] : caret === from ? ['|[', ']'] : ['[', ']|']
    const shown = text.slice(0, from) + open + text.slice(from, to) + close + text.slice(to)
    // The last `¶` is left out, so `[ab¶]|` and `[ab]|¶` both become `[ab]|`.
    const last = shown.lastIndexOf('¶')
    return shown.slice(0, last) + shown.slice(last + 1)
  }
}

suite('random typing, deleting and moving', () => {
  test.each(Array.from({ length: 8 }, (_, seed) => seed))(
    'seed %i: edits give the same result as in a plain string',
    seed => {
      const random = randomOf(seed)
      const container = textContainer('|')
      const plain = new PlainText()
      const done: string[] = []
      for (let i = 0; i < 200; i++) {
        const letter = String.fromCharCode(97 + random(26))
        const action = random(14)
        // Recorded before the edit, so a failure message shows the last four starting states with
        // their action numbers.
        done.push(`${plain.describe()} ${action}`)
        if (action < 4) {
          typeTextIn(container, letter)
          plain.type(letter)
        } else if (action === 4) {
          addNewParagraph(container)
          plain.type('¶')
        } else if (action === 5) {
          removeSelected(container, 'backwards')
          plain.remove(-1)
        } else if (action === 6) {
          removeSelected(container, 'forwards')
          plain.remove(1)
        } else if (action === 7) {
          typeTextIn(container, 'x\ny\nz')
          plain.type('x¶y¶z')
        } else if (action === 8 && random(3) === 0) {
          moveCursorToStart(container)
          plain.moveTo(0)
        } else if (action === 9 && random(3) === 0) {
          moveCursorToEnd(container)
          plain.moveTo(Infinity)
        } else if (action < 12) {
          // Makes one to four moves. Actions 8 and 9 also get here when their draw isn't 0.
          for (let steps = random(4); steps >= 0; steps--) {
            moveCursorLeft(container, { extend: action === 10 })
            plain.move(-1, action === 10)
          }
        } else {
          for (let steps = random(4); steps >= 0; steps--) {
            moveCursorRight(container, { extend: action === 12 })
            plain.move(1, action === 12)
          }
        }
        expect(describe(container), done.slice(-4).join('\n')).toBe(plain.describe())
      }
    },
  )
})
