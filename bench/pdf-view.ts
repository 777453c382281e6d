/** A PDF file of 1,000 pages at phone size, with the processor slowed down: what a finger waits for. */
import type { PdfEditor } from '../src/engine/pdf/editor/pdf-editor'
import { serveSlowPhones } from './support/slow-phone'

interface PdfWindow {
  readonly editor: PdfEditor
}

const phones = await serveSlowPhones()
const { page, touch, zoomIn, measure } = await phones.open('editor91/debug/pdf.html?file=long')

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
await measure('zooming', zoomIn)
await measure('searching', async () => {
  await page.evaluate(() => (window as unknown as PdfWindow).editor.zyl_findText({ text: 'letters' }))
  await page.waitForTimeout(3000)
})
const pixels = await page.evaluate(() =>
  [...document.querySelectorAll('canvas')].reduce((sum, { width, height }) => sum + width * height, 0),
)
console.log(`canvases on the page: ${((pixels * 4) / 1e6).toFixed(0)} MB`)

await phones.close()
