/*
 * Checks what happens to text, lists, tables, cells and equations when they are copied from one
 * kind of editor and pasted into another. Most tests open a source and a target, fill the source
 * with HTML, copy it, paste the internal data or the HTML, and compare short descriptions of the
 * resulting paragraphs with expected strings. The last tests look at highlights and font sizes,
 * which texts and shapes must treat in the same way.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { CThemeFontCollection, CThemeFontScheme } from '../../common/drawing/format/theme-fonts'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import { CellFont, CellVertAlign } from '../../cell/format/cell-font'
import { CellFormat } from '../../cell/format/cell-format'
import { TextRun } from '../../cell/model/cells/cell-access'
import { CellValue } from '../../cell/model/cells/cell-value'
import { pixelsOfWidth } from '../../cell/model/sheet-format'
import { setViewSetting } from '../../cell/model/sheet-settings'
import { TestScreens } from '../../cell/editor/spreadsheet.test-model'
import { addShapeByPreset } from '../../cell/view/drawings/insert-drawings'
import { drawingObjectsOf } from '../../cell/view/drawings/sheet-drawing-objects'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { bulletText } from '../../word/text/numbering/shape-bullets'
import { findBullet } from '../../word/text/layout/list-marker-layout'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import { presentationFields } from '../model/presentation-props'
import { moveCursorRight, moveCursorToStart } from '../../word/blocks/container-cursor'
import { paragraphsOf, selectAll, setSelectedRange } from '../../word/blocks/container-selection'
import { drawingsOf } from '../../word/drawings/drawings-manager'
import { editorWith as editorWithText } from '../../word/editor/word-editor.test-model'
import { cellFields } from '../../word/tables/row-cell-changes'
import { Table } from '../../word/tables/table'
import { CEquation } from '../../word/math/all-math'
import { describeSlot } from '../../word/math/text-forms/text-forms.test-model'
import { compiledProps, unscaledRunProps } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { textOfItem } from '../../word/text/paragraph/paragraph-text'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { CDocColor } from '../../word/text/props/doc-color'
import { allFonts, CRunFonts } from '../../word/text/props/run-fonts'
import { CRunProps, VertAlign } from '../../word/text/props/run-props'
import { CShading, ShdClear } from '../../word/text/props/shading-border-measure'
import './registrations'
import { copy, editorWithSlides, textsOf } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
  installTestPhone()
})

const { HtmlElement, Internal } = ClipboardDataType

/**
 * Opens an editor of each kind, together with a function that returns its text. It is a function
 * because the text of a slide is looked up only when needed: the slide starts without texts, and a
 * paste or a new shape has to come first.
 */
const openers = {
  async text() {
    const editor = editorWithText('|')
    return { editor, text: () => editor.document }
  },
  async slide() {
    const editor = await editorWithSlides([])
    return { editor, text: () => getEditedText(editor.drawings!)! }
  },
  async sheet() {
    const { editor } = await TestScreens.open({ Sheet: [''] })
    const objects = drawingObjectsOf(editor.view!)
    addShapeByPreset(objects, 'textRect')
    return { editor, text: () => getEditedText(objects.controller)! }
  },
}

/**
 * The numeric values of Jc are used as indexes into this list, so its order must follow them.
 */
const sides = ['right', 'left', 'center', 'justify']

/** Returns the text of a paragraph, with "^" before raised words and highlighted ones in brackets. */
const markedText = (paragraph: CParagraph): string =>
  Array.from(runsOf(paragraph), run => {
    // Only raised text gets a sign here; lowered text looks like plain text and has to be checked
    // through its properties. Shading and highlight colour both count as highlighting, since
    // pasted backgrounds may end up as either.
    const { VertAlign: script, Shd, HighlightColor } = run.pr
    const text = `${script === VertAlign.SuperScript ? '^' : ''}${textOfItem(run)}`
    return (Shd ?? HighlightColor) ? `[${text}]` : text
  })
    .join('')
    .trim()

/** Describes each paragraph as "text: direction, side, indent on the side where its lines begin". */
function looksOf(text: CBlockContainer): readonly string[] {
  return paragraphsOf(text)
    .filter(paragraph => !paragraph.isEmpty())
    .map(paragraph => {
      // Compiled properties include what a paragraph inherits, so the description shows the
      // effective look. Ind.Left is the indent at the start of the lines: a right-to-left
      // paragraph with a right margin of 20 mm is described with 20. Rounding hides small
      // conversion differences.
      const { Bidi, Jc: side = Jc.Left, Ind } = compiledProps(paragraph).ParaPr
      const direction = Bidi ? 'rtl' : 'ltr'
      return `${markedText(paragraph)}: ${direction} ${sides[side]} ${Math.round(Ind.Left ?? 0)}`
    })
}

