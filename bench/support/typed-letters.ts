import type { Browser, CDPSession, Page } from 'playwright-core'

const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 3, isMobile: true, hasTouch: true }

export interface OpenPage {
  readonly page: Page
  readonly session: CDPSession
}

/** Opens a page on a simulated phone, in a browser context of its own. Closing the context closes the page. */
export async function openOnPhone(browser: Browser, address: string): Promise<OpenPage> {
  const context = await browser.newContext(phone)
  const page = await context.newPage()
  await page.goto(address)
  const session = await context.newCDPSession(page)
  await session.send('Performance.enable')
  return { page, session }
}

export async function metric({ session }: OpenPage, name: string): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find(found => found.name === name)?.value ?? 0
}

/** Total cost of typing a text. */
export interface TypingCost {
  /** Number of frames that the browser has begun on the main thread. */
  readonly frames: number
  /** Number of letter pictures that were drawn on canvases. */
  readonly letters: number
  /** Time used on the main thread, in ms. */
  readonly work: number
}

/** Time between two letters in ms, as with a fast thumb. */
const betweenLetters = 100

/** Types a text at the cursor, and returns the cost. */
export async function typeLetters(browser: Browser, open: OpenPage, text: string): Promise<TypingCost> {
  const { page } = open
  await page.evaluate(() => {
    const { prototype } = CanvasRenderingContext2D
    const { drawImage } = prototype
    const counts = { letters: 0 }
    prototype.drawImage = function (this: CanvasRenderingContext2D, ...args: unknown[]) {
      if (args.length === 9) counts.letters++
      return Reflect.apply(drawImage, this, args)
    }
    Object.assign(window, { counts })
  })
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline.frame'] })
  const before = await metric(open, 'TaskDuration')
  for (const letter of text) {
    await page.keyboard.type(letter)
    await page.waitForTimeout(betweenLetters)
  }
  const work = (await metric(open, 'TaskDuration')) - before
  const trace = (await browser.stopTracing()).toString()
  const letters = await page.evaluate(() => (window as unknown as { counts: { letters: number } }).counts.letters)
  return { frames: trace.split('"BeginMainThreadFrame"').length - 1, letters, work: work * 1000 }
}
