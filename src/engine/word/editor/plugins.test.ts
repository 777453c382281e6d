import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../common/base/constants/async-actions'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { inputHooks } from '../../common/input/input-hooks'
import { withoutClasses } from '../../common/plugins/init-attributes'
import { pageLanguage } from '../../common/plugins/page-language'
import type { PluginMessage } from '../../common/plugins/plugin-message'
import { type PluginFrameListener, type PluginPage, registerPluginPage } from '../../common/plugins/plugin-page'
import type { PluginsManager } from '../../common/plugins/plugins-manager'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

type Message = Readonly<Record<string, unknown>>

/** Replaces the page around the editor in tests. Records the messages to plugins and can send messages from them. */
class StandInPage implements PluginPage {
  /**
   * The init message is expected to report the language `de-DE`, which comes from the `lang`
   * parameter here.
   */
  readonly address = 'https://editor.test/?lang=de'
  readonly told: (readonly [place: string, message: Message])[] = []
  readonly frames = new Map<string, string>()
  /**
   * Set when the manager calls `listen`, so a test can speak for a frame only after plugins have
   * been registered.
   */
  listener!: PluginFrameListener
  /**
   * Zero means that nobody waits, because the record has at least one message whenever the two are
   * compared.
   */
  private awaited = 0
  private arrived = (): void => {}
  listen = (listener: PluginFrameListener): void => void (this.listener = listener)
  /**
   * Refuses the `file:` address that the test of system plugins registers.
   */
  mayOpen = (address: string): boolean => address.startsWith('https:')
  openFrame = (frameId: string, address: string): void => void this.frames.set(frameId, address)
  removeFrame = (frameId: string): void => void this.frames.delete(frameId)
  /**
   * Messages to the host go into the same record under the id `host`, so their order relative to
   * those to frames can be checked.
   */
  postToHost = (message: PluginMessage): void => this.postToFrame('host', message)
  letPointerThrough = (): void => {}
  postToFrame = (frameId: string, message: PluginMessage): void => {
    // Parsing the serialized text records what a frame would receive, and later changes to the
    // message object can't alter the record.
    this.told.push([frameId, JSON.parse(message.serialize())])
    // The comparison is for equality, so the promise resolves at the message that reaches the
    // count, not at a later one.
    if (this.told.length === this.awaited) this.arrived()
  }

  /** Simulates that a frame has loaded its page and that the plugin is ready. */
  answer(frameId: string): void {
    // Loading makes the manager send `init`, and only `ready` releases the events held back for
    // the plugin. The order must stay like this.
    this.listener.frameLoaded(frameId)
    this.listener.frameSaid(frameId, { type: 'ready' })
  }

  /** Resolves when this number of messages has been recorded since the last call of `take`. */
  whenTold(count: number): Promise<void> {
    // Messages that were recorded but not taken count too. If the count has been reached before
    // this call, the promise never resolves, so call it before the last expected message arrives.
    // A second call replaces the first.
    this.awaited = count
    return new Promise(resolve => (this.arrived = resolve))
  }

  /** Returns the messages since the last call, each as its frame id and the values of the given fields. */
  take(...fields: readonly string[]): readonly (readonly unknown[])[] {
    // Fields that a message lacks become undefined, so a row also shows which kind of reply it
    // isn't.
    return this.told.splice(0).map(([frameId, message]) => [frameId, ...fields.map(field => message[field])])
  }
}

let page: StandInPage

/** Returns the description of a plugin without a window, with only the fields that a test needs. */
const unseen = (guid: string, more: Message = {}) => ({
  guid,
  baseUrl: 'https://a.test/',
  variations: [{ url: `${guid}.html`, ...more }],
})
const visual = (guid: string) => unseen(guid, { visual: true })

