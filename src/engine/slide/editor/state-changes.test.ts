/*
 * Checks what the presentation reports while it is used: descriptions of state changes, cursor and
 * selection events, and the calls of the co-editing tick. The first test compares a state from
 * before a step with the one after it. The next two collect the names of editor events, and the
 * last drives a CoEditingTick with its own clock and a session that only logs its calls.
 */
import { expect, test } from 'vitest'
import { currentPointer } from '../../common/drawing/control/gestures/pointer-state'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { textOf } from '../../common/drawing/control/text/text-target'
import { platform } from '../../common/base/platform'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { selectAll } from '../../word/blocks/container-selection'
import { CoEditingTick } from '../model/co-editing-tick'
import { pointerDown, pointerUp } from '../model/commands/slide-pointer'
import { selectPages } from '../model/current-page'
import { CPresentation } from '../model/presentation'
import { presentationFields } from '../model/presentation-props'
import { describeStateChange, getShownState } from '../model/state-changes'
import './registrations'
import { editorWithSlides, textsOf } from './slides.test-model'

test('changes of selected slides and text are described with the numbers of the slides', async () => {
  const editor = await editorWithSlides(['One', ''], ['Two', ''], ['Three', ''])
  const { presentation } = editor
  // Numbering starts at 5, so the slides at index 0, 1 and 2 are reported as 5, 6 and 7, which
  // tells numbers from indexes.
  presentation.runAction(0, () => presentationFields.firstSlideNum.set(presentation, 5))
  const after = (step: () => void) => {
    const before = getShownState(presentation)
    step()
    // The 7 is an action code that is passed through. It comes back only in the description of
    // selected text.
    return describeStateChange(presentation, before, 7)
  }
  // Without an earlier state there is nothing to compare, so nothing is described.
  expect(describeStateChange(presentation, undefined, 7)).toBeUndefined()
  expect(after(() => editor.zyl_goToSlide(1))).toEqual({ kind: 'slidesSelected', slides: [6] })
  // Slide 6 was selected already, so only 5 and 7 are new.
  expect(after(() => selectPages(presentation, presentation.slides))).toEqual({
    kind: 'slidesSelected',
    slides: [5, 7],
  })
  expect(after(() => selectPages(presentation, presentation.slides.slice(0, 2)))).toEqual({
    kind: 'slidesUnselected',
    slides: [7],
  })
  const [title] = presentation.currentPage!.drawings
  selectDrawing(editor.drawings!, title!, 0)
  editor.drawings!.activeText = title
  const text = textOf(title!)!
  // The end of the paragraph is part of the selection and comes out as '\r\n'.
  expect(after(() => selectAll(text))).toEqual({ kind: 'textSelected', text: 'Two\r\n', action: 7 })
  expect(after(() => {})).toBeUndefined()
})

test('moving the cursor and selecting text are reported', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const heard: string[] = []
  for (const event of ['zyl_onSelectionEnd', 'zyl_onCursorMove'] as const)
    editor.zyl_registerCallback(event, () => heard.push(event))
  const after = (step: () => void) => {
    heard.length = 0
    step()
    // Only the last event counts, as one press may raise several.
    return heard.at(-1)
  }
  const { presentation, drawings } = editor
  const [title] = presentation.currentPage!.drawings
  // Presses and releases at the same point, so no drag is involved. A click count of 2 stands for
  // a double click, which selects text and does not just place the cursor.
  const press = (x: number, y: number, clickCount = 1) => {
    pointerDown(presentation, { ...currentPointer(false), isPressed: true, clickCount }, { x, y })
    pointerUp(presentation, currentPointer(false), { x, y })
  }
  const { x, y, extY } = title!
  expect(after(() => press(x + 5, y + extY / 2))).toBe('zyl_onCursorMove')
  expect(drawings!.activeText).toBe(title)
  expect(after(() => press(x + 5, y + extY / 2, 2))).toBe('zyl_onSelectionEnd')
  expect(after(() => press(1, 1))).toBe('zyl_onCursorMove')
})

test('a letter typed into a table cell raises each event once, and is undone, redone and saved', async () => {
  const editor = await editorWithSlides([''])
  const { presentation } = editor
  editor.zyl_addTable(1, 1)
  const heard: string[] = []
  const events = ['zyl_onUserActionStart', 'zyl_onUserActionEnd', 'zyl_onCursorMove', 'zyl_onSelectionEnd'] as const
  for (const event of events) editor.zyl_registerCallback(event, () => heard.push(event))
  // Adding the table left the cursor in its cell, so the letter lands there.
  editor.input.replaceAroundCaret(0, 0, 'a', 0)
  // Comparing the whole list fixes the order and rules out repeats. The selection event must not
  // come, since typing leaves nothing selected.
  expect(heard).toEqual(events.slice(0, 3))
  const shown = () => textsOf(presentation.slides[0]!)
  const written = shown()
  expect(written).toContain('a')
  editor.zyl_undo()
  expect(shown()).not.toContain('a')
  editor.zyl_redo()
  const reopened = new CPresentation()
  // The saved bytes are read into a new presentation, so its texts can only come from the file.
  readPptyFile(writePptyFile(presentation), reopened)
  expect([shown(), textsOf(reopened.slides[0]!)]).toEqual([written, written])
})

test('typing is sent to other users at once, and the cursor position once a second', async () => {
  const editor = await editorWithSlides(['', ''])
  const { history, presentation } = editor
  const done: string[] = []
  const session = {
    isGloballyLocked: false,
    isSaveForced: false,
    hasOthersChanges: false,
    hasOwnLocks: false,
    isFastMode: () => true,
    isSingleUser: () => false,
    save() {
      done.push('save')
      // Marks everything as sent. Otherwise the tick would find unsent changes on each run and
      // save again.
      history.sentState = history.currentState
    },
    applyOthersChanges: () => void done.push('apply'),
    releaseOwnLocks: () => void done.push('release'),
    sendCursor: () => void done.push('cursor'),
  }
  let time = 10_000
  // The test moves this clock itself, so it needs no real waiting.
  platform.now = () => time
  const tick = new CoEditingTick(presentation, history, session)
  const run = (pause: number): string => {
    time += pause
    done.length = 0
    tick.run()
    return done.join()
  }
  expect(run(0)).toBe('')
  editor.zyl_enterText('a')
  expect(run(500)).toBe('save,cursor')
  editor.zyl_enterText('b')
  // The cursor was last sent at 10,500. At 10,900 only the text goes out, at 11,100 it is still
  // too early, and at 11,600 more than a second has passed. After that nothing is new.
  expect([run(400), run(200), run(500), run(2000)]).toEqual(['save', '', 'cursor', ''])
  session.hasOthersChanges = true
  // Changes of others are applied before the own locks are released.
  expect(run(10)).toBe('apply,release')
  session.isGloballyLocked = true
  // The global lock stops the tick even though changes of others are still flagged.
  expect(run(10)).toBe('')
  session.isSaveForced = true
  // A forced save gets through the lock, but the changes of others still wait.
  expect(run(10)).toBe('save')
})
