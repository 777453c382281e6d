import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import type { TextInputTarget } from './input-target'
import { type MirrorArea, TextMirror } from './text-mirror'

/** A text area as far as a keyboard and the mirror use it. */
class Area implements MirrorArea {
  writes = 0
  private text = ''
  selectionStart = 0
  selectionEnd = 0
  selectionDirection = 'none' as const

  get value(): string {
    return this.text
  }

  set value(text: string) {
    this.text = text
    this.writes++
  }

  setSelectionRange(start: number | null, end: number | null): void {
    this.selectionStart = start ?? 0
    this.selectionEnd = end ?? 0
  }

  replace(start: number, end: number, text: string, caret = start + text.length): void {
    this.text = this.text.slice(0, start) + text + this.text.slice(end)
    this.setSelectionRange(caret, caret)
  }
}

/** One paragraph, written with "|" at the caret, that notes the keys it gets. */
function typeInto(marked: string) {
  const keys: string[] = []
  const target = {
    text: marked.replace('|', ''),
    caret: marked.indexOf('|'),
    composing: 0,
    isBroken: false,
    textAroundCaret: (max: number) => ({
      before: target.text.slice(Math.max(0, target.caret - max), target.caret),
      after: target.text.slice(target.caret, target.caret + max),
    }),
    replaceAroundCaret(before: number, after: number, text: string, composing: number) {
      expect(text.isWellFormed()).toBe(true)
      if (target.isBroken) throw new Error('The target is broken')
      const start = target.caret - before
      target.text = target.text.slice(0, start) + text + target.text.slice(target.caret + after)
      target.caret = start + text.length
      target.composing = composing
    },
    endComposition: () => (target.composing = 0),
    inputKind: () => 'text' as const,
  }
  const area = new Area()
  const mirror = new TextMirror(area, key => {
    keys.push(key)
    const [before, after] = [target.text.slice(0, target.caret), target.text.slice(target.caret)]
    if (key === 'ArrowLeft') target.caret -= Array.from(before).at(-1)?.length ?? 0
    if (key === 'ArrowRight') target.caret += Array.from(after)[0]?.length ?? 0
  })
  mirror.setTarget(target satisfies TextInputTarget)
  const shown = () => `${target.text.slice(0, target.caret)}|${target.text.slice(target.caret)}`
  return { target, area, mirror, keys, shown }
}

/** Positions between whole characters. */
function boundaries(text: string): number[] {
  let position = 0
  return [0, ...Array.from(text, character => (position += character.length))]
}

test('whatever a keyboard does to the area happens to the text', () => {
  const random = new Random(7)
  const randomText = (length: number) =>
    Array.from({ length: random.below(length) }, () => random.pick('a', 'b', ' ', '😀', '😁', 'é')).join('')
  for (let round = 0; round < 300; round++) {
    const { target, area, mirror } = typeInto(`${randomText(400)}|${randomText(400)}`)
    for (let step = 0; step < 20; step++) {
      if (random.below(5) === 0) {
        target.caret = random.pick(...boundaries(target.text))
        mirror.refresh()
      }
      const seenFrom = target.caret - (area.selectionEnd - 1)
      const seenTo = seenFrom + area.value.length - 1
      const places = boundaries(area.value).slice(1)
      const [one, other] = [random.pick(...places), random.pick(...places)]
      const typed = randomText(4)
      const start = Math.min(one, other)
      area.replace(start, Math.max(one, other), typed, start + random.pick(...boundaries(typed)))
      const expected = target.text.slice(0, seenFrom) + area.value.slice(1) + target.text.slice(seenTo)
      const caret = seenFrom + area.selectionEnd - 1
      mirror.takeInput(undefined)
      expect({ text: target.text, caret: target.caret }).toEqual({ text: expected, caret })
    }
  }
})