async function withPlugins(editor: WordEditor, ...descriptions: readonly Message[]): Promise<PluginsManager> {
  // The callback is registered before the plugins, so the event can't be missed.
  const started = new Promise<PluginsManager>(resolve => editor.zyl_registerCallback('zyl_onPluginsStarted', resolve))
  editor.isDocumentOpen = true
  editor.zyl_pluginsRegister('', descriptions)
  return started.then(plugins => plugins)
}

/**
 * The head of the document may end in white space that no test has typed, so it is cut off.
 */
const textOf = (editor: WordEditor) => editor.zyl_getDocumentHead(100).trimEnd()
/**
 * The last expression of the script is its result, so the reply to a successful `write('1')`
 * carries '1' and also proves that the script ran to its end.
 */
const write = (text: string) => ({
  type: 'command',
  code: `Api.GetDocument().GetItem(0).AddText('${text}'); '${text}'`,
})

beforeAll(() => realScriptEngine())
beforeEach(() => {
  resetEngine()
  // A new page for each test starts with an empty record and no frames. The registered function
  // reads the variable when it is called.
  page = new StandInPage()
  registerPluginPage(async () => page)
})
// Otherwise the fake timers, the silenced console and the replaced clock would remain in force for
// the tests that follow.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// A code of two letters is completed to a full one, a full one is kept, and anything else, such as
// three letters, falls back to `en-EN`.
test.each([
  ['https://a.test/?lang=fr&x=1', 'fr-FR'],
  ['https://a.test/?x=1&lang=pt-BR', 'pt-BR'],
  ['https://a.test/?lang=fra', 'en-EN'],
  ['https://a.test/', 'en-EN'],
])('a page with the address %s has the language %s', (address, language) => {
  expect(pageLanguage(address)).toBe(language)
})

// The `>` inside the quoted title must not end the tag, or the rest of the title would be taken
// for text. What looks like an attribute between tags is text and stays.
test('removes the classes of HTML tags, but no typed text', () => {
  const html = '<p class="a b" title=\'> class="c"\'>type class="d"<br class="e"></p>'
  expect(withoutClasses(html)).toBe('<p title=\'> class="c"\'>type class="d"<br></p>')
})

// Versions are compared number by number: 1.10 is newer than 1.9 because 10 is greater than 9,
// while 1.10.0 equals 1.10 and replaces nothing. The name repeats the version, so it shows which
// description is registered.
test('only a newer version of a plugin replaces the registered one', async () => {
  const plugins = await withPlugins(editorWith('|'), { ...unseen('a'), version: '1.9' })
  const register = (version: string) => plugins.registerDescriptions('', [{ ...unseen('a'), version, name: version }])
  const versions = ['1.10', '1.9', '1.10.0', '2'].map(version => {
    register(version)
    return plugins.registry.visiblePlugins.map(({ name }) => name)
  })
  expect(versions).toEqual([['1.10'], ['1.10'], ['1.10'], ['2']])
})

test('system plugins start at once, others if the host requests it, and none in the wrong editor', async () => {
  const editor = editorWith('|')
  // The order of this list decides, not that of registration: `first` starts before `auto`,
  // although it is registered after it. `other` doesn't start, because its description lacks
  // `autostart`.
  editor.setAutostartPlugins(['first', 'auto', 'other'])
  const sheets = unseen('sheets', { type: 'system', EditorsSupport: ['cell'] })
  const local = { ...unseen('local', { type: 'system' }), baseUrl: 'file:///' }
  const [auto, first] = ['auto', 'first'].map(guid => ({ ...unseen(guid), autostart: true }))
  const system = unseen('system', { type: 'system' })
  await withPlugins(editor, auto!, first!, system, unseen('other'), sheets, local, { name: 'no guid' })
  expect([...page.frames.values()]).toEqual(['system', 'first', 'auto'].map(name => `https://a.test/${name}.html`))
})

