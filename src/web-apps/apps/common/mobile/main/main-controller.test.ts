import { expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { c_oZylError } from '../../../../../engine/common/base/constants/error-ids'
import { platform } from '../../../../../engine/common/base/platform'
import { localeTexts } from '../../../../../../scripts/build-locales.ts'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import type { ApplicationServices } from '../services/application-services'
import { createStores } from '../services/application-services'
import { EditorHolder } from '../services/editor-api'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import type { Question } from '../ui/dialogs'
import { Metric, MetricUnit } from '../utils/metric'
import { errorTextName } from './error-messages'
import { MainController } from './main-controller'

/** Starts a main controller without a page. In dialogs, the user presses the buttons in `answers`, given by index. */
function startApplication({ stored = {}, answers = [] }: { stored?: Record<string, string>; answers?: number[] } = {}) {
  const editor = new NoteEditor()
  const editorApi = new EditorHolder<NoteEditor>()
  editorApi.set(editor)
  // The controller subscribes to this emitter through `gateway.on`, and `command` triggers it, so
  // a test speaks with the host's voice.
  const commands = new NotificationEmitter()
  const calls: unknown[][] = []
  // Only `on` really exists. Reading any other name gives a function that records its name and
  // arguments, so `gateway.requestClose()` adds `['requestClose']` to `calls`.
  const gateway = new Proxy(
    { on: (name: string, handler: () => void) => commands.on(name, handler) },
    { get: (target, name) => Reflect.get(target, name) ?? ((...args: unknown[]) => calls.push([name, ...args])) },
  )
  // When `answers` is used up, `shift` returns undefined, which the controller treats like a
  // dismissed dialog: neither button counts as pressed.
  const dialogs = {
    ask: vi.fn(async (_question: Question) => answers.shift()),
    alert: vi.fn(async () => {}),
  }
  const storage = { getItem: (name: string) => stored[name] ?? null } as MobileLocalStorage
  const stores = createStores(storage)
  const notifications = new NotificationEmitter()
  const translation = { t: (key: string) => key }
  const openPanels = { closeAll: vi.fn() }
  const extension = { whenIdle: async () => {}, hasNativePart: false, goBack: vi.fn() }
  const services = { gateway, dialogs, storage, stores, notifications, editorApi, translation, openPanels, extension }
  // The constructor registers the listeners for host and engine, so `command` has an effect only
  // after this line.
  const controller = new MainController(editor, services as unknown as ApplicationServices)
  const command = (name: string, data?: unknown) => commands.trigger(name, data)
  return { editor, controller, dialogs, stores, notifications, openPanels, extension, calls, command }
}

/**
 * The controller accepts only an `ArrayBuffer` and replaces anything else by empty bytes, hence
 * `.buffer`. In this module, the name hides the page's `document`.
 */
const document = new TextEncoder().encode('DOCY;note.').buffer

test('the host is told when the document is open or has changed, and receives its files', async () => {
  platform.fileAddress = async () => 'file:a'
  const { editor, calls, command, stores } = startApplication()
  command('init', { config: { mode: 'edit', lang: 'de' } })
  command('openDocumentFromBinary', document)
  expect([editor.locale, editor.text, stores.storeToolbarSettings.disabledControls]).toEqual(['de', 'note', false])
  editor.type('!')
  expect(stores.storeToolbarSettings.isCanUndo).toBe(true)
  expect(calls).toEqual([['documentReady'], ['setDocumentModified', true]])
  // `saveFile` creates its link through the global `document`, which is replaced only while the
  // file is written.
  const link = { href: '', download: '', click: vi.fn() }
  vi.stubGlobal('document', { createElement: () => link })
  await editor.zyl_DownloadAs(new zyl_CDownloadOptions(c_oZylFileType.DOCX))
  vi.unstubAllGlobals()
  expect([link.href, link.download, link.click.mock.calls.length]).toEqual(['file:a', 'document.docx', 1])
  // The options don't mark the file as meant for the host, so it went to the user's downloads and
  // the host heard nothing. Its name is "document" because bytes arrive without a title.
  expect(calls).toHaveLength(2)
  // An unknown extension falls back to the first type of the editor's kind, here DOCX. This time
  // the file is marked for the host.
  command('downloadAs', 'unknown')
  await vi.waitFor(() => expect(calls.at(-1)).toEqual(['downloadAs', 'file:a', 'docx']))
})

test('a host that stores the document’s bytes receives them only in the document’s own format', async () => {
  const bytes = new Uint8Array([1, 2])
  platform.fetchBytes = async () => bytes
  const { editor, calls, command } = startApplication()
  command('init', { config: { canSaveDocumentToBinary: true } })
  const { TXT, DOCX } = c_oZylFileType
  // Both files are announced by address. Only DOCX equals the type that `downloadType` returns
  // without a request, so only its bytes are fetched and sent, after a further wait.
  for (const type of [TXT, DOCX]) editor.raise('zyl_onDownloadUrl', 'file:a', type, true)
  await vi.waitFor(() =>
    expect(calls).toEqual([
      ['downloadAs', 'file:a', 'txt'],
      ['downloadAs', 'file:a', 'docx'],
      ['saveDocument', bytes],
    ]),
  )
})

test('pictures of the host are inserted', () => {
  const { editor, command } = startApplication()
  const AddImageUrl = vi.fn()
  // `insertPictures` looks for this command on the editor before it calls it.
  Object.assign(editor, { AddImageUrl })
  // The image without an address is dropped. The second message has no list at all, so the command
  // is not called again.
  command('insertImage', { c: 'add', images: [{ url: 'a.png' }, {}, { url: 'b.png' }] })
  command('insertImage', {})
  expect(AddImageUrl.mock.calls).toEqual([[['a.png', 'b.png']]])
})

// In the third row, editing is off and commenting on: `restrictEditor` withholds "fillForm", lifts
// the general restriction and then adds the one for comments, which leaves just "comment".
test.each<[permissions: object, mode: string, allowed: string[]]>([
  [{}, 'edit', ['comment', 'fillForm', 'edit']],
  [{ edit: false }, 'edit', []],
  [{ edit: false, comment: true }, 'edit', ['comment']],
  [{ edit: false, comment: true, fillForms: true }, 'edit', ['comment', 'fillForm']],
  [{ comment: true }, 'view', []],
])('with permissions %j and mode %s, the engine allows %j', (permissions, mode, allowed) => {
  const { editor, command } = startApplication()
  command('init', { config: { mode } })
  command('openDocument', { doc: { permissions, url: '' } })
  const effects = ['comment', 'fillForm', 'edit'] as const
  expect(effects.filter(effect => editor.permits(effect))).toEqual(allowed)
})

test('a refreshed document gives the user no new rights and keeps the name that the user gave it', () => {
  const { editor, stores, command } = startApplication()
  // Without this option, the controller ignores `refreshFile`.
  command('init', { config: { canRequestRefreshFile: true } })
  command('openDocument', { doc: { url: '', title: 'Note.docx', fileType: 'docx', permissions: { edit: false } } })
  stores.storeDocumentInfo.changeTitle('Renamed.docx')
  // The message has only an address and a key. The permissions come from the first description and
  // the title from the store, which is spread over that description, so the new name wins over
  // "Note.docx".
  command('refreshFile', { url: 'data:,x', key: '2' })
  expect([editor.permits('edit'), stores.storeAppOptions.fileKey]).toEqual([false, '2'])
  expect(stores.storeDocumentInfo.dataDoc).toEqual({ title: 'Renamed.docx', fileType: 'docx' })
})

// Each row gives the index of the pressed button, the expected call to the host, and what remains
// after "note".
test.each([
  ['undone when the user leaves', 0, ['requestClose'], ''],
  ['kept when the user stays', 1, undefined, '!'],
  ['kept when the user dismisses the question', undefined, undefined, '!'],
])('unsaved changes are %s', async (_choice, answer, call, rest) => {
  const { editor, controller, calls, command } = startApplication({ answers: answer === undefined ? [] : [answer] })
  command('init', { config: {} })
  command('openDocumentFromBinary', document)
  // This text is not yet part of the document. `mayLeave` finishes the input before it looks for
  // changes; otherwise the question would not be asked.
  editor.pendingText = '!'
  // Emptied in place, because the gateway keeps adding to this same array.
  calls.length = 0
  await controller.onRequestClose()
  expect(calls.find(([name]) => name === 'requestClose')).toEqual(call)
  expect(editor.text).toBe(`note${rest}`)
  // Saving is stopped while the question is open. This checks that it works again afterwards,
  // whatever the answer was.
  editor.type('?')
  editor.zyl_Save(false)
  expect(editor.isDocumentModified()).toBe(false)
})

test('a user who leaves during a save is asked about the changes if the save fails', async () => {
  const { editor, controller, dialogs, extension, command } = startApplication()
  command('openDocumentFromBinary', document)
  editor.type('!')
  editor.zyl_Save(false)
  // Stands for a save that fails while `leaveEditor` waits for it: the sent change counts as
  // unsaved again, so the check that follows must find it.
  extension.whenIdle = async () => editor.withdrawSent()
  // The second request returns at once, because the first has already entered the services in
  // `leaving`.
  await Promise.all([controller.onRequestClose(), controller.onRequestClose()])
  expect(dialogs.ask).toHaveBeenCalledOnce()
})

test('errors are shown one at a time, and a damaged document can’t be edited', async () => {
  const { editor, dialogs, calls, command } = startApplication()
  command('openDocumentFromBinary', document)
  editor.reportError(c_oZylError.ID.EditingRestrictedError)
  editor.reportError(c_oZylError.ID.FontFileGivenUpError)
  // The second error waits in `ErrorMessages` until the first message is closed, which can't
  // happen before this test yields.
  expect(dialogs.alert).toHaveBeenCalledTimes(1)
  expect(calls).toEqual([['documentReady']])
  editor.reportError(c_oZylError.ID.FileNotWrittenError)
  // `onError` reports to the host before it queues the error, so the report doesn't wait for the
  // open message.
  expect(calls.at(-1)).toEqual(['reportError', c_oZylError.ID.FileNotWrittenError, 'Main.errorFileNotWritten'])
  editor.reportError(c_oZylError.ID.DamagedDocumentError, c_oZylError.Level.Critical)
  expect(calls.at(-1)).toEqual(['reportError', c_oZylError.ID.DamagedDocumentError, 'Main.errorDamagedDocument'])
  expect(editor.permits('edit')).toBe(false)
})

test('without the list of fonts, which is loaded before the document, users are warned and can’t edit', async () => {
  const { editor, dialogs, calls, command } = startApplication()
  editor.reportError(c_oZylError.ID.FontRegistryUnreadableError, c_oZylError.Level.Critical)
  expect(dialogs.ask).toHaveBeenCalledTimes(1)
  // Opening clears the errors and lifts the lock of the earlier one. `documentIsReady` therefore
  // handles the font error again, which restores the lock.
  command('openDocumentFromBinary', document)
  expect(editor.permits('edit')).toBe(false)
  // The repeated error is shown only when the first question has settled. It bypasses `onError`,
  // so the host gets a single report.
  await vi.waitFor(() => expect(dialogs.ask).toHaveBeenCalledTimes(2))
  expect(calls.map(([name]) => name)).toEqual(['reportError', 'documentReady'])
})

test.each([true, false])(
  'closing the message about a document that can’t be opened leaves the editor; in an app: %s',
  async isInApp => {
    const { extension, calls, command } = startApplication({ answers: [0] })
    extension.hasNativePart = isInApp
    command('openDocumentFromBinary', new ArrayBuffer(1))
    // In an app, the host gets the error report and the app goes back: one each. Otherwise the
    // host gets the report and then `requestClose`, which makes two calls.
    await vi.waitFor(() =>
      expect([extension.goBack.mock.calls.length, calls.length]).toEqual(isInApp ? [1, 1] : [0, 2]),
    )
    expect(calls.at(-1)?.[0]).toBe(isInApp ? 'reportError' : 'requestClose')
  },
)

test('withdrawn rights close the panels, and are reported once while the message is open', async () => {
  const { editor, dialogs, stores, notifications, openPanels, command } = startApplication()
  const disconnected = vi.fn()
  notifications.on('api:disconnect', disconnected)
  command('processRightsChange', { enabled: true })
  command('processRightsChange', { enabled: false, message: '<b>no</b>' })
  command('processRightsChange', { enabled: false })
  expect(dialogs.alert.mock.calls).toEqual([
    [{ title: 'Main.notcriticalErrorTitle', text: '<b>no</b>' }, 'Main.textOk'],
  ])
  // Each withdrawal disconnects, but only the first finds `isDisconnected` unset and closes the
  // panels, so that the open message is spared.
  expect(disconnected).toHaveBeenCalledTimes(2)
  expect(openPanels.closeAll).toHaveBeenCalledTimes(1)
  expect([editor.permits('edit'), stores.users.isDisconnected]).toEqual([false, true])
  // New permissions bring back `isEdit`, but not the ability to edit text, which ended with the
  // withdrawal.
  stores.storeAppOptions.setDocumentPermissions({})
  expect(stores.storeAppOptions).toMatchObject({ isEdit: true, canEditText: false })
  await vi.waitFor(() => expect(stores.storeAppOptions.lostEditingRights).toBe(false))
})

// The second row shows that the location counts before the region.
test.each([
  [{ region: '1033' }, MetricUnit.Inch],
  [{ location: 'ca', region: 'de-DE' }, MetricUnit.Inch],
  [{ lang: 'en-GB' }, MetricUnit.Centimetre],
])('the unit of length follows the country in %j', (config, unit) => {
  // The unit belongs to `Metric` and not to one application, so each row starts from a known value
  // and puts it back.
  Metric.setCurrentMetric(MetricUnit.Centimetre)
  startApplication().command('init', { config })
  expect(Metric.getCurrentMetric()).toBe(unit)
  Metric.setCurrentMetric(MetricUnit.Centimetre)
})

test('a stored choice about macros takes precedence over the configuration', () => {
  // The stored "2" is read as a number and used before the configured "enable", which would give
  // 1.
  const { stores, command } = startApplication({ stored: { 'de-mobile-macros-mode': '2' } })
  command('init', { config: { customization: { macrosMode: 'enable' } } })
  expect(stores.storeApplicationSettings.macrosMode).toBe(2)
})

test('the user is told once that the server has a different version', () => {
  const { controller, dialogs } = startApplication()
  // The first two versions are accepted. The third sets `changeServerVersion` and shows the
  // message; the fourth finds it set and returns true without another message.
  expect(['9.1.0', '9.1.0.5', '9.2.0', '9.2.0'].map(version => controller.onServerVersion(version))).toEqual([
    false,
    false,
    true,
    true,
  ])
  expect(dialogs.alert).toHaveBeenCalledTimes(1)
})

test('every error has a text in the application that reports it', () => {
  const texts = Object.assign(
    {},
    ...(['cell', 'word', 'pdf'] as const).map(application => {
      // The section is at the top level in some applications and inside "Controller" in others.
      const { Main, Controller } = localeTexts('en', application)
      return Main ?? (Controller as Record<string, unknown>)['Main']
    }),
  ) as Record<string, string>
  // Id 0 needs no text. For the others, an empty text counts as missing, and a text in one of the
  // three applications is enough.
  const missing = Object.values(c_oZylError.ID).filter(id => id !== 0 && !texts[errorTextName(id)])
  expect(missing).toEqual([])
})
