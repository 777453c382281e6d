import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { moveCursorToEnd } from '../blocks/container-cursor'
import { selectAll } from '../blocks/container-selection'
import { insertFieldAtCursor } from '../document/fields/insert-field'
import { selectBetween } from '../document/field-edits'
import { stretchesOfResult } from '../text/fields/field-editing'
import { getText } from '../text/paragraph/paragraph-text'
import './registrations'
import { WordEditor } from './word-editor'

beforeEach(resetEngine)

const texts = ({ document }: WordEditor) =>
  document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '' }))

test('a reference that somebody formats keeps its look', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('a word')
  selectAll(document)
  editor.zyl_addBookmark('place')
  moveCursorToEnd(document)
  editor.zyl_enterText(': ')
  const field = insertFieldAtCursor(document, ' REF place ')!
  const result = { run: field.separator!.run!, position: 1 }
  selectBetween(document, result, { run: field.end!.run!, position: 0 })
  editor.zyl_setTextProperty('italic', true)
  editor.zyl_setTextProperty('bold', true)
  expect(field.instructionText).toBe(' REF place  \\* MERGEFORMAT ')
  const [{ run } = { run: undefined }] = stretchesOfResult(field)
  expect([texts(editor), run?.pr.Italic, run?.pr.Bold]).toEqual([['a word: a word'], true, true])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(field.instructionText).toBe(' REF place ')
})
