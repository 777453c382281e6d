/*
 * Checks editing on the PDF page from the touch of a finger to the bytes that the app receives.
 * Most tests wait for docloaded, start editing, choose a tool and draw or type, and then look at
 * the editors on the page, the calls to the app or the saved file. The list of calls is shared
 * state: `takeCalls` empties it, so its place in a test decides which calls and chunks the next
 * check sees. Saved files are searched as text for their annotations, or drawn again by
 * `checkInOtherProgram`, where colours are located as fractions of the page.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { stableBox } from './page-test'
import { type Box, checkInOtherProgram, pdfFile } from './pdf-file'
import {
  type AppPage,
  beginText,
  bentLine,
  drawLine,
  drawStroke,
  startEditing,
  takeCalls,
  chooseTool,
  tap,
  waitForCall,
} from './pdf-page-app'
import { test } from './pdf-page-test'

/**
 * Returns the left, top, right and bottom edges of an element as fractions of the first page, so
 * that they can be compared with a drawing of the saved file at another size. Subtracting the
 * page's corner removes its offset: on a page 400 wide that begins at 10, an edge at 110 becomes
 * 100 / 400 = 0.25.
 */
async function boxOnPage(page: Page, selector: string): Promise<Box> {
  const { x, y, width, height } = await stableBox(page.locator('.page').first())
  const part = await stableBox(page.locator(selector))
  return [
    (part.x - x) / width,
    (part.y - y) / height,
    (part.x + part.width - x) / width,
    (part.y + part.height - y) / height,
  ]
}

/** Matches a box that is close to the expected one. Boxes on the page are a little larger than what is drawn. */
const isNear = (expected: Box) => expected.map(side => expect.closeTo(side, 1.5))

test.for([0, 90])(
  'the shared file shows text, drawing and signature where they were made, on a page rotated by %i degrees',
  async (rotate, { openFile, openPage }) => {
    const page = await openFile(pdfFile([{ rotate }]), 'zh-CN')
    await waitForCall(page, 'docloaded')
    await startEditing(page)

    await beginText(page, 60, 150)
    await page.keyboard.insertText('合同已阅')
    await page.keyboard.press('Enter')
    await page.keyboard.insertText('同意签署')
    // This tap ends the typing, but still changes the colour of this text.
    await page.locator('#colors').getByLabel('红色').tap()

    await chooseTool(page, 'ink')
    await page.locator('#colors').getByLabel('蓝色').tap()
    await drawLine(page, [
      [60, 100],
      [100, 120],
      [160, 90],
    ])

    await tap(page, 'editorStamp')
    await tap(page, 'addSign')
    await tap(page, 'addSignature')
    await drawLine(page, [
      [80, 600],
      [150, 640],
      [240, 590],
    ])
    await page.getByText('插入签名').tap()
    await page.locator('.stampEditor canvas').waitFor()
    // The boxes must be measured before editing ends, while the elements of the editors are still
    // on the page.
    const boxes = {
      text: await boxOnPage(page, '.freeTextEditor .internal'),
      drawing: await boxOnPage(page, '.inkEditor'),
      signature: await boxOnPage(page, '.stampEditor canvas'),
    }
    await tap(page, 'editorOK')
    await page.getByLabel('更多').tap()
    await page.getByText('分享 PDF').tap()
    await waitForCall(page, 'menuclick')

    const { calls, file } = await takeCalls(page)
    // The three edits together report one docChanged. Neighbouring chunks appear as one saveBlob,
    // and the share entry has to come after finishSaveBlob, when the file is complete.
    expect(calls).toEqual([
      'appChannel',
      'init',
      'docloaded',
      'docChanged',
      'startSaveBlob',
      'saveBlob',
      'finishSaveBlob',
      'menuclick share',
    ])
    await checkInOtherProgram(openPage, file, { page: 1, isLying: rotate === 90 }, find => {
      // Each part has its own colour, so a filter on the pixels is enough to find its box: red for
      // the text, blue for the drawing and nearly black for the signature.
      expect(find((red, green, blue) => red > 180 && green < 120 && blue < 120)).toEqual(isNear(boxes.text))
      expect(find((red, green, blue) => blue > 180 && red < 100 && green < 150)).toEqual(isNear(boxes.drawing))
      expect(find((red, green, blue) => red + green + blue < 100)).toEqual(isNear(boxes.signature))
    })
    expect(boxes.signature[2] - boxes.signature[0]).toBeCloseTo(1 / 3, 1)
  },
)

