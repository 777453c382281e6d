/*
 * Checks copying, cutting and pasting with presentations, and the exchange with documents, sheets
 * and web pages. Most tests take the clipboard data as an object from `copy` or build HTML, and
 * hand it to `pasteData`, so no system clipboard is needed. Where a paste goes depends on the
 * editor's state: the edited text in `activeText`, the selection, the current slide, and
 * `presentation.focus`, which is the slide, the thumbnails or the notes. Tests therefore set this
 * state first. Resetting the engine in the middle of a test makes the next editor start without
 * what the first one left.
 */
import { createCanvas as createTestCanvas, loadImage } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { AutoNumberScheme, BulletType } from '../../common/base/constants/drawing-codes'
import { encodeCountedBase64 } from '../../common/base/counted-base64'
import { MemoryStream } from '../../common/base/memory-stream'
import { platform } from '../../common/base/platform'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { writeCopiedSlides } from '../../common/binary/slide/ppty-file'
import { ClipboardDataType, type CopiedData } from '../../common/clipboard/clipboard-kinds'
import { writeHead } from '../../common/clipboard/drawing-payload-head'
import { PayloadPrefix } from '../../common/clipboard/payloads'
import { slidesToHtml } from '../../common/clipboard/slide-html'
import { readHtml } from '../../common/clipboard/html/read-html'
import {
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import { textOf } from '../../common/drawing/control/text/text-target'
import { CBullet, CBulletType } from '../../common/drawing/format/bullets'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { shapeFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { imageLoader } from '../../common/images/image-loader'
import { dataAddressOf, keepPictureData } from '../../common/images/user-pictures'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import '../../cell/editor/commands/chart-commands'
import '../../cell/editor/commands/format-commands'
import { TestScreens } from '../../cell/editor/spreadsheet.test-model'
import { bytesOf, describe as describeText } from '../../word/blocks/container.test-model'
import { allDrawings, graphicOf } from '../../word/drawings/drawing-holders'
import { selectOnly } from '../../word/drawings/drawing-selection'
import { drawingsOf } from '../../word/drawings/drawings-manager'
import { insertPictures } from '../../word/drawings/insert-drawing'
import { editorWith as editorWithText } from '../../word/editor/word-editor.test-model'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { selectAll } from '../../word/blocks/container-selection'
import { selectCellRange } from '../../word/tables/selected-cells'
import { Table } from '../../word/tables/table'
import { getCellProps } from '../../word/tables/table-formatting'
import { isLight, letterColor, shadingColor } from '../../word/text/drawing/text-colors'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { setSelectionContentPos } from '../../word/text/cursor/paragraph-selection'
import { contentPosOf } from '../../word/text/cursor/text-walk'
import { CParagraphProps } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { removeItems } from '../../word/text/run/run-content'
import { CWordStyleProps, StyleType } from '../../word/text/styles/style-props'
import { WordStyle } from '../../word/text/styles/word-style'
import { bulletText } from '../../word/text/numbering/shape-bullets'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import { findBullet } from '../../word/text/layout/list-marker-layout'
import {
  compiledMarkProps,
  compiledProps,
  compiledRunProps,
  surroundingsOf,
  unscaledRunProps,
} from '../../word/text/paragraph/compiled-props'
import { paragraphFields } from '../../word/text/paragraph/paragraph-changes'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { setParagraphStyle } from '../../word/text/paragraph/paragraph-style'
import { getText, textOfItem } from '../../word/text/paragraph/paragraph-text'
import { addTextBox } from '../model/commands/new-shapes'
import { insertPictures as insertPicturesOnSlide } from '../model/commands/place-objects'
import { builtInThemes } from '../model/built-in-themes'
import { plainLines } from '../model/default-text-styles'
import { placeholderOf } from '../model/placeholders'
import { presentationFields } from '../model/presentation-props'
import { selectPages, setCurrentSlide } from '../model/current-page'
import { duplicateSelection } from '../model/duplicate-drawings'
import { areApart, areOverlapping, boxOf } from '../model/drawing-boxes'
import { followLayout } from '../model/layout-choice'
import { masterLayouts } from '../model/master-slide'
import { pageFields } from '../model/page-props'
import { prepareNotesBody } from '../model/notes-body'
import type { Slide } from '../model/slide'
import { copyLayout } from '../model/slide-copy'
import { slideOfLink } from '../model/slide-links'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { copy, describeSlides, editorWithSlides, layoutOf, textsOf, write } from './slides.test-model'

const { Text, Internal } = ClipboardDataType

beforeEach(() => {
  // The reset comes first, as fonts and the phone are installed into the fresh engine.
  resetEngine()
  installTestFonts()
  installTestPhone()
})

/**
 * Pastes the engine's own format, which carries slides, drawings and tables. Tests for HTML or
 * plain text call `pasteData` themselves.
 */
const paste = async (editor: PresentationEditor, { internal }: CopiedData): Promise<void> => {
  await editor.pasteData(Internal, internal!)
}

/**
 * Selects drawings by their place from back to front. Without indexes it just clears the
 * selection, after which pasted text gets a new box instead of going into an edited one.
 */
function select({ drawings, presentation }: PresentationEditor, ...indexes: readonly number[]): void {
  clearSelection(drawings!)
  for (const index of indexes) selectDrawing(drawings!, presentation.currentPage!.drawings[index]!, 0)
}

/** Returns the colour in which the last letters of a drawing are painted. */
function paintedColor(drawing: GraphicObjectBase): readonly number[] | undefined {
  const colors: (readonly number[])[] = []
  drawing.recalculate()
  // Records the red, green and blue of each brush colour and drops the opacity. Letters are
  // painted after the fill behind them, so the last colour is theirs.
  drawing.draw(silentRenderer({ setBrushColor: (...color: readonly number[]) => colors.push(color.slice(0, 3)) }))
  return colors.at(-1)
}

test('cutting or deleting selected text that is already gone removes nothing else', async () => {
  const editor = await editorWithSlides(['One two three', ''])
  const { drawings, presentation } = editor
  const [title] = presentation.slides[0]!.drawings
  drawings!.activeText = title
  const text = textOf(title!)!
  selectAll(text)
  const paragraph = getCurrentParagraph(text)!
  const [run] = runsOf(paragraph)
  // In "One two three" the positions 4 to 7 enclose "two".
  const [start, end] = [4, 7].map(position => contentPosOf({ run: run!, position }))
  setSelectionContentPos(paragraph, start!, end!)
  expect(editor.canCopy()).toBe(true)
  // Takes the letters out of the run directly, without the editor's commands, so the selection
  // remains but has nothing left inside it.
  removeItems(run!, 4, 3)
  expect(editor.canCopy()).toBe(false)
  editor.zyl_removeSelected()
  // Both spaces are still there, which shows that neither neighbour of the gap was deleted.
  expect(textsOf(presentation.slides[0]!)[0]).toBe('One  three')
})

test('pasted slides follow the current one and bring their master only if it is missing', async () => {
  const editor = await editorWithSlides(['One', 'a'], ['Two', 'b'], ['Three', 'c'])
  const { presentation } = editor
  // With the focus on the thumbnails, `copy` takes the selected slides and not a drawing on the
  // current one.
  presentation.focus = 'thumbnails'
  selectPages(presentation, presentation.slides.slice(0, 2))
  const copied = copy(editor)
  expect(copied.text).toBe('One\r\na\r\nTwo\r\nb')
  expect(editor.getNativeCopyData()).toMatchObject({ text: copied.text, images: [] })
  // Makes the third slide current, so the two copies become the fourth and fifth.
  editor.zyl_goToSlide(2)
  const offered = vi.fn()
  editor.zyl_registerCallback('zyl_onShowSpecialPasteOptions', offered)
  await paste(editor, copied)
  // The copied design is already here, so there is no choice of formatting to offer.
  expect(offered).not.toHaveBeenCalled()
  expect(describeSlides(presentation).map(line => line.replace('Title and Content: ', ''))).toEqual([
    'One | a',
    'Two | b',
    'Three | c',
    'One | a',
    'Two | b',
  ])
  // There is still one master, and the first pasted slide, at index 3, has become the current one.
  expect([presentation.slideMasters.length, presentation.currentIndex]).toEqual([1, 3])

  // After the undo, a new theme makes the copied master differ from the present one. This time the
  // slides bring their own master, and the paste options are offered.
  editor.zyl_undo()
  editor.zyl_setTheme(2)
  editor.zyl_setColorScheme(3)
  await paste(editor, copied)
  expect(offered).toHaveBeenCalledOnce()
  expect(presentation.slides.map(({ theme }) => theme!.props.name)).toEqual([
    ...Array.from({ length: 3 }, () => builtInThemes[2]!.name),
    'Default',
    'Default',
  ])
  // Repeats the paste with the design of this presentation. It replaces the earlier result, so
  // there are five slides and not seven.
  editor.zyl_SpecialPaste('mergeFormatting')
  expect(new Set(presentation.slides.map(({ master }) => master)).size).toBe(1)
  expect(presentation.slides).toHaveLength(5)
})

test('long texts still fit after their slide is pasted into a narrower presentation', async () => {
  const words = 'Condensation and evaporation of water '
  const editor = await editorWithSlides(['One', words.repeat(12)])
  const { presentation } = editor
  editor.AddShapeOnCurrentPage('rect')
  write(presentation.slides[0]!.drawings[2], words.repeat(6))
  presentation.focus = 'thumbnails'
  const copied = copy(editor)
  // Halving the width after copying leaves much less room for the same words, in the title, the
  // body and the added rectangle.
  editor.zyl_setSlideSize(presentation.size.width / 2, presentation.size.height)
  await paste(editor, copied)
  // The measured text comes from the layout of the slide, so this has to run before `fits` is
  // read.
  presentation.slides[1]!.layOut()
  const fits = presentation.slides[1]!.drawings.map(drawing => (drawing as Shape).shownText!.measured.fits)
  expect(fits).toEqual([true, true, true])
})

test('pasted drawings are offset from their originals, and pasted placeholders keep the size from their layout', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  editor.AddShapeOnCurrentPage('star5')
  select(editor, 0, 2)
  const copied = copy(editor)
  await paste(editor, copied)
  // A pasted placeholder becomes an ordinary shape without `ph`. It can no longer take its size
  // from the layout, so the size must have been written into the copy.
  const [title, , star, pastedTitle, pastedStar] = presentation.slides[0]!.drawings
  expect([pastedStar!.x - star!.x, pastedTitle!.x - title!.x].map(Math.round)).toEqual([4, 4])
  expect([pastedTitle!.extX, pastedTitle!.props.nonVisual.nvPr.ph]).toEqual([title!.extX, undefined])
  expect(textsOf(presentation.slides[0]!)[3]).toBe('One')
})

test('copies cover each other like their originals, whatever the order of selection', async () => {
  const editor = await editorWithSlides(['Back', 'middle'])
  const { presentation } = editor
  editor.AddShapeOnCurrentPage('rect')
  editor.zyl_enterText('front')
  // Selects front, back, middle. The copied text below is nevertheless in the order from back to
  // front.
  select(editor, 2, 0, 1)
  const copied = copy(editor)
  expect(copied.text).toBe('Back\r\nmiddle\r\nfront')
  // Duplicating has to keep the order too, so the slide ends up with three sets: the originals,
  // the duplicates and the pasted copies.
  duplicateSelection(editor.drawings!)
  await paste(editor, copied)
  const order = ['Back', 'middle', 'front']
  expect(textsOf(presentation.slides[0]!)).toEqual([...order, ...order, ...order])
})

test('drawings from a text cover each other on a slide as they did there, whatever the order of selection', async () => {
  const word = editorWithText('|')
  word.zyl_enterText('x')
  for (const preset of ['rect', 'ellipse']) word.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(word.document)!
  for (const [index, drawing] of manager.owner.getDrawings().entries()) {
    selectOnly(manager, drawing)
    // Typing with a shape selected puts the text into this shape, which later identifies it on the
    // slide.
    word.zyl_enterText(['back', 'front'][index]!)
  }
  clearSelection(manager)
  // Selects the front drawing first. If the paste followed the order of selection, "front" would
  // end up behind "back".
  for (const drawing of manager.owner.getDrawings().toReversed()) selectDrawing(manager, drawing, 0)
  const copied = copy(word)
  const editor = await editorWithSlides(['One'])
  await paste(editor, copied)
  expect(textsOf(editor.presentation.slides[0]!).slice(-2)).toEqual(['back', 'front'])
})

test('text is pasted into the edited text, or into a new text box', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation, drawings } = editor
  select(editor, 0)
  drawings!.activeText = presentation.slides[0]!.drawings[0]
  selectAll(textOf(drawings!.activeText!)!)
  const copied = copy(editor)
  // Ends text editing, so that the first paste has no text to go into and creates a box 127 wide.
  select(editor)
  await paste(editor, copied)
  const [, , box] = presentation.slides[0]!.drawings
  expect([textsOf(presentation.slides[0]!), Math.round(box!.extX)]).toEqual([['One', 'text', 'One'], 127])
  // The new box is now being edited with the cursor behind its text, so the second paste adds to
  // it and gives "OneOne" instead of another box.
  await paste(editor, copied)
  expect(textsOf(presentation.slides[0]!)[2]).toBe('OneOne')
})