/**
 * Each entry pairs the expected description with the HTML that produces it. Together they cover
 * both directions, sides that differ from the natural one, indents at either edge, and marked
 * words.
 */
const paragraphs = [
  ['אב: rtl right 0', '<p dir="rtl">אב</p>'],
  ['גד.: rtl left 20', '<p dir="rtl" style="text-align:left;margin-right:20mm">גד.</p>'],
  ['one: ltr right 0', '<p style="text-align:right">one</p>'],
  ['two: ltr left 10', '<p style="margin-left:10mm">two</p>'],
  ['10^3 [new]: ltr left 0', '<p>10<sup>3</sup> <mark>new</mark></p>'],
  ['הו: rtl center 0', '<p dir="rtl" style="text-align:center">הו</p>'],
] as const

test.each(['text', 'slide', 'sheet'] as const)(
  'text copied from a %s keeps its direction, side and indent, and raised and highlighted words',
  async kind => {
    // A single paragraph is copied without its mark.
    for (const copied of [paragraphs, paragraphs.slice(0, 1)]) {
      const looks = copied.map(([look]) => look)
      // The source is opened anew for each round, so that the second round copies one paragraph
      // and nothing from the first.
      const source = await openers[kind]()
      await source.editor.pasteData(HtmlElement, readHtml(copied.map(([, html]) => html).join(''))!)
      selectAll(source.text())
      const data = copy(source.editor)
      for (const [name, open] of Object.entries(openers)) {
        // Each format gets a target of its own, so that one paste can't affect the other. With two
        // rounds and three kinds of target, one source leads to 2 × 3 × 2 = 12 pastes.
        const [internal, outside] = [await open(), await open()]
        await internal.editor.pasteData(Internal, data.internal!)
        await outside.editor.pasteData(HtmlElement, readHtml(data.html!)!)
        // The name of the target is part of the compared value only so that a failure tells which
        // editor it concerns.
        expect([name, looksOf(internal.text()), looksOf(outside.text())]).toEqual([name, looks, looks])
      }
    }
  },
)

test('a table of a text keeps its lines on a slide if a cell is coloured, and otherwise looks like a new table', async () => {
  const [source, target] = [await openers.text(), await openers.slide()]
  source.editor.zyl_addTable(2, 2)
  const table = source.editor.document.content.find(element => element instanceof Table)
  // The order matters: the cell is coloured in the second round and stays so. Each round pastes
  // another table on the same slide, where the last drawing is the newest.
  for (const isColored of [false, true]) {
    if (isColored)
      cellFields.Shd.set(table!.rows[0]!.cells[0]!, new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 9 }) }))
    source.editor.zyl_selectAll()
    const data = copy(source.editor)
    await target.editor.pasteData(Internal, data.internal!)
    const frame = target.editor.presentation.slides[0]!.drawings.at(-1)
    const { look, styleId, rows } = (frame instanceof CTableFrame && frame.table) || table!
    const borders = rows.flatMap(({ cells }) => cells.map(({ pr }) => pr.TableCellBorders))
    const isLined = borders.every(({ Left, Top, Right, Bottom }) =>
      [Left, Top, Right, Bottom].every(side => side?.hasLine),
    )
    // The plain table is expected to give [false, false, false], so it has a table style and not
    // all cell sides have lines of their own. The coloured one gives [false, true, true]: no
    // style, but lines on all four sides of each cell.
    expect([look.FirstColumn, styleId === undefined, isLined]).toEqual([false, isColored, isColored])
  }
})

test('right-to-left text in a table of a slide is on the same side in other programs', async () => {
  const [{ editor }, target] = [await openers.slide(), await openers.text()]
  // The first cell has no alignment and must end up on the right, the natural side of its
  // direction. The second is explicitly on the left, which would be lost or mirrored if sides were
  // confused with starts and ends.
  const table = '<table><tr><td dir="rtl">אב</td><td dir="rtl" style="text-align:left">גד</td></tr></table>'
  await editor.pasteData(HtmlElement, readHtml(table)!)
  const data = copy(editor)
  await target.editor.pasteData(HtmlElement, readHtml(data.html!)!)
  expect(looksOf(target.text())).toEqual(['אב: rtl right 0', 'גד: rtl left 0'])
})

