/*
 * Checks the tracked-change commands of the word editor by building small documents from a text
 * notation, changing them through editor commands and keys, and comparing text, formatting and
 * remaining changes afterwards. A command changes the document and its list of revisions; helpers
 * then read both back across body, tables, boxes, notes and headers. Who makes a change is decided
 * by the shared `trackChanges` object, so a test sets the user before the edit it wants to
 * attribute. Reports to the screens go through `platform.requestFrame`, which some tests replace
 * with a queue that they empty themselves. Rights, protection and display mode are set after the
 * changes to be reviewed exist.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Random } from '../../../../test/random'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { c_oZylRestrictionType, type RestrictionType } from '../../common/base/constants/restriction-type'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { docyCodec } from '../../common/binary/word/docy-codec'
import { paragraphsOf } from '../blocks/container-selection'
import { describe } from '../blocks/container.test-model'
import { addControl } from '../controls/control.test-model'
import { goToPlace } from '../document/commands/cursor-commands'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { drawnTexts, textsOf } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { elementsOf } from '../document/review/change-search'
import { c_oZylDisplayModeInReview } from '../document/review/display-modes'
import { outsidePreview, setDisplayModeInReview } from '../document/review/review-display'
import { TestViewPort } from '../layout/view-port.test-model'
import { getEndPos, getStartPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { runsOf } from '../text/paragraph/paragraph-content'
import { createTextRun } from '../text/fields/field-result'
import { addCommentMarks } from '../text/marks/comment-range'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { CMoveMark } from '../text/marks/move-mark'
import { correctContent } from '../text/paragraph/content-correction'
import { setFramePr } from '../text/paragraph/paragraph-setters'
import { CFramePr, DropCap } from '../text/props/frame-props'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { CRunProps } from '../text/props/run-props'
import { Jc } from '../text/props/paragraph-props'
import { noRunProps } from '../text/run/recorded-run-props'
import { runFormatting } from '../text/run/run-changes'
import { isMoveRevision } from '../revisions/moved-text-groups'
import { otherEndOfMove } from '../document/review/move-parts'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { trackChanges } from '../text/props/track-changes-state'
import { c_oZylRevisionsChangeType } from '../text/revisions/revision'
import { RevisionChange } from './revision-change'
import { changes, moves, type Tap } from './random-user.test-model'
import { editorWith } from './word-editor.test-model'
import { WordEditor } from './word-editor'

// Tests write to shared objects such as `platform` and `trackChanges` without putting them back,
// so they all start from a reset engine. The clock stands still, so the time can't tell two
// changes apart.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_700_000_000_123
})

const { Edit, Simple, Final, Original } = c_oZylDisplayModeInReview

/**
 * Covers all texts that `textsOf` finds, not just the body, and puts a bar between them: `one|`
 * here means the body "one" followed by a second, empty text. In the notation given to
 * `editorWith`, the bar is the cursor instead.
 */
const textOf = ({ document }: WordEditor): string =>
  textsOf(document)
    .map(text => describe(text, { withMarks: false }))
    .join('|')

/**
 * The elements are walked forwards, so the result is in document order, and several tests compare
 * it by position. It is computed anew on each call, which matters after a review has removed some
 * of the changes.
 */
const revisionsOf = ({ document }: WordEditor) =>
  textsOf(document)
    .flatMap(text => [...elementsOf(text.content, 1)])
    .flatMap(element => document.revisions.getRevisions(element))

/** Returns the formatting of each paragraph and each of its characters. */
const looksOf = ({ document }: WordEditor) =>
  document.paragraphs.map(paragraph => [
    paragraph.pr.toObject(),
    ...[...runsOf(paragraph)].flatMap(({ elements, pr }) =>
      elements.map(({ kind, codePoint }) => [codePoint ?? kind, pr.toObject()]),
    ),
  ])

/** Performs random actions of two alternating users while changes are tracked. */
async function writeTogether(
  editor: WordEditor,
  random: Random,
  taps: number,
  matches = (_tap: string): boolean => true,
): Promise<void> {
  const phone = installTestPhone()
  // The setting is written before the first action and again after each one, so that the next
  // action is tracked whatever the previous one did to the setting.
  settingFields.trackRevisions.set(editor.document, true)
  // Accepting and rejecting are left out so that changes pile up for the caller to review.
  // `matches` lets a caller leave out further actions by name.
  const kinds = Object.entries<Tap>(changes).filter(
    ([name]) => !['accept', 'reject', 'track'].includes(name) && matches(name),
  )
  for (let step = 0; step < taps; step++) {
    Object.assign(trackChanges, random.pick({ userId: 'ann', userName: 'Ann' }, { userId: 'bob', userName: 'Bob' }))
    // About half of the steps come from `moves`, however many entries the two tables have. User,
    // table and action are drawn from the same generator in a fixed order, so a seed leads to the
    // same sequence in every run.
    const from = random.below(2) === 0 ? Object.entries<Tap>(moves) : kinds
    await from[random.below(from.length)]![1](editor, random, phone)
    settingFields.trackRevisions.set(editor.document, true)
  }
  editor.finishInput()
}