test('text and tables of a web page are pasted as text boxes and tables', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const html = readHtml('<p>Read <b>this</b></p><table><tr><td>a</td><td>b</td></tr></table>')!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  const { drawings } = presentation.slides[0]!
  // The first two shapes are the slide's placeholders; the text box and the table frame come from
  // the page.
  expect(drawings.map(({ kind }) => kind)).toEqual(['shape', 'shape', 'shape', 'tableFrame'])
  expect(textsOf(presentation.slides[0]!).slice(2)).toEqual(['Read this', 'a¶b'])
  // Pasted cells have the font size of a new table.
  expect(compiledProps(drawings[3]!.getParagraphs!()[0]!).TextPr.FontSize).toBe(18)
  // One undo removes both new drawings, so a paste that creates several objects is a single step.
  editor.zyl_undo()
  expect(presentation.slides[0]!.drawings).toHaveLength(2)
})

test('text with a table or a table alone can also be pasted with the fonts of the slide, or as text', async () => {
  const editor = await editorWithSlides(['One'])
  const offered = vi.fn()
  editor.zyl_registerCallback('zyl_onShowSpecialPasteOptions', offered)
  const table = '<table><tr><td style="font-size:9pt">a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>'
  // The first case mixes text, a table and a picture; the second has the table alone. Both must
  // offer the same three choices, and as plain text each table row becomes a line.
  for (const [html, lines] of [
    [`<p>text</p>${table}<img src="data:image/png;base64,AA==">`, 'text¶a b¶c d'],
    [table, 'a b¶c d'],
  ] as const) {
    const { drawings } = editor.presentation.slides[0]!
    const before = drawings.length
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
    const tableSize = () => {
      const frame = drawings.find(({ kind }) => kind === 'tableFrame')
      // Reads the first cell. Its size is stated as 9 pt in the HTML, so 9 means that the source
      // formatting was kept and 18 that the usual size of a new table was used.
      return frame && unscaledRunProps([...runsOf(frame.getParagraphs!()[0]!)][0]!).FontSize
    }
    expect([offered.mock.lastCall?.[0], tableSize()]).toEqual([
      ['sourceFormatting', 'mergeFormatting', 'keepTextOnly'],
      9,
    ])
    editor.zyl_SpecialPaste('mergeFormatting')
    expect(tableSize()).toBe(18)
    // Each choice replaces the previous result. As text, the whole content is a single box, so
    // there is one drawing more than before the paste.
    editor.zyl_SpecialPaste('keepTextOnly')
    expect([drawings.length, textsOf(editor.presentation.slides[0]!).at(-1)]).toEqual([before + 1, lines])
    editor.zyl_undo()
    expect(drawings).toHaveLength(before)
  }
  offered.mockClear()
  // A picture has no text to format in another way, so no options appear for it alone.
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml('<img src="data:image/png;base64,AA==">')!)
  expect(offered).not.toHaveBeenCalled()
})

test('text with a list and tables keeps the last bullet, and the tables are below it', async () => {
  const editor = await editorWithSlides(['One'])
  const table = '<table><tr><td>a</td><td>b</td></tr></table>'
  const html = readHtml(`<ul><li>first</li><li>last</li></ul>${table}<p></p>${table}`)!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  const [, , box, ...tables] = editor.presentation.slides[0]!.drawings
  // The bullet of "last" is the one at risk, since this paragraph ends the text box and the tables
  // that followed it are placed separately.
  expect(box!.getParagraphs!().map(paragraph => findBullet(paragraph) !== undefined)).toEqual([true, true])
  expect(tables).toHaveLength(2)
  const [first, second] = tables
  // Each table has to begin below the bottom edge of the object before it. The empty paragraph in
  // the HTML keeps the two tables apart.
  expect([first!.y > box!.y + box!.extY, second!.y > first!.y + first!.extY]).toEqual([true, true])
})

test('a table that is pasted together with text into a placeholder is below this text', async () => {
  const editor = await editorWithSlides(['One', ''])
  const body = editor.presentation.slides[0]!.drawings[1] as Shape
  select(editor, 1)
  editor.drawings!.activeText = body
  const html = readHtml('<p>one</p><p>two</p><table><tr><td>a</td></tr></table>')!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  // The placeholder is much higher than two lines of text, so its lower edge says little. The end
  // of the measured text, mapped from the shape to the slide, is what the table must clear.
  const { transform, measured } = body.shownText!
  expect(editor.presentation.slides[0]!.drawings[2]!.y).toBeGreaterThan(transform.mapY(0, measured.height))
})

test('text with a picture that loads slowly is pasted into the text that was edited before', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  select(editor, 1)
  editor.drawings!.activeText = presentation.slides[0]!.drawings[1] as Shape
  // Imitates a user who clicks elsewhere while the picture loads: the selection is gone before
  // loading ends. The target of the text therefore has to be remembered from the start of the
  // paste.
  vi.spyOn(imageLoader, 'load').mockImplementationOnce((_ids, done) => {
    clearSelection(editor.drawings!)
    done?.()
  })
  const html = readHtml('<p>text</p><img width=9 height=9 src="data:image/png;base64,AA==">')!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  // The last, empty text belongs to the picture, which became a drawing of its own.
  expect(textsOf(presentation.slides[0]!)).toEqual(['One', 'text', ''])
})

test('pasted pictures and tables are below the text if there is room, and never outside of the slide', async () => {
  const editor = await editorWithSlides(['One'])
  const { slides, size } = editor.presentation
  const picture = `<img src="${createTestCanvas(100, 100).toDataURL('image/png')}">`
  const boxesOf = async (text: string) => {
    const html = readHtml(`${text}<table><tr><td>a</td></tr></table><p>${picture}</p>`)!
    await editor.pasteData(ClipboardDataType.HtmlElement, html)
    return slides[0]!.drawings.slice(2).map(({ y, extY }) => ({ top: y, bottom: y + extY }))
  }
  const [text, table, image] = await boxesOf('<p>text</p>')
  expect([table!.top > text!.bottom, image!.top > table!.bottom]).toEqual([true, true])
  // Removes the first three objects, so that the second round begins with the same free space.
  editor.zyl_undo()
  // Forty lines leave no room below the text. The table and the picture may then lie elsewhere,
  // but still between the upper and lower edges of the slide.
  const [, ...others] = await boxesOf('<p>text</p>'.repeat(40))
  expect(others.map(({ top, bottom }) => top >= 0 && bottom <= size.height)).toEqual([true, true])
})

