/*
 * Runs the editors against a simulated app, and checks what the app is told and what the user sees
 * when a document opens, is saved or fails to load. `installApp` goes into the host page before
 * its scripts and records the calls of the bridge in `calls`. `callsUpTo` waits for one call and
 * empties that list, so a test reads the calls step by step and in order. Two tests load an editor
 * page directly, without the host page or the app.
 */
import type { Frame, Page, Route } from 'playwright-core'
import { describe, expect, inject } from 'vitest'
import type { DocEditor } from '../../src/web-apps/apps/api/documents/doc-editor'
import type { InterfaceLocale } from '../../src/web-apps/apps/common/mobile/boot/interface-language'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { awaitedLater, test } from './page-test'
import { presentationTitled, titlesIn, writeTitle } from './small-presentation'

/** Functions and data of the simulated app in the host page. */
interface App {
  /**
   * Each entry is an operation and its arguments, joined by blanks, such as `goBack` or `editorErr
   * 7891 …`. `callsUpTo` removes what it reads.
   */
  calls: string[]
  /** Result code of the next saves. */
  saveCode: number
  /**
   * `installApp` does not set this member or those below, so they can be used only after the host
   * page has loaded.
   */
  JS_saveToQuit(isQuit: number): void
  JS_getDocumentHead(): string
  docEditor: DocEditor
}

/**
 * Simulates the app with both forms of its bridge, and records all calls. Runs in the host page before the page's own
 * scripts.
 */
function installApp(): void {
  const app = window as unknown as App & { JS_saveAppNotify(code: number): void }
  app.calls = []
  app.saveCode = 0
  const answer = (operation: string, args: unknown[]): unknown => {
    app.calls.push([operation, ...args].join(' '))
    // The result comes in a later task, when `save2App` has already returned. `saveCode` is read
    // at that moment: 0 lets the editor leave, and 2 makes the save fail.
    if (operation === 'save2App') setTimeout(() => app.JS_saveAppNotify(app.saveCode))
    return ''
  }
  // Any name read from the proxy gives a function, so no list of operations is needed. A call is
  // recorded when the function runs, not when its name is read.
  const offer =
    (_target: object, operation: string) =>
    (...args: unknown[]) =>
      answer(operation, args)
  Object.assign(window, {
    MirvaleNative: new Proxy({}, { get: offer }),
    prompt(message: string) {
      // The second form of the bridge sends a JSON array through `prompt`: `["goBack"]` is
      // recorded as `goBack`, just as by the proxy.
      const [operation, ...args] = JSON.parse(message) as [string, ...unknown[]]
      return answer(operation, args)
    },
  })
}

type OpenPage = (address: string) => Promise<Page>

/** Opens a document in the host page. `options` are additional parameters of the page. */
async function openDocument(openPage: OpenPage, content: string, options: Record<string, string> = {}): Promise<Page> {
  // An init script works only in pages loaded after it was added, so the host page must not be
  // loaded yet.
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  await showDocument(page, content, options)
  return page
}

/**
 * A test that calls this itself can add its own routes after `installApp` and before the host page
 * loads.
 */
async function showDocument(page: Page, content: string, options: Record<string, string> = {}): Promise<void> {
  await page.route('**/opened.pptx', route => route.fulfill({ body: content }))
  // If no document type is given, the file type decides which editor opens the file.
  const document = { filetype: 'pptx', fileuri: new URL('opened.pptx', inject('siteAddress')).href }
  // `options` come last and win: `{ env: 'ios' }` replaces `android`.
  const parameters = new URLSearchParams({ env: 'android', ...document, ...options })
  await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
}

/**
 * Waits for a call of the app that begins with `last`, and returns all calls since the last time. Questions about the
 * device are left out.
 */
async function callsUpTo(page: Page, last: string): Promise<string[]> {
  await page.waitForFunction(last => (window as unknown as App).calls.some(call => call.startsWith(last)), last)
  // Calls that came after the awaited one are taken too, so a later wait for the same operation
  // needs a new call.
  const calls = await page.evaluate(() => (window as unknown as App).calls.splice(0))
  // The pattern covers the whole text, so a question with arguments would stay in the list.
  return calls.filter(call => !/^(fontsHost|i18nHost|isInGlobal|isTablet|isKeyboardVisible)$/.test(call))
}

/**
 * Looks the frame up again on each use. It must already exist, as `!` hides an `undefined` only
 * from the type checker.
 */
const editorFrame = (page: Page): Frame => page.frames().find(frame => frame.name() === 'frameEditor')!

const changeTitle = (page: Page, title: string) => writeTitle(editorFrame(page), title)

const quit = (page: Page) => page.evaluate(() => (window as unknown as App).JS_saveToQuit(1))
/** Returns the titles in the documents that the app received to save. */
const savedTitles = (calls: readonly string[]) =>
  calls.filter(call => call.startsWith('save2App')).map(call => titlesIn(call).join())

