/*
 * Checks what updating fields does to a whole document, from sequence numbers and references to
 * tables of contents and header fields. Most tests write paragraphs in a short notation, which
 * `open` parses and puts into a fresh test document. Where pages matter, `placeOnPages` then
 * stands in for the layout, so it has to run after `open` and before the update. `updateAll`
 * recalculates the fields and returns the text of each paragraph, which is compared with the
 * expected texts. The current document, the history and the stack of open bookmark names are
 * shared by the helpers.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { CSimpleField } from '../containers/simple-field'
import { CParagraphBookmark } from '../marks/bookmark-mark'
import { BreakKind, type ParagraphItem } from '../item-contract'
import { TestContainer } from '../paragraph/container.test-model'
import { CParagraph } from '../paragraph/paragraph'
import { NumberingFormat } from '../numbering/numbering-format'
import { insertContentItem, runsOf } from '../paragraph/paragraph-content'
import { getText } from '../paragraph/paragraph-text'
import { CParagraphLine, ParagraphPart } from '../layout/layout-records'
import { listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunLanguage } from '../props/run-language'
import { CRunProps, VertAlign } from '../props/run-props'
import { CFootnoteReference } from '../run/note-references'
import { CRunBreak } from '../run/simple-elements'
import { CTextRun } from '../run/text-run'
import { CFieldCharGroup } from './complex-field'
import { calcDateTimeResult } from './field-results'
import { createFieldRuns } from './field-char'
import { TestFieldDocument } from './field-document.test-model'
import { updateContentsPages, updateFields } from './field-editing'
import { collectFields } from './field-manager'
import { createTextRun } from './field-result'

let document: TestFieldDocument

beforeEach(() => {
  useHistory(new History())
  document = new TestFieldDocument()
})

/**
 * Creates a paragraph. `{SEQ a}` is a field, `[x:text]` is a text with a bookmark named x, and `#1 ` at the start makes
 * a heading.
 */
function paragraphOf(notation: string): CParagraph {
  const paragraph = new CParagraph(document)
  // `#2 Two` gives level 2 and the text `Two`. `#1 ` alone gives an empty heading, which the test
  // of the table of contents needs.
  const [, level, text = ''] = /^(?:#([1-9]) )?(.*)$/s.exec(notation) ?? []
  if (level) {
    const style = document.surroundings.styles.findIdByName(`heading ${level}`)
    paragraph.pr = new CParagraphProps({ PStyle: style }).share()
  }
  // The capturing group keeps the separators in the result: `[x:one {SEQ a}] two` becomes `[x:`,
  // `one `, `{SEQ a}`, `]` and ` two`, plus empty strings, which are dropped below. Braces are
  // tried first, so brackets inside an instruction don't become bookmarks.
  const items = text.split(/(\{[^}]*\}|\[\w+:|\])/).flatMap((part): readonly ParagraphItem[] => {
    const mark = /^\[(\w+):$/.exec(part)?.[1]
    if (mark) names.push(mark)
    // A closing bracket ends the bookmark that was opened last. If none is open, the bracket stays
    // ordinary text.
    const name = mark ?? (part === ']' ? names.pop() : undefined)
    if (name) return [new CParagraphBookmark({ bookmarkId: name, name, isStart: mark !== undefined })]
    // Each field starts with the result `?`, so a `?` in an expected text means that the field
    // kept its old result.
    if (part.startsWith('{')) return createFieldRuns(part.slice(1, -1), { result: '?' })
    return part === '' ? [] : [createTextRun(part)]
  })
  paragraph.fill(items)
  return paragraph
}
/**
 * Names of the bookmarks that are still open. The stack outlives a call of `paragraphOf`, so a
 * bookmark can start in one paragraph and end in a later one, as in `a[x:b`, `c`, `d]e`. It isn't
 * reset between tests, so each notation has to close what it opens.
 */
const names: string[] = []

function open(...notations: readonly string[]): readonly CParagraph[] {
  const paragraphs = notations.map(paragraphOf)
  document.setParagraphs(paragraphs)
  return paragraphs
}

function textsOf(): readonly string[] {
  return document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '', tabText: '\t' }))
}

