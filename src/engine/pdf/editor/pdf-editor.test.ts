/*
 * Runs a PdfEditor against the real module and PDF bytes built in memory, and checks what a host
 * sees of it: notifications, search, scrolling, undo, passwords, errors and saving. Opening a file
 * returns before it is read, so each test polls with vi.waitFor for an event or a state before it
 * goes on. Several tests compare the list of listen() as a whole, so the order of notifications is
 * part of what they fix.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CDrawingFile } from '../module/drawing-file'
import { pdfOf, realModule, type TestPage } from '../module/pdf-files.test-model'
import { PdfEditor } from './pdf-editor'
import './registrations'

beforeEach(resetEngine)

/**
 * Yields a factory rather than a drawing file, so one loaded module can serve several files. The
 * tests pass this function uncalled, which leaves the time of loading to the editor.
 */
const loadModule = async () => {
  const module = await realModule()
  return () => new CDrawingFile(module)
}

/** Returns a list that collects the notifications of the editor, in order. */
function listen(editor: PdfEditor): string[] {
  // The list stays live after the return and holds only what happens after registration, so call
  // listen() before opening a file.
  const events: string[] = []
  editor.zyl_registerCallback('zyl_onError', (id, level) => events.push(`error ${id} ${level}`))
  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => events.push('ready'))
  editor.zyl_registerCallback('zyl_onSearchCountChanged', count => events.push(`found ${count}`))
  const { viewer } = editor
  viewer.on('onFileOpened', () => events.push('opened'))
  viewer.on('onPagesCount', count => events.push(`pages ${count}`))
  viewer.on('onCurrentPageChanged', index => events.push(`current ${index}`))
  viewer.on('onStructure', outline => events.push(`outline ${outline.length}`))
  viewer.on('onNeedPassword', isWrong => events.push(isWrong ? 'wrong password' : 'password'))
  return events
}

const bytesOf = async (...pages: readonly TestPage[]) => new Uint8Array(await (await pdfOf(...pages)).save())

async function protectedFile(): Promise<Uint8Array<ArrayBuffer>> {
  const file = await pdfOf({ lines: ['Between us'] })
  file.encrypt({ userPassword: 'open', ownerPassword: 'own' })
  return new Uint8Array(await file.save())
}

test('a file is reported as open when it is shown, and its text can be found once it is read', async () => {
  const editor = new PdfEditor(loadModule)
  const events = listen(editor)
  const pages = [{ lines: ['first'] }, { lines: ['second place'], turn: 90 }]
  editor.zyl_openDocumentBytes(await bytesOf(...pages))
  await vi.waitFor(() => expect(events).toContain('ready'))
  // splice(0) compares the events so far and empties the list at the same time. The order counts:
  // pages and outline must be known before 'ready'.
  expect(events.splice(0)).toEqual(['opened', 'pages 2', 'current 0', 'outline 0', 'ready'])
  expect(editor.viewer.places.at(1)).toMatchObject({ pixelWidth: 533, pixelHeight: 400 })
  editor.zyl_findText({ text: 'place' })
  await vi.waitFor(() => expect(editor.viewer.search.current?.page).toBe(1))
  // The size stays changed after a call, so the heights are tried in the order written and the
  // rest of the test runs at 700.
  const pageAtHeight = (height: number): number => {
    editor.viewer.size = { width: 800, height }
    return editor.viewer.currentPage
  }
  // Both pages are visible as a whole, or only the beginning of the one with the found text.
  expect([pageAtHeight(1000), pageAtHeight(700)]).toEqual([1, 0])
  editor.zyl_selectAll()
  await vi.waitFor(() => expect(editor.viewer.file?.selectedText.text).toBe('first\nsecond place'))
  expect(editor.canCopy()).toBe(true)
  // The break between the pages counts as one character and comes out as a space: 5 for "first", 1
  // for the space and 2 for "se" make 8.
  expect(editor.zyl_getDocumentHead(8)).toBe('first se')
})

test('a search that takes long continues between frames', async () => {
  const editor = new PdfEditor(loadModule)
  const events = listen(editor)
  editor.zyl_openDocumentBytes(await bytesOf({ lines: ['first'] }, { lines: ['second'] }, { lines: ['third'] }))
  // The text has to be read completely first, so that only the search itself is spread over frames
  // below.
  await vi.waitFor(() => expect(editor.viewer.extraction?.isAllRead).toBe(true))
  // Each measurement takes 5 ms, as long as a phone needs for a page.
  let time = 0
  // Time moves only when it is measured (5, 10, 15 and so on), so the result doesn't depend on the
  // speed of the machine.
  const clock = vi.spyOn(platform, 'elapsed').mockImplementation(() => (time += 5))
  const { search } = editor.viewer
  const pagesSearched = vi.spyOn(search, 'on')
  // The only match is on the last page, so 0 shows that the call returned before the search got
  // there.
  expect(editor.zyl_findText({ text: 'third' })).toBe(0)
  expect(pagesSearched.mock.calls.length).toBeLessThan(3)
  await vi.waitFor(() => expect(search.current?.page).toBe(2))
  expect(events.at(-1)).toBe('found 1')
  clock.mockRestore()
})

