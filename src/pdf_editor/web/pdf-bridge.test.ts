/*
 * Checks, with a stubbed `window`, when a bridge call goes through the prompt, what the prompt
 * then shows, and which usage reports reach the app.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { PdfBridge } from './pdf-bridge'
import { reportAnnotationMode, reportPageReady } from './usage-reports'

afterEach(() => vi.unstubAllGlobals())

const ownHandler = { MirvaleNative: {} }

// With a foreign handler, only the call without arguments gets through. JSON turns the undefined
// argument into null.
test.each([
  // Handlers of the web view, arguments, text that the prompt shows
  [{ other: {} }, [], '["appChannel"]'],
  [{ other: {} }, ['x'], undefined],
  [ownHandler, ['x', undefined], '["appChannel","x",null]'],
  [undefined, [], undefined],
])('with the handlers %j, a call with %j shows the prompt %j', (messageHandlers, args, shown) => {
  const prompt = vi.fn((_message: string) => 'answer')
  vi.stubGlobal('window', { prompt, webkit: messageHandlers && { messageHandlers } })
  const answer = new PdfBridge({ debug: false }).call('appChannel', args, 'default')
  expect(answer).toBe(shown === undefined ? 'default' : 'answer')
  expect(prompt.mock.calls.flat()).toEqual(shown === undefined ? [] : [shown])
})

test('usage reports contain neither the document address nor secrets, and only report writing and drawing', () => {
  const appUsage = vi.fn()
  vi.stubGlobal('window', { MirvaleNative: { appUsage } })
  const bridge = new PdfBridge({ debug: false })
  reportPageReady(bridge, '?file=https%3A%2F%2Fx%2Fa.pdf%3Ftoken%3D1&lang=en&access_token=2&uid=7')
  for (const mode of [0, 3, 9, 13, 15]) reportAnnotationMode(bridge, mode)
  // `file` and `access_token` are gone from the address. Of the five modes, 3 gives 'FreeText' and
  // 15 gives 'Ink'; the others report nothing.
  expect(appUsage.mock.calls).toEqual([
    ['pdfReady', 0, 'lang=en&uid=7'],
    ['FreeText', undefined, undefined],
    ['Ink', undefined, undefined],
  ])
})
