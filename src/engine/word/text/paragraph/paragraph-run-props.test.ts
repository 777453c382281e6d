/*
 * Checks how character formatting reaches the text of a paragraph, the empty runs in which text is
 * typed next and the paragraph mark. Paragraphs are built from a short notation: "/" splits runs,
 * "|" is the cursor and brackets enclose the selection. The tests change the formatting, then
 * compare the runs through `sizes` or read back what `getDirectRunProps` reports.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { moveCursorToEndPos } from '../cursor/cursor-moves'
import { removeSelection, selectAll, selectItems } from '../cursor/paragraph-selection'
import { listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import type { CTextRun } from '../run/text-run'
import { TestContainer } from './container.test-model'
import type { CParagraph } from './paragraph'
import { describe, textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'
import { applyRunProps, getDirectRunProps, stepSelectionFontSize } from './paragraph-run-props'

beforeEach(() => {
  const history = useHistory(new History())
  history.createPoint()
})

const textOf = ({ elements }: CTextRun) =>
  elements.map(({ codePoint = 0xb6 }) => String.fromCodePoint(codePoint)).join('')

/** Returns the text and font size of each run and of the paragraph mark, such as "one11 two ¶". */
function sizes(paragraph: CParagraph): string {
  // An empty run shows only its size, so "two 11 ¶11 11" means the run "two", an empty run of size
  // 11, the run of the mark and finally `markPr`. A run without a size of its own gets no number.
  const runs = [...runsOf(paragraph)].map(run => `${textOf(run)}${run.pr.FontSize ?? ''}`)
  return [...runs, paragraph.markPr.FontSize].join(' ').trim()
}

test.each([
  // before            larger text
  ['on|e,two', 'one11 ,two ¶'],
  ['at 1|,5.', 'at  1,511 . ¶'],
  ['on|e/two/!', 'one11 two11 ! ¶'],
  ['one|,two', 'one 11 ,two ¶'],
  ['one/two|', 'one two 11 ¶11 11'],
  ['o[ne,t]|wo', 'o ne,t11 wo ¶'],
  ['o[ne|¶]', 'o ne11 ¶11 11'],
])('increases the font size in %j', (before, after) => {
  const paragraph = textParagraph(before)
  stepSelectionFontSize(paragraph, true)
  // The word is selected for a moment while it is formatted, so the cursor or selection must be
  // back in its place. The result of `describe` has no run borders, hence the removed slashes.
  expect([sizes(paragraph), describe(paragraph)]).toEqual([after, before.replaceAll('/', '')])
})

test('text typed after a selection gets its formatting, even if another formatting was chosen before', () => {
  const paragraph = textParagraph('one|')
  applyRunProps(paragraph, { Bold: true })
  // Selects only "one". The empty bold run behind it is outside the selected items, but must get
  // the size too.
  selectItems(paragraph, 0, 0)
  applyRunProps(paragraph, { FontSize: 20 })
  removeSelection(paragraph)
  moveCursorToEndPos(paragraph)
  const { Bold: isBold, FontSize: size } = getDirectRunProps(paragraph)
  expect([isBold, size]).toEqual([true, 20])
})

// The first six steps bring only the empty run and the mark to 20. The next six bring "one" to 20
// as well, and the empty run must take that size instead of growing further from its own.
test.each([
  ['the text with its mark', selectAll],
  ['the text', (paragraph: CParagraph) => selectItems(paragraph, 0, paragraph.content.length - 2)],
  ['the whole paragraph', (paragraph: CParagraph) => void (paragraph.applyToAll = true)],
])('when %s gets larger, text typed next gets its size, whatever size was chosen there before', (_name, select) => {
  const paragraph = textParagraph('one|')
  const enlarge = () => {
    for (let i = 0; i < 6; i++) stepSelectionFontSize(paragraph, true)
  }
  enlarge()
  select(paragraph)
  enlarge()
  expect(sizes(paragraph)).toBe('one20 20 ¶20 20')
})

test('the mark of a paragraph in a list is formatted only if it is selected or the whole paragraph is formatted', () => {
  const container = new TestContainer()
  const list = container.addList()
  const marked = (notation: string, applyToAll = false) => {
    const paragraph = textParagraph(notation, { parent: container })
    paragraph.pr = new CParagraphProps({ NumPr: listRef(list.id, 0) }).share()
    paragraph.applyToAll = applyToAll
    applyRunProps(paragraph, { FontSize: 20 })
    return sizes(paragraph)
  }
  // With just a cursor at the end, the size goes to an empty run for the next text, and the mark
  // stays as it was.
  expect([marked('one|'), marked('on[e¶]|'), marked('one|', true)]).toEqual([
    'one 20 ¶',
    'on e20 ¶20 20',
    'one20 ¶20 20',
  ])
})

test.each([
  ['a/b[/c/d]|', false, 12],
  ['a/b/c|/d', false, 12],
  ['a/b/|c/d', false, 11],
  ['a/b/c/d|', true, 10],
  ['|', true, 11],
])(
  'in %j, the screens show the formatting of the selection or of text that is typed next',
  (notation, applyToAll, size) => {
    const paragraph = textParagraph(notation)
    ;[...runsOf(paragraph)].forEach((run, i) => run.applyRunProps({ FontSize: 10 + i }, true))
    paragraph.applyToAll = applyToAll
    // The runs have the sizes 10, 11, 12 and so on. In the first case nothing of "b" is selected,
    // so "c" gives 12. In the last one the empty run with 10 is skipped, and the run of the mark
    // gives 11.
    expect(getDirectRunProps(paragraph).FontSize).toBe(size)
  },
)