test('only one plugin dialog is open at a time, and the previous plugin has five seconds to close', async () => {
  const editor = editorWith('|')
  const shown: string[] = []
  editor.zyl_registerCallback('zyl_onPluginShow', ({ guid }) => shown.push(`+${guid}`))
  editor.zyl_registerCallback('zyl_onPluginClose', ({ guid }) => shown.push(`-${guid}`))
  const plugins = await withPlugins(editor, visual('a'), visual('b'), unseen('c'))
  vi.useFakeTimers()
  // A plugin without a window stays open beside the dialogs. It takes the id `plugin-1`, so the
  // first `a` is `plugin-2`, `b` is `plugin-3` and the second `a` is `plugin-4`.
  plugins.run('c')
  plugins.run('a')
  // The page of plugin "a" hasn't been loaded yet.
  plugins.run('b')
  // A plugin whose page hasn't loaded can't react to a request to close, so `a` is closed at once
  // and is sent no message.
  expect([shown.splice(0), page.take()]).toEqual([['+a', '-a', '+b'], []])

  page.answer('plugin-3')
  page.take()
  plugins.run('a')
  // Now `b` is ready, so it is told with button -1 to close, and `a` has to wait for it.
  expect([shown, page.take('type', 'button')]).toEqual([[], [['plugin-3', 'button', '-1']]])
  vi.advanceTimersByTime(4000)
  // Using the plugin again restarts the five seconds.
  editor.zyl_pluginButtonClick(0)
  // This is 8999 ms after the request but only 4999 ms after the click, so `b` is still open. The
  // next millisecond closes it and shows `a`.
  vi.advanceTimersByTime(4999)
  expect(shown).toEqual([])
  vi.advanceTimersByTime(1)
  expect(shown.splice(0)).toEqual(['-b', '+a'])

  page.answer('plugin-4')
  editor.zyl_pluginButtonClick(-1)
  // The plugin closes itself in time. The ten seconds that follow show that its old timer doesn't
  // close the new run of the same plugin.
  page.listener.frameSaid('plugin-4', { type: 'close' })
  plugins.run('a')
  vi.advanceTimersByTime(10_000)
  expect(shown).toEqual(['-a', '+a'])
})

test('plugins that start with the document show their dialogs one after the other', async () => {
  const editor = editorWith('|')
  const shown: string[] = []
  editor.zyl_registerCallback('zyl_onPluginShow', ({ guid }) => shown.push(guid))
  editor.setAutostartPlugins(['a', 'b', 'c'])
  const plugins = await withPlugins(
    editor,
    ...['a', 'b', 'c'].map(guid => ({ ...visual(guid), autostart: true })),
    visual('chosen'),
  )
  expect(shown).toEqual(['a'])
  // A plugin that is run explicitly goes ahead of `b` and `c`, which have been waiting since the
  // start.
  plugins.run('chosen')
  for (const guid of ['a', 'chosen', 'b', 'c']) plugins.close(guid)
  expect(shown).toEqual(['a', 'chosen', 'b', 'c'])
})

test('events wait until a plugin is ready and arrive in order', async () => {
  const editor = editorWith('|')
  const events = ['onClick', 'onDocumentContentReady']
  const plugins = await withPlugins(editor, unseen('a', { events }), unseen('b', { events: ['onClick'] }))
  plugins.run('a')
  plugins.run('b')
  // Neither frame has loaded yet, so the click is held back for both plugins.
  inputHooks.clicked(true)
  page.listener.frameLoaded('plugin-1')
  expect(page.take('type')).toEqual([['plugin-1', 'init']])
  page.listener.frameSaid('plugin-1', { type: 'ready' })
  const fields = ['eventName', 'eventData']
  expect(page.take(...fields)).toEqual([
    ['plugin-1', 'onDocumentContentReady', undefined],
    ['plugin-1', 'onClick', true],
  ])
  page.answer('plugin-2')
  page.take()
  // The result lists the plugins that were reached. Both listen to clicks, but the sending ends
  // with `a`.
  expect(plugins.sendEvent('onClick', false, { stopsAtFirst: true })).toEqual(['a'])
  // With `onlyChecks` nothing is sent: the messages below contain no click with the value false
  // for `plugin-2`.
  expect(plugins.sendEvent('onClick', false, { onlyChecks: true, guids: ['b'] })).toEqual(['b'])
  // Subscriptions can change while a plugin runs, so the events in its description are only the
  // initial ones.
  page.listener.frameSaid('plugin-1', { type: 'detachEvent', name: 'onClick' })
  page.listener.frameSaid('plugin-2', { type: 'attachEvent', name: 'onChangeRestrictions' })
  inputHooks.clicked(true)
  editor.zyl_setRestriction(c_oZylRestrictionType.OnlyForms)
  expect(page.take(...fields)).toEqual([
    ['plugin-1', 'onClick', false],
    ['plugin-2', 'onClick', true],
    ['plugin-2', 'onChangeRestrictions', c_oZylRestrictionType.OnlyForms],
  ])
})

