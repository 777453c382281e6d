/** Developer page for corrections during typing, fields, tracked changes, and a box with text around it. */

import { History, useHistory } from '../../engine/common/base/history/history'
import { ActionDescription } from '../../engine/common/base/history/zyl-dfh'
import { updateFields } from '../../engine/word/text/fields/field-editing'
import { allCorrections, CAsYouTypeCorrector } from '../../engine/word/text/typing/as-you-type-corrector'
import { CParagraph } from '../../engine/word/text/paragraph/paragraph'
import { endRunOf } from '../../engine/word/text/paragraph/paragraph-content'
import { getContentPos } from '../../engine/word/text/cursor/paragraph-selection'
import { splitParagraph } from '../../engine/word/text/paragraph/split-join'
import { elementBefore, placeAt } from '../../engine/word/text/cursor/text-walk'
import { trackChanges } from '../../engine/word/text/props/track-changes-state'
import { acceptRevisions, rejectRevisions } from '../../engine/word/text/revisions/paragraph-revisions'
import { FieldSheet } from './support/field-sheet'
import { element, openTextPage, type TextPage } from './support/text-page'

/**
 * This one history is put into use before the sheet is created, and typing, corrections, fields
 * and decisions on changes all go through it.
 */
const history = useHistory(new History())
const sheet = new FieldSheet(98)

/**
 * Wraps a change in a history action. The result is true whatever the change did, since the change
 * has been run in any case.
 */
function runAction(description: number, change: () => void): boolean {
  history.runAction(description, change)
  return true
}

const corrector = new CAsYouTypeCorrector({
  autoCorrect: allCorrections,
  autoCorrectPasses: 0,
  runAction,
})

const page: TextPage = openTextPage(sheet, {
  edit: change => void runAction(ActionDescription.TypeText, change),
  onTyped() {
    // Looks for the element just before the cursor, which is the one typed last. At a place with
    // nothing before it no correction is tried.
    const cursor = placeAt(page.current, getContentPos(page.current))
    const typed = cursor && elementBefore(cursor)
    if (typed) corrector.runAutoCorrect(typed)
  },
  onEnter() {
    const run = endRunOf(page.current)
    // Enter also finishes a word, so the end of the paragraph is corrected before the split.
    if (run) corrector.runAutoCorrect({ run, position: run.lastPosition })
    const next = new CParagraph(sheet)
    runAction(ActionDescription.Unnamed, () => splitParagraph(page.current, next))
    // The new paragraph is inserted after the old one, so page.current may change only when this
    // is done.
    sheet.insertParagraphs(page.current, [next])
    page.current = next
    return true
  },
})

function onTap(id: string, change: () => void): void {
  element(id).addEventListener('click', () => {
    change()
    page.show()
  })
}

// A press on a button leaves the focus, and with it the keyboard, in the text.
element('commands').addEventListener('mousedown', event => event.preventDefault())

const authors = ['None', 'Ann', 'Ben']
onTap('author', () => {
  // Goes through the list and back to its start: None, Ann, Ben, None. An empty user name counts
  // as None, and from Ben the index is (2 + 1) % 3 = 0. Changes are tracked only while an author
  // is chosen.
  const next = (authors.indexOf(trackChanges.userName || 'None') + 1) % authors.length
  const name = next > 0 ? authors[next]! : ''
  Object.assign(trackChanges, { isOn: next > 0, userId: name, userName: name })
  element('author').textContent = authors[next]!
})
onTap('fields', () => runAction(ActionDescription.Unnamed, () => void updateFields(sheet.fields.fields)))
for (const [id, decide] of [
  ['accept', acceptRevisions],
  ['reject', rejectRevisions],
] as const) {
  onTap(id, () =>
    runAction(ActionDescription.Unnamed, () => sheet.paragraphs.forEach(item => decide(item, { isWhole: true }))),
  )
}
onTap('undo', () => void history.undo())

/** Distance in mm from the upper left corner of the box to the finger that drags it. */
let grabOffset: readonly [x: number, y: number] | undefined
const view = element('view')
view.addEventListener('pointerdown', event => {
  const [x, y] = page.pointOf(event)
  const { left, top, right, bottom } = sheet.drawing.graphic!.bounds
  // A press outside the box leaves the offset undefined, and later moves are ignored. For a box at
  // 40, 20 and a press at 45, 26 the offset is 5, 6, and a move to 60, 30 puts the box at 55, 24.
  grabOffset = x >= left && x <= right && y >= top && y <= bottom ? [x - left, y - top] : undefined
  // With the pointer captured, moves still arrive here when the finger leaves the view.
  if (grabOffset) view.setPointerCapture(event.pointerId)
})
view.addEventListener('pointermove', event => {
  if (!grabOffset) return
  const [x, y] = page.pointOf(event)
  sheet.moveBox(x - grabOffset[0], y - grabOffset[1])
  page.show()
})
view.addEventListener('pointerup', () => (grabOffset = undefined))
