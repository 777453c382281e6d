/** How long the user of a phone waits from the host page's address to his open document, with the processor slowed down. */

import { copyFileSync } from 'node:fs'
import { basename } from 'node:path'
import { type Browser, chromium } from 'playwright-core'
import { servePages } from '../test/pages/serve-pages'

const slowdown = 4
const rounds = 7

const documents = [
  { documentType: 'word', filetype: 'docx', file: 'editor91/debug/samples/texts/letter.docy' },
  { documentType: 'cell', filetype: 'xlsx', file: 'editor91/debug/samples/budget.xlsy' },
  { documentType: 'slide', filetype: 'pptx', file: 'engine/common/editor/text-lines/samples/talk.ppty' },
]

/** Milliseconds until the frame has painted something, and until the app hears that the document is open. */
async function measureStart(browser: Browser, address: string): Promise<{ painted: number; opened: number }> {
  const context = await browser.newContext({
    ...{ viewport: { width: 390, height: 844 }, deviceScaleFactor: 3, isMobile: true, hasTouch: true },
  })
  const page = await context.newPage()
  // The app's side of the page: every operation is there, and none has an answer.
  await page.addInitScript(() => {
    const get = (_: object, operation: string) => () => void performance.mark(operation)
    Object.assign(window, { MirvaleNative: new Proxy({}, { get }) })
  })
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  await page.goto(address)
  await page.waitForFunction(() => performance.getEntriesByName('onDocLoaded').length > 0)
  const times = await page.evaluate(() => {
    const frame = window.frames[0]?.performance
    const [paint] = frame?.getEntriesByType('paint') ?? []
    return {
      painted: (frame?.timeOrigin ?? NaN) - performance.timeOrigin + (paint?.startTime ?? NaN),
      opened: performance.getEntriesByName('onDocLoaded')[0]?.startTime ?? NaN,
    }
  })
  await context.close()
  return times
}

const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

const site = await servePages({ minify: true })
const browser = await chromium.connect(site.browserAddress)
for (const { file, ...parameters } of documents) {
  copyFileSync(`src/${file}`, `${site.siteDirectory}/${basename(file)}`)
  const query = new URLSearchParams({ env: 'android', dockey: 'start', fileuri: `/${basename(file)}`, ...parameters })
  const address = new URL(`editor91/editor_inapp.html?${query}`, site.siteAddress).href
  const times: Awaited<ReturnType<typeof measureStart>>[] = []
  for (let round = 0; round < rounds; round++) times.push(await measureStart(browser, address))
  const [painted, opened] = (['painted', 'opened'] as const).map(name => median(times.map(time => time[name])))
  console.log(`${parameters.documentType.padEnd(5)} painted ${painted!.toFixed(0)} ms, open ${opened!.toFixed(0)} ms`)
}
await browser.close()
await site.stop()