test('a plugin receives the selection when it starts, and is notified of a new theme', async () => {
  const editor = editorWith('one [two]|')
  Object.assign(editor, { documentKey: 'k', documentTitle: 't', callbackUrl: 'https://host.test/saved' })
  editor.setPluginsOptions({ a: { size: 2 } })
  const plugins = await withPlugins(editor, unseen('a', { initDataType: 'text' }))
  plugins.run('a')
  page.answer('plugin-1')
  expect(page.told.splice(0)).toMatchObject([
    [
      'plugin-1',
      {
        type: 'init',
        guid: 'a',
        data: 'two',
        options: { size: 2 },
        editorType: 'word',
        lang: 'de-DE',
        documentId: 'k',
        documentTitle: 't',
        documentCallbackUrl: 'https://host.test/saved',
        isViewMode: false,
      },
    ],
  ])
  editor.zyl_setSkin({ type: 'dark' })
  expect(page.take('type', 'theme')).toEqual([['plugin-1', 'onThemeChanged', { type: 'dark' }]])
})

test('runs plugin requests in order, even if some fail or a plugin closes, and each command is one undo step', async () => {
  const editor = editorWith('|')
  const plugins = await withPlugins(editor, unseen('a'), { ...unseen('b'), name: 'Writer' }, unseen('c'))
  for (const guid of ['a', 'b', 'c']) plugins.run(guid)
  for (const frame of page.frames.keys()) page.answer(frame)
  page.take()
  const reported = vi.spyOn(console, 'error').mockReturnValue()
  const say = (frame: number, message: Message) => page.listener.frameSaid(`plugin-${frame}`, message)
  say(1, write('1'))
  // The error is in the second line of the script, which the report must name. The text added
  // before it must not remain, so no "x" appears in the final text.
  say(2, { type: 'command', code: "Api.GetDocument().GetItem(0).AddText('x')\nthrow new Error('no cell')" })
  say(3, write('2'))
  // The request sent before closing still runs, as the "2" in the text shows, but no reply goes to
  // the closed frame.
  say(3, { type: 'close' })
  say(1, { type: 'method', name: 'getAddinFields' })
  // Every object inherits a member of this name, so a careless lookup would find it. It must count
  // as an unknown method and get an empty reply.
  say(2, { type: 'method', name: 'constructor' })
  // A function can't be sent as a message, so the reply is empty, yet nothing is reported as an
  // error.
  say(2, { type: 'command', code: '() => 1' })
  say(1, write('3'))
  // Eight messages were sent. The closing and the command of the closed plugin get no reply, which
  // leaves six.
  await page.whenTold(6)
  expect(page.take('commandReturnData', 'methodReturnData')).toEqual([
    ['plugin-1', '1', undefined],
    ['plugin-2', undefined, undefined],
    ['plugin-1', undefined, []],
    ['plugin-2', undefined, undefined],
    ['plugin-2', undefined, undefined],
    ['plugin-1', '3', undefined],
  ])
  expect(reported.mock.calls).toEqual([[expect.stringMatching(/^Plugin "Writer", line 2: .*no cell$/)]])
  expect(textOf(editor)).toBe('123')
  editor.zyl_undo()
  expect(textOf(editor)).toBe('12')
})

