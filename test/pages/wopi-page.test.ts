/*
 * Checks the pages through which a document store embeds the editor. `openStore` plays the store:
 * it answers requests for a made-up address with a page that frames the editor, and fills the
 * editor's real template on the way to the browser. Windows collect the messages they receive in
 * `heard`, which the tests wait for and compare. The conversion page needs no store and is opened
 * directly.
 */
import type { Frame, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { test } from './page-test'
import { presentationIsOpen, presentationTitled, writeTitle } from './small-presentation'

/** Fills a template in the same way as the server of a document store. */
function fillTemplate(template: string, attributes: Record<string, string>, scriptValues: Record<string, unknown>) {
  const escaped = new Map<string, string>()
  for (const [name, text] of Object.entries(attributes)) {
    // The ampersand has to be first. Otherwise the one in `&quot;` would be escaped again, and the
    // attribute would contain `&quot;` as text.
    escaped.set(name, text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;'))
  }
  for (const [name, value] of Object.entries(scriptValues)) {
    escaped.set(name, JSON.stringify(value).replaceAll('<', '\\u003c'))
  }
  // The single pass leaves braces inside inserted values alone, and the function keeps `$&` in a
  // value from being read as a pattern. Slots without a value become empty.
  return template.replace(/{{(\w+)}}/g, (_slot, name: string) => escaped.get(name) ?? '')
}

const editorPage = 'web-apps/apps/api/wopi/editor-wopi.html'
const storeOrigin = 'http://store.test'

interface Message {
  MessageId: string
  Values: Record<string, unknown>
}

/** Window of the page, with the messages that it has received. */
type Listener = Window & { heard: unknown[] }

const hearMessages = () => {
  const listener = window as unknown as Listener
  listener.heard = []
  // Messages that are not strings are skipped. The function is sent to the browser as source text,
  // so it can't use anything defined outside it.
  listener.addEventListener('message', ({ data }) => typeof data === 'string' && listener.heard.push(JSON.parse(data)))
}

/** Opens the store's page with the editor in a frame. `fileInfo` can also be text that is not JSON. */
async function openStore(
  openPage: (address: string) => Promise<Page>,
  fileInfo: object | string,
  documentType = 'word',
): Promise<Page> {
  const page = await openPage('about:blank')
  const address = new URL(editorPage, inject('siteAddress')).href
  await page.route(address, async route => {
    const template = await (await route.fetch()).text()
    const attributes = {
      key: 'k',
      fileInfo: typeof fileInfo === 'string' ? fileInfo : JSON.stringify(fileInfo),
      userAuth: JSON.stringify({ wopiSrc: 'w', userSessionId: 'session', mode: 'edit' }),
      queryParams: JSON.stringify({ mobile: '1' }),
      docsApiConfig: '{}',
      apiQuery: '',
    }
    // The token would break out of its script if `fillTemplate` didn't escape it.
    const body = fillTemplate(template, attributes, { documentType, token: '</script><b>' })
    await route.fulfill({ body, contentType: 'text/html' })
  })
  const markup = `<iframe src="${address}" style="position: fixed; inset: 0; width: 100%; height: 100%"></iframe>`
  // Init scripts run in each frame before the scripts of its page. So the frames inside also have
  // `heard`, and no early message is missed.
  await page.addInitScript(hearMessages)
  await page.route(`${storeOrigin}/`, route => route.fulfill({ body: markup, contentType: 'text/html' }))
  await page.goto(storeOrigin)
  return page
}

/** Waits for `count` messages, and returns all messages that the store has received. */
async function storeMessages(page: Page, count: number): Promise<Message[]> {
  await page.waitForFunction(count => (window as unknown as Listener).heard.length >= count, count)
  return page.evaluate(() => (window as unknown as Listener).heard as Message[])
}

const postFromParent = (frame: Frame, message: object) =>
  frame.evaluate(text => window.frames[0]?.postMessage(text, '*'), JSON.stringify(message))

test('a document store is notified of loading and changes, and can move the focus', async ({ openPage }) => {
  const page = await openStore(
    openPage,
    {
      BaseFileName: 'Talk.pptx',
      FileUrl: `data:,${encodeURIComponent(presentationTitled('Dear'))}`,
      UserCanWrite: true,
      EditNotificationPostMessage: true,
      PostMessageOrigin: `${storeOrigin}/`,
    },
    'slide',
  )
  expect(await storeMessages(page, 1)).toEqual([
    {
      MessageId: 'App_LoadingStatus',
      SendTime: expect.any(Number),
      Values: {
        DocumentLoadedTime: expect.any(Number),
        Status: 'Document_Loaded',
        'ui-language': 'en-US',
        wdUserSession: 'session',
      },
    },
  ])
  const editor = page.frames().find(frame => frame.name() === 'frameEditor')!
  // Printing and sharing wait for this file.
  await presentationIsOpen(editor)
  expect(await editor.evaluate('new Promise(resolve => MirvaleExt.requestDownload(resolve))')).toMatch(/^(blob|data):/)
  // Two changes are made, but the list below expects a single `Edit_Notification`.
  for (const title of ['Dear you', 'Dear all']) await writeTitle(editor, title)
  expect((await storeMessages(page, 2)).map(message => message.MessageId)).toEqual([
    'App_LoadingStatus',
    'Edit_Notification',
  ])

  // The frame inside is not a store, so its commands are ignored.
  await editor.evaluate(() => window.parent.postMessage('{"MessageId":"Blur_Focus"}', '*'))
  // Sent after the command that must be ignored. Once this one has arrived, the check for
  // `blurFocus` doesn't need to wait for an arbitrary time.
  await postFromParent(page.mainFrame(), { MessageId: 'Grab_Focus' })
  await editor.waitForFunction(() =>
    (window as unknown as Listener).heard.some(message => Reflect.get(Object(message), 'command') === 'grabFocus'),
  )
  const commands = await editor.evaluate(() => (window as unknown as Listener).heard)
  expect(commands).not.toContainEqual(expect.objectContaining({ command: 'blurFocus' }))
})

// The three cases are JSON that breaks off, an object without `BaseFileName`, and valid JSON that
// is not an object.
test.for(['{"BaseFileName":', '{"BreadcrumbDocName":"<img src=x>"}', 'null'])(
  'file information without a file name shows an error message: %s',
  async (fileInfo, { openPage }) => {
    const page = await openStore(openPage, fileInfo)
    const panel = page.frameLocator('iframe').locator('.error-panel')
    await panel.waitFor()
    expect(await panel.textContent()).toBe('Sorry, editor could not be loaded. Please contact your administrator.')
  },
)

test('the conversion page shows one panel at a time', async ({ openPage }) => {
  const page = await openPage('web-apps/apps/api/wopi/convert-and-edit.html')
  // Hidden elements and disabled buttons are left out, so the list shows what a user can read or
  // press, in the order of the document.
  const shown = () => page.locator('h1:visible, p:visible, button:enabled:visible').allTextContents()
  const title = 'Converting your file so you can edit it...'
  expect(await shown()).toEqual([title])
  await page.evaluate('showPanel("success")')
  expect(await shown()).toEqual([title, 'Open converted file'])
  await page.evaluate('showPanel("error")')
  expect(await shown()).toEqual(['Conversion failed', "Sorry, we weren't able to convert the file for editing."])
})
