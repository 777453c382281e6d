/*
 * Runs plugins from another site inside the editor and checks the messages that both sides
 * exchange. The frames are nested: a host page holds the editor, and the editor holds the plugins.
 * Routes answer for the host page, the sample and the plugins, so those need no real server. A
 * test opens a sample, starts a plugin by its guid and finds its frame. From there it speaks for
 * the plugin through `say`, reads what arrived in `heard`, and looks into the editor with `ask`.
 */
import type { Frame, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { PluginsManager } from '../../src/engine/common/plugins/plugins-manager'
import { test } from './page-test'

type Message = Readonly<Record<string, unknown>>

/** Page of a plugin. It records the messages that it receives, and responds to "init". */
const pluginPage = `<script>
  const heard = []
  const say = message => parent.postMessage(JSON.stringify(message), '*')
  onmessage = ({ data }) => {
    heard.push(JSON.parse(data))
    if (heard.at(-1).type === 'init') say({ type: 'ready' })
  }
</script>`

const pluginSite = 'https://plugins.example/'
/**
 * A plugin is told the position of a tapped button in this list, so "OK" is reported as button 1.
 */
const buttons = [{ text: 'For writers', isViewer: false }, { text: 'OK' }]
/**
 * The file name in the address is the guid, which `frameOf` relies on. The plugin "unseen" is not
 * visual, so it runs without a dialog.
 */
const descriptions = ['first', 'second', 'unseen'].map(guid => ({
  guid,
  variations: [{ url: `${pluginSite}${guid}.html`, visual: guid !== 'unseen', size: [300, 100], buttons }],
}))

/**
 * The keys are also used as the document type in the configuration of the editor.
 */
const samples = { word: 'texts/letter.docy', cell: 'budget.xlsy', slide: 'talks/talk.ppty' } as const

class PluginUser {
  readonly page: Page
  private readonly editor: Frame

  constructor(page: Page, editor: Frame) {
    this.page = page
    this.editor = editor
  }

  /** Opens a sample in a host page with plugins of another site, and waits until the plugins can be started. */
  static async open(openPage: (address: string) => Promise<Page>, kind: keyof typeof samples): Promise<PluginUser> {
    const page = await openPage('about:blank')
    // Data addresses carry the descriptions themselves, so no route is needed for them.
    const pluginsData = descriptions.map(
      description => `data:application/json,${encodeURIComponent(JSON.stringify(description))}`,
    )
    const config = {
      type: 'mobile',
      documentType: kind,
      document: { url: '/sample' },
      editorConfig: { plugins: { pluginsData } },
    }
    const host = `<div id="place"></div><script src="/web-apps/apps/api/documents/api.js"></script>
      <script>new DocsAPI.DocEditor('place', ${JSON.stringify(config)})</script>`
    const site = inject('siteAddress')
    // The pattern fits every address that contains "example/", so a plugin frame that moves to
    // elsewhere.example gets the same page again.
    await page.route(/example\//, route => route.fulfill({ body: pluginPage, contentType: 'text/html' }))
    await page.route(new URL('sample', site).href, route =>
      route.fulfill({ path: `src/editor91/debug/samples/${samples[kind]}` }),
    )
    // An empty answer here leaves the descriptions from the configuration as the plugins to work
    // with.
    await page.route(new URL('plugins.json', site).href, route => route.fulfill({ json: {} }))
    await page.route(new URL('host.html', site).href, route => route.fulfill({ body: host, contentType: 'text/html' }))
    // The routes above must be in place before this call, because loading the host page starts the
    // requests for the others.
    await page.goto(new URL('host.html', site).href)
    const editor = (await (await page.waitForSelector('iframe')).contentFrame())!
    // The frame exists before its scripts have run. `start` needs this global object.
    await editor.waitForFunction('window.g_zyl_plugins')
    return new PluginUser(page, editor)
  }

  async start(guid: string): Promise<void> {
    await this.editor.evaluate(
      name => (window as unknown as { g_zyl_plugins: PluginsManager }).g_zyl_plugins.run(name),
      guid,
    )
  }

  /**
   * Evaluates an expression in the frame of the editor. If the result is a promise, its value is
   * awaited, which one test uses for a pause.
   */
  ask(expression: string): Promise<unknown> {
    return this.editor.evaluate(expression)
  }

  tap(text: string): Promise<void> {
    return this.editor.getByText(text, { exact: true }).tap()
  }

  /** Returns the frame of a running plugin. */
  async frameOf(guid: string): Promise<Frame> {
    // Searches the frames of the whole page, since a plugin is two levels down. A frame that has
    // moved to another site is still found if its file name is the same.
    const find = () => this.page.frames().find(frame => frame.url().endsWith(`${guid}.html`))
    await expect.poll(find).toBeDefined()
    return find()!
  }
}

/**
 * The expression is text because `say` exists only in the page of the plugin. The JSON form of a
 * message is also a valid object literal there.
 */
const say = (frame: Frame, message: Message) => frame.evaluate(`say(${JSON.stringify(message)})`)

/** Waits with a timer, because hidden frames of other sites get no animation frames. */
const waitFor = (frame: Frame, expression: string) => frame.waitForFunction(expression, undefined, { polling: 50 })

/** Waits for a message of the given type, and returns the last one. */
async function hears(frame: Frame, type: string): Promise<Message> {
  // Also finds a message that arrived before this call, so a quick answer is not lost. For the
  // same reason, a second wait for the same type can return the old message at once.
  const message = await waitFor(frame, `heard.findLast(message => message.type === '${type}')`)
  return (await message.jsonValue()) as Message
}

/**
 * For each kind, `read` looks at the place that `write` changes, so its result can be compared
 * before and after.
 */
const scripts = {
  word: { write: "Api.GetDocument().GetItem(0).AddText('Ada', 0)", read: 'Api.GetDocument().GetItem(0).GetText()' },
  cell: { write: "Api.GetRange('H2').SetValue('Ada')", read: "Api.GetRange('H2').GetValue()" },
  slide: {
    write: "Api.GetPresentation().GetItem(0).GetItem(0).GetContent().GetItem(0).AddText('Ada')",
    read: 'Api.GetPresentation().GetItem(0).GetItem(0).GetContent().GetItem(0).GetText()',
  },
} as const

test.for([
  ['text document', 'word'],
  ['workbook', 'cell'],
  ['presentation', 'slide'],
] as const)('a plugin of another site can write into a %s, and one undo reverts it', async ([, kind], { openPage }) => {
  const user = await PluginUser.open(openPage, kind)
  const { write, read } = scripts[kind]
  await user.start('first')
  const plugin = await user.frameOf('first')
  // The frame can be found before the editor has greeted it, so this also waits until the plugin
  // is connected.
  expect(await hears(plugin, 'init')).toMatchObject({ guid: 'first', editorType: kind })
  await user.tap('OK')
  expect(await hears(plugin, 'button')).toMatchObject({ button: '1' })
  const before = await user.ask(`g_zyl_plugins.runInternal(\`${read}\`)`)
  // The value of the last expression comes back to the plugin, which is why `read` follows `write`
  // in the same command.
  await say(plugin, { type: 'command', code: `${write}; ${read}` })
  expect((await hears(plugin, 'onCommandCallback'))['commandReturnData']).toContain('Ada')
  // A single undo must take back the whole command.
  await user.ask('Zyl.editor.zyl_undo()')
  expect(await user.ask(`g_zyl_plugins.runInternal(\`${read}\`)`)).toBe(before)
})

test('the back key hides a plugin, and another plugin gets the dialog after the first one has closed', async ({
  openPage,
}) => {
  const user = await PluginUser.open(openPage, 'word')
  const dialog = user.page.frameLocator('iframe').getByRole('dialog')
  // Puts the cursor into the document first. Otherwise the typed letter might not reach the text
  // even without a dialog, and the check below would prove nothing.
  await user.page.locator('iframe').tap({ position: { x: 150, y: 150 } })
  await user.start('first')
  const first = await user.frameOf('first')
  await hears(first, 'init')
  // The keyboard must not write into the document below the dialog.
  await user.page.keyboard.type('x')
  expect(await user.ask('Zyl.editor.history.canUndo()')).toBe(false)
  // One step forward, two back and one forward try to leave the dialog in both directions. Focus
  // inside the plugin counts too, because its frame is then the active element.
  for (const key of ['Tab', 'Shift+Tab', 'Shift+Tab', 'Tab']) {
    await user.page.keyboard.press(key)
    expect(await dialog.evaluate(element => element.contains(document.activeElement))).toBe(true)
  }
  await say(first, { type: 'resize', width: 100, height: 150 })
  await expect.poll(async () => (await dialog.locator('iframe').boundingBox())?.height).toBe(150)
  // Does what the back key does. The plugin hears button -1, which is no position in its list, and
  // the dialog hides although the plugin has not closed yet.
  expect(await user.ask('MirvaleExt.pop_tryClose()')).toBe(1)
  expect(await hears(first, 'button')).toMatchObject({ button: '-1' })
  await dialog.waitFor({ state: 'hidden' })
  await user.start('second')
  // The second plugin was started while the first one was still running. The dialog can be shown
  // for it after this message.
  await say(first, { type: 'close' })
  await dialog.waitFor()
  await hears(await user.frameOf('second'), 'init')
  // On phones without a back key, a tap next to the dialog hides it.
  await user.page.locator('iframe').tap({ position: { x: 20, y: 20 } })
  await dialog.waitFor({ state: 'hidden' })
})

test('a plugin that reads the text after each cursor movement receives one event for each movement', async ({
  openPage,
}) => {
  const user = await PluginUser.open(openPage, 'word')
  await user.start('unseen')
  const plugin = await user.frameOf('unseen')
  await say(plugin, { type: 'attachEvent', name: 'onTargetPositionChanged' })
  const read = JSON.stringify({ type: 'command', code: scripts.word.read })
  // Reading must not count as a movement. If each read raised the event again, this listener would
  // go on forever, and the count below would exceed 1.
  await plugin.evaluate(`addEventListener('message', ({ data }) => data.includes('"onEvent"') && say(${read}))`)
  // Earlier messages are handled before this call ends.
  await user.ask("g_zyl_plugins.runInternal('1')")
  await user.page.locator('iframe').tap({ position: { x: 150, y: 150 } })
  await hears(plugin, 'onCommandCallback')
  // Gives further events time to arrive. Without the pause, the count could be taken before a
  // second one.
  await user.ask('new Promise(done => setTimeout(done, 200))')
  expect(await plugin.evaluate("heard.filter(({ type }) => type === 'onEvent').length")).toBe(1)
})

test('only plugins can send messages, only for themselves, and only from their own site', async ({ openPage }) => {
  const user = await PluginUser.open(openPage, 'word')
  const text = () => user.ask('Zyl.editor.zyl_getDocumentHead(6)')
  const write = { type: 'command', code: scripts.word.write }
  // Adds a frame from the site of the plugins that the editor has not started as a plugin.
  await user.ask(
    `document.body.append(Object.assign(document.createElement('iframe'), { src: '${pluginSite}other.html' }))`,
  )
  const other = await user.frameOf('other')
  await waitFor(other, 'typeof say === "function"')
  // The message names a plugin, but its frame is not the one of that plugin, so it must have no
  // effect.
  await say(other, { ...write, guid: 'first' })

  await user.start('first')
  const plugin = await user.frameOf('first')
  await hears(plugin, 'init')
  // The message names another plugin, yet the sender itself is closed: the frame that a message
  // comes from decides, not the guid in it.
  await say(plugin, { type: 'close', guid: 'second' })
  await expect.poll(() => user.ask("g_zyl_plugins.getRun('first') === undefined")).toBe(true)

  await user.start('second')
  const moved = await user.frameOf('second')
  await hears(moved, 'init')
  // The frame stays the same but now shows a page of another site. The page is loaded anew, so its
  // `heard` starts empty.
  await moved.goto('https://elsewhere.example/second.html')
  await say(moved, write)
  // Tries the opposite direction: the message about the button must not be delivered to the other
  // site.
  await user.ask("g_zyl_plugins.buttonClick(0, 'second')")
  // Earlier requests would have been handled by the end of this call.
  await user.ask("g_zyl_plugins.runInternal('1')")
  // The letter still begins as before, and neither frame has heard anything.
  expect([await text(), await moved.evaluate('heard.length'), await other.evaluate('heard.length')]).toEqual([
    'Ms Joa',
    0,
    0,
  ])
})