test("reading the selection doesn't notify plugins", async () => {
  const events = ['onSelectionEnd']
  const plugins = await withPlugins(editorWith('one [two]|'), unseen('a', { events }), unseen('b', { events }))
  for (const guid of ['a', 'b']) plugins.run(guid)
  for (const frame of page.frames.keys()) page.answer(frame)
  page.take()
  page.listener.frameSaid('plugin-1', { type: 'command', code: 'Api.GetDocument().GetItem(0).GetText()' })
  await page.whenTold(1)
  expect(page.take('type')).toEqual([['plugin-1', 'onCommandCallback']])
})

test("a plugin isn't notified when its own command has moved the cursor", async () => {
  const plugins = await withPlugins(editorWith('|'), unseen('a'), unseen('b'))
  for (const guid of ['a', 'b']) plugins.run(guid)
  for (const frame of page.frames.keys()) {
    page.answer(frame)
    page.listener.frameSaid(frame, { type: 'attachEvent', name: 'onTargetPositionChanged' })
  }
  page.take()
  page.listener.frameSaid('plugin-1', write('x'))
  await page.whenTold(1)
  // This is still the frame of the command, so the move is taken as the work of `plugin-1` and
  // only `plugin-2` hears of it.
  inputHooks.caretMoved()
  const ofOthers = page.take('type')
  // The exception ends with the next frame. After that, a move of the cursor is reported to both
  // plugins.
  await new Promise<unknown>(platform.requestFrame)
  inputHooks.caretMoved()
  expect([ofOthers, page.take('type')]).toEqual([
    [
      ['plugin-1', 'onCommandCallback'],
      ['plugin-2', 'onEvent'],
    ],
    [
      ['plugin-1', 'onEvent'],
      ['plugin-2', 'onEvent'],
    ],
  ])
})

test('plugins whose code failed to load start with the next ones, and can only write when no long action is running', async () => {
  const editor = editorWith('|')
  editor.isDocumentOpen = true
  const action = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Compare] as const
  editor.raise('zyl_onStartAction', ...action)
  // Replaces the page of `beforeEach` by one that fails to load, so that `a` is registered but
  // can't start.
  registerPluginPage(() => Promise.reject(new Error('lost')))
  const failure = new Promise(resolve => editor.zyl_registerCallback('zyl_onInternalFailure', resolve))
  editor.zyl_pluginsRegister('', [unseen('a', { type: 'system' })])
  await failure
  registerPluginPage(async () => page)
  await withPlugins(editor, unseen('b'))
  // `plugin-1` is `a`, which starts with this second registration. `b` is neither a system plugin
  // nor run, so it has no frame.
  page.listener.frameSaid('plugin-1', write('x'))
  await page.whenTold(1)
  editor.raise('zyl_onEndAction', ...action)
  page.listener.frameSaid('plugin-1', write('y'))
  // The first reply hasn't been taken, so the count for the second one is two.
  await page.whenTold(2)
  expect(page.take('commandReturnData')).toEqual([
    ['plugin-1', undefined],
    ['plugin-1', 'y'],
  ])
})

