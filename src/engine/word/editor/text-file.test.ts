/*
 * Compares the plain text export with exact strings, so each line end, list marker and note number
 * counts.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import './registrations'
import { trackChanges } from '../text/props/track-changes-state'
import { WordEditor } from './word-editor'
import { documentToText } from './text-file'

beforeEach(resetEngine)

test('plain text has one line for each paragraph and each table row', () => {
  const editor = new WordEditor()
  editor.zyl_enterText('one\t1\ntwo')
  editor.zyl_setList('1.')
  editor.zyl_addTable(2, 1)
  editor.zyl_enterText('a\nb\tc')
  // The lines and tab in the first cell shrink to spaces, `a b c`. The tab after them stands
  // before the empty second cell, and `2. ` is the empty list paragraph below the table.
  expect(documentToText(editor.document)).toBe('one\t1\r\n1. two\r\na b c\t\r\n2. \r\n')
})

test('plain text has note numbers, but no text that was removed with tracked changes', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('two\ngone\nthree')
  editor.zyl_addFootnote()
  editor.zyl_enterText('days')
  trackChanges.isOn = true
  editor.zyl_findText({ text: 'gone', matchCase: false, wholeWords: false })
  editor.zyl_removeSelected()
  // Only the text `gone` is removed, not its paragraph mark, so an empty line stays.
  expect(documentToText(document)).toBe('two\r\n\r\nthree[1]\r\n[1] days\r\n')
})
