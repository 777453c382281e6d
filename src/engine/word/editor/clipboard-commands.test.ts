/*
 * Tests copying, cutting and pasting in the word editor from end to end. Most tests open small
 * documents from a text notation, run the commands of the editor and compare the described result.
 * In the notation, brackets hold the selection, a bar is the cursor, ¶ ends a paragraph, and angle
 * brackets with semicolons hold table cells. The clipboard of the test phone carries content from
 * one editor to the next, so a copy is awaited before the paste that reads it. Content from
 * elsewhere is put there with phone.copy, while a few tests hand data directly to pasteData.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone, type TestPhone } from '../../../../test/phone'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { zyl_CImgProperty } from '../../common/drawing/control/commands/interface-records'
import { selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { rgbColorOfNumber } from '../../common/drawing/format/colors'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { CLineSpec } from '../../common/drawing/format/lines'
import { CConnectionProps } from '../../common/drawing/format/non-visual-properties'
import { CThemeFontCollection, CThemeFontScheme } from '../../common/drawing/format/theme-fonts'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { isVisible } from '../../common/graphics/shape-painter'
import { imageLoader } from '../../common/images/image-loader'
import { resetEngine } from '../../common/base/reset-engine'
import { getUsedFonts } from '../../common/libfont/font-loader'
import { paragraphsOf } from '../blocks/container-selection'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import { bytesOf, describe } from '../blocks/container.test-model'
import { CTextFormProps } from '../controls/control-kinds'
import { addControl } from '../controls/control.test-model'
import { goToPlace } from '../document/commands/cursor-commands'
import { pressKey } from '../document/document-keys'
import { selectBodyRange } from '../document/document-selection'
import { drawnTexts, textsOf } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { insertFieldAtCursor } from '../document/fields/insert-field'
import { makeTextCurrent } from '../document/position-types'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { insertPictures } from '../drawings/insert-drawing'
import { finishLayout } from '../layout/layout-slices'
import { PageOrientation } from '../sections/section-settings'
import { Table } from '../tables/table'
import { moveCursorToElement, moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import { fillColor, letterColor } from '../text/drawing/text-colors'
import { CDrawingPositionH, CDrawingPositionV } from '../text/floating/drawing-position'
import { anchorFields } from '../text/floating/paragraph-drawing'
import { CFieldChar } from '../text/fields/field-char'
import { addCommentMarks } from '../text/marks/comment-range'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { marksOf } from '../text/marks/mark-index'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { compiledProps, compiledRunProps } from '../text/paragraph/compiled-props'
import { getText, textOfItem } from '../text/paragraph/paragraph-text'
import { CDocColor } from '../text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../text/props/indent-spacing'
import { CParagraphProps, Jc } from '../text/props/paragraph-props'
import { allFonts, CRunFonts } from '../text/props/run-fonts'
import { CRunProps } from '../text/props/run-props'
import { CTabStop, TabKind } from '../text/props/tab-stops'
import { themeColorFill, WordThemeColor } from '../text/props/theme-color-fill'
import { trackChanges } from '../text/props/track-changes-state'
import { styleFields } from '../text/styles/style-changes'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

/**
 * Replaced before each test, so what one test copies can't be pasted by the next.
 */
let phone: TestPhone

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  phone = installTestPhone()
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

/**
 * A paragraph end that is copied also splits the target: b¶ pasted into x|y gives xb¶|y, where y
 * keeps a paragraph of its own. If b¶ replaces the whole paragraph 12¶, no extra paragraph
 * appears, except before a table, where an empty paragraph stays to hold the cursor. A table
 * splits the text around it in the same way.
 */
const targets: readonly (readonly [copied: string, target: string, after: string])[] = [
  ['a[bc]|d', 'x|y', 'xbc|y'],
  ['a[b¶c]|d', 'x|y', 'xb¶c|y'],
  ['a¶[b¶]|c', 'x|y', 'xb¶|y'],
  ['a¶[b¶]|c', 'x¶[12¶]|y', 'x¶b¶|y'],
  ['a¶[b¶]|c', 'x¶[12¶]|<3;4>¶y', 'x¶b¶|¶<3;4>¶y'],
  ['a¶[<1;2>]|¶c', 'x|y', 'x¶<1;2>¶|y'],
  ['[b]|', 'x[12¶34]|y', 'xb|y'],
]

test.each(targets)('pasting %s into %s gives %s', async (copied, target, after) => {
  await editorWith(copied).zyl_Copy()
  const editor = editorWith(target)
  const before = bytesOf(editor.document)
  await editor.zyl_Paste()
  expect(describe(editor.document)).toBe(after)
  editor.zyl_undo()
  // The bytes also reveal leftovers that the notation doesn't show, such as styles or lists. That
  // nothing more can be undone proves that the whole paste was one step.
  expect(bytesOf(editor.document)).toBe(before)
  expect(editor.history.canUndo()).toBe(false)
})

test('a wide table and picture from a landscape page stay on the paper, and keep their size in the margin', async () => {
  // Returns the width of each table, as the sum of its grid columns, followed by the width of each
  // picture. Rounding hides the small differences that come from converting units.
  const sizesIn = ({ document }: WordEditor): readonly (number | undefined)[] => {
    const tables = document.content.filter(element => element instanceof Table)
    const widths = tables.map(({ grid }) => grid.reduce((sum, column) => sum + column, 0))
    return [...widths, ...allDrawings(document).map(({ extent }) => extent?.Width)].map(size => Math.round(size ?? 0))
  }
  const wide = editorWith('|')
  const manager = drawingsOf(wide.document)!
  wide.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  wide.document.runAction(0, () => insertPictures(manager, [{ src: 'a.png', Image: { width: 2000, height: 500 } }]))
  pressKey(wide.document, { key: 'Escape', ctrlKey: false, shiftKey: false, metaKey: false })
  wide.zyl_addTable(3, 1)
  wide.zyl_selectAll()
  await wide.zyl_Copy()
  const sizes: unknown[] = [sizesIn(wide)]
  // With margins of 5 on both sides, the text area is 190 or 245 wide. On the narrow paper,
  // content of 246 is reduced to 190. On the other, 246 is wider than the text area but still fits
  // the paper of 255, so it keeps its size and reaches into the margin.
  for (const width of [200, 255]) {
    const editor = editorWith('|')
    editor.zyl_setPageSetup({ width, left: 5, right: 5 })
    await editor.zyl_Paste()
    sizes.push(sizesIn(editor))
  }
  expect(sizes).toEqual([
    [246, 246],
    [190, 190],
    [246, 246],
  ])
})

test.each(['text', 'html'])('pastes %s where the cursor was at the time of the tap', async type => {
  phone.copy(type, type === 'html' ? '<b>7</b>' : '7')
  const editor = editorWith('ab|c')
  // The promise is awaited only after the cursor has moved to the start. A paste that looked up
  // the cursor after reading the clipboard would put 7 before ab.
  const pasted = editor.zyl_Paste()
  moveCursorToStart(editor.document)
  await pasted
  expect(describe(editor.document)).toBe('ab7|c')
})

