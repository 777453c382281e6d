/*
 * Tests two tasks of the spreadsheet controller without a browser or a real workbook: leaving the
 * page and downloading for the host. A simple text editor takes the place of the engine, and its
 * saving methods write to a shared list, so that the order of calls can be checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import type { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import { type ApplicationServices, createStores } from '../../../common/mobile/services/application-services'
import type { MobileLocalStorage } from '../../../common/mobile/services/contracts'
import { EditorHolder } from '../../../common/mobile/services/editor-api'
import { NotificationEmitter } from '../../../common/mobile/services/notifications'
import { SpreadsheetMainController } from './main-controller'

/**
 * Creates a controller with just the services that these tests need. `calls` collects the saving
 * of settings and the pausing and resuming of document saving.
 */
function startController() {
  const editor = new NoteEditor()
  const editorApi = new EditorHolder<NoteEditor>()
  editorApi.set(editor)
  const calls: string[] = []
  const storage = { getItem: () => null, save: () => calls.push('save') } as unknown as MobileLocalStorage
  const services = {
    editorApi,
    storage,
    stores: createStores(storage),
    notifications: new NotificationEmitter(),
    gateway: { on() {}, setDocumentModified() {} },
    translation: { t: (key: string) => key },
  }
  // Only text that has been taken over counts as a change here, so pending text has to be
  // committed first.
  vi.spyOn(editor, 'isDocumentModified').mockImplementation(() => editor.text !== '')
  vi.spyOn(editor, 'zyl_stopSaving').mockImplementation(() => void calls.push('stop'))
  vi.spyOn(editor, 'zyl_continueSaving').mockImplementation(() => void calls.push('continue'))
  const controller = new SpreadsheetMainController(editor, services as unknown as ApplicationServices)
  return { editor, controller, calls, stores: services.stores }
}

beforeEach(() => {
  // The constructor listens to the window, which has to exist for this.
  vi.stubGlobal('window', { addEventListener() {} })
  vi.useFakeTimers()
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('leaving the page saves the settings, and pauses saving of the document for half a second', () => {
  const { editor, controller, calls, stores } = startController()
  stores.storeAppOptions.isEdit = true
  // Nothing has been changed yet, so there is no question, although the settings are saved.
  expect(controller.onBeforeUnload()).toBeUndefined()
  calls.length = 0
  // Text that is still being typed counts as a change.
  editor.pendingText = 'a'
  expect(controller.onBeforeUnload()).toBe('Main.leavePageText')
  // One millisecond before the end of the pause, saving must not have been resumed.
  vi.advanceTimersByTime(499)
  expect(calls).toEqual(['save', 'stop'])
  vi.advanceTimersByTime(1)
  expect(calls).toEqual(['save', 'stop', 'continue'])
  // The text is still changed, but a user who can't edit isn't asked.
  stores.storeAppOptions.isEdit = false
  expect(controller.onBeforeUnload()).toBeUndefined()
})

test('the host gets the requested format if it is allowed, and otherwise XLSX', () => {
  const { controller, editor } = startController()
  const asked: number[] = []
  vi.spyOn(editor, 'zyl_DownloadAs').mockImplementation(async options => {
    asked.push((options as zyl_CDownloadOptions).fileType)
  })
  // 'docx' isn't a workbook format, so it leads to XLSX, as does a missing format. 'pdfa' takes
  // the way through the notification, which the controller itself receives.
  for (const format of ['xlsb', 'docx', undefined, 'pdfa']) controller.onDownloadAs(format)
  const { XLSB, XLSX, PDFA } = c_oZylFileType
  expect(asked).toEqual([XLSB, XLSX, XLSX, PDFA])
})
