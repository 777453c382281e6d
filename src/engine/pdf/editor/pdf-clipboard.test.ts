/*
 * Checks copying, cutting and pasting on PDF pages from end to end. Each test builds a small file
 * in memory, opens it in an editor, selects or adds an object, and takes its clipboard content
 * with `copy`. It then pastes with `pasteData`, which must be awaited, and looks at the objects of
 * the pages, often after undoing or after saving and reopening. The size of the viewer and the
 * point of a long press decide where a paste goes, so many tests set them just before it.
 */
import { createCanvas, ImageData, loadImage } from '@napi-rs/canvas'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType, CopiedData } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { groupSelection } from '../../common/drawing/control/commands/group-commands'
import { newDrawingStep } from '../../common/drawing/control/commands/pasted-copies'
import { ensureTextTarget } from '../../common/drawing/control/text/text-editing'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { clearSelection, selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { imageLoader } from '../../common/images/image-loader'
import { selectAll, setSelectedRange } from '../../word/blocks/container-selection'
import { editorWith as editorWithText } from '../../word/editor/word-editor.test-model'
import { findBullet } from '../../word/text/layout/list-marker-layout'
import { compiledProps } from '../../word/text/paragraph/compiled-props'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { plainTextOf } from '../../common/clipboard/plain-text'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { mappedBy } from '../annotations/moved-picture'
import { activateObject } from '../document/active-object'
import { turnInMillimetres, turnOf } from '../document/page-transforms'
import { addShape } from '../drawings/insert-drawings'
import { addImages } from '../drawings/insert-pictures'
import { cornerAsShown } from '../drawings/turned-drawings'
import { FormUser, textForm } from '../forms/form.test-model'
import { pdfOf } from '../module/pdf-files.test-model'
import { copyCode } from './copy-code'
import type { PdfEditor } from './pdf-editor'

// Gives each test a fresh engine, and canvases from a library, because the tests don't run in a
// browser.
beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})
// The stubbed `ImageData` and the spy on the shared `imageLoader` would otherwise stay in place
// for later tests.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const { Text, Html, Internal, Image } = ClipboardDataType

/**
 * Copies the selection as the given kinds, which are flags joined by `|`. The code for copying has
 * to be loaded first, because `fillCopyData` is synchronous and can't wait for it.
 */
async function copy(editor: PdfEditor, kinds: number = Text | Html | Internal): Promise<CopiedData> {
  await copyCode.load()
  const copied = new CopiedData()
  editor.fillCopyData(copied, kinds)
  return copied
}

/**
 * Looks at the first page only. Drawings are listed in the order in which they were added, which
 * the tests rely on when they take them apart by position.
 */
const drawingsOf = ({ document }: PdfEditor) => document.pages[0]!.objects.drawings.map(({ drawing }) => drawing!)
/**
 * Gives one text for each drawing, and an empty one for a drawing without paragraphs. Trimming
 * removes the line break at the end.
 */
const textOf = (editor: PdfEditor) =>
  drawingsOf(editor).map(drawing => plainTextOf(drawing.getParagraphs?.() ?? []).trim())

// Nothing is being edited at first, so that the text gets a box of its own. That box is then the
// edited text, and the second paste goes into it instead of adding another one.
test('text can be pasted as a new text box, and cut and pasted from there', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.pasteData(Text, 'Some words')
  expect(textOf(editor)).toEqual(['Some words'])
  selectAll(getEditedText(editor.drawings)!)
  expect(editor.canCopy()).toBe(true)
  const copied = await copy(editor)
  expect(copied.text).toBe('Some words')
  editor.completeCut()
  // Cutting all of the text leaves the empty box on the page.
  expect(textOf(editor)).toEqual([''])
  await editor.pasteData(Internal, copied.internal!)
  expect(textOf(editor)).toEqual(['Some words'])
  // Three steps bring back the empty page: the second paste, the cut, and the first paste, which
  // added the box and its text together.
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect(drawingsOf(editor)).toEqual([])

  await editor.pasteData(Text, 'one\ntwo')
  const text = getEditedText(editor.drawings)!
  // Selects the first paragraph within itself, and then makes the range from paragraph 0 to
  // paragraph 0 the selection of the whole text.
  text.content[0]!.selectAll(1)
  setSelectedRange(text, 0, 0)
  const { internal } = await copy(editor)
  editor.completeCut()
  expect(textOf(editor)).toEqual(['two'])
  await editor.pasteData(Internal, internal!)
  // The line break shows that "one" is a paragraph of its own again. If the end of the paragraph
  // were lost on the way, the result would be "onetwo".
  expect(textOf(editor)).toEqual(['one\r\ntwo'])
})

