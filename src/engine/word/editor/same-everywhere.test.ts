/*
 * Runs one command after another on the selected words "one" and "two" and checks that the outcome
 * reads the same wherever those words stand. A function of `texts` writes and selects the words,
 * the command changes them, and `describe` reduces the document to a short string such as `one
 * bold, two bold`. That string is compared with one expected result, which holds for all places
 * except those named in the row's optional fourth entry. The engine is reset before each place, so
 * nothing is carried over from one place to the next.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { paragraphsOf } from '../blocks/container-selection'
import { pressKey } from '../document/document-keys'
import { textsWithDrawings } from '../document/document-texts'
import { finishLayout } from '../layout/layout-slices'
import { DocPosType } from '../text/block-element'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { CParagraphBookmark } from '../text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../text/marks/comment-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { Jc } from '../text/props/paragraph-props'
import { trackChanges } from '../text/props/track-changes-state'
import type { CTextRun } from '../text/run/text-run'
import './registrations'
import { WordEditor } from './word-editor'
import { type } from './word-editor.test-model'

const press = ({ document }: WordEditor, key: string): boolean =>
  pressKey(document, { key, ctrlKey: false, shiftKey: false, metaKey: false })

const paragraphs = ({ document }: WordEditor): readonly CParagraph[] =>
  textsWithDrawings(document).flatMap(paragraphsOf)

/**
 * Elements without a code point add nothing, so a run that holds only such elements reads as an
 * empty string.
 */
const textOf = ({ elements }: CTextRun): string =>
  elements.map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint))).join('')

/** Selects from the start of the word "one" to the end of the word "two". */
function selectWords(editor: WordEditor): void {
  // A run is found by its whole text, so each word must be alone in its run. A run "one two" would
  // match neither word. Position 3 is the end of "two".
  const runs = paragraphs(editor).flatMap(paragraph => [...runsOf(paragraph)])
  const [one, two] = ['one', 'two'].map(text => runs.find(run => textOf(run) === text)!)
  editor.document.selectRange({ run: one!, position: 0 }, { run: two!, position: 3 })
}

/** Places in which "one" and "two" are separate paragraphs. Each function writes and selects them. */
const texts: Readonly<Record<string, (editor: WordEditor) => void>> = {
  'the body'(editor) {
    // The last paragraph stays outside the selection. `describe` drops it, because "end" matches
    // none of the words that it looks for.
    editor.zyl_enterText('one\ntwo\nend')
    selectWords(editor)
  },
  'a cell'(editor) {
    editor.zyl_addTable(1, 1)
    editor.zyl_enterText('one\ntwo\nend')
    selectWords(editor)
  },
  'selected cells'(editor) {
    editor.zyl_addTable(1, 2)
    for (const text of ['one', 'two']) {
      editor.zyl_enterText(text)
      // The cursor of each cell stays inside the word.
      press(editor, 'ArrowLeft')
      // Tab is pressed only after "one", to bring the cursor to the cell for "two".
      if (text === 'one') press(editor, 'Tab')
    }
    selectWords(editor)
  },
  'a text box'(editor) {
    editor.zyl_enterText('Text')
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText('one\ntwo\nend')
    selectWords(editor)
  },
  'several notes'(editor) {
    for (const text of ['one', 'two']) {
      // After the first round the cursor is in the new note. Without going back to the body, the
      // second "Text" and its note would be added there.
      editor.document.cursor.type = DocPosType.Content
      editor.zyl_enterText('Text')
      editor.zyl_addFootnote()
      editor.zyl_enterText(text)
    }
    finishLayout(editor.document)
    editor.zyl_selectAll()
  },
}

