/*
 * Checks the plain text of paragraphs in two ways: a list item is read with different separators
 * and options, and random Unicode text is typed and read back.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { NumberingFormat } from '../numbering/numbering-format'
import { listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { typeTextAtCursor } from '../typing/typing'
import { TestContainer } from './container.test-model'
import { CParagraph } from './paragraph'
import { textParagraph } from './paragraph.test-model'
import { getListMarkerTextPr, getText } from './paragraph-text'

test('the text of a paragraph begins with its list marker and ends with the separator to the next paragraph', () => {
  const container = new TestContainer()
  const TextPr = new CRunProps({ Bold: true })
  // The 0 in `LvlText` is replaced by the number of level 0, so the number 7 gives the marker
  // "7)".
  const list = container.addList({ Format: NumberingFormat.decimal, LvlText: [0, ')'], TextPr })
  container.getNumbers = () => [7]

  const paragraph = textParagraph('a\t{b}\nc', { parent: container })
  paragraph.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
  paragraph.markPr = new CRunProps({ Underline: true, FontSize: 20 }).share()
  const texts = [getText(paragraph)]
  // The last cell ends with "\r\n" and any other cell with a tab.
  for (container.isLastCell of [true, false]) texts.push(getText(paragraph))
  texts.push(getText(paragraph, { includeNumbering: false, tabText: '\t', lineBreakText: '\n', cellSeparator: '|' }))
  expect(texts).toEqual(['7)a b\rc\r\n', '7)a b\rc\r\n', '7)a b\rc\t', 'a\tb\nc|'])
  // Bold comes from the list level and the size from the paragraph mark, but the mark's underline
  // must not reach the marker.
  const { Bold, Underline, FontSize } = getListMarkerTextPr(paragraph)
  expect([Bold, Underline, FontSize]).toEqual([true, false, 20])
})

test('any typed text is returned unchanged, except for control characters', () => {
  const random = new Random(1)
  for (let round = 0; round < 200; round++) {
    const length = random.below(40)
    const text = Array.from({ length }, () => {
      // Picking the limit first makes short code points as frequent as long ones. Surrogates
      // become spaces, since two neighbours could merge into one character.
      const codePoint = random.below(random.pick(0x80, 0x800, 0x10000, 0x110000))
      return codePoint >= 0xd800 && codePoint < 0xe000 ? ' ' : String.fromCodePoint(codePoint)
    }).join('')
    const paragraph = new CParagraph()
    typeTextAtCursor(paragraph, text)
    const options = { tabText: '\t', lineBreakText: '\n', paragraphSeparator: '' }
    // Vertical tabs and form feeds come back as line breaks, while "\r" is dropped.
    expect(getText(paragraph, options)).toBe(text.replaceAll(/[\v\f]/g, '\n').replaceAll(/(?![\t\n])\p{Cc}/gu, ''))
  }
})
