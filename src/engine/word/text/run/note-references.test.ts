/*
 * Checks the conversion between endnotes and footnotes in a run, and the collection of fonts
 * through note references. The conversion test works on one run throughout: it converts
 * everything, converts one element back and then undoes both, so each part relies on the state
 * that the previous one left. Paragraphs or a small object with a mocked `collectFonts` serve as
 * the notes.
 */
import { expect, test, vi } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { FontStyle } from '../../../common/libfont/font-types'
import { CParagraph } from '../paragraph/paragraph'
import { allFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import type { FontKey } from '../props/used-fonts'
import { addDefaultStyles } from '../styles/default-styles'
import { CStyleCollection } from '../styles/style-collection'
import {
  CEndnoteReference,
  CEndnoteRefMark,
  CFootnoteReference,
  CFootnoteRefMark,
  convertNotes,
} from './note-references'
import { runFormatting } from './run-changes'
import { collectRunFonts } from './run-formatting'
import { CTextRun } from './text-run'

test('converting endnotes to footnotes keeps their custom marks and changes their style, and can be undone', () => {
  const history = useHistory(new History())
  history.createPoint()
  const styles = new CStyleCollection()
  addDefaultStyles(styles)
  const { FootnoteReference, EndnoteReference } = styles.props
  const [before, now] = [new CParagraph(), new CParagraph()]
  const run = new CTextRun(before)
  run.fill([new CEndnoteReference(before, '*'), new CEndnoteRefMark(before), new CEndnoteReference(before)])
  runFormatting.fields.RStyle.set(run, EndnoteReference)
  // Begins a new undo step after the setup, so that the undo below reverts the conversions but
  // keeps the filled run and its style.
  history.createPoint()
  convertNotes(run, styles, { toFootnotes: true, note: now })
  expect(run.elements.map(element => element.constructor)).toEqual([
    CFootnoteReference,
    CFootnoteRefMark,
    CFootnoteReference,
  ])
  expect(run.elements[0]).toMatchObject({ note: now, customMark: '*' })
  expect(run.pr.RStyle).toBe(FootnoteReference)

  // Conversion replaces elements with new objects, so the one to convert back must be read from
  // the run again. An endnote reference from the setup would match no element.
  const [first] = run.elements
  convertNotes(run, styles, { toFootnotes: false, note: before, ...(first && { element: first }) })
  expect(run.elements.map(element => element.constructor)).toEqual([
    CEndnoteReference,
    CFootnoteRefMark,
    CFootnoteReference,
  ])
  history.undo()
  // One undo reverts both conversions, because no point was created between them.
  expect([run.pr.RStyle, run.elements.length, run.elements[0]]).toMatchObject([EndnoteReference, 3, { note: before }])
})

test('collects the fonts of a run and of the notes that it refers to', () => {
  const run = new CTextRun(new CParagraph())
  run.pr = new CRunProps({ RFonts: allFonts('Arimo'), FontSize: 10 }).share()
  const key = { name: 'Tinos', style: FontStyle.Bold, size: 8 }
  const collect = vi.fn((keys: Map<string, FontKey>) => void keys.set('note', key))
  const note = { id: 'note', collectFonts: collect }
  // Both elements share the note, but only the reference passes the collection on to it, hence the
  // single call expected below.
  run.fill([new CFootnoteRefMark(note), new CFootnoteReference(note)])
  const keys = new Map<string, FontKey>()
  collectRunFonts(run, keys, new CThemeFontScheme())
  expect([...keys.values()].map(({ name, size }) => `${name} ${size}`)).toEqual(['Arimo 10', 'Tinos 8'])
  expect(collect).toHaveBeenCalledTimes(1)
})