test('text with a picture that loads slowly is pasted where the cursor was at the time of the tap', async () => {
  phone.copy('html', '7<img width=9 height=9 src="data:image/png;base64,AA==">')
  const editor = editorWith('ab|c')
  // Replaces a single load: the cursor moves first, and then the pictures are reported as loaded.
  // The text must still follow ab, so the place has to be kept across this wait as well, not just
  // while the clipboard is read.
  vi.spyOn(imageLoader, 'load').mockImplementationOnce((_ids, done) => {
    moveCursorToStart(editor.document)
    done?.()
  })
  await editor.zyl_Paste()
  expect(getText(editor.document.paragraphs[0]!)).toMatch(/^ab7/)
})

test('gives each pasted line the writing direction of its first letters', async () => {
  phone.copy('text', 'שלום\none\nשלום')
  const editor = editorWith('|')
  await editor.zyl_Paste()
  // The comparison with true makes an unset direction count as left to right. The middle line must
  // not take over the direction of the line before it.
  expect(editor.document.paragraphs.map(({ pr }) => pr.Bidi === true)).toEqual([true, false, true])
})

test.each([
  ['text', '\r'],
  ['text', '\u0001'],
  ['html', '<p></p>'],
  ['html', '<img src="file:///a.png">'],
])('pasting something without content keeps the selection: %s %j', async (type, txt) => {
  // The selected 12 must survive, so a paste has to find out that nothing will be inserted before
  // it removes the selection. It must not leave an empty undo step either.
  phone.copy(type, txt)
  const editor = editorWith('x[12]|y')
  await editor.zyl_Paste()
  expect([describe(editor.document), editor.history.canUndo()]).toEqual(['x[12]|y', false])
})

test.each([
  ['a[bc]|d', 'ad\r\n'],
  ['[bc]|', 'bc\r\n'],
])('copies text that is marked as removed only if nothing else is selected: %s', async (notation, copied) => {
  const editor = editorWith(notation)
  // While changes are tracked, a cut leaves bc in the document and marks it as removed. If
  // everything is then selected, the first document gives ad without the marked letters. The
  // second has no other letters, so bc itself is copied.
  trackChanges.isOn = true
  await editor.zyl_Cut()
  trackChanges.isOn = false
  editor.zyl_selectAll()
  expect(editor.getNativeCopyData()).toMatchObject({ text: copied })
})

test.each([
  ['text', 'one\r\n'],
  ['html', '<p>one</p><p>two</p>'],
  ['html', '<table><tr><td>1</table>'],
])('text around pasted %s %j keeps its list, its heading and its cell', async (type, pasted) => {
  phone.copy(type, pasted)
  // The cursor stands before, inside and after the word, both in the text and in a cell. Together
  // with heading or list, each pasted content is tried in 12 documents, because a paste that
  // splits or joins paragraphs can hand the wrong properties to either half.
  for (const notation of ['|Milk', 'Mi|lk', 'Milk|', '<|Milk>', '<Mi|lk>', '<Milk|>']) {
    for (const isHeading of [true, false]) {
      const editor = editorWith(`a¶${notation}¶b`)
      const { document } = editor
      if (isHeading) editor.zyl_setParagraphStyle('heading 2')
      else editor.zyl_setList('1.')
      // Returns each original letter with the style and list of its paragraph.
      const looks = () =>
        paragraphsOf(document).flatMap(paragraph =>
          (getText(paragraph).match(/[Milkab]/g) ?? []).map(letter => [
            letter,
            paragraph.styleId,
            paragraph.numPr?.NumId,
          ]),
        )
      const [text, before] = [describe(document, { withMarks: false }), looks()]
      trackChanges.isOn = true
      await editor.zyl_Paste()
      // None of the characters in "one", "two" and "1" is among those that looks() picks, so the
      // result still covers just the original letters although the text has grown.
      expect(looks()).toEqual(before)
      // Tracking was on for the paste, so rejecting must take out the pasted text and also rejoin
      // the paragraphs that it split. The properties are compared again, as a rejoined paragraph
      // could end up with those of the wrong half.
      editor.zyl_RejectAllChanges()
      trackChanges.isOn = false
      expect([describe(document, { withMarks: false }), looks()]).toEqual([text, before])
    }
  }
})

test('keeps list numbers as text when only text is pasted, and one undo removes everything', async () => {
  phone.copy('html', '<ol><li>one<li><b>two</b></ol>')
  const editor = editorWith('x|')
  const offers: (readonly string[])[] = []
  editor.zyl_registerCallback(
    'zyl_onShowSpecialPasteOptions',
    (options, chosen) => void offers.push([...options, chosen]),
  )
  // Each offer is recorded with the chosen option at its end. The paste itself reports
  // sourceFormatting as chosen, and the switch to plain text repeats the same options with
  // keepTextOnly.
  await editor.zyl_Paste()
  editor.zyl_SpecialPaste('keepTextOnly')
  expect(describe(editor.document)).toBe('x1.{3}one¶2.{3}two¶|')
  expect(offers.map(offer => offer.join())).toEqual([
    'sourceFormatting,keepTextOnly,sourceFormatting',
    'sourceFormatting,keepTextOnly,keepTextOnly',
  ])
  // Switching to plain text replaces the result of the paste instead of adding a second step, so
  // one undo leads back to the document before both.
  editor.zyl_undo()
  expect([describe(editor.document), editor.history.canUndo()]).toEqual(['x|', false])
})

test.each([
  // List preset, index of the target paragraph, expected numbers
  ['1.1.', 1, [1, 1, 2]],
  ['1.1.', 3, [1, 1, 2]],
  ['1.', 1, [1, 1, 2]],
  // A list with a single level starts again at 1 when its item is pasted elsewhere.
  ['1.', 3, [1, 1, 1]],
])('renumbers a list %s when an item is moved to paragraph %i', async (preset, to, numbers) => {
  const editor = editorWith('a¶b¶c¶text¶|')
  const { document } = editor
  selectBodyRange(document, 0, 2)
  editor.zyl_setList(preset)
  selectBodyRange(document, 1, 2)
  editor.zyl_changeIndent(true)
  selectBodyRange(document, 2, 2)
  await editor.zyl_Cut()
  document.removeSelection()
  moveCursorToElement(document, document.paragraphs[to]!)
  await editor.zyl_Paste()
  // Reads the number of each paragraph at its own list level. Paragraphs outside the list give an
  // empty array, which flatMap drops. In the first row, a has number 1 at the top level, while b
  // and c are one level deeper and count 1 and 2 there.
  expect(
    document.paragraphs.flatMap(paragraph => document.getNumbers(paragraph)?.[paragraph.numPr?.Lvl ?? 0] ?? []),
  ).toEqual(numbers)
})