test.each([1, 2, 3])('seed %i: previews leave the document, its file and its undo steps unchanged', async seed => {
  const editor = editorWith('one two¶<three;four>¶five|')
  const { document, history } = editor
  await writeTogether(editor, new Random(seed), 30)
  const codec = docyCodec(editor)
  // Latin-1 turns each byte of the file into one character, so two files can be compared as
  // strings and the length of the string is the number of bytes.
  const state = () => [Buffer.from(codec.write()).toString('latin1'), history.currentState, textOf(editor)]
  const before = state()
  // The order covers going from one preview straight to another, in both directions, before the
  // return to normal editing.
  for (const mode of [Final, Original, Final, Edit]) {
    setDisplayModeInReview(document, mode)
    const shown = textOf(editor)
    // Writing the file in the middle of a preview must neither shorten it to the visible text nor
    // end the preview. The next check therefore reads the visible text again after the write, and
    // reads the real text with `outsidePreview`.
    expect(codec.write().length).toBe(before[0]!.toString().length)
    expect([textOf(editor), outsidePreview(document, () => textOf(editor))]).toEqual([shown, before[2]])
  }
  expect(state()).toEqual(before)
  history.joinSteps()
  const steps = history.index
  // Undoing and redoing the same number of steps has to lead back to the same index and text,
  // which would fail if a preview had left traces in the steps or in the elements they refer to.
  for (let undone = 0; undone < 3; undone++) editor.zyl_undo()
  for (let redone = 0; redone < 3; redone++) editor.zyl_redo()
  expect([history.index, textOf(editor)]).toEqual([steps, before[2]])
})

/** Returns a record with the tracked changes at the cursor, as last reported to the screens. */
function followChanges(editor: WordEditor) {
  // The callback replaces the property and not the record, so callers have to keep the record and
  // read `changes` from it after they have run the waiting frames.
  const shown: { changes: readonly RevisionChange[] } = { changes: [] }
  editor.zyl_registerCallback('zyl_onShowRevisionsChange', changes => (shown.changes = changes))
  return shown
}

test('moving to the next or previous change visits each one once, also in tables, boxes, notes and headers', () => {
  const editor = editorWith('one|¶<two;three>¶four')
  const { document } = editor
  const frames: (() => void)[] = []
  // Frames are collected instead of run, so the test decides when the reports go out.
  platform.requestFrame = callback => frames.push(() => callback(0))
  const shown = followChanges(editor)
  editor.zyl_addFootnote()
  enterHeaderFooter(document, 0, 'header')
  leaveToBody(document)
  editor.AddShapeOnCurrentPage('textRect')
  Object.assign(trackChanges, { userId: 'ann', userName: 'Ann' })
  // Tracking starts after the note, the header and the box were added, so the numbers typed below
  // are the only changes to visit.
  editor.zyl_SetTrackRevisions(true)
  // The text box belongs to the last paragraph, and the header comes before the note.
  const inBox = drawnTexts(document).flatMap(paragraphsOf)
  // Four paragraphs of the body with its table, one in the box, one in the header and one in the
  // note make seven, which get the digits 0 to 6.
  const paragraphs = [...document.paragraphs, ...inBox, ...document.otherParagraphs]
  for (const [index, paragraph] of paragraphs.entries()) {
    goToPlace(document, placeAt(paragraph, getEndPos(paragraph))!)
    editor.zyl_enterText(String(index))
  }
  goToPlace(document, placeAt(paragraphs[1]!, getStartPos(paragraphs[1]!))!)
  const step = (name: 'zyl_GetNextRevisionsChange' | 'zyl_GetPrevRevisionsChange') => {
    editor[name]()
    // The queue is emptied before its frames run, so a frame that is requested meanwhile waits for
    // the next step.
    for (const frame of frames.splice(0)) frame()
    return shown.changes.map(change => change.get_Value()).join()
  }
  // From the start of the second paragraph, seven steps find 1 to 6 and then wrap around to 0.
  // Going back from 0 wraps to 6 and ends at 0 again. A change that was skipped or visited twice
  // would alter the digits.
  const ahead = paragraphs.map(() => step('zyl_GetNextRevisionsChange'))
  const back = paragraphs.map(() => step('zyl_GetPrevRevisionsChange'))
  expect([ahead.join(''), back.join('')]).toEqual(['1234560', '6543210'])
})

