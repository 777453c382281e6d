/*
 * Checks how the cursor moves through a paragraph and which word or sentence is found around it.
 * Most cases write the paragraph as a string in which "|" is the cursor and square brackets are
 * the selection. A move or search runs on the paragraph built from it, and the outcome is turned
 * back into such a string. Lines, sides and step counts are checked directly, because the string
 * doesn't show them.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { createFieldRuns } from '../fields/field-char'
import { layOut } from '../layout/layout.test-model'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { setContentPos } from '../paragraph/content-correction'
import { setBidi } from '../paragraph/paragraph-setters'
import { refreshCursorPosition } from './cursor-point'
import { moveCursorLeft, moveCursorRight, type TextMove } from './cursor-moves'
import { moveCursorDown, moveCursorToEndOfLine, moveCursorToStartOfLine, moveCursorUp } from './line-moves'
import { getSentenceRangeAtCursor, getWordRangeAtCursor, type PositionRange } from './word-sentence-ranges'
import { setSelectionContentPos } from './paragraph-selection'

beforeAll(() => installTestFonts('gg'))

type Move = (paragraph: CParagraph, move?: TextMove) => boolean | void

const moves = {
  left: moveCursorLeft,
  right: moveCursorRight,
  up: moveCursorUp,
  down: moveCursorDown,
  home: moveCursorToStartOfLine,
  end: moveCursorToEndOfLine,
} satisfies Readonly<Record<string, Move>>
const extend = { extend: true }
const byWord = { byWord: true }

// The last value is what the move returns, true if left out. False doesn't mean that nothing
// changed: "fi|rst" with up and extend still selects back to the start of the line.
test.each<[string, keyof typeof moves, TextMove, string, boolean?]>([
  ['on|e', 'left', {}, 'o|ne'],
  ['on|e', 'right', {}, 'one|'],
  ['|one', 'left', {}, '|one', false],
  ['one|', 'right', {}, 'one|', false],
  ['one/| two', 'left', {}, 'on|e two'],
  // An accent is never separated from its letter.
  ['cafe\u0301|', 'left', {}, 'caf|e\u0301'],
  ['caf|e\u0301', 'right', {}, 'cafe\u0301|'],
  ['👨‍👩‍👧|', 'left', {}, '|👨‍👩‍👧'],
  // A selection collapses to the side of the arrow key.
  ['a[bc]d', 'left', {}, 'a|bcd'],
  ['a[bc]d', 'right', {}, 'abc|d'],
  ['one[ two¶]', 'right', {}, 'one two|', false],
  ['a|bc', 'left', extend, '|[a]bc'],
  ['a|bc', 'right', extend, 'a[b]|c'],
  ['|abc', 'left', extend, '|abc', false],
  ['one two|, three', 'left', byWord, 'one |two, three'],
  ['one two,| three', 'left', byWord, 'one two|, three'],
  ['one | two', 'left', byWord, '|one  two'],
  ['o|ne  two', 'right', byWord, 'one|  two'],
  ['one|  two', 'right', byWord, 'one  two|'],
  ['one|  two', 'right', { extend: true, byWord: true }, 'one[  two]|'],
  ['one {li|nk} two', 'left', byWord, 'one |{link} two'],
  ['a 👩🏽‍👩‍👧|', 'left', byWord, 'a |👩🏽‍👩‍👧'],
  ['a |❤️ b', 'right', byWord, 'a ❤️| b'],
  // Moves between lines and to their edges
  ['first\nfi|rst', 'up', {}, 'fi|rst\nfirst'],
  ['fi|rst\nfirst', 'down', {}, 'first\nfi|rst'],
  ['fi|rst\nsecond', 'up', {}, 'fi|rst\nsecond', false],
  ['fi|rst', 'up', extend, '|[fi]rst', false],
  ['first\nse|cond', 'home', {}, 'first\n|second'],
  ['fi|rst\nsecond', 'end', {}, 'first|\nsecond'],
])('from %j, the move "%s" with the options %j leads to %j', (before, move, options, after, stays = true) => {
  const paragraph = layOut(textParagraph(before))
  refreshCursorPosition(paragraph)
  const isMoved = moves[move](paragraph, options)
  expect(describe(paragraph)).toBe(after)
  // Moves that return nothing, as the type Move permits, are judged by the text alone.
  if (isMoved !== undefined) expect(isMoved).toBe(stays)
})

test('the cursor is shown at the end of a wrapped line or at the start of the next one', () => {
  const paragraph = layOut(textParagraph('|some words in two lines'), { width: 30 })
  moveCursorToEndOfLine(paragraph)
  // Taken now, because the later moves change the cursor of the same paragraph.
  const atEnd = { ...describeCursor(paragraph) }
  moveCursorDown(paragraph)
  moveCursorToStartOfLine(paragraph)
  // The end of the first line and the start of the second are the same place in the text, so only
  // the line and x tell them apart.
  expect([atEnd.text, atEnd.line, describeCursor(paragraph).line]).toEqual([describe(paragraph), 0, 1])
  expect(atEnd.x).toBeGreaterThan(paragraph.cursor.x)
})

test.each([
  ['|שלום', 'rtl', false],
  ['שלום|', 'rtl', true],
  ['שלום one|', 'rtl', true],
  ['שלום on|e', 'rtl', false],
  ['|', 'rtl', false],
  ['one של|ום', 'ltr', true],
  ['one שלום|', 'ltr', false],
])('the cursor in the paragraph %j (%s) is on the left of its text: %s', (notation, direction, isLeftOfText) => {
  const paragraph = textParagraph(notation)
  // Set before the layout, since the direction decides at which side the text begins.
  setBidi(paragraph, direction === 'rtl')
  expect(refreshCursorPosition(layOut(paragraph))).toMatchObject({ isLeftOfText })
})

const describeCursor = (paragraph: CParagraph) => ({
  text: describe(paragraph),
  line: paragraph.cursor.line,
  x: paragraph.cursor.x,
})

// PAGE takes one step although its result also has two letters, while REF lets the cursor in.
test.each([
  ['PAGE', true, 1],
  ['REF x', true, 4],
  ['XE x', false, 1],
])('the cursor skips the hidden parts of a field: %s', (instruction, hasResult, steps) => {
  const paragraph = textParagraph('|')
  const field = createFieldRuns(instruction, { result: 'ab' })
  // Without a result, the two items from index 2 are left out.
  paragraph.fill(hasResult ? field : field.toSpliced(2, 2))
  layOut(paragraph)
  let moveCount = 0
  // The loop ends only when a move returns false, so the end of the paragraph must be reported
  // that way.
  while (moveCursorRight(paragraph)) moveCount++
  // Into the result, past two letters, and out of it.
  expect(moveCount).toBe(steps)
  while (moveCursorLeft(paragraph)) moveCount--
  expect(moveCount).toBe(0)
})

test('moves up and down keep the column across shorter lines', () => {
  const paragraph = layOut(textParagraph('a long li|ne\nab\nanother long one'))
  refreshCursorPosition(paragraph)
  moveCursorDown(paragraph)
  expect(describe(paragraph)).toBe('a long line\nab|\nanother long one')
  moveCursorDown(paragraph)
  moveCursorUp(paragraph)
  moveCursorUp(paragraph)
  // The column comes from the first line, not from the end of "ab", where the cursor stood in
  // between.
  expect(describe(paragraph)).toBe('a long li|ne\nab\nanother long one')
})

/**
 * Selects the range that was found and returns the text with brackets around it, or an empty
 * string if there is no range. The cursor sign is removed, so the expected strings need only
 * brackets.
 */
