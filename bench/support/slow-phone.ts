import type { Browser, Page } from 'playwright-core'
import { launchChromium } from '../../test/pages/chromium'
import { servePages } from '../../test/pages/serve-pages'

const slowdown = 5
const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 3, isMobile: true, hasTouch: true }

type Touch = 'touchStart' | 'touchMove' | 'touchEnd'

export interface SlowPhone {
  readonly page: Page
  touch(type: Touch, ...points: (readonly [x: number, y: number])[]): Promise<unknown>
  /** Zooms in with two fingers, and waits for everything that is drawn afterwards. */
  zoomIn(): Promise<void>
  /** Prints the time of the longest frame, and the time that only 5% of the frames exceed. */
  measure(what: string, act: () => Promise<void>): Promise<void>
}

/** Serves the built pages and starts a browser. `close` ends both. */
export async function serveSlowPhones() {
  const site = await servePages({ minify: true })
  const browser = await launchChromium()
  return {
    open: (path: string) => openSlowPhone(browser, new URL(path, site.siteAddress).href),
    async close(): Promise<void> {
      await browser.close()
      await site.stop()
    },
  }
}

/** Opens a page at phone size. The processor is slowed down after the page is ready. */
async function openSlowPhone(browser: Browser, address: string): Promise<SlowPhone> {
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  await page.goto(address)
  await page.waitForSelector('body[data-ready]')
  await page.waitForTimeout(5000)
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  const touch: SlowPhone['touch'] = (type, ...points) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) })
  return {
    page,
    touch,
    async zoomIn() {
      await touch('touchStart', [150, 350], [250, 350])
      for (let distance = 0; distance < 120; distance += 5)
        await touch('touchMove', [150 - distance, 350], [250 + distance, 350])
      await touch('touchEnd')
      await page.waitForTimeout(1000)
    },
    async measure(what, act) {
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
        `${what.padEnd(26)} ${longest.toFixed(0).padStart(4)} ms, 95 %: ${usual.toFixed(0).padStart(3)} ms, ${times.length} frames`,
      )
    },
  }
}