/**
 * The returned list can be longer than the one given to `open`, because a result can add
 * paragraphs. Tests therefore often pick texts from the start or the end of the list.
 */
function updateAll(): readonly string[] {
  updateFields(document.fields.fields)
  return textsOf()
}

test('a line break in a heading separates its words in the table of contents', () => {
  const [, heading] = open('{TOC \\o \\n}', '#1 One', '')
  const lineBreak = new CTextRun()
  lineBreak.fill([new CRunBreak(BreakKind.Line)])
  insertContentItem(heading!, 1, lineBreak)
  insertContentItem(heading!, 2, createTextRun('two'))
  expect(updateAll()[0]).toBe('One two')
})

// `\c` repeats the last number, `\r 5a` restarts at 5, and `\h` counts without showing, unless a
// format is given, as in `iv`. `\s 1` restarts only after a heading of level 1, so the count goes
// on to 3 after `#2 B`. `\s 2` restarts after both levels.
test.each([
  [
    ['{SEQ a} {SEQ b} {SEQ a}', '{seq A}'],
    ['1 1 2', '3'],
  ],
  [['{SEQ a}{SEQ a \\c}{SEQ a}'], ['112']],
  [['{SEQ a}{SEQ a \\r 5a}{SEQ a}'], ['156']],
  [
    ['{SEQ a}{SEQ a \\h}{SEQ a}', '{SEQ a \\h \\* roman}'],
    ['13', 'iv'],
  ],
  [
    ['{SEQ a \\s 1}', '#1 A', '{SEQ a \\s 1}{SEQ a \\s 1}', '#2 B', '{SEQ a \\s 1}'],
    ['1', 'A', '12', 'B', '3'],
  ],
  [
    ['{SEQ a \\s 2}', '#1 A', '{SEQ a \\s 2}', '#2 B', '{SEQ a \\s 2}'],
    ['1', 'A', '1', 'B', '1'],
  ],
])('calculates the sequence numbers in %j', (notations, texts) => {
  open(...notations)
  expect(updateAll()).toEqual(texts)
})

/** Puts each paragraph on a page, at a height in mm. */
function placeOnPages(...places: readonly (readonly [page: number, top: number])[]): void {
  document.paragraphs.forEach((paragraph, i) => {
    // Paragraphs without a place of their own are at the top of page 0.
    const [page, top] = places[i] ?? [0, 0]
    paragraph.parts.push(Object.assign(new ParagraphPart(), { page, y: top, lastLine: 0, xLimit: 160 }))
    paragraph.lines.push(new CParagraphLine())
    // Ties each item to the only line, from which its page and height are found.
    for (const item of paragraph.content) item.startLine = 0
  })
}

// Pages are indexes from 0. With 5 as the first page number, index 2 is shown as 7. With `\p`, a
// bookmark on the same page is `above` or `below`, and one on another page gets its page number.
test.each([
  [['[x:a]', 'b {PAGEREF x}'], [[2, 0]], 'b 7'],
  [['[x:a]', '{PAGEREF X \\* roman}'], [[2, 0]], 'vii'],
  [['[x:a] {PAGEREF x \\p}'], [[2, 0]], 'a above'],
  [['{PAGEREF x \\p} [x:a]'], [[2, 0]], 'below a'],
  [
    ['[x:a]', '{PAGEREF x \\p}'],
    [
      [2, 0],
      [2, 9],
    ],
    'above',
  ],
  [
    ['[x:a]', '{PAGEREF x \\p}'],
    [
      [2, 0],
      [3, 0],
    ],
    'on page 7',
  ],
  [['{PAGEREF y}'], [], 'Error! Bookmark not defined.'],
] as const)('updates the page references in %j, with the paragraphs at %j', (notations, places, text) => {
  document.firstPageNumber = 5
  open(...notations)
  placeOnPages(...places)
  expect(updateAll().at(-1)).toBe(text)
})

