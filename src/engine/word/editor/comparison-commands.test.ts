/*
 * Checks how WordEditor compares and merges a second document into the open one and shows the
 * differences as tracked changes. Test documents are built from a short text notation and written
 * to file bytes; an editor then holds the first document and receives the bytes of the second. The
 * result is turned back into a string that marks added and removed text, so an expectation reads
 * like the edited sentence. The merge tests first produce copies by different users from one start
 * file, and most of them merge in both directions. Engine state, clock and tracking settings are
 * shared between editors, so a reset has to come before the settings of a copy.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import type { CBlockContainer } from '../blocks/block-container'
import { describe, textContainer } from '../blocks/container.test-model'
import { moveCursorRight, moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import { addCommentMarks } from '../blocks/comment-commands'
import type { Document } from '../document/document'
import { pressKey } from '../document/document-keys'
import { addBookmark } from '../document/fields/bookmark-commands'
import { moveCursorToPlace } from '../document/field-edits'
import { textsWithDrawings } from '../document/document-texts'
import { hasRevisions, reviewAllTexts } from '../document/revision-commands'
import { CHeaderFooterPart } from '../sections/header-footer-part'
import { headerSlots } from '../sections/section-changes'
import { CSectionProps } from '../sections/section-props'
import { cellFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { insertItems } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import { CMoveMark } from '../text/marks/move-mark'
import { correctContent } from '../text/paragraph/content-correction'
import { createTextRun } from '../text/fields/field-result'
import type { CTextRun } from '../text/run/text-run'
import { CParagraphBookmark } from '../text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { paragraphFields, paragraphSection } from '../text/paragraph/paragraph-changes'
import { runsOf } from '../text/paragraph/paragraph-content'
import { Jc } from '../text/props/paragraph-props'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { noRunProps } from '../text/run/recorded-run-props'
import { trackChanges } from '../text/props/track-changes-state'
import { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

// Replaces the frame request with a microtask, so work that the engine schedules for the next
// frame runs as soon as the current code yields, without a browser.
beforeEach(() => {
  resetEngine()
  platform.requestFrame = callback => {
    queueMicrotask(() => callback(0))
    return 0
  }
})

const textOf = (document: CBlockContainer): string => describe(document, { withMarks: false })
const fileWith = (notation: string): Uint8Array => writeDocyFile(editorWith(notation).document)

/**
 * Reads a file into a fresh editor without comparing anything, which gives the expected state for
 * a result.
 */
function open(payload: Uint8Array): Document {
  const { document } = new WordEditor()
  readDocyFile(payload, document)
  return document
}

/**
 * Returns the text with its tracked changes as "[-old-]" and "[+new+]". The user's name precedes the changed text if it
 * is known.
 */
function changesIn({ content }: CBlockContainer): string {
  const signs = { [ReviewType.Common]: '', [ReviewType.Added]: '+', [ReviewType.Removed]: '-' }
  // Looks at top-level paragraphs only, so text and changes inside tables do not appear in the
  // result.
  return content
    .filter(isParagraph)
    .map(paragraph => {
      let text = ''
      for (const run of runsOf(paragraph)) {
        // An element without a code point, such as the paragraph end, is shown as "¶". This makes
        // an added or removed paragraph break visible as "[+¶+]" or "[-¶-]".
        const letters = run.elements
          .map(({ codePoint }) => (codePoint ? String.fromCodePoint(codePoint) : '¶'))
          .join('')
        const sign = signs[run.reviewType]
        // Unchanged and empty runs get no brackets, so an empty added run does not leave a stray
        // "[++]" in the text.
        text += sign === '' || letters === '' ? letters : `[${sign}${run.reviewInfo?.UserName ?? ''}${letters}${sign}]`
      }
      // Joins neighbouring runs of the same kind: "[+two+][+¶+]" becomes "[+two¶+]". Names stay
      // inside the joined text, so removals by Bob and Ann side by side read "[-Bobone Anntwo -]".
      // Joining happens within each paragraph, so changes on two sides of a paragraph end keep
      // separate brackets.
      return text.replaceAll('+][+', '').replaceAll('-][-', '')
    })
    .join('')
}