// The content comes from a text document, so that its payload takes the path through
// `readForPaste` and not the one for HTML.
test('text with a picture between its paragraphs is pasted as one text box and the picture', async () => {
  const word = editorWithText('|')
  const picture = `<img src="${createCanvas(10, 10).toDataURL('image/png')}">`
  const copyText = async (html: string): Promise<string> => {
    await word.pasteData(ClipboardDataType.HtmlElement, readHtml(html)!)
    // Selecting everything also prepares the next call, whose content then replaces what this one
    // has pasted.
    word.zyl_selectAll()
    const copied = new CopiedData()
    word.fillCopyData(copied, Internal)
    return copied.internal!
  }
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.pasteData(Internal, await copyText(`<p>${picture}</p>`))
  // The paragraph around the picture has no text, so no text box is added for it.
  expect(drawingsOf(editor).map(({ kind }) => kind)).toEqual(['picture'])
  editor.zyl_undo()
  await editor.pasteData(
    Internal,
    await copyText(`<p>before</p><p>${picture}</p><ol><li>after<ol><li>inner</li></ol></li></ol>`),
  )
  expect(drawingsOf(editor).map(({ kind }) => kind)).toEqual(['shape', 'picture'])
  const paragraphs = drawingsOf(editor)[0]!.getParagraphs!()
  // The paragraph that held the picture stays as an empty one, because only empty paragraphs at
  // the end are cut off.
  expect(paragraphs.map(paragraph => getText(paragraph).trim())).toEqual(['before', '', 'after', 'inner'])
  // A set of size 1 means that all paragraphs have the same font size, whether they were in a list
  // or not.
  expect(new Set(paragraphs.map(paragraph => compiledProps(paragraph).TextPr.FontSize)).size).toBe(1)
  expect(findBullet(paragraphs.at(-1)!)).toBeDefined()
  editor.zyl_undo()
  expect(drawingsOf(editor)).toEqual([])
})