test('columns of copied cells become wide enough for their lines on a slide, except for texts that wrap on the sheet', async () => {
  const screens = await TestScreens.open({ Sheet: ['Hamburg|to be or not to be', 'Bergedorf|b'] })
  screens.select('A1:B2')
  const copied = copy(screens.editor)
  const { editor } = await openers.slide()
  await editor.pasteData(Internal, copied.internal!)
  const frame = editor.presentation.slides[0]!.drawings.at(-1)
  const { grid = [] } = (frame instanceof CTableFrame && frame.table) || {}
  const lines = frame!.getParagraphs!().map(paragraph => paragraph.lines.length)
  // The paragraphs come row by row, so 0 and 2 are the names in the first column, which must fit
  // on one line. Number 1 is the long text of the second column, which must still wrap.
  expect([lines[0], lines[2], lines[1]! > 1]).toEqual([1, 1, true])
  const { defaultColumnWidth } = screens.sheet.format
  // Turns the column width of the sheet into pixels and then into millimetres, the unit of the
  // table grid. The second column keeps this width plus the cell margins, and the first must have
  // grown beyond it.
  const onSheet = pixelsOfWidth(defaultColumnWidth, screens.sheet.workbook.maxDigitWidth) * millimetresPerPixel
  const margins = 3.8
  expect(grid[1]).toBeCloseTo(onSheet + margins)
  expect(grid[0]).toBeGreaterThan(grid[1]!)
})

test('words and digits of a cell keep their formatting in texts, also in right-to-left sheets', async () => {
  const screens = await TestScreens.open({ Sheet: ['', 'low', 'שלום|-7'] })
  const { editor, sheet } = screens
  // Builds a cell value from pairs of a text and its font properties, for cells in which the
  // formatting changes between words.
  const runs = (...parts: readonly (readonly [string, Partial<CellFont>])[]) =>
    CellValue.runs(parts.map(([text, font]) => new TextRun(text, new CellFont(font).share())))
  const { superscript, subscript } = CellVertAlign
  // Fills the cell that was left empty when the sheet was opened. The space belongs to the raised
  // run, so the expected text is "10^3 kg" with the sign only before the 3.
  sheet.changeCell(
    0,
    0,
    cell => (cell.value = runs(['10', {}], ['3 ', { vertAlign: superscript }], ['kg', { bold: true }])),
  )
  // Here the cell format itself holds the lowered position, not a run, so both ways of formatting
  // a cell are covered.
  sheet.changeCell(
    1,
    0,
    cell => (cell.format = new CellFormat({ font: new CellFont({ vertAlign: subscript }) }).share()),
  )
  setViewSetting(sheet, 'rightToLeft', true)
  screens.select('A1:B3')
  const copied = copy(editor)
  const { editor: target } = await openers.text()
  await target.pasteData(Internal, copied.internal!)
  // The number -7 reads from left to right but stands on the right, whereas the Latin texts stay
  // on the left. Empty cells of the second column don't appear, because empty paragraphs are
  // filtered out.
  expect(looksOf(target.document)).toEqual([
    '10^3 kg: ltr left 0',
    'low: ltr left 0',
    'שלום: rtl right 0',
    '-7: ltr right 0',
  ])
  const formatted = paragraphsOf(target.document).flatMap(paragraph =>
    Array.from(runsOf(paragraph), run => [textOfItem(run).trim(), run.pr.VertAlign, run.pr.Bold]),
  )
  // The first four runs with text belong to the first two cells that contain any. The description
  // above doesn't show lowered or bold text, so these properties are compared directly.
  expect(formatted.filter(([text]) => text !== '').slice(0, 4)).toEqual([
    ['10', undefined, undefined],
    ['3', VertAlign.SuperScript, undefined],
    ['kg', undefined, true],
    ['low', VertAlign.SubScript, undefined],
  ])
})

/** Returns each paragraph with its marker, such as "2. second". */
const markedItems = (text: CBlockContainer): readonly string[] =>
  paragraphsOf(text)
    .filter(paragraph => !paragraph.isEmpty())
    .map(paragraph => {
      // A paragraph without a marker yields its text alone, because trimming removes the space
      // that would follow the marker.
      const bullet = findBullet(paragraph)
      return `${(bullet && bulletText(bullet)) ?? ''} ${markedText(paragraph)}`.trim()
    })

