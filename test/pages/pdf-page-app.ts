/** Simulates the app around the PDF page, and the user's fingers. */

import type { Page } from 'playwright-core'

export type AppPage = Window & {
  /** Calls that the app received, with their first argument. */
  calls: [operation: string, argument?: unknown][]
  /** Number of the chunk that the app refuses in the next file, counted from 1. */
  refusedChunk: number
}

/**
 * Opens a document on the PDF page at `address` in a new `page`, as the app does. Without `file`, the document doesn't
 * exist.
 */
export async function openPdf(page: Page, address: URL, file?: Buffer, lang = 'en'): Promise<void> {
  await page.route('**/document.pdf', route => (file ? route.fulfill({ body: file }) : route.fulfill({ status: 404 })))
  await page.addInitScript(() => {
    const app = Object.assign(window as unknown as AppPage, { calls: [], refusedChunk: 0 })
    const get = (_: object, operation: string) => (argument: unknown) => {
      performance.mark(operation)
      if (operation === 'saveBlob' && --app.refusedChunk === 0) throw new Error('Disk full')
      app.calls.push(argument === undefined ? [operation] : [operation, argument])
      return operation === 'appChannel' ? 'velmar' : ''
    }
    Object.assign(window, { MirvaleNative: new Proxy({}, { get }) })
  })
  const parameters = new URLSearchParams({ file: 'document.pdf', lang, token: 'secret' })
  await page.goto(`${address.href}?${parameters}`)
}

export const waitForCall = (page: Page, expected: string) =>
  page.waitForFunction(
    text => (window as unknown as AppPage).calls.some(call => call.join(' ').includes(text)),
    expected,
  )

/**
 * Returns the calls that the app received since the last time, and the file in them. Usage reports are left out, and
 * the chunks of a file count as one call.
 */
export async function takeCalls(page: Page): Promise<{ calls: string[]; file: Buffer }> {
  const calls = await page.evaluate(() => (window as unknown as AppPage).calls.splice(0))
  const chunks = calls.filter(([operation]) => operation === 'saveBlob').map(([, chunk]) => String(chunk))
  const texts = calls.map(([operation, argument]) =>
    operation === 'postMessage' ? Object.values(JSON.parse(String(argument))).join(' ') : operation,
  )
  return {
    calls: texts.filter((text, index) => text !== 'appUsage' && !(text === 'saveBlob' && texts[index - 1] === text)),
    file: Buffer.concat(chunks.map(chunk => Buffer.from(chunk, 'base64'))),
  }
}

/** Draws with a finger through points of the window, in pixels. */
export async function drawLine(page: Page, points: readonly (readonly [x: number, y: number])[]): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  for (const [index, [x, y]] of points.entries()) await send(index === 0 ? 'touchStart' : 'touchMove', [{ x, y }])
  // If the finger is still moving when it is lifted, the browser ignores the next tap.
  await page.waitForTimeout(100)
  await send('touchEnd', [])
}

export const tap = (page: Page, id: string) => page.locator(`#${id}`).tap()

/**
 * Starts editing, and waits until the pages can be touched. Before that, the library draws pages with annotations
 * again.
 */
export async function startEditing(page: Page): Promise<void> {
  await tap(page, 'editorEdit')
  await layerFor(page, 'stamp').waitFor()
}

const toolButtons = { freetext: 'editorFreeText', ink: 'editorInk', highlight: 'editorHighlight' }

export async function chooseTool(page: Page, tool: keyof typeof toolButtons): Promise<void> {
  await tap(page, toolButtons[tool])
  await layerFor(page, tool).waitFor()
}

/** Begins a text at a point of the window, and waits until the keyboard writes there. */
export async function beginText(page: Page, x: number, y: number): Promise<void> {
  await chooseTool(page, 'freetext')
  await page.touchscreen.tap(x, y)
  await page.locator('.freeTextEditor [contenteditable=true]:focus').waitFor()
}

/** Returns the element that receives the touches on the first page with the given tool. */
const layerFor = (page: Page, tool: string) => page.locator(`.annotationEditorLayer.${tool}Editing`).first()

/** Returns the points of a bent line that begins at the height `top`, in pixels. */
export const bentLine = (top: number) =>
  [
    [80, top],
    [140, top + 30],
    [200, top],
  ] as const

/** Draws a bent line that begins at the height `top` of the view, in pixels, and finishes it. */
export async function drawStroke(page: Page, top: number): Promise<void> {
  await startEditing(page)
  await chooseTool(page, 'ink')
  await drawLine(page, bentLine(top))
  await tap(page, 'editorOK')
}
