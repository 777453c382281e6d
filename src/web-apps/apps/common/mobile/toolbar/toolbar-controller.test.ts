import { expect, test, vi } from 'vitest'
import type { ApplicationServices } from '../services/application-services'
import { createStores } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import { hasBackButton, renameDocument } from './toolbar-controller'

test.each<[config: object, isShown: boolean]>([
  [{ customization: { goback: { url: 'x' } } }, true],
  [{ customization: { goback: { url: 'x' } }, canBackToFolder: false }, false],
  [{ customization: { goback: { requestClose: true } } }, false],
  [{ customization: { goback: { requestClose: true } }, canRequestClose: true }, true],
  [{ customization: { goback: { url: 'x' }, close: {} } }, true],
  [{ customization: { goback: { url: 'x', requestClose: true }, close: {} } }, false],
  [{}, false],
])('with the configuration %j, the back button is shown: %s', (config, isShown) => {
  expect(hasBackButton(config)).toBe(isShown)
})

test.each<[name: string, asked: string[], wopi: object | undefined, title: string]>([
  [' New ', ['host New'], undefined, 'New.docx'],
  ['New', ['server New'], {}, 'New.docx'],
  ['Old', [], undefined, 'Old.docx'],
  ['  ', [], undefined, 'Old.docx'],
  ['a:b', ['message textInvalidName*+:"<>?|/'], undefined, 'Old.docx'],
])('renaming "Old.docx" to "%s" sends the requests %j', async (name, asked, wopi, title) => {
  const heard: string[] = []
  const stores = createStores({ getItem: vi.fn(() => null) } as unknown as MobileLocalStorage)
  stores.storeDocumentInfo.setDataDoc({ title: 'Old.docx', fileType: 'docx' })
  stores.storeAppOptions.setConfigOptions({ wopi })
  const services = {
    stores,
    gateway: { requestRename: (newName: string) => heard.push(`host ${newName}`) },
    editorApi: { get: () => ({ zyl_wopi_renameFile: (newName: string) => heard.push(`server ${newName}`) }) },
    dialogs: { alert: async ({ text }: { text: string }) => void heard.push(`message ${text}`) },
    translation: { t: (key: string) => key.replace('Edit.', '') },
  }
  await renameDocument(services as unknown as ApplicationServices, name)
  expect([heard, stores.storeDocumentInfo.dataDoc?.title]).toEqual([asked, title])
})
