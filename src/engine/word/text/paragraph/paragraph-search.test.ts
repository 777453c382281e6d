/*
 * Checks which character ranges a search finds in a paragraph and which result comes next from a
 * given place. `resultsOf` runs the search, which leaves its results in the paragraph, and turns
 * their run positions into offsets that don't depend on how the text is split. Fixed cases cover
 * the matching rules, and random ones compare the search with `indexOf`.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { TextMatcher, type MatchOptions } from '../text-matcher'
import { textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'
import { nextSearchResultId, searchInParagraph } from './paragraph-search'
import type { CParagraph } from './paragraph'

/** Returns the start and end of each result, in characters from the paragraph's start. */
function resultsOf(paragraph: CParagraph, pattern: string, options?: MatchOptions): readonly (readonly number[])[] {
  let id = 0
  searchInParagraph(paragraph, new TextMatcher(pattern, options), () => String(id++))
  const runs = [...runsOf(paragraph)]
  // A position counts from the start of its run, so the lengths of the runs before it are added.
  return [...paragraph.searchResults.values()].map(({ start, end }) =>
    [start, end].map(({ run, position }) =>
      runs.slice(0, runs.indexOf(run!)).reduce((sum, { elements }) => sum + elements.length, position),
    ),
  )
}

// In the first case, the match that starts at 0 fails at its fifth letter, and the search must
// still find the one at 3, which crosses a run border. A soft hyphen is passed over but counts in
// the range, so "software" ends at 9. It doesn't end a word either, so "soft" isn't found there as
// a whole word.
test.each<[string, string, MatchOptions, readonly (readonly number[])[]]>([
  ['aabaa/bab', 'aabab', {}, [[3, 8]]],
  ['a a a b', 'a a b', { wholeWords: true }, [[2, 7]]],
  ['cab d', 'ab', { wholeWords: true }, []],
  ['x ab d', 'ab', { wholeWords: true }, [[2, 4]]],
  ['aba ab', 'ab', { wholeWords: true }, [[4, 6]]],
  ['ab', 'ab', { wholeWords: true }, [[0, 2]]],
  ['Straße ÄRGER', 'ärger', {}, [[7, 12]]],
  ['Straße ÄRGER', 'ärger', { matchCase: true }, []],
  ['10\u00a0mm\tand\n', '0 mm\tand\n', {}, [[1, 10]]],
  ['I don’t', "don't", { matchCase: true }, [[2, 7]]],
  [
    '“a – b” "a - b"',
    '"a - b"',
    {},
    [
      [0, 7],
      [8, 15],
    ],
  ],
  ['"a - b"', '„a – b“', {}, [[0, 7]]],
  ['well\u2011known', 'l-k', {}, [[3, 6]]],
  ['{li/nk}ed', 'linked', {}, [[0, 6]]],
  ['soft\u00ad/ware', 'software', { wholeWords: true }, [[0, 9]]],
  ['soft\u00adware', 'soft', { wholeWords: true }, []],
  ['soft\u00adware', '\u00adw', {}, [[4, 6]]],
  ['anything', '', {}, []],
])('searches %j for %j with the options %j', (text, pattern, options, expected) => {
  expect(resultsOf(textParagraph(text), pattern, options)).toEqual(expected)
})

test('random texts of two letters have the same results as in a plain search', () => {
  const random = new Random(3)
  const letters = (count: number): string => Array.from({ length: count }, () => random.pick('a', 'b')).join('')
  for (let round = 0; round < 300; round++) {
    const [text, pattern] = [letters(20), letters(1 + random.below(5))]
    const expected: number[][] = []
    // Results don't overlap: "aa" is found in "aaaa" at 0 and 2, but not at 1.
    for (let at = text.indexOf(pattern); at >= 0; at = text.indexOf(pattern, at + pattern.length)) {
      expected.push([at, at + pattern.length])
    }
    // Random run borders must not change the results.
    const parted = Array.from(text, letter => (random.below(5) === 0 ? `/${letter}` : letter)).join('')
    expect([text, pattern, resultsOf(textParagraph(parted), pattern)]).toEqual([text, pattern, expected])
  }
})

test('the next result is the one after the cursor, or the one before it when searching backwards', () => {
  const paragraph = textParagraph('ab |ab ab')
  // Called only to fill `searchResults`. The ids 0, 1 and 2 belong to the results at 0, 3 and 6.
  resultsOf(paragraph, 'ab')
  const next = (forward: boolean, fromCursor: boolean) => nextSearchResultId(paragraph, { forward, fromCursor })
  // The cursor is at 3. A result that starts right there counts as the next one forward, but not
  // backward.
  expect([next(true, true), next(false, true), next(true, false), next(false, false)]).toEqual(['1', '0', '0', '2'])
})