// A bookmark over three paragraphs splits the paragraph with the reference: `1{REF x}2` becomes
// `1b`, `c` and `d2`. A reference inside its own bookmark gives an error instead of repeating
// itself. The test document answers a formula with its expression, separators and format, so the
// expected text shows what was passed on.
test.each([
  [
    ['[x:one {SEQ a}] two', '{REF x}'],
    ['one 1 two', 'one 1'],
  ],
  [
    ['a[x:b', 'c', 'd]e', '1{REF x}2'],
    ['ab', 'c', 'de', '1b', 'c', 'd2'],
  ],
  [['[x:a {REF x}]'], ['a Error! Bookmark not defined.']],
  [['{REF y}'], ['Error! Bookmark not defined.']],
  [
    ['[x:one two]', '{REF x \\h \\* Caps}'],
    ['one two', 'One Two'],
  ],
  [
    ['[x:{SEQ a \\r 4}]', '{REF x \\* roman}'],
    ['4', 'iv'],
  ],
  [
    ['[x:a]', '{REF x \\p}', '{REF x \\* Upper \\n \\p}'],
    ['a', 'above', '0 ABOVE'],
  ],
  [
    ['{STYLEREF 1}', '#1 A', '{STYLEREF "heading 1"}', '#1 B', '{STYLEREF 1 \\p}'],
    ['A', 'A', 'A', 'B', 'above'],
  ],
  [['{STYLEREF 3}'], ['Error! No text of specified style in document.']],
  [
    ['{= 1+2 \\# 0.0}', '{FORMULA}'],
    ['1+2 ; , 0.0', 'No formula'],
  ],
  [['{FILENAME}{ASK a}{HYPERLINK "b"}'], ['???']],
])('updates the references in %j', (notations, texts) => {
  open(...notations)
  expect(updateAll()).toEqual(texts)
})

test.each(['REF x', 'REF x \\* MERGEFORMAT', 'SEQ a', 'PAGE \\* ROMAN'])(
  'updating %s to the same result changes nothing',
  instruction => {
    const [, paragraph] = open('[x:one two]', `{${instruction}}`)
    // Replaces the parsed field with a simple field, whose result is a child of the field rather
    // than text between field characters.
    paragraph?.fill([new CSimpleField(instruction).fill([createTextRun('?')])])
    updateAll()
    // The first update replaces `?` and is a real change. A new history leaves it out, so
    // `canUndo` tells only whether the second update changed something.
    const history = useHistory(new History())
    history.startAction(0)
    updateAll()
    history.finishAction()
    expect(history.canUndo()).toBe(false)
  },
)

// The bookmarked paragraph has the numbers 1, 2 and 3. `\n` shows its own level, `(3)`, and `\w`
// all levels, `1.2.(3)`. `\r` leaves out the leading 1 that it shares with the referring
// paragraph. `\d "-"` replaces the dots between the levels.
test('references to list items show their numbers', () => {
  const { decimal } = NumberingFormat
  const list = document.addList(
    { Format: decimal, LvlText: [0, '.'] },
    { Format: decimal, LvlText: [0, '.', 1, '.'] },
    { Format: decimal, LvlText: ['(', 2, ')'] },
  )
  const paragraphs = open('a', '[x:b]', '{REF x \\n}|{REF x \\w}|{REF x \\r}|{REF x \\w \\d "-"}')
  const numbers = [
    [1, 1, 1],
    [1, 2, 3],
    [1, 1, 1],
  ]
  document.getNumbers = paragraph => numbers[paragraphs.indexOf(paragraph)]
  for (const [i, level] of [1, 2, 1].entries()) {
    const paragraph = paragraphs[i]
    if (paragraph) paragraph.pr = new CParagraphProps({ NumPr: listRef(list.id, level) }).share()
  }
  // The text starts with the paragraph's own list number, `1.1.`, which isn't part of the results.
  expect(
    updateAll()
      .at(-1)
      ?.replace(/^1\.1\./, ''),
  ).toBe('(3)|1.2.(3)|2.(3)|1-2-(3)')
})