test.each([
  ['table', '<table><tr><td>a</td><td>b</td></tr></table>', 'tableFrame'],
  ['picture', `<img src="${createTestCanvas(100, 80).toDataURL('image/png')}">`, 'picture'],
])('a %s that is pasted alone fills the empty placeholder', async (_, html, kind) => {
  const editor = await editorWithSlides(['One'])
  const [slide] = editor.presentation.slides
  const { y, extY } = slide!.drawings[1]!
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  expect(slide!.drawings.map(drawing => drawing.kind)).toEqual(['shape', kind])
  const [, filled] = slide!.drawings
  // The object must lie within the height of the placeholder that it replaced; 0.1 allows for
  // rounding.
  expect([filled!.y >= y - 0.1, filled!.y + filled!.extY <= y + extY + 0.1]).toEqual([true, true])
  // Undo has to bring the empty placeholder back as well as remove the object.
  editor.zyl_undo()
  expect(slide!.drawings.map(drawing => drawing.kind)).toEqual(['shape', 'shape'])
})

test('a high table that is pasted alone begins above the placeholder that it replaces, and ends on the slide', async () => {
  const editor = await editorWithSlides(['One'])
  const { slides, size } = editor.presentation
  const { y } = slides[0]!.drawings[1]!
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(`<table>${'<tr><td>a</td></tr>'.repeat(14)}</table>`)!)
  const [, table] = slides[0]!.drawings
  // Fourteen rows are higher than the placeholder. The table moves up as far as it needs to, so
  // that its last row ends at the lower edge of the slide.
  expect(table!.y).toBeLessThan(y)
  expect(table!.y + table!.extY).toBeCloseTo(size.height)
})

test.each(['pasted', 'inserted'])(
  'a very high table that is %s has smaller text and does not cover the title',
  async way => {
    const editor = await editorWithSlides(['One'])
    const { slides, size } = editor.presentation
    const html = `<table>${'<tr><td>a</td></tr>'.repeat(16)}</table>`
    // Inserts 2 columns and 16 rows. The command and the paste must lead to the same result: the
    // table starts below the title and still ends on the slide, which 16 rows can reach only with
    // smaller text.
    if (way === 'inserted') editor.zyl_addTable(2, 16)
    else await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
    const [title, table] = slides[0]!.drawings
    expect(table!.y).toBeGreaterThan(title!.y + title!.extY)
    expect(table!.y + table!.extY).toBeLessThan(size.height + 0.1)
  },
)

test('a picture that is pasted with text into one of two placeholders fills the other', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const [slide] = presentation.slides
  // Changes to a layout with two content placeholders, so the slide has a second empty one beside
  // the text.
  presentation.runAction(0, () => followLayout(slide!, layoutOf(presentation, 'twoObj')))
  const [, body, other] = slide!.drawings
  select(editor, 1)
  editor.drawings!.activeText = body as Shape
  const picture = `<img src="${createTestCanvas(100, 80).toDataURL('image/png')}">`
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(`<p>one</p>${picture}`)!)
  // The picture takes over index 2 from the placeholder as well as its left edge, so the order of
  // the drawings is unchanged.
  const filled = slide!.drawings[2]!
  expect([filled.kind, filled.x]).toEqual(['picture', expect.closeTo(other!.x)])
})

test.each([
  [1000, true],
  [100, false],
])('a pasted picture, %i pixels wide, shares the place of an earlier one: %s', async (width, isShared) => {
  const editor = await editorWithSlides(['One'])
  const [slide] = editor.presentation.slides
  // The first picture is always 1000 pixels wide, and the second has the width of the row. Two
  // large ones divide the space and do not overlap. The small one leaves the first as it is and
  // lies over it.
  for (const size of [1000, width]) {
    const html = `<img width="${size}" src="${createTestCanvas(100, 80).toDataURL('image/png')}">`
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  }
  const [, first, second] = slide!.drawings
  expect(areOverlapping(boxOf(first!), boxOf(second!))).toBe(!isShared)
})

test('a high picture that is pasted with text into a placeholder becomes smaller, and does not cover the text', async () => {
  const editor = await editorWithSlides(['One'])
  const body = editor.presentation.slides[0]!.drawings[1] as Shape
  select(editor, 1)
  editor.drawings!.activeText = body
  const picture = `<img width="600" src="${createTestCanvas(100, 80).toDataURL('image/png')}">`
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(`<p>one</p><p>two</p>${picture}`)!)
  // Compares with the end of the two lines and not with the frame of the placeholder, which
  // reaches further down.
  const { transform, measured } = body.shownText!
  expect(editor.presentation.slides[0]!.drawings[2]!.y).toBeGreaterThan(transform.mapY(0, measured.height))
})

test('a picture that was copied with a long text is beside it, also when both are pasted again', async () => {
  const editor = await editorWithSlides(['One'])
  const { slides } = editor.presentation
  const picture = `<img width="300" src="${createTestCanvas(100, 80).toDataURL('image/png')}">`
  // Twenty lines take up the height of the slide, so there is no place for the picture below them.
  const html = `${'<p>text</p>'.repeat(20)}<p>${picture}</p>`
  // Clearing the selection makes the second round create a new box instead of adding to the first
  // one. The second pair then has to be shifted, which is checked by its left edge.
  for (let i = 0; i < 2; i++) {
    select(editor)
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  }
  const [text, image, secondText, secondImage] = slides[0]!.drawings.slice(2)
  expect(image!.x).toBeGreaterThan(text!.x + text!.extX)
  expect(secondImage!.x).toBeGreaterThan(secondText!.x + secondText!.extX)
  expect(secondText!.x).toBeGreaterThan(text!.x)
})

test.each([
  ['small', 2, '200'],
  ['large', 2, '900'],
  ['wide', 5, '900" height="100'],
])('%s pictures that were copied together do not cover each other or leave the slide', async (_, count, width) => {
  const editor = await editorWithSlides(['One'])
  const { slides, size } = editor.presentation
  const picture = `<p><img width="${width}" src="${createTestCanvas(100, 80).toDataURL('image/png')}">`
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(picture.repeat(count))!)
  const boxes = slides[0]!.drawings.slice(-count).map(({ bounds }) => bounds)
  // Collects pictures that reach over an edge of the slide or are covered by another one. Just the
  // later pictures are compared, since these lie in front.
  const hidden = boxes.filter(({ left, top, right, bottom }, i) => {
    const isOutside = Math.min(left, top) < -0.1 || right > size.width + 0.1 || bottom > size.height + 0.1
    const isCovered = (by: (typeof boxes)[number]) =>
      by.left < right && by.right > left && by.top < bottom && by.bottom > top
    return isOutside || boxes.slice(i + 1).some(isCovered)
  })
  expect([boxes.length, hidden]).toEqual([count, []])
})

test('texts that are pasted as new text boxes are below each other, and long ones begin on the slide', async () => {
  const editor = await editorWithSlides(['One'])
  // Two short notes and one of 60 lines, which is higher than the slide. The notes must not touch
  // each other, and the long one must not start above the upper edge.
  for (const text of ['note\nmore', 'note', 'note\n'.repeat(60)]) {
    select(editor)
    await editor.pasteData(Text, text)
  }
  const boxes = editor.presentation.slides[0]!.drawings.slice(2).map(boxOf)
  expect([areApart(boxes.slice(0, 2)), boxes[2]!.y >= 0]).toEqual([true, true])
})

