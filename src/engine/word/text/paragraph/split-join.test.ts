/*
 * Builds small paragraphs from marked-up strings, splits, joins or continues them, and compares
 * the result written out in the same notation. A split is followed by the opposite join and then
 * by undo, so text, section and held places must survive the round trip. Other tests check which
 * formatting a new paragraph takes over and what is selected after text is prepended. They share
 * the history, which is replaced before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunProps, HighlightNone } from '../props/run-props'
import { CDocColor } from '../props/doc-color'
import { removeItems } from '../run/run-content'
import { CParagraphContentPos, CParagraphNearPos, isTextRun } from '../cursor/content-pos'
import { typeTextAtCursor } from '../typing/typing'
import { TestContainer } from './container.test-model'
import { correctContent } from './content-correction'
import { CParagraph } from './paragraph'
import { describe, textParagraph } from './paragraph.test-model'
import { runsOf } from './paragraph-content'
import { applyRunProps } from './paragraph-run-props'
import { appendParagraph, continueInNewParagraph, prependParagraphContent, splitParagraph } from './split-join'

let history: History

beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
})

const runs = (paragraph: CParagraph) => describe(paragraph, { withRuns: true })

// The bar is the cursor and a slash the border between two runs. Rows with the cursor at the end
// of the paragraph take the path through continueInNewParagraph; the others move content into the
// new paragraph.
test.each([
  // before            first       second
  ['one| two/ three', 'one|', '| two/ three'],
  ['one/| two/ three', 'one|', '| two/ three'],
  ['|one/ two', '|', '|one/ two'],
  ['one/ two|', 'one/ two|', '|'],
  ['a{b|c/d}e', 'a{b}|', '|{c/d}e'],
  ['|', '|', '|'],
])('%j can be split and joined again', (before, first, second) => {
  const paragraph = textParagraph(before)
  paragraph.content.filter(isTextRun).forEach((run, i) => (run.pr = new CRunProps({ FontSize: 10 + i }).share()))
  // The last item is left out because it holds the end mark, and containers are skipped.
  const places = paragraph.content.slice(0, -1).flatMap(run => (isTextRun(run) ? new CParagraphNearPos(run, 1) : []))
  const heldAt = () => places.map(place => place.getContentPos())
  const heldBefore = heldAt()
  paragraph.sectPr = section
  paragraph.pr = new CParagraphProps({ Jc: Jc.Center }).share()

  const next = new CParagraph()
  // For 'a{b|c/d}e' the cut is inside item 1, so its second half '{c/d}' comes first in the new
  // paragraph, followed by 'e' and the end mark.
  splitParagraph(paragraph, next)
  expect([runs(paragraph), runs(next)]).toEqual([first, second])
  expect([paragraph.sectPr, next.sectPr, next.pr.Jc]).toEqual([undefined, section, Jc.Center])

  appendParagraph(paragraph, next)
  // The cursor ends at the seam, in the left run, so 'one/| two/ three' comes back as 'one|/ two/
  // three'.
  expect(runs(paragraph)).toBe(before.replace('/|', '|/'))
  expect([paragraph.sectPr, next.content.length]).toEqual([section, 0])
  expect(heldAt()).toEqual(heldBefore)
  // Split and join belong to the same history point, so one undo reverts both. The cursor is left
  // out of the comparison.
  history.undo()
  expect(runs(paragraph).replace('|', '')).toBe(before.replace('|', ''))
  expect(heldAt()).toEqual(heldBefore)
})

/**
 * The test above can use this constant because its callback runs only after the module has been
 * evaluated.
 */
const section = { id: 's', isSection: true } as const

test('places held at the border of two joined texts are kept, and return to their own text after undo', () => {
  const [paragraph, next] = [textParagraph('one|'), textParagraph('two|')]
  // Only the runs with text have their cursor behind position 0; the runs of the end marks are
  // filtered out.
  const [run, right] = [...runsOf(paragraph), ...runsOf(next)].filter(({ cursor }) => cursor > 0)
  if (!run || !right) throw new Error('There are two texts')
  const start = new CParagraphNearPos(run, 2)
  const end = new CParagraphNearPos(right, 0, { isEnd: true })
  const heldAt = () => [start, end].map(place => place.getContentPos())
  removeItems(run, 1, 2)
  // Separates the removal from the join, so the loop below has to carry the places back through
  // two steps.
  history.createPoint()
  appendParagraph(paragraph, next)
  // Removing 'ne' moves the first place from 2 to 1. The emptied end run disappears, which gives
  // 'two' index 1.
  expect(heldAt()).toEqual([new CParagraphContentPos(0, 1), new CParagraphContentPos(1, 0)])
  while (history.undo());
  expect([...heldAt(), end.run]).toEqual([new CParagraphContentPos(0, 2), new CParagraphContentPos(0, 0), right])
})

test('a new paragraph continues the formatting of the text before it, but not its highlight or note style', () => {
  const container = new TestContainer()
  const { FootnoteReference } = container.surroundings.styles.props
  const red = new CDocColor({ r: 255, g: 0, b: 0 })
  const paragraph = textParagraph('one/1|')
  paragraph.parent = container
  const [, note] = paragraph.content
  if (!note || !isTextRun(note)) throw new Error('The second item is a run')
  note.pr = new CRunProps({ RStyle: FootnoteReference, Bold: true, Highlight: red }).share()

  const next = new CParagraph(container)
  continueInNewParagraph(paragraph, next)
  typeTextAtCursor(next, 'x')
  // Covers the typed text, the run of the end mark and the marks of both paragraphs.
  const props = [...next.content.filter(isTextRun).map(run => run.pr), next.markPr, paragraph.markPr]
  expect(props.map(({ RStyle, Bold, Highlight }) => [RStyle, Bold, Highlight])).toEqual(
    props.map(() => [undefined, true, HighlightNone]),
  )
})

test('a highlight also ends after an empty paragraph', () => {
  const paragraph = textParagraph('|')
  // An empty paragraph has no text to take formatting from, so its mark is the source.
  applyRunProps(paragraph, { Highlight: new CDocColor({ r: 255, g: 0, b: 0 }), Bold: true })
  const next = new CParagraph()
  continueInNewParagraph(paragraph, next)
  expect([next.markPr.Highlight, next.markPr.Bold]).toEqual([HighlightNone, true])
})

test('a new paragraph has no highlight property if the text before it has no highlight', () => {
  const next = new CParagraph()
  continueInNewParagraph(textParagraph('one|'), next)
  // An explicit HighlightNone would already make these properties non-empty.
  expect(next.markPr.isEmpty()).toBe(true)
})

test.each([
  ['unchanged', 'onet|wo'],
  ['none', 'one|two'],
  ['inserted', '[one]|two'],
  ['own', 'one[two|¶]'],
] as const)('inserting "one" before "t|wo" with the selection option "%s" gives %j', (selected, after) => {
  const paragraph = textParagraph('t|wo')
  const source = textParagraph('one|')
  prependParagraphContent(paragraph, source, selected === 'unchanged' ? undefined : selected)
  // Prepending doesn't correct the content itself.
  correctContent(paragraph)
  expect([describe(paragraph), source.content.length]).toEqual([after, 0])
})
