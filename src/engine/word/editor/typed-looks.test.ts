/*
 * Checks which formatting a letter gets when it is typed, inserted or pasted at various places.
 * `open` builds a text in which size shows where formatting came from: runs with a capital letter
 * have 30 pt, the others 20 pt, and links are underlined. The tests then run named entries of
 * `steps` or `ways`, look for the run that holds the new `x`, and compare the description that
 * `lookOf` gives of it. Texts must therefore contain no `x` of their own.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone, type TestPhone } from '../../../../test/phone'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { CThemeFontCollection, CThemeFontScheme } from '../../common/drawing/format/theme-fonts'
import { bytesOf } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { insertPictures } from '../drawings/insert-drawing'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { compiledRunProps } from '../text/paragraph/compiled-props'
import { correctContent } from '../text/paragraph/content-correction'
import { isLetter } from '../text/paragraph/neighbour-props'
import { removeContentItem, runsOf } from '../text/paragraph/paragraph-content'
import { isolate } from '../text/revisions/run-revisions'
import { CRunFonts } from '../text/props/run-fonts'
import { CRunProps, VertAlign } from '../text/props/run-props'
import type { CTextRun } from '../text/run/text-run'
import { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

/**
 * Installed anew before each test. `paste` puts the copied content on it before it tells the
 * editor to paste.
 */
let phone: TestPhone

beforeEach(() => {
  resetEngine()
  installTestFonts()
  phone = installTestPhone()
})

/** Opens a text with capital letters in 30 pt, the others in 20 pt, and links in their usual style. */
function open(notation: string): WordEditor {
  const editor = editorWith(notation)
  const { document } = editor
  // The formatting must stay out of the history. Otherwise the undo loop in the first test would
  // take it away too, and the bytes would differ from those taken after opening.
  runWithoutHistory(() => {
    for (const paragraph of document.paragraphs) {
      // The paragraph mark has 20 pt as well, which decides the look of text typed into a
      // paragraph without any letters, as in the row that starts with only a cursor.
      paragraph.markPr = new CRunProps({ FontSize: 20 }).share()
      for (const run of runsOf(paragraph)) {
        // One capital letter makes the whole run large, so a notation has to separate the sizes
        // into runs with `/`. Elements without a code point count as 0, which matches no letter.
        const isLarge = run.elements.some(({ codePoint = 0 }) => /[A-Z]/.test(String.fromCodePoint(codePoint)))
        const RStyle = run.parent instanceof CHyperlinkContainer ? document.styles.props.Hyperlink : undefined
        run.pr = new CRunProps({ FontSize: isLarge ? 30 : 20, RStyle }).share()
      }
      // The empty runs beside links are created again.
      const empty = paragraph.content.filter(item => item.isEmpty())
      // The empty items were collected in a list of their own, so removing them doesn't disturb
      // the loop. The index is looked up each time because earlier removals shift the items behind
      // them.
      for (const item of empty) removeContentItem(paragraph, paragraph.content.indexOf(item))
      correctContent(paragraph)
    }
  })
  return editor
}

/**
 * Reads the compiled properties, so that formatting from styles counts too, such as the underline
 * of links. A missing vertical alignment means the baseline, and any other value than the baseline
 * is described as raised.
 */
function lookOf(run: CTextRun): string {
  const { FontSize, VertAlign: position = VertAlign.Baseline, Underline } = compiledRunProps(run)
  return `${FontSize} pt${Underline ? ', underlined' : ''}${position === VertAlign.Baseline ? '' : ', raised'}`
}

/**
 * The first call fixes the key and the second one gets the editor, so that keys fit into `steps`
 * beside the other commands. The result of `pressKey` is dropped.
 */
const key =
  (name: string, { shiftKey = false } = {}) =>
  ({ document }: WordEditor): void =>
    void pressKey(document, { key: name, ctrlKey: false, shiftKey, metaKey: false })

/**
 * `satisfies` checks the functions but keeps the exact names, so the compiler rejects a misspelt
 * step in the tables below.
 */
