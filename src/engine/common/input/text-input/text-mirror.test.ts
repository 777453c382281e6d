import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import type { TextInputTarget } from './input-target'
import { type MirrorArea, TextMirror } from './text-mirror'

/** A text area with only what a keyboard and the mirror use. */
class Area implements MirrorArea {
  writes = 0
  private text = ''
  selectionStart = 0
  selectionEnd = 0
  readonly selectionDirection = 'none'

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

/** Creates a mirror with a target of one paragraph that records its keys. `marked` has "|" at the caret. */
function typeInto(marked: string) {
  const keys: string[] = []
  const target = {
    text: marked.replace('|', ''),
    anchor: marked.indexOf('|'),
    caret: marked.indexOf('|'),
    composing: 0,
    isBroken: false,
    /** Returns the text on both sides of the selection. */
    sides() {
      const [start, end] = [Math.min(target.anchor, target.caret), Math.max(target.anchor, target.caret)]
      return { before: target.text.slice(0, start), after: target.text.slice(end), hasSelection: start < end }
    },
    textAroundCaret(max: number) {
      const { before, after, hasSelection } = target.sides()
      return { before: before.slice(-max), after: after.slice(0, max), hasSelection }
    },
    replaceAroundCaret(removedBefore: number, removedAfter: number, text: string, composing: number) {
      expect(text.isWellFormed()).toBe(true)
      if (target.isBroken) throw new Error('The target is broken')
      const { before, after } = target.sides()
      const start = before.slice(0, before.length - removedBefore) + text
      target.text = start + after.slice(removedAfter)
      target.anchor = target.caret = start.length
      target.composing = composing
    },
    endComposition: () => (target.composing = 0),
    inputKind: () => 'text' as const,
  }
  const pressKey: TextMirror['pressKey'] = (key, { shiftKey = false } = {}) => {
    keys.push(key)
    const { before, after, hasSelection } = target.sides()
    if (key === 'Backspace' && hasSelection) target.replaceAroundCaret(0, 0, '', 0)
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return
    const isBack = key === 'ArrowLeft'
    // Without the shift key, the first arrow key only ends the selection.
    if (hasSelection && !shiftKey) target.caret = isBack ? before.length : target.text.length - after.length
    else if (isBack) target.caret -= target.text.codePointAt(target.caret - 2)! > 0xffff ? 2 : 1
    else target.caret += target.text.codePointAt(target.caret)! > 0xffff ? 2 : 1
    if (!shiftKey) target.anchor = target.caret
  }
  const area = new Area()
  const mirror = new TextMirror(area, pressKey)
  mirror.setTarget(target satisfies TextInputTarget)
  const shown = () => `${target.text.slice(0, target.caret)}|${target.text.slice(target.caret)}`
  return { target, area, mirror, keys, shown }
}

/** Returns all positions that don't split a character. */
function boundaries(text: string): number[] {
  let position = 0
  return [0, ...Array.from(text, character => (position += character.length))]
}

test('repeats all changes of the text area in the target', () => {
  const random = new Random(7)
  const randomText = (length: number) =>
    Array.from({ length: random.below(length) }, () => random.pick('a', 'b', ' ', '😀', '😁', 'é')).join('')
  for (let round = 0; round < 300; round++) {
    const { target, area, mirror } = typeInto(`${randomText(400)}|${randomText(400)}`)
    for (let step = 0; step < 20; step++) {
      if (random.below(5) === 0) {
        target.anchor = target.caret = random.pick(...boundaries(target.text))
        mirror.refresh()
      }
      const positions = boundaries(area.value).slice(1)
      const somePart = () =>
        [random.pick(...positions), random.pick(...positions)].toSorted((a, b) => a - b) as [number, number]
      if (random.below(5) === 0) {
        const [start, end] = somePart()
        const moved = start - area.selectionStart
        const from = Math.min(target.anchor, target.caret) + moved
        area.setSelectionRange(start, end)
        mirror.followSelection()
        expect([target.anchor, target.caret].toSorted((a, b) => a - b)).toEqual([from, from + end - start])
        continue
      }
      const seenFrom = Math.min(target.anchor, target.caret) - (area.selectionStart - 1)
      const seenTo = seenFrom + area.value.length - 1
      const typed = randomText(4)
      const [start, end] = somePart()
      area.replace(start, end, typed, start + random.pick(...boundaries(typed)))
      const expected = target.text.slice(0, seenFrom) + area.value.slice(1) + target.text.slice(seenTo)
      const caret = seenFrom + area.selectionEnd - 1
      mirror.handleInput(undefined)
      expect({ text: target.text, caret: target.caret }).toEqual({ text: expected, caret })
    }
  }
})

// The positions include the line feed before the text.
test.each([
  // what                          before      from to  typed       after          keys
  ['a letter', 'wo|d', 3, 3, 'r', 'wor|d', []],
  ['a corrected word', 'so teh|', 4, 7, 'the ', 'so the |', []],
  ['only the corrected word if others follow', 'teh 😀, ok|', 1, 4, 'the', 'the| 😀, ok', Array(6).fill('ArrowLeft')],
  ['Backspace at the start', '|word', 0, 1, '', '|word', ['Backspace']],
  ['deletion of the first word', 'one| two', 0, 4, '', '| two', []],
  ['a dictated line feed', 'one|', 4, 4, ' two\nX', 'one twoX|', ['Enter']],
  ['the replacement of half a character', '😀|', 2, 3, '\ude01', '😁|', []],
])('passes on %s', (_what, before, from, to, typed, after, expectedKeys) => {
  const { area, mirror, keys, shown } = typeInto(before)
  area.replace(from, to, typed)
  mirror.handleInput(undefined)
  expect([shown(), keys]).toEqual([after, expectedKeys])
})

describe('a composition', () => {
  test('underlines its text before the caret and leaves the text area unchanged', () => {
    const { target, area, mirror } = typeInto('old |')
    const written = area.writes
    area.replace(5, 5, 'かn')
    mirror.handleInput('かn')
    area.replace(6, 7, 'な')
    mirror.handleInput('かな')
    expect([target.text, target.composing, area.writes]).toEqual(['old かな', 2, written])
    mirror.handleInput(undefined)
    expect(target.composing).toBe(0)
  })

  test('continues after a save', () => {
    const { target, area, mirror } = typeInto('old |')
    area.replace(5, 5, 'ni')
    mirror.handleInput('ni')
    mirror.keepComposed()
    expect([target.text, target.composing]).toEqual(['old ni', 0])
    area.replace(5, 7, '你')
    mirror.handleInput('你')
    expect([target.text, target.composing]).toEqual(['old 你', 1])
  })

  test('of a whole word leaves the caret where the keyboard puts it', () => {
    const { target, area, mirror, shown } = typeInto('helo|')
    area.setSelectionRange(4, 4)
    mirror.followSelection()
    for (const [word, caret] of [
      ['hellxo', 6],
      ['hello', 5],
    ] as const) {
      area.replace(1, area.value.length, word)
      mirror.handleInput(word)
      area.setSelectionRange(caret, caret)
      mirror.followSelection()
    }
    expect([shown(), target.composing]).toEqual(['hell|o', 4])
  })

  test('of an earlier word leaves the words between it and the caret unchanged', () => {
    const { target, area, mirror, keys, shown } = typeInto('teh man|')
    area.replace(1, 4, 'the')
    mirror.handleInput('the')
    expect([shown(), target.composing, keys]).toEqual(['the| man', 3, Array(4).fill('ArrowLeft')])
  })

  test('of several words keeps the caret behind them when the first one is converted', () => {
    const { target, area, mirror, keys, shown } = typeInto('|')
    area.replace(1, 1, 'ni hao')
    mirror.handleInput('ni hao')
    area.replace(1, 3, '你', 6)
    mirror.handleInput('你 hao')
    expect([shown(), target.composing, keys]).toEqual(['你 hao|', 5, []])
  })

  test('turns line feeds into Enter keys only when it ends', () => {
    const { area, mirror, keys, shown } = typeInto('|')
    area.replace(1, 1, 'one\ntwo')
    mirror.handleInput('one\ntwo')
    expect([shown(), area.value, keys]).toEqual(['one two|', '\none\ntwo', []])
    mirror.handleInput(undefined)
    expect([shown(), keys]).toEqual(['onetwo|', ['Enter']])
  })

  test('continues if its text was inserted somewhere else than at the caret', () => {
    const { target, area, mirror, shown } = typeInto('beside|')
    const { replaceAroundCaret } = target
    target.replaceAroundCaret = (...change) => {
      Object.assign(target, { text: '', anchor: 0, caret: 0, replaceAroundCaret })
      replaceAroundCaret(...change)
    }
    for (const text of ['S', 'Si']) {
      area.replace(7, 6 + text.length, text)
      mirror.handleInput(text)
    }
    expect([shown(), area.value]).toEqual(['Si|', '\nbesideSi'])
    mirror.handleInput(undefined)
    expect([shown(), area.value]).toEqual(['Si|', '\nSi'])
  })

  test('starts again if the target has not inserted the text', () => {
    const { target, area, mirror } = typeInto('locked|')
    target.replaceAroundCaret = () => {}
    area.replace(7, 7, 'k')
    mirror.handleInput('k')
    expect(area.value).toBe('\nlocked')
  })
})

test('does not rewrite the text area while characters are typed into a long text', () => {
  const { target, area, mirror } = typeInto(`${'long '.repeat(100)}|${'text '.repeat(100)}`)
  const written = area.writes
  for (let i = 0; i < 1500; i++) {
    area.replace(area.selectionEnd, area.selectionEnd, 'x')
    mirror.handleInput(undefined)
  }
  expect(area.writes).toBe(written)
  expect(target.text).toContain(`long ${'x'.repeat(1500)}text`)
})

test('shows the real text after a failure, and typing continues', () => {
  const { target, area, mirror, shown } = typeInto('text|')
  target.isBroken = true
  area.replace(5, 5, '!')
  expect(() => mirror.handleInput(undefined)).toThrow('The target is broken')
  expect(area.value).toBe('\ntext')
  target.isBroken = false
  area.replace(5, 5, '?')
  mirror.handleInput(undefined)
  expect(shown()).toBe('text?|')
})

test('deletes with one key a selection that the keyboard cannot see', () => {
  const { target, area, mirror, keys } = typeInto('one | three')
  target.textAroundCaret = () => ({ before: 'one ', after: ' three', hasSelection: true })
  mirror.refresh()
  area.replace(4, 5, '')
  mirror.handleInput(undefined)
  expect(keys).toEqual(['Backspace'])
})

test('keeps a selection made by sliding on the keyboard visible, and deletes all of it', () => {
  const { target, area, mirror, shown } = typeInto(`${'word '.repeat(60)}|end`)
  const written = area.writes
  for (let start = area.selectionEnd - 5; start > 0; start -= 50) {
    area.setSelectionRange(start, area.value.length - 3)
    mirror.followSelection()
  }
  expect([target.caret, target.anchor, area.writes]).toEqual([145, 300, written])
  area.replace(area.selectionStart, area.selectionEnd, '')
  mirror.handleInput(undefined)
  expect(shown()).toBe(`${'word '.repeat(29)}|end`)
})

test('moves the caret through text that the keyboard does not see', () => {
  const { target, area, mirror, keys } = typeInto('one two|')
  Object.assign(target, { textPassed: (length: number) => (length === -3 ? 'removed two' : '') })
  area.setSelectionRange(5, 5)
  mirror.followSelection()
  expect(keys).toHaveLength('removed two'.length)
})

test('sliding to the left in right-to-left text leads back to what was typed before', () => {
  const { target, area, mirror, keys } = typeInto('שלום|')
  const { textAroundCaret } = target
  Object.assign(target, { textAroundCaret: (max: number) => ({ ...textAroundCaret(max), isRightToLeft: true }) })
  area.setSelectionRange(3, 3)
  mirror.followSelection()
  expect(keys).toEqual(['ArrowRight', 'ArrowRight'])
})

test('sliding over the start of a paragraph selects only its text', () => {
  const { area, mirror, keys } = typeInto('a😀👨‍👩‍👧é|')
  area.setSelectionRange(0, area.value.length)
  mirror.followSelection()
  expect(keys).toEqual(['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowLeft'])
})

test('sends Backspace for replaced text to a target that only takes new text', () => {
  const events: unknown[] = []
  const area = new Area()
  const mirror = new TextMirror(area, key => events.push(key))
  mirror.setTarget({ typeText: codes => events.push(codes), inputKind: () => 'text' })
  area.replace(1, 1, 'に😀')
  mirror.handleInput('に😀')
  area.replace(1, 4, '二')
  mirror.handleInput('二')
  mirror.handleInput(undefined)
  expect(events).toEqual([[0x306b, 0x1f600], 'Backspace', 'Backspace', [0x4e8c]])
  expect(area.value).toBe('\n')
})
