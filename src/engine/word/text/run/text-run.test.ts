/*
 * Checks that text added to an empty run reads back unchanged, space included. The setup gives
 * every test a new history with a point already created, so tests share no recorded changes.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraph } from '../paragraph/paragraph'
import { addText } from './run-content'
import { getSelectedText } from './run-text'
import { CTextRun } from './text-run'

let history: History

beforeEach(() => {
  history = new History()
  useHistory(history)
  history.createPoint()
})

test('text goes in', () => {
  const p = new CParagraph()
  const run = new CTextRun(p)
  addText(run, 'a b')
  expect(getSelectedText(run, { all: true })).toBe('a b')
})
