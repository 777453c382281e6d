/*
 * Checks on paragraphs in string notation when a hyperlink can be added, and what is left after
 * one is removed. Braces enclose a hyperlink there, brackets the selection.
 */
import { expect, test } from 'vitest'
import { CRunProps } from '../props/run-props'
import { canAddHyperlink, removeHyperlink } from './hyperlink-range'
import { describe, textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'

// One enclosed link could be replaced, but the two in `a[b{c}d{e}f]|` are too many. A selection
// inside a link counts that link as well.
test.each([
  // selection        can be a hyperlink   with one inside
  ['a[b]|c', true, true],
  ['a[b{cd}e]|', true, false],
  ['a[b{c}d{e}f]|', false, false],
  ['a{b[c]|d}', true, false],
  ['a{b|c}', true, false],
  ['a|{b}', true, true],
])('tells whether the selection in %j can become a hyperlink', (notation, replaces, adds) => {
  const paragraph = textParagraph(notation)
  expect([canAddHyperlink(paragraph), canAddHyperlink(paragraph, { checksInside: true })]).toEqual([replaces, adds])
})

// In `a|{b}` the cursor is in the run before the link, and in `[a{b}]|` the first selected item is
// `a`, so no link is found.
test.each([
  ['a{b|c}d', 'ab|cd'],
  ['a{b/[c]|d}e', 'ab[c]|de'],
  ['a[{b}]|c', 'a[b]|c'],
  ['a{b[]|c}d', 'ab[]|cd'],
  ['a|{b}', undefined],
  ['[a{b}]|', undefined],
])('removing the hyperlink around the cursor in %j gives %j (undefined: there is none)', (before, after) => {
  const paragraph = textParagraph(before)
  for (const run of runsOf(paragraph)) run.pr = new CRunProps({ Underline: true, Bold: true }).share()
  expect(removeHyperlink(paragraph)).toBe(after !== undefined)
  expect(describe(paragraph)).toBe(after ?? before)
  if (after === undefined) return
  // Runs outside the link keep their underline, so one run that is bold and no longer underlined
  // is enough.
  const text = [...runsOf(paragraph)].filter(run => !run.isEmpty({ endMark: true }))
  expect(text.some(({ pr }) => pr.Bold && pr.Underline === undefined)).toBe(true)
})
