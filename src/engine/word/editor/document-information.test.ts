/*
 * Tests the name suggested for a new file and the counts of words, paragraphs and symbols, through
 * editor commands and on `DocumentStatistics` itself.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { trackChanges } from '../text/props/track-changes-state'
import { DocumentStatistics } from './document-information'
import { editorWith } from './word-editor.test-model'

beforeEach(resetEngine)

test('the suggested name of a new file begins with the first text, not with the empty lines of a cover page', () => {
  const editor = editorWith(`${'¶'.repeat(40)}  ¶Plan¶for May|`)
  // `Plan`, a blank in place of the paragraph break and `for M` make up the 10 characters.
  expect(editor.zyl_getDocumentHead(10)).toBe('Plan for M')
})

test("statistics don't count list markers and words that are marked as removed", async () => {
  const editor = editorWith('one two¶three|')
  editor.zyl_setList('1.')
  trackChanges.isOn = true
  editor.zyl_findText({ text: 'two', matchCase: false, wholeWords: false })
  editor.zyl_removeSelected()
  const counted = new Promise<readonly number[]>(resolve =>
    editor.zyl_registerCallback('zyl_onDocumentStatistics', ({ words, paragraphs, symbols }, isComplete) => {
      if (isComplete) resolve([words, paragraphs, symbols])
    }),
  )
  editor.zyl_startStatistics()
  // `one` and `three` are left: 2 words in 2 paragraphs, with 3 + 5 symbols.
  expect(await counted).toEqual([2, 2, 8])
})

// Full-width digits aren't split: `「サーバー」、` gives 7, `１２` gives 1 and `！？` gives 2, together 10.
test.each([
  ['one two', 2],
  ['私は猫である', 6],
  ['Android用のか\u3099行', 5],
  ['「サーバー」、１２！？', 10],
  ['나는 학교에 간다', 3],
])('%s has %i words', (text, words) => {
  const statistics = new DocumentStatistics()
  statistics.add(text)
  expect(statistics.words).toBe(words)
})