test('a reference to a note shows its number or its position', () => {
  const [first] = open('[x:a]', '{NOTEREF x}{NOTEREF x \\f}{NOTEREF x \\p}{NOTEREF y}')
  const note = new CFootnoteReference(document)
  note.number = 4
  const run = createTextRun('')
  run.fill([note])
  // Index 2 is behind the start mark and the text, but before the end mark, so the note lies
  // inside the bookmark.
  if (first) insertContentItem(first, 2, run)
  expect(updateAll().at(-1)).toBe('44aboveError! Bookmark not defined.')
  // Picks the runs that begin with the digit 4. Only the one from `\f` is superscript.
  const runs = [...runsOf(document.paragraphs[1] ?? { content: [] })].filter(
    ({ elements }) => elements[0]?.codePoint === 0x34,
  )
  expect(runs.map(({ pr }) => pr.VertAlign)).toEqual([undefined, VertAlign.SuperScript])
})

test.each([
  ['DATE \\@ "dddd, d. MMMM yyyy"', 1031, 'Mittwoch, 23. Dezember 2026'],
  ['TIME \\@ "HH:mm:ss"', 1033, '06:28:05'],
  ['TIME \\@ "h:mm am/pm"', 1033, '6:28 AM'],
  ['DATE', 1033, ''],
])('the result of %s in text with the language id %i is %j', (instruction, language, text) => {
  const field = new CSimpleField(instruction)
  // The language is taken from the last run of the field, so it has to be set on the result.
  const run = createTextRun('?', new CRunProps({ Lang: new CRunLanguage({ Val: language }) }).share())
  field.fill([run])
  expect(calcDateTimeResult(field, new Date(Date.UTC(2026, 11, 23, 6, 28, 5)))).toBe(text)
})

test.each([
  ['', ['Bold']],
  [' \\* CHARFORMAT', ['Italic']],
  [' \\* MERGEFORMAT', ['Caps', 'Strikeout', 'Strikeout']],
])('with the switch %j, a field result gets the formatting %j', (format, expected) => {
  const [bold, italic, caps, struck] = (['Bold', 'Italic', 'Caps', 'Strikeout'] as const).map(name =>
    new CRunProps({ [name]: true }).share(),
  )
  const [, paragraph] = open('#1 one two three', '')
  const runs = createFieldRuns(`STYLEREF 1${format}`, { pr: bold })
  if (runs[1] && italic) runs[1].pr = italic
  // The old result goes behind the separator. With `MERGEFORMAT`, formatting passes on word by
  // word: `one` gets that of `an`, `two` that of `old`, and `three` that of the old `one`.
  paragraph?.fill([...runs.slice(0, 3), createTextRun('an ', caps), createTextRun('old one', struck), ...runs.slice(3)])
  expect(updateAll()).toEqual(['one two three', 'one two three'])
  const shown = [...runsOf(paragraph ?? { content: [] })].filter(({ elements }) => elements[0]?.codePoint !== undefined)
  expect(shown.flatMap(({ pr }) => Object.keys(pr.toObject()))).toEqual(expected)
})

// `Three` is outside the levels 1 to 2, and the last heading is empty, so neither is listed. Page
// index 3 is shown as 4.
test('a table of contents lists headings with their pages, and never lists itself', () => {
  const history = useHistory(new History())
  open('{TOC \\o "1-2" \\h}', '#1 One', 'text', '#2 Two [x:b]', '#3 Three', '#1 ')
  placeOnPages([0, 0], [3, 0], [3, 9], [4, 0])
  const before = textsOf()
  history.createPoint()
  const contents = ['One\t4', 'Two b\t5']
  expect(updateAll().slice(0, 2)).toEqual(contents)
  const toc = document.surroundings.styles.findIdByName('toc 2')
  const [, second] = document.paragraphs
  expect([second?.pr.PStyle, second?.pr.Tabs?.[0]?.Pos]).toEqual([toc, 160])
  expect(second?.content.find(item => item instanceof CHyperlinkContainer)?.anchor).toBe('_Toc2')
  const after = textsOf()
  history.createPoint()
  expect(updateAll()).toEqual(after)
  // Each update has its own undo point, so it takes two undos to get back to the start, and one
  // redo restores the first update.
  history.undo()
  history.undo()
  expect(textsOf()).toEqual(before)
  history.redo()
  expect(textsOf()).toEqual(after)
})