test.each(['slide', 'sheet'] as const)('lists of a text keep their markers and indents on a %s', async name => {
  const [source, target] = [await openers.text(), await openers[name]()]
  const html = '<ol><li>one</li><li>two</li></ol><ul><li>three<ul><li>inner</li></ul></li></ul><p>four</p>'
  await source.editor.pasteData(HtmlElement, readHtml(html)!)
  selectAll(source.text())
  const data = copy(source.editor)
  await target.editor.pasteData(Internal, data.internal!)
  expect(markedItems(target.text())).toEqual(['1. one', '2. two', '• three', 'o inner', 'four'])
  const indents = paragraphsOf(target.text()).map(paragraph => compiledProps(paragraph).ParaPr.Ind.FirstLine ?? 0)
  // A negative first line means that the marker hangs to the left of the text. The four items must
  // have one and the last paragraph none; only the sign is compared, since the distances may
  // differ.
  expect(indents.slice(0, 5).map(Math.sign)).toEqual([-1, -1, -1, -1, 0])
  const sizes = paragraphsOf(target.text()).map(paragraph => compiledProps(paragraph).TextPr.FontSize)
  // Nested items and the plain paragraph must all have one font size, whatever it is.
  expect(new Set(sizes).size).toBe(1)
})

test.each([
  ['slide', 'keepTextOnly'],
  ['sheet', 'textOnly'],
] as const)('without their formatting, numbered items have their numbers as text on a %s', async (name, option) => {
  // The list starts at 3, so numbers that were counted again from 1 after the paste would be
  // noticed.
  const [source, target] = [await openers.text(), await openers[name]()]
  const list = '<ol start="3"><li>one</li><li>two</li></ol><ul><li>three</li></ul>'
  await source.editor.pasteData(HtmlElement, readHtml(list)!)
  selectAll(source.text())
  const ofText = copy(source.editor)
  await target.editor.pasteData(Internal, ofText.internal!)
  // The text that was just pasted into the shape is copied again, so the loop tests data from a
  // document as well as from a shape.
  selectAll(target.text())
  const ofShape = copy(target.editor)
  for (const { internal } of [ofText, ofShape]) {
    // Selecting everything first makes the paste replace the result of the previous round;
    // otherwise the first three paragraphs could be old ones.
    selectAll(target.text())
    await target.editor.pasteData(Internal, internal!)
    target.editor.zyl_SpecialPaste(option)
    const items = paragraphsOf(target.text()).map(paragraph => [findBullet(paragraph), markedText(paragraph)])
    // The paragraphs have no bullet any more, and the numbers have become part of their text. The
    // sign of the unnumbered item is dropped instead of being written out.
    expect(items.slice(0, 3)).toEqual([
      [undefined, '3. one'],
      [undefined, '4. two'],
      [undefined, 'three'],
    ])
  }
})

test('only items with their own bullets bring their indents to the list of a slide', async () => {
  const editor = await editorWithSlides(['title', 'one'])
  // Makes the second text of the slide the target. Its paragraph already has a bullet from the
  // slide, and the first pasted paragraph joins it, hence "onea".
  editor.drawings!.activeText = editor.presentation.slides[0]!.drawings[1]
  await editor.pasteData(HtmlElement, readHtml('<p>a</p><p style="margin-left:9mm">b</p><ul><li>c</li></ul><p>d</p>')!)
  const text = getEditedText(editor.drawings!)!
  const [first, ...others] = paragraphsOf(text).map(paragraph => compiledProps(paragraph).ParaPr.Ind.Left)
  expect(markedItems(text)).toEqual(['• onea', '• b', '• c', '• d'])
  // Compared with the first paragraph, "b" has the same indent although its HTML asks for 9 mm,
  // and so does "d". Only "c", which was a list item, differs.
  expect(others.slice(0, 3).map(indent => indent === first)).toEqual([true, false, true])
})

