import { PDFArray, type PDFDict, type PDFDocument, PDFName, PDFNull, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { onResetEngine } from '../../common/base/reset-engine'
import { type ChangedObjects, pageObjectHooks } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfFile } from '../file/pdf-file'
import { guardMetadata } from './file-metadata'
import { unpackContent } from './pdf-content'
import { refOf } from './new-refs'
import { pagesOf, statePageCount } from './page-tree'
import { writePages } from './page-writer'
import { recordKind } from './pdf-codes'
import { writeRawFile } from './raw-file'
import { removeFromForm } from './remove-from-form'
import { isSigned, watchTexts } from './replaced-texts'
import { findDeletedShares, removeShares } from './shared-annotations'

interface RecordReader {
  /**
   * Writes an object into the file. `record` starts at its type byte. `appearance` comes from `packContent`, and is
   * empty for objects without an appearance.
   */
  apply(file: PDFDocument, record: BinaryStreamReader, appearance: Uint8Array): void | Promise<void>
  /** Returns the same information as loading the object from a file. Used for pasted objects, for example. */
  toInfo?(record: BinaryStreamReader): object | undefined
}

const readers = new Map<number, RecordReader>()
onResetEngine(() => readers.clear())

/** Registers the code that writes records of these annotation or field types. */
export function registerRecordReader(types: readonly number[], reader: RecordReader): void {
  for (const type of types) readers.set(type, reader)
}

/** Reads records with their appearances. Records of an unknown type are skipped. */
function* readRecords(bytes: Uint8Array) {
  const stream = new BinaryStreamReader(bytes)
  while (stream.bytesLeft > 0 && !stream.damaged) {
    if (stream.readByte() !== recordKind) return
    // The length includes its own four bytes.
    const record = new BinaryStreamReader(stream.readBytes(stream.readUInt32() - 4))
    const appearance = stream.readBytes(stream.readUInt32())
    const reader = readers.get(record.data[0] ?? -1)
    if (reader && !stream.damaged) yield { reader, record, appearance }
  }
}

/** Returns the information in the records, from which new objects can be created. */
export function readAnnotationsInfoFromBinary(bytes: Uint8Array): readonly object[] {
  return Array.from(readRecords(bytes)).flatMap(({ reader, record }) => reader.toInfo?.(record) ?? [])
}

/** Returns the file with all changes, or `file.bytes` itself if there is nothing to write. */
export async function saveFile(document: CPdfDocument, file: CPdfFile): Promise<Uint8Array<ArrayBuffer>> {
  const changes = await Promise.all(pageObjectHooks().map(async hooks => hooks.writeChanges(document)))
  const { arePagesChanged } = document
  const deletedShares = findDeletedShares(document)
  const isChanged =
    arePagesChanged ||
    deletedShares.length > 0 ||
    changes.some(({ records, removed, isReordered }) => isReordered || records.length + removed.length > 0)
  if (!isChanged) return file.bytes
  const pageCount = file.module.getPages().length
  const change = async (raw: PDFDocument): Promise<void> => {
    if (arePagesChanged) writePages(raw, document.pages, pageCount)
    for (const objects of changes) await writeChanges(raw, objects)
    removeShares(raw, deletedShares)
    orderAnnotations(raw, new Map(changes.flatMap(({ levels }) => [...(levels ?? [])])))
    statePageCount(raw, document.pages.length)
  }
  if (arePagesChanged || file.redactions > 0) {
    try {
      return await rewriteChanged(file, change)
    } catch (error) {
      // Blacked-out content must never stay in the file. A deleted page may, because the user would lose all changes.
      if (file.redactions > 0) throw error
    }
  }
  return appendChanges(file, change, deletedShares.length > 0 || changes.some(({ removed }) => removed.length > 0))
}

type ChangeFile = (raw: PDFDocument) => Promise<void>

/** Writes the whole file again, which removes everything that belonged to deleted pages and objects. */
async function rewriteChanged(file: CPdfFile, change: ChangeFile): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await file.loadRaw('rewrite')
  await change(raw)
  const written = await writeRawFile(raw)
  return file.module.isProtected ? file.protect(written) : file.module.rewrite(written)
}

/**
 * Largest size of files that are written again only to remove old texts, in bytes. The WebAssembly module needs seven
 * times as much memory for it.
 */
const largestCleaned = 30_000_000

/**
 * Appends the changes to the old bytes. If these contain something that was removed or replaced, the file is then written
 * again, unless it is signed or too large.
 */