// Each row holds a name, the text before, the text after and the expected marking. A word changes
// together with its punctuation ("house" to "house,"), while a number or a capital changes by
// single characters ("2023" to "2024" marks only 3 and 4). The space between two changed words
// belongs to the change. A split replaces a space by a paragraph end, and a join does the reverse.
test.each([
  ['a changed word', 'the old house', 'the new house', 'the [-old-][+new+] house¶'],
  ['an added comma', 'a house', 'a house,', 'a [-house-][+house,+]¶'],
  ['a changed number', 'in 2023 or so', 'in 2024 or so', 'in 202[-3-][+4+] or so¶'],
  ['adjacent changed words', 'we buy two cows', 'we buy seven lambs', 'we buy [-two cows-][+seven lambs+]¶'],
  ['a changed capital', 'House', 'house', '[-H-][+h+]ouse¶'],
  ['a new paragraph', 'one¶three', 'one¶two¶three', 'one¶[+two¶+]three¶'],
  ['a removed paragraph', 'one¶two¶three', 'one¶three', 'one¶[-two¶-]three¶'],
  ['removed words', 'buy two or three cows', 'buy cows', 'buy[- two or three-] cows¶'],
  [
    'one word replaced by two',
    'paint it twice. Go',
    'paint it three times. Go',
    'paint it [-twice.-][+three times.+] Go¶',
  ],
  ['a split paragraph', 'a b c d e f¶x', 'a b¶c d¶e f¶x', 'a b[- -][+¶+]c d[- -][+¶+]e f¶x¶'],
  ['joined paragraphs', 'x¶a b c¶d e f', 'x¶a b c d e f', 'x¶a b c[+ +][-¶-]d e f¶'],
])('comparing documents shows %s as tracked changes, and undo removes them', async (_, before, after, shown) => {
  const payload = fileWith(after)
  const editor = editorWith(before)
  await editor.zyl_compareDocument(payload)
  expect(changesIn(editor.document)).toBe(shown)
  // One undo has to take back the whole comparison, however many changes it made. The expectation
  // is a fresh document of the same notation.
  editor.zyl_undo()
  expect(changesIn(editor.document)).toBe(changesIn(editorWith(before).document))
})

test('text and a link that were added at the start of a paragraph keep their order', async () => {
  const second = editorWith('word')
  const link = new CHyperlinkContainer({ address: 'http://a.example' }).fill([createTextRun('link ')])
  // Both items go in at position 0 and therefore share one place in the first document, before
  // "word". Only the order in which the comparison inserts them keeps "new " ahead of the link.
  insertItems(second.document.paragraphs[0]!, 0, [createTextRun('new '), link])
  const editor = editorWith('word')
  await editor.zyl_compareDocument(writeDocyFile(second.document))
  expect(changesIn(editor.document)).toBe('[+new link +]word¶')
})

test('shows a new row and a reformatted row as one change each', async () => {
  const second = editorWith('<x;new;y>¶b')
  const [table] = second.document.content
  if (!(table instanceof Table)) throw new Error('no table')
  // Changes only a property of the last row's cell. Its text "y" equals that of the base, so this
  // row has to match as reformatted while the row "new" counts as inserted.
  cellFields.NoWrap.set(table.rows[2]!.cells[0]!, true)
  const payload = writeDocyFile(second.document)
  const editor = editorWith('<x;y>¶b')
  await editor.zyl_compareDocument(payload)
  for (let change = 0; change < 2; change++) {
    // Checked before each step, so the test fails if fewer than two changes exist. The check after
    // the loop fails if more than two do.
    expect(hasRevisions(editor.document)).toBe(true)
    editor.zyl_GetNextRevisionsChange()
    editor.zyl_AcceptChanges()
  }
  expect([hasRevisions(editor.document), textOf(editor.document)]).toEqual([false, '<x;new;y>¶b'])
})

/**
 * Returns the file of a text with two sections. `headers` contains their own headers, or undefined for a section
 * without one.
 */
function inSections(...headers: readonly (string | undefined)[]): Uint8Array {
  const { document } = editorWith('one¶two')
  // Section properties on the first paragraph end a section there, so "one" and "two" lie in
  // different sections.
  paragraphSection.set(document.paragraphs[0]!, new CSectionProps(document))
  for (const [i, { section }] of document.sections.entries.entries()) {
    // Leaves the slot of this section empty. Looking up its header then finds the one of the
    // section before it, as the test below relies on.
    if (headers[i] === undefined) continue
    const part = new CHeaderFooterPart(document.headersFooters, 'header')
    part.claimContent(textContainer(headers[i]))
    headerSlots.default.set(section, part)
  }
  return writeDocyFile(document)
}