test('text from a document with different defaults keeps its appearance, also in tables, lists and notes', async () => {
  const source = editorWith('a¶<b>¶c|')
  const { styles } = source.document
  const defaults = styles.props.copy()
  defaults.TextPr = new CRunProps({ RFonts: allFonts('Cambria'), FontSize: 14 })
  defaults.ParaPr = new CParagraphProps({ Bidi: true, Spacing: new CParagraphSpacing({ After: 25.4 }) })
  styles.props = defaults.share()
  styles.onChange()
  source.zyl_setList('1.')
  source.zyl_addFootnote()
  source.zyl_enterText('d')
  // Collects font, size, space after and side from the first three paragraphs and from those of
  // the notes, taken from the first run with content. These are compiled values, so it doesn't
  // matter whether a style or the paragraph itself supplies them.
  const looks = ({ document: { paragraphs, footnotes } }: WordEditor) =>
    [...paragraphs.slice(0, 3), ...footnotes.notes.flatMap(paragraphsOf)].map(paragraph => {
      const { RFonts: fonts, FontSize: size } = compiledRunProps([...runsOf(paragraph)].find(run => !run.isEmpty())!)
      const { Spacing: spacing, Jc: side } = compiledProps(paragraph).ParaPr
      return [fonts.Latin?.Name, size, spacing.After, side]
    })
  // No side is set anywhere in this test: the right side results from the default Bidi. The note
  // has size 10 in place of the default 14 but still takes its font and spacing from the defaults,
  // so a paste must not simply write the defaults over everything.
  const inText = ['Cambria', 14, 25.4, Jc.Right]
  const expected = [inText, inText, inText, ['Cambria', 10, 25.4, Jc.Right]]
  expect(looks(source)).toEqual(expected)
  // The cursor is still in the note after typing d. Escape leads back to the text, so that
  // selecting everything covers the paragraphs, the table and the note's reference.
  pressKey(source.document, { key: 'Escape', ctrlKey: false, metaKey: false, shiftKey: false })
  source.zyl_selectAll()
  await source.zyl_Copy()
  const target = editorWith('|')
  await target.zyl_Paste()
  expect(looks(target)).toEqual(expected)
})

test('pasted table rows are no higher because paragraphs of the text have space between them', async () => {
  // Gives each document a space of 8 after paragraphs and a line spacing of 1.5. Only the source
  // also sets the space to 0 in its table style. A value of 0 in the target can therefore come
  // only from the paste.
  const open = (notation: string, afterInTables?: number): WordEditor => {
    const editor = editorWith(notation)
    const { styles } = editor.document
    const spacingOf = (After: number) => new CParagraphProps({ Spacing: new CParagraphSpacing({ After, Line: 1.5 }) })
    styles.props = Object.assign(styles.props.copy(), { ParaPr: spacingOf(8) }).share()
    const grid = styles.get(styles.findIdByName('Table Grid'))!
    if (afterInTables !== undefined) styleFields.ParaPr.set(grid, spacingOf(afterInTables).share())
    styles.onChange()
    return editor
  }
  const spacingInTable = ({ document }: WordEditor) => compiledProps(paragraphsOf(document)[0]!).ParaPr.Spacing
  const source = open('|', 0)
  source.zyl_addTable(1, 1)
  source.zyl_selectAll()
  await source.zyl_Copy()
  const target = open('|')
  await target.zyl_Paste()
  expect([source, target].map(editor => spacingInTable(editor).After)).toEqual([0, 0])
  const web = open('|')
  // Covers the ways in which a cell can hold its text: directly, in a paragraph, in a block, and
  // not at all. Each must end up with one paragraph without the spacing of the document.
  const cells = '<td>a</td><td><p>b</p></td><td><div>c</div></td><td></td>'
  await web.pasteData(ClipboardDataType.HtmlElement, readHtml(`<table><tr>${cells}</tr></table>`)!)
  const spacings = paragraphsOf(web.document).map(paragraph => compiledProps(paragraph).ParaPr.Spacing)
  // The first four paragraphs are those of the four cells. Whatever follows the table is left out,
  // since the spacing of the document applies there.
  expect(spacings.slice(0, 4)).toEqual(Array(4).fill(expect.objectContaining({ Before: 0, After: 0, Line: 1 })))
})

test('pasted text keeps the fonts and colours of its theme, without formatting of its own in the same document', async () => {
  // Opens a document whose theme has its own font and accent colour, and whose default text refers
  // to the theme font rather than naming a font. The same reference thus has a different look in
  // each document.
  const open = (notation: string, latin: string, color: number): WordEditor => {
    const editor = editorWith(notation)
    const { styles, theme } = editor.document
    theme.props = Object.assign(theme.props.copy(), {
      clrScheme: Object.assign(theme.props.clrScheme.copy(), { accent1: rgbColorOfNumber(color) }),
      fontScheme: new CThemeFontScheme({ minor: new CThemeFontCollection({ latin }) }),
    }).share()
    const TextPr = new CRunProps({ RFonts: new CRunFonts({ LatinTheme: 'minorAscii' }) })
    styles.props = Object.assign(styles.props.copy(), { TextPr }).share()
    styles.onChange()
    return editor
  }
  const accent = themeColorFill(WordThemeColor.accent1)
  // Text can get its colour from either field, so both are tried with the same theme colour. The
  // outline refers to this colour too, and must be converted along with the letters.
  for (const field of ['Unifill', 'TextFill'] as const) {
    const pr = new CRunProps({ [field]: accent, TextOutline: new CLineSpec({ fill: accent, w: 20_000 }) }).share()
    const source = open('a[b]|c', 'Carlito', 0x123456)
    for (const run of runsOf(source.document.paragraphs[0]!)) run.pr = pr
    await source.zyl_Cut()
    await source.zyl_Paste()
    const runs = [...runsOf(source.document.paragraphs[0]!)]
    // In the document that the text came from, references to the theme must stay references. If
    // they became plain colours or fonts, the runs would differ from pr. The run with the end mark
    // of the paragraph is exempt, as its formatting isn't that of the pasted letters.
    expect(runs.every(run => run.pr.isEqual(pr) || run.holdsEndMark())).toBe(true)

    const target = open('|', 'Tinos', 0x654321)
    await target.zyl_Paste()
    const look = compiledRunProps([...runsOf(target.document.paragraphs[0]!)].find(run => !run.isEmpty())!)
    const { surroundings } = target.document
    // The theme here has Tinos and 0x654321, so an unconverted reference would show those. The
    // source had Carlito and 0x123456, which is red 0x12, green 0x34 and blue 0x56.
    expect(look.RFonts.Latin?.Name).toBe('Carlito')
    expect(letterColor(look, surroundings)).toMatchObject({ R: 0x12, G: 0x34, B: 0x56 })
    expect(fillColor(look.TextOutline!.fill!, surroundings)).toMatchObject({ R: 0x12, G: 0x34, B: 0x56 })
  }
})

