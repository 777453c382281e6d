import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import '../text/registrations'
import { refreshCursorPosition } from './container-cursor'
import { recalculateContainer } from './container-layout'
import { describe, textContainer } from './container.test-model'
import { cursorMoveOf, removeBesideCursor } from './text-keys'

beforeAll(() => installTestFonts('gg'))

const keys = { u: 'ArrowUp', d: 'ArrowDown', l: 'ArrowLeft', r: 'ArrowRight', h: 'Home', e: 'End' } as const

/**
 * In the second column, each letter is a key with Shift, and a capital letter is a key with Ctrl and Shift. A line has
 * room for five characters.
 */
test.each([
  ['|ab¶cd¶¶ef', 'd', '[ab¶]|cd¶¶ef'],
  ['|ab¶cd¶¶ef', 'ddd', '[ab¶cd¶¶]|ef'],
  ['|ab¶cd¶¶ef', 'ddduuu', '|ab¶cd¶¶ef'],
  ['a|b¶cd¶ef', 'ddu', 'a[b¶c]|d¶ef'],
  ['a|b¶cd¶ef', 'du', 'a|b¶cd¶ef'],
  ['abc|d¶¶efgh', 'dd', 'abc[d¶¶efg]|h'],
  ['ab¶|cd¶ef', 'ud', 'ab¶|cd¶ef'],
  ['|aaaaaaaa¶bbbbbbbb¶c', 'ddd', '[aaaaaaaa¶bbbbb]|bbb¶c'],
  ['|aaaaaaaa¶bbbbbbbb¶c', 'dddu', '[aaaaaaaa¶]|bbbbbbbb¶c'],
  ['|ab¶<c;d>¶ef¶gh', 'ddd', '[ab¶<c;d>¶ef¶]|gh'],
  ['|ab¶cd¶ef', 'ere', '[ab¶cd]|¶ef'],
  ['a[b¶c]|d¶ef', 'he', 'a[b¶cd]|¶ef'],
  ['a|b¶cd¶ef', 'DD', 'a[b¶cd¶]|ef'],
  ['a|b¶cd¶ef', 'DDU', 'a[b¶]|cd¶ef'],
  ['ab¶cd¶e|f', 'UU', 'ab¶|[cd¶e]f'],
  ['ab¶<c>¶e|f', 'lllrr', 'ab¶<c>¶|[e]f'],
])('%s, with %s: %s', (text, pressed, expected) => {
  const container = textContainer(text, undefined, { frame: { x: 0, y: 0, xLimit: 9, yLimit: 1000 } })
  recalculateContainer(container)
  refreshCursorPosition(container)
  for (const letter of pressed) {
    const key = keys[letter.toLowerCase() as keyof typeof keys]
    const ctrlKey = letter !== letter.toLowerCase()
    cursorMoveOf({ key, ctrlKey, metaKey: false, shiftKey: true })!(container, { extend: true })
  }
  expect(describe(container)).toBe(expected)
})

test.each([
  ['aa¶a[a¶a]|a', 'ArrowUp', 'aa¶a|a¶aa'],
  ['aa¶a|[a¶a]a¶aa', 'ArrowDown', 'aa¶aa¶a|a¶aa'],
  ['aa¶a[a¶a]|a¶aa', 'ArrowDown', 'aa¶aa¶aa¶a|a'],
  ['aa¶a[a]|', 'ArrowUp', 'a|a¶aa'],
])('%s: %s moves the cursor from the selection to %s', (text, key, expected) => {
  const container = textContainer(text, undefined, { frame: { x: 0, y: 0, xLimit: 100, yLimit: 1000 } })
  recalculateContainer(container)
  cursorMoveOf({ key, ctrlKey: false, metaKey: false, shiftKey: false })!(container, { extend: false })
  expect(describe(container)).toBe(expected)
})

test('Ctrl+Down moves the cursor from cell to cell, and then out of the table', () => {
  const container = textContainer('a|b¶<c;d>¶e')
  const places = Array.from({ length: 4 }, () => {
    cursorMoveOf({ key: 'ArrowDown', ctrlKey: true, metaKey: false, shiftKey: false })!(container, { extend: false })
    return describe(container)
  })
  expect(places).toEqual(['ab¶<|c;d>¶e', 'ab¶<c;|d>¶e', 'ab¶<c;d>¶|e', 'ab¶<c;d>¶e|'])
})

test.each([
  ['one two|', -1, 'one |'],
  ['|one two', 1, '| two'],
  ['one two¶|three', -1, 'one two|three'],
  ['one two|¶three four', 1, 'one two|three four'],
  ['one¶¶|three', -1, 'one¶|three'],
  ['a¶<b c|;d>¶e', -1, 'a¶<b |;d>¶e'],
  ['a¶<|b;c>¶d', -1, 'a¶<|b;c>¶d'],
  ['a¶<b|;c>¶d', 1, 'a¶<b|;c>¶d'],
  ['a¶<b>¶|c', -1, 'a¶<b|>¶c'],
] as const)('%s: removing a word in direction %i leaves %s', (text, direction, expected) => {
  const container = textContainer(text)
  removeBesideCursor(container, direction, true)
  expect(describe(container)).toBe(expected)
})