test('a watermark is added to all pages, including those that were never shown', async ({ openFile, openPage }) => {
  const page = await openFile(pdfFile(Array.from({ length: 30 }, (_, index) => ({ rotate: index === 29 ? 90 : 0 }))))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await tap(page, 'editorStamp')
  await tap(page, 'addWatermark')
  await page.getByLabel('Watermark text').fill('Draft')
  await page.keyboard.press('Enter')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { file } = await takeCalls(page)
  // In latin1 each byte becomes one character, so binary data can be searched as text. One stamp
  // for each page makes 30.
  expect(file.toString('latin1').match(/\/Subtype \/Stamp/g)).toHaveLength(30)
  await checkInOtherProgram(openPage, file, { page: 30, isLying: true }, find => {
    // White paper has a red value of 255 and falls outside this range, which leaves the light grey
    // of the watermark. Its centre may lie up to 0.05 from the middle of the page. The last page
    // is the rotated one.
    const [left, top, right, bottom] = find(red => red > 190 && red < 235)!
    expect([(left + right) / 2, (top + bottom) / 2]).toEqual([expect.closeTo(0.5, 1), expect.closeTo(0.5, 1)])
  })
})

test('undo removes the watermark and keeps the earlier drawing', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await chooseTool(page, 'ink')
  await drawLine(page, bentLine(150))
  await tap(page, 'editorStamp')
  await tap(page, 'addWatermark')
  await page.getByLabel('Watermark text').fill('Draft')
  await page.keyboard.press('Enter')
  // Waits until the custom property begins with the expected text. An unset property reads as an
  // empty string, so a wait for none succeeds after the undo has written it, and not merely
  // because there is no watermark.
  const waitForWatermark = (expected: string) =>
    page.waitForFunction(
      text => document.getElementById('viewerContainer')!.style.getPropertyValue('--watermark').startsWith(text),
      expected,
    )
  await waitForWatermark('url')
  await tap(page, 'editorUndo')
  await waitForWatermark('none')
  expect(await page.locator('.inkEditor').count()).toBe(1)
  await tap(page, 'editorUndo')
  await page.locator('.inkEditor').waitFor({ state: 'detached' })
  // Redo follows the order of the edits, with the drawing first. Once the watermark is back, the
  // drawing must be there too and can be counted without waiting.
  await tap(page, 'editorRedo')
  await tap(page, 'editorRedo')
  await waitForWatermark('url')
  expect(await page.locator('.inkEditor').count()).toBe(1)
})

test('a drawing can also begin on texts, pictures and other drawings', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ note: 'Old' }]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  const picture = { name: 'seal.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await page.setInputFiles('#pictureChooser', picture)
  await page.locator('.stampEditor canvas').waitFor()
  await chooseTool(page, 'ink')
  const boxes = await Promise.all(['.stampEditor', '.freeTextEditor'].map(kind => stableBox(page.locator(kind))))
  let drawn = 0
  // The first round begins on the picture and on the text. The second begins at the same points,
  // where drawings have been made by then, so there are four drawings in the end.
  for (const { x, y, width, height } of [...boxes, ...boxes]) {
    const [left, top] = [x + width / 2, y + height / 2]
    await drawLine(page, [
      [left, top],
      [left + 30, top + 20],
      [left + 40, top],
    ])
    // A second tap on the tool finishes the drawing.
    await tap(page, 'editorInk')
    // `nth` counts from 0 and `drawn` is raised after its use, so the first pass waits for one
    // drawing and the fourth for four.
    await page.locator('.inkEditor').nth(drawn++).waitFor()
    await chooseTool(page, 'ink')
  }
  await chooseTool(page, 'highlight')
  const { x, y, width, height } = boxes[0]!
  await drawLine(page, [
    [x + width / 2, y + height / 2],
    [x + width / 2 + 60, y + height / 2 + 10],
  ])
  await page.locator('.highlightEditor').waitFor()
  // Strokes and the highlight began on the picture, and must not have dragged it along or resized
  // it.
  expect(await stableBox(page.locator('.stampEditor'))).toEqual(boxes[0])
})

