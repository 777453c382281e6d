import { expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraph } from '../paragraph/paragraph'
import { addDefaultStyles } from '../styles/default-styles'
import { CStyleCollection } from '../styles/style-collection'
import {
  CEndnoteReference,
  CEndnoteRefMark,
  CFootnoteReference,
  CFootnoteRefMark,
  convertNotes,
  isNextToNoteReference,
} from './note-references'
import { runFormatting } from './run-changes'
import { addText } from './run-content'
import { CTextRun } from './text-run'

test('endnotes become footnotes, with their style and marks, and undo brings them back', () => {
  const history = new History()
  useHistory(history)
  history.createPoint()
  const styles = new CStyleCollection()
  addDefaultStyles(styles)
  const { FootnoteReference, EndnoteReference } = styles.props
  const [before, now] = [new CParagraph(), new CParagraph()]
  const run = new CTextRun(before)
  run.fill([new CEndnoteReference(before, '*'), new CEndnoteRefMark(before), new CEndnoteReference(before)])
  runFormatting.fields.RStyle.set(run, EndnoteReference)
  expect([isNextToNoteReference(run, styles), run.pr.RStyle]).toEqual([true, EndnoteReference])

  history.createPoint()
  convertNotes(run, styles, { toFootnotes: true, note: now })
  expect(run.elements.map(element => element.constructor)).toEqual([
    CFootnoteReference,
    CFootnoteRefMark,
    CFootnoteReference,
  ])
  expect(run.elements[0]).toMatchObject({ note: now, customMark: '*' })
  expect([isNextToNoteReference(run, styles), run.pr.RStyle]).toEqual([true, FootnoteReference])

  const [first] = run.elements
  convertNotes(run, styles, { toFootnotes: false, note: before, ...(first && { element: first }) })
  expect(run.elements.map(element => element.constructor)).toEqual([
    CEndnoteReference,
    CFootnoteRefMark,
    CFootnoteReference,
  ])
  addText(run, 'text')
  run.cursor = run.elements.length
  expect(isNextToNoteReference(run, styles)).toBe(false)
  history.undo()
  expect([run.pr.RStyle, run.elements.length, run.elements[0]]).toMatchObject([EndnoteReference, 3, { note: before }])
})