const selected = (notation: string, find: (paragraph: CParagraph) => PositionRange | undefined): string => {
  const paragraph = textParagraph(notation)
  const range = find(paragraph)
  if (!range) return ''
  setSelectionContentPos(paragraph, range.start, range.end)
  setContentPos(paragraph, range.end, { isExact: true })
  return describe(paragraph).replace('|', '')
}

// A comma or point belongs to a number only between digits: "24,960.50" is one word, but the comma
// before " 3" ends it, and in "1,a" only the letter is found. Run borders, written as "/", don't
// interrupt a word.
test.each([
  ['one tw|o three', 'one [two] three'],
  ['one two|.', 'one [two].'],
  ['$24,9|60.50, 3', '$[24,960.50], 3'],
  ['1|.5.', '[1.5].'],
  ['at 24/,960/.|/50 now', 'at [24,960.50] now'],
  ['٢٤٬٩|٦٠٫٥٠', '[٢٤٬٩٦٠٫٥٠]'],
  ['1,|a', '1,[a]'],
  ['one | two', ''],
  ['one|\u00a0two', '[one]\u00a0two'],
  ['|one', '[one]'],
  ['I |❤️ you', 'I [❤️] you'],
  ['I ❤/️| you', 'I [❤️] you'],
  ['ab👩🏽‍👩‍👧|', 'ab[👩🏽‍👩‍👧]'],
])('finds the word at %j', (before, after) => expect(selected(before, getWordRangeAtCursor)).toBe(after))

// The point in "1.5" doesn't end a sentence, but "!" does, and the spaces around the sentence are
// left out. Without a closing sign, the sentence reaches to the end of the text.
test.each([
  ['One. Tw|o 1.5! Three', 'One. [Two 1.5!] Three'],
  ['No en|d', '[No end]'],
  ['第一。第|二。', '第一。[第二。]'],
])('finds the sentence at %j', (before, after) => expect(selected(before, getSentenceRangeAtCursor)).toBe(after))