test.each(['slide', 'sheet'] as const)(
  'paragraphs of a shape on a %s that are cut and pasted in place give back the same text',
  async name => {
    const { editor, text } = await openers[name]()
    await editor.pasteData(HtmlElement, readHtml('<ul><li>one</li><li>two</li></ul><p>three</p>')!)
    const all = ['• one', '• two', 'three']
    // These are all the ranges of neighbouring paragraphs among three. Each round needs the text
    // that the previous one restored, so the first failure ends the test.
    for (const [first, last] of [
      [0, 0],
      [1, 1],
      [2, 2],
      [0, 1],
      [1, 2],
      [0, 2],
    ] as const) {
      // The selection has two levels: the content of each paragraph, and the range of paragraphs
      // in the container. Both are set, so that whole paragraphs are copied and cut.
      for (const element of text().content.slice(first, last + 1)) element.selectAll(1)
      setSelectedRange(text(), first, last)
      const copied = copy(editor)
      editor.completeCut()
      // Cutting the range 0 to 1, for example, leaves only "three". Cutting everything gives an
      // empty list, because an empty paragraph that remains isn't described.
      expect(markedItems(text())).toEqual(all.filter((_, i) => i < first || i > last))
      await editor.pasteData(Internal, copied.internal!)
      // The number of paragraphs is checked as well, since the descriptions leave out empty ones
      // and would hide an extra paragraph after the paste.
      expect([markedItems(text()), text().content.length]).toEqual([all, 3])
    }
  },
)

test('all text of a text box is pasted into the line of a title', async () => {
  const { editor, text } = await openers.slide()
  await editor.pasteData(HtmlElement, readHtml('<p>new</p>')!)
  selectAll(text())
  const copied = copy(editor)
  const target = await editorWithSlides(['title'])
  // With the title as the active text, the paste goes into its line instead of adding another text
  // box to the slide.
  target.drawings!.activeText = target.presentation.slides[0]!.drawings[0]
  await target.pasteData(Internal, copied.internal!)
  expect(textsOf(target.presentation.slides[0]!)[0]).toBe('titlenew')
})

test('equations of a slide are built up in a text, with their size and italic letters', async () => {
  const { editor, text } = await openers.slide()
  await editor.pasteData(HtmlElement, readHtml('<p>a</p>')!)
  await editor.zyl_addEquation('x̂=a/b')
  // The equation is copied in two ways: as HTML from the selected text, and as internal data from
  // the selected drawing. The text selection must be cleared in between, so that the second copy
  // takes the drawing.
  selectAll(text())
  const { html } = copy(editor)
  clearSelection(editor.drawings!)
  selectDrawing(editor.drawings!, editor.presentation.slides[0]!.drawings.at(-1)!, 0)
  const { internal } = copy(editor)
  for (const [kind, copied] of [
    [HtmlElement, readHtml(html!)!],
    [Internal, internal!],
  ] as const) {
    const target = editorWithText('|')
    await target.pasteData(kind, copied)
    const { document } = target
    // An equation may arrive in the text itself or inside a drawing, depending on what was copied,
    // so the paragraphs of both are searched.
    const boxes = drawingsOf(document)!.owner.getDrawings()
    const paragraphs = [...document.paragraphs, ...boxes.flatMap(box => box.getParagraphs?.() ?? [])]
    const equations = paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CEquation))
    // The linear input must have become a structure: an accent over x, an equals sign and a
    // fraction with a above b.
    expect(equations.map(({ root }) => describeSlot(root))).toEqual(['Accent{\u0302}[x]=Fraction[a; b]'])
    const looks = Array.from(runsOf(equations[0]!), ({ pr }) => [pr.FontSize, pr.Italic].join())
    // Joining [18, undefined] gives "18,", so this expects size 18 and no italic setting of their
    // own on the runs. An explicit false would give "18,false".
    expect(new Set(looks)).toEqual(new Set(['18,']))
  }
})