test('the fonts of all pasted paragraphs are loaded', async () => {
  const source = editorWith('a¶[b]|¶c')
  source.zyl_setTextProperty('fontName', 'Cambria')
  source.zyl_selectAll()
  await source.zyl_Copy()
  // Comes between copy and paste so that Cambria can't be in the list merely because the source
  // used it. The clipboard isn't replaced here, so the copied text is still available. Only the
  // middle paragraph has this font, so looking at the first one wouldn't be enough.
  resetEngine()
  await editorWith('|').zyl_Paste()
  expect(getUsedFonts().map(({ name }) => name)).toContain('Cambria')
})

test('pasted text takes on no formatting from a style of the same name', async () => {
  const open = (notation: string, paragraphPr: Partial<CParagraphProps>, textPr: Partial<CRunProps>): WordEditor => {
    const editor = editorWith(notation)
    const { document } = editor
    const PStyle = document.styles.findIdByName('heading 1')!
    // Every paragraph gets the style, so source and target name the same style with different
    // contents. The source passes at most a colour, while the target passes bold, underline, an
    // outline, indents and tab stops.
    for (const { pr, index } of document.paragraphs) {
      document.paragraphs[index]!.pr = Object.assign(pr.copy(), { PStyle }).share()
    }
    const style = document.styles.get(PStyle)!
    styleFields.ParaPr.set(style, new CParagraphProps(paragraphPr).share())
    styleFields.TextPr.set(style, new CRunProps(textPr).share())
    return editor
  }
  const red = solidFillFromRgb(255, 0, 0).share()
  const decorated = {
    Jc: Jc.Center,
    Ind: new CParagraphIndent({ Left: 20 }),
    KeepNext: true,
    Tabs: [new CTabStop({ Pos: 30 })],
    ExtraParaValue: 0,
  }
  // The style of the target colours its text in two ways, once with a theme colour and once with
  // two fills at the same time. Both have to be overridden, even where the source has no colour at
  // all.
  const fills = [
    { Unifill: themeColorFill(WordThemeColor.accent1) },
    { Unifill: red, TextFill: solidFillFromRgb(0, 255, 0) },
  ]
  const looks = ({ document }: WordEditor) => {
    const [paragraph] = document.paragraphs
    const { Jc: side, Ind, Tabs = [], outlineLevel } = compiledProps(paragraph!).ParaPr
    // An inherited tab stop can only be cancelled by a stop of the kind Clear at the same
    // position. Such entries are therefore not counted as stops.
    const stops = Tabs.filter(({ Value }) => Value !== TabKind.Clear).length
    const look = compiledRunProps([...runsOf(paragraph!)].find(run => !run.isEmpty())!)
    const color = letterColor(look, document.surroundings)
    // Replaces unset values by their defaults. A paste may have to write "not bold" or an indent
    // of 0 explicitly to override the style, and this has to equal a source where nothing was set.
    return {
      paragraph: [side ?? Jc.Left, Ind.Left ?? 0, stops, outlineLevel],
      text: [look.Bold ?? false, look.Underline ?? false, isVisible(look.TextOutline?.fill)],
      color: [color?.R ?? 0, color?.G ?? 0],
    }
  }
  for (const color of [{}, { Color: new CDocColor({ r: 255, g: 0, b: 0 }) }, { Unifill: red }]) {
    const source = open('[a¶]|b', {}, color)
    const expected = looks(source)
    // Fixes the look of the source before it serves as the expected value. Otherwise a source that
    // was itself formatted wrongly could agree with the target by accident.
    expect(expected).toEqual({
      paragraph: [Jc.Left, 0, 0, undefined],
      text: [false, false, false],
      color: ['Color' in color || 'Unifill' in color ? 255 : 0, 0],
    })
    await source.zyl_Copy()
    for (const fill of fills) {
      const target = open('|', decorated, {
        Bold: true,
        Underline: true,
        TextOutline: new CLineSpec({ fill: red }),
        ...fill,
      })
      await target.zyl_Paste()
      expect(looks(target)).toEqual(expected)
    }
  }
})

test('a heading of a web page brings the size of its style to a document without this style', async () => {
  const editor = editorWith('|')
  const { document } = editor
  // Renames the style so that a search for "heading 1" finds nothing in this document. The size of
  // 20 must then come with the pasted heading.
  styleFields.Name.set(document.styles.get(document.styles.findIdByName('heading 1'))!, 'other')
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml('<h1>a</h1><p>b</p>')!)
  expect(compiledProps(document.paragraphs[0]!).TextPr.FontSize).toBe(20)
})

test('pasted headings are numbered as where they were copied, even if their style is different here', async () => {
  const open = (notation: string, isNumbered: boolean): WordEditor => {
    const editor = editorWith(notation)
    const { document } = editor
    editor.zyl_setList(isNumbered ? '1.' : '')
    const [paragraph] = document.paragraphs
    // Moves the list from the paragraph into the style: the numbering that setList created is
    // kept, the paragraph is reduced to a reference to heading 1, and the style receives the
    // numbering.
    const { NumPr } = paragraph!.pr
    paragraph!.pr = new CParagraphProps({ PStyle: document.styles.findIdByName('heading 1') }).share()
    const style = document.styles.get(paragraph!.pr.PStyle)!
    styleFields.ParaPr.set(style, new CParagraphProps({ NumPr }))
    return editor
  }
  const look = (paragraph: CParagraph) => [getText(paragraph).trim(), compiledProps(paragraph).ParaPr.Ind.Left]
  for (const isNumbered of [true, false]) {
    const source = open('[a¶]|b', isNumbered)
    const expected = look(source.document.paragraphs[0]!)
    expect(expected[0]).toBe(isNumbered ? '1.a' : 'a')
    await source.zyl_Copy()
    // The target is the opposite of the source. A numbered heading must stay "1.a" where the style
    // has no list, and a plain one must not gain a number where the style has one. The indent is
    // compared too, since it can come with the numbering.
    const target = open('|', !isNumbered)
    await target.zyl_Paste()
    expect(look(target.document.paragraphs[0]!)).toEqual(expected)
  }
})

test('copied list items keep their numbers in other programs', async () => {
  const editor = editorWith('a¶b¶c¶d|')
  const { document } = editor
  selectBodyRange(document, 0, 3)
  editor.zyl_setList('1.1.')
  selectBodyRange(document, 1, 2)
  editor.zyl_changeIndent(true)
  selectBodyRange(document, 2, 3)
  await editor.zyl_Copy()
  // The items are numbered 1, 1.1, 1.2 and 2, and only the last two are copied. The inner list
  // thus has to start at 2 with the marker "1.2. ", and the outer item needs the value 2, because
  // other programs would count both from 1.
  expect(phone.clip).toMatch(/<ol start="2"><li style="[^"]*list-style-type:'1\.2\. '">.*<li style="[^"]*" value="2">/)
})

test('copied lists continue counting after text between their items', async () => {
  const list = '<ol type="a" start="3"><li>c<li>d<ol><li>1</ol></ol><p>x</p><ol type="a" start="5"><li>e</ol>'
  phone.copy('html', list)
  const editor = editorWith('|')
  await editor.zyl_Paste()
  editor.zyl_selectAll()
  await editor.zyl_Copy()
  // The lists start at 3 and 5, as d is the fourth item and e continues after the text. The nested
  // list begins at 1, which needs no attribute, so there are just two matches.
  expect(phone.clip.match(/start="\d"/g)).toEqual(['start="3"', 'start="5"'])
})