async function appendChanges(
  file: CPdfFile,
  change: ChangeFile,
  areObjectsRemoved: boolean,
): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await file.loadRaw('append')
  const areTextsReplaced = watchTexts(raw)
  await change(raw)
  if (file.module.isProtected) return file.protect(await writeRawFile(raw))
  const hasRemains = areObjectsRemoved || areTextsReplaced()
  if (!hasRemains || file.bytes.length > largestCleaned || isSigned(raw)) return writeRawFile(raw)
  guardMetadata(raw)
  const written = await writeRawFile(raw)
  try {
    return file.module.rewrite(written)
  } catch {
    return written
  }
}

async function writeChanges(raw: PDFDocument, { records, removed }: ChangedObjects): Promise<void> {
  for (const bytes of records) {
    for (const { reader, record, appearance } of readRecords(bytes)) await reader.apply(raw, record, appearance)
  }
  if (removed.length > 0) removeAnnotations(raw, new Set(removed))
}

/**
 * Sorts the annotations of each page by level, so that higher ones are drawn later. Annotations without a level keep
 * their place in the list.
 */
function orderAnnotations(raw: PDFDocument, levels: ReadonlyMap<number, number>): void {
  const ofRefs = new Map(Array.from(levels, ([number, level]) => [refOf(raw, number).objectNumber, level]))
  const levelOf = (entry: PDFObject): number | undefined =>
    entry instanceof PDFRef ? ofRefs.get(entry.objectNumber) : undefined
  for (const { node } of pagesOf(raw)) {
    const entries = node.Annots()?.asArray() ?? []
    const ranked = entries.filter(entry => levelOf(entry) !== undefined)
    const sorted = ranked.toSorted((one, other) => levelOf(one)! - levelOf(other)!)
    if (sorted.every((entry, index) => entry === ranked[index])) continue
    const list = PDFArray.withContext(raw.context)
    for (const entry of entries) list.push(levelOf(entry) === undefined ? entry : sorted.shift()!)
    node.set(PDFName.of('Annots'), list)
  }
}

/** Removes annotations from their pages, from the form and from the file. */
function removeAnnotations(raw: PDFDocument, numbers: ReadonlySet<number>): void {
  for (const { node } of pagesOf(raw)) {
    const list = node.Annots()
    const keptAnnotations = list
      ?.asArray()
      .filter(entry => !(entry instanceof PDFRef && numbers.has(entry.objectNumber)))
    if (!list || keptAnnotations?.length === list.size()) continue
    const next = PDFArray.withContext(raw.context)
    for (const entry of keptAnnotations ?? []) next.push(entry)
    node.set(PDFName.of('Annots'), next)
  }
  removeFromForm(raw, numbers)
  // Tagged files still refer to deleted objects, which would then be kept.
  for (const [ref] of raw.context.enumerateIndirectObjects()) {
    if (!numbers.has(ref.objectNumber)) continue
    raw.context.assign(ref, PDFNull)
    raw.context.snapshot?.markRefForSave(ref)
  }
}

/** Returns the annotation or field with this object number, or undefined if the file has none. */
export function findObject(raw: PDFDocument, objectNumber: number): PDFDict | undefined {
  const object = raw.context.lookup(PDFRef.of(objectNumber))
  return object && 'entries' in object && 'set' in object ? (object as PDFDict) : undefined
}

/** First byte of JPEG files. */
const jpegStart = 0xff

/**
 * Adds content from `packContent` to the file, and returns a reference with which pages and annotations can draw it.
 */
export async function addContent(raw: PDFDocument, bytes: Uint8Array): Promise<PDFRef> {
  const { width, height, operators, paints, pictures } = unpackContent(bytes)
  const { context } = raw
  const states = paints.map(({ opacity, isMultiplied }, index) => [
    `G${index}`,
    { Type: 'ExtGState', ca: opacity, CA: opacity, ...(isMultiplied && { BM: 'Multiply' }) },
  ])
  const images: [string, PDFRef][] = []
  for (const [index, picture] of pictures.entries()) {
    const { ref } = picture[0] === jpegStart ? await raw.embedJpg(picture) : await raw.embedPng(picture)
    images.push([`P${index}`, ref])
  }
  const form = context.flateStream(operators, {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, width, height],
    Resources: { ExtGState: Object.fromEntries(states), XObject: Object.fromEntries(images) },
  })
  return context.register(form)
}
