/*
 * Tests for features that read or walk a paragraph: note references, note bookmarks, line numbers,
 * captions, headings and links. Most cases write a paragraph in a short notation, where `|` is the
 * cursor, `[ ]` the selection and `{ }` a container such as a link, run one function, and compare
 * the result of `describe` with the same notation. Where a function needs more than the paragraph,
 * a `TestContainer` or `TestFieldDocument` supplies the surroundings, with single methods replaced
 * to give fixed answers.
 */
import { expect, test } from 'vitest'
import { TestFieldDocument } from '../fields/field-document.test-model'
import { createFieldRuns } from '../fields/field-char'
import { createTextRun } from '../fields/field-result'
import { CParagraphLine, ParagraphPart } from '../layout/layout-records'
import { addRefBookmark } from '../marks/ref-bookmark'
import { CParagraphProps } from '../props/paragraph-props'
import { addItem } from '../run/run-content'
import { CEndnoteReference, CFootnoteReference } from '../run/note-references'
import { findSeqFieldEnd, hasTextAfterSeqField } from '../paragraph/caption-fields'
import { TestContainer } from '../paragraph/container.test-model'
import { headingAnchor, updateInterfaceState, type HyperlinkProps } from '../paragraph/interface-items'
import { getLastLineNumber, updateLineNumberStart } from '../paragraph/line-numbers'
import { collectOutlineParagraphs, type OutlineParagraph } from '../paragraph/outline-paragraphs'
import { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { goToNoteReference } from './note-walk'
import { selectAll } from './paragraph-selection'
import { placeAt } from './text-walk'

/** Creates a paragraph in which each digit 1 becomes a reference to a footnote and each 2 a reference to an endnote. */
function notedParagraph(notation: string): CParagraph {
  const paragraph = textParagraph(notation)
  for (const run of runsOf(paragraph)) {
    run.elements.forEach((element, position) => {
      // The digits are replaced one for one, so the positions of the other elements stay valid
      // while the loop runs.
      const Reference =
        element.codePoint === 0x31 ? CFootnoteReference : element.codePoint === 0x32 ? CEndnoteReference : undefined
      if (!Reference) return
      run.takeOut(position, 1)
      run.putIn(position, [new Reference(new TestContainer())])
    })
  }
  return paragraph
}

// A forward search from a bare cursor skips the element right behind it, so `a|1{b1}` goes on to
// the second footnote and `a|2b1` finds nothing. With a selection nothing is skipped: `a[2b]|1`
// starts at the selection's start, finds the 2 there, and the selection is removed. Starting from
// the edge ignores the cursor. Notes of a kind that wasn't asked for are passed over, as the 2 is
// in the fourth row.
test.each([
  // before     direction       from      notes                     after
  ['|a1{b1}', 'forwards', 'the edge', 'footnotes', 'a|1{b1}'],
  ['a|1{b1}', 'forwards', 'the cursor', 'footnotes', 'a1{b|1}'],
  ['a1{b1|}c', 'backwards', 'the cursor', 'footnotes', 'a1{b|1}c'],
  ['a1b2c|', 'backwards', 'the cursor', 'footnotes', 'a|1b2c'],
  ['a1b2c|', 'backwards', 'the edge', 'footnotes and endnotes', 'a1b|2c'],
  ['a|2b1', 'forwards', 'the cursor', 'endnotes', 'a|2b1'],
  ['a[2b]|1', 'forwards', 'the cursor', 'endnotes', 'a|2b1'],
] as const)('in %j, a search %s from %s for %s moves the cursor to %j', (before, direction, from, notes, after) => {
  const paragraph = notedParagraph(before)
  const isFound = goToNoteReference(paragraph, {
    isForward: direction === 'forwards',
    fromCurrent: from === 'the cursor',
    footnotes: notes.includes('footnotes'),
    endnotes: notes.includes('endnotes'),
  })
  // `describe` writes a footnote reference as `<9>` and an endnote reference as `<11>`, so these
  // are turned back into the digits of the table. A failed search must leave the cursor alone,
  // which is why `before !== after` also gives the expected return value.
  expect([isFound, describe(paragraph).replaceAll('<9>', '1').replaceAll('<11>', '2')]).toEqual([
    before !== after,
    after,
  ])
})

test('a note gets a single hidden bookmark around its reference', () => {
  const text = notedParagraph('ab1cd|')
  const document = new TestFieldDocument([text])
  const [run] = runsOf(text)
  if (!run) throw new Error('There is a run')
  const [reference] = run.elements.slice(2)
  const container = Object.assign(new TestContainer(document.surroundings), {
    // Looks the reference up by identity on each call, because its run and position can change
    // once bookmarks are put around it.
    getNoteReference() {
      const holder = [...runsOf(text)].find(({ elements }) => reference && elements.includes(reference))
      return holder && reference && { run: holder, position: holder.elements.indexOf(reference) }
    },
  })
  const note = new CParagraph(container)
  // The second call must return the name of the existing bookmark instead of adding another pair.
  // The last call passes the paragraph of the main text, which isn't inside a note, and gets
  // undefined.
  const names = [addRefBookmark(note), addRefBookmark(note), addRefBookmark(text)]
  expect([names, describe(text)]).toEqual([['_Ref1', '_Ref1', undefined], 'ab<bookmark><9><bookmark>cd|'])
})

/** Creates a paragraph with the given number of lines on each of its pages. */
function linesOn(...pages: readonly (readonly [page: number, count: number])[]): CParagraph {
  const paragraph = textParagraph('a')
  for (const [page, count] of pages) {
    const firstLine = paragraph.lines.length
    paragraph.parts.push(Object.assign(new ParagraphPart(), { page, firstLine, lastLine: firstLine + count - 1 }))
    for (let i = 0; i < count; i++) paragraph.lines.push(new CParagraphLine())
  }
  return paragraph
}

// A start is the number before the paragraph's first line. The paragraphs have 4, 3, 3 and 1
// lines, so continuous numbering gives 0, 4, 7 and 10. With a restart on each page, only the third
// paragraph has lines above it on its first page, the two that the second one puts on page 2, so
// it starts at 2. Beginning at 5 instead of 1 adds 4 to each start.
test.each([
  ['continuous', 1, [0, 4, 7, 10]],
  ['page', 1, [0, 0, 2, 0]],
  ['page', 5, [4, 4, 6, 4]],
] as const)('numbers lines with the restart setting "%s", from %i on', (restart, first, starts) => {
  const paragraphs = [linesOn([0, 4]), linesOn([1, 1], [2, 2]), linesOn([2, 3]), linesOn([3, 1])]
  const parent = Object.assign(new TestContainer(), {
    getLineNumbers: () => ({ restart, first }),
    // Gives undefined for the first paragraph, and also for one that isn't in the list.
    findPrevCountingParagraph: (paragraph: CParagraph) => paragraphs[paragraphs.indexOf(paragraph) - 1],
  })
  // Goes in text order, so that the preceding paragraph already has its start when the next one
  // builds on it.
  for (const paragraph of paragraphs) {
    paragraph.parent = parent
    updateLineNumberStart(paragraph)
  }
  expect(paragraphs.map(({ lineNumberStart }) => lineNumberStart)).toEqual(starts)
  const uncounted = linesOn([0, 1])
  uncounted.parent = parent
  uncounted.pr = new CParagraphProps({ ExtraParaFlag: true }).share()
  updateLineNumberStart(uncounted)
  // The paragraph with `ExtraParaFlag` has no last number and gives -1. The first one has four
  // lines, so it ends at `first + 3`.
  expect([getLastLineNumber(uncounted), getLastLineNumber(paragraphs[0] ?? uncounted)]).toEqual([-1, first + 3])
})

test.each([
  ['SEQ fig', 'fig', true, true],
  ['SEQ fig', 'Tab', false, false],
])('finds a caption field only by its identifier: %s with %s', (instruction, identifier, isFound, hasText) => {
  const document = new TestFieldDocument()
  const paragraph = new CParagraph(document)
  // An empty run behind the field, which must not count as text until an element is added to it
  // below.
  const after = createTextRun('')
  paragraph.fill([createTextRun('Fig. '), ...createFieldRuns(instruction, { result: '1' }), after])
  document.setParagraphs([paragraph])
  const position = findSeqFieldEnd(paragraph, identifier)
  const place = position && placeAt(paragraph, position)
  // Without the check for undefined, a field that isn't found would pass as found, since both
  // sides of the comparison would be undefined.
  expect([
    place?.run.elements.length === place?.position && place !== undefined,
    hasTextAfterSeqField(paragraph, identifier),
  ]).toEqual([isFound, false])
  addItem(after, 0, createTextRun('x').elements[0]!.copy())
  // With text now behind the field, the answer still depends on the identifier: `Tab` matches no
  // field and stays false.
  expect(hasTextAfterSeqField(paragraph, identifier)).toBe(hasText)
})

test('finds headings by their level or their style', () => {
  const parent = new TestContainer()
  const style = (name: string) => new CParagraphProps({ PStyle: parent.surroundings.styles.findIdByName(name) }).share()
  const paragraphs = ['heading 2', 'heading 3', 'List Paragraph', 'heading 1'].map(name => {
    // The paragraph in `heading 1` holds only a line break, so it counts as empty and is listed
    // only with `withEmpty`.
    const paragraph = textParagraph(name === 'heading 1' ? '\n' : 'a', { parent })
    paragraph.pr = style(name)
    return paragraph
  })
  const levelsWith = (options?: Parameters<typeof collectOutlineParagraphs>[2]): readonly (readonly number[])[] => {
    const found: OutlineParagraph[] = []
    for (const paragraph of paragraphs) collectOutlineParagraphs(paragraph, found, options)
    return found.map(({ paragraph, level }) => [paragraphs.indexOf(paragraph), level])
  }
  // Each pair is the paragraph's index and its level counted from 0, whereas the options count
  // from 1. In the second call `heading 3` is outside levels 1 to 2 and comes in through its
  // style, with level 0 because none is given, while `List Paragraph` turns its 4 into 3.
  expect([
    levelsWith(),
    levelsWith({ levels: [1, 2], styles: [{ name: 'List Paragraph', level: 4 }, { name: 'heading 3' }] }),
    levelsWith({ levels: [1, 9], withEmpty: true }),
  ]).toEqual([
    [
      [0, 1],
      [1, 2],
    ],
    [
      [0, 1],
      [1, 0],
      [2, 3],
    ],
    [
      [0, 1],
      [1, 2],
      [3, 0],
    ],
  ])
})

test('reports the links at the cursor to the screens', () => {
  const heading = textParagraph('[ Chapter one and more]|')
  const document = new TestFieldDocument([heading])
  // Registers the heading under its anchor, so that the `\l` part of the field below can be
  // resolved to this paragraph.
  document.bookmarks.add(headingAnchor(heading), heading)
  const paragraph = textParagraph('a{b|c}')
  const field = createFieldRuns('HYPERLINK "x" \\l "_Chapter_on" \\o "tip"', { result: 'shown' })
  paragraph.fill(field)
  document.setParagraphs([heading, paragraph])
  const heard: HyperlinkProps[] = []
  const screens = { onHyperlink: (props: HyperlinkProps) => void heard.push(props) }
  updateInterfaceState(paragraph, screens)
  // The cursor moves from the link container to a run of the field, so the second update reports
  // the field's link.
  paragraph.cursor.index = paragraph.content.indexOf(field[3]!)
  updateInterfaceState(paragraph, screens)
  // Leaves out `link`, the reported object itself, and compares only the data about it. A link
  // without a target has an undefined address but an empty tooltip.
  expect(heard.map(({ link: _, ...props }) => props)).toEqual([
    { text: 'bc', address: undefined, anchor: undefined, tooltip: '', heading: undefined },
    { text: 'shown', address: 'x', anchor: '_Chapter_on', tooltip: 'tip', heading },
  ])
})

// A link is reported if the selection lies in it or reaches into it, in text order when there are
// several. One that the selection merely follows, as in the last row, isn't.
test.each([
  ['a{[bc]|}d', ['bc']],
  ['a[{bc]|}d', ['bc']],
  ['[a{b}c{d}]|', ['b', 'd']],
  ['a{b}[c]|', []],
])('reports for the selection %j the links %j', (notation, links) => {
  const paragraph = textParagraph(notation)
  const heard: string[] = []
  updateInterfaceState(paragraph, { onHyperlink: ({ text }) => void heard.push(text) })
  expect(heard).toEqual(links)
})

// The field is spread over several runs, all of them selected, but its link must be reported just
// once.
test('reports the link of a selected field', () => {
  const paragraph = textParagraph('a|b')
  paragraph.fill(createFieldRuns('HYPERLINK "x"', { result: 'shown' }))
  selectAll(paragraph)
  const heard: string[] = []
  updateInterfaceState(paragraph, { onHyperlink: ({ text }) => void heard.push(text) })
  expect(heard).toEqual(['shown'])
})