test('copied HTML includes the text after a field without a result', async () => {
  const editor = editorWith('ab|')
  const [run] = runsOf(paragraphsOf(editor.document)[0]!)
  // Puts a field that ends right after it begins between a and b. There is no mark that separates
  // instructions from a result, so code that waits for this mark before it takes up text again
  // would lose b.
  run!.putIn(1, [new CFieldChar('begin'), new CFieldChar('end')])
  editor.zyl_selectAll()
  await editor.zyl_Copy()
  expect(phone.clip).toContain('>ab</span>')
})

test('pasting only HTML keeps line breaks and spaces at the ends of paragraphs', async () => {
  const blank = '<span style="mso-spacerun:yes">&nbsp;</span>'
  const txt = `<p>a<br><br></p><p><br></p><p>${blank}b${blank}</p><p>c<b>${blank}${blank}</b><br>${blank}d</p><p><o:p>&nbsp;</o:p></p>e`
  phone.copy('html', txt)
  const [editor, other] = [editorWith('|'), editorWith('|')]
  await editor.zyl_Paste()
  editor.zyl_selectAll()
  await editor.zyl_Copy()
  // Leaves only the HTML that the first editor wrote. The second editor then has to rebuild the
  // same text from it, which tests writing and reading together.
  phone.dropPayload()
  await other.zyl_Paste()
  const texts = [editor, other].map(({ document }) => describe(document, { withMarks: false }).replace(/¶+$/, ''))
  // A break at the very end of a paragraph doesn't count: a with two breaks keeps one, written as
  // {4}, and a paragraph with nothing but a break is empty. The spaces around b and before d stay,
  // as do both after c, while the o:p paragraph with its single space is empty.
  expect(texts).toEqual(Array(2).fill('a{4}¶¶ b ¶c  {4} d¶¶e'))
})

test('pastes a table into a cell as a nested table or over existing cells', async () => {
  phone.copy('html', '<table><tr><td>a<tr><td>b</table>')
  const editor = editorWith('<1|;2;3>¶')
  await editor.zyl_Paste()
  expect(describe(editor.document, { withMarks: false })).toBe('<1¶<a;b>¶;2;3>¶')
  // The copied table has two rows with one cell each. It is nested below the 1 at first. The
  // alternative writes a and b over the cells 1 and 2 instead, starting at the cursor, and leaves
  // 3 alone.
  editor.zyl_SpecialPaste('tableOptionAlternative')
  expect(describe(editor.document, { withMarks: false })).toBe('<a;b;3>¶')
})

// The copied table needs the cell at the cursor and the one below it. Only the first row has both
// of them empty. In the second, the cell below holds 3, and in the third there is no cell below,
// so the table is nested.
test.each([
  ['<|;;3>', '<a;b;3>'],
  ['<1;|;3>', '<1;<a;b>¶;3>'],
  ['<1;2;|>', '<1;2;<a;b>¶>'],
])('a table replaces cells that are there and empty, and is otherwise nested: %s', async (before, after) => {
  phone.copy('html', '<table><tr><td>a<tr><td>b</table>')
  const editor = editorWith(`${before}¶`)
  await editor.zyl_Paste()
  expect(describe(editor.document, { withMarks: false })).toBe(`${after}¶`)
})

test('a table that is pasted into a form never replaces the cells around it', async () => {
  phone.copy('html', '<table><tr><td>a<tr><td>b</table>')
  const editor = editorWith('<|;;3>¶')
  const { document } = editor
  // The form takes the first of two empty cells. Without it, this would be the case above where
  // the pasted cells replace those of the table.
  const form = addControl(document, { textForm: new CTextFormProps() }, '')
  goToPlace(document, { run: [...runsOf(form)][0]!, position: 0 })
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  await editor.zyl_Paste()
  // The second pass checks the state after the alternative was chosen in the first: the form must
  // still hold "a b", and the empty cell below must still be empty.
  for (let times = 0; times < 2; times++) {
    expect([describe(document, { withMarks: false }), textOfItem(form)]).toEqual(['<a b;;3>¶', 'a b'])
    editor.zyl_SpecialPaste('tableOptionAlternative')
  }
})

test.each([
  ['Row', '<a;b;;>¶'],
  ['Column', '<a;;c;>¶'],
  ['Cell', '<a;b;c;>¶'],
] as const)('a table %s that is cut can be pasted in place', async (part, cut) => {
  phone.copy('html', '<table><tr><td>a<td>b<tr><td>c<td>d</table>')
  const editor = editorWith('|')
  await editor.zyl_Paste()
  // Finding d moves the selection into the last cell, so the part selected next is the second row,
  // the second column or this cell alone. The cut empties these cells but leaves them in the
  // table, ready for the paste.
  editor.zyl_findText({ text: 'd' })
  editor.zyl_selectTablePart(c_oZylTableSelectionType[part])
  await editor.zyl_Cut()
  const text = () => describe(editor.document, { withMarks: false })
  expect(text()).toBe(cut)
  await editor.zyl_Paste()
  expect(text()).toBe('<a;b;c;d>¶')
  editor.zyl_undo()
  expect(text()).toBe(cut)
})

test('marks old text as removed when a table is pasted over cells while changes are tracked', async () => {
  phone.copy('html', '<table><tr><td>a<tr><td>b<p>c</table>')
  const editor = editorWith('<one|;two;>¶')
  editor.zyl_enterText('\nmore')
  const text = () => describe(editor.document, { withMarks: false })
  const before = text()
  editor.zyl_SetTrackRevisions(true)
  await editor.zyl_Paste()
  editor.zyl_SpecialPaste('tableOptionAlternative')
  // The old text stays until the change is accepted, so each cell shows the new text followed by
  // the old: "a" before "one¶more", and "b¶c" before "two". The third cell has no counterpart in
  // the pasted table and isn't touched.
  expect(text()).toBe('<aone¶more;b¶ctwo;>¶')
  editor.zyl_AcceptAllChanges()
  expect(text()).toBe('<a;b¶c;>¶')
  // Takes back the acceptance, not the paste, so the tracked changes are there again and can now
  // be rejected as well.
  editor.zyl_undo()
  editor.zyl_RejectAllChanges()
  expect(text()).toBe(before)
})

