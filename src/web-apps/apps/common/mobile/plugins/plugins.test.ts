/*
 * Checks how plugins are loaded, localised and registered, and how the dialog of a plugin is
 * described. `startPlugins` connects a controller to a fake gateway and a fake editor, whose
 * commands append to `calls`, so the tests can compare both the arguments and the order of the
 * calls. Addresses are answered from `files` instead of the network.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { platform } from '../../../../../engine/common/base/platform'
import { PluginDescriptor } from '../../../../../engine/common/plugins/plugin-descriptor'
import { AppOptionsStore } from '../stores/app-options-store'
import { describePlugin } from './plugin-dialog'
import { PluginsController } from './plugins-controller'

/**
 * `startPlugins` overwrites this function on the shared platform object, so the original is kept
 * and put back after each test.
 */
const { fetchText } = platform
afterEach(() => {
  vi.unstubAllGlobals()
  platform.fetchText = fetchText
})

/**
 * Covers input that must be skipped: the 7 isn't a record, the text of c.example has no
 * variations, and missing.example has no entry, so fetching it throws.
 */
const files: Readonly<Record<string, unknown>> = {
  'https://a.example/config.json': {
    name: 'a',
    variations: [
      { descriptionLocale: { de: 'x', en: 'y' }, buttons: [{ text: 'Go', isViewer: false }, { text: 'OK' }] },
    ],
  },
  'https://b.example/b.json': { name: 'b', variations: [{ description: 'plain' }, 7] },
  'https://c.example/config.json': 'no description',
  '../../../../plugins.json': { pluginsData: ['https://b.example/b.json', 'https://missing.example/config.json'] },
}

function startPlugins(customization?: Readonly<Record<string, unknown>>) {
  const calls: unknown[] = []
  platform.fetchText = async address => {
    if (!(address in files)) throw new Error('missing')
    return JSON.stringify(files[address])
  }
  const editor = {
    setPluginsOptions: (options: unknown) => calls.push(options),
    setAutostartPlugins: (guids: unknown) => calls.push(guids),
    zyl_pluginsRegister: (...callArguments: unknown[]) => calls.push(callArguments),
  }
  const storeAppOptions = new AppOptionsStore()
  storeAppOptions.setConfigOptions({ lang: 'fr-FR', mode: 'view', ...(customization && { customization }) })
  const pluginsData = ['https://c.example/config.json', 'https://a.example/config.json']
  const init = { config: { plugins: { pluginsData, options: { a: { b: 1 } }, autostart: ['a'] } } }
  // Calls the init handler while the controller is being constructed, so the plugin settings are
  // in place before `load` runs.
  const gateway = { on: (name: string, handler: (data: unknown) => void) => name === 'init' && handler(init) }
  const services = { gateway, editorApi: { get: () => editor }, stores: { storeAppOptions } }
  return { controller: new PluginsController(services as never), calls }
}

test('the plugins of the host and the server are registered with texts for the user’s language', async () => {
  const { controller, calls } = startPlugins({})
  await controller.load()
  const buttons = [
    { text: 'Go', isViewer: false, visible: false },
    { text: 'OK', visible: true },
  ]
  // Options and autostart come before the registration, and the host's plugins before the
  // server's. There is no French text, so "fr-FR" falls back to the English "y". The base address
  // of b is empty because its file isn't called config.json.
  expect(calls).toMatchObject([
    { a: { b: 1 } },
    ['a'],
    [
      '',
      [
        { name: 'a', baseUrl: 'https://a.example/', variations: [{ description: 'y', buttons }] },
        { name: 'b', baseUrl: '', variations: [{ description: 'plain' }] },
      ],
    ],
  ])
})

// `undefined` leaves the customization out altogether. In both cases `load` returns before it sets
// even the options.
test.each([{ plugins: false }, undefined])('a host with the customization %j gets no plugins', async customization => {
  const { controller, calls } = startPlugins(customization)
  await controller.load()
  expect(calls).toEqual([])
})

test('the buttons that a reader sees keep their numbers, and a plugin’s frame must be a web page', () => {
  const buttons = [{ text: 'Go', isViewer: false }, { text: 'OK' }]
  const pluginAt = (baseUrl: string, url: string) =>
    PluginDescriptor.deserialize({
      guid: 'a',
      name: 'Ada',
      baseUrl,
      variations: [{ visual: true, url, buttons, size: [100, 900] }],
    })!
  // `isWebPage` resolves addresses against the base address of the document.
  vi.stubGlobal('document', { baseURI: 'https://app.example/editor/index.html' })
  const reader = { frameId: 'f', mayEdit: false, suffix: '?a' }
  // "OK" is the only button left for a reader but keeps index 1, its place in the full list, which
  // the plugin expects back. The height is the second number of the size, and 900 stays as it is
  // because only rendering limits it.
  expect(describePlugin(pluginAt('https://a.example/', 'index.html'), 0, reader)).toEqual({
    name: 'Ada',
    frameId: 'f',
    address: 'https://a.example/index.html?a',
    height: 900,
    buttons: [{ text: 'OK', index: 1 }],
    isHidden: false,
  })
  // The address becomes "data:text/html,x?a", whose protocol is neither http nor https.
  expect(describePlugin(pluginAt('', 'data:text/html,x'), 0, reader)).toBeUndefined()
})
