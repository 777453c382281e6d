/*
 * Checks typing, deleting and cursor movement through pairs of texts in the notation of
 * `textContainer`. Each case builds a new container, runs one step on it and compares its
 * description with the expected text, which covers content, cursor and selection together. A case
 * is found by the name of its step, so both tables need the same keys.
 */
import { describe as suite, expect, test } from 'vitest'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { runsOf } from '../text/paragraph/paragraph-content'
import '../text/registrations'
import { removeItems } from '../text/run/run-content'
import type { CBlockContainer } from './block-container'
import { moveCursorLeft, moveCursorRight } from './container-cursor'
import { typeTextIn } from './container-typing'
import { describe, textContainer } from './container.test-model'
import { addNewParagraph, removeSelected } from './enter-and-delete'

// The cases below rely on this round trip. If it failed, a wrong description could look like an
// editing error.
test('a text is described in the notation that created it', () => {
  for (const text of ['one|¶two', 'a[b¶c]|d', 'a|[b¶c]d', '[ab]|', 'a¶<x|;y>¶b', 'a[b¶]|c', 'a[b¶c¶]|d']) {
    expect(describe(textContainer(text))).toBe(text)
  }
})

/**
 * Results such as `atStart` are ignored. Only the text afterwards counts.
 */
type Step = (container: CBlockContainer) => unknown
const steps: Record<string, Step> = {
  enter: addNewParagraph,
  // Without `keepsLastMark`, a selected last mark goes too: `a[b¶]|cd` becomes `a|cd`. Typing
  // keeps it, so `a[b¶c¶]|d` becomes `ax|¶d`.
  backspace: container => removeSelected(container, 'backwards'),
  delete: container => removeSelected(container, 'forwards'),
  left: container => moveCursorLeft(container),
  right: container => moveCursorRight(container),
  'shift left': container => moveCursorLeft(container, { extend: true }),
  'shift right': container => moveCursorRight(container, { extend: true }),
  type: container => typeTextIn(container, 'x'),
  // `\r\n` has to count as one line break, so three paragraphs result, not four.
  paste: container => typeTextIn(container, 'x\r\ny\nz'),
}

/**
 * An expected text may have `¶` inside a cell, as in `x¶<¶|a;b>¶`, but a starting text can't,
 * because `textContainer` splits there first.
 */
const cases: Record<string, readonly (readonly [before: string, after: string])[]> = {
  enter: [
    ['on|e', 'on¶|e'],
    ['one|¶two', 'one¶|¶two'],
    ['|one', '¶|one'],
    ['a[b¶c]|d', 'a¶|d'],
    ['<|a;b>¶', '|¶<a;b>¶'],
    ['x¶<|a;b>¶', 'x¶<¶|a;b>¶'],
  ],
  backspace: [
    ['one¶|two', 'one|two'],
    ['¶|two', '|two'],
    ['one¶|', 'one|'],
    ['|one', '|one'],
    ['a[b¶c]|d', 'a|d'],
    ['a[b¶cc¶d]|e', 'a|e'],
    ['a[b¶]|cd', 'a|cd'],
    ['[ab¶]|cd', '|cd'],
    ['<a;b>¶|', '<a;b|>¶'],
    ['<a;b>¶|¶c', '<a;b|>¶c'],
    ['<a;b>¶|c', '<a;b|>¶c'],
    ['a¶<|b;c>¶', 'a¶<|b;c>¶'],
    ['(a)¶|¶b', '(a|)¶b'],
    ['a[b¶<c;d>¶e]|f', 'a|f'],
    ['a¶[b¶<c;d>]|¶e', 'a¶|e'],
    ['a[b¶<c;d>]|¶e', 'a|¶e'],
  ],
  delete: [
    ['one|¶two', 'one|two'],
    ['|¶two', '|two'],
    ['one|', 'one|'],
    ['|¶<a;b>¶', '<|a;b>¶'],
    ['x|¶<a;b>¶', 'x¶<|a;b>¶'],
    ['x¶<a;b|>¶y', 'x¶<a;b|>¶y'],
  ],
  left: [
    ['a¶|b', 'a|¶b'],
    ['[a¶b]|', '|a¶b'],
    ['<a;b>¶|', '<a;b|>¶'],
    ['a¶<|b;c>¶', 'a|¶<b;c>¶'],
  ],
  right: [
    ['a|¶b', 'a¶|b'],
    ['[a¶b]|c', 'a¶b|c'],
    ['[a¶]|b', 'a¶|b'],
    ['a|¶<b;c>¶', 'a¶<|b;c>¶'],
  ],
  'shift right': [
    ['a|b¶c', 'a[b]|¶c'],
    ['a[b]|¶c', 'a[b¶]|c'],
    ['a[b¶]|c', 'a[b¶c]|'],
    ['a|[¶b]c', 'a¶|[b]c'],
    ['a¶|[b]c', 'a¶b|c'],
    ['a|[¶]b', 'a¶|b'],
  ],
  'shift left': [
    ['a¶|b', 'a|[¶]b'],
    ['a[¶b]|', 'a[¶]|b'],
    ['a[¶]|b', 'a|¶b'],
    ['a¶b|[c]', 'a¶|[bc]'],
    ['a¶|[bc]', 'a|[¶bc]'],
  ],
  type: [
    ['a[b¶c]|d', 'ax|d'],
    ['a[b¶c¶]|d', 'ax|¶d'],
  ],
  paste: [['a|b', 'ax¶y¶z|b']],
}

// Takes `two`, the elements 4 to 6, out of the run without touching the selection, which is then
// in use but empty. Deleting forwards from there would take the space before `three`, so the
// expected text keeps it.
test('text that is typed after the selected text is gone removes nothing', () => {
  const container = textContainer('one [two]| three')
  const [paragraph] = container.content
  const [run] = isParagraph(paragraph) ? runsOf(paragraph) : []
  removeItems(run!, 4, 3)
  typeTextIn(container, 'x')
  expect(describe(container)).toBe('one x| three')
})

suite.each(Object.keys(cases))('%s', name => {
  test.each(cases[name]!)('%s → %s', (before, after) => {
    const container = textContainer(before)
    steps[name]!(container)
    expect(describe(container)).toBe(after)
  })
})