test.each<[string, (editor: WordEditor) => unknown]>([
  ['a floating text box', editor => editor.AddShapeOnCurrentPage('textRect')],
  ['a hidden field', editor => insertFieldAtCursor(editor.document, String.raw` SEQ chapter \h `)],
])('pasted and new paragraphs and tables go above a paragraph that begins with %s', async (_, add) => {
  const editor = editorWith('[Title¶text¶]|last')
  const { document } = editor
  const [title, , last] = document.paragraphs
  setParagraphStyle(title!, document.styles.findIdByName('heading 1'))
  await editor.zyl_Copy()
  moveCursorToElement(document, last!, 'start')
  finishLayout(document)
  add(editor)
  finishLayout(document)
  // Puts the cursor directly before the first letter of the last paragraph, which is behind the
  // drawing or field at its start. The body has to be made current first, because adding a text
  // box moves the cursor into it.
  const moveToText = () => {
    const run = [...runsOf(last!)].find(({ elements }) => elements.some(({ codePoint }) => codePoint))!
    makeTextCurrent(document, document)
    moveCursorToPlace(document, { run, position: run.elements.findIndex(({ codePoint }) => codePoint) })
  }
  moveToText()
  editor.zyl_addTable(1, 1)
  moveToText()
  await editor.zyl_Paste()
  // The braces stand for the text box or field. It must still come directly before "last", so the
  // table and the pasted paragraphs have to go above the whole paragraph, although the cursor was
  // behind its first item.
  expect(describe(document, { withMarks: false })).toMatch(/^Title¶text¶<>¶Title¶text¶\{.+\}last$/)
  // Index 3 follows Title, text and the table, so this is the pasted Title, which has to bring its
  // heading style along.
  expect(document.content[3]).toMatchObject({ pr: { PStyle: title!.pr.PStyle } })
})

test('a floating drawing stays at its line when several paragraphs are pasted into this empty line', async () => {
  const editor = editorWith('[Title¶text]|¶')
  const { document } = editor
  const [title, , empty] = document.paragraphs
  setParagraphStyle(title!, document.styles.findIdByName('heading 1'))
  await editor.zyl_Copy()
  moveCursorToElement(document, empty!, 'start')
  finishLayout(document)
  editor.AddShapeOnCurrentPage('textRect')
  finishLayout(document)
  makeTextCurrent(document, document)
  const before = describe(document, { withMarks: false })
  await editor.zyl_Paste()
  // Here the paragraph with the drawing has no text, so it takes in the first pasted line instead
  // of moving down. Index 2 therefore holds both the drawing and Title, and must also take the
  // heading style.
  expect(describe(document, { withMarks: false })).toMatch(/^Title¶text¶\{.+\}Title¶text$/)
  expect(document.content[2]).toMatchObject({ pr: { PStyle: title!.pr.PStyle } })
  editor.zyl_undo()
  expect(describe(document, { withMarks: false })).toBe(before)
})

test('text that is cut and pasted keeps its tracked changes, unless changes are tracked', async () => {
  // Produces one insertion and one removal: "new " is typed before "two", and the key combination
  // then removes the word "two". Accepting leaves "new " in its place, and rejecting restores "one
  // two".
  const changed = (): WordEditor => {
    const editor = editorWith('one |two¶three')
    editor.zyl_SetTrackRevisions(true)
    editor.zyl_enterText('new ')
    pressKey(editor.document, { key: 'Delete', ctrlKey: true, metaKey: false, shiftKey: false })
    editor.zyl_selectAll()
    return editor
  }
  const text = ({ document }: WordEditor) => describe(document, { withMarks: false })
  const before = changed()
  before.zyl_AcceptAllChanges()
  const accepted = text(before)
  for (const decide of ['zyl_AcceptAllChanges', 'zyl_RejectAllChanges'] as const) {
    const editor = changed()
    editor.zyl_SetTrackRevisions(false)
    await editor.zyl_Cut()
    await editor.zyl_Paste()
    editor[decide]()
    // Both outcomes must still be possible after the cut and paste. The ¶ at the end appears
    // because the copied paragraphs are inserted before the paragraph that remains after the cut.
    expect(text(editor)).toBe(decide === 'zyl_AcceptAllChanges' ? `${accepted}¶` : 'one two¶three¶')
    const tracked = editorWith('|')
    tracked.zyl_SetTrackRevisions(true)
    await tracked.zyl_Paste()
    // Removed text that is still in the document would be part of this description. Equality with
    // the accepted text thus shows that "two" was left out and that the earlier changes were
    // settled before the paste.
    expect(text(tracked)).toBe(`${accepted}¶`)
    tracked.zyl_SetTrackRevisions(false)
  }
})

test.each<[place: string, add: (editor: WordEditor) => unknown, select: (editor: WordEditor) => unknown]>([
  ['a note', editor => editor.zyl_addFootnote(), editor => editor.zyl_selectAll()],
  ['a text box', editor => editor.AddShapeOnCurrentPage('textRect'), editor => editor.zyl_selectAll()],
  [
    'a selected text box',
    editor => editor.AddShapeOnCurrentPage('textRect'),
    ({ document }) => selectOnly(drawingsOf(document)!, graphicOf(allDrawings(document)[0]!)!),
  ],
])('%s that is cut and pasted keeps the tracked changes of its text', async (_name, add, select) => {
  const editor = editorWith('one| two')
  const { document } = editor
  finishLayout(document)
  add(editor)
  editor.zyl_enterText('old')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_enterText(' new')
  pressKey(document, { key: 'Home', ctrlKey: false, metaKey: false, shiftKey: false })
  pressKey(document, { key: 'Delete', ctrlKey: true, metaKey: false, shiftKey: false })
  editor.zyl_SetTrackRevisions(false)
  // Describes the notes and the text in drawings. The first entry is dropped, as it is the body,
  // whose own text isn't part of the comparison.
  const texts = () =>
    textsOf(document)
      .concat(drawnTexts(document))
      .map(text => describe(text, { withMarks: false }))
      .slice(1)
  // Tries both decisions on the same document. After each, it undoes everything back to the
  // remembered position in the history, so the second decision starts from the same state and the
  // caller finds its changes still undecided.
  const results = () => {
    const { index } = editor.history
    return (['zyl_AcceptAllChanges', 'zyl_RejectAllChanges'] as const).map(decide => {
      editor[decide]()
      const found = texts()
      while (editor.history.index > index) editor.zyl_undo()
      return found
    })
  }
  const before = results()
  // "old" is marked as removed and "new" as inserted, so the decisions must differ. If they
  // didn't, the comparison after the paste would hold even with the changes lost.
  expect(before[0]).not.toEqual(before[1])
  // Leaves the note or text box. Selecting everything inside it would cover only its text, and the
  // cut would leave the object itself in place.
  makeTextCurrent(document, document)
  select(editor)
  await editor.zyl_Cut()
  expect(texts().join('')).toBe('')
  await editor.zyl_Paste()
  expect(results()).toEqual(before)
})

test.each<[place: string, put: (editor: WordEditor) => unknown]>([
  ['a link', editor => editor.zyl_addHyperlink({ address: 'http://a.example', text: 'link' })],
  ['a content control', ({ document }) => addControl(document, {}, 'link')],
  ['a form', ({ document }) => addControl(document, { textForm: new CTextFormProps() }, 'link')],
])('text pasted into %s is a tracked change', async (_place, put) => {
  phone.copy('html', '<p>a<p>b')
  const editor = editorWith('|')
  const { document } = editor
  const text = () => describe(document, { withMarks: false })
  put(editor)
  // Finds the run by its length of four, which is "link". Position 2 is then between "li" and
  // "nk", well inside the link or control, where the pasted text can't slip out at an edge.
  const run = [...runsOf(document.paragraphs[0]!)].find(({ elements }) => elements.length === 4)!
  goToPlace(document, { run, position: 2 })
  editor.zyl_SetTrackRevisions(true)
  await editor.zyl_Paste()
  const pasted = text()
  editor.zyl_RejectAllChanges()
  // These places stay on one line here, so the end of the first pasted paragraph becomes a space:
  // "li", "a b", "nk".
  expect([pasted, text()]).toEqual(['lia bnk', 'link'])
})

