import { expect, test, vi } from 'vitest'
import { platform } from '../../../../../engine/common/base/platform'
import { createStores } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import { VersionHistoryController } from './version-history-controller'

/** A host that keeps versions, and an editor that notes what it shows. */
function openHistory({ answers = [] as number[] } = {}) {
  vi.stubGlobal('editorType', 'de')
  const stores = createStores({ getItem: () => null } as unknown as MobileLocalStorage)
  stores.storeAppOptions.setConfigOptions({ canUseHistory: true, canHistoryRestore: true })
  const host = new NotificationEmitter()
  const calls: unknown[][] = []
  const noting = (target: object) =>
    new Proxy(target, {
      get: (_, name) => Reflect.get(target, name) ?? ((...args: unknown[]) => void calls.push([name, ...args])),
    })
  const gateway = noting({ on: (name: string, handler: () => void) => host.on(name, handler) })
  const editor = noting({ finishInput: () => true, isDocumentModified: () => false })
  const notifications = new NotificationEmitter()
  const dialogs = { ask: async () => answers.shift(), alert: vi.fn(async () => {}) }
  const services = { gateway, stores, notifications, dialogs, editorApi: { get: () => editor } }
  const controller = new VersionHistoryController({ ...services, translation: { t: (key: string) => key } } as never)
  const store = stores.storeVersionHistory
  store.changeVersionHistoryMode(true)
  controller.enter()
  const answer = (name: string, data: object) => host.trigger(name, { data })
  const requests = () => calls.splice(0).filter(([name]) => !String(name).startsWith('zyl_e'))
  return { controller, store, answer, requests, dialogs, notifications }
}

const history = [
  { version: 1, created: 'May', user: { id: 'ann', name: 'Ann Lee' } },
  { created: 'nobody knows which' },
  { version: '2', versionGroup: 'two', created: 'June' },
  { version: 3, versionGroup: 'two' },
]

test('versions of any shape are listed, the newest first', () => {
  const { store, answer } = openHistory()
  answer('refreshHistory', { currentVersion: '3', history })
  expect(
    store.arrVersions.map(({ revision, group, username, created, selected, canRestore }) => [
      ...[revision, group, username, created, selected, canRestore],
    ]),
  ).toEqual([
    [3, 'two', 'Common.VersionHistory.textAnonymous', '', true, false],
    [2, 'two', 'Common.VersionHistory.textAnonymous', 'June', false, true],
    [1, '1', 'Ann Lee', 'May', false, true],
  ])
  answer('refreshHistory', { currentVersion: 7, history })
  expect(store.arrVersions.map(({ selected }) => selected)).toEqual([true, false, false])
  answer('refreshHistory', { error: 'Gone' })
  expect(store.arrVersions.some(({ canRestore }) => canRestore)).toBe(false)
})

test('only the version that was tapped last shows, and its address serves for five minutes', () => {
  const { controller, store, answer, requests } = openHistory()
  platform.now = () => 1000
  answer('refreshHistory', { currentVersion: 3, history })
  const [, second, first] = store.arrVersions
  requests()
  controller.select(first!)
  controller.select(second!)
  answer('setHistoryData', { version: 2, url: 'two', previous: { url: 'one' } })
  answer('setHistoryData', { version: 1, url: 'one' })
  controller.select(first!)
  platform.now = () => 302_000
  controller.select(second!)
  expect(requests()).toEqual([
    ['requestHistoryData', 1],
    ['requestHistoryData', 2],
    ['zyl_showRevision', { url: 'two' }],
    ['zyl_showRevision', { url: 'one' }],
    ['requestHistoryData', 2],
  ])
})

test('a version comes back when the user confirms it, and another document has another history', async () => {
  const { controller, store, answer, requests, notifications } = openHistory({ answers: [0, 1] })
  answer('refreshHistory', { currentVersion: 3, history })
  const [, version] = store.arrVersions
  requests()
  await controller.restore(version!)
  expect(requests()).toEqual([])
  await controller.restore(version!)
  expect(requests()).toEqual([['zyl_leaveRevision'], ['resumeSession'], ['requestRestore', 2, undefined, 'docx']])
  answer('refreshHistory', { currentVersion: 3, history })
  notifications.trigger('document:ready')
  expect(store.arrVersions).toEqual([])
})
