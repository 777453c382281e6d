import { PDFArray, type PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef } from '@cantoo/pdf-lib'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { onResetEngine } from '../../common/base/reset-engine'
import { type ChangedObjects, pageObjectHooks } from '../document/page-object'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfFile } from '../file/pdf-file'
import { unpackContent } from './pdf-content'
import { refOf } from './new-refs'
import { pagesOf } from './page-tree'
import { writePages } from './page-writer'
import { recordKind } from './pdf-codes'
import { removeFromForm } from './remove-from-form'

interface RecordReader {
  /**
   * Writes an object into the file. The reader stands at the type byte of its record; the appearance is what `packContent` has made,
   * and empty for objects that have none.
   */
  apply(file: PDFDocument, record: BinaryStreamReader, appearance: Uint8Array): void | Promise<void>
  /** What loading gets of such a record, as when it is pasted. */
  toInfo?(record: BinaryStreamReader): object | undefined
}

const readers = new Map<number, RecordReader>()
onResetEngine(() => readers.clear())

/** The types are annotation types or field types. */
export function registerRecordReader(types: readonly number[], reader: RecordReader): void {
  for (const type of types) readers.set(type, reader)
}

/** The records of a stream with the appearances behind them. What nobody can read is passed over. */
function* readRecords(bytes: Uint8Array) {
  const stream = new BinaryStreamReader(bytes)
  while (stream.left > 0 && !stream.damaged) {
    if (stream.readByte() !== recordKind) return
    // The length counts itself.
    const record = new BinaryStreamReader(stream.readBytes(stream.readUInt32() - 4))
    const appearance = stream.readBytes(stream.readUInt32())
    const reader = readers.get(record.data[0] ?? -1)
    if (reader && !stream.damaged) yield { reader, record, appearance }
  }
}

/** What the records say, for objects that are made of it. */
export function readAnnotationsInfoFromBinary(bytes: Uint8Array): readonly object[] {
  return Array.from(readRecords(bytes)).flatMap(({ reader, record }) => reader.toInfo?.(record) ?? [])
}

/** The file with all that was changed in it; without changes, the very bytes that were opened. */
export async function saveFile(document: CPdfDocument, file: CPdfFile): Promise<Uint8Array<ArrayBuffer>> {
  const changes = await Promise.all(pageObjectHooks().map(async hooks => hooks.writeChanges(document)))
  const { arePagesChanged } = document
  const isChanged =
    arePagesChanged ||
    changes.some(({ records, removed, isReordered }) => isReordered || records.length + removed.length > 0)
  if (!isChanged) return file.bytes
  // Nothing can be appended to a protected file; it is written whole, and protected again.
  const { isProtected } = file.module
  const raw = await file.loadRaw(!isProtected && !arePagesChanged)
  if (arePagesChanged) writePages(raw, document.pages)
  for (const change of changes) await writeChanges(raw, change)
  orderAnnotations(raw, new Map(changes.flatMap(({ levels }) => [...(levels ?? [])])))
  const written = await raw.save({ updateFieldAppearances: false })
  if (isProtected) return file.protect(written)
  // Of pages that are gone, nothing stays in the file.
  return arePagesChanged ? file.module.rewrite(written) : written
}

async function writeChanges(raw: PDFDocument, { records, removed }: ChangedObjects): Promise<void> {
  for (const bytes of records) {
    for (const { reader, record, appearance } of readRecords(bytes)) await reader.apply(raw, record, appearance)
  }
  if (removed.length > 0) removeAnnotations(raw, new Set(removed))
}

/** Later ones lie above those before. What has no level stays at its place in the list. */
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

/** They leave their pages, and the file with them. */
function removeAnnotations(raw: PDFDocument, numbers: ReadonlySet<number>): void {
  for (const { node } of pagesOf(raw)) {
    const list = node.Annots()
    const kept = list?.asArray().filter(entry => !(entry instanceof PDFRef && numbers.has(entry.objectNumber)))
    if (!list || kept?.length === list.size()) continue
    const next = PDFArray.withContext(raw.context)
    for (const entry of kept ?? []) next.push(entry)
    node.set(PDFName.of('Annots'), next)
  }
  removeFromForm(raw, numbers)
  for (const [ref] of raw.context.enumerateIndirectObjects()) if (numbers.has(ref.objectNumber)) raw.context.delete(ref)
}

/** The annotation or field with that number; undefined when the file has none. */
export function findObject(raw: PDFDocument, objectNumber: number): PDFDict | undefined {
  const object = raw.context.lookup(PDFRef.of(objectNumber))
  return object && 'entries' in object && 'set' in object ? (object as PDFDict) : undefined
}

/** Adds what `packContent` has made as something that pages and annotations can draw. */
export async function addContent(raw: PDFDocument, bytes: Uint8Array): Promise<PDFRef> {
  const { width, height, operators, paints, pictures } = unpackContent(bytes)
  const { context } = raw
  const states = paints.map(({ opacity, isMultiplied }, index) => [
    `G${index}`,
    { Type: 'ExtGState', ca: opacity, CA: opacity, ...(isMultiplied && { BM: 'Multiply' }) },
  ])
  const images: [string, PDFRef][] = []
  for (const [index, picture] of pictures.entries()) images.push([`P${index}`, (await raw.embedPng(picture)).ref])
  const form = context.flateStream(operators, {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, width, height],
    Resources: { ExtGState: Object.fromEntries(states), XObject: Object.fromEntries(images) },
  })
  return context.register(form)
}