test('pastes only the text of a selection that is too long for the phone, except in the page that it comes from', async () => {
  // Makes 225,000 characters, as each of the 45,000 words counts five with its space.
  const long = 'word '.repeat(45_000)
  const editor = editorWith(`a¶[${long}]|`)
  await editor.zyl_Copy()
  for (const [page, isAll] of [
    [editor, true],
    [editorWith('a¶|'), false],
  ] as const) {
    const offer = vi.fn()
    page.zyl_registerCallback('zyl_onShowSpecialPasteOptions', offer)
    await page.zyl_Paste()
    expect(describe(page.document, { withMarks: false })).toBe(`a¶${long}`)
    // The text is the same on both pages, so it can't tell which content was pasted. Options
    // appear only for the full content, which just the page of the copy still has.
    expect(offer.mock.calls.length > 0).toBe(isAll)
  }
  const forbidden = editorWith('[a]|')
  forbidden.isCopyingAllowed = false
  const before = phone.clip
  // A cut that isn't allowed to copy must not delete either, or the text would be lost.
  await forbidden.zyl_Cut()
  expect([phone.clip, describe(forbidden.document)]).toEqual([before, '[a]|'])
})

test('a comment is pasted only with its whole text', async () => {
  const editor = editorWith('one [two three]| four')
  const { document } = editor
  const comment = new DocComment(new DocCommentData({ Text: 'Why?' }).share())
  document.comments.add(comment)
  addCommentMarks(document.paragraphs[0]!, comment.id)
  // The first text covers only the beginning of the commented words, so no comment is added. The
  // second covers them entirely. The counts build on each other, since both pastes go into the
  // same document.
  for (const [text, count] of [
    ['one two', 1],
    ['two three four', 2],
  ] as const) {
    editor.zyl_findText({ text, matchCase: true, wholeWords: false })
    await editor.zyl_Copy()
    moveCursorToEnd(document)
    await editor.zyl_Paste()
    expect([text, document.comments.items.length]).toEqual([text, count])
  }
})

test.each([
  ['one two', 0],
  ['three four', 0],
  ['one two three four', 2],
])('if the bookmark of "two three" is pasted with %j, the text has %i of its marks', async (text, count) => {
  const editor = editorWith('one [two three]| four')
  editor.zyl_addBookmark('Here')
  editor.zyl_findText({ text, matchCase: true, wholeWords: false })
  await editor.zyl_Copy()
  // The old text is selected together with its bookmark, so the paste replaces both. Any marks
  // found afterwards belong to the copy, and there must be a start and an end or neither.
  editor.zyl_selectAll()
  await editor.zyl_Paste()
  expect(marksOf(editor.document)).toHaveLength(count)
})

test('pastes comments and their text in one undo step, separate from typed text', async () => {
  const mark =
    "<a style='mso-comment-reference:AB_1'>b</a><div style='mso-element:comment-list'><p style='mso-element:comment'>Why?"
  phone.copy('html', mark)
  const editor = editorWith('x|')
  // Typed right before the paste, so that the undo below would also remove y if typing and pasting
  // shared a step.
  editor.zyl_enterText('y')
  await editor.zyl_Paste()
  expect(describe(editor.document)).toBe('xyb|')
  expect(editor.document.comments.items.map(({ data }) => data.Text)).toEqual(['Why?'])
  editor.zyl_undo()
  expect([describe(editor.document), editor.document.comments.items]).toEqual(['xy|', []])
})

test.each([
  ['text without formatting takes the formatting of the text around it', '<p>a</p>', { Italic: true }],
  ['text with its own formatting has only that formatting', '<p style="color:red">a</p>', { Color: { r: 255 } }],
])('%s', async (_name, html, look) => {
  phone.copy('html', html)
  const editor = editorWith('x|')
  const { document } = editor
  const [run] = runsOf(paragraphsOf(document)[0]!)
  const normal = document.styles.items.find(({ props }) => props.Name === 'Normal')!
  const TextPr = new CRunProps({ RFonts: allFonts('Georgia'), FontSize: 15 })
  normal.props = Object.assign(normal.props.copy(), { TextPr }).share()
  run!.pr = new CRunProps({ Italic: true }).share()
  await editor.zyl_Paste()
  const [, pasted] = Array.from(runsOf(paragraphsOf(document)[0]!), ({ pr }) => pr.toObject())
  expect(pasted).toMatchObject(look)
  // Georgia and 15 come from the Normal style. The pasted run must inherit them instead of storing
  // them as its own, or it would no longer follow later changes of the style.
  expect(pasted).not.toHaveProperty('RFonts')
  expect(pasted).not.toHaveProperty('FontSize')
})

test('hosts that copy by themselves receive the payload, the text and the picture addresses', () => {
  const editor = editorWith('a[b]|c')
  expect(editor.getNativeCopyData()).toEqual({ data: expect.stringMatching(/^docData;/), text: 'b', images: [] })
  expect(editorWith('|').getNativeCopyData()).toBe(false)
})

test('an undo right after a paste removes the pasted text, and not what was typed before', async () => {
  phone.copy('html', '<p>pasted</p>')
  const editor = editorWith('|')
  editor.input.replaceAroundCaret(0, 0, 'typed ', 0)
  // Not awaited, so the undo on the next line is requested while the paste is still running. It
  // has to wait for the paste, or it would remove "typed " instead.
  void editor.zyl_Paste()
  editor.zyl_undo()
  // Redo becomes possible only once the undo has happened, so this waits for both the paste and
  // the undo without knowing how long they take.
  await vi.waitFor(() => expect(editor.history.canRedo()).toBe(true))
  expect(editor.zyl_getDocumentHead(20)).toBe('typed ')
  editor.zyl_redo()
  expect(editor.zyl_getDocumentHead(20)).toBe('typed pasted')
})

test('hosts can paste the bytes of a payload', async () => {
  const copied = editorWith('a[b]|c').getNativeCopyData()
  // The payload for hosts is text with a leading marker, which is taken off because pasteData gets
  // only what follows it. The empty case is there for the type, as the copy returns false if
  // nothing is selected.
  const bytes = new TextEncoder().encode(copied ? copied.data.replace('docData;', '') : '')
  const editor = editorWith('x|y')
  await editor.pasteData(ClipboardDataType.Internal, bytes)
  expect(describe(editor.document)).toBe('xb|y')
})

