/*
 * Tests how tracked edits in equations are collected as revisions and then accepted or rejected.
 * Each case is a paragraph in a short text notation and an edit; `reviewed` applies the edit with
 * tracking on, collects the revisions, reviews the first one and describes the resulting paragraph
 * in the same notation.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { layOut } from '../text/layout/layout.test-model'
import type { CParagraph } from '../text/paragraph/paragraph'
import { trackChanges } from '../text/props/track-changes-state'
import '../text/registrations'
import { acceptRevisions, rejectRevisions } from '../text/revisions/paragraph-revisions'
import type { Revision } from '../text/revisions/revision'
import { collectRevisions } from '../text/revisions/revisions-collector'
import { removeAtCursor } from '../text/typing/typing'
import { CEquation } from './all-math'
import { describeMath, gridKind, mathParagraph } from './math.test-model'
import { CMathInsertItem, insertMath } from './math-insert-item'
import { MathPiece } from './text/math-piece'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Returns the tracked changes that an edit creates, and the text after the first one is selected and accepted, then the
 * same for rejecting.
 */
function reviewed(notation: string, edit: (paragraph: CParagraph) => void): readonly unknown[] {
  const outcomes = [acceptRevisions, rejectRevisions].map(review => {
    // The previous round leaves tracking on. The starting content has to be untracked, because
    // `removeObject` deletes an object that the current user added instead of marking it as
    // removed.
    trackChanges.isOn = false
    const paragraph = mathParagraph(notation)
    Object.assign(trackChanges, { isOn: true, userId: 'a', userName: 'Ann' })
    edit(paragraph)
    layOut(paragraph)
    const revisions: Revision[] = []
    const list = { addRevision: (revision: Revision) => void revisions.push(revision), getRevisions: () => revisions }
    collectRevisions(paragraph, { ...list, reportMoveMark() {}, reviewMoveMarks() {} })
    // Objects are reduced to a word, so that a revision can be compared as a string, such as "1
    // object" for an addition or "2 object" for a removal.
    const seen = revisions.map(revision => {
      const value = 'value' in revision && Array.isArray(revision.value) ? revision.value : []
      return [revision.kind, ...value.map((part: unknown) => (part instanceof MathPiece ? 'object' : part))].join(' ')
    })
    const [revision] = revisions
    // An edit may create no revision at all. Then nothing is selected, and the review must leave
    // the paragraph as it is.
    if (revision && 'start' in revision && typeof revision.start === 'object' && typeof revision.end === 'object') {
      setSelectionContentPos(paragraph, revision.start, revision.end)
    }
    review(paragraph)
    return [...seen, describeMath(paragraph).replace('|', '')]
  })
  return outcomes.flat()
}

test('adding or removing an object is one tracked change, which is reviewed as a whole', () => {
  const insert = (paragraph: CParagraph) => insertMath(paragraph, new CMathInsertItem(gridKind, { text: 'n' }))
  expect(reviewed('a$x|y$b', insert)).toEqual(['1 object', 'a$x{n;}y$b', '1 object', 'a$xy$b'])
  // Rejecting the only object of an equation that was empty before removes the equation as well.
  expect(reviewed('a$|$b', insert)).toEqual(['1 object', 'a${n;}$b', '1 object', 'ab'])
  const remove = (paragraph: CParagraph) => void removeAtCursor(paragraph, 'backwards')
  expect(reviewed('a$x[{n;2}]y$b', remove)).toEqual(['2 object', 'a$xy$b', '2 object', 'a$x{n;2}y$b'])
})

test('Enter in an argument keeps its text if the change is rejected', () => {
  const enter = ({ content }: CParagraph) => void content.find(item => item instanceof CEquation)?.addLineAtCursor()
  // The text p and q was there before the edit and isn't tracked, so the new object around it
  // isn't either, as in `changeAround`. No revision is listed, and both reviews give the same
  // result.
  expect(reviewed('${p|q;2}$', enter)).toEqual(['${{p;q};2}$', '${{p;q};2}$'])
  // An empty argument has no text to protect, so here the new object is tracked and rejecting
  // removes it.
  expect(reviewed('${|;2}$', enter)).toEqual(['1 object', '${{;};2}$', '1 object', '${;2}$'])
})
