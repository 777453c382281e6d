/*
 * Checks where the cursor and selection end up after cursor keys and after removing a word. A text
 * model written as a string becomes a container, keys are turned into moves by `cursorMoveOf` and
 * applied to it, and `describe` turns the result back into the same notation. In it, "|" is the
 * cursor, brackets enclose the selection, "¶" ends a paragraph, and "<c;d>" is a table row with
 * two cells. The cursor stands outside the bracket at the moving end of the selection, so "[ab]|"
 * and "|[ab]" differ in direction. Tests that move by lines call `recalculateContainer` first,
 * because line breaks decide the result.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import '../text/registrations'
import { CParagraph } from '../text/paragraph/paragraph'
import { setBidi } from '../text/paragraph/paragraph-setters'
import { refreshCursorPosition, showCursor } from './container-cursor'
import { recalculateContainer } from './container-layout'
import { describe, textContainer } from './container.test-model'
import { cursorMoveOf, removeBesideCursor } from './text-keys'

beforeAll(() => installTestFonts('gg'))

const keys = { '↑': 'ArrowUp', '↓': 'ArrowDown', '←': 'ArrowLeft', '→': 'ArrowRight', '⇤': 'Home', '⇥': 'End' } as const

/**
 * In the second column, each character is a key with Shift, and a character after "^" is a key with Ctrl and Shift. A
 * line has room for five characters.
 */
test.each([
  ['|ab¶cd¶¶ef', '↓', '[ab¶]|cd¶¶ef'],
  ['|ab¶cd¶¶ef', '↓↓↓', '[ab¶cd¶¶]|ef'],
  ['|ab¶cd¶¶ef¶gh', '↓↓↓↓', '[ab¶cd¶¶ef¶]|gh'],
  ['|ab¶cd¶¶ef', '↓↓↓↑↑↑', '|ab¶cd¶¶ef'],
  ['a|b¶cd¶ef', '↓↓↑', 'a[b¶c]|d¶ef'],
  ['a|b¶cd¶ef', '↓↑', 'a|b¶cd¶ef'],
  ['abc|d¶¶efgh', '↓↓', 'abc[d¶¶efg]|h'],
  ['ab¶|cd¶ef', '↑↓', 'ab¶|cd¶ef'],
  ['|aaaaaaaa¶bbbbbbbb¶c', '↓↓↓', '[aaaaaaaa¶bbbbb]|bbb¶c'],
  ['|aaaaaaaa¶bbbbbbbb¶c', '↓↓↓↑', '[aaaaaaaa¶]|bbbbbbbb¶c'],
  ['|ab¶<c;d>¶ef¶gh', '↓↓↓', '[ab¶<c;d>¶ef¶]|gh'],
  ['|ab¶cd¶ef', '⇥→⇥', '[ab¶cd]|¶ef'],
  ['a[b¶c]|d¶ef', '⇤⇥', 'a[b¶cd]|¶ef'],
  ['a|b¶cd¶ef', '^↓^↓', 'a[b¶cd¶]|ef'],
  ['a|b¶cd¶ef', '^↓^↓^↑', 'a[b¶]|cd¶ef'],
  ['ab¶cd¶e|f', '^↑^↑', 'ab¶|[cd¶e]f'],
  ['ab¶<c>¶e|f', '←←←→→', 'ab¶<c>¶|[e]f'],
])('in %j, the keys "%s" with Shift lead to %j', (text, pressed, expected) => {
  // The narrow frame wraps eight letters into lines of five and three. From the start of
  // "aaaaaaaa¶bbbbbbbb¶c", three presses of ↓ therefore end after the fifth "b", not in the third
  // paragraph.
  const container = textContainer(text, undefined, { frame: { x: 0, y: 0, xLimit: 9, yLimit: 1000 } })
  recalculateContainer(container)
  refreshCursorPosition(container)
  // Each match is one key press with an optional "^" before it, so "^↓^↓" gives two presses with
  // Ctrl.
  for (const [, ctrl, sign] of pressed.matchAll(/(\^?)(.)/g)) {
    const key = keys[sign as keyof typeof keys]
    const ctrlKey = ctrl !== ''
    cursorMoveOf({ key, ctrlKey, metaKey: false, shiftKey: true })!(container, { extend: true })
    showCursor(container)
  }
  expect(describe(container)).toBe(expected)
})