test('undo and redo scroll to a change that is out of sight', async () => {
  const editor = new PdfEditor(loadModule)
  editor.zyl_openDocumentBytes(await bytesOf({}, {}, {}))
  await vi.waitFor(() => expect(editor.viewer.extraction?.isAllRead).toBe(true))
  const { viewer } = editor
  viewer.size = { width: 300, height: 300 }
  editor.longPressPoint = { page: 0, x: 10, y: 20 }
  expect(editor.zyl_addComment(new zyl_CCommentData({ text: 'Why?' }, ''))).toBe(true)
  const scrollTo = vi.spyOn(viewer, 'scrollTo')
  editor.zyl_undo()
  editor.zyl_redo()
  // The comment is near the top of page 0, which is still in view, so neither step may scroll.
  expect(scrollTo).not.toHaveBeenCalled()
  viewer.scroll = { x: 0, y: viewer.places.at(2)!.top }
  editor.zyl_undo()
  editor.zyl_redo()
  // Two pages remain, so index 1 is now the last one. Undo brings the removed page back at index
  // 0, above the view.
  editor.zyl_removePages([0])
  viewer.scroll = { x: 0, y: viewer.places.at(1)!.top }
  editor.zyl_undo()
  expect(scrollTo.mock.calls.map(([{ page }]) => page)).toEqual([0, 0, 0])
})

test.each([0, 90, 180, 270])('a page that is rotated by %i° is shown from its top', async turn => {
  const editor = new PdfEditor(loadModule)
  editor.zyl_openDocumentBytes(await bytesOf({}, { turn }))
  await vi.waitFor(() => expect(editor.viewer.places.count).toBe(2))
  const scrollTo = vi.fn()
  // Replaces the view with an object that only records the scroll target.
  Object.assign(editor.viewer, { pagesView: { scrollTo } })
  editor.zyl_goToPage(1)
  // The target is the same for all four turns, so the point is measured on the page as shown, not
  // as stored before rotation.
  expect(scrollTo).toHaveBeenCalledWith({ x: 0, y: 0, width: 0, height: 0, page: 1 }, expect.any(Number))
})

test('bytes that are not a PDF file cause one error, and a file with a short preamble can be opened', async () => {
  const editor = new PdfEditor(loadModule)
  const events = listen(editor)
  const { DamagedDocumentError } = c_oZylError.ID
  editor.zyl_openDocumentBytes(new TextEncoder().encode('%PDF-1.7 and nothing else'))
  await vi.waitFor(() => expect(events).toEqual([`error ${DamagedDocumentError} 1`]))
  const file = await bytesOf({ lines: ['text'] })
  // The preamble is 17 bytes long, so every byte offset stored in the file is 17 less than the
  // real position in this array.
  editor.zyl_openDocumentBytes(new Uint8Array([...new TextEncoder().encode('Received: today\r\n'), ...file]))
  await vi.waitFor(() => expect(events.at(-1)).toBe('ready'))
})

test('a protected file waits for its password or for another file', async () => {
  const editor = new PdfEditor(loadModule)
  const events = listen(editor)
  const bytes = await protectedFile()
  editor.zyl_openDocumentBytes(bytes)
  await vi.waitFor(() => expect(events).toEqual(['password']))
  // A second file while the first still waits must ask afresh, with 'password' and not 'wrong
  // password'.
  editor.zyl_openDocumentBytes(bytes)
  await vi.waitFor(() => expect(events).toEqual(['password', 'password']))
  // Both passwords are given without waiting in between. The wrong one must leave the file
  // pending, so that the next can still open it.
  editor.zyl_openWithPassword('closed')
  editor.zyl_openWithPassword('open')
  await vi.waitFor(() => expect(events.at(-1)).toBe('ready'))
  expect(events.splice(0)).toEqual([
    'password',
    'password',
    'wrong password',
    'opened',
    'pages 1',
    'current 0',
    'outline 0',
    'ready',
  ])
})

test("an error is reported if the code can't be loaded, and the next file tries again", async () => {
  // Only the first call is rejected; later ones reach loadModule. An editor that kept the failed
  // promise would never get to 'ready' below.
  const load = vi.fn(loadModule).mockRejectedValueOnce(new Error('No network'))
  const editor = new PdfEditor(load)
  const events = listen(editor)
  const bytes = await bytesOf({})
  editor.zyl_openDocumentBytes(bytes)
  await vi.waitFor(() => expect(events).toEqual([`error ${c_oZylError.ID.DamagedDocumentError} 1`]))
  editor.zyl_openDocumentBytes(bytes)
  await vi.waitFor(() => expect(events.at(-1)).toBe('ready'))
})

test('a file without changes is saved with exactly the same bytes', async () => {
  const editor = new PdfEditor(loadModule)
  const events = listen(editor)
  const saved: Uint8Array[] = []
  // push returns the new length, so the first address is "file 1", and the bytes are kept for the
  // comparison.
  platform.fileAddress = async bytes => `file ${saved.push(bytes)}`
  const bytes = await bytesOf({ lines: ['text'] })
  editor.zyl_openDocumentBytes(bytes)
  await vi.waitFor(() => expect(events.at(-1)).toBe('ready'))
  await editor.zyl_DownloadAs({ fileType: 7, isSaveAs: true })
  // Compares the contents byte by byte, and also fails if more than one file was saved.
  expect(saved).toEqual([bytes])
})