test('a drawing under a watermark of the file can be selected, moved and removed', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ hasWatermark: true }]))
  await waitForCall(page, 'docloaded')
  await drawStroke(page, 300)
  await startEditing(page)
  const drawing = page.locator('.inkEditor')
  const { x, y, width, height } = await stableBox(drawing)
  const [left, top] = [x + width / 2, y + height / 2]
  // The line runs from (80, 300) over (140, 330) to (200, 300), so the middle of its box is near
  // (140, 315). The tap lands inside the box but beside the ink, and must still select the
  // drawing.
  await page.touchscreen.tap(left, top)
  await page.locator('.inkEditor.selectedEditor').waitFor()
  await drawLine(page, [
    [left, top],
    [left, top + 40],
    [left, top + 80],
  ])
  expect((await stableBox(drawing)).y).toBeGreaterThan(y + 40)
  await drawing.locator('.deleteButton').tap()
  await drawing.waitFor({ state: 'detached' })
})

test('a text that is still being typed counts as a change', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await takeCalls(page)
  await startEditing(page)
  await beginText(page, 60, 150)
  await page.keyboard.type('ab')
  await waitForCall(page, 'docChanged')
  expect((await takeCalls(page)).calls).toEqual(['docChanged'])
  // The app asks twice in a row. The wait of 500 ms below gives a second quit time to arrive,
  // because the list must contain just one.
  await page.evaluate(`js_closeEditor(); js_closeEditor()`)
  await waitForCall(page, 'quit')
  await page.waitForTimeout(500)
  expect((await takeCalls(page)).calls).toEqual(['quit'])
})

test('the user can continue typing while the app saves', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await beginText(page, 60, 150)
  await page.keyboard.type('ac')
  await page.keyboard.press('ArrowLeft')
  await takeCalls(page)
  await page.evaluate('js_startDownload()')
  // The search is case-sensitive, so startSaveBlob doesn't match and this waits for the first
  // chunk. The next letter is then typed before the test waits for the end of the save.
  await waitForCall(page, 'saveBlob')
  await page.keyboard.type('b')
  await waitForCall(page, 'finishSaveBlob')
  await waitForCall(page, 'docChanged')
  // The caret stood between a and c when the save began. If saving moved it to the end, the text
  // would be acb.
  expect(await page.locator('.freeTextEditor').allInnerTexts()).toEqual(['abc'])
})

test('a file that the app refuses is not shared, and its changes are kept', async ({ openFile, pageErrors }) => {
  // The spaces after the end of the file make it long enough for several chunks.
  const page = await openFile(Buffer.concat([pdfFile([{}]), Buffer.alloc(200_000, ' ')]))
  await waitForCall(page, 'docloaded')
  await drawStroke(page, 200)
  await takeCalls(page)
  // The simulated app lowers this number at each chunk and throws when it reaches 0: the first two
  // chunks leave 2 and 1 and are accepted, the third is refused. After that the number is
  // negative, so the later save succeeds.
  await page.evaluate(() => ((window as unknown as AppPage).refusedChunk = 3))
  await page.getByLabel('More').tap()
  await tap(page, 'sharePdf')
  await page.getByText('could not be saved').waitFor()
  // The two accepted chunks appear as one saveBlob. Neither finishSaveBlob nor the share entry may
  // follow, and docChanged tells the app again that there are unsaved changes.
  expect((await takeCalls(page)).calls).toEqual(['startSaveBlob', 'saveBlob', 'appErr', 'docChanged'])
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('Disk full')])

  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { calls, file } = await takeCalls(page)
  expect(calls).toEqual(['startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  expect(file.toString('latin1')).toContain('/Subtype /Ink')
  await page.locator('#editorSave').waitFor({ state: 'hidden' })
})

