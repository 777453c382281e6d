/*
 * Checks typing, inserting and deleting at the cursor of a single paragraph. Most cases are rows
 * of a table: a notation with cursor, selection and borders of runs is made into a paragraph,
 * changed through the functions for the cursor, and described again. Each test starts with a new
 * history and an open point, so undoing can show that a change is fully reversed. Small drawing
 * classes and a test container stand in where letters alone are not enough.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { RunElementKind } from '../item-contract'
import { CFootnoteReference } from '../run/note-references'
import { addText } from '../run/run-content'
import { CRunElement } from '../run/run-element'
import { CRunTab } from '../run/simple-elements'
import { CTextPrItem } from '../run/text-pr-item'
import { CTextRun } from '../run/text-run'
import { TestContainer } from '../paragraph/container.test-model'
import { isTextRun } from '../cursor/content-pos'
import { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { endRunOf, runsOf } from '../paragraph/paragraph-content'
import { appendParagraph, splitParagraph } from '../paragraph/split-join'
import { CRunProps } from '../props/run-props'
import { removeSelection } from '../cursor/paragraph-selection'
import { addAtCursor, typeTextAtCursor, removeAtCursor } from './typing'

let history: History

beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
})

const bold = (paragraph: CParagraph) => addAtCursor(paragraph, new CTextPrItem({ Bold: true }))
const type = (paragraph: CParagraph) => typeTextAtCursor(paragraph, 'x')
const inputs = {
  type,
  bold,
  tab: (paragraph: CParagraph) => addAtCursor(paragraph, new CRunTab()),
  // The inserted run stays separate. In `one| two` the run at index 0 is split, `x` becomes index
  // 1 and ` two` index 2, where the cursor is put at the start.
  run: (paragraph: CParagraph) => addAtCursor(paragraph, runWith('x')),
}

// Steps build on each other: in `a[bc]|d`, bold first splits off the selection as `a/[bc]|/d`.
// Typing then replaces it, and `x` keeps a run of its own because it looks like the first removed
// letter.
test.each<[string, readonly (keyof typeof inputs)[], string]>([
  // before            steps    after, with the borders of runs
  ['one| two', ['type'], 'onex| two'],
  ['one/| two', ['type'], 'onex|/ two'],
  ['|one/ two', ['type'], 'x|one/ two'],
  ['|', ['type'], 'x|'],
  ['one| two', ['bold', 'type'], 'one/x|/ two'],
  ['one/|/ two', ['type'], 'one/x|/ two'],
  ['a[bc]|d', ['type'], 'ax|d'],
  ['a[bc]|d', ['bold', 'type'], 'a/x|/d'],
  ['a[bc]|d', ['bold'], 'a/[bc]|/d'],
  ['|[ab]cd', ['bold'], '|[ab]/cd'],
  ['a[b/cd/e]|f', ['bold'], 'a/[b/cd/e]|/f'],
  ['one| two', ['tab'], 'one\t| two'],
  ['one| two', ['run'], 'one/x/| two'],
])('in %j, the steps %j give %j', (before, steps, after) => {
  const paragraph = textParagraph(before)
  for (const step of steps) inputs[step](paragraph)
  expect(describe(paragraph, { withRuns: true })).toBe(after)
})

test.each<[string, (paragraph: CParagraph) => unknown, string]>([
  ['The /End|/.', type, 'End'],
  ['|End', type, 'End'],
  ['The /E|nd', type, 'Exnd'],
  ['The /[End]|/.', type, ''],
  ['The /E[nd]|', bold, 'End'],
  ['The /End|', paragraph => (bold(paragraph), type(paragraph)), 'End'],
  ['The /End|', paragraph => appendParagraph(paragraph, textParagraph('more')), 'End'],
  [
    'The /End|',
    paragraph => {
      // `next` begins just where the link ended, so both typing at its start and joining it again
      // could extend the link.
      const next = new CParagraph()
      splitParagraph(paragraph, next)
      type(next)
      appendParagraph(paragraph, next)
    },
    'End',
  ],
])('in %j, new text does not become a part of the unread link "End" (case %#)', (before, change, expected) => {
  const paragraph = textParagraph(before)
  const linked = [...runsOf(paragraph)].find(run => textOf(run).includes('E'))!
  linked.pr = Object.assign(new CRunProps(), { unread: Uint8Array.of(11) }).share()
  // Joins the text of all runs with `unread`, so a link that was split still counts as a whole:
  // making `nd` bold leaves `E` and `nd` in two runs, but gives `End`.
  const linkedText = () => Array.from(runsOf(paragraph), run => (run.pr.unread ? textOf(run) : '')).join('')
  change(paragraph)
  expect(linkedText()).toBe(expected)
  // Repeats until the history has nothing more to undo, however many steps the change took.
  while (history.undo());
  expect(linkedText()).toBe('End')
})

const textOf = (run: CTextRun): string =>
  run.elements.map(({ codePoint }) => (codePoint ? String.fromCodePoint(codePoint) : '')).join('')

test('text is never typed after the end mark, and no deletion removes the mark', () => {
  const changes = [type, (p: CParagraph) => (bold(p), type(p)), (p: CParagraph) => void removeAtCursor(p, 'backwards')]
  const seen = changes.map(change => {
    const paragraph = textParagraph('ab[¶]|')
    // Ends the selection without deleting anything, so that each change starts with a plain cursor
    // behind the end mark.
    removeSelection(paragraph)
    change(paragraph)
    return [describe(paragraph), endRunOf(paragraph)?.holdsEndMark()]
  })
  expect(seen).toEqual([
    ['abx|', true],
    ['abx|', true],
    ['a|', true],
  ])
})

function runWith(text: string): CTextRun {
  const run = new CTextRun()
  addText(run, text)
  return run
}

const family = '👨‍👩‍👧'
const german = '🇩🇪'
const french = '🇫🇷'

// Backwards, `e` with an accent loses only the accent. Forwards, the letter goes together with its
// accents, even if these are in another run. A flag is a pair of code points, so with two flags in
// a row the pairs must not be mixed up. `joinNext` is the answer when the end mark was selected,
// and the mark itself stays.
test.each([
  // before              direction    after             answer
  ['one| two', 'backwards', 'on| two', 'changed'],
  ['one| two', 'forwards', 'one|two', 'changed'],
  ['one/| two', 'backwards', 'on|/ two', 'changed'],
  ['ae\u0301|b', 'backwards', 'ae|b', 'changed'],
  ['a|e/\u0301\u0323/b', 'forwards', 'a|/b', 'changed'],
  [`a${family}|b`, 'backwards', 'a|b', 'changed'],
  [`a|${family}b`, 'forwards', 'a|b', 'changed'],
  [`${german}${french}|`, 'backwards', `${german}|`, 'changed'],
  [`${german}|${french}`, 'forwards', `${german}|`, 'changed'],
  ['a☎︎|b', 'backwards', 'a|b', 'changed'],
  ['a葛󠄀|b', 'backwards', 'a|b', 'changed'],
  ['a|क्षिb', 'forwards', 'a|b', 'changed'],
  ['aក/្រ|', 'backwards', 'aក/្|', 'changed'],
  ['a{b|}c', 'backwards', 'a|/c', 'changed'],
  ['ab[]|c', 'backwards', 'a|c', 'changed'],
  ['|one', 'backwards', '|one', 'atStart'],
  ['one|', 'forwards', 'one|', 'atEnd'],
  ['a[b/cd/e]|f', 'forwards', 'a|/f', 'changed'],
  ['a|[b/cd/e]f', 'backwards', 'a|/f', 'changed'],
  ['a{b/[c}d]|e', 'backwards', 'a{b/}|e', 'changed'],
  ['a/[b]|/c', 'backwards', 'a/|/c', 'changed'],
  ['a[b¶]|', 'backwards', 'a|', 'joinNext'],
  ['[¶]|', 'backwards', '|', 'joinNext'],
] as const)('in %j, deleting %s gives %j', (before, direction, after, answer) => {
  const paragraph = textParagraph(before)
  expect([removeAtCursor(paragraph, direction), describe(paragraph, { withRuns: true })]).toEqual([answer, after])
  history.undo()
  // Only the text and the borders of containers are compared, because undoing need not restore the
  // cursor, the selection or the division into runs. The braces stay in, so a removed container
  // has to come back.
  expect(describe(paragraph).replaceAll(/[|[\]¶]/g, '')).toBe(before.replaceAll(/[|[\]¶/]/g, ''))
})

test('with applyToAll, one deletion empties the paragraph', () => {
  const paragraph = textParagraph('a/b|c')
  // The cursor behind `b` no longer matters then: everything is selected before the removal, and
  // the answer is `changed`, not `joinNext`.
  paragraph.applyToAll = true
  expect([removeAtCursor(paragraph, 'backwards'), describe(paragraph)]).toEqual(['changed', '|'])
})

class TestDrawing extends CRunElement {
  readonly kind = RunElementKind.Drawing

  copy(): TestDrawing {
    return new TestDrawing()
  }
}

class AnchoredDrawing extends TestDrawing {
  override get isInline(): boolean {
    return false
  }
}

test('deletes an inline drawing like a letter, and skips an anchored one', () => {
  const paragraph = textParagraph('ab|cd')
  for (const drawing of [new TestDrawing(), new AnchoredDrawing()]) addAtCursor(paragraph, drawing)
  // Starts with the cursor behind both drawings. The first step passes over the anchored one and
  // removes the inline one before it, the second removes `b`, and the third passes over the
  // anchored one again to remove `c`.
  const steps = (['backwards', 'backwards', 'forwards'] as const).map(direction => {
    removeAtCursor(paragraph, direction)
    return describe(paragraph)
  })
  expect(steps).toEqual(['ab|<6>cd', 'a|<6>cd', 'a|<6>d'])
})

test('text after the reference to a note has ordinary formatting', () => {
  const container = new TestContainer()
  const { FootnoteReference } = container.surroundings.styles.props
  const paragraph = textParagraph('a|b', { parent: container })
  addAtCursor(paragraph, new CTextPrItem({ RStyle: FootnoteReference }))
  addAtCursor(paragraph, new CFootnoteReference(undefined))
  typeTextAtCursor(paragraph, 'x')
  const styles = paragraph.content.filter(isTextRun).map(run => run.pr.RStyle)
  expect(describe(paragraph, { withRuns: true })).toBe('a/<9>/x|/b')
  // The reference keeps the chosen style, while `x` typed directly behind it must not inherit it.
  // The list has one entry more than the four runs in the description.
  expect(styles).toEqual([undefined, FootnoteReference, undefined, undefined, undefined])
})