describe.each(['android', 'ios'])('with the bridge of %s', env => {
  test('a document is opened, changed and saved', async ({ openPage }) => {
    const page = await openDocument(openPage, presentationTitled('Hello'), { env })
    expect(await callsUpTo(page, 'onDocLoaded')).toEqual(['onInited', 'onDocLoaded'])
    await changeTitle(page, 'Hello you')
    await callsUpTo(page, 'documentModified')

    await quit(page)
    const calls = await callsUpTo(page, 'goBack')
    // The document is unmodified after its changes were sent, which is also reported to the app.
    const asked = calls.filter(call => call !== 'documentModified').map(call => call.split(' ', 1)[0])
    // `goBack` comes last: the editor is left only after the app has answered that the file was
    // saved.
    expect(asked).toEqual(['showLoading', 'save2App', 'hideLoading', 'goBack'])
    expect(savedTitles(calls)).toEqual(['Hello you'])
  })
})

test('text is drawn with the glyphs of a font from the resource folder', async ({ openPage }) => {
  const page = await openDocument(openPage, presentationTitled('Hello'))
  await callsUpTo(page, 'onDocLoaded')
  await editorFrame(page).waitForFunction(() =>
    [...document.querySelectorAll<HTMLCanvasElement>('#id_viewer canvas')].some(canvas => {
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
      // The data has four bytes per pixel, so index 8 is the red of the third pixel and index 11
      // its opacity. An untouched pixel is 0, 0, 0, 0 and would pass as black without the check
      // for 255.
      return data.some((value, index) => index % 4 === 0 && value < 50 && data[index + 3] === 255)
    }),
  )
})

test('a document opened for viewing cannot be changed', async ({ openPage }) => {
  const page = await openDocument(openPage, presentationTitled('Hello'), { action: 'view' })
  await callsUpTo(page, 'onDocLoaded')
  await changeTitle(page, 'Hello you')
  expect(await page.evaluate(() => (window as unknown as App).JS_getDocumentHead())).toBe('Hello')
})

test('a failed save leaves the document open and modified', async ({ openPage }) => {
  const page = await openDocument(openPage, presentationTitled('Hello'))
  await callsUpTo(page, 'onDocLoaded')
  // Nothing waits for `documentModified` here, so the new title must be in the saved file even if
  // the app quits right after the typing.
  await changeTitle(page, 'Still being typed')
  await page.evaluate(() => ((window as unknown as App).saveCode = 2))
  await quit(page)
  expect(savedTitles(await callsUpTo(page, 'hideLoading'))).toEqual(['Still being typed'])
  const isModified = () => editorFrame(page).evaluate('MirvaleExt.isDocumentModified()')
  expect(await isModified()).toBe(true)
  // The same document is saved again, now with success, which shows that the failure did not block
  // later saves.
  await page.evaluate(() => ((window as unknown as App).saveCode = 0))
  await quit(page)
  expect((await callsUpTo(page, 'goBack')).at(-1)).toBe('goBack')
  expect(await isModified()).toBe(false)
})

test.for<[name: string, content: string, code: number, words: string]>([
  ['an office package', 'PK\x03\x04', 7891, 'convert'],
  ['another editor’s document', 'XLSY;v0;1;a', 7892, 'not a document'],
  ['half a document', 'PPTY;v0;10;Hello', 7893, 'damaged'],
])('%s is refused, and the editor can be left', async ([_name, content, code, words], { openPage }) => {
  const page = await openDocument(openPage, content)
  const calls = await callsUpTo(page, 'editorErr')
  // The whole list is compared, so the test also fails if `onDocLoaded` is reported for a refused
  // file.
  expect(calls).toEqual(['onInited', expect.stringMatching(`^editorErr ${code} .*${words}`)])
  expect(await editorFrame(page).getByRole('alertdialog').textContent()).toContain(words)
  await quit(page)
  // There is nothing to save, so the editor is left without `showLoading` or `save2App`.
  expect(await callsUpTo(page, 'goBack')).toEqual(['goBack'])
})

test('the host page can send the content of a document to the editor', async ({ openPage }) => {
  const page = await openDocument(openPage, 'PPTY;v0;10;Hello')
  await callsUpTo(page, 'editorErr')
  await page.evaluate(
    content => (window as unknown as App).docEditor.openDocument(new TextEncoder().encode(content)),
    presentationTitled('Hello'),
  )
  // `onInited` is not expected again, because the running editor takes the new content.
  expect(await callsUpTo(page, 'onDocLoaded')).toEqual(['onDocLoaded'])
  // The dialog about the damaged file closes when another document opens.
  await expect.poll(() => editorFrame(page).getByRole('alertdialog').count()).toBe(0)
})

test('an editor starts without a host page', async ({ openPage, pageErrors }) => {
  const page = await openPage('web-apps/apps/spreadsheeteditor/mobile/index.html?lang=ar')
  // No app is there to receive `onDocLoaded`, so the test waits for this global instead.
  await page.waitForFunction('window.Zyl')
  expect(
    await page.evaluate(() => {
      const { MirvaleExt, Common } = window as unknown as {
        MirvaleExt: FrameExtension
        Common: { Locale: InterfaceLocale }
      }
      return [MirvaleExt.documentType, MirvaleExt.isKeyboardVisible, Common.Locale.isCurrentLangRtl]
    }),
  ).toEqual(['cell', false, true])
  // There are no Arabic texts, so the English ones are shown.
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('ar.json')])
})

