import type { Browser, BrowserContextOptions, Locator, Page, Request } from 'playwright-core'
import { test as base, expect, inject } from 'vitest'
import { launchChromium } from './chromium'
import { WAITING_LIMIT } from './waiting-limit'

const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
}

interface PageFixtures {
  /**
   * Opens a page, at phone size unless `options` says otherwise. Relative addresses begin at the served root. The page
   * is closed after the test.
   */
  openPage: (address: string, options?: BrowserContextOptions) => Promise<Page>
  /**
   * Errors that the open pages have reported. A test removes the errors that it expects, and fails if others are left.
   */
  pageErrors: string[]
}

/**
 * The browser of this worker process, started with its first page. A browser draws all its pages in one process, so
 * workers that shared one would wait for each other.
 */
let browser: Promise<Browser> | undefined

interface FontRequests {
  started: number
  ended: number
}

const fontRequests = new WeakMap<Page, FontRequests>()

function countFontRequests(page: Page): void {
  const counts: FontRequests = { started: 0, ended: 0 }
  const count = (field: keyof FontRequests) => (request: Request) => {
    if (request.url().includes('/fonts/')) counts[field]++
  }
  page.on('request', count('started'))
  page.on('requestfinished', count('ended'))
  page.on('requestfailed', count('ended'))
  fontRequests.set(page, counts)
}

/** Waits until all fonts that the page's text needs are loaded and drawn. Until then, the text moves. */
export async function textIsStable(page: Page): Promise<void> {
  const counts = fontRequests.get(page)!
  let [calmRounds, seen] = [0, 0]
  // A loaded font can show that another one is needed, but only after the page was drawn with it.
  while (calmRounds < 5) {
    await page.evaluate(() => new Promise(done => requestAnimationFrame(() => setTimeout(done, 30))))
    const isCalm = counts.started > 1 && counts.started === counts.ended && counts.started === seen
    calmRounds = isCalm ? calmRounds + 1 : 0
    seen = counts.started
  }
}

/**
 * Returns `result`, the promise of an event that the test causes later. If the test fails before the event, only the
 * error of the test is reported.
 */
export function awaitedLater<Result>(result: Promise<Result>): Promise<Result> {
  result.catch(() => {})
  return result
}

export interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** Returns the position and size of an element after it is visible and no longer moves. */
export async function stableBox(element: Locator): Promise<Box> {
  const handle = (await element.elementHandle())!
  await handle.waitForElementState('stable')
  return (await handle.boundingBox())!
}

/** Returns the position and size of an element after it has moved away from `before`. */
export async function movedBox(element: Locator, before: Box): Promise<Box> {
  await expect.poll(() => stableBox(element)).not.toEqual(before)
  return stableBox(element)
}

/**
 * Removes the functions that the oldest supported web views lack, before the scripts of a page run. The compiler checks
 * the age of language features, but not of browser functions.
 */
function becomeOldWebView(): void {
  // Chromium's own viewer for PDF files needs all of these functions.
  if (location.protocol === 'chrome-extension:') return
  const remove = (owner: object, ...names: string[]) => names.forEach(name => Reflect.deleteProperty(owner, name))
  remove(Object, 'groupBy')
  remove(Map, 'groupBy')
  remove(Promise, 'withResolvers', 'try')
  remove(AbortSignal, 'any')
  remove(URL, 'canParse', 'parse')
  remove(Array, 'fromAsync')
  remove(Uint8Array, 'fromBase64', 'fromHex')
  remove(Uint8Array.prototype, 'toBase64', 'toHex', 'setFromBase64', 'setFromHex')
  remove(Set.prototype, 'union', 'intersection', 'difference', 'symmetricDifference')
  remove(Set.prototype, 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom')
  for (const { prototype } of [Map, WeakMap]) remove(prototype, 'getOrInsert', 'getOrInsertComputed')
  const iterator: object = Object.getPrototypeOf(Object.getPrototypeOf([].values()))
  remove(iterator, 'map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'forEach', 'some', 'every', 'find')
  remove(window, 'Iterator')
  remove(HTMLElement.prototype, 'popover', 'showPopover', 'hidePopover', 'togglePopover')
}

export const test = base.extend<PageFixtures>({
  // oxlint-disable-next-line no-empty-pattern -- the runner reads from this pattern which fixtures are needed
  pageErrors: async ({}, use) => {
    const errors: string[] = []
    await use(errors)
    if (errors.length > 0) throw new Error(`The page reported errors:\n${errors.join('\n')}`)
  },
  openPage: async ({ pageErrors, task }, use) => {
    browser ??= launchChromium()
    const pages: Page[] = []
    await use(async (address, options) => {
      const context = await (await browser!).newContext({ ...phone, ...options })
      await context.addInitScript(becomeOldWebView)
      const page = await context.newPage()
      page.setDefaultTimeout(WAITING_LIMIT)
      pages.push(page)
      countFontRequests(page)
      page.on('pageerror', error => pageErrors.push(error.stack ?? error.message))
      page.on('console', message => {
        const { url } = message.location()
        // Browsers request an icon that these pages don't have.
        if (message.type() === 'error' && !url.endsWith('/favicon.ico')) pageErrors.push(`${message.text()} (${url})`)
      })
      await page.goto(new URL(address, inject('siteAddress')).href)
      return page
    })
    for (const [index, page] of pages.entries()) {
      if (task.result?.state === 'fail' || pageErrors.length > 0) {
        const picture = `test-results/${task.name.replace(/[^\p{L}\p{N}]+/gu, '-')}-${index + 1}.png`
        await page.screenshot({ path: picture }).then(
          () => console.log(`The page as it was: ${picture}`),
          (error: Error) => console.log(`No picture of the page could be taken: ${error.message}`),
        )
      }
      await page.context().close()
    }
  },
})
