/*
 * Opens damaged, unusual or protected files, edits them and checks that what is saved can be read
 * again. The builders start from one small file with two pages, a text field, a comment and an
 * attachment, and change one thing in it. The first test sends each result down the same path:
 * open, fill in, highlight, save, reopen, merge a page, and read the outcome with pdf.js as an
 * independent reader. The second test follows an encrypted attachment through a page move and a
 * blackout.
 */
import {
  arrayAsString,
  decodePDFRawStream,
  PDFArray,
  type PDFContext,
  PDFDict,
  PDFDocument,
  PDFName,
  PDFRawStream,
  type PDFRef,
} from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { FormUser } from '../forms/form.test-model'
import type { CDrawingFile } from '../module/drawing-file'
import { openFile, pdfOf } from '../module/pdf-files.test-model'
import { mergeFile } from './merge-file'

beforeEach(resetEngine)

const password = 'open'
const attached = 'Prices of all parts'
const key = (name: string): PDFName => PDFName.of(name)

async function formFile(): Promise<PDFDocument> {
  const file = await pdfOf({ lines: ['One'] }, { lines: ['Two'] })
  file.getForm().createTextField('name').addToPage(file.getPage(0), { x: 50, y: 100, width: 100, height: 20 })
  annotate(file, 'Text', { Contents: '(Why?)' })
  await file.attach(new TextEncoder().encode(attached), 'prices.txt')
  return file
}

/** Returns the same file with a part of its text replaced by one of the same length. */
function patched(bytes: Uint8Array, part: RegExp, other: string): Uint8Array {
  const text = Buffer.from(bytes).toString('latin1')
  // Without this check, a pattern that no longer matches would leave the file intact, and the test
  // would pass without any damage to cope with. Latin-1 turns each byte into one character and
  // back, so binary streams survive the round trip.
  expect(text).toMatch(part)
  return Buffer.from(text.replace(part, other), 'latin1')
}

/**
 * Object streams would compress the dictionaries, and the patterns passed to `patched` couldn't
 * find them as text.
 */
const save = async (): Promise<Uint8Array> => (await formFile()).save({ useObjectStreams: false })

async function saveProtected(): Promise<Uint8Array> {
  const { module, bytes } = await openFile(await save())
  return module.protect(bytes, password)
}

function attachmentIn(context: PDFContext): readonly [PDFRef, PDFRawStream] {
  for (const [ref, object] of context.enumerateIndirectObjects()) {
    if (object instanceof PDFRawStream && object.dict.get(key('Type')) === key('EmbeddedFile')) return [ref, object]
  }
  throw new Error('The file has no attachment')
}

/** Creates a file that can be read without a password, except for its attachment. */
async function withEncryptedAttachment(): Promise<Uint8Array> {
  const file = await PDFDocument.load(await save())
  // The protected copy is loaded without decryption, so the attachment taken from it still has its
  // encrypted bytes.
  const { context } = await PDFDocument.load(await saveProtected(), { ignoreEncryption: true })
  file.context.assign(attachmentIn(file.context)[0], attachmentIn(context)[1])
  // StmF and StrF choose the filter for streams and strings, and Identity leaves them unencrypted.
  // EFF chooses the one for embedded files, so the password matters for the attachment alone.
  const protection = context.lookup(context.trailerInfo.Encrypt, PDFDict).clone(file.context)
  for (const name of ['StmF', 'StrF']) protection.set(key(name), key('Identity'))
  protection.set(key('EFF'), key('StdCF'))
  Object.assign(file.context.trailerInfo, { Encrypt: file.context.register(protection), ID: context.trailerInfo.ID })
  return file.save({ useObjectStreams: false })
}

/** Creates a file with a word in the content of a page. The length of this content is in another object. */
async function withWordInPage(word: string): Promise<Uint8Array> {
  const file = await PDFDocument.load(await save())
  const { context } = file
  const { node } = file.getPage(0)
  const shown = node.lookup(key('Contents'), PDFArray).lookup(0, PDFRawStream)
  // A percent sign begins a comment in page content, so the page looks the same. A reader that
  // searches for the word instead of using the stream's length would cut the content here.
  const text = `% ${word} endobj\n${arrayAsString(decodePDFRawStream(shown).decode())}`
  const stream = context.stream(text)
  const length = context.register(context.obj(text.length))
  // pdf-lib calls `updateDict` when it writes a stream and would put the plain number back. This
  // keeps Length a reference, which a reader has to look up first.
  stream.updateDict = () => stream.dict.set(key('Length'), length)
  node.set(key('Contents'), context.register(stream))
  return file.save({ useObjectStreams: false })
}

async function withWrongCount(): Promise<Uint8Array> {
  const file = await formFile()
  file.catalog.Pages().set(key('Count'), file.context.obj(65_535))
  return file.save({ useObjectStreams: false })
}

/** Whether a file lists the correct positions of all its objects. Strict programs refuse any other file. */
async function isSound(bytes: Uint8Array): Promise<boolean> {
  const file = await openFile(bytes)
  if (file.isPasswordNeeded) file.openWithPassword(password)
  const { module, handle } = file.module as CDrawingFile
  return module.FPDF_DocumentHasValidCrossReferenceTable(handle)
}