// Positions count the line feed in front of the text.
test.each([
  // what                          before      from to  typed       after          keys
  ['a letter', 'wo|d', 3, 3, 'r', 'wor|d', []],
  ['a corrected word', 'so teh|', 4, 7, 'the ', 'so the |', []],
  ['Backspace at the start', '|word', 0, 1, '', '|word', ['Backspace']],
  ['deletion of the first word', 'one| two', 0, 4, '', '| two', []],
  ['a dictated line feed', 'one|', 4, 4, ' two\nX', 'one twoX|', ['Enter']],
  ['half of a character replaced', '😀|', 2, 3, '\ude01', '😁|', []],
])('%s', (_what, before, from, to, typed, after, expectedKeys) => {
  const { area, mirror, keys, shown } = typeInto(before)
  area.replace(from, to, typed)
  mirror.takeInput(undefined)
  expect([shown(), keys]).toEqual([after, expectedKeys])
})

describe('a composition', () => {
  test('is marked as far as it reaches before the caret, and its area is left alone', () => {
    const { target, area, mirror } = typeInto('old |')
    const written = area.writes
    area.replace(5, 5, 'かn')
    mirror.takeInput('かn')
    area.replace(6, 7, 'な')
    mirror.takeInput('かな')
    expect([target.text, target.composing, area.writes]).toEqual(['old かな', 2, written])
    mirror.takeInput(undefined)
    expect(target.composing).toBe(0)
  })

  test('starts anew when the target has not taken it', () => {
    const { target, area, mirror } = typeInto('locked|')
    target.replaceAroundCaret = () => {}
    area.replace(7, 7, 'k')
    mirror.takeInput('k')
    expect(area.value).toBe('\nlocked')
  })
})

test('the area is not written while letters come into a long text', () => {
  const { target, area, mirror } = typeInto(`${'long '.repeat(100)}|${'text '.repeat(100)}`)
  const written = area.writes
  for (let i = 0; i < 150; i++) {
    area.replace(area.selectionEnd, area.selectionEnd, 'x')
    mirror.takeInput(undefined)
  }
  expect(area.writes).toBe(written)
  expect(target.text).toContain(`long ${'x'.repeat(150)}text`)
})

test('after a failure the area shows the text as it is, and typing goes on', () => {
  const { target, area, mirror, shown } = typeInto('text|')
  target.isBroken = true
  area.replace(5, 5, '!')
  expect(() => mirror.takeInput(undefined)).toThrow('The target is broken')
  expect(area.value).toBe('\ntext')
  target.isBroken = false
  area.replace(5, 5, '?')
  mirror.takeInput(undefined)
  expect(shown()).toBe('text?|')
})

test('whatever is selected goes with one key, and stays in sight of no keyboard', () => {
  const { target, area, mirror, keys } = typeInto('one | three')
  target.textAroundCaret = () => ({ before: 'one ', after: ' three', hasSelection: true })
  mirror.refresh()
  area.replace(4, 5, '')
  mirror.takeInput(undefined)
  expect(keys).toEqual(['Backspace'])
})

test('a selection made by the keyboard is made with keys', () => {
  const { area, mirror, keys } = typeInto('one two|')
  area.setSelectionRange(5, 7)
  mirror.followSelection()
  expect(keys).toEqual(['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowRight', 'ArrowRight'])
  keys.length = 0
  area.setSelectionRange(0, 8)
  mirror.followSelection()
  expect(keys).toEqual(['a'])
})

test('a target that only takes new text gets keys for what is replaced', () => {
  const events: unknown[] = []
  const area = new Area()
  const mirror = new TextMirror(area, key => events.push(key))
  mirror.setTarget({ enterText: codes => events.push(codes), inputKind: () => 'text' })
  area.replace(1, 1, 'に😀')
  mirror.takeInput('に😀')
  area.replace(1, 4, '二')
  mirror.takeInput('二')
  mirror.takeInput(undefined)
  expect(events).toEqual([[0x306b, 0x1f600], 'Backspace', 'Backspace', [0x4e8c]])
  expect(area.value).toBe('\n')
})
