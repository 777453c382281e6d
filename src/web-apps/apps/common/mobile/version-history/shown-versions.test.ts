/*
 * Runs the text, spreadsheet and presentation editors through saving, changing, showing an older
 * version and returning. The platform's file functions are replaced by ones that keep the bytes in
 * memory, so each save can be read back through its address. A file must therefore be saved before
 * it can be opened or shown as a version.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import '../../../../../engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import { scrollPosition, scrollTo } from '../../../../../engine/cell/view/sheet/visible-range'
import { platform } from '../../../../../engine/common/base/platform'
import { resetEngine } from '../../../../../engine/common/base/reset-engine'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import '../../../../../engine/slide/editor/registrations'
import { PresentationEditor } from '../../../../../engine/slide/editor/presentation-editor'
import '../../../../../engine/word/editor/registrations'
import { WordEditor } from '../../../../../engine/word/editor/word-editor'

const { DOCX, XLSX, PPTX } = c_oZylFileType

/** Editors by kind of document, each with its file type and a change that can be undone. */
const editors = {
  texts: [() => new WordEditor(), DOCX, (editor: WordEditor) => editor.zyl_enterText('new ')],
  workbooks: [
    () => new SpreadsheetEditor(),
    XLSX,
    ({ workbook }: SpreadsheetEditor) =>
      workbook.history.runAction(1, () => workbook.sheets[0]!.getRangeByIndexes(0, 0).setValueText('new')),
  ],
  talks: [() => new PresentationEditor(), PPTX, (editor: PresentationEditor) => editor.AddSlide(0)],
} as unknown as Record<string, [() => DocumentEditor, typeof DOCX, (editor: DocumentEditor) => unknown]>

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  // The clock stands still, so that a time written into a file can't make two saves of the same
  // document differ.
  platform.now = () => 1_700_000_000_123
})

test.each(Object.entries(editors))(
  'older versions of %s can be shown without losing the current one',
  async (_, editorCase) => {
    const [create, type, change] = editorCase
    const files = new Map<string, Uint8Array<ArrayBuffer>>()
    platform.fetchBytes = async address => files.get(address) ?? Promise.reject(new Error('Gone'))
    // The number is taken before the file is added: the first file is stored as "file:0", and the
    // size is then 1, which gives "file:0" again as the result.
    platform.fileAddress = async bytes => {
      files.set(`file:${files.size}`, bytes)
      return `file:${files.size - 1}`
    }
    const editor = create()
    editor.isDocumentOpen = true
    let address = ''
    const events: string[] = []
    editor.zyl_registerCallback('zyl_onDownloadUrl', url => (address = url))
    editor.zyl_registerCallback('zyl_onDocumentReplaced', () => events.push('replaced'))
    editor.zyl_registerCallback('zyl_onError', () => events.push('error'))
    editor.zyl_registerCallback('zyl_onExpiredToken', () => events.push('too old'))
    // The address arrives through the callback above and is read once the download has ended.
    // Latin-1 turns each byte into one character, so comparing two results compares the files byte
    // by byte.
    const save = async ({ isForHost = true } = {}) => {
      const options = new zyl_CDownloadOptions(type)
      options.zyl_setIsSaveAs(isForHost)
      await editor.zyl_DownloadAs(options)
      return Buffer.from(files.get(address)!).toString('latin1')
    }
    const old = await save()
    await editor.zyl_openDocument({ doc: { url: address } })
    // The next save overwrites `address`, so the older file's address is kept here.
    const oldAddress = address
    change(editor)
    const state = editor.documentHistory.currentState
    const current = await save()
    // If the change left the file the same, the later comparisons would prove nothing.
    expect(current === old).toBe(false)

    await editor.zyl_showRevision({ url: oldAddress })
    // The older version can't be edited, but the user's unsaved change and its place in the undo
    // history remain.
    expect([editor.permits('edit'), editor.isDocumentModified(), editor.documentHistory.currentState]).toEqual([
      false,
      true,
      state,
    ])
    // While an older version is shown, a save for the host must still write the current document,
    // or older content would replace the user's work. Other downloads give a different file.
    expect([(await save()) === current, (await save({ isForHost: false })) === current]).toEqual([true, false])
    // Both loads fail, but with different events. With `isRequested: false` the address was kept
    // from earlier and may have expired, so the event lets the controller ask the host for a new
    // one.
    await editor.zyl_showRevision({ url: 'gone' })
    await editor.zyl_showRevision({ url: 'gone', isRequested: false })
    expect(editor.permits('edit')).toBe(false)

    await editor.zyl_leaveRevision()
    expect(events).toEqual(['replaced', 'error', 'too old', 'replaced'])
    expect([editor.permits('edit'), (await save()) === current]).toEqual([true, true])
    // One undo step leads back to the opened file, so the undo history still works after the
    // return.
    editor.zyl_undo()
    expect(editor.isDocumentModified()).toBe(false)
  },
)

test('after a look at an older version, a sheet has its zoom and scroll position again', async () => {
  const editor = new SpreadsheetEditor()
  editor.isDocumentOpen = true
  // One buffer is enough, because the current document and the older version are the same file
  // here. Only the zoom and the scroll position can differ.
  let bytes = new Uint8Array()
  platform.fetchBytes = async () => bytes
  platform.fileAddress = async written => {
    bytes = written
    return 'file:'
  }
  await editor.zyl_DownloadAs(new zyl_CDownloadOptions(XLSX))
  await editor.zyl_openDocument({ doc: { url: 'file:' } })
  // The view is looked up on each call, so that the result doesn't come from one that has been
  // replaced.
  const place = () => [editor.view!.zoom, scrollPosition(editor.view!.activeSheetView)]
  editor.view!.setZoom(2)
  scrollTo(editor.view!.activeSheetView, { horizontal: 30, vertical: 50 })
  const before = place()
  await editor.zyl_showRevision({ url: 'file:' })
  // The older version starts at zoom 1 and at the top left, not at the user's place.
  expect(place()).toEqual([1, { horizontal: 0, vertical: 0 }])
  await editor.zyl_leaveRevision()
  expect(place()).toEqual(before)
})