test('drawings made during a save are part of the next save, and so is a later undo', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  const strokesIn = (file: Buffer) => file.toString('latin1').split('/Subtype /Ink').length - 1
  await drawStroke(page, 200)
  await tap(page, 'editorSave')
  await waitForCall(page, 'saveBlob')
  await drawStroke(page, 300)
  await page.getByLabel('More').tap()
  await tap(page, 'sharePdf')
  // A finishSaveBlob in the list could come from the first save, so the test waits for the menu
  // entry, which follows the second.
  await waitForCall(page, 'menuclick')
  const saved = await takeCalls(page)
  expect(saved.calls.slice(3)).toEqual([
    'docChanged',
    'startSaveBlob',
    'saveBlob',
    'finishSaveBlob',
    'docChanged',
    'startSaveBlob',
    'saveBlob',
    'finishSaveBlob',
    'menuclick share',
  ])
  // `takeCalls` joins the chunks of both saves. The first file has one stroke and the second has
  // two, which makes 3.
  expect(strokesIn(saved.file)).toBe(3)

  await startEditing(page)
  await tap(page, 'editorUndo')
  await tap(page, 'editorUndo')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const undone = await takeCalls(page)
  expect(undone.calls).toEqual(['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  expect(strokesIn(undone.file)).toBe(0)
})

test('a text of the file need not be saved after its new colour was undone', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ note: 'Old' }]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await page.locator('.freeTextEditor').tap()
  await page.locator('#colors').getByLabel('Red').tap()
  // The change must be noticed before it is undone, or the hidden save button at the end would
  // prove nothing.
  await waitForCall(page, 'docChanged')
  await tap(page, 'editorUndo')
  await tap(page, 'editorOK')
  await page.locator('#editorEdit').waitFor()
  await page.locator('#editorSave').waitFor({ state: 'hidden' })
})