test('texts that are pasted as new text boxes have different places on the slide', async () => {
  const editor = await editorWithSlides(['One'])
  const { slides, size } = editor.presentation
  for (let i = 0; i < 40; i++) {
    select(editor)
    await editor.pasteData(Text, 'note')
  }
  const boxes = slides[0]!.drawings.slice(2)
  // Rounds to a tenth of a millimetre, so that two boxes in practically the same place would count
  // as one.
  expect(new Set(boxes.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`)).size).toBe(40)
  expect(boxes.filter(box => box.x + box.extX > size.width || box.y + box.extY > size.height)).toEqual([])
})

test('a chart from below on a sheet is pasted in the middle of the slide', async () => {
  const {
    editor: sheet,
    sheet: { drawings },
  } = await TestScreens.open({ Sheet: ['1', '2'] })
  sheet.zyl_addChartDrawingObject!(sheet.zyl_getChartSettings!(true)!)
  const [chart] = drawings.list
  // Moves the chart far below the height of a slide. If its position on the sheet were kept, it
  // could not be seen after pasting.
  sheet.workbook.history.runAction(0, () => transformFields.offY.set(chart!, 500))
  const copied = copy(sheet)
  const editor = await editorWithSlides(['One', 'text'])
  await paste(editor, copied)
  const { x, y, extX, extY } = editor.presentation.slides[0]!.drawings.at(-1)!
  const { width, height } = editor.presentation.size
  expect([x + extX / 2, y + extY / 2].map(Math.round)).toEqual([width / 2, height / 2].map(Math.round))
})

test('notes get the text of what is pasted, and the slide stays as it was', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  editor.zyl_addTable(2, 1)
  editor.zyl_enterText('cell')
  select(editor, 2)
  const copied = copy(editor)
  const before = textsOf(presentation.slides[0]!)
  // From here on, pasting goes to the notes. Their body has to exist before text can be put into
  // it.
  presentation.focus = 'notes'
  prepareNotesBody(presentation.slides[0]!)
  const html =
    '<p>Read <b>this</b></p><table><tr><td>a</td><td>b</td></tr></table><img src="data:image/png;base64,AAAA">'
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  await paste(editor, copied)
  expect([textsOf(presentation.slides[0]!), presentation.focus]).toEqual([before, 'notes'])
  // Table rows become lines, and the picture is left out. The cell copied from the slide follows
  // as text after the content of the web page.
  expect(textsOf(presentation.slides[0]!.notes!)[1]).toBe('Read this¶a b¶cell')
})

test('a pasted date shows the same text and is still updated', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation, drawings } = editor
  select(editor, 0)
  drawings!.activeText = presentation.slides[0]!.drawings[0]
  editor.zyl_insertDateTime({ type: 'datetime3' })
  const text = textsOf(presentation.slides[0]!)[0]!
  // Makes sure that the field shows a date with a year, so that the comparison below does not
  // match two empty texts.
  expect(text).toMatch(/\d{4}/)
  selectAll(textOf(drawings!.activeText!)!)
  const copied = copy(editor)
  select(editor)
  await paste(editor, copied)
  const pasted = presentation.slides[0]!.drawings.at(-1)!
  expect(textsOf(presentation.slides[0]!).at(-1)).toBe(text)
  // A paste as plain letters would show the same text. The field item in the paragraph is what
  // allows it to be updated.
  expect(pasted.getParagraphs!()[0]!.content.map(({ itemKind }) => itemKind)).toContain('simpleField')
})

test('lines of a web page get the font size of the text around them, or that of a new text box', async () => {
  const editor = await editorWithSlides(['One'])
  const [title] = editor.presentation.slides[0]!.drawings
  const sizesAfterPaste = async () => {
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml('<h1>a</h1><p class="x">b</p><p>c</p>')!)
    const texts = editor.drawings!.activeText!.getParagraphs!()
    const looks = texts.map(paragraph => unscaledRunProps([...runsOf(paragraph)][0]!))
    // Hebrew and Arabic letters have a size of their own.
    return new Set(looks.flatMap(({ FontSize, FontSizeCS }) => [FontSize, FontSizeCS]))
  }
  select(editor, 0)
  editor.drawings!.activeText = title
  expect(await sizesAfterPaste()).toEqual(new Set([40]))
  select(editor)
  expect(await sizesAfterPaste()).toEqual(new Set([18]))
})

test('plain text of a web page looks like the text around it, and fits into a diagram', async () => {
  installTestFonts('gg')
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const html = '<p>Condensation and evaporation of water</p><p>Rain</p>'
  // Typing first gives the paste a cursor with text before it, from which unformatted lines can
  // take their look.
  const pasteAfter = async (text: string) => {
    editor.zyl_enterText(text)
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  }
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_setTextProperty('fontSize', 40)
  editor.zyl_setTextProperty('bold', true)
  await pasteAfter('large ')
  const box = presentation.slides[0]!.drawings.at(-1)
  const runs = box!.getParagraphs!().flatMap(paragraph => [...runsOf(paragraph)])
  // One entry in the set shows that the typed text and both pasted lines are all bold and of size
  // 40.
  expect(new Set(runs.map(({ pr }) => `${pr.FontSize}, bold: ${pr.Bold}`))).toEqual(new Set(['40, bold: true']))

  await editor.zyl_addSmartArt(3)
  const { drawings } = editor
  const diagram = getSelectedDrawings(drawings!)[0] as CShapeGroup
  const shape = diagram.allDrawings.find(member => member instanceof Shape)!
  // The shape is inside a group, so it is selected as a member of the diagram before its text can
  // be edited.
  selectMember(drawings!, diagram, shape, 0)
  startTextEditOfSelection(drawings!)
  await pasteAfter('small ')
  // Laying out the slide measures the new text. The sentence is long for a shape in a diagram, so
  // this covers the fitting of the text.
  presentation.slides[0]!.layOut()
  expect(shape.shownText!.measured.fits).toBe(true)
})

test('lists of documents and web pages keep their markers', async () => {
  // Joins marker and text of each paragraph in the newest drawing, with no marker where a
  // paragraph has no bullet.
  const markers = ({ presentation }: PresentationEditor): readonly string[] =>
    presentation.currentPage!.drawings.at(-1)!.getParagraphs!().map(paragraph => {
      const bullet = findBullet(paragraph)
      return `${bullet ? bulletText(bullet) : ''} ${getText(paragraph).trimEnd()}`
    })
  const word = editorWithText('one|')
  word.zyl_setList('a)')
  word.zyl_selectAll()
  const copied = copy(word)
  const editor = await editorWithSlides(['One', 'text'])
  await paste(editor, copied)
  expect(markers(editor)).toEqual(['a) one'])
  select(editor)
  const html = readHtml('<ul><li>first<ul><li>inner</li></ul></li></ul><ol start="3"><li>third</li><li>next</li></ol>')!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  // The inner item gets the marker of the second level. The numbered list starts at 3, as its
  // `start` says, and counts on.
  expect(markers(editor)).toEqual(['• first', 'o inner', '3. third', '4. next'])
})

test('typed text, and text and tables from a web page can be read on dark slides', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  editor.zyl_setTheme(4)
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('typed')
  select(editor)
  // Black is stated in the HTML but would be hard to see on this theme, so white is expected for
  // the pasted text as for the typed one.
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml('<p style="color:black">pasted</p>')!)
  const { drawings } = editor.presentation.slides[0]!
  const letterColors = drawings.slice(-2).map(paintedColor)
  expect(letterColors).toEqual([
    [255, 255, 255],
    [255, 255, 255],
  ])
  // Pastes a table of two by two cells and returns the letter colour of its last cell, calculated
  // with the surroundings of that cell.
  const colorInTable = async (border: string, color: string) => {
    const row = `<tr>${`<td style="border:${border};color:${color}">cell`.repeat(2)}`
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(`<table>${row.repeat(2)}</table>`)!)
    const paragraph = editor.presentation.slides[0]!.drawings.at(-1)!.getParagraphs!().at(-1)
    const [run] = runsOf(paragraph!)
    return letterColor(compiledRunProps(run!), surroundingsOf(paragraph).colorContext)?.number
  }
  expect(await colorInTable('1px solid red', 'black')).toBe(0xffffff)
  // Tables without borders and fills get the style of new tables, which have light cells with dark text.
  expect(await colorInTable('none', 'white')).toBe(await colorInTable('none', 'black'))
})

test('text that could not be read takes the colour of the text around it, and text without formatting its whole look', async () => {
  const editor = await editorWithSlides(['One'])
  editor.AddShapeOnCurrentPage('textRect')
  const box = editor.presentation.slides[0]!.drawings.at(-1)!
  // Gives the box a black fill outside the history, so that black letters cannot be read in it.
  runWithoutHistory(() => shapeFields.fill.set(box, solidFillFromRgb(0, 0, 0)))
  editor.zyl_setTextProperty('color', [255, 255, 255])
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_enterText('white ')
  // The first text has its own formatting: it keeps its italics but not its black colour. The
  // second has none, so it looks like the text before the cursor, which by then is the italic text
  // and not the bold one.
  for (const html of ['<p style="color:black"><i>black</i></p>', '<p>plain</p><table><tr><td>1</table>']) {
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  }
  const [paragraph] = box.getParagraphs!()
  const { colorContext } = surroundingsOf(paragraph)
  const looks = Array.from(runsOf(paragraph!), run => [
    textOfItem(run).trim(),
    letterColor(run.pr, colorContext)?.number,
    run.pr.Bold ? 'bold' : run.pr.Italic ? 'italic' : '',
  ])
  expect(looks.filter(([text]) => text !== '')).toEqual([
    ['white', 0xffffff, 'bold'],
    ['black', 0xffffff, 'italic'],
    ['plain', 0xffffff, 'italic'],
  ])
})

test('one copied paragraph leaves no empty line in an empty or replaced text or table cell', async () => {
  const word = editorWithText('Whole line|')
  word.zyl_selectAll()
  const copied = copy(word)
  const editor = await editorWithSlides(['', 'text'])
  const { presentation, drawings } = editor
  const [title, text] = presentation.slides[0]!.drawings
  const lines = (drawing: typeof title): number => drawing!.getParagraphs!().length
  // The title is empty, and in the body all text is selected and gets replaced. Both must end with
  // one paragraph.
  for (const drawing of [title, text]) {
    select(editor)
    selectDrawing(drawings!, drawing!, 0)
    startTextEditOfSelection(drawings!)
    if (drawing === text) selectAll(textOf(drawing!)!)
    await paste(editor, copied)
    // A whole paragraph was copied, including its end. Inserting this end as well would leave a
    // second, empty line.
    expect([getText(drawing!.getParagraphs!()[0]!).trim(), lines(drawing)]).toEqual(['Whole line', 1])
    editor.zyl_undo()
  }
  editor.zyl_addTable(1, 2)
  const table = presentation.slides[0]!.drawings.at(-1)
  await paste(editor, copied)
  // The table has one column and two rows, so two paragraphs are one for each cell, and the paste
  // added none.
  expect(lines(table)).toBe(2)
})

test('text of cells follows the theme of the slide, unless its colour was chosen or its cell has a fill', async () => {
  const screens = await TestScreens.open({ Sheet: ['plain', 'red', 'filled'] })
  const { editor: sheet } = screens
  screens.select('A2')
  sheet.zyl_setCellProperty('textColor', new zyl_CColor(255, 0, 0))
  screens.select('A3')
  sheet.zyl_setCellProperty('fill', new zyl_CColor(255, 255, 0))
  screens.select('A1:A3')
  const copied = copy(sheet)
  const editor = await editorWithSlides(['One'])
  await paste(editor, copied)
  // Works out the colours anew at each call, so the second call shows the effect of the dark
  // theme.
  const colors = () =>
    editor.presentation.slides[0]!.drawings.at(-1)!.getParagraphs!().map(paragraph => {
      const [run] = runsOf(paragraph)
      return letterColor(compiledRunProps(run!), surroundingsOf(paragraph).colorContext)?.number
    })
  const onLight = colors()
  editor.zyl_setTheme(4)
  // On the dark theme the plain cell turns white. Red was chosen and stays, and the text on yellow
  // stays black because its background did not change.
  expect([onLight, colors()]).toEqual([
    [0, 0xff0000, 0],
    [0xffffff, 0xff0000, 0],
  ])
})

test('the text of a copied title can be read on dark slides and on paper', async () => {
  const isLightOn = async (source: number, target: number) => {
    resetEngine()
    installTestFonts()
    const editor = await editorWithSlides(['One'])
    editor.zyl_setTheme(source)
    select(editor, 0)
    const copied = copy(editor)
    // The theme changes between copying and pasting, so the text arrives on a background unlike
    // the one it came from.
    editor.zyl_setTheme(target)
    await paste(editor, copied)
    const [paragraph] = editor.presentation.slides[0]!.drawings.at(-1)!.getParagraphs!()
    return isLight(letterColor(compiledMarkProps(paragraph!), surroundingsOf(paragraph).colorContext)!)
  }
  // From light to dark the text must be light, and from dark to light it must be dark. Keeping the
  // copied colour would fail in both directions.
  expect([await isLightOn(0, 4), await isLightOn(4, 0)]).toEqual([true, false])
})

test('text copied from a dark slide has its font, bullets and a legible colour in other programs', async () => {
  const editor = await editorWithSlides(['One', 'a\rb\rc'])
  editor.zyl_setTheme(2)
  const [, body] = editor.presentation.slides[0]!.drawings
  const text = textOf(body!)!
  const [, second, third] = text.content.filter(isParagraph)
  editor.drawings!.activeText = body
  editor.presentation.runAction(0, () => {
    // Puts "b" on the second level and numbers "c" with Roman numerals from III, to get a nested
    // list and an ordered one in the HTML.
    paragraphFields.Lvl.set(second!, 1)
    const bulletType = new CBulletType({ type: BulletType.number, autoNum: AutoNumberScheme.romanUcPeriod, startAt: 3 })
    paragraphFields.Bullet.set(third!, new CBullet({ bulletType }).share())
  })
  selectAll(text)
  const { html = '' } = copy(editor)
  // Strips styles and spans, so that the list structure can be compared without the formatting,
  // which is checked separately.
  const names = html.replaceAll(/ (?:style|cellspacing)="[^"]*"/g, '').replaceAll(/<\/?span>/g, '')
  expect(names).toBe('<ul><li>a</li><ul><li>b</li></ul></ul><ol type="I" start="3"><li>c</li></ol>')
  // Other programs do not know the theme, so its font and colour have to be written out as a name
  // and a value.
  expect(html).toContain("font-family:'Trebuchet MS';font-size:28pt;color:#0b1823")
})

test('drawings, tables and slides can be pasted into documents and sheets, and documents into presentations', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_addTable(2, 1)
  editor.zyl_enterText('cell')
  editor.AddShapeOnCurrentPage('ellipse')
  editor.zyl_enterText('round')
  // The table has taken the empty body's place at index 1, and the ellipse is at index 2. Three
  // copies are made: both drawings, the table alone, and the whole slide.
  select(editor, 1, 2)
  const drawings = copy(editor)
  select(editor, 1)
  const table = copy(editor)
  editor.presentation.focus = 'thumbnails'
  const slide = copy(editor)

  const word = editorWithText('|')
  await word.pasteData(Internal, drawings.internal!)
  expect(describeText(word.document)).toContain('cell')
  const [graphic] = allDrawings(word.document).map(graphicOf)
  // The ellipse arrives as a shape of the document kind with one paragraph, while the table is
  // part of the document's own content.
  expect([graphic?.kind, graphic?.props.isWordShape, graphic?.getParagraphs!().length]).toEqual(['shape', true, 1])
  word.zyl_selectAll()
  const text = copy(word)

  const sheet = await TestScreens.open({ Sheet: [''] })
  await sheet.editor.pasteData(Internal, table.internal!)
  expect(sheet.rows()).toEqual(['cell'])

  const other = await editorWithSlides(['Other', 'a'])
  await paste(other, text)
  await paste(other, slide)
  // The first slide gained the table and the shape from the document. The second slide was pasted
  // whole and keeps its own order.
  expect(other.presentation.slides.map(page => page.drawings.map(({ kind }) => kind))).toEqual([
    ['shape', 'shape', 'tableFrame', 'shape'],
    ['shape', 'tableFrame', 'shape'],
  ])
})

test('text that is bold or italic because of its style stays so on slides', async () => {
  const word = editorWithText('ab/cd¶ef|')
  const { paragraphs, styles } = word.document
  const emphasis = new WordStyle(
    new CWordStyleProps({ Type: StyleType.Character, TextPr: new CRunProps({ Italic: true }) }),
  )
  styles.add(emphasis)
  const [, second] = runsOf(paragraphs[0]!)
  // Here the italics come from a character style and, in the next step, the bold look from a
  // heading style. Neither is set on the letters themselves.
  second!.pr = new CRunProps({ RStyle: emphasis.id }).share()
  setParagraphStyle(paragraphs[1]!, styles.findIdByName('heading 1'))
  word.zyl_selectAll()
  const copied = copy(word)
  const editor = await editorWithSlides([])
  await paste(editor, copied)
  const pasted = editor.presentation.slides[0]!.drawings.at(-1)!.getParagraphs!()
  const looks = pasted.flatMap(paragraph => [...runsOf(paragraph)]).filter(run => !run.isEmpty({ endMark: true }))
  // Missing values count as false. `BoldCS` is the bold setting for scripts such as Hebrew and
  // Arabic, and a heading must carry over both.
  const lookOf = ({ Bold = false, BoldCS = false, Italic = false, FontSize }: Readonly<CRunProps>) => [
    Bold,
    BoldCS,
    Italic,
    FontSize,
  ]
  expect(looks.map(unscaledRunProps).map(lookOf)).toEqual([
    [false, false, false, 10],
    [false, false, true, 10],
    [true, true, false, 20],
  ])
})

test('a large drawing from a slide lies within the margins of a text, and takes the formatting there', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.AddShapeOnCurrentPage('ellipse')
  const shape = editor.presentation.slides[0]!.drawings.at(-1)!
  transformFields.extX.set(shape, 250)
  transformFields.extY.set(shape, 100)
  select(editor, 2)
  const word = editorWithText('ab|')
  const [paragraph] = word.document.paragraphs
  const pr = new CRunProps({ FontSize: 30 }).share()
  // Gives all runs the same formatting object, so the last check can tell whether the run that
  // holds the drawing got it too.
  for (const run of runsOf(paragraph!)) run.pr = pr
  await word.pasteData(Internal, copy(editor).internal!)
  const { x, xLimit } = word.document.getContentFrame(0)
  const { extX = 0, extY = 0 } = graphicOf(allDrawings(word.document)[0]!)!.getFrame()
  // The drawing is 250 by 100 and wider than the text area. It shrinks to the width between the
  // margins, and its height follows in the ratio 2.5.
  expect([extX, extY]).toEqual([expect.closeTo(xLimit - x), expect.closeTo((xLimit - x) / 2.5)])
  expect([...runsOf(paragraph!)].every(run => run.pr.isEqual(pr))).toBe(true)
})

test('shapes from a slide become smaller with their text, so that all of it can be read in a text', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { drawings } = editor.presentation.slides[0]!
  for (const [i, preset] of ['textRect', 'ellipse', 'rect', 'rect'].entries()) {
    editor.AddShapeOnCurrentPage(preset)
    const shape = drawings.at(-1)!
    transformFields.extX.set(shape, i < 2 ? 250 : 120)
    transformFields.offX.set(shape, 130 * i)
    // The first two shapes are 250 wide with eight sentences, the other two 120 wide with two
    // sentences.
    editor.zyl_enterText('Many words for one line. '.repeat(i < 2 ? 8 : 2))
  }
  // Groups the last two shapes. The group is then at index 4, so the copy holds two single shapes
  // and one group.
  select(editor, 4, 5)
  editor.zyl_groupDrawings()
  select(editor, 2, 3, 4)
  const word = editorWithText('|')
  const bytes = bytesOf(word.document)
  await word.pasteData(Internal, copy(editor).internal!)
  const pasted = allDrawings(word.document).flatMap(drawing => graphicOf(drawing) ?? [])
  const shapes = pasted.flatMap(drawing => (drawing instanceof CShapeGroup ? drawing.spTree : [drawing]))
  const isHidden = shapes.map(shape => {
    const { clip, measured } = (shape instanceof Shape && shape.shownText) || {}
    // Text is hidden if the visible area of the shape is lower than the measured text.
    return clip!.bottom - clip!.top < measured!.height
  })
  expect(isHidden).toEqual([false, false, false, false])
  // Undo has to restore the same bytes, so adapting the sizes belongs to the same step as the
  // paste.
  word.zyl_undo()
  expect(bytesOf(word.document)).toBe(bytes)
})

test('a copied table has the fills and readable text of its style in texts, sheets and other programs', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_setTheme(2)
  editor.zyl_addTable(1, 2)
  editor.zyl_enterText('head')
  // Lists the fill and letter colours in the order of the HTML, which here is header fill, header
  // text, then the fill of the next row.
  const colorsIn = ({ html = '' }: CopiedData) =>
    [...html.matchAll(/[ ;"](?:background-)?color:(#\w+)/g)].map(([, at]) => at)
  const [accent, band] = ['#1f6f9f', '#ccd5df']
  const { presentation } = editor
  const frame = presentation.slides[0]!.drawings.find(({ kind }) => kind === 'tableFrame') as CTableFrame
  // Selects the second row alone. Its cell is empty, so its fill is the one colour that is found.
  selectCellRange(frame.table!, { row: 1, cell: 0 }, { row: 1, cell: 0 })
  const row = copy(editor)
  expect(colorsIn(row)).toEqual([band])
  select(editor, 1)
  const copied = copy(editor)
  expect(colorsIn(copied)).toEqual([accent, '#ffffff', band])

  const word = editorWithText('|')
  await word.pasteData(Internal, copied.internal!)
  word.zyl_selectAll()
  const inText = copy(word)
  const pasted = word.document.content.find(element => element instanceof Table)!
  // The column was as wide as the slide allowed and has to become narrower to fit the text.
  expect(pasted.grid[0]).toBeLessThan(frame.table!.grid[0]!)
  // In a text document, theme colours are those of its own theme.
  expect(colorsIn(inText)).toEqual(['#4f81bd', '#ffffff', '#d0d8e8'])

  select(editor)
  await paste(editor, row)
  // Alone in a new table, the row is now the first one. It must keep its band colour and not take
  // that of a header.
  expect(colorsIn(copy(editor))).toEqual([band])

  const sheet = await TestScreens.open({ Sheet: [''] })
  await sheet.editor.pasteData(Internal, copied.internal!)
  const isFilled = [0, 1, 2].map(row => sheet.sheet.visitCell(row, 0, cell => cell?.format?.fill?.hasVisibleFill()))
  // The copied table has two rows. The third sheet row lies below it and stays without a format.
  expect(isFilled).toEqual([true, true, undefined])
})

test('a text box copied from a dark slide keeps the dark background behind its light text in other programs', async () => {
  const editor = await editorWithSlides(['One'])
  editor.zyl_setTheme(4)
  select(editor, 0)
  // Takes the picture data out of the copied HTML, because other programs show the text box as
  // this picture.
  const [, data] = /base64,([^"]*)/.exec(copy(editor).html!)!
  const picture = await loadImage(Buffer.from(data!, 'base64'))
  const context = createTestCanvas(picture.width, picture.height).getContext('2d')
  context.drawImage(picture, 0, 0)
  // The corner pixel must be the opaque dark colour of the slide. On a transparent corner the
  // light text would stand on the white page.
  expect([...context.getImageData(0, 0, 1, 1).data]).toEqual([0x15, 0x17, 0x1c, 255])
})

test('cells pasted beside their table do not cover its corner', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_addTable(2, 2)
  const frame = editor.presentation.slides[0]!.drawings.find(({ kind }) => kind === 'tableFrame') as CTableFrame
  // Selects one cell of the second row, so the copy is a small table and not the whole one.
  selectCellRange(frame.table!, { row: 1, cell: 0 }, { row: 1, cell: 0 })
  const cell = copy(editor)
  const places = [frame]
  for (let count = 0; count < 2; count++) {
    await paste(editor, cell)
    places.push(editor.presentation.slides[0]!.drawings.at(-1) as CTableFrame)
  }
  // The original and both copies need three different corners, rounded to whole millimetres.
  // Otherwise the grip of one table would lie on that of another.
  expect(new Set(places.map(({ x, y }) => `${Math.round(x)} ${Math.round(y)}`)).size).toBe(3)
})

test('the text of a table without fills is dark on paper, even if it was copied from a dark slide', async () => {
  const editor = await editorWithSlides(['One', ''])
  editor.zyl_setTheme(4)
  // This style has lines but no fills, so in another program the page behind the text is white.
  // The light colour used on the dark slide could not be read there.
  editor.zyl_addTable(1, 1, 'Table Lines 3')
  editor.zyl_enterText('cell')
  select(editor, 1)
  // Dark text colour of the theme.
  expect(copy(editor).html).toContain(';color:#15171c')
})

test.each([0, 4])('the text of a filled table from a document can be read on slides with theme %i', async theme => {
  const word = editorWithText('|')
  word.zyl_addTable(2, 3)
  word.zyl_setTableStyle('Table Filled Headers 1')
  word.zyl_enterText('head')
  word.zyl_selectAll()
  const copied = copy(word)
  const editor = await editorWithSlides(['One'])
  editor.zyl_setTheme(theme)
  await paste(editor, copied)
  const { table } = editor.presentation.slides[0]!.drawings.at(-1) as CTableFrame
  // For the second cell of each row, says whether its fill and its text are light; undefined
  // stands for no fill.
  const lights = table!.rows.map(({ cells: [, cell] }) => {
    const [paragraph] = cell!.content.content.filter(isParagraph)
    const context = surroundingsOf(paragraph)
    const colors = [shadingColor(getCellProps(cell!).Shd, context), letterColor(compiledMarkProps(paragraph!), context)]
    return colors.map(color => color && isLight(color))
  })
  // The header is light on dark, and the last row dark on light, whatever the theme. The middle
  // row has no fill, so its text depends on the slide and is light on theme 4.
  expect(lights).toEqual([
    [false, true],
    [undefined, theme === 4],
    [true, false],
  ])
})

test('a pasted table fits on the slide, however wide it was', async () => {
  const editor = await editorWithSlides(['One'])
  const { width } = editor.presentation.size
  // One width is relative, one far wider than the slide and one narrow, so both shrinking and
  // keeping a width are covered.
  const widths = ['100%', '900mm', '60mm']
  for (const stated of widths) {
    const cells = '<td>a</td><td>b</td>'
    await editor.pasteData(
      ClipboardDataType.HtmlElement,
      readHtml(`<table style="width:${stated}"><tr>${cells}</tr></table>`)!,
    )
  }
  const tables = editor.presentation.slides[0]!.drawings.slice(-widths.length)
  for (const { x, extX } of tables) {
    expect(x).toBeGreaterThan(0)
    expect(x + extX).toBeLessThan(width)
  }
})

test('a picture from a text that is higher than the slide becomes smaller and leaves the title free', async () => {
  const word = editorWithText('|')
  // The picture is 400 by 900 pixels, so its proportions are 4 to 9. These must survive the change
  // of size.
  const image = { src: 'a.png', Image: { width: 400, height: 900 } }
  word.document.runAction(0, () => insertPictures(drawingsOf(word.document)!, [image]))
  const copied = copy(word)
  const editor = await editorWithSlides(['One', 'text'])
  await paste(editor, copied)
  const { size, slides } = editor.presentation
  const [title, , picture] = slides[0]!.drawings.map(boxOf)
  const top = title!.y + title!.height
  const { y, width, height } = picture!
  // The picture starts where the title ends and leaves the same distance below. With a title
  // ending at 40 on a slide 190 high, it would be 190 - 80 = 110 high.
  expect([y, height, width / height].map(side => side.toFixed(2))).toEqual(
    [top, size.height - 2 * top, 4 / 9].map(side => side.toFixed(2)),
  )
})

test('pictures of copied slides are smaller if there are many, and very many slides have only their text', async () => {
  const createCanvas = vi.spyOn(platform, 'createCanvas')
  createCanvas.mockImplementation((width, height) => createTestCanvas(width, height) as unknown as HTMLCanvasElement)
  const { presentation } = await editorWithSlides(...Array.from({ length: 51 }, () => ['Title', 'text']))
  const paint = (count: number) => {
    createCanvas.mockClear()
    const pictures = slidesToHtml(presentation.slides.slice(0, count)).match(/<img /g)
    // Returns the number of pictures and the width of the largest canvas created for them.
    return [pictures?.length, Math.max(...createCanvas.mock.calls.map(([width]) => width))]
  }
  expect([paint(10), paint(40)]).toEqual([
    [10, 1280],
    [40, 287],
  ])
  // Slide 51 is beyond the limit, so no pictures are made and each slide contributes just its
  // title and text.
  expect(slidesToHtml(presentation.slides)).toBe('<p>Title</p><p>text</p>'.repeat(51))
})

test('slides with photos keep their look in another talk, also through the clipboard of a phone', async () => {
  platform.createCanvas = (width, height) => createTestCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async url => (await loadImage(url)) as unknown as HTMLImageElement
  const photo = (opacity: number): string => {
    const canvas = createTestCanvas(800, 600)
    const context = canvas.getContext('2d')
    const pixels = context.createImageData(800, 600)
    // Makes noise from a fixed start value, so each run gets the same pixels. Noise compresses
    // badly, which gives the photos a large amount of data.
    let noise = 1
    for (let i = 0; i < pixels.data.length; i++) {
      noise = (noise * 16807) % 2147483647
      // Every fourth byte is the opacity of a pixel. One photo is opaque and the other partly
      // transparent, which decides their format below.
      pixels.data[i] = i % 4 === 3 ? opacity : noise % 256
    }
    context.putImageData(pixels, 0, 0)
    return keepPictureData(canvas.toDataURL('image/png'))!
  }
  const ids = [photo(255), photo(100)]
  await new Promise<void>(done => imageLoader.load(ids, done))
  const editor = await editorWithSlides(['One'], ['Two'], ['Three'])
  const { presentation } = editor
  editor.zyl_setTheme(4)
  for (const [index, id] of ids.entries()) {
    setCurrentSlide(presentation, index)
    insertPicturesOnSlide(presentation, [id])
  }
  // Pictures on slides that were never shown are loaded when the slides are selected.
  imageLoader.clear()
  presentation.focus = 'thumbnails'
  selectPages(presentation, presentation.slides)
  // Copying needs the loaded pictures, so the test waits for those that the selection has
  // requested.
  await imageLoader.pending
  expect(await editor.zyl_Copy()).toBe(true)

  // Starts afresh, so the picture data must come from the clipboard and not from what the first
  // editor kept.
  resetEngine()
  const other = await editorWithSlides(['Other'])
  await other.zyl_Paste()
  expect(other.presentation.slides.map(slide => textsOf(slide)[0])).toEqual(['Other', 'One', 'Two', 'Three'])
  // The copied theme differs from the one here, so it arrives as a second master.
  expect(other.presentation.slideMasters).toHaveLength(2)
  const pictures = other.presentation.slides.flatMap(({ drawings }) =>
    drawings.filter(({ kind }) => kind === 'picture'),
  )
  const kinds = pictures.map(({ props }) => dataAddressOf(props.blipFill!.rasterImageId!)?.split(';')[0])
  // The opaque photo is sent as JPEG. The transparent one stays PNG, because JPEG has no opacity.
  expect(kinds).toEqual(['data:image/jpeg', 'data:image/png'])
})

test('cut slides are removed and can be pasted elsewhere', async () => {
  const editor = await editorWithSlides(['One', 'a'], ['Two', 'b'])
  const { presentation } = editor
  presentation.focus = 'thumbnails'
  const copied = copy(editor)
  // Cutting has two steps: the data is copied first, and the slide is removed afterwards. "Two" is
  // then current, so "One" comes back behind it.
  editor.completeCut()
  expect(presentation.slides).toHaveLength(1)
  await paste(editor, copied)
  expect(presentation.slides.map(slide => textsOf(slide)[0])).toEqual(['Two', 'One'])
})

test('slides that were copied with an earlier version can be pasted', async () => {
  const editor = await editorWithSlides(['One'], ['Two'])
  const { presentation } = editor
  // Builds the earlier payload by hand: a head with the kind and the slide size, then the slides,
  // encoded behind the prefix for presentations.
  const stream = new MemoryStream()
  writeHead(stream, 'Slides', presentation.size)
  stream.writeBytes(writeCopiedSlides(presentation, presentation.slides))
  await editor.pasteData(Internal, PayloadPrefix.ppt + encodeCountedBase64(stream.getData()))
  // Both slides follow the current one, which is the first, so the copies lie between the
  // originals.
  expect(presentation.slides.map(slide => textsOf(slide)[0])).toEqual(['One', 'One', 'Two', 'Two'])
})

describe('links to slides', () => {
  const names = ['Contents', 'A', 'B', 'C', 'D']

  /** Returns an editor whose slide A has a title with two links to slide C: one in the text, one on the drawing. */
  async function openPresentation(): Promise<PresentationEditor> {
    const editor = await editorWithSlides(...names.map(name => [name]))
    editor.zyl_goToSlide(1)
    select(editor, 0)
    // The drawing is selected but its text is not edited, so this link belongs to the drawing. The
    // number in the address counts from zero: 3 is slide C.
    editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide3' })
    const text = textOf(editor.drawings!.selectedDrawings[0]!)!
    editor.drawings!.activeText = editor.drawings!.selectedDrawings[0]
    selectAll(text)
    // Now all text is selected, so the second link goes into the paragraph.
    editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide3' })
    editor.presentation.focus = 'thumbnails'
    return editor
  }

  /** Returns the title of each slide, followed by the targets of the two links in its title: "A > C 3 > C 3". */
  function linksOf({ presentation }: PresentationEditor): readonly string[] {
    const nameOf = (slide: Slide): string => `${textsOf(slide)[0]}`
    const targetOf = (address = ''): string => {
      const target = slideOfLink(presentation, address)
      // An address that leads to no slide is returned as it is, so a link that was left behind
      // shows up in the comparison.
      return target ? ` > ${nameOf(target)} ${target.index}` : address
    }
    return presentation.slides.map(slide => {
      const [title] = slide.drawings
      const links = title!.getParagraphs!().flatMap(({ content }) => content.filter(isLink))
      return [
        nameOf(slide),
        ...links.map(({ address }) => targetOf(address)),
        targetOf(title!.props.nonVisual.cNvPr.hlinkClick?.id),
      ].join('')
    })
  }
  const isLink = (item: object): item is CHyperlinkContainer => item instanceof CHyperlinkContainer

  const copySlides = (editor: PresentationEditor, ...indexes: readonly number[]): CopiedData => {
    selectPages(
      editor.presentation,
      indexes.map(index => editor.presentation.slides[index]!),
    )
    return copy(editor)
  }

  test('lead to the same slides after cutting and pasting', async () => {
    const editor = await openPresentation()
    const before = linksOf(editor)
    expect(before[1]).toBe('A > C 3 > C 3')
    const copied = copySlides(editor, 1)
    editor.completeCut()
    // Makes the first slide current, so A returns to its old place between "Contents" and "B".
    editor.zyl_goToSlide(0)
    await paste(editor, copied)
    expect(linksOf(editor)).toEqual(before)
    // Cutting and pasting are two steps. The links must lead to C after both are undone and again
    // after both are redone, although C moves from 3 to 2 and back.
    editor.zyl_undo()
    editor.zyl_undo()
    expect(linksOf(editor)).toEqual(before)
    editor.zyl_redo()
    editor.zyl_redo()
    expect(linksOf(editor)).toEqual(before)
  })

  test('become ordinary text when their slide is deleted, until that is undone', async () => {
    const editor = await openPresentation()
    const isUnderlined = (): boolean => {
      const [title] = editor.presentation.slides[1]!.drawings
      return title!.getParagraphs!().some(paragraph => [...runsOf(paragraph)].some(({ pr }) => pr.Underline))
    }
    expect(isUnderlined()).toBe(true)
    editor.zyl_goToSlide(3)
    editor.zyl_removeSlides()
    // The underline has to go together with the link, or the title would still look like one.
    expect([linksOf(editor)[1], isUnderlined()]).toEqual(['A', false])
    editor.zyl_undo()
    expect([linksOf(editor)[1], isUnderlined()]).toEqual(['A > C 3 > C 3', true])
  })

  test('lead to their slide again when it was cut and is pasted elsewhere', async () => {
    const editor = await openPresentation()
    const copied = copySlides(editor, 3)
    editor.completeCut()
    expect(linksOf(editor)[1]).toBe('A')
    editor.zyl_goToSlide(0)
    await paste(editor, copied)
    const after = ['Contents', 'C', 'A > C 1 > C 1', 'B', 'D']
    expect(linksOf(editor)).toEqual(after)
    // A second copy of C goes behind the first. The links in A stay with the first copy at index
    // 1, because they already have a target again.
    await paste(editor, copied)
    expect(linksOf(editor)).toEqual(['Contents', 'C', 'C', 'A > C 1 > C 1', 'B', 'D'])
    // Takes back both pastes but not the cut, so the title of A is plain text once more.
    editor.zyl_undo()
    editor.zyl_undo()
    expect(linksOf(editor)[1]).toBe('A')
    editor.zyl_redo()
    expect(linksOf(editor)).toEqual(after)
  })

  test('that the user has removed do not come back with a second copy of their slide', async () => {
    const editor = await openPresentation()
    const copied = copySlides(editor, 3)
    editor.completeCut()
    // After the cut, D is the current slide, so C is pasted at the end with index 4.
    await paste(editor, copied)
    editor.zyl_goToSlide(1)
    select(editor, 0)
    // The drawing is selected, so its link is removed and the one in the text remains: "A > C 4"
    // has one target, not two.
    editor.zyl_removeHyperlink()
    const after = linksOf(editor)
    expect(after).toEqual(['Contents', 'A > C 4', 'B', 'D', 'C'])
    editor.zyl_goToSlide(4)
    editor.presentation.focus = 'thumbnails'
    await paste(editor, copied)
    // The second copy of C must leave the title of A alone. Restoring the links of the cut again
    // would bring back the one that was just removed.
    expect(linksOf(editor)).toEqual([...after, 'C'])
  })

  test('lead to the pasted copies of their slides, also in another presentation', async () => {
    const editor = await openPresentation()
    const copied = copySlides(editor, 1, 3)
    // The copies go behind D, to 5 and 6. The copied A must lead to the copied C at 6 and not to
    // the original at 3.
    editor.zyl_goToSlide(4)
    await paste(editor, copied)
    expect(linksOf(editor).slice(4)).toEqual(['D', 'A > C 6 > C 6', 'C'])
    const [onlyA, text] = [copySlides(editor, 1), 'A']

    resetEngine()
    const other = await editorWithSlides(['Other'], ['One more'])
    await paste(other, copied)
    // Here A and C are at 1 and 2, so the link gets the number 2. Its old number 3 belongs to "One
    // more".
    expect(linksOf(other)).toEqual(['Other', 'A > C 2 > C 2', 'C', 'One more'])
    await paste(other, onlyA)
    // A was pasted without C, and this presentation has no record of it, so both links are
    // dropped.
    expect(linksOf(other)[2]).toBe(text)
  })

  test('of a pasted drawing lead to the same slide, or are removed in another presentation', async () => {
    const editor = await openPresentation()
    editor.zyl_goToSlide(1)
    editor.presentation.focus = 'slide'
    select(editor, 0)
    const copied = copy(editor)
    editor.presentation.focus = 'thumbnails'
    copySlides(editor, 0)
    // Removing the first slide after copying moves C from 3 to 2. The link in the copied data has
    // to follow it when it is pasted.
    editor.completeCut()
    await paste(editor, copied)
    const linkOf = ({ presentation }: PresentationEditor) =>
      presentation.currentPage!.drawings.at(-1)!.props.nonVisual.cNvPr.hlinkClick?.id
    expect(slideOfLink(editor.presentation, linkOf(editor)!)?.index).toBe(2)
    resetEngine()
    // Four slides, so that number 3 exists here too. The link must not lead to this unrelated
    // slide.
    const other = await editorWithSlides(['Other'], ['One more'], ['More'], ['And more'])
    await paste(other, copied)
    expect(linkOf(other)).toBeUndefined()
  })
})

test('slides whose design is too large for the clipboard are pasted in the design of the other presentation', async () => {
  const editor = await editorWithSlides(['A', 'left'])
  const { presentation } = editor
  editor.zyl_setTheme(4)
  presentation.runAction(0, () => followLayout(presentation.slides[0]!, layoutOf(presentation, 'twoObj')))
  presentation.focus = 'thumbnails'
  const copied = copy(editor)
  // The copied data offers shorter variants as functions, which build them on demand. The last one
  // is taken here, and it has no design.
  const shorter = copied.shorterPayloads.at(-1)!()!
  expect(shorter.length).toBeLessThan(copied.internal!.length / 2)
  resetEngine()
  const other = await editorWithSlides(['Other'])
  await other.pasteData(Internal, shorter)
  // The slide finds a layout of the same kind in the design that is already here, so its text and
  // its empty second column are kept.
  expect(describeSlides(other.presentation)).toEqual(['Title and Content: Other | ', 'Two Content: A | left | '])
  expect(other.presentation.slideMasters).toHaveLength(1)
  other.zyl_undo()
  expect(other.presentation.slides).toHaveLength(1)
})

test.each([
  ['with its design', 'the same size', 254],
  ['with its design', 'another size', 338.667],
  ['without its design', 'another size', 338.667],
])(
  'a slide copied %s from slides of %s keeps its columns side by side where the layout has only one',
  async (design, _size, width) => {
    const editor = await editorWithSlides(['Two columns'])
    const { presentation } = editor
    editor.zyl_setSlideSize(width, presentation.size.height)
    editor.zyl_setTheme(4)
    const [slide] = presentation.slides
    presentation.runAction(0, () => {
      followLayout(slide!, layoutOf(presentation, 'twoObj'))
      // Fills the left column with text. The picture inserted below goes into the empty right
      // column.
      write(slide!.drawings[1], 'One\nTwo\nThree')
    })
    clearSelection(editor.drawings!)
    insertPicturesOnSlide(presentation, ['a.png'])
    presentation.focus = 'thumbnails'
    const copied = copy(editor)
    resetEngine()
    const other = await editorWithSlides(['Other', 'text'])
    const [master] = other.presentation.slideMasters
    const twoColumns = master!.layouts.indexOf(layoutOf(other.presentation, 'twoObj'))
    // Removes the layout with two columns from the target, outside the history. No layout is left
    // that has places for both the text and the picture.
    runWithoutHistory(() => masterLayouts.remove(master!, twoColumns))
    // The full data has the design and the shortest variant has not. Both have to give the same
    // arrangement once the formatting is merged.
    await other.pasteData(Internal, design === 'with its design' ? copied.internal! : copied.shorterPayloads.at(-1)!()!)
    other.zyl_SpecialPaste('mergeFormatting')
    const pasted = other.presentation.slides[1]!
    pasted.layOut()
    const [title, text, picture] = pasted.drawings.map(({ bounds }) => bounds)
    const edges = [0, text!.left, text!.right, picture!.left, picture!.right, other.presentation.size.width]
    // Lists the edges from left to right as they should be. If sorting changes nothing, the text
    // is completely left of the picture and both are within the slide.
    expect(edges).toEqual(edges.toSorted((a, b) => a - b))
    expect(Math.min(text!.top, picture!.top)).toBeGreaterThanOrEqual(title!.bottom)
  },
)

test('texts keep the default text style of their presentation when they or their slides are copied', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  // Sets a default text style of size 33 with italics. Text boxes take it up directly, as no
  // placeholder style comes before it.
  presentation.runAction(0, () => {
    const general = plainLines(33).copy()
    general.applyToLevel(0, new CParagraphProps({ DefaultRunPr: new CRunProps({ Italic: true }) }))
    presentationFields.defaultTextStyle.set(presentation, general.share())
    write(addTextBox(presentation), 'box')
  })
  editor.zyl_setTheme(4)
  // Leaves out placeholders, since their size comes from the design and not from the default
  // style.
  const boxes = ({ presentation: { slides } }: PresentationEditor) =>
    slides.flatMap(({ drawings }) => drawings.filter(drawing => !placeholderOf(drawing)))
  const sizes = (of: PresentationEditor) =>
    boxes(of).map(box => unscaledRunProps([...runsOf(box.getParagraphs!()[0]!)][0]!).FontSize)
  select(editor, 2)
  const box = copy(editor)
  presentation.focus = 'thumbnails'
  const slide = copy(editor)
  await paste(editor, slide)
  await paste(editor, box)
  expect(sizes(editor)).toEqual([33, 33, 33])
  const [original, ...copies] = boxes(editor).map(({ props }) => props.txBody!.props.lstStyle)
  // Within the same presentation the default style still applies, so the copies must not get a
  // list style that the original does not have.
  for (const style of copies) expect(style).toEqual(original)
  resetEngine()
  const other = await editorWithSlides(['Other'])
  await paste(other, slide)
  const titles = other.presentation.slides.map(({ drawings }) => runsOf(drawings[0]!.getParagraphs!()[0]!))
  // The title of the pasted slide is italic through its old default style, while the title that
  // was here before stays upright.
  expect(titles.map(([run]) => unscaledRunProps(run!).Italic ?? false)).toEqual([false, true])
  await paste(other, box)
  expect(sizes(other)).toEqual([33, 33])
  const word = editorWithText('|')
  await word.pasteData(Internal, box.internal!)
  const [graphic] = allDrawings(word.document).map(graphicOf)
  // A text document has no such default style, so the size has to travel with the copied box.
  expect(unscaledRunProps([...runsOf(graphic!.getParagraphs!()[0]!)][0]!).FontSize).toBe(33)
})

test('white text in a copied shape stays white, although the default text of its presentation is dark', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  presentation.runAction(0, () => {
    const general = plainLines(33).copy()
    const dark = new CRunProps({ Unifill: solidFillFromRgb(0, 0, 0) })
    // The presentation's default is black text, while the rectangle shows its letters in white. A
    // copy that takes over the default must not let it win over the white.
    general.applyToLevel(0, new CParagraphProps({ DefaultRunPr: dark }))
    presentationFields.defaultTextStyle.set(presentation, general.share())
  })
  editor.AddShapeOnCurrentPage('rect')
  const shape = presentation.slides[0]!.drawings.at(-1)!
  write(shape, 'text')
  const copied = copy(editor)
  const other = await editorWithSlides(['Other'])
  await paste(other, copied)
  const word = editorWithText('|')
  await word.pasteData(Internal, copied.internal!)
  // Compares the original with the copy in another presentation and the copy in a text document.
  const copies = [other.presentation.slides[0]!.drawings.at(-1)!, ...allDrawings(word.document).map(graphicOf)]
  const white = [255, 255, 255]
  expect([shape, ...copies].map(drawing => paintedColor(drawing!))).toEqual([white, white, white])
})

describe('layouts of pasted slides', () => {
  test('come back if cutting the only slide with them has removed them', async () => {
    const editor = await editorWithSlides(['One'], ['Two'])
    const { presentation } = editor
    const layout = layoutOf(presentation, 'twoObj')
    presentation.runAction(0, () => {
      // A layout that is not preserved disappears together with the last slide that uses it.
      pageFields.preserve.set(layout, false)
      followLayout(presentation.slides[1]!, layout)
    })
    const before = describeSlides(presentation)
    presentation.focus = 'thumbnails'
    selectPages(presentation, [presentation.slides[1]!])
    const copied = copy(editor)
    editor.completeCut()
    expect(layoutOf(presentation, 'twoObj')).toBeUndefined()
    await paste(editor, copied)
    expect([describeSlides(presentation), presentation.slideMasters.length]).toEqual([before, 1])
    // The slide must use the layout that is listed in the master, and not a separate copy of it.
    expect(presentation.slides[1]!.layout).toBe(layoutOf(presentation, 'twoObj'))
  })

  test('are those with the same placeholder positions, if several have the same name', async () => {
    const editor = await editorWithSlides(['One'])
    const { presentation } = editor
    const [master] = presentation.slideMasters
    const second = copyLayout(layoutOf(presentation, 'obj'))
    // Moves the first placeholder of the copied layout. Its name is still that of the original, so
    // the position is the difference that can be recognised.
    transformFields.offY.set(second.drawings[0]!, 120)
    presentation.runAction(0, () => {
      masterLayouts.insert(master!, master!.layouts.length, [second])
      followLayout(presentation.slides[0]!, second)
    })
    presentation.focus = 'thumbnails'
    await paste(editor, copy(editor))
    // Both the original slide and its copy have to use the second layout. A search by name alone
    // could find the first one.
    expect(presentation.slides.map(({ layout }) => layout)).toEqual([second, second])
  })
})

test('interrupted lists keep their numbers on slides, and text without a font gets the usual one', async () => {
  const editor = await editorWithSlides(['One'])
  // The second item has two paragraphs, so "c" interrupts the list. It has no number, and "d" must
  // continue with 5.
  const list = '<ol start=3><li>a<li><p>b</p><p>c</p><li>d<li>e</ol>'
  // The same list is pasted once as text and once inside a table cell, because the two end up in
  // different drawings.
  const html = readHtml(`${list}<table><tr><td style="border:1px solid">${list}</table>`)!
  await editor.pasteData(ClipboardDataType.HtmlElement, html)
  const [, , ...pasted] = editor.presentation.slides[0]!.drawings
  const texts = pasted.map(drawing => drawing.getParagraphs!())
  const numbers = texts.map(paragraphs => paragraphs.map(paragraph => findBullet(paragraph)?.number))
  expect(numbers).toEqual([
    [3, 4, undefined, 5, 6],
    [3, 4, undefined, 5, 6],
  ])
  // `+mn-lt` stands for the theme's font for body text, so the text follows the theme instead of
  // naming a fixed font.
  expect(texts.map(([first]) => compiledProps(first!).TextPr.RFonts.Latin?.Name)).toEqual(['+mn-lt', '+mn-lt'])
})

test('further paragraphs of a list item are below its text without a bullet, also in a text with bullets', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const [, box] = editor.presentation.slides[0]!.drawings
  editor.drawings!.activeText = box
  selectAll(textOf(box!)!)
  const html = '<ul><li><p>a</p><p>b</p><ul><li><p>c</p><p><br></p><p>d</p></ul><p>e</p></ul><p>f'
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
  // Drops empty paragraphs, such as the one from the line break, so that the letters "a" to "f"
  // match the list by position.
  const paragraphs = box!.getParagraphs!().filter(paragraph => getText(paragraph).trim() !== '')
  const withBullet = paragraphs.filter(paragraph => findBullet(paragraph) !== undefined)
  // "f" is an ordinary paragraph of the page and takes the bullet of the text it is pasted into.
  // "b", "d" and "e" continue an item and get none.
  expect(withBullet.map(paragraph => getText(paragraph).trim())).toEqual(['a', 'c', 'f'])
  const [a, b, c, d, e] = paragraphs.map(paragraph => {
    const { ParaPr, TextPr } = compiledProps(paragraph)
    return [Math.round(ParaPr.Ind.Left ?? 0), TextPr.FontSize]
  })
  // "b" and "e" belong to the outer item and share its indent and size. "d" belongs to the inner
  // one and must match "c".
  expect([b, d, e]).toEqual([a, c, a])
})

test('an interrupted list in a text box of a document keeps its numbers on a slide', async () => {
  const word = editorWithText('|')
  word.zyl_enterText('x')
  word.AddShapeOnCurrentPage('textRect')
  const manager = drawingsOf(word.document)!
  const [box] = manager.owner.getDrawings()
  selectOnly(manager, box!)
  // Editing starts inside the box, so the list is pasted into it and not into the text of the
  // document.
  startTextEditOfSelection(manager)
  await word.pasteData(ClipboardDataType.HtmlElement, readHtml('<ol><li><p>a</p><p>b</p><li>c</ol>')!)
  // Selects the box as a drawing again, so that the copy contains the shape and not just the text
  // in it.
  selectOnly(manager, box!)
  const copied = copy(word)
  const editor = await editorWithSlides(['One'])
  await paste(editor, copied)
  const pasted = editor.presentation.currentPage!.drawings.at(-1)!.getParagraphs!()
  // "b" continues the first item without a number, and "c" has to be 2. Starting a new list after
  // the interruption would give 1.
  expect(pasted.slice(0, 3).map(paragraph => findBullet(paragraph)?.number)).toEqual([1, undefined, 2])
})
