/*
 * Tests the embedding object of api.js from the host's side, with a small script in the frame
 * instead of an editor. Messages cross in both directions: send() lets the frame report an event
 * to the host, commands() collects what the host has sent to the frame, and heard() returns what
 * reached the host's handlers. Each test calls openHost first, which sets up the served pages, and
 * then creates an editor. Nearly everything can thus be checked without loading a document.
 */
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { EditorConfig } from '../../src/web-apps/apps/api/documents/editor-config'
import { awaitedLater, test } from './page-test'

/**
 * Page that replaces the editor in the frame. It keeps the commands that it receives, and sends the events of a test.
 */
const frameMarkup = `<script>
  const parameters = new URLSearchParams(location.search)
  window.frameEditorId = parameters.get('frameEditorId')
  window.commands = []
  onmessage = ({ data }) => commands.push(typeof data === 'string' ? JSON.parse(data) : data)
  function send(event, data, frameEditorId = parameters.get('frameEditorId')) {
    parent.postMessage(JSON.stringify({ event, data, frameEditorId }), parameters.get('parentOrigin'))
  }
</script>`

/**
 * The margin and padding put the frame 20 pixels from the left and 30 from the top, which the
 * mouse test below relies on.
 */
const hostMarkup = `<body style="margin: 0; padding: 30px 0 0 20px">
  <div id="place"></div>
  <script src="/web-apps/apps/api/documents/api.js"></script>
</body>`

type Frame = Window & { commands: { command: string; data: unknown }[]; send(...message: unknown[]): void }
type Host = Window & { editor: InstanceType<typeof DocsAPI.DocEditor>; heard: unknown[]; frames: [Frame] }

async function openHost(openPage: (address: string) => Promise<Page>): Promise<Page> {
  // The routes must exist before the host page is requested, so the page starts out blank.
  const page = await openPage('about:blank')
  const serve = (address: RegExp, body: string) =>
    page.route(address, route => route.fulfill({ body, contentType: 'text/html' }))
  await serve(/\/host\.html$/, hostMarkup)
  await serve(/editor\/(mobile|main)\/index\.html/, frameMarkup)
  // Host and frame have the same origin, so the tests can reach into the frame through frames[0].
  await page.goto(new URL('host.html', inject('siteAddress')).href)
  return page
}

/** Creates the editor. The handlers named in `events` add the data that they receive to `heard`. */
async function createEditor(page: Page, events: string[], config: EditorConfig = {}): Promise<void> {
  await page.evaluate(
    ([events, config]) => {
      const host = window as unknown as Host
      // A second editor on the same page starts with an empty list.
      host.heard = []
      const handler = (name: string) => (event: { data?: unknown }) => host.heard.push([name, event.data])
      // The given config can replace the type and the whole document, but not the events, which
      // come last.
      host.editor = new DocsAPI.DocEditor('place', {
        type: 'mobile',
        document: { url: 'letter', fileType: 'docx', key: 'k' },
        ...config,
        events: Object.fromEntries(events.map(name => [name, handler(name)])),
      })
    },
    [events, config] as const,
  )
  // The frame sets its message listener in the same script as commands, so once commands exists,
  // no message is lost.
  await page.waitForFunction(() => (window as unknown as Host).frames[0]?.commands !== undefined)
}

const send = (page: Page, ...message: unknown[]) =>
  page.evaluate(message => (window as unknown as Host).frames[0].send(...message), message)

const heard = (page: Page) => page.evaluate(() => (window as unknown as Host).heard)

/** Waits until `count` commands have reached the frame, and returns the names and data of all new ones. */
async function commands(page: Page, count: number) {
  await page.waitForFunction(count => (window as unknown as Host).frames[0].commands.length >= count, count)
  // splice(0) also removes the commands from the frame, so the next call counts from zero again.
  // If more than count have arrived, they are returned as well and show up in the comparison.
  return page.evaluate(() =>
    (window as unknown as Host).frames[0].commands.splice(0).map(({ command, data }) => [command, data] as const),
  )
}

test('a ready frame receives its configuration and the document, and then the host is notified', async ({
  openPage,
}) => {
  const page = await openHost(openPage)
  await createEditor(page, ['onAppReady', 'onError'])
  // The host must ignore this event and the next two messages: this one names another editor, the
  // second has the right name but comes from the host window itself, and the third can't be
  // parsed.
  await send(page, 'onError', 'another editor', 'elsewhere')
  await page.evaluate(() => window.postMessage('{"event":"onError","frameEditorId":"place"}', '*'))
  await page.evaluate(() => window.postMessage('not JSON', '*'))
  // Every plain object inherits a constructor, so looking up a handler by this name could find a
  // function that nobody has registered.
  await send(page, 'constructor')
  await send(page, 'onAppReady')
  // The title is made from the file type, as the document has none. Closing can't be requested
  // because there is no handler for it.
  expect(await commands(page, 2)).toEqual([
    ['init', { config: expect.objectContaining({ lang: 'en', canRequestClose: false }) }],
    ['openDocument', { doc: expect.objectContaining({ url: 'letter', title: 'Unnamed.docx', isForm: false }) }],
  ])
  expect(await heard(page)).toEqual([['onAppReady', undefined]])

  // The click lands on the host page beside the frame. Its position is passed on relative to the
  // frame: 5 - 20 = -15 and 10 - 30 = -20.
  await page.mouse.click(5, 10)
  expect(await commands(page, 1)).toEqual([
    ['processMouse', { type: 'mouseup', x: -15, y: -20, event: { isTrusted: true } }],
  ])
})