const steps = {
  // The first two numbers are how many characters are removed before and after the caret. With
  // zeros the letter is just inserted.
  x: (editor: WordEditor) => editor.input.replaceAroundCaret(0, 0, 'x', 0),
  'two lines': (editor: WordEditor) => editor.input.replaceAroundCaret(0, 0, '-\nx', 0),
  Home: key('Home'),
  End: key('End'),
  Left: key('ArrowLeft'),
  Right: key('ArrowRight'),
  Up: key('ArrowUp'),
  Enter: key('Enter'),
  Tab: key('Tab'),
  Backspace: key('Backspace'),
  Delete: key('Delete'),
  // Adding a footnote moves the cursor into the note. Escape brings it back to the text, where the
  // next steps are meant to type.
  footnote(editor: WordEditor) {
    editor.zyl_addFootnote()
    key('Escape')(editor)
  },
  bold: (editor: WordEditor) => editor.zyl_setTextProperty('bold', true),
  '40 pt': (editor: WordEditor) => editor.zyl_setTextProperty('fontSize', 40),
  table: (editor: WordEditor) => editor.zyl_addTable(1, 1),
  control: (editor: WordEditor) => void editor.zyl_addContentControl({ kind: 'plain' }),
  'select all': (editor: WordEditor) => editor.zyl_selectAll(),
  'select right': key('ArrowRight', { shiftKey: true }),
} satisfies Readonly<Record<string, (editor: WordEditor) => void>>

// Each row has the text before, the steps in their order and the look of the typed `x`. In `one
// /T|WO`, for example, `one ` has 20 pt and `TWO` has 30 pt. Backspace removes the `T`, which
// leaves the cursor between both runs, and the `x` must still get 30 pt.
test.each<[string, readonly (keyof typeof steps)[], string]>([
  ['one /[TWO]|THREE', ['x'], '30 pt'],
  ['one /[TWO]|THREE', ['Delete', 'x'], '30 pt'],
  ['one /T|WO', ['Backspace', 'x'], '30 pt'],
  ['one /[TWO¶three]|four', ['x'], '30 pt'],
  ['one /[TWO¶three]|four', ['Delete', 'x'], '30 pt'],
  ['[ONE¶two]| three', ['x'], '30 pt'],
  ['one¶[TWO¶]|three', ['Delete', 'x'], '20 pt'],
  ['{link} tail|', ['Home', 'x'], '20 pt'],
  ['{[link}]| tail', ['x'], '20 pt'],
  ['{link}|', ['Backspace', 'Backspace', 'Backspace', 'Backspace', 'x'], '20 pt'],
  ['{li[n]|k}', ['x'], '20 pt, underlined'],
  ['{link} tail|', ['select all', '40 pt', 'Home', 'x'], '40 pt'],
  ['{link} tail|', ['select all', '40 pt', 'x'], '40 pt'],
  ['ONE|/ two', ['footnote', 'x'], '30 pt'],
  ['ONE|', ['footnote', 'two lines'], '30 pt'],
  ['ONE|', ['footnote', 'Enter', 'x'], '30 pt'],
  ['ONE|/ two', ['footnote', 'bold', 'x'], '30 pt'],
  ['|ONE/ two', ['Enter', 'Up', 'x'], '30 pt'],
  ['one /TWO|', ['table', 'x'], '30 pt'],
  ['|ONE', ['table', 'x'], '30 pt'],
  ['<one /TWO|>', ['Tab', 'x'], '30 pt'],
  ['ONE|/ two', ['footnote', 'Backspace', 'x'], '30 pt'],
  ['|two', ['footnote', 'Home', 'x'], '20 pt'],
  ['ONE|', ['footnote', 'footnote', 'Left', 'x'], '30 pt'],
  ['|', ['footnote', 'Backspace', 'x'], '20 pt'],
  ['{L|I}', ['footnote', 'Backspace', 'x'], '30 pt, underlined'],
  ['ONE|', ['select right', 'control', 'x'], '30 pt'],
  ['one {LINK}|', ['x'], '30 pt'],
  ['one {LINK}|', ['Enter', 'x'], '30 pt'],
])('in %j, the steps %j type text in %s', (before, stepNames, expected) => {
  const editor = open(before)
  const bytes = bytesOf(editor.document)
  for (const step of stepNames) steps[step](editor)
  const runs = editor.document.paragraphs.flatMap(paragraph => [...runsOf(paragraph)])
  // Steps can type other characters too, as `two lines` does with its hyphen, so only runs with an
  // `x` are compared. The list must have exactly one entry, which also fails the test if the `x`
  // is missing or is there twice.
  const typed = runs.filter(run => run.elements.some(({ codePoint }) => codePoint === 'x'.codePointAt(0)))
  expect(typed.map(lookOf)).toEqual([expected])
  // However many undo steps the row has made, undoing them all must give back the same bytes,
  // including runs that were split or formatted on the way.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(bytesOf(editor.document)).toBe(bytes)
})