test("plugins can't change a read-only document", async () => {
  const editor = editorWith('one|')
  const errors: unknown[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  const plugins = await withPlugins(editor, unseen('a', { isViewer: true }), unseen('b'))
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  plugins.run('a')
  plugins.run('b')
  // Only `a` is marked with `isViewer`, so `b` gets no frame in a document that can only be
  // viewed.
  expect(page.frames.size).toBe(1)
  page.answer('plugin-1')
  page.take()
  // A script that claims to need no editing must not change the text either.
  for (const request of [write('x'), { ...write('x'), withoutEdit: true }]) page.listener.frameSaid('plugin-1', request)
  const args = [[{ id: '1', value: 'x' }]]
  page.listener.frameSaid('plugin-1', { type: 'method', name: 'updateAddinFields', arguments: args })
  await page.whenTold(3)
  expect(page.take('commandReturnData', 'methodReturnData')).toEqual(Array(3).fill(['plugin-1', undefined, undefined]))
  // The refused requests leave no undo step, and the host isn't told of an error.
  expect([textOf(editor), editor.history.canUndo(), errors]).toEqual(['one', false, []])
})

test("the host's page can act as a plugin of its own and for plugins without a page, but not for other plugins", async () => {
  const editor = editorWith('|')
  const bare = { guid: 'bare', variations: [{ type: 'system' }] }
  await withPlugins(editor, unseen('a', { type: 'system' }), bare)
  const say = (message: unknown) => editor.zyl_pluginConnectorMessage(message, 'https://host.test')
  // This comes before the registration, so it gets no reply, and neither do the command for `a`,
  // which has a page of its own, and the message that is a mere string. That leaves the three
  // messages awaited below.
  say({ type: 'command', guid: 'host', code: '1' })
  say({ type: 'register', guid: 'host' })
  say({ type: 'attachEvent', guid: 'host', name: 'onClick' })
  inputHooks.clicked(false)
  say({ type: 'command', guid: 'a', code: '1' })
  say({ ...write('x'), guid: 'host' })
  say('register')
  say({ type: 'command', guid: 'bare', code: '2' })
  await page.whenTold(3)
  expect(page.take('guid', 'eventName', 'commandReturnData')).toEqual([
    ['host', 'host', 'onClick', undefined],
    ['host', 'host', undefined, 'x'],
    ['host', 'bare', undefined, 2],
  ])
  say({ type: 'unregister', guid: 'host' })
  inputHooks.clicked(false)
  expect(page.told).toEqual([])
})

test('a script that runs too long cancels all requests of its plugin, and the second such script closes the plugin', async () => {
  const editor = editorWith('|')
  const plugins = await withPlugins(editor, unseen('a'), unseen('b'))
  for (const guid of ['a', 'b']) plugins.run(guid)
  for (const frame of page.frames.keys()) page.answer(frame)
  page.take()
  vi.spyOn(console, 'error').mockReturnValue()
  let time = 0
  // Each reading of the clock moves it on by a second.
  vi.spyOn(platform, 'elapsed').mockImplementation(() => (time += 1000))
  const endless = { type: 'command', code: 'for(;;);' }
  const say = (frame: number, message: Message) => page.listener.frameSaid(`plugin-${frame}`, message)
  // The first script runs too long, and the other two requests are cancelled with it. If the
  // second script were started, it would count as another long one and close the plugin too early.
  for (const message of [endless, endless, write('1')]) say(1, message)
  say(2, { type: 'method', name: 'getAddinFields' })
  await page.whenTold(4)
  expect(page.take('type', 'methodReturnData')).toEqual([
    ...Array.from({ length: 3 }, () => ['plugin-1', 'onCommandCallback', undefined]),
    ['plugin-2', 'onMethodReturn', []],
  ])
  // The plugin is still running, nothing waits, and the cancelled `write('1')` hasn't changed the
  // text.
  expect([plugins.getRun('a')?.waitingEntries, textOf(editor)]).toEqual([0, ''])
  for (const message of [endless, write('2')]) say(1, message)
  say(2, { type: 'method', name: 'getAddinFields' })
  await page.whenTold(2)
  expect([plugins.getRun('a'), textOf(editor)]).toEqual([undefined, ''])
})

test('if a plugin sends too many requests at once, those beyond the limit get a reply immediately', async () => {
  const plugins = await withPlugins(editorWith('|'), unseen('a', { type: 'system' }))
  // The loop never yields, so no queued request is answered meanwhile. Of 1005 requests 1000 are
  // queued, and the five beyond them are the only ones with a reply.
  for (let count = 0; count < 1005; count++) page.listener.frameSaid('plugin-1', { type: 'method', name: 'nothing' })
  expect(page.told).toHaveLength(5)
  plugins.close('a')
})