test('commands carry their data, and the bytes of a document are moved out of the host page', async ({ openPage }) => {
  const page = await openHost(openPage)
  await createEditor(page, [])
  const bytesLeft = await page.evaluate(() => {
    const { editor } = window as unknown as Host
    const bytes = new Uint8Array([1, 2, 3])
    // This is called first but expected last below, because late puts it off until the other
    // commands have been sent.
    editor.grabFocus({ late: true })
    editor.openDocument(bytes)
    editor.showMessage('Title')
    editor.denyEditingRights('no')
    editor.serviceCommand('save', 1)
    // Moving a buffer to another window leaves the sender's array with length 0, whereas a copy
    // would still have 3.
    return bytes.length
  })
  expect(bytesLeft).toBe(0)
  expect((await commands(page, 5)).map(([command, data]) => [command, data])).toEqual([
    ['openDocumentFromBinary', expect.anything()],
    ['showMessage', { msg: 'Title' }],
    ['processRightsChange', { enabled: false, message: 'no' }],
    ['internalCommand', { command: 'save', data: 1 }],
    ['grabFocus', { late: true }],
  ])
})

test('the embedding object answers requests that have no handler', async ({ openPage }) => {
  const page = await openHost(openPage)
  await createEditor(page, [])
  await send(page, 'onRequestEditRights')
  expect(await commands(page, 1)).toEqual([['applyEditRights', { allowed: false, message: "handler isn't defined" }]])

  // The reload may begin as soon as the event arrives, so waiting for it has to start earlier.
  const reload = awaitedLater(page.waitForEvent('load'))
  await send(page, 'onSwitchEditorType', { type: 'desktop', restart: true })
  await reload
  // This asks for the type "mobile" again, yet the address below contains "main": the switch must
  // outlast the reload.
  await createEditor(page, [])
  expect(await page.getAttribute('iframe', 'src')).toContain('documenteditor/main/index.html')
})

test('a destroyed editor ignores commands, and another editor can take its place', async ({ openPage }) => {
  const page = await openHost(openPage)
  await createEditor(page, ['onAppReady'])
  await page.evaluate(() => {
    const { editor } = window as unknown as Host
    editor.destroyEditor()
    editor.showMessage('lost')
  })
  // The element with this id must be back, since the next editor is created in its place.
  expect(await page.locator('div#place').count()).toBe(1)
  await createEditor(page, ['onAppReady'])
  await send(page, 'onAppReady')
  await commands(page, 2)
  // Handlers look up the list when an event arrives, so a listener left over from the first editor
  // would add a second entry here.
  expect(await heard(page)).toHaveLength(1)
})

test('a class can contain the event handlers, and a handler that is null grants no permission', async ({
  openPage,
}) => {
  const page = await openHost(openPage)
  await page.evaluate(() => {
    // onRequestRename is on the prototype, so it is missed if only own properties are searched,
    // and it fails if it is called without its object. onRequestClose exists but is null, which
    // must count as no handler.
    class Events {
      heard: unknown[] = []
      onRequestClose = null
      onRequestRename({ data }: { data: string }) {
        this.heard.push(data)
      }
    }
    const events = new Events()
    const document = { url: 'letter', fileType: 'docx', key: 'k' }
    const config = { type: 'mobile', document, events } as unknown as EditorConfig
    // Both names refer to the same array, so heard() also works with this class.
    Object.assign(window, { heard: events.heard, editor: new DocsAPI.DocEditor('place', config) })
  })
  await page.waitForFunction(() => (window as unknown as Host).frames[0]?.commands !== undefined)
  await send(page, 'onRequestRename', 'Plan')
  await send(page, 'onAppReady')
  const [[, data] = []] = await commands(page, 2)
  expect(data).toMatchObject({ config: { canRename: true, canRequestClose: false } })
  expect(await heard(page)).toEqual(['Plan'])
})

test('whether a PDF file is a form is checked after the frame has loaded', async ({ openPage }) => {
  const page = await openHost(openPage)
  await createEditor(page, [], { token: 't', document: { url: 'a', fileType: 'pdf', key: 'k' } })
  // The frame hasn't reported that it is ready, so the check can't depend on that event.
  expect(await commands(page, 1)).toEqual([['checkParams', { url: 'a', token: 't', key: 'k' }]])
})

test('warming up loads the editors without opening one', async ({ openPage }) => {
  const page = await openPage('editor91/debug/editor_debug.html')
  // The responses are awaited before warming up starts, or a fast one could be missed.
  const scripts = ['document', 'spreadsheet', 'presentation'].map(name =>
    page.waitForResponse(new RegExp(`/parts/start-${name}-.+\\.js$`)),
  )
  await page.evaluate(() => DocsAPI.DocEditor.warmUp('samples'))
  expect((await Promise.all(scripts)).map(response => response.status())).toEqual([200, 200, 200])
  // The list includes the page's main frame, so there is just one other.
  expect(page.frames()).toHaveLength(2)
})
