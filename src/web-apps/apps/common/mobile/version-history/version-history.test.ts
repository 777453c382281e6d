/*
 * Runs the real controller and stores against a fake host and a fake editor. `openHistory`
 * connects them: `answer` plays the host's events, `engine` plays the editor's, and calls that the
 * fakes don't implement themselves are recorded. The tests then compare the store and the recorded
 * calls with what is expected. Reading the calls also clears them, so the order of `requests()`
 * calls matters within a test.
 */
import { expect, test, vi } from 'vitest'
import { platform } from '../../../../../engine/common/base/platform'
import { createStores } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import { VersionHistoryController } from './version-history-controller'

/** Opens the history, with a host that keeps versions and an editor that records its calls. */
function openHistory({ answers = [] as number[] } = {}) {
  vi.stubGlobal('editorType', 'de')
  const stores = createStores({ getItem: () => null } as unknown as MobileLocalStorage)
  stores.storeAppOptions.setConfigOptions({ canUseHistory: true, canHistoryRestore: true, buildVersion: '9' })
  const host = new NotificationEmitter()
  const calls: unknown[][] = []
  const noting = (target: object) =>
    new Proxy(target, {
      // A member that the target has is returned as it is, and calls to it leave no record. A
      // missing one becomes a function that notes its name and arguments. So `finishInput` isn't
      // recorded, but `requestHistoryData` is.
      get: (_, name) => Reflect.get(target, name) ?? ((...args: unknown[]) => void calls.push([name, ...args])),
    })
  const gateway = noting({ on: (name: string, handler: () => void) => host.on(name, handler) })
  const engine = new NotificationEmitter()
  const editor = noting({
    finishInput: () => true,
    isDocumentModified: () => false,
    zyl_registerCallback: (name: string, handler: () => void) => engine.on(name, handler),
    zyl_unregisterCallback() {},
    // The address comes through the event and not as the result of the call. The body runs during
    // the call, so a listener has to be registered before the download is requested.
    zyl_DownloadAs: async () => engine.trigger('zyl_onDownloadUrl', 'file:shown'),
  })
  const notifications = new NotificationEmitter()
  // Questions take the answers from the front of the list. When the list is empty, `ask` resolves
  // to undefined.
  const dialogs = { ask: async () => answers.shift(), alert: vi.fn(async () => {}) }
  const services = { gateway, stores, notifications, dialogs, editorApi: { get: () => editor } }
  const controller = new VersionHistoryController({ ...services, translation: { t: (key: string) => key } } as never)
  const store = stores.storeVersionHistory
  // The mode is switched on before `enter`, here and in `reopen` below.
  store.changeVersionHistoryMode(true)
  controller.enter()
  const answer = (name: string, data: object) => host.trigger(name, { data })
  // `splice(0)` empties the record, so a result holds just the calls since the previous one. Calls
  // whose names start with 'zyl_e' are dropped from it, so the tests don't depend on them.
  const requests = () => calls.splice(0).filter(([name]) => !String(name).startsWith('zyl_e'))
  return { controller, store, answer, requests, dialogs, notifications, engine }
}

/**
 * Covers the forms in which a version can arrive: a number or a numeric string, with or without a
 * group, user and date. The second item has no version number and must not appear in the list.
 */
const history = [
  { version: 1, created: 'May', user: { id: 'ann', name: 'Ann Lee' } },
  { created: 'nobody knows which' },
  { version: '2', versionGroup: 'two', created: 'June' },
  { version: 3, versionGroup: 'two' },
]

// Also fixes the fallbacks. A missing user gives the key of the anonymous text, a missing date
// gives an empty string, and version 1, which has no group, gets the group '1' from its own
// number.
test('versions are listed with the newest first, and items without a number are left out', () => {
  const { store, answer } = openHistory()
  answer('refreshHistory', { currentVersion: '3', history })
  expect(
    store.arrVersions.map(({ revision, group, username, created, selected, canRestore }) => [
      revision,
      group,
      username,
      created,
      selected,
      canRestore,
    ]),
  ).toEqual([
    [3, 'two', 'Common.VersionHistory.textAnonymous', '', true, false],
    [2, 'two', 'Common.VersionHistory.textAnonymous', 'June', false, true],
    [1, '1', 'Ann Lee', 'May', false, true],
  ])
  // Version 7 isn't in the list, so the newest one, 3, counts as the current version.
  answer('refreshHistory', { currentVersion: 7, history })
  expect(store.arrVersions.map(({ selected }) => selected)).toEqual([true, false, false])
  // `some` is also false for an empty list, so this holds whether the versions are removed or just
  // can't be restored any more.
  answer('refreshHistory', { error: 'Gone' })
  expect(store.arrVersions.some(({ canRestore }) => canRestore)).toBe(false)
})

