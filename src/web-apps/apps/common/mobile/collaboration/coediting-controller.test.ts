/*
 * Runs the controller with a `NoteEditor` and the application's own stores and notifications.
 * `startApplication` hands over the editor with "engineCreated"; the tests then trigger a
 * notification or raise editor events, and read the result from the editor, the users store and
 * the dialogs.
 */
import { expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { createStores } from '../services/application-services'
import { EditorHolder } from '../services/editor-api'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import { CoEditingController } from './coediting-controller'

function startApplication(config: object, { editorType = 'de', marks = null as string | null } = {}) {
  vi.stubGlobal('editorType', editorType)
  const editor = new NoteEditor()
  const editorApi = new EditorHolder<NoteEditor>()
  // Without an editor in the holder, "document:ready" would change nothing.
  editorApi.set(editor)
  const storage = { getItem: () => marks } as unknown as MobileLocalStorage
  const stores = createStores(storage)
  stores.storeAppOptions.setConfigOptions({ user: { id: 7, name: 'Ann Lee' }, ...config })
  const notifications = new NotificationEmitter()
  const dialogs = { alert: vi.fn(async () => {}) }
  const translation = { t: (key: string) => key }
  new CoEditingController({ notifications, editorApi, storage, stores, dialogs, translation } as never)
  notifications.trigger('engineCreated', editor)
  return { editor, stores, notifications, dialogs }
}

// The mode lists fast mode, marks (0 none, 1 all, 2 last changes) and save interval. With "pe" the
// stored "all" still gives 0, because marks are only passed on for "de". With "sse" the interval
// is 0, because it depends on `canAutosave` instead of `canCoAuthoring`.
test.each<[config: object, options: Parameters<typeof startApplication>[1], mode: readonly unknown[]]>([
  [{ canCoAuthoring: true }, { marks: 'all' }, [true, 1, 1]],
  [{ canCoAuthoring: true }, { marks: 'some' }, [true, 2, 1]],
  [{ canCoAuthoring: true }, { marks: 'all', editorType: 'pe' }, [true, 0, 1]],
  [{ canCoAuthoring: true }, { editorType: 'sse' }, [true, 0, 0]],
  [{}, {}, [false, 0, 0]],
  [{ isOffline: true, canCoAuthoring: true, canLiveView: true }, { marks: 'all' }, [true, 0, 1]],
  [{ mode: 'view', canLiveView: true, coEditing: { mode: 'strict' } }, {}, [false, 0, 1]],
])(
  'with the configuration %j and the options %j, fast mode, marks and save interval are %j',
  (config, options, mode) => {
    const { editor, notifications } = startApplication(config, options)
    notifications.trigger('document:ready')
    expect([editor.isCoEditingFast, editor.shownMarks, editor.autoSaveGap]).toEqual(mode)
  },
)

test('the user is listed as soon as the document is ready, and stays listed when the connection is lost', () => {
  const { editor, stores, dialogs } = startApplication({})
  const users = () => stores.users.editUsers.map(({ name, idOriginal }) => [name, idOriginal])
  const seen: unknown[] = []
  // Copies the list during the event itself. A user who was added later would be missing from
  // `seen`.
  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => seen.push(...users()))
  editor.user = { id: '7', name: 'Ann Lee' }
  editor.zyl_openDocumentBytes(new TextEncoder().encode('DOCY;note.'))
  expect(seen).toEqual([['Ann Lee', '7']])
  editor.raise('zyl_OnTryUndoInFastCollaborative')
  editor.raise('zyl_onCoAuthoringDisconnect')
  // The one alert belongs to the attempt to undo. The lost connection only sets the flag and
  // leaves the list as it was.
  expect([users(), stores.users.isDisconnected, dialogs.alert.mock.calls.length]).toEqual([seen, true, 1])
})