test('the next change is a different one, even if the text was laid out again in the meantime', () => {
  const editor = editorWith('one')
  const { document } = editor
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText('first')
  const [paragraph] = document.paragraphs
  goToPlace(document, placeAt(paragraph!, getEndPos(paragraph!))!)
  editor.zyl_enterText('second')
  // There are two changes in the paragraph, so the third step has to come back to the first. The
  // call between the steps reports changed content, and the search must still know which change it
  // showed last.
  const steps = [1, 2, 3].map(() => {
    editor.zyl_GetNextRevisionsChange()
    paragraph!.onContentChanged()
    return document.revisions.current
  })
  expect(steps.map(step => step && 'value' in step && step.value)).toEqual([['first'], ['second'], ['first']])
})

test('after a rejected paragraph, the next change is the text that took its place', () => {
  const editor = editorWith('one|')
  const { revisions } = editor.document
  editor.zyl_SetTrackRevisions(true)
  for (const text of ['two', 'three', 'four']) {
    pressKey(editor.document, { key: 'Enter', ctrlKey: false, shiftKey: false, metaKey: false })
    editor.zyl_enterText(text)
  }
  // The value of a text change is a list, and `String(['two'])` is "two". Changes without a value,
  // such as none at all, don't match.
  const isOfTwo = (): boolean =>
    revisions.current !== undefined && 'value' in revisions.current && String(revisions.current.value) === 'two'
  while (!isOfTwo()) editor.zyl_GetNextRevisionsChange()
  // The first rejection removes the text "two" and leaves an empty paragraph, and the second
  // removes its paragraph mark. The step after that must stop at "three", which has moved up to
  // this place, and not skip it. `zyl_RejectChanges` clears the current change, so the search
  // can't start from it.
  for (let step = 0; step < 2; step++) {
    editor.zyl_RejectChanges()
    editor.zyl_GetNextRevisionsChange()
  }
  expect([textOf(editor), revisions.current]).toEqual(['one¶three¶four', expect.objectContaining({ value: ['three'] })])
})

