/*
 * Checks the route that a call takes for each kind of environment, and what debug mode writes to
 * the console. Tests that reach an app stub `window` with either the bridge object or the text
 * prompt. The bridge looks these up at the time of the call. Without an app neither is touched, so
 * the last test stubs only the console.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createNativeBridge } from './native-bridge'

afterEach(() => vi.unstubAllGlobals())

test('on Android, an operation is a method of the object that the app has added to the page', () => {
  const app = {
    folder: '/files',
    // Reads `this`, so the test fails if the bridge calls the method without its object.
    fontsHost() {
      return this.folder
    },
    editorErr: vi.fn(),
  }
  vi.stubGlobal('window', { MirvaleNative: app })
  const { MirvaleNativeInvoke } = createNativeBridge({ env: 'android', debug: false })
  expect(MirvaleNativeInvoke('fontsHost')).toBe('/files')
  MirvaleNativeInvoke('editorErr', 7880, 'no sheet')
  expect(app.editorErr).toHaveBeenCalledWith(7880, 'no sheet')
  expect(() => MirvaleNativeInvoke('flyAway')).toThrow('flyAway')
})

test('on iOS, an operation is sent as a JSON list through the text prompt', () => {
  const prompt = vi.fn(() => '/files')
  vi.stubGlobal('window', { prompt })
  const { MirvaleNativeInvoke } = createNativeBridge({ env: 'ios', debug: false })
  expect(MirvaleNativeInvoke('editorErr', 7880, 'a "b"')).toBe('/files')
  expect(prompt).toHaveBeenCalledWith('["editorErr",7880,"a \\"b\\""]')
})

test('a document argument is not converted to text unless it is logged', () => {
  // An object in place of a text, whose `toString` reveals any conversion. A real string would
  // show no difference.
  const file = { toString: vi.fn() } as unknown as string
  vi.stubGlobal('window', { MirvaleNative: { save2App: (argument: unknown) => argument } })
  expect(createNativeBridge({ env: 'android', debug: false }).MirvaleNativeInvoke('save2App', file)).toBe(file)
  expect(file.toString).not.toHaveBeenCalled()
})

test('without an app, calls return false, and only debug mode logs them, without private data', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  expect(createNativeBridge({ env: 'web', debug: false }).MirvaleNativeInvoke('onInited')).toBe(false)
  expect(log).not.toHaveBeenCalled()
  const { MirvaleNativeInvoke } = createNativeBridge({ env: '', debug: true })
  MirvaleNativeInvoke('editorErr', 1, 'x')
  expect(log).toHaveBeenLastCalledWith('MirvaleNativeInvoke: ', 'editorErr', '(', '1, x', ')')
  // The address has 606 characters, more than the 80 that are logged in full, so its beginning and
  // its length are shown.
  MirvaleNativeInvoke('save2App', `data:,${'secret'.repeat(100)}`)
  expect(log.mock.lastCall?.[3]).toMatch(/^data:.*characters\)$/)
  MirvaleNativeInvoke('setClipboardData', 'html', 'secret', '<p>secret</p>')
  // The first argument, the format, stays readable. The copied contents after it appear only as
  // their lengths.
  expect(log.mock.lastCall?.[3]).toBe('html, 6 characters, 13 characters')
  log.mockRestore()
})
