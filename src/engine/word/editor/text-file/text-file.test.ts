/*
 * Checks that the text export gives a numbered paragraph, a table row with several paragraphs in a
 * cell, and the empty paragraph below one line each.
 */
import { expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import '../registrations'
import { WordEditor } from '../word-editor'
import { documentToText } from './text-file'

test('a line for each paragraph and each row of a table', () => {
  resetEngine()
  const editor = new WordEditor()
  editor.zyl_enterText('one\ntwo')
  editor.zyl_setList('1.')
  editor.zyl_addTable(2, 1)
  editor.zyl_enterText('a\nb\tc')
  expect(documentToText(editor.document)).toBe('one\r\n1. two\r\na b c\t\r\n2. \r\n')
})
