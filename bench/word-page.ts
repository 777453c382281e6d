/** The page of text documents at phone size, with the processor slowed down: what a finger and the keyboard wait for. */
import { chromium } from 'playwright-core'
import type { WordEditor } from '../src/engine/word/editor/word-editor'
import { servePages } from '../test/pages/serve-pages'

const slowdown = 5

const site = await servePages({ minify: true })
const browser = await chromium.connect(site.browserAddress)

for (const pages of [1, 1000]) {
  const context = await browser.newContext({
    ...{ viewport: { width: 390, height: 844 }, deviceScaleFactor: 3, isMobile: true, hasTouch: true },
  })
  const page = await context.newPage()
  await page.goto(new URL(`editor91/debug/word_document.html?pages=${pages}`, site.siteAddress).href)
  await page.waitForSelector('body[data-ready]')
  await page.waitForTimeout(5000)
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: (readonly [x: number, y: number])[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) })

  /** Prints the work of the longest frame, and of the one that only a twentieth exceed. */
  const measure = async (name: string, act: () => Promise<void>): Promise<void> => {
    await page.evaluate(() => {
      const times: number[] = []
      Object.assign(window, { times })
      const request = window.requestAnimationFrame.bind(window)
      window.requestAnimationFrame = callback =>
        request(time => {
          const start = performance.now()
          callback(time)
          times.push(performance.now() - start)
        })
    })
    await act()
    const times = await page.evaluate(() => (window as unknown as { times: number[] }).times)
    times.sort((a, b) => b - a)
    const [longest = 0, usual = 0] = [times[0], times[Math.floor(times.length / 20)]]
    console.log(
      `${String(pages).padStart(4)} pages, ${name.padEnd(12)} ${longest.toFixed(0).padStart(4)} ms, 95 %: ${usual.toFixed(0).padStart(3)} ms, ${times.length} frames`,
    )
  }

  await measure('scrolling', async () => {
    for (let fling = 0; fling < 4; fling++) {
      await touch('touchStart', [200, 700])
      for (let y = 700; y > 200; y -= 45) await touch('touchMove', [200, y])
      await touch('touchEnd')
      await page.waitForTimeout(600)
    }
  })
  await page.touchscreen.tap(200, 400)
  await measure('zooming', async () => {
    await touch('touchStart', [150, 400], [250, 400])
    for (let way = 0; way < 120; way += 5) await touch('touchMove', [150 - way, 400], [250 + way, 400])
    await touch('touchEnd')
    await page.waitForTimeout(1000)
  })
  await page.touchscreen.tap(200, 400)
  await measure('typing', async () => {
    for (const letter of 'The quick brown fox. '.repeat(5)) await page.keyboard.type(letter)
  })
  await page.waitForTimeout(1000)
  await measure('idle', () => page.waitForTimeout(5000))
  const pixels = await page.evaluate(() => {
    const { editor } = window as unknown as { editor: WordEditor }
    const { overlay } = editor.page!.elements
    return editor.page!.pictures.pixelCount + overlay.width * overlay.height
  })
  console.log(`${String(pages).padStart(4)} pages, canvases     ${((pixels * 4) / 1e6).toFixed(0).padStart(4)} MB`)
  await context.close()
}

await browser.close()
await site.stop()