test('comparing shows a changed header as a tracked change, even if one of the documents has no header of its own in that section', async () => {
  // Both files show "old" in the first section. In the second, one file falls back on "old" and
  // the other has "new" of its own.
  const [shared, withOwnHeader] = [inSections('old'), inSections('old', 'new')]
  const shown: unknown[] = []
  for (const [base, second] of [
    [shared, withOwnHeader],
    [withOwnHeader, shared],
  ] as const) {
    const editor = new WordEditor()
    readDocyFile(base, editor.document)
    await editor.zyl_compareDocument(second)
    const { sections } = editor.document
    // Looks up the header that applies to each section, whether it is its own or inherited. The
    // first has to stay plain "old": a change written into the shared header would show up in both
    // sections.
    shown.push([0, 1].map(index => changesIn(sections.findPart(index, 'headerReference', 'default')!.content)))
  }
  expect(shown).toEqual([
    ['old¶', '[-old-][+new+]¶'],
    ['old¶', '[-new-][+old+]¶'],
  ])
})

test('ignores differences that the options exclude', async () => {
  const payload = fileWith('House¶<a>¶b')
  const editor = editorWith('house¶<x>¶b')
  // The texts differ only in the capital of "House" and in the cell text, and the options exclude
  // both, so no change may remain. The document is therefore unaltered for the second comparison.
  await editor.zyl_compareDocument(payload, { matchCase: false, tables: false })
  expect(hasRevisions(editor.document)).toBe(false)
  // An option that is present but undefined has to count like a missing one, so the capital is
  // found again while tables stay excluded.
  await editor.zyl_compareDocument(payload, Object.assign({ tables: false }, { matchCase: undefined }))
  expect(hasRevisions(editor.document)).toBe(true)
})

test('comparing finds the text that a shape without any has got, unless the texts in drawings are ignored', async () => {
  installTestFonts('gg')
  const editor = new WordEditor()
  editor.zyl_enterText('a')
  editor.AddShapeOnCurrentPage('rect')
  const before = writeDocyFile(editor.document)
  editor.zyl_enterText('new')
  const after = writeDocyFile(editor.document)
  const textsIn = (document: Document) => textsWithDrawings(document).map(textOf)
  // Makes sure that the second text went into the shape and not into the body; otherwise the loop
  // would not test texts in drawings at all.
  expect(textsIn(open(after))).toContain('new')
  for (const drawings of [true, false]) {
    const compared = new WordEditor()
    readDocyFile(before, compared.document)
    await compared.zyl_compareDocument(after, { drawings })
    expect(hasRevisions(compared.document)).toBe(drawings)
    reviewAllTexts(compared.document, 'accept')
    // After accepting, the texts in drawings have to equal those of the second file, or still
    // those of the first if drawings were ignored.
    expect(textsIn(compared.document)).toEqual(textsIn(open(drawings ? after : before)))
  }
})

test('accepts existing tracked changes before comparing, but only if the user agrees', async () => {
  const payload = fileWith('one two')
  const editor = editorWith('one|')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText(' x')
  const answers: ((continues: boolean) => void)[] = []
  const actions: string[] = []
  editor.zyl_registerCallback('zyl_onStartAction', () => actions.push('start'))
  editor.zyl_registerCallback('zyl_onEndAction', () => actions.push('end'))
  // Keeps the answer function instead of calling it, so the test can reply later. By the time the
  // question is asked, the action that began with the comparison must have ended already.
  editor.zyl_registerCallback('zyl_onAcceptChangesBeforeCompare', answer => {
    expect(actions).toEqual(['start', 'end'])
    answers.push(answer)
  })
  const before = changesIn(editor.document)
  await editor.zyl_compareDocument(payload)
  answers[0]!(false)
  // A question takes one answer: after the refusal, a later agreement must not start the
  // comparison. The next line confirms that the text is still the same.
  answers[0]!(true)
  expect(changesIn(editor.document)).toBe(before)
  // Emptied so that the check in the callback, which expects exactly one start and one end, also
  // holds for the second question.
  actions.length = 0
  await editor.zyl_compareDocument(payload)
  answers[1]!(true)
  // The comparison goes on after the answer, and the promise awaited above does not cover that
  // part, so the test has to poll. The tracked " x" was accepted first and became plain text,
  // which is why only "x" is then replaced by "two".
  await vi.waitFor(() => expect(changesIn(editor.document)).toBe('one [-x-][+two+]¶'))
  expect(trackChanges.isOn).toBe(true)
  // The first pair comes from asking and the second from the comparison that follows the
  // agreement.
  expect(actions).toEqual(['start', 'end', 'start', 'end'])
})