// Each row holds the end of the test's name and a function that creates the file. Patterns without
// the g flag change just the first match. The one for page types has it, and its lookahead accepts
// both Page and Pages.
test.each([
  ['with other data before its header', async () => Buffer.concat([Buffer.from('\n\nSent by mail\n'), await save()])],
  ['whose table of objects is in another place', async () => patched(await save(), /startxref\s+\d+/, 'startxref\n77')],
  ['whose catalog has no type', async () => patched(await save(), /\/Type \/Catalog/, '/Tipe /Catalog')],
  ['whose pages have no type', async () => patched(await save(), /\/Type \/Page(?=s?\n)/g, '/Tipe /Page')],
  ['whose pages name a wrong parent', async () => patched(await save(), /\/Parent 1 0 R/, '/Parent 4 0 R')],
  ['whose pages name no parent', async () => patched(await save(), /\/Parent 1 0 R/, '/Parent 1 0 0')],
  ['with a damaged page', async () => patched(await save(), /\/Rotate 0/, '/Rotate -')],
  ['that is protected and has a damaged page', async () => patched(await saveProtected(), /\/Rotate 0/, '/Rotate -')],
  ['with the word "endstream" in its text', () => withWordInPage('endstream')],
  ['with the word "stream" in its text', () => withWordInPage('stream')],
  ['that claims to have thousands of pages', withWrongCount],
  ['in which only an attachment is protected', withEncryptedAttachment],
  ['that is protected, but has no ID', async () => patched(await saveProtected(), /\/ID(?=\[)/, '/DI')],
  [
    'that is protected, and whose table of objects is in another place',
    async () => patched(await saveProtected(), /startxref\s+\d+/, 'startxref\n77'),
  ],
])('a file %s can be filled in, marked, merged and saved', async (_name, create) => {
  // An empty file is opened first, so that the password handler is in place before a protected
  // file arrives.
  const editor = await openInEditor(await (await pdfOf({})).save())
  editor.viewer.on('onNeedPassword', () => editor.zyl_openWithPassword(password))
  await editor.openBytes(new Uint8Array(await create()))
  const { file } = editor.viewer
  const user = new FormUser(editor)
  user.type('name', 'Ann')
  user.leave()
  file!.readText(0)
  file!.selectWord(0, 20, 34)
  expect(editor.zyl_addMarkup('highlight', { r: 255, g: 255, b: 0, a: 100 })).toBe(true)
  const seen = () => [
    user.value('name'),
    allAnnotations(editor).map(({ comment }) => comment?.text),
    editor.document.pages.map((_page, index) => editor.viewer.file!.readText(index)[0]?.text),
  ]
  // The highlight has no comment text, hence the undefined second entry.
  const comments = ['Why?', undefined]
  const saved = await editor.writeFile()
  // The editor has just coped with a damaged file, so reopening the result in it wouldn't prove
  // that the table of objects is correct.
  expect(await isSound(saved)).toBe(true)
  await editor.openBytes(saved)
  expect(seen()).toEqual(['Ann', comments, ['One', 'Two']])

  const other = await pdfOf({ lines: ['Three'] })
  expect(await mergeFile(editor.document, new Uint8Array(await other.save()), 0)).toBe(true)
  const merged = await editor.writeFile()
  await editor.openBytes(merged)
  expect(seen()).toEqual(['Ann', comments, ['Three', 'One', 'Two']])

  const loading = getDocument({ data: new Uint8Array(merged), password, verbosity: 0 })
  const read = await loading.promise
  // pdf.js counts pages from 1. The merged page went to the front, so the highlighted page is now
  // the second.
  expect((await (await read.getPage(2)).getAnnotations()).map(({ subtype }) => subtype)).toContain('Highlight')
  expect([...((await read.getAttachments())?.keys() ?? [])]).toEqual(['prices.txt'])
  await loading.destroy()
})

test('an attachment stays protected when pages are moved or blacked out', async () => {
  const bytes = await withEncryptedAttachment()
  const protectionOf = async (file: Uint8Array) => {
    const { context } = await PDFDocument.load(file, { ignoreEncryption: true })
    // The contents are compared in encrypted form, together with the number of entries in the
    // encryption dictionary. Decrypting the attachment, or dropping an entry such as EFF, would
    // show up as a difference.
    return [context.lookup(context.trailerInfo.Encrypt, PDFDict).asMap().size, attachmentIn(context)[1].contents]
  }
  const before = await protectionOf(bytes)
  const editor = await openInEditor(bytes)
  editor.zyl_movePages([0], 1)
  editor.viewer.file!.readText(0)
  editor.viewer.file!.selectWord(0, 20, 34)
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  const saved = await editor.writeFile()
  expect(await protectionOf(saved)).toEqual(before)
  // An empty result shows that the word has left the page content and isn't just hidden under a
  // black area.
  expect((await openFile(saved)).readText(0)).toEqual([])
})