test('text of a document keeps its fonts and sizes on a slide, unless those of the text there are chosen', async () => {
  const [source, target] = [editorWithText('theme/ small|'), await openers.slide()]
  const { theme, styles, paragraphs } = source.document
  // The document gets a theme font and a default size that differ from those of the slide. The
  // first run refers to them without naming a font or size, so they must be resolved before the
  // text leaves the document.
  const fontScheme = new CThemeFontScheme({ minor: new CThemeFontCollection({ latin: 'Carlito' }) })
  theme.props = Object.assign(theme.props.copy(), { fontScheme }).share()
  styles.props = Object.assign(styles.props.copy(), { TextPr: new CRunProps({ FontSize: 12 }) }).share()
  const [first, second] = runsOf(paragraphs[0]!)
  first!.pr = new CRunProps({ RFonts: new CRunFonts({ LatinTheme: 'minorAscii' }) }).share()
  // The second run has a font and a size of its own, which the paste must keep and the merging
  // option must replace.
  second!.pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 8 }).share()
  source.zyl_selectAll()
  const data = copy(source)
  target.editor.AddShapeOnCurrentPage('textRect')
  target.editor.zyl_setTextProperty('fontSize', 40)
  target.editor.zyl_enterText('before')
  await target.editor.pasteData(Internal, data.internal!)
  // Describes each run of the first paragraph by text, font and size. Runs without text would
  // begin with a space, so the pattern drops them.
  const looks = () =>
    Array.from(runsOf(paragraphsOf(target.text())[0]!), run => {
      const { RFonts, FontSize } = unscaledRunProps(run)
      return `${textOfItem(run).trim()} ${RFonts.Latin?.Name} ${FontSize}`
    }).filter(look => /^[a-z]/.test(look))
  const ofSource = ['before Calibri 40', 'theme Carlito 12', 'small Arial 8']
  expect(looks()).toEqual(ofSource)
  target.editor.zyl_SpecialPaste('mergeFormatting')
  // Merging gives both pasted words the font and size of the text before them. Choosing the source
  // formatting afterwards must bring back the first result exactly, so the options can be switched
  // in either direction.
  expect(looks()).toEqual(['before Calibri 40', 'theme Calibri 40', 'small Calibri 40'])
  target.editor.zyl_SpecialPaste('sourceFormatting')
  expect(looks()).toEqual(ofSource)
})

test('lines of a document keep their heights on a slide, also empty ones, and text that joins them keeps its size', async () => {
  const [source, { editor, text }] = [editorWithText('[One¶¶two¶]|'), await openers.slide()]
  source.zyl_setTextProperty('fontSize', 36)
  const data = copy(source)
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('own')
  // Moving the cursor before "own" makes the pasted paragraphs push it down into a paragraph of
  // its own.
  moveCursorToStart(text())
  await editor.pasteData(Internal, data.internal!)
  const sizes = () =>
    paragraphsOf(text()).map(paragraph => Array.from(runsOf(paragraph), run => unscaledRunProps(run).FontSize).join())
  // Each entry lists the sizes of all runs in a paragraph, also those without visible text. That
  // is why the empty line has an entry of 36, while "own" keeps its 18.
  expect(sizes()).toEqual(['36,36', '36', '36,36', '18,18'])
  // Deletes the one unit before the caret, which is the paragraph break. "two" and "own" then
  // share a paragraph, and each keeps its size: 36 for the first and 18 for the second.
  editor.input.replaceAroundCaret(1, 0, '', 0)
  expect(sizes()).toEqual(['36,36', '36', '36,18,18'])
})

const plain = new CParagraphProps()
const rightToLeft = new CParagraphProps({ Bidi: true, Jc: Jc.Right })
const centred = new CParagraphProps({ Jc: Jc.Center })

// Each case gives the usual paragraph style of the talk, the pasted HTML and the expected
// description. In "Note::", the first colon belongs to the text and the second to the description.
test.each([
  ['English text in a right-to-left talk', rightToLeft, '<p>Note:</p>', 'Note:: ltr left 0'],
  ['Hebrew text without a direction in a right-to-left talk', rightToLeft, '<p>אב</p>', 'אב: rtl right 0'],
  ['English text in centred text', centred, '<p>one</p>', 'one: ltr center 0'],
  ['Hebrew text in centred text', centred, '<p dir="rtl">אב</p>', 'אב: rtl center 0'],
  ['aligned text in centred text', centred, '<p style="text-align:right">one</p>', 'one: ltr right 0'],
  ['Hebrew text in left-to-right text', plain, '<p dir="rtl">אב</p>', 'אב: rtl right 0'],
])('pasted text has its own direction, and is aligned like the text there: %s', async (_, usual, html, look) => {
  for (const hasLook of [true, false]) {
    const { editor, text } = await openers.slide()
    // The usual style is set for the first list level before anything is pasted, so that the
    // pasted text meets it as inherited formatting.
    const style = new CTextListStyle({ Lvl0: usual.copy().share() })
    presentationFields.defaultTextStyle.set(editor.presentation, style.share())
    // The tested paragraph comes second, after "before", and is therefore read at index 1.
    await editor.pasteData(HtmlElement, readHtml(`<p>before</p>${html}`)!)
    if (!hasLook) editor.zyl_SpecialPaste('keepTextOnly')
    // Without formatting, an alignment from the HTML is lost on purpose, so the case that has one
    // is checked only while the look is kept. Direction and inherited alignment must survive in
    // both rounds.
    if (hasLook || !html.includes('align')) expect(looksOf(text())[1]).toBe(look)
  }
})