test('reports a damaged second document and changes nothing', async () => {
  const payload = fileWith('one two three')
  const editor = editorWith('one')
  const errors: number[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  // Half a file and three arbitrary bytes stand for damage at different stages of reading. Each
  // has to report the same error once, and neither may leave text or an undo step behind.
  await editor.zyl_compareDocument(payload.slice(0, payload.length / 2))
  await editor.zyl_mergeDocument(new Uint8Array([1, 2, 3]))
  expect(errors).toEqual([c_oZylError.ID.SecondDocumentError, c_oZylError.ID.SecondDocumentError])
  expect([textOf(editor.document), editor.history.canUndo()]).toEqual(['one', false])
})

/** Returns the text with comments marked as "(text)" and bookmarks as "{name:text}". */
const marksIn = ({ content }: Document): string =>
  content
    .filter(isParagraph)
    .flatMap(paragraph => paragraph.content)
    .map(item => {
      if (item instanceof CParagraphCommentMark) return item.isStart ? '(' : ')'
      if (item instanceof CParagraphBookmark) return item.isStart ? `{${item.name}:` : '}'
      return isTextRun(item)
        ? item.elements.map(({ codePoint }) => String.fromCodePoint(codePoint ?? 0xb6)).join('')
        : ''
    })
    .join('')

test('comparing adds the comments, replies and bookmarks of the second document around the same words', async () => {
  const note = new DocCommentData({ Text: 'why?', UserName: 'Ann', Time: '5' }).share()
  // Comment and bookmark are put around the selection that the notation gives in square brackets,
  // here "two" or "new text".
  const write = (notation: string, data: Readonly<DocCommentData>, bookmark?: string): WordEditor => {
    const editor = editorWith(notation)
    const comment = new DocComment(data)
    editor.document.comments.add(comment)
    addCommentMarks(editor.document, comment.id)
    if (bookmark !== undefined) addBookmark(editor.document, bookmark)
    return editor
  }
  // The same comment as the note, but with one reply. Comparing has to recognise it and add the
  // reply instead of a second comment.
  const answered = Object.assign(note.copy(), { Replies: [Object.assign(note.copy(), { Text: 'so', Time: '7' })] })
  const copies = [
    write('one [two]| four', answered.share()),
    write('so one [two]| four', Object.assign(note.copy(), { Text: 'other' }).share(), 'here'),
    write('one two four¶[new text]|', Object.assign(note.copy(), { Text: 'new' }).share(), 'there'),
  ].map(({ document }) => writeDocyFile(document))
  const start = writeDocyFile(write('one [two]| four', note).document)
  const found: unknown[] = []
  for (const copy of copies) {
    const editor = new WordEditor()
    readDocyFile(start, editor.document)
    await editor.zyl_compareDocument(copy)
    const { comments } = editor.document
    found.push([marksIn(editor.document), comments.items.map(({ data }) => [data.Text, data.Replies?.length ?? 0])])
    // Undo also has to remove added comments from the comment list, not just their marks from the
    // text, so one comment remains.
    editor.zyl_undo()
    expect([marksIn(editor.document), comments.items.length]).toEqual(['one (two) four¶', 1])
  }
  // The first copy only adds a reply. The other two lack the comment "why?", which must stay
  // beside the new one. Around the same word the marks nest, and the bookmark ends between the two
  // comment ends.
  expect(found).toEqual([
    ['one (two) four¶', [['why?', 1]]],
    [
      'so one {here:((two)}) four¶',
      [
        ['why?', 0],
        ['other', 0],
      ],
    ],
    [
      'one (two) four¶({there:new text})¶',
      [
        ['why?', 0],
        ['new', 0],
      ],
    ],
  ])
})

/** Returns a copy of a file that a user has edited with tracked changes. */
function copyOf(payload: Uint8Array, userName: string, edit: (editor: WordEditor) => void): Uint8Array {
  resetEngine()
  const editor = new WordEditor()
  readDocyFile(payload, editor.document)
  Object.assign(trackChanges, { isOn: true, userId: userName, userName })
  edit(editor)
  return writeDocyFile(editor.document)
}

/**
 * Replaces the first occurrence that lies within a single run of the first paragraph, and does
 * nothing if there is none. For "two" in "one two three four" it selects positions 4 to 7 and
 * types over them.
 */
function replaceWord(editor: WordEditor, word: string, next: string): void {
  const [paragraph] = editor.document.paragraphs
  for (const run of runsOf(paragraph!)) {
    // An element without a code point still yields one character, so an index in the string equals
    // the position in the run for ordinary letters.
    const text = run.elements.map(({ codePoint = 0 }) => String.fromCodePoint(codePoint)).join('')
    const position = text.indexOf(word)
    // Removed text stays in the document while it is tracked, so it has to be skipped or an
    // already deleted word would be edited again.
    if (position < 0 || run.reviewType === ReviewType.Removed) continue
    editor.document.selectRange({ run, position }, { run, position: position + word.length })
    editor.zyl_enterText(next)
    return
  }
}

test('merges the copies of two authors and keeps the author and date of each change', async () => {
  const start = fileWith('one two three four')
  const [ann, bob] = [
    { name: 'Ann', time: 1000, word: 'two', next: 'zwei' },
    { name: 'Bob', time: 2000, word: 'four', next: 'vier' },
  ].map(({ name, time, word, next }) =>
    copyOf(start, name, editor => {
      // Set within the edit, which runs after the reset in copyOf, so the changes of each copy
      // carry their own time.
      platform.now = () => time
      replaceWord(editor, word, next)
    }),
  )
  for (const decision of ['accept', 'reject'] as const) {
    resetEngine()
    platform.requestFrame = callback => {
      queueMicrotask(() => callback(0))
      return 0
    }
    const editor = new WordEditor()
    readDocyFile(ann!, editor.document)
    await editor.zyl_mergeDocument(bob!)
    expect(changesIn(editor.document)).toBe('one [-Anntwo-][+Annzwei+] three [-Bobfour-][+Bobvier+]¶')
    // Gives one date for each changed run, in text order: "two" and "zwei" from Ann, then "four"
    // and "vier" from Bob. Runs without review info add nothing.
    const dates = [...runsOf(editor.document.paragraphs[0]!)].flatMap(run => run.reviewInfo?.DateTime ?? [])
    expect(dates).toEqual([1000, 1000, 2000, 2000])
    // Removal and insertion count as separate changes, so two replaced words take four steps.
    for (let change = 0; change < 4; change++) {
      editor.zyl_GetNextRevisionsChange()
      if (decision === 'accept') editor.zyl_AcceptChanges()
      else editor.zyl_RejectChanges()
    }
    expect(changesIn(editor.document)).toBe(decision === 'accept' ? 'one zwei three vier¶' : 'one two three four¶')
  }
})

test('text that one author has moved is still marked as moved after merging', async () => {
  const start = fileWith('one two three four')
  const moved = copyOf(start, 'Ann', ({ document }) => {
    const [paragraph] = document.paragraphs
    const run = (text: string, Type: ReviewType, MoveType?: 1 | 2): CTextRun => {
      const newRun = createTextRun(text, noRunProps)
      newRun.reviewInfo = Type === ReviewType.Common ? undefined : new CReviewInfo({ Type, MoveType }).stamp().share()
      return newRun
    }
    // The same name on all four marks ties the place the text left to the place it went.
    const mark = (isFrom: boolean, isStart: boolean) => new CMoveMark({ isFrom, isStart, name: 'move1' })
    // Leaves the last item, so the paragraph keeps its end while the text before it is rebuilt.
    paragraph!.takeOut(0, paragraph!.content.length - 1)
    paragraph!.fill([
      run('one ', ReviewType.Common),
      mark(true, true),
      run('two ', ReviewType.Removed, 2),
      mark(true, false),
      run('three ', ReviewType.Common),
      mark(false, true),
      run('two ', ReviewType.Added, 1),
      mark(false, false),
      run('four', ReviewType.Common),
    ])
    correctContent(paragraph!)
  })
  const changed = copyOf(start, 'Bob', editor => replaceWord(editor, 'one', '1'))
  // This replacement covers the place from which the other author moved "two ", so both have
  // removed the same words.
  const parted = copyOf(start, 'Bob', editor => replaceWord(editor, 'one two three', '1'))
  const found: unknown[] = []
  for (const [base, second] of [
    [changed, moved],
    [moved, changed],
    [moved, moved],
    [parted, moved],
  ] as const) {
    const editor = new WordEditor()
    readDocyFile(base, editor.document)
    await editor.zyl_mergeDocument(second)
    // Counts the moved texts that the document knows: one, even when a file is merged with itself.
    found.push([changesIn(editor.document), editor.document.revisions.movedTexts.size])
  }
  const both = '[-Bobone-][+Bob1+] [-Anntwo -]three [+Anntwo +]four¶'
  // "two " stays Ann's removal between two removals by Bob, because otherwise her move would lose
  // its source. The three runs appear in one pair of brackets since changesIn joins them.
  const overlapping = '[-Bobone Anntwo Bobthree-][+Bob1+] [+Anntwo +]four¶'
  expect(found).toEqual([
    [both, 1],
    [both, 1],
    ['one [-Anntwo -]three [+Anntwo +]four¶', 1],
    [overlapping, 1],
  ])
})

test('merges a paragraph that one author has split with the changes of another author', async () => {
  const start = fileWith('one two three four')
  const parted = copyOf(start, 'Ann', editor => {
    // The word is replaced before the split, because replaceWord looks only at the first paragraph
    // and "three" moves to the second. The eight steps to the right are not affected, as the
    // replaced word lies behind them.
    replaceWord(editor, 'three', '3')
    moveCursorToStart(editor.document)
    for (let i = 0; i < 'one two '.length; i++) moveCursorRight(editor.document)
    pressKey(editor.document, { key: 'Enter', ctrlKey: false, metaKey: false, shiftKey: false })
  })
  const changed = copyOf(start, 'Bob', editor => replaceWord(editor, 'four', '4'))
  for (const [base, second] of [
    [parted, changed],
    [changed, parted],
  ] as const) {
    const editor = new WordEditor()
    readDocyFile(base, editor.document)
    await editor.zyl_mergeDocument(second)
    expect(changesIn(editor.document)).toBe('one two [+Ann¶+][-Annthree-][+Ann3+] [-Bobfour-][+Bob4+]¶')
  }
})

const pressEnter = ({ document }: WordEditor): void =>
  void pressKey(document, { key: 'Enter', ctrlKey: false, metaKey: false, shiftKey: false })

/** Presses Enter a number of times before a word of the first paragraph. */
function breakBefore(editor: WordEditor, word: string, count = 1): void {
  // Goes through the paragraphs of the whole document, including those in cells. After a break
  // before "three", the word "four" lies in a later paragraph and still has to be found.
  for (const run of editor.document.paragraphs.flatMap(paragraph => [...runsOf(paragraph)])) {
    const text = run.elements.map(({ codePoint = 0 }) => String.fromCodePoint(codePoint)).join('')
    if (!text.includes(word)) continue
    // The text may start inside a word: "hree" is found one character into "three", which puts the
    // break after the "t".
    moveCursorToPlace(editor.document, { run, position: text.indexOf(word) })
    for (let i = 0; i < count; i++) pressEnter(editor)
    return
  }
}

// Each row holds a name, the start text, Ann's edit and the text once her changes are accepted.
// Replacing words by the same words matters because the accepted text equals the start, yet the
// removal and the insertion must both survive.
test.each<[string, string, (editor: WordEditor) => void, string]>([
  ['two new paragraph breaks', 'one two three four', editor => breakBefore(editor, 'three', 2), 'one two ¶¶three four'],
  ['a paragraph break in a word', 'one two three four', editor => breakBefore(editor, 'hree'), 'one two t¶hree four'],
  [
    'three new paragraph breaks',
    'one two three four five six',
    editor => ['three', 'four', 'five'].forEach(word => breakBefore(editor, word)),
    'one two ¶three ¶four ¶five six',
  ],
  ['a paragraph break in a cell', 'a¶<one two;x>¶b', editor => breakBefore(editor, 'two'), 'a¶<one ¶two;x>¶b'],
  [
    'words replaced by the same words',
    'the tree walks on',
    editor => replaceWord(editor, 'tree walks', 'tree walks'),
    'the tree walks on',
  ],
  [
    'two words replaced by the first of them',
    'a night three owls',
    editor => replaceWord(editor, 'night three', 'night'),
    'a night owls',
  ],
])('merging changes nothing in a copy with %s if the other copy has nothing new', async (_, text, edit, accepted) => {
  const start = fileWith(text)
  const ann = copyOf(start, 'Ann', edit)
  const editor = new WordEditor()
  readDocyFile(ann, editor.document)
  const before = changesIn(editor.document)
  // Neither the unedited start nor the copy itself, merged twice, may add or drop a change.
  for (const same of [start, ann, ann]) {
    await editor.zyl_mergeDocument(same)
    expect(changesIn(editor.document)).toBe(before)
  }
  const other = new WordEditor()
  readDocyFile(start, other.document)
  // The opposite direction: the unedited start has to take over Ann's changes exactly as her own
  // copy shows them.
  await other.zyl_mergeDocument(ann)
  expect(changesIn(other.document)).toBe(before)
  for (const { document } of [editor, other]) {
    // Accepting also checks what changesIn cannot show, such as the paragraph break inside a table
    // cell.
    reviewAllTexts(document, 'accept')
    expect(textOf(document)).toBe(accepted)
  }
})

test('after merging, a paragraph that one author has added keeps its formatting, without a tracked change of it', async () => {
  const start = fileWith('one¶two')
  const ann = copyOf(start, 'Ann', editor => {
    // Enter at the start of "two" leaves a new empty paragraph at index 1, which is then centred,
    // and moves "two" to index 2.
    breakBefore(editor, 'two')
    paragraphFields.Jc.set(editor.document.paragraphs[1]!, Jc.Center)
  })
  for (const [base, second] of [
    [start, ann],
    [ann, start],
  ] as const) {
    const editor = new WordEditor()
    readDocyFile(base, editor.document)
    await editor.zyl_mergeDocument(second)
    // The new paragraph has to arrive centred, with no recorded formatting change, since it had no
    // earlier formatting to go back to.
    const looks = editor.document.paragraphs.map(({ pr }) => [pr.Jc === Jc.Center, pr.PrChange])
    expect(looks).toEqual([
      [false, undefined],
      [true, undefined],
      [false, undefined],
    ])
  }
})

test('merging copies back and forth shows each change once, even if one copy has accepted it', async () => {
  const start = fileWith('one two three')
  const ann = copyOf(start, 'Ann', editor => {
    replaceWord(editor, 'two', 'zwei')
    moveCursorToEnd(editor.document)
    pressKey(editor.document, { key: 'Enter', ctrlKey: false, metaKey: false, shiftKey: false })
    editor.zyl_enterText('new')
  })
  const accepted = copyOf(ann, 'Bob', ({ document }) => {
    trackChanges.isOn = false
    reviewAllTexts(document, 'accept')
  })
  // Edits inside Ann's own insertion: "ei" in "zwei" becomes "o", so this copy contains her
  // changes plus one by Bob on top.
  const further = copyOf(ann, 'Bob', editor => replaceWord(editor, 'ei', 'o'))
  // Bob makes the same replacement independently, starting from the unedited file.
  const same = copyOf(start, 'Bob', editor => replaceWord(editor, 'two', 'zwei'))
  const shown: string[] = []
  for (const [base, second] of [
    [accepted, ann],
    [ann, accepted],
    [ann, further],
    [further, ann],
    [ann, same],
    [same, ann],
  ] as const) {
    const editor = new WordEditor()
    readDocyFile(base, editor.document)
    const before = changesIn(editor.document)
    await editor.zyl_mergeDocument(second)
    const after = changesIn(editor.document)
    shown.push(after === before ? 'as before' : after)
  }
  // Accepted changes do not come back as tracked ones, and tracked ones stay if the other copy
  // accepted them. Only Bob's further edit adds something to Ann's copy. When both made the same
  // replacement, the one in the open document stays with its author, so the last case takes just
  // the new paragraph from Ann.
  expect(shown).toEqual([
    'as before',
    'as before',
    changesIn(open(further)),
    'as before',
    'as before',
    'one [-Bobtwo-][+Bobzwei+] three[+Ann¶+][+Annnew+]¶',
  ])
})