test('after the layout, only the page numbers of a table of contents are updated', () => {
  open('{TOC \\o}', '#1 One', '#1 Two')
  placeOnPages([0, 0], [1, 0], [1, 9])
  updateAll()
  const [, , one, two] = document.paragraphs
  for (const [paragraph, page] of [
    [one, 4],
    [two, 7],
  ] as const) {
    // Changes the headings' text as well as their pages. The entries must keep `One` and `Two`,
    // while their numbers become 5 and 8. The last item, the paragraph's end, isn't passed to
    // `fill`.
    paragraph?.fill([createTextRun('New '), ...paragraph.content.slice(0, -1)])
    Object.assign(paragraph?.parts[0] ?? {}, { page })
  }
  const [contents] = document.fields.fields
  expect(contents && updateContentsPages(contents)).toBe(2)
  expect(textsOf().slice(0, 2)).toEqual(['One\t5', 'Two\t8'])
})

test.each([
  ['TOC \\t "heading 3,1" \\n', ['Three']],
  ['TOC \\o "1-1" \\p "-"', ['One-4']],
  ['TOC \\c "fig"', ['Fig. 1 A\t4']],
  ['TOC \\a "fig"', ['A\t4']],
  ['TOC \\t "Heading 3,1" \\n', ['Three']],
])('%s lists %j', (instruction, entries) => {
  document.listSeparator = ','
  open(`{${instruction}}`, '#1 One', '#3 Three', 'Fig. {SEQ fig} A')
  placeOnPages([0, 0], [3, 0], [3, 0], [3, 0])
  updateAll()
  // Updating twice shows that entries don't pile up or list themselves. The last three paragraphs
  // are the sources, so only the entries remain.
  expect(updateAll().slice(0, -3)).toEqual(entries)
})

test('a table of contents that finds nothing keeps its entries, and says so if it has none', () => {
  const [, empty] = open('{TOC \\o "7-9"}', '', '#1 One')
  // Fills the second paragraph with a field without a result, in contrast to the first, whose `?`
  // counts as an existing entry.
  empty!.fill(createFieldRuns('TOC \\o "7-9"'))
  expect(updateAll()).toEqual(['?', 'No table of contents entries found.', 'One'])
})

test('fields in a header show the page number and the heading of each page', () => {
  open('#1 One', 'text', '#1 Two', '#1 Three')
  placeOnPages([0, 0], [1, 0], [2, 0], [2, 9])
  const getPageNumber = (page: number): string => `- ${page} -`
  const header = Object.assign(new TestContainer(document.surroundings), { headerFooterKind: 'header', getPageNumber })
  const paragraph = paragraphOf('{PAGE}{PAGE \\* ROMAN}{STYLEREF 1}{STYLEREF 1 \\l}{DATE}')
  paragraph.parent = header
  const fields = collectFields(paragraph.content)
  const shown = [0, 1, 2].map(page =>
    fields.map(field => {
      const separator = field instanceof CFieldCharGroup ? field.separator : undefined
      return separator?.run && separator.getShownText?.({ run: separator.run, page })
    }),
  )
  // Page 1 has no heading, so it shows the one before, `One`. Page 2 has two: `STYLEREF 1` takes
  // the first and `\l` the last. `DATE` doesn't depend on the page and has no text for it.
  expect(shown).toEqual([
    ['- 0 -', 'I', 'One', 'One', undefined],
    ['- 1 -', 'II', 'One', 'One', undefined],
    ['- 2 -', 'III', 'Two', 'Three', undefined],
  ])
  // Counts the four fields that depend on the page, although their stored results stay `?`.
  expect(updateFields(fields)).toBe(4)
  expect(getText(paragraph, { paragraphSeparator: '' })).toBe('?????')
})