test('the view scrolls to the whole next change, even if the cursor was elsewhere in the same paragraph', () => {
  const editor = editorWith('|one two three')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText('first ')
  pressKey(editor.document, { key: 'End', ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_enterText(' last')
  const viewPort = new TestViewPort()
  editor.viewPort = viewPort
  const scrollTo = vi.spyOn(viewPort, 'scrollTo')
  for (let step = 0; step < 2; step++) {
    editor.zyl_GetNextRevisionsChange()
    // The position that was scrolled to is compared with the selection after the step, so
    // scrolling to the former place of the cursor would be noticed.
    expect((scrollTo.mock.lastCall as unknown[])[0]).toEqual(viewPort.selection[0])
  }
})

test('notifies listeners of the current change and its place, and later only of its place if that is different', () => {
  const editor = editorWith('one|')
  const frames: (() => void)[] = []
  platform.requestFrame = callback => frames.push(() => callback(0))
  // Both callbacks write to one flat list: a number of changes followed by a height comes from the
  // first, a height alone from the second. This shows which of them was raised.
  const heard: unknown[] = []
  editor.zyl_registerCallback('zyl_onShowRevisionsChange', (changes, _, anchor) =>
    heard.push(changes.length, anchor?.y),
  )
  editor.zyl_registerCallback('zyl_onMoveRevisionsChange', ({ y }) => heard.push(y))
  const hearAfter = (step: () => void) => {
    step()
    for (const frame of frames.splice(0)) frame()
    return heard.splice(0)
  }
  editor.zyl_setPageSetup({ top: 20 })
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText('new')
  expect(hearAfter(() => editor.zyl_GetPrevRevisionsChange())).toEqual([1, expect.closeTo(20)])
  // Another left margin doesn't change the height of the line, so nothing is reported. A top
  // margin of 30 instead of 20 moves the line down, and just the new height is reported, without
  // the list of changes.
  expect(hearAfter(() => editor.zyl_setPageSetup({ left: 25 }))).toEqual([])
  expect(hearAfter(() => editor.zyl_setPageSetup({ top: 30 }))).toEqual([expect.closeTo(30)])
})

test.each([2, 8, 14, 25, 56])(
  'seed %i: reviewing changes one by one in any order has the same result as reviewing all at once',
  async seed => {
    for (const decision of ['Accept', 'Reject'] as const) {
      const results = []
      for (const isOneByOne of [false, true]) {
        // One run of the test builds four editors, while `beforeEach` runs once, so the engine is
        // reset here as well.
        resetEngine()
        installTestFonts('gg')
        // The same seed for both ways of reviewing gives them the same document with the same
        // changes, which makes their results comparable.
        const random = new Random(seed)
        const editor = editorWith('one two¶<three;four>¶five|')
        // Actions that protect the document are left out, because accepting and rejecting are
        // refused while it has any protection.
        await writeTogether(editor, random, 40, name => name !== 'protect')
        const { revisions } = editor.document
        const found = () => revisionsOf(editor)
        if (!isOneByOne) editor[`zyl_${decision}AllChanges`]()
        // The list is read again after each decision, since one decision can settle several
        // changes, such as both places of moved text. When everything is reviewed at once, the
        // loop doesn't run.
        for (let remaining = found(); isOneByOne && remaining.length > 0; remaining = found()) {
          const { history } = editor
          // Open steps are joined before the index is read, so that the decision counts as a step
          // of its own.
          history.joinSteps()
          const { index } = history
          const revision = random.pick(...remaining)
          editor[`zyl_${decision}Changes`](new RevisionChange(revisions.asShown(revision)))
          // A paragraph mark may have to wait until the table after it has been removed. If it was removed, the next
          // mark can take its place in the list.
          const isWaiting = found().length === remaining.length && found().includes(revision)
          // A change that has to wait must leave no empty undo step behind, and a decision that
          // took effect must be undone by a single step.
          expect(history.index - index).toBe(isWaiting ? 0 : 1)
        }
        results.push([textOf(editor), looksOf(editor)])
      }
      expect(results[1]).toEqual(results[0])
    }
  },
)

test('the cells of an inserted or pasted table are no changes of their own', async () => {
  installTestPhone()
  const editor = editorWith('one|')
  const { ParaAdd, RowsAdd, TextAdd } = c_oZylRevisionsChangeType
  const kinds = () => revisionsOf(editor).map(({ kind }) => kind)
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_addTable(2, 2)
  editor.zyl_enterText('new')
  // The new table has four cells but adds one entry for its rows, next to the new paragraph and
  // the typed text.
  expect(kinds()).toEqual([ParaAdd, RowsAdd, TextAdd])
  editor.zyl_selectAll()
  await editor.zyl_Copy()
  pressKey(editor.document, { key: 'End', ctrlKey: true, shiftKey: false, metaKey: false })
  await editor.zyl_Paste()
  // The paste adds five entries to the first three, again with a single `RowsAdd` and nothing for
  // the cells.
  expect(kinds()).toEqual([ParaAdd, RowsAdd, TextAdd, TextAdd, ParaAdd, RowsAdd, TextAdd, ParaAdd])
})

test('the formatting of a new paragraph is no change of its own, and is rejected with it', () => {
  const editor = editorWith('one|')
  const { document } = editor
  const [paragraph] = document.paragraphs
  const enter = (): void => void pressKey(document, { key: 'Enter', ctrlKey: false, shiftKey: false, metaKey: false })
  // The style is set before tracking starts, so it belongs to the formatting that a rejection has
  // to bring back.
  editor.zyl_setParagraphStyle('heading 1')
  const before = looksOf(editor)
  editor.zyl_SetTrackRevisions(true)
  enter()
  editor.zyl_enterText('two')
  editor.zyl_toggleAlignment(Jc.Center)
  enter()
  const { ParaAdd, TextAdd, ParaPr } = c_oZylRevisionsChangeType
  // Centering "two" adds no `ParaPr`, because its paragraph is new itself. The same command on the
  // paragraph that existed before is a change, as the check below shows.
  expect(revisionsOf(editor).map(({ kind }) => kind)).toEqual([ParaAdd, TextAdd, ParaAdd])
  goToPlace(document, placeAt(paragraph!, getEndPos(paragraph!))!)
  editor.zyl_toggleAlignment(Jc.Center)
  expect(revisionsOf(editor)[0]?.kind).toBe(ParaPr)
  editor.zyl_RejectAllChanges()
  expect(looksOf(editor)).toEqual(before)
})

test('a section break at the end of a paragraph is rejected with the other changes', () => {
  const editor = editorWith('one|¶two')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_addSectionBreak('nextPage')
  editor.zyl_RejectAllChanges()
  // The number of sections is checked too, so that the section goes together with its break.
  expect([textOf(editor), editor.document.sections.entries.length]).toEqual(['one¶two', 1])
})

test('without a current change, accepts all selected changes', () => {
  const editor = editorWith('one¶two|')
  editor.zyl_SetTrackRevisions(true)
  for (const paragraph of editor.document.paragraphs) {
    goToPlace(editor.document, placeAt(paragraph, getEndPos(paragraph))!)
    editor.zyl_enterText('new')
  }
  editor.zyl_selectAll()
  // Without an argument, the command takes the current change, then the one that `onlyRevision`
  // finds, and otherwise the whole selection. Two separate insertions are selected here, so the
  // last case applies.
  editor.zyl_AcceptChanges()
  expect(editor.zyl_HaveRevisionsChanges()).toBe(false)
})

test.each([
  ['inside a change', 2, 3, 'ab'],
  ['that ends where a change begins', 0, 1, 'axyzb'],
  ['that begins where a change ends', 4, 5, 'axyzb'],
  ['that contains only a part of a change', 0, 2, 'ayzb'],
])('rejecting a selection %s', (_, from, to, expected) => {
  const editor = editorWith('a|b')
  const { document } = editor
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText('xyz')
  document.removeSelection()
  pressKey(document, { key: 'Home', ctrlKey: false, shiftKey: false, metaKey: false })
  // The first `from` presses just move the cursor, and the rest extend the selection. In "axyzb",
  // 2 to 3 selects "y", which lies within the insertion and stands for all of it, leaving "ab". 0
  // to 2 selects "ax", which reaches beyond the insertion, so just the "x" goes. 0 to 1 and 4 to 5
  // merely touch it and change nothing.
  for (let i = 0; i < to; i++) {
    pressKey(document, { key: 'ArrowRight', ctrlKey: false, shiftKey: i >= from, metaKey: false })
  }
  editor.zyl_RejectChanges()
  expect(textOf(editor)).toBe(expected)
})

test.each<[name: string, change: (editor: WordEditor) => void]>([
  [
    'typed text in two cells',
    editor => {
      editor.zyl_enterText('x')
      pressKey(editor.document, { key: 'Tab', ctrlKey: false, shiftKey: false, metaKey: false })
      editor.zyl_enterText('y')
    },
  ],
  [
    'typed text with an empty new row',
    editor => {
      editor.zyl_enterText('x')
      editor.zyl_addTableRows('after', 1)
    },
  ],
  [
    'a new row with text',
    editor => {
      editor.zyl_addTableRows('after', 1)
      editor.zyl_enterText('x')
    },
  ],
])('with everything selected, %s is rejected at once', (_, change) => {
  const editor = editorWith('a¶<b|;c>¶d')
  const before = textOf(editor)
  editor.zyl_SetTrackRevisions(true)
  change(editor)
  // Makes sure that the case really changed something, since the comparison after the rejection
  // would otherwise prove nothing.
  expect(textOf(editor)).not.toBe(before)
  editor.zyl_selectAll()
  expect(editor.zyl_hasChangeAtCursor()).toBe(true)
  editor.zyl_RejectChanges()
  expect([textOf(editor), revisionsOf(editor)]).toEqual([before, []])
  // The rejection can remove rows and text that the selection ended in, and everything that is
  // left must still be selected.
  expect(editor.document.content.every(element => element.isSelectedAll())).toBe(true)
})

test('deleted paragraphs above a deleted table can be accepted and rejected, also with a new paragraph break', () => {
  const editor = editorWith('one|¶two¶<three>¶four')
  const press = (key: string, shiftKey = false) =>
    pressKey(editor.document, { key, shiftKey, ctrlKey: false, metaKey: false })
  editor.zyl_SetTrackRevisions(true)
  press('Enter')
  // After Enter the cursor is in the new empty paragraph. One step leads to the end of "one" and
  // three more to its start.
  for (let count = 0; count < 4; count++) press('ArrowLeft')
  // Three steps cross "one", two cross the paragraph breaks, three cross "two", and the last two
  // take the selection into the table.
  for (let count = 0; count < 10; count++) press('ArrowRight', true)
  press('Delete')
  editor.zyl_AcceptAllChanges()
  expect(textOf(editor)).toBe('four')
  // Undoing the acceptance brings the tracked changes back, so the same changes can be rejected
  // next.
  editor.zyl_undo()
  editor.zyl_RejectAllChanges()
  expect(textOf(editor)).toBe('one¶two¶<three>¶four')
})

test('the removal of an empty paragraph above a removed table can be accepted first', () => {
  const editor = editorWith('one¶[¶<two>]|¶three')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_removeSelected()
  const { revisions } = editor.document
  // The first change is looked up again in each round. Accepting the first one removes the empty
  // paragraph and keeps the table, and accepting the next one removes the table.
  for (const text of ['one¶<two>¶three', 'one¶three']) {
    editor.zyl_AcceptChanges(new RevisionChange(revisions.asShown(revisionsOf(editor)[0]!)))
    expect(textOf(editor)).toBe(text)
  }
})

test('a preview that was chosen before there were changes starts when it is chosen again', () => {
  const editor = editorWith('one|')
  editor.zyl_SetTrackRevisions(true)
  // Nothing is tracked yet, so there is nothing to preview, and the text typed next stays visible.
  editor.zyl_SetDisplayModeInReview(Original)
  editor.zyl_enterText(' new')
  const seen = [textOf(editor)]
  const raised = vi.fn()
  editor.zyl_registerCallback('zyl_onChangeDisplayModeInReview', raised)
  // The first repeat starts the preview, which hides the new text. The second finds it already on,
  // so the callback is raised once in total.
  for (let times = 0; times < 2; times++) editor.zyl_SetDisplayModeInReview(Original)
  expect([...seen, textOf(editor), raised.mock.calls.length]).toEqual(['one new', 'one', 1])
})

test('after an older version was shown, its changes are no longer reported', () => {
  const editor = editorWith('one|')
  const older = editorWith('one|')
  older.zyl_SetTrackRevisions(true)
  older.zyl_enterText('x')
  const frames: (() => void)[] = []
  platform.requestFrame = callback => frames.push(() => callback(0))
  const shown = followChanges(editor)
  const countOfChanges = () => {
    // The end of a user action leads to a new report, which arrives when the waiting frames run.
    editor.raise('zyl_onUserActionEnd')
    for (const frame of frames.splice(0)) frame()
    return shown.changes.length
  }
  const heldDocument = editor.holdDocument?.()
  const before = countOfChanges()
  Object.assign(editor, { document: older.document })
  const inOlder = countOfChanges()
  void heldDocument?.restore()
  // The older document has its cursor at the typed "x", which gives one change. After the restore,
  // the report must be about the editor's own document again, which has none.
  expect([before, inOlder, countOfChanges()]).toEqual([0, 1, 0])
})

test('showing an older version leaves a preview, or visible changes, as they were', () => {
  const editor = editorWith('one|')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_SetDisplayModeInReview(Original)
  editor.zyl_enterText(' new')
  // In the first round no preview is running, so " new" must still be visible after the restore.
  // Choosing the mode again then starts the preview, and the second round must find it still on.
  const seen = [0, 1].map(() => {
    void editor.holdDocument?.()?.restore()
    const text = textOf(editor)
    editor.zyl_SetDisplayModeInReview(Original)
    return text
  })
  expect(seen).toEqual(['one new', 'one'])
})

const { None, ReadOnly, Comments, Forms, TrackedChanges } = c_oZylEDocProtect
const { View, OnlyComments, OnlyForms } = c_oZylRestrictionType

/**
 * Returns a letter for each action that the user can do: `o` accepts one change, `r` turns off tracking, `t` types, `c`
 * adds a comment, `s` resolves a comment and `a` accepts all changes.
 */
function possible(editor: WordEditor): string {
  const { document } = editor
  // A preview may lack text and comments of the document.
  const really = <Result>(step: () => Result): Result => outsidePreview(document, step)
  const comments = () => really(() => [...document.comments.items])
  let done = ''
  const note = (letter: string, isDone: boolean): void => {
    if (isDone) done += letter
  }

  // The order matters: the single change is accepted while the cursor is still at it, and all
  // changes are accepted last, because nothing would be left for the other checks.
  editor.zyl_AcceptChanges()
  // The caller tracks two insertions, so one remaining means that exactly the one at the cursor
  // was accepted.
  note('o', really(() => revisionsOf(editor).length) === 1)
  editor.zyl_SetTrackRevisions(false)
  // Tracking that is off proves nothing for a user who can't edit, so the permission is required
  // as well.
  note('r', !trackChanges.isOn && editor.permits('edit'))
  editor.zyl_enterText('x')
  note('t', really(() => textOf(editor)).includes('x'))
  const comment = new editor.commentDataClass()
  editor.zyl_addComment(comment)
  // One comment exists from the start. Resolving is tried on that one, so its result doesn't
  // depend on whether the user could add another.
  note('c', comments().length === 2)
  comment.zyl_putSolved(true)
  editor.zyl_changeComment(comments()[0]!.id, comment)
  note('s', comments()[0]!.data.IsSolved === true)
  editor.zyl_AcceptAllChanges()
  // `zyl_HaveRevisionsChanges` answers yes during a preview whatever was accepted, so this letter
  // can't appear while one is on.
  note('a', !editor.zyl_HaveRevisionsChanges())
  return done
}

test.each<[who: string, rights: object, restriction: RestrictionType | 0, allowed: readonly string[]]>([
  // Allowed actions without protection and with protection for tracked changes, comments, forms and reading.
  ['an editor', {}, 0, ['ortcsa', 'tcs', 'cs', '', '']],
  ['a reviewer', { isReviewOnly: true }, 0, ['tcs', 'tcs', 'cs', '', '']],
  ['a commenter', {}, OnlyComments, ['cs', 'cs', 'cs', '', '']],
  ['a user who fills in forms', {}, OnlyForms, ['', '', '', '', '']],
  ['a viewer', {}, View, ['', '', '', '', '']],
])('%s can only do what rights, protection and display mode allow', (_, rights, restriction, allowed) => {
  const results = [Edit, Simple, Final, Original].map(mode =>
    [None, TrackedChanges, Comments, Forms, ReadOnly].map(protection => {
      const editor = editorWith('a|¶b')
      const { document } = editor
      Object.assign(trackChanges, { userId: 'ann', userName: 'Ann' })
      // The comment and the changes are made before protection, rights and restriction are set, as
      // these could refuse them. The loop leaves the cursor at the change in the second paragraph.
      editor.zyl_addComment(new editor.commentDataClass())
      editor.zyl_SetTrackRevisions(true)
      for (const paragraph of document.paragraphs) {
        goToPlace(document, placeAt(paragraph, getEndPos(paragraph))!)
        editor.zyl_enterText('new')
      }
      document.protection.zyl_setEditType(protection)
      Object.assign(editor, rights)
      if (restriction) editor.zyl_addRestriction(restriction)
      setDisplayModeInReview(document, mode)
      return possible(editor)
    }),
  )
  // In a preview, resolving a comment is all that remains: "ortcsa" and "tcs" both become "s", and
  // an empty entry stays empty.
  const inPreview = allowed.map(letters => letters.replaceAll(/[^s]/g, ''))
  expect(results).toEqual([allowed, allowed, inPreview, inPreview])
})

test('a user who may review only the changes of some authors can accept no other changes', () => {
  UserInfoParser.setAuthorGroups({ reviewGroups: ['team'] })
  const editor = editorWith('a|')
  editor.zyl_SetTrackRevisions(true)
  const results = ['team', 'others'].map(group => {
    // The group is stored as part of the user name, which is what `zyl_AcceptChanges` checks for
    // each change.
    trackChanges.userName = UserInfoParser.storedName(group, 'Ann')
    editor.zyl_enterText('b')
    // Accepting all is refused while `UserInfoParser.isReviewLimited` is set, whoever made the
    // changes. The next command looks at the authors instead, so the change by "team" is accepted
    // and the one by "others" remains.
    editor.zyl_AcceptAllChanges()
    editor.zyl_AcceptChanges()
    return editor.zyl_HaveRevisionsChanges()
  })
  expect(results).toEqual([false, true])
})

test.each([
  ['team', 'a'],
  ['others', 'ab'],
])('such a user rejects a selection only if the changes in it are of these authors: %s', (group, expected) => {
  UserInfoParser.setAuthorGroups({ reviewGroups: ['team'] })
  const editor = editorWith('a|')
  editor.zyl_SetTrackRevisions(true)
  trackChanges.userName = UserInfoParser.storedName(group, 'Ann')
  editor.zyl_enterText('b')
  editor.zyl_selectAll()
  // A selection is reviewed as a whole or not at all: a single change by another author is enough
  // to refuse it.
  editor.zyl_RejectChanges()
  expect(textOf(editor)).toBe(expected)
})

/** Returns an editor with the text "a-here", whose last word was moved there from the place before the hyphen. */
function editorWithMove(): WordEditor {
  const editor = editorWith('a|')
  const [paragraph] = editor.document.paragraphs
  const mark = (isFrom: boolean, isStart: boolean) => new CMoveMark({ isFrom, isStart, name: 'move1' })
  const run = (text: string, Type: ReviewType, MoveType: 1 | 2) => {
    const newRun = createTextRun(text, noRunProps)
    newRun.reviewInfo = new CReviewInfo({ Type, MoveType, UserId: 'ann' }).share()
    return newRun
  }
  // Built without history, so the move itself is no undo step, and a later undo concerns the
  // review alone.
  runWithoutHistory(() => {
    // A pair of marks encloses each place, and both pairs share one name. With both places
    // visible, the text reads "agone -here".
    paragraph!.fill([
      mark(true, true),
      run('gone ', ReviewType.Removed, 2),
      mark(true, false),
      createTextRun('-', noRunProps),
      mark(false, true),
      run('here', ReviewType.Added, 1),
      mark(false, false),
    ])
    correctContent(paragraph!)
  })
  return editor
}

test('moved text is one change at each of its places, and reviewing one of them reviews both', () => {
  const results = (['Accept', 'Reject'] as const).map(decision => {
    const editor = editorWithMove()
    const { document } = editor
    const { revisions } = document
    const [from, to] = revisions.getRevisions(document.paragraphs[0]!).map(revision => revisions.asShown(revision))
    expect([from, to].map(shown => shown && isMoveRevision(shown) && shown.value.join())).toEqual(['gone ', 'here'])
    expect(otherEndOfMove(document, from!)).toEqual(to)
    // Just the new place is passed. Accepting must also remove "gone " at the old place, and
    // rejecting must remove "here" and keep "gone " as normal text.
    editor[`zyl_${decision}Changes`](new RevisionChange(to!))
    return [textOf(editor), editor.zyl_HaveRevisionsChanges()]
  })
  expect(results).toEqual([
    ['a-here', false],
    ['agone -', false],
  ])
})

test.each(['Accept', 'Reject'] as const)(
  '%s: a selection that contains more than moved text reviews both places',
  d => {
    const editor = editorWithMove()
    const { document } = editor
    pressKey(document, { key: 'End', ctrlKey: false, shiftKey: false, metaKey: false })
    // Five characters from the end are "-here", one more than the moved text. The old place is
    // outside the selection and must be reviewed all the same.
    for (let i = 0; i < 5; i++) {
      pressKey(document, { key: 'ArrowLeft', ctrlKey: false, shiftKey: true, metaKey: false })
    }
    const before = textOf(editor)
    editor[`zyl_${d}Changes`]()
    expect([textOf(editor), editor.zyl_HaveRevisionsChanges()]).toEqual([d === 'Accept' ? 'a-here' : 'agone -', false])
    // One undo has to restore both places, so their review must be a single step.
    editor.zyl_undo()
    expect(textOf(editor)).toBe(before)
  },
)

test('rejecting the text in a content control brings its placeholder back', () => {
  const editor = editorWith('Name: |')
  const { document } = editor
  const control = addControl(document, { placeholder: 'DefaultPlaceholder_TEXT' })
  const [run] = runsOf(control)
  editor.zyl_SetTrackRevisions(true)
  // The cursor is put into the run of the placeholder, so the typed name replaces the placeholder
  // instead of following it.
  moveCursorToPlace(document, { run: run!, position: 0 })
  editor.zyl_enterText('Ann')
  expect(textOf(editor)).toBe('Name: Ann')
  editor.zyl_RejectAllChanges()
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['Name: Your text here', true])
})

test('rejecting all changes removes a shape in a new header', () => {
  const editor = new WordEditor()
  editor.zyl_enterText('one')
  editor.zyl_SetTrackRevisions(true)
  enterHeaderFooter(editor.document, 0, 'header')
  editor.AddShapeOnCurrentPage('rect')
  expect(textOf(editor)).toBe('one|{6}')
  editor.zyl_RejectAllChanges()
  // The bar is still there after the rejection: the shape is gone, but the header stays as an
  // empty text.
  expect([textOf(editor), editor.zyl_HaveRevisionsChanges()]).toEqual(['one|', false])
})

test.each([false, true])(
  'text that is joined with a drop cap leaves its frame, and the letter has the size of the text (with tracked changes: %s)',
  isTracked => {
    const editor = editorWith('O¶|nce upon a time')
    const { document } = editor
    const [cap] = document.paragraphs
    runWithoutHistory(() => {
      setFramePr(cap!, new CFramePr({ DropCap: DropCap.Drop, Lines: 3 }).share())
      runFormatting.set([...runsOf(cap!)][0]!, new CRunProps({ FontSize: 58, Position: -4 }).share())
    })
    editor.zyl_SetTrackRevisions(isTracked)
    pressKey(document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
    // With tracking, Backspace just marks the paragraph break as removed, and the paragraphs are
    // joined here. Without tracking they are joined already, and both ways must end the same.
    editor.zyl_AcceptAllChanges()
    const [first] = document.paragraphs
    expect([textOf(editor), first?.pr.FramePr]).toEqual(['Once upon a time', undefined])
    expect([...runsOf(first!)].filter(({ pr }) => pr.FontSize ?? pr.Position)).toEqual([])
  },
)

// `sizeFor` returns how many bytes the history records for accepting the removal of a text with
// the given number of comments.
test('accepting a long removal moves the marks of its comments only once', () => {
  const sizeFor = (comments: number): number => {
    const editor = editorWith('|')
    const { document, history } = editor
    editor.zyl_enterText('line\n'.repeat(2 * comments))
    const paragraphs = [...document.paragraphs]
    document.runAction(0, () => {
      // Each comment spans two paragraphs, with its start mark in one and its end mark in the
      // next, so 20 comments need 40 lines.
      for (let first = 0; first < 2 * comments; first += 2) {
        const comment = new DocComment(new DocCommentData({ Text: 'Why?' }))
        addCommentMarks(paragraphs[first]!, comment.id, { end: false })
        addCommentMarks(paragraphs[first + 1]!, comment.id, { start: false })
        document.comments.add(comment)
      }
    })
    // With tracking on, the removal keeps the paragraphs and their comments in the document. They
    // go when the changes are accepted, and that is the step to measure.
    editor.zyl_SetTrackRevisions(true)
    editor.zyl_selectAll()
    editor.zyl_removeSelected()
    editor.zyl_SetTrackRevisions(false)
    const { index } = history
    editor.zyl_AcceptAllChanges()
    expect([document.content.length, document.comments.items.length]).toEqual([1, 0])
    // The index was read before the acceptance, so the entry after it holds the bytes of that
    // step.
    return changeBytes(history, index + 1).reduce((sum, { length }) => sum + length, 0)
  }
  // Four times as many comments may take about four times the bytes. Moving the marks again for
  // each removed paragraph would grow with the square, about sixteen times, so a limit of five
  // tells the two apart.
  expect(sizeFor(80)).toBeLessThan(5 * sizeFor(20))
})
