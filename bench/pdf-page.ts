/**
 * Measures how long the PDF page takes to save, from the tap on Save to the last chunk. The time in which the app
 * handles the chunks is not included.
 */

import type { Page } from 'playwright-core'
import { pdfFile } from '../test/pages/pdf-file'
import { drawLine, openPdf, tap, waitForCall } from '../test/pages/pdf-page-app'
import { launchChromium } from '../test/pages/chromium'
import { servePages } from '../test/pages/serve-pages'

const MEGABYTE = 2 ** 20

const site = await servePages({ minify: true })
const browser = await launchChromium()

async function openAtPhoneSize(file: Buffer): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  await openPdf(page, new URL('pdf_editor/web/viewer.html', site.siteAddress), file)
  await waitForCall(page, 'docloaded')
  await tap(page, 'editorEdit')
  return page
}

async function addText(page: Page, x: number, y: number): Promise<void> {
  await tap(page, 'editorFreeText')
  await page.touchscreen.tap(x, y)
  await page.keyboard.insertText('已阅')
  await tap(page, 'editorFreeText')
}

async function addStroke(page: Page, x: number, y: number): Promise<void> {
  await tap(page, 'editorInk')
  await drawLine(
    page,
    Array.from({ length: 20 }, (_, step) => [x + step * 2, y + 8 * Math.sin(step)] as const),
  )
  await tap(page, 'editorInk')
}

/**
 * Returns the time until the last chunk in ms, from the start of the save or from the page's call `startSaveBlob` to
 * the app.
 */
async function measureSave(page: Page, from: 'save' | 'startSaveBlob'): Promise<number> {
  await page.evaluate('performance.mark("save"), js_startDownload()')
  await waitForCall(page, 'finishSaveBlob')
  return page.evaluate(name => {
    const timeOf = (mark: string) => performance.getEntriesByName(mark).at(-1)?.startTime ?? NaN
    return timeOf('saveBlob') - timeOf(name)
  }, from)
}

const annotated = await openAtPhoneSize(pdfFile([{}]))
for (let index = 0; index < 25; index++) {
  const [x, y] = [30 + (index % 5) * 70, 80 + Math.floor(index / 5) * 90]
  await addText(annotated, x, y)
  await addStroke(annotated, x, y + 50)
}
console.log(`save with 50 annotations        ${(await measureSave(annotated, 'save')).toFixed(0).padStart(6)} ms`)

const large = await openAtPhoneSize(Buffer.concat([pdfFile([{}]), Buffer.alloc(20 * MEGABYTE, ' ')]))
await addStroke(large, 100, 200)
console.log(`hand-over of 20 MB in chunks    ${(await measureSave(large, 'startSaveBlob')).toFixed(0).padStart(6)} ms`)

await browser.close()
await site.stop()