test("the number of a new note is raised in text with a style of its own, and text after it isn't", () => {
  const editor = open('ONE|')
  const [run] = runsOf(editor.document.paragraphs[0]!)
  // The style brings the underline and the run itself the size, so the test can tell whether each
  // of them reaches the note number and the `x`.
  run!.pr = new CRunProps({ RStyle: editor.document.styles.props.Hyperlink, FontSize: 30 }).share()
  for (const step of ['footnote', 'x'] as const) steps[step](editor)
  // The first three runs with content are `ONE`, the note number and the `x`. Empty runs between
  // them would shift the positions.
  const runs = [...runsOf(editor.document.paragraphs[0]!)].filter(item => !item.isEmpty()).slice(0, 3)
  expect(runs.map(lookOf)).toEqual(['30 pt, underlined', '30 pt, raised', '30 pt, underlined'])
})

test('text in a control and a field that are inserted from an equation looks like the text around them', async () => {
  const editor = open('ONE|')
  await editor.zyl_addEquation('a')
  steps.control(editor)
  steps.x(editor)
  steps.End(editor)
  await editor.zyl_addEquation('a')
  editor.zyl_addPageNumberAtCursor()
  // Leaves out the runs of the equations, whose own look isn't compared. Three runs remain: `ONE`,
  // the text in the control and the field.
  const runs = [...runsOf(editor.document.paragraphs[0]!)].filter(run => !run.math && run.elements.some(isLetter))
  expect(runs.map(lookOf)).toEqual(['30 pt', '30 pt', '30 pt'])
})

// The empty list presses no key, so there the `x` is typed while the picture is still selected.
test.each([[], ['Delete'], ['Escape']] as const)(
  'text beside or instead of a picture without formatting looks like the text around it (key: %j)',
  (...keys) => {
    const editor = open('one|')
    const manager = drawingsOf(editor.document)!
    // With `one` before it, the picture has index 3 in the run, hence the range from 3 to 4 that
    // is isolated below.
    editor.document.runAction(0, () => insertPictures(manager, [{ src: 'a.png', Image: { width: 50, height: 50 } }]))
    const [run] = runsOf(editor.document.paragraphs[0]!)
    // Other programs put each picture into a run of its own.
    isolate(run!, 3, 4).pr = new CRunProps().share()
    selectOnly(manager, manager.owner.getDrawings()[0]!)
    for (const name of keys) key(name)(editor)
    steps.x(editor)
    const typed = [...runsOf(editor.document.paragraphs[0]!)].find(
      ({ elements }) => elements.at(-1)?.codePoint === 'x'.codePointAt(0),
    )
    // If no run ends with an `x`, this compares undefined and fails with a readable message
    // instead of an exception in `lookOf`.
    expect(typed && lookOf(typed)).toBe('20 pt')
  },
)

test.each([
  ['<p class="a">x</p>', '30 pt, Arimo'],
  ['<p style="color:blue">x</p>', '30 pt, Arimo'],
  ['<p style="font-size:9pt">x</p>', '9 pt, Arimo'],
  ['<p>x <a href="http://a.example">-</a></p>', '30 pt, Arimo'],
  ['<h1>x</h1>', '10 pt, Times New Roman'],
])(
  'pasted HTML with formatting gets only the font and size of the text around it, unless it has a style: %s',
  async (html, expected) => {
    const editor = open('ONE|')
    editor.zyl_selectAll()
    editor.zyl_setTextProperty('fontName', 'Arimo')
    // The text around is bold so that the expected `false` for `Bold` means something: pasted text
    // takes over the font and the size, but not this.
    steps.bold(editor)
    steps.End(editor)
    await paste(editor, 'html', html)
    // The first run with letters is `ONE`, so the second one is the pasted text.
    const [, pasted] = [...runsOf(editor.document.paragraphs[0]!)].filter(run => run.elements.some(isLetter))
    const { Bold, RFonts } = compiledRunProps(pasted!)
    expect([`${lookOf(pasted!)}, ${RFonts.Latin?.Name}`, Bold]).toEqual([expected, false])
  },
)

