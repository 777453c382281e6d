/*
 * Checks the messages between the host and `HostGateway` in both directions. `openFrame` simulates
 * the two windows: `deliver` plays the host that sends, and `posted` collects what the gateway
 * sends back. Handlers registered by the tests append to the shared list `commands`, which is
 * emptied before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { HostGateway } from './gateway'

/** Creates a gateway between simulated windows of the host and the frame. */
function openFrame(parentOrigin: string) {
  const posted: { message: unknown; targetOrigin: string }[] = []
  // The host is an object other than the frame. If the two were the same, the gateway would regard
  // the page as not embedded and send nothing.
  const host = { postMessage: (message: unknown, targetOrigin: string) => posted.push({ message, targetOrigin }) }
  // Replaced as soon as the constructor of the gateway registers its listener.
  let receive: (event: MessageEvent) => void = () => {}
  const frame = {
    parent: host,
    addEventListener: (_type: string, listener: typeof receive) => (receive = listener),
  } as unknown as Window
  const gateway = new HostGateway(frame, { parentOrigin, frameEditorId: 'place' })
  // `from` is spread last, so a test can replace the source or the origin while the rest stays
  // valid.
  const deliver = (data: unknown, from: { source?: unknown; origin?: string } = {}) =>
    receive({ source: host, origin: parentOrigin, data, ...from } as MessageEvent)
  return { gateway, posted, deliver }
}

let commands: unknown[][]

function listen(gateway: HostGateway): void {
  for (const name of ['openDocument', 'openDocumentFromBinary', 'downloadAs'] as const) {
    gateway.on(name, data => commands.push([name, data]))
  }
}

beforeEach(() => {
  commands = []
})

test('commands of the host reach their handlers, regardless of upper and lower case', () => {
  const { gateway, deliver } = openFrame('https://host.test')
  listen(gateway)
  // The name is in lower case here but not in `listen`. Both match because the gateway converts
  // names to lower case when registering and when receiving.
  deliver(JSON.stringify({ command: 'opendocument', data: { doc: { url: 'a' } } }))
  deliver({ command: 'openDocumentFromBinary', data: new ArrayBuffer(3) })
  // Triggers the handler within the frame, without a message and without data.
  gateway.fireDownloadAs()
  expect(commands).toEqual([
    ['openDocument', { doc: { url: 'a' } }],
    ['openDocumentFromBinary', new ArrayBuffer(3)],
    ['downloadAs', undefined],
  ])
})

// The source and the origin are checked separately: the first row has the right origin, the others
// the right window.
test.each([
  ['another window', { source: {} }],
  ['another origin', { origin: 'https://elsewhere.test' }],
  ['an unknown origin', { origin: 'null' }],
])('a message from %s is ignored', (_name, from) => {
  const { gateway, deliver } = openFrame('https://host.test')
  listen(gateway)
  deliver('{"command":"openDocument"}', from)
  expect(commands).toEqual([])
})

test('messages in any other format are ignored', () => {
  const { gateway, deliver } = openFrame('https://host.test')
  listen(gateway)
  // None of these yields a command that is text, including the valid JSON and the `Date`, which is
  // an object without a command.
  for (const data of [undefined, null, 5, '', '{', 'null', '[]', '{"command":{}}', '{"event":"x"}', new Date()]) {
    deliver(data)
  }
  expect(commands).toEqual([])
})

test('messages from a host page opened from disk are accepted, although they contain no origin', () => {
  const { gateway, deliver } = openFrame('file://')
  listen(gateway)
  // The same origin is refused above for a host with a web address. It counts only when the
  // configured parent is a page from disk.
  deliver('{"command":"openDocument"}', { origin: 'null' })
  expect(commands).toHaveLength(1)
})

test.each<[event: string, request: (gateway: HostGateway) => void, data: unknown]>([
  ['onAppReady', gateway => gateway.appReady(), undefined],
  ['onDocumentStateChange', gateway => gateway.setDocumentModified(false), false],
  ['onError', gateway => gateway.reportError(7893, 'x'), { errorCode: 7893, errorDescription: 'x' }],
  ['onDownloadAs', gateway => gateway.downloadAs('u', 'docx'), { url: 'u', fileType: 'docx' }],
  ['onRequestRestore', gateway => gateway.requestRestore(2, 'u', 'docx'), { revision: 2, url: 'u', fileType: 'docx' }],
])('sends the event %s to the host', (event, request, data) => {
  const { gateway, posted } = openFrame('https://host.test')
  request(gateway)
  // The default value lets the destructuring work even if nothing was posted, and `more` reveals
  // surplus messages.
  const [{ message, targetOrigin } = { message: undefined, targetOrigin: '' }, ...more] = posted
  // JSON leaves out undefined data, so the text for "onAppReady" has no such member. `toEqual`
  // treats both as equal.
  expect(JSON.parse(String(message))).toEqual({ event, data, frameEditorId: 'place' })
  expect([targetOrigin, more]).toEqual(['https://host.test', []])
})

test('the host can send messages as a plugin and receives answers', () => {
  const { gateway, posted, deliver } = openFrame('https://host.test')
  gateway.on('onExternalPluginMessage', data => commands.push([data]))
  const message = { type: 'register', guid: 'host' }
  deliver(JSON.stringify({ type: 'onExternalPluginMessage', data: message }))
  // The same message from another window must not add a second entry.
  deliver(JSON.stringify({ type: 'onExternalPluginMessage', data: message }), { source: {} })
  expect(commands).toEqual([[message]])
  gateway.sendPluginMessage(message)
  const answer = JSON.stringify({ type: 'onExternalPluginMessageCallback', data: message })
  expect(posted).toEqual([{ message: answer, targetOrigin: 'https://host.test' }])
})

test('the bytes of a document are sent as an object', () => {
  const { gateway, posted } = openFrame('https://host.test')
  const data = new Uint8Array([1, 2])
  gateway.saveDocument(data)
  // The message is compared without parsing, because `saveDocument` bypasses the conversion to
  // JSON that the other events go through.
  expect(posted.map(({ message }) => message)).toEqual([{ event: 'onSaveDocument', data, frameEditorId: 'place' }])
})