test('selects a pasted picture, which can be cut and pasted again', async () => {
  const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  phone.copy('html', `<p><img width=9 height=9 src="data:image/png;base64,${pixel}"></p>`)
  const editor = editorWith('x|y')
  const pictures = () => allDrawings(editor.document).length
  await editor.zyl_Paste()
  const { selectedDrawings } = drawingsOf(editor.document)!
  expect([pictures(), selectedDrawings.length]).toEqual([1, 1])
  // Works without a new selection because the paste left the picture selected, as checked above.
  await editor.zyl_Cut()
  expect([pictures(), describe(editor.document, { withMarks: false })]).toEqual([0, 'xy'])
  await editor.zyl_Paste()
  expect(pictures()).toBe(1)
})

test('copied shapes keep the styles and comments of their text and the connectors between them', async () => {
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_enterText('x')
  for (const preset of ['rect', 'ellipse', 'straightConnector1']) editor.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(document)!
  const [shape, other, line] = manager.owner.getDrawings()
  // Attaches the start of the connector to the first shape by its id. The copy must not keep this
  // id, as it would then hang on the original shape.
  nonVisualFields.cNvCxnSpPr.set(line!, new CConnectionProps({ stCxnId: shape!.id, stCxnIdx: 0 }))
  selectOnly(manager, shape!)
  editor.zyl_enterText('a')
  const [paragraph] = shape!.getParagraphs!()
  const style = document.styles.findIdByName('heading 1')
  paragraph!.pr = Object.assign(paragraph!.pr.copy(), { PStyle: style }).share()
  const comment = new DocComment(new DocCommentData({ Text: 'Why?' }).share())
  document.comments.add(comment)
  addCommentMarks(paragraph!, comment.id)
  const before = bytesOf(document)
  // Typing moved the cursor into the shape, so it is selected again as a whole before the other
  // two are added.
  selectOnly(manager, shape!)
  for (const drawing of [other!, line!]) selectDrawing(manager, drawing, 0)
  await editor.zyl_Copy()
  await editor.zyl_Paste()
  const [shapeCopy, , lineCopy, ...more] = manager.selectedDrawings
  // Three originals and three copies make six. No drawing beyond the copies may be selected, or
  // the next command would change the originals too.
  expect([manager.owner.getDrawings().length, more]).toEqual([6, []])
  expect(lineCopy?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: shapeCopy?.id, stCxnIdx: 0 })
  expect(shapeCopy?.getParagraphs?.()[0]?.pr.PStyle).toBe(style)
  const [, commentCopy] = document.comments.items
  expect(commentCopy?.data.Text).toBe('Why?')
  // The copied comment has an id of its own, and its marks must be in the text of the copied shape
  // rather than in the original paragraph.
  expect(document.comments.getMarks(commentCopy!.id)?.start.paragraph).toBe(shapeCopy?.getParagraphs?.()[0])
  editor.zyl_undo()
  expect(bytesOf(document)).toBe(before)
})

test('copies only the selected shape of a group', async () => {
  const editor = editorWith('|')
  editor.zyl_enterText('x')
  for (const preset of ['rect', 'ellipse']) editor.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(editor.document)!
  const [rectangle, ellipse] = manager.owner.getDrawings()
  selectOnly(manager, rectangle!)
  selectDrawing(manager, ellipse!, 0)
  editor.zyl_groupDrawings()
  selectMember(manager, rectangle!.group!, ellipse!, 0)
  const { left, top } = ellipse!.bounds
  await editor.zyl_Copy()
  await editor.zyl_Paste()
  // The group counts as one drawing and comes first. The second must be the copied ellipse, and
  // the rectangle must not have come along.
  const [, copy, ...more] = manager.owner.getDrawings()
  expect([copy?.getGeometry()?.preset, more]).toEqual(['ellipse', []])
  // A copy moves as far right as it moves down. Unequal distances would mean that the position
  // inside the group was taken for one on the page.
  expect(copy!.bounds.left - left).toBeCloseTo(copy!.bounds.top - top)
})

test('a copy of a shape is beside an earlier copy that was sent to the back', async () => {
  const editor = editorWith('|')
  editor.zyl_enterText('x')
  editor.AddShapeOnCurrentPage('rect')
  await editor.zyl_Copy()
  await editor.zyl_Paste()
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Order: 'back' }))
  await editor.zyl_Paste()
  // The first copy is now behind the original. If a new copy were placed by looking at the front
  // drawing alone, it would land exactly on the earlier one, leaving two different positions
  // instead of three.
  expect(new Set(allDrawings(editor.document).map(({ x }) => Math.round(x))).size).toBe(3)
})

test('copies of several shapes move aside by one step if the one in front is aligned', async () => {
  const editor = editorWith('|')
  editor.zyl_enterText('x')
  for (const preset of ['rect', 'ellipse']) editor.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(editor.document)!
  const [rectangle, ellipse] = manager.owner.getDrawings()
  const [aligned, free] = allDrawings(editor.document)
  // An aligned drawing gets its place from the alignment, not from an offset, so it can't tell how
  // far the copies should move. The other shape has to supply this distance.
  anchorFields.PositionH.set(aligned!, new CDrawingPositionH({ Align: true }))
  anchorFields.PositionV.set(aligned!, new CDrawingPositionV({ Align: true }))
  selectOnly(manager, rectangle!)
  selectDrawing(manager, ellipse!, 0)
  await editor.zyl_Copy()
  await editor.zyl_Paste()
  const shifts = allDrawings(editor.document).map(({ x }) => x - free!.x)
  expect(shifts).toContainEqual(expect.closeTo(4.233, 3))
})

test('pastes a copied shape beside the selected one, but pastes text into the selected one', async () => {
  const editor = editorWith('|')
  editor.zyl_enterText('x')
  editor.AddShapeOnCurrentPage('rect')
  const manager = drawingsOf(editor.document)!
  const [shape] = manager.owner.getDrawings()
  await editor.zyl_Copy()
  await editor.zyl_Paste()
  // Repeats this with the cursor in the text of the copy.
  editor.zyl_enterText('a')
  // The cursor is in the text of the first copy now, yet the copied shape must go beside that copy
  // and not into its text.
  await editor.zyl_Paste()
  const drawings = [...allDrawings(editor.document)].sort((a, b) => a.x - b.x)
  const [first, ...copies] = drawings.map(({ x, y }) => [x, y] as const)
  const aside = (distance: number) => first?.map(length => expect.closeTo(length + distance, 3))
  // The copies are one and two steps from the original, 4.233 and 8.467, both across and down.
  expect(copies).toEqual([aside(4.233), aside(8.467)])
  const heights = drawings.map(({ relativeHeight = 0 }) => relativeHeight)
  // The set removes equal heights and the sort puts the rest in order, so this holds only if each
  // copy lies strictly above the one before it.
  expect(heights).toEqual([...new Set(heights)].sort((a, b) => a - b))
  selectOnly(manager, shape!)
  phone.copy('text', 'a')
  await editor.zyl_Paste()
  expect(shape?.getParagraphs?.().map(paragraph => getText(paragraph).trim())).toEqual(['a'])
})