test.each([
  ['texts', () => '<p>note</p>'],
  ['tables', () => '<table><tr><td>a</td></tr></table>'],
  ['pictures', () => `<img src="${createCanvas(100, 80).toDataURL('image/png')}">`],
])('%s that are pasted several times do not cover each other', async (_name, html) => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  for (let i = 0; i < 3; i++) {
    // Without this, the second text would go into the box of the first one, which is still being
    // edited.
    clearSelection(editor.drawings)
    await editor.pasteData(Html, readHtml(html())!)
  }
  // Places are rounded to a tenth of a millimetre, so that drawings at the same place give the
  // same text and the set becomes smaller than 3.
  const places = drawingsOf(editor).map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`)
  expect([places.length, new Set(places).size]).toEqual([3, 3])
})

test('text is pasted at the point of a long press, unless that has left the screen', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({}, {})).save()))
  const { viewer, document } = editor
  const boxes = () => document.pages.map(({ objects }) => objects.drawings.length)
  // This height shows the second page with the pressed point. The later height of 300 doesn't, and
  // the text then goes to the first page.
  viewer.size = { width: 400, height: 1000 }
  editor.longPressPoint = { page: 1, x: 60, y: 30 }
  await editor.pasteData(Text, 'Some words')
  expect(boxes()).toEqual([0, 1])
  const { x, extX, y, extY } = document.pages[1]!.objects.drawings[0]!.drawing!
  // The middle of the box is compared with the point. The precision 0 allows a difference of 0.5,
  // and -1 allows 5, because the height of the box depends on its text.
  expect([x + extX / 2, y + extY / 2]).toEqual([expect.closeTo(60, 0), expect.closeTo(30, -1)])
  editor.zyl_undo()
  viewer.size = { width: 400, height: 300 }
  await editor.pasteData(Text, 'Some words')
  expect(boxes()).toEqual([1, 0])
})

test.each([0, 90, 180, 270])(
  'a second text box is shown to the right of the first one and below it, on a page turned by %i°',
  async turn => {
    const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn })).save()))
    editor.viewer.size = { width: 2000, height: 2000 }
    const page = editor.document.pages[0]!
    // Long presses are given in coordinates of the unturned page. The inverse turn finds the point
    // that is shown at (20, 40), so that all four cases start at the same place on the screen.
    const nearLeftEdge = turnInMillimetres(page).inverse()!
    editor.longPressPoint = { page: 0, x: nearLeftEdge.mapX(20, 40), y: nearLeftEdge.mapY(20, 40) }
    for (let i = 0; i < 2; i++) {
      clearSelection(editor.drawings)
      await editor.pasteData(Text, 'note')
    }
    // Corners are compared as they are shown. On a page turned by 90°, a step to the right and
    // down on the screen has another direction in the coordinates of the page.
    const [first, second] = drawingsOf(editor).map(drawing => cornerAsShown(drawing, page))
    expect([second!.x - first!.x, second!.y - first!.y]).toEqual([
      expect.closeTo(newDrawingStep),
      expect.closeTo(newDrawingStep),
    ])
  },
)

test.each(['drawing', 'annotation'])('a copied %s is pasted at the point of a long press', async kind => {
  const file = await pdfOf({}, {})
  annotate(file, 'Square', { Rect: [10, 10, 50, 50] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { viewer, document, drawings } = editor
  // A new shape is selected when it is added, so `copy` finds it without a further step. The
  // annotation has to be selected first.
  if (kind === 'drawing') addShape(document, 'rect')
  else selectDrawing(drawings, allAnnotations(editor)[0]!.drawing!, 0)
  const { internal } = await copy(editor, Internal)
  viewer.size = { width: 400, height: 1000 }
  editor.longPressPoint = { page: 1, x: 60, y: 70 }
  await editor.pasteData(Internal, internal!)
  const { annotations, drawings: shapes } = document.pages[1]!.objects
  // The second page was empty, so the pasted object is the only one in the two lists. Bounds of
  // page objects are in points, while the long press is in millimetres.
  const { left, top, right, bottom } = [...annotations, ...shapes][0]!.bounds
  const middle = [(left + right) / 2, (top + bottom) / 2].map(length => Math.round(length * millimetresPerPoint))
  expect(middle).toEqual([60, 70])
  await editor.pasteData(Internal, internal!)
  // The lists were taken before the second paste. They contain its object too, because the page
  // changes them in place.
  const places = [...annotations, ...shapes].map(({ bounds }) => Math.round(bounds.left))
  expect(new Set(places).size).toBe(2)
})

test.each(['drawing', 'annotation', 'table'])(
  'a copied %s is pasted on the page of the selected object',
  async kind => {
    const file = await pdfOf({}, {})
    annotate(file, 'Square', { Rect: [10, 310, 50, 350] })
    const editor = await openInEditor(new Uint8Array(await file.save()))
    const { viewer, document, drawings } = editor
    if (kind === 'annotation') selectDrawing(drawings, allAnnotations(editor)[0]!.drawing!, 0)
    else addShape(document, 'rect')
    const { internal } = await copy(editor, Internal)
    const objects = () => document.pages.map(page => page.objects.annotations.length + page.objects.drawings.length)
    const before = objects()
    const paste = () => {
      return kind === 'table'
        ? editor.pasteData(Html, readHtml('<p>Sums</p><table><tr><td>a</td></tr></table>')!)
        : editor.pasteData(Internal, internal!)
    }
    // Both pages fit into this height, so that visibility alone can't decide which page is used.
    // Each smaller height below takes one more reason for the second page away.
    viewer.size = { width: 400, height: 1200 }
    // The other page is visible too, and was pressed before.
    viewer.usedPage = document.pages[0]
    addShape(document, 'rect', document.pages[1])
    expect(viewer.currentPage).toBe(1)
    await paste()
    // The second page had no objects. With the added shape and one copy it has 2, and with the
    // shape, the text "Sums" and its table it has 3.
    expect(objects()).toEqual([before[0], kind === 'table' ? 3 : 2])
    // Half of the page is visible, with the selected object. Only copies of objects are still pasted there.
    viewer.size = { width: 400, height: 900 }
    expect(viewer.currentPage).toBe(0)
    await paste()
    // The first page is the current one now, and the text and the table go there as two objects.
    // Copies of objects still follow the selected object to the second page.
    expect(objects()).toEqual(kind === 'table' ? [before[0]! + 2, 3] : [before[0], 3])
    editor.zyl_undo()
    // The selected object is no longer visible.
    viewer.size = { width: 400, height: 560 }
    await paste()
    // The count depends on the kind, as a table brings its text along and the others add one
    // object. It only matters that the first page got more.
    expect(objects()[0]).toBeGreaterThan(before[0]!)
  },
)

test.each(['drawing', 'annotation'])('a copied %s is scrolled into view when it is pasted', async kind => {
  const file = await pdfOf({})
  annotate(file, 'Square', { Rect: [10, 300, 50, 350] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { viewer, document, drawings } = editor
  if (kind === 'annotation') selectDrawing(drawings, allAnnotations(editor)[0]!.drawing!, 0)
  else addShape(document, 'rect')
  const { internal } = await copy(editor, Internal)
  // The spy still scrolls. The first paste lands in the visible part and needs no scrolling, and
  // the second one lands outside it after the view was moved.
  const scrollTo = vi.spyOn(viewer, 'scrollTo')
  viewer.size = { width: 400, height: 600 }
  await editor.pasteData(Internal, internal!)
  expect(scrollTo).not.toHaveBeenCalled()
  viewer.scroll = { x: 0, y: 500 }
  await editor.pasteData(Internal, internal!)
  expect(scrollTo).toHaveBeenCalledOnce()
})

test.each(['drawing', 'annotation'])(
  'wide copies of one %s stay on a rotated page and beside each other',
  async kind => {
    const file = await pdfOf({ turn: 90 })
    annotate(file, 'Square', { Rect: [10, 10, 210, 50] })
    const editor = await openInEditor(new Uint8Array(await file.save()))
    editor.viewer.size = { width: 2000, height: 2000 }
    if (kind === 'annotation') selectDrawing(editor.drawings, allAnnotations(editor)[0]!.drawing!, 0)
    else await editor.pasteData(Html, readHtml(`<img src="${createCanvas(200, 20).toDataURL('image/png')}">`)!)
    const { internal } = await copy(editor, Internal)
    const pasteAt = async (x: number, y: number) => {
      editor.longPressPoint = { page: 0, x, y }
      await editor.pasteData(Internal, internal!)
      // A pasted object is selected, so its bounds can be read from the selection for drawings and
      // annotations alike.
      return editor.drawings.selectedDrawings[0]!.bounds
    }
    const corner = await pasteAt(1, 1)
    // Centred at (1, 1), the wide object would reach beyond the left and top edges. It is moved
    // until its corner is at the corner of the page.
    expect([corner.left, corner.top]).toEqual([expect.closeTo(0, 0), expect.closeTo(0, 0)])
    const { width } = editor.document.pages[0]!
    const [first, second] = [await pasteAt(500, 60), await pasteAt(500, 60)]
    // A point at 500 mm is beyond the right edge, so both copies end at that edge. They can then
    // only be kept apart along the other direction, which is checked below.
    expect([first.right, second.right]).toEqual(Array(2).fill(expect.closeTo(width * millimetresPerPoint, 0)))
    // On the screen, the second one is to the right of the first one.
    expect(second.top).toBeLessThan(first.top - 1)
  },
)

test.each([
  [0, 90],
  [90, 0],
  [270, 90],
  [180, 180],
])('a drawing that is copied from a page turned by %i° is upright on one turned by %i°', async (from, to) => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn: from }, { turn: to })).save()))
  editor.viewer.size = { width: 1000, height: 3000 }
  addShape(editor.document, 'rect')
  const { internal } = await copy(editor, Internal)
  editor.longPressPoint = { page: 1, x: 60, y: 70 }
  await editor.pasteData(Internal, internal!)
  const { rot, bounds } = editor.document.pages[1]!.objects.drawings[0]!.drawing!
  // The drawing is turned against the page to look upright: on a page turned by 90° it has 270°,
  // and on an unturned one `% 360` makes 0 of 360.
  expect((rot * 180) / Math.PI).toBeCloseTo((360 - to) % 360)
  // The sum of two opposite edges is twice the middle, so 120 and 140 stand for the pressed point
  // (60, 70).
  expect([bounds.left + bounds.right, bounds.top + bounds.bottom]).toEqual([expect.closeTo(120), expect.closeTo(140)])
})

// Unlike a shape, an ink annotation has its lines stored as points. These have to be turned
// themselves for the signature to look the same on the other page.
test.each([
  [0, 90],
  [90, 270],
  [180, 0],
])('a signature that is copied from a page turned by %i° looks the same on one turned by %i°', async (from, to) => {
  const file = await pdfOf({ turn: from }, { turn: to })
  annotate(file, 'Ink', { Rect: [10, 10, 110, 60], InkList: [[10, 10, 110, 60]] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  selectDrawing(editor.drawings, allAnnotations(editor)[0]!.drawing!, 0)
  const { internal } = await copy(editor, Internal)
  editor.viewer.size = { width: 1000, height: 3000 }
  editor.longPressPoint = { page: 1, x: 60, y: 70 }
  await editor.pasteData(Internal, internal!)
  const [original, pasted] = allAnnotations(editor).map(({ page, props: { inkPaths, rect } }) => {
    // Each line is mapped by the turn of its own page. Only the differences between its ends are
    // compared, because the copy is at another place. Their signs would reveal a mirrored line,
    // which width and height can't.
    const [x = 0, y = 0, otherX = 0, otherY = 0] = mappedBy(inkPaths![0]!, turnOf(page!))
    const [left = 0, top = 0, right = 0, bottom = 0] = mappedBy(rect!, turnOf(page!))
    return [otherX - x, otherY - y, Math.abs(right - left), Math.abs(bottom - top)].map(Math.round)
  })
  expect(pasted).toEqual(original)
})

test.each([0, 90, 180, 270])(
  'the icon of a pasted note is at the point of a long press, but on the page, turned by %i°',
  async turn => {
    const file = await pdfOf({ turn })
    annotate(file, 'Text')
    const editor = await openInEditor(new Uint8Array(await file.save()))
    const { viewer, document } = editor
    // A note has no drawing that could be selected. It is copied as the active object of the
    // document instead.
    activateObject(document, allAnnotations(editor)[0]!)
    const { internal } = await copy(editor, Internal)
    viewer.size = { width: 2000, height: 2000 }
    const pasteAt = async (x: number, y: number) => {
      // Points are given in the unit of the file here and converted for the long press, so that
      // they can be compared with the bounds directly.
      editor.longPressPoint = { page: 0, x: x * millimetresPerPoint, y: y * millimetresPerPoint }
      await editor.pasteData(Internal, internal!)
      return allAnnotations(editor).at(-1)!.bounds
    }
    const free = await pasteAt(200, 150)
    // Twice the middle of the icon, so 400 and 300 belong to the point (200, 150).
    expect([free.left + free.right, free.top + free.bottom]).toEqual([expect.closeTo(400), expect.closeTo(300)])
    // At two opposite corners of the page, an icon centred on the point would be partly outside.
    // It has to be moved inwards, with a tolerance of 0.1 points.
    const { width, height } = document.pages[0]!
    for (const [x, y] of [
      [0, 0],
      [width, height],
    ] as const) {
      const { left, top, right, bottom } = await pasteAt(x, y)
      expect([Math.min(left, top) > -0.1, right < width + 0.1, bottom < height + 0.1]).toEqual([true, true, true])
    }
  },
)

test.each(['copied', 'chosen'])(
  'large pictures that were %s together do not cover each other or leave the page',
  async way => {
    const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
    const address = createCanvas(100, 80).toDataURL('image/png')
    // Each picture is in a paragraph of its own and wider than the page, so that it has to be made
    // smaller before three of them fit.
    if (way === 'copied') await editor.pasteData(Html, readHtml(`<p><img width="900" src="${address}">`.repeat(3))!)
    else {
      // Pictures chosen on the device have no width from HTML. Their natural size is replaced with
      // one that is too large for the page.
      vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width: 1000, height: 800 })
      addImages(editor.document, [address, address, address])
    }
    const boxes = drawingsOf(editor).map(({ bounds }) => bounds)
    // Compares each box with the later ones, which covers every pair once. Boxes that only touch
    // don't count, because the comparisons are strict.
    const covered = boxes.filter(({ left, top, right, bottom }, i) =>
      boxes.slice(i + 1).some(by => by.left < right && by.right > left && by.top < bottom && by.bottom > top),
    )
    expect([boxes.length, covered]).toEqual([3, []])
    const { width, height } = editor.document.pages[0]!
    // Bounds of drawings are in millimetres, but the size of a page is in points.
    expect(Math.max(...boxes.map(({ right }) => right))).toBeLessThan(width * millimetresPerPoint + 0.1)
    expect(Math.max(...boxes.map(({ bottom }) => bottom))).toBeLessThan(height * millimetresPerPoint + 0.1)
  },
)

test.each([0, 90])('a pasted banner is as wide as the page, which is turned by %i°', async turn => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn, size: [400, 300] })).save()))
  await editor.pasteData(
    Html,
    readHtml(`<img width="900" height="9" src="${createCanvas(90, 1).toDataURL('image/png')}">`)!,
  )
  // The page is 400 by 300 points. Turned by 90°, it is shown with a width of 300, and the banner
  // has to fit that width and not the stored one.
  expect(drawingsOf(editor)[0]!.extX / millimetresPerPoint).toBeCloseTo(turn === 0 ? 400 : 300)
})

test('a table is pasted below its text, or as text into a text box', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  const html = () => readHtml('<p>Days</p><table><tr><td>Monday</td><td>Lake</td></tr></table>')!
  await editor.pasteData(Html, html())
  const [text, table] = drawingsOf(editor)
  // The text comes first in the list and the table after it. The table starts below the lower edge
  // of the text box.
  expect([text!.kind, table!.kind, table!.y > text!.y + text!.extY]).toEqual(['shape', 'tableFrame', true])
  const reopened = await openInEditor(await editor.writeFile())
  expect(textOf(reopened)).toEqual(textOf(editor))
  editor.zyl_undo()
  expect(drawingsOf(editor)).toEqual([])
  // The new text box is being edited, so the same content now becomes text in it, and the cells of
  // the table turn into paragraphs.
  editor.AddShapeOnCurrentPage('textRect')
  await editor.pasteData(Html, html())
  // Splitting at any white space keeps the check independent of what separates the paragraphs.
  expect(textOf(editor).map(shown => shown.split(/\s+/))).toEqual([['Days', 'Monday', 'Lake']])
})

test('a table and a picture are pasted below their text on a rotated page, too', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn: 90 })).save()))
  editor.viewer.size = { width: 1000, height: 1000 }
  const picture = `<img src="${createCanvas(100, 80).toDataURL('image/png')}">`
  await editor.pasteData(Html, readHtml(`<p>Days</p><table><tr><td>Monday</td></tr></table><p>${picture}</p>`)!)
  // Tables are inserted before drawings, which gives this order. What is shown as downwards on
  // this page is towards larger x in its own coordinates, so left and right edges are compared.
  const [text, table, photo] = drawingsOf(editor).map(({ bounds }) => bounds)
  // The left edge of the page is shown at the top.
  expect(table!.left).toBeGreaterThan(text!.right)
  expect(photo!.left).toBeGreaterThan(table!.right)
  expect(photo!.right).toBeLessThan(editor.document.pages[0]!.width * millimetresPerPoint + 0.1)
})

test.each([0, 90])('a high table that is pasted onto a page with a rotation of %i° ends on it', async turn => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ turn })).save()))
  // The turned page is shown with its width as its height, and gets fewer rows for that reason.
  await editor.pasteData(Html, readHtml(`<table>${'<tr><td>a</td></tr>'.repeat(turn === 0 ? 25 : 15)}</table>`)!)
  // The bounds enclose the table as it is turned, so they can be compared with the unturned size
  // of the page in both cases.
  const { left, top, right, bottom } = drawingsOf(editor)[0]!.bounds
  const { width, height } = editor.document.pages[0]!
  expect(Math.min(left, top)).toBeGreaterThan(-0.1)
  expect(right).toBeLessThan(width * millimetresPerPoint + 0.1)
  expect(bottom).toBeLessThan(height * millimetresPerPoint + 0.1)
})

test('text that is pasted into a free text is saved completely, also for other programs', async () => {
  const file = await pdfOf({})
  annotate(file, 'FreeText', { Contents: '(Free)', DA: '(0 g /Helv 12 Tf)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [remark] = allAnnotations(editor)
  selectDrawing(editor.drawings, remark!.drawing!, 0)
  // Starts editing the text of the annotation. Otherwise the paste would add a text box to the
  // page.
  ensureTextTarget(editor.drawings)
  // A link, an escaped character and words written from right to left are the parts that could get
  // lost or reordered on the way to the file.
  await editor.pasteData(Html, readHtml('<p>See <a href="https://example.org">שלום &amp; more</a> here</p>')!)
  const [read] = await readByOtherLibrary(await editor.writeFile())
  // The file stores the text twice, plain and with formatting, and both forms have to agree.
  // "Free" and "See" are joined because the first pasted paragraph continues the existing one.
  expect([read!.contentsObj.str, read!.richText?.str.trim()]).toEqual(Array(2).fill('FreeSee שלום & more here'))
})

test('a copied drawing is pasted slightly beside the original, or at the same place in another file', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.AddShapeOnCurrentPage('ellipse')
  const [shape] = drawingsOf(editor)
  selectDrawing(editor.drawings, shape!, 0)
  // Moves the shape away from where new shapes are added. Otherwise, finding it at the same place
  // in the other file would prove nothing.
  moveSelectionBy(editor.drawings, 30, 40)
  const { internal, html } = await copy(editor)
  // Other programs get a picture.
  expect(html).toContain('<img ')
  await editor.pasteData(Internal, internal!)
  const [, second] = drawingsOf(editor)
  // The copy has the size and geometry of the shape, and is further to the right because the shape
  // is still there.
  expect([second!.x > shape!.x, second!.extX, second!.props.spPr.geometry?.preset]).toEqual([
    true,
    shape!.extX,
    'ellipse',
  ])
  editor.zyl_undo()
  expect(drawingsOf(editor)).toEqual([shape])
  const other = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await other.pasteData(Internal, internal!)
  const [pasted] = drawingsOf(other)
  // The other file has no drawing at this place, so the copy gets it without a step aside.
  expect(pasted!.x).toBeCloseTo(shape!.x, 3)
  expect(pasted!.y).toBeCloseTo(shape!.y, 3)
})

test('all selected drawings are cut in one undo step', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  for (const preset of ['ellipse', 'rect']) editor.AddShapeOnCurrentPage(preset)
  const shapes = drawingsOf(editor)
  // The shape added last is still selected, so this adds the first one to the selection.
  selectDrawing(editor.drawings, shapes[0]!, 0)
  expect(editor.drawings.selectedDrawings).toHaveLength(2)
  editor.completeCut()
  expect([drawingsOf(editor), editor.canCopy()]).toEqual([[], false])
  editor.zyl_undo()
  // One undo brings back the same two objects in their former order, and not copies of them.
  expect(drawingsOf(editor)).toEqual(shapes)
})

test('cutting and deleting a selected member of a group leaves the other members', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  for (const preset of ['ellipse', 'rect', 'triangle']) editor.AddShapeOnCurrentPage(preset)
  clearSelection(editor.drawings)
  for (const shape of drawingsOf(editor)) selectDrawing(editor.drawings, shape, 0)
  groupSelection(editor.drawings)
  const [group] = drawingsOf(editor) as [CShapeGroup]
  const presets = () => group.spTree.map(({ props }) => props.spPr.geometry?.preset)
  // Cutting takes the ellipse and deleting takes the rectangle, as each time the member that is
  // then the first one is selected. The triangle remains, and so does the group around it.
  for (const remove of [() => editor.completeCut(), () => editor.zyl_removeSelected()]) {
    selectMember(editor.drawings, group, group.spTree[0]!, 0)
    // The member was selected directly, so the drawings of the page have to be told before the
    // removal.
    editor.document.pageDrawings.selectionChanged()
    remove()
  }
  expect([presets(), drawingsOf(editor).length]).toEqual([['triangle'], 1])
})

test('a member that is cut from a group is pasted where it was on the page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.AddShapeOnCurrentPage('ellipse')
  moveSelectionBy(editor.drawings, 20, 30)
  editor.AddShapeOnCurrentPage('rect')
  for (const shape of drawingsOf(editor)) selectDrawing(editor.drawings, shape, 0)
  groupSelection(editor.drawings)
  const [group] = drawingsOf(editor) as [CShapeGroup]
  const [ellipse] = group.spTree
  // A copy of the bounds can't change when the member leaves its group.
  const before = ellipse!.bounds.copy()
  selectMember(editor.drawings, group, ellipse!, 0)
  const { internal } = await copy(editor, Internal)
  editor.completeCut()
  await editor.pasteData(Internal, internal!)
  const { left, top } = drawingsOf(editor).at(-1)!.bounds
  // Bounds refer to the page and not to the group. After cutting there is nothing left to step
  // aside from, so the place is exactly the former one.
  expect([left, top]).toEqual([before.left, before.top].map(length => expect.closeTo(length, 3)))
})

test.each(['FileAttachment', 'Sound', 'Caret'])(
  'a %s is only in its file, so it can be deleted but not copied',
  async type => {
    const file = await pdfOf({})
    annotate(file, type, { Contents: '(Prices)' })
    const editor = await openInEditor(new Uint8Array(await file.save()))
    activateObject(editor.document, allAnnotations(editor)[0]!)
    // Loaded first, so that the answer false is about the annotation and not about code that isn't
    // there yet.
    await copyCode.load()
    expect([editor.canCopy(), editor.canRemoveSelected()]).toEqual([false, true])
  },
)

test('a copied annotation is pasted as an annotation, with its replies', async () => {
  const file = await pdfOf({})
  // The square has a reply and a state that marks it as completed. Both are annotations that refer
  // to it, but only the first one counts as a reply.
  const parent = annotate(file, 'Square', { Contents: '(Why?)', C: [1, 0, 0] })
  annotate(file, 'Text', { Contents: '(Because)', IRT: parent })
  annotate(file, 'Text', { IRT: parent, StateModel: '(Review)', State: '(Completed)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [square] = allAnnotations(editor)
  selectDrawing(editor.drawings, square!.drawing!, 0)
  expect(editor.canCopy()).toBe(true)
  const { internal } = await copy(editor, Internal)
  await editor.pasteData(Internal, internal!)
  const [, pasted] = allAnnotations(editor)
  // The copy is to the right of the square, which is still on the page.
  expect(pasted!.rect.left).toBeGreaterThan(square!.rect.left)
  expect(editor.drawings.selectedDrawings).toEqual([pasted!.drawing])
  expect(pasted!.props.strokeColor).toEqual([1, 0, 0])
  expect([pasted!.comment!.text, pasted!.comment!.replies?.map(({ text }) => text)]).toEqual(['Why?', ['Because']])
  const again = await openInEditor(await editor.writeFile())
  // After saving, the square and its copy each have one reply and count as solved, so the state
  // was copied as well.
  expect(allAnnotations(again).map(({ comment }) => [comment!.replies?.length, comment!.solved])).toEqual([
    [1, true],
    [1, true],
  ])
  editor.zyl_undo()
  // The replies belong to the pasted annotation, so one undo removes all of it.
  expect(allAnnotations(editor)).toEqual([square])
})

test('a stamp is copied as the picture that the file shows', async () => {
  // The runtime of the tests has no `ImageData` of its own, so the one that belongs to the canvas
  // library takes its place.
  vi.stubGlobal('ImageData', ImageData)
  const file = await pdfOf({})
  // The appearance is a red rectangle of 60 by 40 points. The stamp on the page has the same size,
  // so the picture isn't scaled.
  const look = file.context.flateStream('1 0 0 rg 0 0 60 40 re f', { Subtype: 'Form', BBox: [0, 0, 60, 40] })
  annotate(file, 'Stamp', { Rect: [50, 280, 110, 320], AP: { N: file.context.register(look) } })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [stamp] = allAnnotations(editor)
  selectDrawing(editor.drawings, stamp!.drawing!, 0)
  // The page's own picture then shows the stamp in a different place.
  moveSelectionBy(editor.drawings, 10, 0)
  expect(editor.canCopy()).toBe(true)
  const copied = await copy(editor, Internal | Image)
  await editor.pasteData(Internal, copied.internal!)
  const [picture] = drawingsOf(editor)
  const sizeOf = ({ extX, extY }: { extX: number; extY: number }) => [extX, extY].map(length => length.toFixed(2))
  // The stamp arrives as an ordinary picture of the same size, compared to a hundredth of a
  // millimetre.
  expect([picture!.kind, ...sizeOf(picture!)]).toEqual(['picture', ...sizeOf(stamp!.drawing!)])
  expect(picture!.x).toBeGreaterThan(stamp!.drawing!.x)
  const shown = createCanvas(1, 1).getContext('2d')
  shown.drawImage(await loadImage(Buffer.from(copied.image![0] as Uint8Array)), 0, 0)
  // The first pixel is opaque red. If the picture were taken from the page at the former place,
  // the moved stamp could be missing from its left edge.
  expect([...shown.getImageData(0, 0, 1, 1).data]).toEqual([255, 0, 0, 255])
})

test('text without a plain form can be pasted into a form field, unless the user has left it', async () => {
  const file = await textForm({ name: {} })
  file.addPage([300, 400])
  const user = await FormUser.open(file)
  const { editor } = user
  user.tap('name')
  // A field takes plain text only. The bold part of the HTML loses its format but keeps its words.
  await editor.pasteData(Html, readHtml('<p>Ann <b>Lee</b></p>')!)
  user.leave()
  expect(user.value('name')).toBe('Ann Lee')
  // Typing into a new text box and copying from it gives a payload without any HTML or plain text
  // beside it.
  editor.AddShapeOnCurrentPage('textRect')
  editor.input.replaceAroundCaret(0, 0, '& Co', 0)
  selectAll(getEditedText(editor.drawings)!)
  const { internal } = await copy(editor, Internal)
  user.tap('name')
  // With everything selected, the payload replaces "Ann Lee" instead of being added to it.
  editor.zyl_selectAll()
  await editor.pasteData(Internal, internal!)
  // Not awaited here on purpose. Getting the text out of HTML takes time, and the user leaves the
  // field before it is ready, so "late" must not reach the field.
  const pasted = editor.pasteData(Html, readHtml('<p>late</p>')!)
  user.leave()
  await pasted
  expect(user.value('name')).toBe('& Co')
})
