/*
 * Deletes text in and around fields, with the cursor or a selection, and checks whether the field
 * survives, shrinks or leaves only ordinary text. Helpers turn a notation such as `a<12>b` into a
 * paragraph and back, so each case compares two short texts. Further tests cover tracked changes,
 * simple fields and a field that spans two paragraphs.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CSimpleField } from '../containers/simple-field'
import { setContentPos } from '../paragraph/content-correction'
import { CParagraph } from '../paragraph/paragraph'
import { describe } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf } from '../cursor/text-walk'
import { typeTextAtCursor, removeAtCursor } from '../typing/typing'
import { trackChanges } from '../props/track-changes-state'
import { acceptRevisions, rejectRevisions } from '../revisions/paragraph-revisions'
import { createFieldRuns } from './field-char'
import { TestFieldDocument } from './field-document.test-model'
import { createTextRun } from './field-result'

beforeEach(() => {
  useHistory(new History())
})

/** Creates a paragraph with a field. In `a<12>b`, the field has the result 12. */
function paragraphWith(text: string, instruction: string): CParagraph {
  // A text without angle brackets doesn't match, and all three parts are then empty.
  const [, before = '', result = '', after = ''] = /^(.*)<(.*)>(.*)$/.exec(text) ?? []
  const paragraph = new CParagraph(new TestFieldDocument())
  // For `a<12>b`, run 0 holds a, run 4 the result and run 6 b. The field's start, instruction and
  // separator are in runs 1 to 3, its end in run 5. The positions in the tables rely on this
  // order.
  paragraph.fill([createTextRun(before), ...createFieldRuns(instruction, { result }), createTextRun(after)])
  return paragraph
}

function placeOf(paragraph: CParagraph, run: number, position: number) {
  const contentPosition = contentPosOf({ run: [...runsOf(paragraph)][run]!, position })
  if (!contentPosition) throw new Error('The run stands in the paragraph')
  return contentPosition
}

/** Returns the text of a paragraph in the notation of `paragraphWith`, with the remaining parts of broken fields. */
function look(paragraph: CParagraph): string {
  // Only a field with its start, instruction, separator and end is shortened to angle brackets.
  // Leftover signs stay visible and make the comparison fail.
  return describe(paragraph)
    .replaceAll('|', '')
    .replace(/<13>(?:<14>)+<13>(.*)<13>/, '<$1>')
}

// Removing the last character of a result takes the field with it. `PAGE` disappears at the first
// key press, even though its stored result has two characters. If the result is empty from the
// start, the key deletes the a before the field instead.
test.each([
  // before    instruction   cursor in run, behind its element   key         after
  ['a<12>b', 'SEQ x', [6, 0], 'backwards', 'a<1>b'],
  ['a<12>b', 'SEQ x', [0, 1], 'forwards', 'a<2>b'],
  ['a<1>b', 'SEQ x', [6, 0], 'backwards', 'ab'],
  ['a<1>b', 'SEQ x', [0, 1], 'forwards', 'ab'],
  ['a<12>b', 'PAGE', [6, 0], 'backwards', 'ab'],
  ['a<12>b', 'PAGE', [0, 1], 'forwards', 'ab'],
  ['a<>b', 'SEQ x', [5, 0], 'backwards', '<>b'],
] as const)(
  'in %s with the field %s, deleting from %j (run and position) %s leaves %s',
  (before, instruction, [run, position], key, after) => {
    const paragraph = paragraphWith(before, instruction)
    setContentPos(paragraph, placeOf(paragraph, run, position), { isExact: true })
    removeAtCursor(paragraph, key)
    expect(look(paragraph)).toBe(after)
  },
)

// A selection that cuts through one edge of the field removes the whole code but only the selected
// part of the result. From [4, 1] to [6, 1], the 2, the end of the field and b are selected, so 1
// remains as ordinary text.
test.each<[string, [number, number], [number, number], string]>([
  // selected from, to                                          after
  ['a<12>b', [0, 0], [2, 1], '12b'],
  ['a<12>b', [4, 1], [6, 1], 'a1'],
  ['a<12>b', [4, 0], [4, 1], 'a<2>b'],
  ['a<12>b', [4, 0], [4, 2], 'ab'],
  ['a<12>b', [0, 0], [6, 1], ''],
])('in %s, deleting the selection from %j to %j (run and position) leaves %s', (before, from, to, after) => {
  const paragraph = paragraphWith(before, 'SEQ x')
  setSelectionContentPos(paragraph, placeOf(paragraph, ...from), placeOf(paragraph, ...to))
  removeAtCursor(paragraph, 'backwards')
  expect(look(paragraph)).toBe(after)
})

test('a field whose result is marked as removed is marked too, and rejecting this restores all of it', () => {
  const paragraph = paragraphWith('a<12>b', 'SEQ x')
  setContentPos(paragraph, placeOf(paragraph, 0, 1), { isExact: true })
  trackChanges.isOn = true
  for (let count = 0; count < 2; count++) removeAtCursor(paragraph, 'forwards')
  // The switch is shared state, so it has to be off again before the next test deletes anything.
  trackChanges.isOn = false
  // A new history after the marking means that the undo below takes back only the acceptance. The
  // marks are still there for the rejection.
  const history = useHistory(new History())
  history.createPoint()
  acceptRevisions(paragraph, { isWhole: true })
  expect(look(paragraph)).toBe('ab')
  history.undo()
  rejectRevisions(paragraph, { isWhole: true })
  expect(look(paragraph)).toBe('a<12>b')
})

test('deleting the last character of a simple field removes the field, but keeps a form field', () => {
  const remaining = ['SEQ x', 'FORMTEXT'].map(instruction => {
    const paragraph = new CParagraph(new TestFieldDocument())
    paragraph.fill([createTextRun('a'), new CSimpleField(instruction).fill([createTextRun('1')]), createTextRun('b')])
    // Run 1 is the one inside the simple field, and position 1 is behind its only character.
    setContentPos(paragraph, placeOf(paragraph, 1, 1), { isExact: true })
    removeAtCursor(paragraph, 'backwards')
    typeTextAtCursor(paragraph, 'c')
    return describe(paragraph)
  })
  // Without the field, the typed c joins the run of a. The form field stays although it has been
  // emptied, and neither run outside it receives the c.
  expect(remaining).toEqual(['ac|b', 'a<simpleField>b'])
})

test('deleting the start of a field over two paragraphs removes its code from both', () => {
  const document = new TestFieldDocument()
  const [first, second] = [new CParagraph(document), new CParagraph(document)]
  const runs = createFieldRuns('REF x', { result: 'ab' })
  // The first paragraph gets the start, instruction and separator, the second the result `ab` and
  // the end.
  first.fill([...runs.slice(0, 3), createTextRun('c')])
  second.fill([...runs.slice(3), createTextRun('d')])
  document.setParagraphs([first, second])
  // The selection covers only the signs in the first paragraph, yet the end of the field in the
  // second one has to go too.
  setSelectionContentPos(first, placeOf(first, 0, 0), placeOf(first, 2, 1))
  removeAtCursor(first, 'backwards')
  expect([look(first), look(second)]).toEqual(['c', 'abd'])
})
