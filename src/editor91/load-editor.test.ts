/*
 * Checks how page parameters become the editor's configuration, and how calls pass between the
 * app, the host page and the editor frame. The app is a proxy at `window.MirvaleNative` that
 * offers the operations with an entry in `answers` and records their calls in `calls`. Both
 * variables are renewed before each test, and the stubbed globals are removed after it. Tests that
 * expect calls to the app need `env=android`, because the bridge uses that object only then.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppInfo } from './app-info'
import type { MirvaleExt } from './editor-frame'
import { createEditorEvents, editorConfigOf, getFileName } from './load-editor'
import { createNativeEntryPoints } from './native-entry-points'

/** Results of the app's operations, by their names. The app lacks all others. */
let answers: Record<string, unknown>
/**
 * Calls in their order, each as the operation's name followed by its arguments.
 */
let calls: unknown[][]

beforeEach(() => {
  answers = {}
  calls = []
  // The proxy reads `answers` at each access, so a test can replace them after creating an
  // `AppInfo`. A falsy entry counts as a missing operation; to answer with an empty text or false,
  // an entry must be a function.
  const app = new Proxy({}, { get: (_, operation) => answers[String(operation)] && callTo(String(operation)) })
  vi.stubGlobal('window', { MirvaleNative: app })
  vi.stubGlobal('navigator', { language: 'zh-CN' })
})
afterEach(() => vi.unstubAllGlobals())

function callTo(operation: string) {
  return (...args: unknown[]) => {
    calls.push([operation, ...args])
    const answer = answers[operation]
    return typeof answer === 'function' ? answer() : answer
  }
}

test('the page address sets the configuration of the editor', () => {
  // The query is decoded once, which turns `%252520` into `%2520` for `url`. The title is decoded
  // twice more, to `%20` and then to a space. Of the two values of `uid`, the last one counts.
  const { queryParams } = new AppInfo(
    '?fileuri=https%3A%2F%2Fa%2Fmy%252520list.xlsx&filetype=xlsx&dockey=k&documentType=cell&uid=7&uid=8&callback=c',
  )
  // The parameters have neither `lang` nor `action`, so the language comes from the stubbed
  // navigator and the mode is "edit".
  const config = editorConfigOf(queryParams, {})
  expect(config).toMatchObject({
    type: 'mobile',
    documentType: 'cell',
    document: { title: 'my list.xlsx', url: 'https://a/my%2520list.xlsx', fileType: 'xlsx', key: 'k' },
    editorConfig: { mode: 'edit', lang: 'zh-CN', callbackUrl: 'c', user: { id: '8', name: '8' } },
  })
  expect(editorConfigOf(new Map([['action', 'preview']]), {}).editorConfig?.mode).toBe('view')
})

test.each([
  ['https://a/b/c.docx?d=/e.docx', 'c.docx'],
  ['https://a/b/100%25.docx', ''],
  ['b/c.docx', ''],
])('the file name in %s is "%s"', (address, name) => {
  // The first name ends before the query, although that contains a slash. `100%25.docx` becomes
  // `100%.docx`, and decoding this a second time fails. The last address is relative, which `URL`
  // rejects.
  expect(getFileName(address)).toBe(name)
})

test('the app is asked for its resource folders each time, but for its edition only once', () => {
  const appInfo = new AppInfo('?env=android&debug=01')
  expect(appInfo.debug).toBe(false)
  expect(appInfo.fontsHost).toBe('/assets/editor91/v104/fonts/cn')

  // The existing object follows the new folder but stays with `cn`, while a new one gets `gg`. The
  // empty answer for `i18nHost` leads back to the default folder.
  answers = { isInGlobal: () => true, fontsHost: () => 'file:///app', i18nHost: () => '' }
  expect(appInfo.fontsHost).toBe('file:///app/editor91/v104/fonts/cn')
  expect(appInfo.i18nHost).toBe('/assets/editor91/v104/locales')
  expect(new AppInfo('?env=android').fontsHost).toBe('file:///app/editor91/v104/fonts/gg')
})

test('the app is notified of events of the editor', () => {
  answers = { onInited: true, onDocLoaded: true, documentModified: true, editorErr: true }
  const extension = { onRequestDownloadFinished: vi.fn() }
  const editorWindow = { MirvaleExt: extension }
  // The frame needs a `contentDocument`, even an empty one, because `findEditorFrame()` returns no
  // extension without it.
  vi.stubGlobal('document', { querySelector: () => ({ contentWindow: editorWindow, contentDocument: {} }) })
  const appInfo = new AppInfo('?env=android')
  const target = Object.create(null)
  const events = createEditorEvents(appInfo)

  // This event has to come first: its handler stores the extension that `onDownloadAs` uses below.
  events.onAppReady?.({ target, data: undefined })
  events.onDocumentReady?.({ target, data: undefined })
  events.onDocumentStateChange?.({ target, data: true })
  // The app is notified for false as well, because the handler ignores the value.
  events.onDocumentStateChange?.({ target, data: false })
  events.onError?.({ target, data: { errorCode: 7890, errorDescription: 'gone: https://me@a.b/c?token=d' } })
  expect(calls).toEqual([
    ['onInited'],
    ['onDocLoaded'],
    ['documentModified'],
    ['documentModified'],
    ['editorErr', 7890, 'gone: https://a.b/c'],
  ])

  events.onDownloadAs?.({ target, data: { url: 'data:,x', fileType: 'docx' } })
  expect(extension.onRequestDownloadFinished).toHaveBeenCalledWith('data:,x')
})

test('the editor is left only after a successful save', () => {
  const appInfo = new AppInfo('')
  const { JS_saveToQuit, JS_getSheetsInfo, JS_tryClosePopup } = createNativeEntryPoints(appInfo)
  // There is no extension yet, so nothing is saved, but the request is still counted.
  JS_saveToQuit(1)
  expect(JS_getSheetsInfo()).toBeUndefined()

  const goBack = vi.fn()
  // Callbacks of saves that wait for their result, oldest first. Inside this test, the name hides
  // the outer `answers`.
  const answers: ((code: number) => void)[] = []
  const extension: Partial<MirvaleExt> = { goBack, request2Save: callback => answers.push(callback) }
  appInfo.mirvaleExt = extension as MirvaleExt
  const answer = (...codes: number[]) => codes.forEach(code => answers.shift()?.(code))
  JS_saveToQuit(1)
  JS_saveToQuit(0)
  // The first save fails with code 2. The second succeeds, but it was requested without leaving.
  answer(2, 0)
  expect(goBack).not.toHaveBeenCalled()
  JS_saveToQuit(1)
  JS_saveToQuit(1)
  // Both saves succeed, but the first is no longer the latest request to quit, so only the second
  // one leaves the editor.
  answer(0, 0)
  expect(goBack).toHaveBeenCalledOnce()

  // The extension lacks `pop_tryClose`, so the call throws. The entry point logs the error, which
  // is silenced here, and returns undefined.
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  expect(JS_tryClosePopup()).toBeUndefined()
})