test('a changed text of the file replaces the old one', async ({ openFile, openPage }) => {
  const page = await openFile(pdfFile([{ note: 'Old' }]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await page.locator('.freeTextEditor').dblclick()
  await page.locator('.freeTextEditor :focus').waitFor()
  await page.keyboard.press('End')
  await page.keyboard.insertText(' 新的文字')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { calls, file } = await takeCalls(page)
  expect(calls.slice(3)).toEqual(['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  // The saved bytes can contain more than one list of annotations, and the last one counts. The
  // match stops before the closing bracket, so the pattern below accepts a single reference: the
  // old text must no longer be listed beside the new one.
  const annotations = file
    .toString('latin1')
    .match(/\/Annots \[[^\]]*/g)!
    .at(-1)
  expect(annotations).toMatch(/^\/Annots \[\d+ 0 R$/)
  await checkInOtherProgram(openPage, file, { page: 1 }, find => {
    const [left, top, right] = find(red => red < 30)!
    expect([left, top]).toEqual([expect.closeTo(62 / 595, 1.5), expect.closeTo(216 / 842, 1.5)])
    expect(right).toBeGreaterThan(0.2)
  })
})

// An empty buffer is truthy, so `openPdf` delivers an empty body for it, while undefined leads to
// status 404 and another message.
test.for([
  ['missing', undefined, 'The document cannot be found.'],
  ['empty', Buffer.alloc(0), 'This is not a PDF document, or it is damaged.'],
  ['not a PDF document', Buffer.from('<html>'), 'This is not a PDF document, or it is damaged.'],
] as const)(
  'a file that is %s shows a message, and the page can be closed',
  async ([, file, message], { openFile, pageErrors }) => {
    const page = await openFile(file)
    await page.getByText(message).waitFor()
    await tap(page, 'editorExit')
    await waitForCall(page, 'quit')
    expect((await takeCalls(page)).calls).toEqual(['appChannel', 'appErr', 'quit'])
    pageErrors.splice(0)
  },
)

test('after the phone is turned, a signature is complete and continues below the finger', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await tap(page, 'editorStamp')
  await tap(page, 'addSign')
  await tap(page, 'addSignature')
  const canvas = page.locator('#signatureCanvas')
  // The points are counted from the bottom right corner of the current canvas, so the line ends 20
  // pixels from the right edge before and after the turn.
  const drawAcross = async () => {
    const { x, y, width, height } = await stableBox(canvas)
    await drawLine(page, [
      [x + width - 60, y + height - 40],
      [x + width - 40, y + height - 20],
      [x + width - 20, y + height - 20],
    ])
  }
  /** Returns the distance in pixels between the ink and the right edge of the canvas. */
  const gap = () =>
    canvas.evaluate((element: HTMLCanvasElement) => {
      const { width, height } = element
      const { data } = element.getContext('2d')!.getImageData(0, 0, width, height)
      // The data has four bytes for each pixel, so `index >> 2` is the pixel and the remainder its
      // column: with a width of 100, byte 1234 belongs to pixel 308 in column 8. Untouched pixels
      // are 0 in all four bytes. The highest column with ink remains.
      const right = data.reduce((most, value, index) => (value > 0 ? Math.max(most, (index >> 2) % width) : most), 0)
      return (width - right) / devicePixelRatio
    })
  await drawAcross()
  const drawn = await gap()
  const before = await canvas.getAttribute('width')
  await page.setViewportSize({ width: 844, height: 390 })
  await page.locator(`#signatureCanvas:not([width='${before}'])`).waitFor()
  expect(await gap()).toBeGreaterThan(drawn + 100)
  await drawAcross()
  // A precision of -1 allows a difference of less than 5 pixels.
  expect(await gap()).toBeCloseTo(drawn, -1)
})

test('a picture from the device becomes a stamp, and an unreadable one is refused', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  const choose = (buffer: Buffer) =>
    page.setInputFiles('#pictureChooser', { name: 'seal.png', mimeType: 'image/png', buffer })
  await choose(Buffer.from('no picture'))
  await page.getByText('This picture cannot be read.').waitFor()
  await choose(await page.screenshot())
  await page.locator('.stampEditor canvas').waitFor()
  await waitForCall(page, 'docChanged')
})

test('a finger highlights the text over which it is drawn, and not the next line', async ({ openFile }) => {
  // The text closes its own PDF string, moves 30 to the left and 28 down, and opens another
  // string, which gives the page two lines.
  const page = await openFile(pdfFile([{ text: 'Tenant and owner) Tj -30 -28 Td (have agreed on the following' }]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await chooseTool(page, 'highlight')
  const text = await stableBox(page.locator('.textLayer span').first())
  // The finger starts beside the letters, just above the next line, and leaves the line of text at its end.
  await drawLine(page, [
    [text.x - 8, text.y + text.height - 1],
    [text.x + 90, text.y + 5],
    [text.x + text.width + 40, text.y - 5],
  ])
  const marked = await stableBox(page.locator('.highlightEditor'))
  const sides = [marked.x, marked.width, marked.height]
  // The height has to match one line within 5 pixels, which rules out a highlight that also covers
  // the next line.
  expect(sides).toEqual([text.x, text.width, text.height].map(side => expect.closeTo(side, -1)))
})

test('after the phone is turned, the user can go on typing in a field', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ note: '', hasField: true }]))
  await waitForCall(page, 'docloaded')
  const field = page.locator('.textWidgetAnnotation input')
  await field.tap()
  await page.keyboard.type('ad')
  await page.keyboard.press('ArrowLeft')
  const { width: before } = await stableBox(field)
  await page.setViewportSize({ width: 844, height: 390 })
  await page.waitForFunction(
    width => document.querySelector('.textWidgetAnnotation input')!.getBoundingClientRect().width > width,
    before,
  )
  // The field must get its focus back after it was drawn wider, with the caret still between a and
  // d. Otherwise the letters typed next would not make abcd.
  await page.locator('.textWidgetAnnotation input:focus').waitFor()
  await page.keyboard.type('bc')
  expect(await field.inputValue()).toBe('abcd')
})

test('a saved text of two letters can be moved', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await beginText(page, 60, 150)
  await page.keyboard.type('OK')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const again = await openFile((await takeCalls(page)).file)
  await waitForCall(again, 'docloaded')
  await startEditing(again)
  // The saved text comes back as a stamp, not as a text editor.
  const text = again.locator('.stampEditor')
  const { x, y, width, height } = await stableBox(text)
  const [left, top] = [x + width / 2, y + height / 2]
  await again.touchscreen.tap(left, top)
  await again.locator('.stampEditor.selectedEditor').waitFor()
  await drawLine(again, [
    [left, top],
    [left, top + 40],
    [left, top + 80],
  ])
  const moved = await stableBox(text)
  // The box of two letters is small, so the test also compares its size: the drag must move the
  // box and not resize it.
  expect([moved.width, moved.height, moved.y > y + 50]).toEqual([width, height, true])
})