/** Describes the two paragraphs, or the text "new" that replaces them. Marks and links are shown as angle brackets. */
function describe(editor: WordEditor): string {
  // An empty array makes `flatMap` drop a paragraph, so surrounding text such as "Text" or "end"
  // doesn't get into the result.
  const found = paragraphs(editor).flatMap(paragraph => {
    const { PStyle, Jc: alignment, NumPr } = paragraph.pr
    const text = paragraph.content.map(describeItem).join('').trim()
    // The first run with visible text speaks for the whole paragraph. Blank runs are passed over,
    // because their formatting would hide that of the word.
    const [run] = [...runsOf(paragraph)].filter(candidate => textOf(candidate).trim() !== '')
    const style = editor.document.styles.get(PStyle)?.props.Name
    // Looks that are unset or false are filtered out below, so plain text gives just "one", and
    // text with a set size gives "one 11".
    const looks = [run?.pr.Bold && 'bold', run?.pr.FontSize, alignment, NumPr && !NumPr.isNone && 'list']
    if (style?.startsWith('heading')) looks.push(style)
    return /one|two|new/.test(text) ? [text, ...looks].filter(Boolean).join(' ') : []
  })
  return found.join(', ')
}

/**
 * Start and end marks are separate items and can be in different paragraphs. A comment on both
 * words therefore reads `<one, two>`, whereas a link with its text inside reads `<new>`.
 */
function describeItem(item: ParagraphItem): string {
  if (item instanceof CParagraphBookmark || item instanceof CParagraphCommentMark) return item.isStart ? '<' : '>'
  if (isTextRun(item)) return textOf(item).trim()
  return isItemParent(item) ? `<${[...runsOf(item)].map(textOf).join('')}>` : ''
}

function comment(): zyl_CCommentDataWord {
  const data = new zyl_CCommentDataWord()
  data.zyl_putText('why?')
  return data
}

// The keys of `others` are names from `texts`. Selected cells can't be joined into one paragraph,
// so typing replaces "one" and leaves "two", and a comment on several notes encloses only the last
// of them.
test.each<
  [name: string, command: (editor: WordEditor) => unknown, result: string, others?: Readonly<Record<string, string>>]
>([
  ['bold text', editor => editor.zyl_setTextProperty('bold', true), 'one bold, two bold'],
  ['a larger font', editor => editor.zyl_changeFontSize(true), 'one 11, two 11'],
  ['a style', editor => editor.zyl_setParagraphStyle('Heading 1'), 'one heading 1, two heading 1'],
  ['an alignment', editor => editor.zyl_toggleAlignment(Jc.Center), `one ${Jc.Center}, two ${Jc.Center}`],
  ['a list', editor => editor.zyl_setList('•'), 'one list, two list'],
  ['a comment', editor => editor.zyl_addComment(comment()), '<one, two>', { 'several notes': 'one, <two>' }],
  ['a bookmark', editor => editor.zyl_addBookmark('Here'), '<one, two>', { 'several notes': 'one, <two>' }],
  ['a link', editor => editor.zyl_addHyperlink({ address: 'https://example.com', text: 'new' }), 'one, two<new>'],
  ['a content control', editor => editor.zyl_addContentControl({ kind: 'plain', placeholder: 'new' }), 'one, two<new>'],
  ['a deletion', editor => editor.zyl_removeSelected(), ''],
  ['typed text', editor => type(editor, 'new'), 'new', { 'selected cells': 'new, two' }],
  [
    'a date',
    editor => editor.zyl_addDateTime({ isUpdated: false, format: '', text: 'new' }),
    'new',
    { 'selected cells': 'new, two' },
  ],
  [
    'a table',
    editor => {
      // A row is added and one is removed before typing, so "new" has to arrive in the table after
      // its rows have changed.
      editor.zyl_addTable(1, 1)
      editor.zyl_addTableRows('before', 1)
      editor.zyl_removeTableRows()
      editor.zyl_enterText('new')
    },
    'new',
    { 'selected cells': 'new, two' },
  ],
  [
    'a rejected change',
    editor => {
      // With tracking on, bold becomes a tracked change. Rejecting it takes the bold away again,
      // hence plain "one, two".
      trackChanges.isOn = true
      editor.zyl_setTextProperty('bold', true)
      editor.zyl_RejectChanges()
    },
    'one, two',
  ],
])('%s has the same result in every kind of text', (_, command, result, others = {}) => {
  for (const [name, open] of Object.entries(texts)) {
    resetEngine()
    installTestFonts('gg')
    const editor = new WordEditor()
    open(editor)
    command(editor)
    // The name is part of both values, so that a failure tells the place. A soft expectation lets
    // the loop go on to the remaining places.
    expect.soft([name, describe(editor)]).toEqual([name, others[name] ?? result])
  }
})
