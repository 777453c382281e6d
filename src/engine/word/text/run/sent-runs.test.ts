/*
 * Plays two users in one process and checks that the changes of one arrive correctly at the other.
 * `openRun` starts a user with a fresh engine and the common run, edits go into that user's
 * history, `sent` turns them into bytes, and `loadChanges` applies these to the other user's run.
 * The bytes have to be taken before the next `openRun`, since that resets the engine. Objects of
 * the earlier user remain usable as the expected values.
 */
import { expect, test } from 'vitest'
import { loadChanges } from '../../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../../common/base/history/history'
import { changeBytes } from '../../../common/base/history/sent-changes'
import { objectRegistry } from '../../../common/base/object-registry'
import { resetEngine } from '../../../common/base/reset-engine'
import { BreakKind } from '../item-contract'
import { CParagraph } from '../paragraph/paragraph'
import { CReviewInfo, ReviewType } from '../props/review-info'
import { allFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { CFootnoteReference, CFootnoteRefMark } from './note-references'
import { runElements } from './run-changes'
import { addText, clearRun, removeItems } from './run-content'
import { setRunFonts, setRunProps } from './run-formatting'
import { splitRun } from './run-split'
import { getSelectedText } from './run-text'
import { CPageNumberItem, CRunBreak, CRunTab } from './simple-elements'
import { CTextRun } from './text-run'

/** Creates the history and the run of one user. Every user begins with the same run. */
function openRun(text = 'abcdef'): { history: History; run: CTextRun } {
  resetEngine()
  const history = useHistory(new History())
  const run = objectRegistry.whileLoading(() => new CTextRun())
  addText(run, text)
  // The text is added before this point and so belongs to the state that both users share. Only
  // later edits are sent, which is why the expected texts contain `abcdef` no more than once.
  history.createPoint()
  return { history, run }
}

function sent(history: History): Uint8Array[] {
  return changeBytes(history)
}

const textOf = (run: CTextRun) => getSelectedText(run, { all: true })

// The positions in the received change refer to text without the user's own edit and must be
// adapted. With `zz` typed at 0, the received `XY` moves from 3 to 5 and is marked as 5-7. Where
// both removed letters, only those still present are removed. A `z` typed inside the removed
// `bcde` survives, giving `azf`.
test.each([
  // own change                            another user's                                  both     marks
  [
    'typed text before it',
    (run: CTextRun) => addText(run, 'zz', 0),
    (run: CTextRun) => addText(run, 'XY', 3),
    'zzabcXYdef',
    '5-7',
  ],
  [
    'removed a larger part of the text',
    (run: CTextRun) => removeItems(run, 1, 4),
    (run: CTextRun) => removeItems(run, 2, 3),
    'af',
    '',
  ],
  [
    'removed a smaller part of the text',
    (run: CTextRun) => removeItems(run, 3, 1),
    (run: CTextRun) => removeItems(run, 1, 4),
    'af',
    '',
  ],
  [
    'typed in text that the other user removed',
    (run: CTextRun) => addText(run, 'z', 3),
    (run: CTextRun) => removeItems(run, 1, 4),
    'azf',
    '',
  ],
])("loads another user's change when the current user has %s", (_, ownEdit, othersEdit, both, marks) => {
  const other = openRun()
  othersEdit(other.run)
  const bytes = sent(other.history)
  const { history, run } = openRun()
  // Puts the cursor at the end of the text, where it should still be after both edits.
  run.cursor = 6
  ownEdit(run)
  expect(loadChanges(history, bytes, { r: 255, g: 0, b: 0 }).skipped).toBe(0)
  expect([textOf(run), run.cursor]).toEqual([both, both.length])
  expect((run.collabMarks?.ranges ?? []).map(({ start, end }) => `${start}-${end}`).join()).toBe(marks)
})

test('a new run is received with its formatting, review state and elements', () => {
  const { history, run } = openRun()
  run.applyRunProps({ Bold: true }, true)
  run.reviewInfo = new CReviewInfo({ Type: ReviewType.Added, UserName: 'Ana' }).share()
  const note = new CParagraph()
  const elements = [
    new CRunTab(),
    new CRunBreak(BreakKind.Column),
    new CPageNumberItem(),
    new CFootnoteReference(note, '*'),
    new CFootnoteRefMark(undefined),
  ]
  runElements.insert(run, 6, elements)
  // Leaves `abcd` in the run and moves `ef` with the five new elements. In the new run the tab is
  // therefore at 2, the break at 3 and the footnote reference at 5.
  const right = splitRun(run, 4)
  const bytes = sent(history)

  const other = openRun()
  expect(loadChanges(other.history, bytes).skipped).toBe(0)
  // The new run keeps its id when it is sent, so the receiver's copy is found by the id of the
  // sender's.
  const arrived = objectRegistry.get(right.id)
  if (!(arrived instanceof CTextRun)) throw new Error('The new run is missing')
  expect(arrived.elements.map(element => element.kind)).toEqual(right.elements.map(element => element.kind))
  expect(arrived.elements[3]).toMatchObject({ breakKind: BreakKind.Column })
  expect(arrived.elements[5]).toMatchObject({ note: objectRegistry.get(note.id), customMark: '*' })
  expect([arrived.pr.Bold, arrived.reviewInfo?.UserName, textOf(other.run)]).toEqual([true, 'Ana', 'abcd'])
})

test('a received change can clear a single font of a run', () => {
  const { history, run } = openRun()
  setRunFonts(run, allFonts('Arimo'))
  const RFonts = allFonts('Arimo')
  // Null clears this one font, while the other fonts stay set.
  RFonts.Latin = null
  setRunProps(run, new CRunProps({ RFonts }))
  const bytes = sent(history)
  const other = openRun()
  expect(loadChanges(other.history, bytes).skipped).toBe(0)
  expect([other.run.pr.RFonts.Latin, other.run.pr.RFonts.CS?.Name]).toEqual([null, 'Arimo'])
  // Both edits were made after the same point, so a single undo takes back the two of them.
  history.undo()
  expect(run.pr.isEmpty()).toBe(true)
})

test('skips a change with an unknown kind of element, and leaves out a reference to a missing note', () => {
  const { history, run } = openRun('')
  // A paragraph created while loading isn't recorded as new, so the other user never receives this
  // note.
  const note = objectRegistry.whileLoading(() => new CParagraph())
  runElements.insert(run, 0, [new CFootnoteReference(note), new CRunTab()])
  clearRun(run)
  // The first change is the insertion. It still carries both elements, although the run is empty
  // by now.
  const [added = new Uint8Array()] = sent(history)
  const damaged = added.slice()
  // A tab has no data besides its kind, so the last byte belongs to that kind. The copy made by
  // `slice` keeps `added` intact for the second attempt.
  damaged[damaged.length - 1] = 99

  const other = openRun('')
  expect(loadChanges(other.history, [damaged]).skipped).toBe(1)
  // One unknown element rejects the whole change, so the run doesn't receive a part of it.
  expect(other.run.elements).toEqual([])
  expect(loadChanges(other.history, [added]).skipped).toBe(0)
  expect(other.run.elements).toEqual([new CRunTab()])
})
