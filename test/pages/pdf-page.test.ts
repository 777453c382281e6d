import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { test } from './page-test'
import { type Box, pdfFile, showInOtherProgram } from './pdf-file'

type AppPage = Window & {
  /** What the app was asked, with the first argument. */
  calls: [operation: string, argument?: unknown][]
  /** The app refuses this chunk of the next file, counted from 1. */
  refusedChunk: number
}

/** Opens a document as the app does. */
async function openPdf(openPage: (address: string) => Promise<Page>, file?: Buffer, lang = 'en'): Promise<Page> {
  const page = await openPage('about:blank')
  await page.route('**/document.pdf', route => (file ? route.fulfill({ body: file }) : route.fulfill({ status: 404 })))
  await page.addInitScript(() => {
    const app = Object.assign(window as unknown as AppPage, { calls: [], refusedChunk: 0 })
    const get = (_: object, operation: string) => (argument: unknown) => {
      if (operation === 'saveBlob' && --app.refusedChunk === 0) throw new Error('Disk full')
      app.calls.push(argument === undefined ? [operation] : [operation, argument])
      return operation === 'appChannel' ? 'velmar' : ''
    }
    Object.assign(window, { MirvaleNative: new Proxy({}, { get }) })
  })
  const parameters = new URLSearchParams({ file: 'document.pdf', lang, token: 'secret' })
  await page.goto(new URL(`pdf_editor/web/viewer.html?${parameters}`, inject('siteAddress')).href)
  return page
}

const waitForCall = (page: Page, wanted: string) =>
  page.waitForFunction(text => (window as unknown as AppPage).calls.some(call => call.join(' ').includes(text)), wanted)

/** What the app was asked since the last time, but for the usage reports; the chunks of a file count as one. */
async function takeCalls(page: Page): Promise<{ calls: string[]; file: Buffer }> {
  const calls = await page.evaluate(() => (window as unknown as AppPage).calls.splice(0))
  const chunks = calls.filter(([operation]) => operation === 'saveBlob').map(([, chunk]) => String(chunk))
  const texts = calls.map(([operation, argument]) =>
    operation === 'postMessage' ? Object.values(JSON.parse(String(argument))).join(' ') : operation,
  )
  return {
    calls: texts.filter((text, index) => text !== 'appUsage' && !(text === 'saveBlob' && texts[index - 1] === text)),
    file: Buffer.concat(chunks.map(chunk => Buffer.from(chunk, 'base64'))),
  }
}

/** Draws with a finger through points of the window. */
async function drawLine(page: Page, points: readonly (readonly [x: number, y: number])[]): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  for (const [index, [x, y]] of points.entries()) await send(index === 0 ? 'touchStart' : 'touchMove', [{ x, y }])
  // A finger that leaves in motion makes the browser swallow the next tap.
  await page.waitForTimeout(100)
  await send('touchEnd', [])
}

const tap = (page: Page, id: string) => page.locator(`#${id}`).tap()

async function drawStroke(page: Page, top: number): Promise<void> {
  await tap(page, 'editorEdit')
  await tap(page, 'editorInk')
  await page.locator('.annotationEditorLayer.inkEditing').first().waitFor()
  await drawLine(page, [
    [80, top],
    [140, top + 30],
    [200, top],
  ])
  await tap(page, 'editorOK')
}

async function boxOnPage(page: Page, selector: string): Promise<Box> {
  const [{ x, y, width, height }, part] = (await Promise.all(
    ['.page', selector].map(async wanted => (await page.locator(wanted).first().boundingBox())!),
  )) as [DOMRect, DOMRect]
  return [
    (part.x - x) / width,
    (part.y - y) / height,
    (part.x + part.width - x) / width,
    (part.y + part.height - y) / height,
  ]
}

/** Boxes on the page have a little room around what is drawn. */
const isNear = (expected: Box) => expected.map(side => expect.closeTo(side, 1.5))

test.for([0, 90])(
  'text, drawing and signature stand in the shared file where they were made, on a page turned by %i degrees',
  async (rotate, { openPage }) => {
    const page = await openPdf(openPage, pdfFile([{ rotate }]), 'zh-CN')
    await waitForCall(page, 'docloaded')
    await tap(page, 'editorEdit')

    await tap(page, 'editorFreeText')
    await page.locator('#colors').getByLabel('#d32f2f').tap()
    await page.touchscreen.tap(60, 150)
    await page.keyboard.insertText('合同已阅')
    await page.keyboard.press('Enter')
    await page.keyboard.insertText('同意签署')

    await tap(page, 'editorInk')
    await page.locator('#colors').getByLabel('#1d5fd0').tap()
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
    const places = {
      text: await boxOnPage(page, '.freeTextEditor .internal'),
      drawing: await boxOnPage(page, '.inkEditor'),
      signature: await boxOnPage(page, '.stampEditor canvas'),
    }
    await tap(page, 'editorOK')
    await page.getByLabel('更多').tap()
    await page.getByText('分享 PDF').tap()
    await waitForCall(page, 'menuclick')

    const { calls, file } = await takeCalls(page)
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
    const boxOf = await showInOtherProgram(openPage, file, { page: 1, isLying: rotate === 90 })
    expect(boxOf((red, green, blue) => red > 180 && green < 120 && blue < 120)).toEqual(isNear(places.text))
    expect(boxOf((red, green, blue) => blue > 180 && red < 100 && green < 150)).toEqual(isNear(places.drawing))
    expect(boxOf((red, green, blue) => red + green + blue < 100)).toEqual(isNear(places.signature))
    expect(places.signature[2] - places.signature[0]).toBeCloseTo(1 / 3, 1)
  },
)