const paste = async (editor: WordEditor, type: 'text' | 'html', copied: string): Promise<void> => {
  phone.copy(type, copied)
  await editor.zyl_Paste()
}

/** Ways in which an "x" gets into a text. */
const ways: Readonly<Record<string, (editor: WordEditor) => unknown>> = {
  typed: steps.x,
  'typed over a letter': editor => (steps['select right'](editor), steps.x(editor)),
  'typed by a keyboard that corrects the letter before it': ({ input }) => input.replaceAroundCaret(1, 0, 'x', 0),
  'typed after Backspace': editor => (steps.Backspace(editor), steps.x(editor)),
  'typed after Delete': editor => (steps.Delete(editor), steps.x(editor)),
  'inserted by a host': editor => editor.zyl_insertText('x'),
  'pasted as text': editor => paste(editor, 'text', 'x'),
  'pasted from a web page': editor => paste(editor, 'html', '<p>x</p>'),
}

// Each way runs with and without tracking, and each of these tests tries every cursor position of
// the text.
describe.each(Object.entries(ways))(
  'in an opened text with a theme of its own, a letter that is %s',
  (_name, enter) => {
    test.each([false, true])('looks like one of the letters beside it (tracked: %j)', async isTracked => {
      const written = open('{li} /AB/ cd{kl}EF|/ gh')
      const { theme, styles } = written.document
      const fontScheme = new CThemeFontScheme({ minor: new CThemeFontCollection({ latin: 'Carlito' }) })
      theme.props = Object.assign(theme.props.copy(), { fontScheme }).share()
      // The text names no font itself but refers to the theme, whose minor font is Carlito.
      // Finding that name at the end shows that the `x` has kept the reference.
      const TextPr = new CRunProps({ RFonts: new CRunFonts({ LatinTheme: 'minorAscii' }) })
      styles.props = Object.assign(styles.props.copy(), { TextPr }).share()
      for (const step of ['footnote', 'Home', 'footnote'] as const) steps[step](written)
      const bytes = writeDocyFile(written.document)
      const lookWithFont = (run: CTextRun): string => `${lookOf(run)}, ${compiledRunProps(run).RFonts.Latin?.Name}`
      const isInLink = (run: CTextRun): boolean => run.parent instanceof CHyperlinkContainer

      // The string is the text as the cursor passes through it, with `1` and `2` for the two note
      // numbers. It has 17 characters, so the loop covers 18 positions, from before the first to
      // after the last.
      for (let position = 0; position <= '1li AB cdklEF2 gh'.length; position++) {
        const editor = new WordEditor()
        const { document } = editor
        // Each position reads the bytes into a new document, so no letter from an earlier round
        // can influence the result.
        readDocyFile(bytes, document)
        settingFields.trackRevisions.set(document, isTracked)
        for (let i = 0; i < position; i++) steps.Right(editor)
        await enter(editor)
        // Pairs each character with its run, across run borders. Elements without a code point are
        // skipped, so the neighbour of an `x` beside a note number is the next real character.
        const letters = [...runsOf(document.paragraphs[0]!)].flatMap(run =>
          run.elements.flatMap(({ codePoint }) => (codePoint === undefined ? [] : { codePoint, run })),
        )
        const index = letters.findIndex(({ codePoint }) => codePoint === 'x'.codePointAt(0))
        const typed = letters[index]!.run
        // At either end of the text one neighbour is missing, and only the other one counts.
        const beside = [letters[index - 1], letters[index + 1]].flatMap(letter => {
          if (!letter) return []
          const look = lookWithFont(letter.run)
          // An `x` typed at the edge of a link may land outside it and then has no underline. So
          // `20 pt, underlined, Carlito` is compared as `20 pt, Carlito`.
          return isInLink(letter.run) && !isInLink(typed) ? look.replace(', underlined', '') : look
        })
        expect(beside).toContain(lookWithFont(typed))
        expect(lookWithFont(typed)).toContain('Carlito')
      }
    })
  },
)
