/*
 * Runs one chain of comment operations, from adding a comment to deleting it, on a text, a
 * workbook and a presentation. Each operation goes through the mobile actions to a real editor,
 * whose callbacks let the controller update the store. After each one, undo, redo and reopening
 * are checked by the bytes of the saved file and by the list in the store. The steps build on each
 * other, so their order matters: each starts from the file that the previous one saved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import '../../../../../engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import { platform } from '../../../../../engine/common/base/platform'
import { resetEngine } from '../../../../../engine/common/base/reset-engine'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import '../../../../../engine/slide/editor/registrations'
import { PresentationEditor } from '../../../../../engine/slide/editor/presentation-editor'
import '../../../../../engine/word/editor/registrations'
import { WordEditor } from '../../../../../engine/word/editor/word-editor'
import { createStores } from '../services/application-services'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import {
  addComment,
  addReply,
  deleteComment,
  deleteReply,
  editComment,
  editReply,
  resolveComment,
} from './comment-actions'
import { CommentsController } from './comments-controller'

const { DOCX, XLSX, PPTX } = c_oZylFileType

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  // Saves made at different moments are compared byte by byte, so the clock must stand still.
  platform.now = () => 1_700_000_000_000
  // Files store times in whole seconds.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_700_000_000_000 })
})
afterEach(() => void vi.useRealTimers())

test.each([
  ['a text', 'de', () => new WordEditor(), DOCX],
  ['a workbook', 'sse', () => new SpreadsheetEditor(), XLSX],
  ['a presentation', 'pe', () => new PresentationEditor(), PPTX],
] as const)(
  'each operation on comments in %s can be undone and redone, and is saved in the file',
  async (_, editorType, create, type) => {
    vi.stubGlobal('editorType', editorType)
    const files = new Map<string, Uint8Array<ArrayBuffer>>()
    platform.fetchBytes = async address => files.get(address)!
    platform.fileAddress = async bytes => {
      // The first file is stored as "file:0" while the map is empty. The map then holds one entry,
      // hence the `- 1` in the returned address.
      files.set(`file:${files.size}`, bytes)
      return `file:${files.size - 1}`
    }
    const editor: DocumentEditor = create()
    const stores = createStores({ getItem: () => null } as unknown as MobileLocalStorage)
    const notifications = new NotificationEmitter()
    // `getBool` answers true for any key, so the controller shows comments, including resolved
    // ones, in the text and the workbook.
    const services = {
      stores,
      notifications,
      editorApi: { get: () => editor },
      storage: { getBool: () => true },
      dialogs: { ask: async () => 1 },
      translation: { t: (key: string) => key },
    } as never
    stores.storeAppOptions.setConfigOptions({ user: { id: 'ann', name: 'Ann Lee' } })
    // Must come before `engineCreated` is triggered, because the constructor subscribes to it and
    // only then registers the callbacks on the editor.
    new CommentsController(services)
    notifications.trigger('engineCreated', editor)
    let address = ''
    // Keeps the address of the latest save, which `save` reads back and the end of each step
    // opens.
    editor.zyl_registerCallback('zyl_onDownloadUrl', url => (address = url))
    const save = async () => {
      const options = new zyl_CDownloadOptions(type)
      options.zyl_setIsSaveAs(true)
      await editor.zyl_DownloadAs(options)
      // Latin-1 turns each byte into one character, so two strings are equal exactly when the
      // files are.
      return Buffer.from(files.get(address)!).toString('latin1')
    }
    editor.isDocumentOpen = true
    await save()
    await editor.zyl_openDocument({ doc: { url: address } })
    notifications.trigger('document:ready')
    if (editor instanceof PresentationEditor) editor.AddSlide(0)

    // Comments that belong to a group, such as a sheet, are kept in a list of their own.
    const listed = () => {
      const { collectionComments, groupCollectionComments } = stores.storeComments
      return [...collectionComments, ...groupCollectionComments]
    }
    // Each step looks up its comment only when it runs, since reopening changes the ids. Reply 0
    // is edited and reply 1 deleted, so the last step deletes a comment that still has a reply.
    const steps: readonly (() => unknown)[] = [
      () => addComment(services, 'why?'),
      () => editComment(services, listed()[0]!, 'how?'),
      () => addReply(services, listed()[0]!, 'so'),
      () => addReply(services, listed()[0]!, 'or so'),
      () => editReply(services, listed()[0]!, listed()[0]!.replies[0]!, 'like that'),
      () => resolveComment(services, listed()[0]!),
      () => deleteReply(services, listed()[0]!, listed()[0]!.replies[1]!),
      () => deleteComment(services, listed()[0]!),
    ]
    // Ids change each time a document is opened.
    const describe = () => listed().map(({ uid: _, groupName: __, ...comment }) => JSON.stringify(comment))
    for (const step of steps) {
      const [before, listBefore] = [await save(), describe()]
      await step()
      const [after, list] = [await save(), describe()]
      expect(after === before).toBe(false)
      editor.zyl_undo()
      expect([(await save()) === before, describe()]).toEqual([true, listBefore])
      editor.zyl_redo()
      expect([(await save()) === after, describe()]).toEqual([true, list])
      // The last save followed the redo, so this opens the document with the step applied.
      await editor.zyl_openDocument({ doc: { url: address } })
      // Lets work that is already queued as microtasks run before the list is read.
      await Promise.resolve()
      expect(describe()).toEqual(list)
    }
    expect(listed()).toEqual([])
  },
)