const notice = 'This document cannot be opened here.'

test.for<[fault: string, parameters: Record<string, string>, file: string | undefined, error: string]>([
  ['a kind of editor that is not there', { type: 'desktop' }, undefined, '7881 Resource Error: IFRAME'],
  ['a script that does not load', {}, '**/parts/start-document-*.js*', 'did not load'],
  ['a host page without its embedding script', {}, '**/documents/api.js', '7880 ReferenceError'],
])(
  '%s: the user sees an error, and the app is told the reason',
  async ([_fault, options, file, error], { openPage, pageErrors }) => {
    const page = await openPage('about:blank')
    await page.addInitScript(installApp)
    if (file) await page.route(file, route => route.fulfill({ status: 404 }))
    const parameters = new URLSearchParams({ env: 'android', filetype: 'docx', fileuri: 'data:,a', ...options })
    await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    expect(await callsUpTo(page, 'editorErr')).toEqual([expect.stringContaining(error)])
    // Depending on the fault, the notice can be in the host page or in the frame, so the texts of
    // all frames are joined.
    const texts = () => Promise.all(page.frames().map(frame => frame.locator('body').innerText()))
    await expect.poll(async () => (await texts()).join()).toContain(notice)
    pageErrors.length = 0
  },
)

test.for([
  ['once: it is fetched again', 1, 'onDocLoaded', ''],
  ['always: the user reads why nothing opens', Infinity, 'editorErr 7892', 'Check the connection'],
] as const)(
  'a sign-in page is received instead of the engine, %s',
  async ([_case, times, call, text], { openPage, pageErrors }) => {
    const page = await openPage('about:blank')
    await page.addInitScript(installApp)
    // After `times` answers the route steps aside. With 1, the second request gets the real script
    // and the document opens; with `Infinity`, each attempt gets the sign-in page.
    await page.route('**/parts/engine-base-*.js*', route => route.fulfill({ body: '<html>Sign in' }), { times })
    await showDocument(page, presentationTitled('Hello'))
    await callsUpTo(page, call)
    await expect.poll(() => editorFrame(page).locator('.application').innerText()).toContain(text)
    pageErrors.length = 0
  },
)

test('missing scripts are reported to the app once when they are needed, but not when they are fetched ahead', async ({
  openPage,
  pageErrors,
}) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const screens = /\/parts\/(screens|settings-view)-/
  await page.route(screens, route => route.abort())
  // The wait starts before the page loads, or a request that fails early would be missed.
  const isMissing = awaitedLater(page.waitForEvent('requestfailed', request => screens.test(request.url())))
  await showDocument(page, presentationTitled('Hello'))
  await isMissing
  await editorFrame(page).locator('#btn-settings').tap()
  await editorFrame(page).getByText('Check the connection').waitFor()
  // This is the first reading of `calls`, so it covers everything since the start. A report about
  // the scripts fetched ahead would appear as an additional entry.
  const errors = (await callsUpTo(page, 'editorErr')).filter(call => call.startsWith('editorErr 7881'))
  expect(errors).toEqual([expect.stringMatching(screens)])
  pageErrors.length = 0
})

test('a cached page whose scripts no longer exist is replaced by the current page of the server', async ({
  openPage,
  pageErrors,
}) => {
  const page = await openPage('about:blank')
  await page.addInitScript(installApp)
  const replaceScript = async (route: Route) => {
    const response = await route.fetch()
    // Replaces the name up to the next dot: `start-presentation-abc.js` becomes `start-gone.js`.
    await route.fulfill({ response, body: (await response.text()).replace(/start-presentation-[^.]+/g, 'start-gone') })
  }
  await page.route('**/presentationeditor/mobile/index.html*', replaceScript, { times: 1 })
  await showDocument(page, presentationTitled('Hello'))
  // The page is requested twice, as only the first answer is altered, but the app hears `onInited`
  // once.
  expect(await callsUpTo(page, 'onDocLoaded')).toEqual(['onInited', 'onDocLoaded'])
  pageErrors.length = 0
})

test('the customer name of the host is shown while the editor loads', async ({ openPage }) => {
  const page = await openPage('about:blank')
  // The handler never answers, so the request stays pending and the editor remains in its loading
  // state.
  await page.route('**/parts/start-document-*.js*', () => {})
  const query = 'indexPostfix=_loader&customer=Harbour%20Office&uitheme=default-dark'
  const address = `web-apps/apps/documenteditor/mobile/index_loader.html?${query}`
  // Waiting for the load event could take forever with a script held back, so `commit` is enough
  // here.
  await page.goto(new URL(address, inject('siteAddress')).href, { waitUntil: 'commit' })
  await page.getByText('Harbour Office').waitFor()
  expect(await page.locator('.skl-navbar').evaluate(bar => getComputedStyle(bar).backgroundColor)).toBe(
    'rgb(35, 35, 35)',
  )
})
