/**
 * Measures how long fingers and the keyboard wait for the page of text documents, at phone size with a slowed-down
 * processor.
 */
import type { WordEditor } from '../src/engine/word/editor/word-editor'
import { serveSlowPhones } from './support/slow-phone'

const phones = await serveSlowPhones()

// Each document length gets a phone of its own, so the second round starts without anything left
// from the first.
for (const pages of [1, 1000]) {
  const phone = await phones.open(`editor91/debug/word_document.html?pages=${pages}`)
  const { page, touch } = phone
  const measure = (name: string, act: () => Promise<void>) =>
    phone.measure(`${String(pages).padStart(4)} pages, ${name}`, act)

  await measure('scrolling', async () => {
    // Each fling moves the finger up in 12 steps, from 700 to 205. The pause after lifting it is
    // part of the measured time, so movement that continues after the touch counts too.
    for (let fling = 0; fling < 4; fling++) {
      await touch('touchStart', [200, 700])
      for (let y = 700; y > 200; y -= 45) await touch('touchMove', [200, y])
      await touch('touchEnd')
      await page.waitForTimeout(600)
    }
  })
  await page.touchscreen.tap(200, 400)
  await measure('zooming', phone.zoomIn)
  await page.touchscreen.tap(200, 400)
  await measure('typing', async () => {
    for (const letter of 'The quick brown fox. '.repeat(5)) await page.keyboard.type(letter)
  })
  // Work that typing left behind should end here and not count as idle.
  await page.waitForTimeout(1000)
  await measure('idle', () => page.waitForTimeout(5000))
  // The function runs inside the page, so it can use only the page's globals and must return a
  // plain number.
  const pixels = await page.evaluate(() => {
    const { editor } = window as unknown as { editor: WordEditor }
    const { overlay } = editor.page!.elements
    return editor.page!.pictures.pixelCount + overlay.width * overlay.height
  })
  // A canvas pixel takes four bytes, so 2,500,000 pixels are shown as 10 MB.
  console.log(`${String(pages).padStart(4)} pages, canvases     ${((pixels * 4) / 1e6).toFixed(0).padStart(4)} MB`)
  await page.context().close()
}

await phones.close()