test('cells that are pasted into a right-to-left talk keep their directions and sides', async () => {
  const { editor } = await openers.slide()
  const usual = new CParagraphProps({ Bidi: true, Jc: Jc.Right }).share()
  presentationFields.defaultTextStyle.set(editor.presentation, new CTextListStyle({ Lvl0: usual }).share())
  const cells = '<td>one</td><td style="text-align:center">two</td><td dir="rtl">אב</td>'
  await editor.pasteData(HtmlElement, readHtml(`<table><tr>${cells}</tr></table>`)!)
  const frame = editor.presentation.slides[0]!.drawings.at(-1)
  const looks = frame instanceof CTableFrame ? looksOf(frame.content) : []
  // The first cell names no side and still ends up on the left, the natural side of its text,
  // although the talk is aligned to the right. The centred cell keeps its explicit side.
  expect(looks).toEqual(['one: ltr left 0', 'two: ltr center 0', 'אב: rtl right 0'])
})

test.each(['text', 'slide'] as const)(
  'the background of pasted words is shown as their highlight in a %s, and can be changed and removed',
  async name => {
    const { editor, text } = await openers[name]()
    const highlight = () => editor.zyl_getSelectionFormat()?.highlight
    await editor.pasteData(HtmlElement, readHtml('<p><span style="background-color:#cccccc">grey</span></p>')!)
    selectAll(text())
    // The hexadecimal cc is 204, so the grey background of the HTML is reported as an ordinary
    // highlight colour.
    expect(highlight()).toEqual([204, 204, 204])
    editor.zyl_setTextProperty('highlight', [255, 255, 0])
    expect(highlight()).toEqual([255, 255, 0])
    editor.zyl_setTextProperty('highlight', null)
    // The reported highlight has three kinds of value: a colour, null if the selection has none,
    // and undefined if its words differ, as in the next step.
    expect(highlight()).toBe(null)
    await editor.pasteData(HtmlElement, readHtml('<p>one <mark>two</mark></p>')!)
    selectAll(text())
    // "No highlight" can only be chosen if it isn't shown as chosen.
    expect(highlight()).toBe(undefined)
    editor.zyl_setTextProperty('highlight', null)
    expect(highlight()).toBe(null)
  },
)

test('removing the highlight of plain text adds no shading', () => {
  const editor = editorWithText('[one]|')
  editor.zyl_setTextProperty('highlight', null)
  // Both runs of the paragraph must stay without a shading property. An empty shading would look
  // the same but would be stored as formatting of its own.
  expect(Array.from(runsOf(editor.document.paragraphs[0]!), ({ pr }) => pr.Shd)).toEqual([undefined, undefined])
})

test('larger and smaller text keeps the difference between Arabic and other letters', () => {
  const editor = editorWithText('[abc سلام]|')
  const [run] = runsOf(editor.document.paragraphs[0]!)
  // The run has separate sizes for ordinary and complex scripts, and is bold only in the latter,
  // so it can show which of the two sets is read.
  run!.pr = new CRunProps({ FontSize: 11, FontSizeCS: 16, BoldCS: true }).share()
  editor.zyl_changeFontSize(true)
  // Each size takes its own next step, 11 to 12 and 16 to 18. Setting both to one value, or adding
  // the same amount, would lose the proportion between the scripts.
  expect(run!.pr).toMatchObject({ FontSize: 12, FontSizeCS: 18 })
  const shown = () => editor.zyl_getSelectionFormat().text
  expect([shown().FontSize, shown().Bold]).toEqual([12, false])
  // Finding the Arabic word selects it, so the reported format now comes from the complex-script
  // properties: size 18 and bold, where the whole selection gave 12 and not bold.
  editor.zyl_findText({ text: 'سلام', matchCase: true, wholeWords: false })
  expect([shown().FontSize, shown().Bold]).toEqual([18, true])
  // After the cursor moves on from the found word, enlarging still starts from the Arabic size, so
  // 18 becomes 20 instead of 12 becoming the next larger size.
  moveCursorRight(editor.document)
  editor.zyl_changeFontSize(true)
  expect(shown().FontSize).toBe(20)
})