test('the history begins with the version that is open in the editor, if the host knows it', async () => {
  const { controller, store, answer, requests } = openHistory()
  const reopen = async () => {
    await controller.leave()
    store.changeVersionHistoryMode(true)
    controller.enter()
  }
  const shown = () => store.currentVersion?.revision
  // The host's string '2' has to match the number 2 of the version, whose data is then requested.
  answer('refreshHistory', { currentVersion: '2', history })
  expect([shown(), requests().at(-1)]).toEqual([2, ['requestHistoryData', 2]])
  // The host sends no new list here, so the open version must be remembered from the earlier one,
  // and its data is requested again.
  await reopen()
  expect([shown(), requests().at(-1)]).toEqual([2, ['requestHistoryData', 2]])
  // The third item is version 1. After this choice by the user, a new list that names version 2 as
  // current must not change what is shown.
  controller.select(store.arrVersions[2]!)
  answer('refreshHistory', { currentVersion: '2', history })
  expect(shown()).toBe(1)
  // A list that arrives after leaving must not open a version.
  await controller.leave()
  answer('refreshHistory', { currentVersion: '2', history })
  expect(shown()).toBeUndefined()
  // Version 7 is unknown, so after reopening nothing is shown, although the list itself has
  // versions.
  answer('refreshHistory', { currentVersion: '7', history })
  await reopen()
  expect(shown()).toBeUndefined()
})

test('only the version that was tapped last is shown, and its address is used for five minutes', () => {
  const { controller, store, answer, requests } = openHistory()
  platform.now = () => 1000
  answer('refreshHistory', { currentVersion: 3, history })
  const [, second, first] = store.arrVersions
  // Discards the calls made while opening, so that the comparison at the end starts with the first
  // tap.
  requests()
  controller.select(first!)
  controller.select(second!)
  // Version 2 was tapped last, so its answer is shown at once. The answer for version 1 comes too
  // late to be shown and adds no call. The next tap on version 1 then needs no request, which is
  // why `isRequested` is false there.
  answer('setHistoryData', { version: 2, url: 'two', previous: { url: 'one' } })
  answer('setHistoryData', { version: 1, url: 'one' })
  controller.select(first!)
  // The clock moves from 1000 to 302,000 ms. The address of version 2 is then 301 seconds old,
  // just over the limit of 300, so it must be requested again.
  platform.now = () => 302_000
  controller.select(second!)
  expect(requests()).toEqual([
    ['requestHistoryData', 1],
    ['requestHistoryData', 2],
    ['zyl_showRevision', { url: 'two', isRequested: true }],
    ['zyl_showRevision', { url: 'one', isRequested: false }],
    ['requestHistoryData', 2],
  ])
})

test('a version is restored when the user confirms it, and another document clears the history', async () => {
  // The first question is answered with 0, which declines, and the second with 1, which confirms.
  const { controller, store, answer, requests, notifications } = openHistory({ answers: [0, 1] })
  answer('refreshHistory', { currentVersion: 3, history })
  const [, version] = store.arrVersions
  requests()
  answer('setHistoryData', { version: 2, url: 'two', fileType: 'odt' })
  await controller.restore(version!)
  expect(requests()).toEqual([])
  await controller.restore(version!)
  // The order counts: the editor leaves the old version and the session resumes before the host is
  // asked to restore. The file type is the one that came with the version's data, and the
  // undefined argument is the place of an address, which a whole version doesn't need.
  expect(requests()).toEqual([['zyl_leaveRevision'], ['resumeSession'], ['requestRestore', 2, undefined, 'odt']])
  answer('refreshHistory', { currentVersion: 3, history })
  notifications.trigger('document:ready')
  expect(store.arrVersions).toEqual([])
})

test('single changes are listed with their authors, and their result is written when it is restored', async () => {
  const { controller, store, answer, requests } = openHistory()
  const [ann, bob] = [{ id: 'ann', name: 'Ann Lee' }, { name: 'Bob' }]
  const changes = [{ user: ann, created: '9:00' }, { user: bob, created: '9:10' }, { user: ann }]
  // Both versions have the same three changes. Version 1 has server version '9', equal to
  // `buildVersion`, and is listed change by change. Version 2 has '8' and gets a single row. The
  // row for the whole of version 1 has `changeid` 2, the index of its last change.
  const stored = { version: 1, user: ann, created: 'May', changes }
  answer('refreshHistory', {
    currentVersion: 2,
    history: [
      { ...stored, serverVersion: '9' },
      { ...stored, serverVersion: '8', version: 2 },
    ],
  })
  const { arrVersions } = store
  expect(
    arrVersions.map(({ revision, changeid, username, created }) => [revision, changeid, username, created]),
  ).toEqual([
    [2, 0, 'Ann Lee', 'May'],
    [1, 2, 'Ann Lee', 'May'],
    [1, 1, 'Bob', '9:10'],
    [1, 0, 'Ann Lee', '9:00'],
  ])
  const colors = arrVersions.map(({ arrColors }) => arrColors)
  // One colour for each change: Ann, Bob, Ann. Ann's must be the same in both places and equal to
  // her colour in version 2.
  expect(colors[1]).toEqual([colors[0]![0], expect.any(Number), colors[0]![0]])
  expect(colors[3]).toEqual(colors[1])
  requests()
  // This is Bob's change, for which the host has no file. The editor writes the result, and the
  // address it reports, 'file:shown', goes to the host with the request.
  await controller.restore(arrVersions[2]!)
  expect([requests().at(-1), store.isRestoring]).toEqual([['requestRestore', 1, 'file:shown', 'docx'], false])
})

test('the host is asked again for a version whose address has expired', () => {
  const { controller, store, answer, requests, engine } = openHistory()
  answer('refreshHistory', { currentVersion: 3, history })
  controller.select(store.arrVersions[1]!)
  // Drops the request made by the selection, so the one found below can come just from the expired
  // address.
  requests()
  engine.trigger('zyl_onExpiredToken')
  expect(requests()).toEqual([['requestHistoryData', 2]])
})