test('a watermark stands on all pages, also on those that were never shown', async ({ openPage }) => {
  const page = await openPdf(
    openPage,
    pdfFile(Array.from({ length: 30 }, (_, index) => ({ rotate: index === 29 ? 90 : 0 }))),
  )
  await waitForCall(page, 'docloaded')
  await tap(page, 'editorEdit')
  await tap(page, 'editorStamp')
  await tap(page, 'addWatermark')
  await page.getByLabel('Watermark text').fill('Draft')
  await page.keyboard.press('Enter')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { file } = await takeCalls(page)
  expect(file.toString('latin1').match(/\/Subtype \/Stamp/g)).toHaveLength(30)
  const boxOf = await showInOtherProgram(openPage, file, { page: 30, isLying: true })
  const [left, top, right, bottom] = boxOf(red => red > 190 && red < 235)!
  expect([(left + right) / 2, (top + bottom) / 2]).toEqual([expect.closeTo(0.5, 1), expect.closeTo(0.5, 1)])
})

test('a file that the app refuses is neither shared nor forgotten', async ({ openPage, pageErrors }) => {
  // The rest behind the file's end makes it long enough for several chunks.
  const page = await openPdf(openPage, Buffer.concat([pdfFile([{}]), Buffer.alloc(200_000, ' ')]))
  await waitForCall(page, 'docloaded')
  await drawStroke(page, 200)
  await takeCalls(page)
  await page.evaluate(() => ((window as unknown as AppPage).refusedChunk = 3))
  await page.getByLabel('More').tap()
  await tap(page, 'sharePdf')
  await page.getByText('could not be saved').waitFor()
  expect((await takeCalls(page)).calls).toEqual(['startSaveBlob', 'saveBlob', 'appErr', 'docChanged'])
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('Disk full')])

  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { calls, file } = await takeCalls(page)
  expect(calls).toEqual(['startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  expect(file.toString('latin1')).toContain('/Subtype /Ink')
  await page.locator('#editorSave').waitFor({ state: 'hidden' })
})

test('what is drawn during a save goes with the next one, and what is undone after it too', async ({ openPage }) => {
  const page = await openPdf(openPage, pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  const strokesIn = (file: Buffer) => file.toString('latin1').split('/Subtype /Ink').length - 1
  await drawStroke(page, 200)
  await tap(page, 'editorSave')
  await waitForCall(page, 'saveBlob')
  await drawStroke(page, 300)
  await page.getByLabel('More').tap()
  await tap(page, 'sharePdf')
  await waitForCall(page, 'menuclick')
  const saved = await takeCalls(page)
  expect(saved.calls.slice(3)).toEqual([
    ...['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob'],
    ...['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob', 'menuclick share'],
  ])
  expect(strokesIn(saved.file)).toBe(3)

  await tap(page, 'editorEdit')
  await tap(page, 'editorUndo')
  await tap(page, 'editorUndo')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const undone = await takeCalls(page)
  expect(undone.calls).toEqual(['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  expect(strokesIn(undone.file)).toBe(0)
})

test('a changed text of the file takes the place of the old one', async ({ openPage }) => {
  const page = await openPdf(openPage, pdfFile([{ note: 'Old' }]))
  await waitForCall(page, 'docloaded')
  await tap(page, 'editorEdit')
  await page.locator('.freeTextEditor').dblclick()
  await page.keyboard.press('End')
  await page.keyboard.insertText(' 新的文字')
  await tap(page, 'editorOK')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const { calls, file } = await takeCalls(page)
  expect(calls.slice(3)).toEqual(['docChanged', 'startSaveBlob', 'saveBlob', 'finishSaveBlob'])
  const annotations = file
    .toString('latin1')
    .match(/\/Annots \[[^\]]*/g)!
    .at(-1)
  expect(annotations).toMatch(/^\/Annots \[\d+ 0 R$/)
  const boxOf = await showInOtherProgram(openPage, file, { page: 1 })
  const [left, top, right] = boxOf(red => red < 30)!
  expect([left, top]).toEqual([expect.closeTo(62 / 595, 1.5), expect.closeTo(216 / 842, 1.5)])
  expect(right).toBeGreaterThan(0.2)
})

test.for([
  ['missing', undefined, 'The document cannot be found.'],
  ['empty', Buffer.alloc(0), 'This is not a PDF document, or it is damaged.'],
  ['not a PDF document', Buffer.from('<html>'), 'This is not a PDF document, or it is damaged.'],
] as const)(
  'a file that is %s gives a message and can be left',
  async ([, file, message], { openPage, pageErrors }) => {
    const page = await openPdf(openPage, file)
    await page.getByText(message).waitFor()
    await tap(page, 'editorExit')
    await waitForCall(page, 'quit')
    expect((await takeCalls(page)).calls).toEqual(['appChannel', 'appErr', 'quit'])
    pageErrors.splice(0)
  },
)

test('a protected document asks for its password until it is right', async ({ openPage }) => {
  const page = await openPdf(openPage, readFileSync('test/pages/locked.pdf'))
  for (const password of ['guess', 'secret']) {
    await page.locator('dialog input').fill(password)
    await page.keyboard.press('Enter')
  }
  await waitForCall(page, 'docloaded')
})

test('leaving asks when there are changes, unless the app closes the page', async ({ openPage }) => {
  const page = await openPdf(openPage, pdfFile([{}]))
  await waitForCall(page, 'docloaded')
  await drawStroke(page, 200)
  await takeCalls(page)
  await tap(page, 'editorExit')
  await page.getByText('Stay').tap()
  expect((await takeCalls(page)).calls).toEqual([])
  await page.evaluate('js_closeEditor()')
  await waitForCall(page, 'quit')
})
