/** A PDF file of 1,000 pages at phone size, with the processor slowed down: what a finger waits for. */
import { chromium } from 'playwright-core'
import type { PdfEditor } from '../src/engine/pdf/editor/pdf-editor'
import { servePages } from '../test/pages/serve-pages'
import { openSlowPhone } from './support/slow-phone'

interface PdfWindow {
  readonly editor: PdfEditor
}

const site = await servePages({ minify: true })
const browser = await chromium.connect(site.browserAddress)
const { page, touch, measure } = await openSlowPhone(
  browser,
  new URL('editor91/debug/pdf.html?file=long', site.siteAddress).href,
)

const opening = await page.evaluate(async () => {
  const { viewer } = (window as unknown as PdfWindow).editor
  const bytes = viewer.file!.bytes.slice()
  const start = performance.now()
  await viewer.open(bytes)
  await new Promise(requestAnimationFrame)
  return performance.now() - start
})
console.log(`1,000 pages, shown after ${opening.toFixed(0)} ms`)

await measure('flinging, reading text', async () => {
  for (let fling = 0; fling < 10; fling++) {
    await touch('touchStart', [200, 700])
    for (let y = 700; y > 200; y -= 60) await touch('touchMove', [200, y])
    await touch('touchEnd')
    await page.waitForTimeout(700)
  }
})
await measure('zooming', async () => {
  await touch('touchStart', [150, 350], [250, 350])
  for (let way = 0; way < 120; way += 5) await touch('touchMove', [150 - way, 350], [250 + way, 350])
  await touch('touchEnd')
  await page.waitForTimeout(1000)
})
await measure('searching', async () => {
  await page.evaluate(() => (window as unknown as PdfWindow).editor.zyl_findText({ text: 'letters' }))
  await page.waitForTimeout(3000)
})
const pixels = await page.evaluate(() =>
  [...document.querySelectorAll('canvas')].reduce((sum, { width, height }) => sum + width * height, 0),
)
console.log(`canvases on the page: ${((pixels * 4) / 1e6).toFixed(0)} MB`)

await browser.close()
await site.stop()
