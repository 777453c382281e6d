/*
 * Saves changed files and checks what ends up in the bytes. Some tests feed handmade binary
 * records through registered hooks and readers, while the others change a file in the editor and
 * open the result again. Together they cover both ways of saving: appending, which keeps the old
 * bytes as a prefix, and writing the whole file again, which drops removed content.
 */
import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { useHistory } from '../../common/base/history/history'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { resetEngine } from '../../common/base/reset-engine'
import { MemoryStream } from '../../common/base/memory-stream'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { mergeFile } from '../document/merge-file'
import { FormUser } from '../forms/form.test-model'
import { registerPageObjects } from '../document/page-object'
import { CPdfDocument } from '../document/pdf-document'
import { PdfAnnotationType, recordKind } from './pdf-codes'
import { addLink, contentOf, openFile, pdfOf } from './pdf-files.test-model'
import { loadRawFile } from './raw-file'
import { RawObjects } from './raw-objects'
import { findObject, readAnnotationsInfoFromBinary, registerRecordReader, saveFile } from './save-file'

// Resetting also clears the registered record readers, so that those of one test don't apply in
// the next.
beforeEach(resetEngine)

/**
 * Builds a record in the layout that `readRecords` expects: kind, length, type byte, the data for
 * the reader, and the length of the appearance.
 */
function recordOf(type: number, objectNumber: number, contents: string): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  stream.writeByte(recordKind)
  const start = stream.pos
  // Leaves room for the length, which is known only after the contents are written.
  stream.skip(4)
  stream.writeByte(type)
  stream.writeInt32(objectNumber)
  stream.writeString(contents)
  // Measured from the length field itself, so its four bytes are included, as the reading side
  // subtracts them again.
  const length = stream.pos - start
  stream.seek(start)
  stream.writeInt32(length)
  // Returns to the end, or the next number would overwrite the type and the object number.
  stream.seek(start + length)
  // Length 0: the record has no appearance.
  stream.writeInt32(0)
  return stream.getData()
}

/** Saves a file with two links after changing the contents of the first and removing the second. */
async function changedFile({ password, isSigned = false }: { password?: string; isSigned?: boolean }) {
  const raw = await pdfOf({ lines: ['Text'] })
  // A dictionary with a `ByteRange` is enough for `isSigned` to regard the file as signed.
  if (isSigned) raw.context.register(raw.context.obj({ Type: 'Sig', ByteRange: [0, 1, 2, 3] }))
  for (const y of [100, 200]) addLink(raw.getPage(0), [10, y, 50, y + 20], 'https://example.com/')
  if (password) raw.encrypt({ userPassword: password, ownerPassword: 'own' })
  const file = await openFile(await raw.save({ useObjectStreams: false }))
  if (password) file.openWithPassword(password)
  // Records refer to annotations by object number, so the numbers are taken from the saved bytes.
  const { annotations } = new RawObjects(await loadRawFile(file.bytes, { password }))
  const [changed, removed] = annotations.map(({ objectNumber }) => objectNumber)
  // No reader is registered for the second type. Saving must skip that record and still apply the
  // first.
  const records = [recordOf(PdfAnnotationType.Link, changed!, 'New'), recordOf(PdfAnnotationType.Sound, 1, 'Unknown')]
  registerPageObjects('annotations', { load() {}, writeChanges: () => ({ records, removed: [removed!] }) })
  registerRecordReader([PdfAnnotationType.Link], {
    apply(target, record) {
      // The record starts at its type byte, which has to be skipped before the object number and
      // the contents are read in the order of `recordOf`.
      record.readByte()
      findObject(target, record.readInt32())?.set(PDFName.of('Contents'), PDFString.of(record.readString()))
    },
    toInfo: record => ({ type: record.readByte() }),
  })
  expect(readAnnotationsInfoFromBinary(records[0]!)).toEqual([{ type: PdfAnnotationType.Link }])
  return { file, saved: await saveFile(new CPdfDocument(), file) }
}

test('appends changes to the old bytes of a signed file, so that the signature stays valid', async () => {
  const { file, saved } = await changedFile({ isSigned: true })
  expect(saved.length).toBeGreaterThan(file.bytes.length)
  // One link was removed, which would normally cause the file to be written again. The signature
  // prevents that, so the old bytes must be an exact prefix.
  expect(saved.subarray(0, file.bytes.length)).toEqual(file.bytes)
  const opened = await openFile(saved)
  const { annotations } = new RawObjects(await loadRawFile(saved))
  // Only the changed link is left. PDF strings are printed in parentheses.
  expect(annotations.map(({ dictionary }) => String(dictionary.get(PDFName.of('Contents'))))).toEqual(['(New)'])
  expect(opened.readText(0)[0]?.text).toBe('Text')
})

test('a protected file still needs its password after saving', async () => {
  const { saved } = await changedFile({ password: 'open' })
  const opened = await openFile(saved)
  expect(opened.isPasswordNeeded).toBe(true)
  // A wrong password makes the file invalid, but the right one must still open it afterwards.
  opened.openWithPassword('closed')
  expect(opened.isValid).toBe(false)
  opened.openWithPassword('open')
  expect(opened.readText(0)[0]?.text).toBe('Text')
})