test('the cursor keeps its column in short lines until it moves otherwise', () => {
  const container = textContainer('abc|d¶¶a¶abcd¶¶abcd', undefined, {
    frame: { x: 0, y: 0, xLimit: 100, yLimit: 1000 },
  })
  recalculateContainer(container)
  refreshCursorPosition(container)
  const press = (...names: (keyof typeof keys)[]) => {
    for (const name of names) {
      cursorMoveOf({ key: keys[name], ctrlKey: false, metaKey: false, shiftKey: false })!(container, { extend: false })
      showCursor(container)
    }
    return describe(container)
  }
  // Column 3 survives the empty paragraph and the single "a", where the cursor can only stand at
  // column 1.
  expect(press('↓', '↓', '↓')).toBe('abcd¶¶a¶abc|d¶¶abcd')
  // This continues from the previous result. → and ← lead out of the empty paragraph and back,
  // which replaces the remembered column 3 with 0.
  expect(press('↓', '→', '←', '↓')).toBe('abcd¶¶a¶abcd¶¶|abcd')
})

// The line is counted from the end with the cursor, but in the last case the column comes from the
// start of the selection: 1 instead of 2.
test.each([
  ['aa¶a[a¶a]|a', 'ArrowUp', 'aa¶a|a¶aa'],
  ['aa¶a|[a¶a]a¶aa', 'ArrowDown', 'aa¶aa¶a|a¶aa'],
  ['aa¶a[a¶a]|a¶aa', 'ArrowDown', 'aa¶aa¶aa¶a|a'],
  ['aa¶a[a]|', 'ArrowUp', 'a|a¶aa'],
])('in %j, %s moves the cursor from the selection to %j', (text, key, expected) => {
  const container = textContainer(text, undefined, { frame: { x: 0, y: 0, xLimit: 100, yLimit: 1000 } })
  recalculateContainer(container)
  cursorMoveOf({ key, ctrlKey: false, metaKey: false, shiftKey: false })!(container, { extend: false })
  expect(describe(container)).toBe(expected)
})

test('in right-to-left paragraphs, the arrow keys exchange their directions', () => {
  const container = textContainer('ab| cd¶ef')
  const [first] = container.content
  // Only the first paragraph is changed, so the second still runs from left to right.
  if (first instanceof CParagraph) setBidi(first, true)
  const press = (key: string, modifiers: { readonly ctrlKey?: boolean; readonly shiftKey?: boolean } = {}) => {
    const { ctrlKey = false, shiftKey = false } = modifiers
    cursorMoveOf({ key, ctrlKey, metaKey: false, shiftKey })!(container, { extend: shiftKey })
    return describe(container)
  }
  expect(press('ArrowRight')).toBe('a|b cd¶ef')
  expect(press('ArrowLeft', { shiftKey: true })).toBe('a[b]| cd¶ef')
  expect(press('ArrowLeft')).toBe('ab| cd¶ef')
  expect(press('ArrowLeft', { ctrlKey: true })).toBe('ab cd|¶ef')
  press('End')
  // ArrowLeft goes forward into the second paragraph, where ArrowRight is the key that goes
  // forward.
  expect([press('ArrowLeft'), press('ArrowRight')]).toEqual(['ab cd¶|ef', 'ab cd¶e|f'])
})

test('Ctrl+Down moves the cursor from cell to cell, and then out of the table', () => {
  const container = textContainer('a|b¶<c;d>¶e')
  // The callbacks share one container, so each entry shows the state after one more press. The
  // last press finds no further paragraph and goes to the end of the text.
  const texts = Array.from({ length: 4 }, () => {
    cursorMoveOf({ key: 'ArrowDown', ctrlKey: true, metaKey: false, shiftKey: false })!(container, { extend: false })
    return describe(container)
  })
  expect(texts).toEqual(['ab¶<|c;d>¶e', 'ab¶<c;|d>¶e', 'ab¶<c;d>¶|e', 'ab¶<c;d>¶e|'])
})

// At a paragraph's edge only the mark is removed, which joins the paragraphs. At a cell's edge
// nothing is removed, and from behind a table the cursor just moves into its last cell.
test.each([
  ['one two|', 'before', 'one |'],
  ['|one two', 'after', '| two'],
  ['one two¶|three', 'before', 'one two|three'],
  ['one two|¶three four', 'after', 'one two|three four'],
  ['one¶¶|three', 'before', 'one¶|three'],
  ['a¶<b c|;d>¶e', 'before', 'a¶<b |;d>¶e'],
  ['a¶<|b;c>¶d', 'before', 'a¶<|b;c>¶d'],
  ['a¶<b|;c>¶d', 'after', 'a¶<b|;c>¶d'],
  ['a¶<b>¶|c', 'before', 'a¶<b|>¶c'],
] as const)('in %j, removing the word %s the cursor leaves %j', (text, side, expected) => {
  const container = textContainer(text)
  removeBesideCursor(container, side === 'after' ? 1 : -1, true)
  expect(describe(container)).toBe(expected)
})
