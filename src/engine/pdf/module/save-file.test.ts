import { PDFName, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { resetEngine } from '../../common/base/reset-engine'
import { MemoryStream } from '../../common/base/memory-stream'
import { allAnnotations, openInEditor } from '../annotations/annotated-file.test-model'
import { mergeFile } from '../document/merge-file'
import { registerPageObjects } from '../document/page-object'
import { CPdfDocument } from '../document/pdf-document'
import { PdfAnnotationType, recordKind } from './pdf-codes'
import { addLink, contentOf, openFile, pdfOf } from './pdf-files.test-model'
import { loadRawFile } from './raw-file'
import { RawObjects } from './raw-objects'
import { findObject, readAnnotationsInfoFromBinary, registerRecordReader, saveFile } from './save-file'

beforeEach(resetEngine)

function recordOf(type: number, objectNumber: number, contents: string): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  stream.writeByte(recordKind)
  const start = stream.pos
  stream.skip(4)
  stream.writeByte(type)
  stream.writeInt32(objectNumber)
  stream.writeString(contents)
  const length = stream.pos - start
  stream.seek(start)
  stream.writeInt32(length)
  stream.seek(start + length)
  // Length 0: the record has no appearance.
  stream.writeInt32(0)
  return stream.getData()
}

/** Saves a file with two links after changing the contents of the first and removing the second. */
async function changedFile(password?: string) {
  const raw = await pdfOf({ lines: ['Text'] })
  for (const y of [100, 200]) addLink(raw.getPage(0), [10, y, 50, y + 20], 'https://example.com/')
  if (password) raw.encrypt({ userPassword: password, ownerPassword: 'own' })
  const file = await openFile(await raw.save({ useObjectStreams: false }))
  if (password) file.openWithPassword(password)
  const { annotations } = new RawObjects(await loadRawFile(file.bytes, { password }))
  const [changed, removed] = annotations.map(({ objectNumber }) => objectNumber)
  const records = [recordOf(PdfAnnotationType.Link, changed!, 'New'), recordOf(PdfAnnotationType.Sound, 1, 'Unknown')]
  registerPageObjects('annotations', { load() {}, writeChanges: () => ({ records, removed: [removed!] }) })
  registerRecordReader([PdfAnnotationType.Link], {
    apply(target, record) {
      record.readByte()
      findObject(target, record.readInt32())?.set(PDFName.of('Contents'), PDFString.of(record.readString()))
    },
    toInfo: record => ({ type: record.readByte() }),
  })
  expect(readAnnotationsInfoFromBinary(records[0]!)).toEqual([{ type: PdfAnnotationType.Link }])
  return { file, saved: await saveFile(new CPdfDocument(), file) }
}

test('appends changes to the old bytes, so that signatures stay valid', async () => {
  const { file, saved } = await changedFile()
  expect(saved.length).toBeGreaterThan(file.bytes.length)
  expect(saved.subarray(0, file.bytes.length)).toEqual(file.bytes)
  const opened = await openFile(saved)
  const { annotations } = new RawObjects(await loadRawFile(saved))
  expect(annotations.map(({ dictionary }) => String(dictionary.get(PDFName.of('Contents'))))).toEqual(['(New)'])
  expect(opened.readText(0)[0]?.text).toBe('Text')
})

test('a protected file still needs its password after saving', async () => {
  const { saved } = await changedFile('open')
  const opened = await openFile(saved)
  expect(opened.isPasswordNeeded).toBe(true)
  opened.openWithPassword('closed')
  expect(opened.isValid).toBe(false)
  opened.openWithPassword('open')
  expect(opened.readText(0)[0]?.text).toBe('Text')
})

test('writes hundreds of comments in a long file within seconds', async () => {
  const editor = await openInEditor(await (await pdfOf(...Array<object>(1000).fill({}))).save())
  for (let count = 0; count < 250; count++) {
    editor.zyl_addComment(Object.assign(new zyl_CCommentData(), { text: 'Really?' }))
  }
  expect(allAnnotations(await openInEditor(await editor.writeFile()))).toHaveLength(250)
})

test('compressed metadata of a file and its pages can be read after pages are moved or files are merged', async () => {
  const file = await pdfOf({}, {})
  const { context, catalog } = file
  for (const [index, holder] of [catalog, file.getPage(0).node].entries()) {
    const xml = context.flateStream(`<about>Some words, some words ${index}</about>`, {
      Type: 'Metadata',
      Subtype: 'XML',
    })
    holder.set(PDFName.of('Metadata'), context.register(xml))
  }
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  editor.zyl_movePages([0], 1)
  const moved = await contentOf(await editor.writeFile())
  file.encrypt({ userPassword: '', ownerPassword: 'own' })
  await editor.openBytes(new Uint8Array(await file.save()))
  expect(await mergeFile(editor.document, bytes)).toBe(true)
  const merged = await contentOf(await editor.writeFile(), '')
  for (const index of [0, 1]) for (const text of [moved, merged]) expect(text).toContain(`some words ${index}`)
})
