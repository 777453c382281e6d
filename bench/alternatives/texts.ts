/**
 * Measures texts in a phone's web view, compared to a bare page with the same paragraphs: the memory of long texts, and
 * the cost of a typed letter.
 */
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs'
import type { Browser } from 'playwright-core'
import { build } from 'vite'
import { launchChromium } from '../../test/pages/chromium'
import { servePages } from '../../test/pages/serve-pages'
import { metric, openOnPhone, type OpenPage, typeLetters } from '../support/typed-letters'
import { type Figures, fixedWork } from './figures'
import { alternativesFolder } from './packages'

const lengths = { long: 1000, short: 10 }
type Length = keyof typeof lengths

const typed = 'a word of some length'
/** Factor by which the processor is slowed down while a user types into a sheet. */
const slowdown = 4

export interface TextPages {
  /** Must be called before `measureOther`, which uses the same text. */
  measureOwn(length: Length): Promise<Figures>
  measureOther(length: Length): Promise<Figures>
  measureSheet(): Promise<Figures>
  close(): Promise<void>
}

export async function openTextPages(): Promise<TextPages> {
  const site = await servePages({ minify: true })
  const browser = await launchChromium()
  const otherScript = await bundleOther()
  const paragraphs = new Map<Length, readonly string[]>()
  const addressOf = (path: string): string => new URL(path, site.siteAddress).href

  const measure = async (open: OpenPage, length: Length): Promise<Figures> => {
    const { page, session } = open
    if (length === 'long') {
      // All pages are laid out after this time.
      await page.waitForTimeout(8000)
      await session.send('HeapProfiler.collectGarbage')
      return { heap: (await metric(open, 'JSHeapUsedSize')) / 1e6, page: await memoryOfPage(browser) }
    }
    await page.waitForTimeout(2000)
    await page.touchscreen.tap(200, 250)
    await page.keyboard.press('Control+Home')
    await page.keyboard.press('ArrowDown')
    await page.waitForTimeout(1000)
    await typeLetters(browser, open, typed)
    const { letters, work } = await typeLetters(browser, open, typed)
    return { letters, letter: work / typed.length }
  }

  return {
    async measureOwn(length) {
      const open = await openOnPhone(browser, addressOf(`editor91/debug/word_document.html?pages=${lengths[length]}`))
      await open.page.waitForSelector('body[data-ready]')
      const figures = await measure(open, length)
      if (!paragraphs.has(length)) paragraphs.set(length, await open.page.evaluate(readParagraphs))
      await open.page.context().close()
      return figures
    },
    async measureOther(length) {
      const open = await openOnPhone(browser, 'about:blank')
      await open.page.setContent(
        '<!doctype html><meta name="viewport" content="width=device-width"><style>.ProseMirror { white-space: pre-wrap; text-size-adjust: none }</style>',
      )
      await open.page.addScriptTag({ content: otherScript })
      await open.page.evaluate(texts => (window as unknown as OtherPage).openText(texts), paragraphs.get(length) ?? [])
      const figures = await measure(open, length)
      await open.page.context().close()
      return figures
    },
    async measureSheet() {
      copyFileSync('src/editor91/debug/samples/budget.xlsy', `${site.siteDirectory}/budget.xlsy`)
      const file = addressOf('budget.xlsy')
      const parameters = new URLSearchParams({ env: 'android', documentType: 'cell', filetype: 'xlsx', fileuri: file })
      const open = await openOnPhone(browser, 'about:blank')
      const { page, session } = open
      await page.addInitScript('window.MirvaleNative = new Proxy({}, { get: () => () => "" })')
      await page.goto(addressOf(`editor91/editor_inapp.html?${parameters}`))
      await page.frameLocator('iframe').locator('#btn-edit:not(:disabled)').waitFor()
      await page.waitForTimeout(2000)
      await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
      await page.touchscreen.tap(150, 500)
      await page.waitForTimeout(1000)
      await page.evaluate(watchFrames)
      for (const letter of typed) {
        await page.keyboard.type(letter)
        await page.waitForTimeout(100)
      }
      // The longest frame is that of the first letter. It opens the cell editor and draws the marks of the selection
      // again. Half of its time is the browser's own work on canvases that are as large as the view.
      const longestFrame = await page.evaluate(() => (window as unknown as { longestFrame: number }).longestFrame)
      // The fixed work runs last, because its garbage would otherwise be collected while letters are typed.
      const start = performance.now()
      await page.evaluate(fixedWork)
      const slowWork = performance.now() - start
      await page.context().close()
      return { longestFrame, slowWork }
    },
    async close() {
      await browser.close()
      await site.stop()
    },
  }
}

interface OtherPage {
  openText(paragraphs: readonly string[]): void
}

/** Records the longest time between two frames. Runs in the page. */
function watchFrames(): void {
  let last = performance.now()
  Object.assign(window, { longestFrame: 0 })
  const next = (time: number): void => {
    const measuredWindow = window as unknown as { longestFrame: number }
    measuredWindow.longestFrame = Math.max(measuredWindow.longestFrame, time - last)
    last = time
    requestAnimationFrame(next)
  }
  requestAnimationFrame(next)
}

/** Returns the texts of all paragraphs. Runs in the page. */
function readParagraphs(): readonly string[] {
  interface Item {
    readonly elements?: readonly { readonly codePoint?: number }[]
    readonly content?: readonly Item[]
  }
  const textOf = ({ elements, content = [] }: Item): string =>
    elements
      ? String.fromCodePoint(...elements.flatMap(({ codePoint }) => codePoint ?? []))
      : content.map(textOf).join('')
  const { editor } = window as unknown as { editor: { document: { paragraphs: readonly Item[] } } }
  return editor.document.paragraphs.map(textOf)
}

async function bundleOther(): Promise<string> {
  const source = `
    import { schema } from 'prosemirror-schema-basic'
    import { EditorState } from 'prosemirror-state'
    import { EditorView } from 'prosemirror-view'
    window.openText = paragraphs => {
      const content = paragraphs.map(text => schema.node('paragraph', null, text === '' ? [] : [schema.text(text)]))
      new EditorView(document.body, { state: EditorState.create({ doc: schema.node('doc', null, content) }) })
    }`
  const entry = `${alternativesFolder}text-page.js`
  writeFileSync(entry, source)
  await build({
    configFile: false,
    logLevel: 'error',
    root: alternativesFolder,
    build: { lib: { entry, formats: ['iife'], name: 'textPage', fileName: () => 'bundle.js' }, outDir: 'out' },
  })
  return readFileSync(`${alternativesFolder}out/bundle.js`, 'utf8')
}

/**
 * Returns the unshared memory of the browser's largest page process, in MB. This is the process of the measured page.
 */
async function memoryOfPage(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const sizes = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => {
      const [, resident = 0, shared = 0] = readFileSync(`/proc/${id}/statm`, 'utf8').split(' ').map(Number)
      return ((resident - shared) * 4096) / 1e6
    })
  return Math.max(...sizes)
}