test('removed and replaced texts are gone from the file, even if it is tagged', async () => {
  const file = await pdfOf({ lines: ['Text'] })
  const { context, catalog } = file
  // The popup repeats the remark of its comment, so the old text is in the file twice and both
  // copies have to go.
  const Popup = annotate(file, 'Popup', { Contents: '(old remark)' })
  const replaced = annotate(file, 'Text', { Contents: '(old remark)', Popup })
  const removed = annotate(file, 'Text', { Contents: '(old joke)' })
  // The structure tree refers to both comments. Removing them from the page isn't enough, because
  // these references would keep the deleted object in a rewritten file.
  const K = [replaced, removed].map(Obj => ({ Type: 'OBJR', Obj }))
  catalog.set(PDFName.of('StructTreeRoot'), context.register(context.obj({ K })))
  file.getForm().createTextField('name').addToPage(file.getPage(0))
  file.getForm().getTextField('name').setText('old name')
  const bytes = new Uint8Array(await file.save({ useObjectStreams: false }))
  const editor = await openInEditor(bytes)
  const user = new FormUser(editor)
  user.tap('name')
  editor.zyl_selectAll()
  editor.input.replaceAroundCaret(0, 0, 'new name', 0)
  user.leave()
  const [first, second] = allAnnotations(editor)
  editor.zyl_changeComment(first!.id, new zyl_CCommentData({ text: 'new remark' }, first!.id))
  editor.zyl_removeComment(second!.id)
  const content = await contentOf(await editor.writeFile())
  // Collects old and new texts alike, so the check fails if an old one remains, or if a new one is
  // missing or occurs twice.
  expect(content.match(/(?:old|new) (?:remark|joke|name)/g)?.toSorted()).toEqual(['new name', 'new remark'])
  // With all changes undone there is nothing to write, and saving must give the original bytes.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test('if a file is too large to be written again, pages are removed and inserted by appending, but redactions fail', async () => {
  const file = await pdfOf({ lines: ['One'] }, { lines: ['Two'] }, { lines: ['Three'] })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  editor.zyl_removePages([1])
  expect(await mergeFile(editor.document, new Uint8Array(await (await pdfOf({ lines: ['Four'] })).save()))).toBe(true)
  const module = editor.viewer.file!.module
  // Makes writing the file again fail, as it would if memory ran out. `saveFile` then falls back
  // to appending, as long as nothing was blacked out.
  const fail = () => {
    throw new Error('Aborted')
  }
  vi.spyOn(module, 'rewrite').mockImplementation(fail)
  const saved = await editor.writeFile()
  // The unchanged beginning proves that the changes were appended.
  expect(saved.subarray(0, bytes.length)).toEqual(bytes)
  const again = await openFile(saved)
  // Page index 1 was `Two`, and the merged page comes last.
  expect(again.pages.map((_, page) => again.readText(page)[0]?.text)).toEqual(['One', 'Three', 'Four'])
  useHistory(editor.history)
  const { viewer } = editor
  viewer.file!.readText(0)
  viewer.file!.select({ start: { page: 0, line: 0, glyph: 0 }, end: { page: 0, line: 0, glyph: 3 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  // With a redaction the error must reach the caller. Appending instead would leave the
  // blacked-out text in the old bytes.
  await expect(editor.writeFile()).rejects.toThrow('Aborted')
})

test('writes hundreds of comments in a long file within seconds', async () => {
  // All 1000 pages share one empty options object. Speed is checked only by the time limit of the
  // test runner.
  const editor = await openInEditor(await (await pdfOf(...Array<object>(1000).fill({}))).save())
  for (let count = 0; count < 250; count++) {
    editor.zyl_addComment(Object.assign(new zyl_CCommentData(), { text: 'Really?' }))
  }
  expect(allAnnotations(await openInEditor(await editor.writeFile()))).toHaveLength(250)
})

test('compressed metadata of a file and its pages can be read after pages are moved or files are merged', async () => {
  const file = await pdfOf({}, {})
  const { context, catalog } = file
  // The number in the text tells the two streams apart: 0 belongs to the catalog and 1 to the
  // first page.
  for (const [index, holder] of [catalog, file.getPage(0).node].entries()) {
    const xml = context.flateStream(`<about>Some words, some words ${index}</about>`, {
      Type: 'Metadata',
      Subtype: 'XML',
    })
    holder.set(PDFName.of('Metadata'), context.register(xml))
  }
  // These bytes are saved before the file is encrypted below, so an unprotected file is later
  // merged into a protected one.
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  editor.zyl_movePages([0], 1)
  const moved = await contentOf(await editor.writeFile())
  // With an empty user password the file is encrypted, yet opens without asking for one.
  file.encrypt({ userPassword: '', ownerPassword: 'own' })
  await editor.openBytes(new Uint8Array(await file.save()))
  expect(await mergeFile(editor.document, bytes)).toBe(true)
  const merged = await contentOf(await editor.writeFile(), '')
  // Makes four checks: both streams have to be readable in both results.
  for (const index of [0, 1]) for (const text of [moved, merged]) expect(text).toContain(`some words ${index}`)
})
