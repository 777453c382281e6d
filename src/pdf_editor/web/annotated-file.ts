import type { PDFDocumentProxy } from 'pdfjs-dist'
import { createFieldStamp, type FieldsToDraw, findFieldsToDraw, moveStampsIntoFields } from './field-pictures'
import { type AnnotationRecord, isTextRecord, type StampRecord, textToStamp } from './text-to-stamp'
import { watermarkStamps } from './watermark'

/** Prefix of the keys by which the library recognises new annotations in its storage. */
const NEW_ANNOTATION = 'pdfjs_internal_editor_'

/** Annotations that exist only in the file. The viewer shows the same content in another way. */
interface FileAdditions {
  watermark: readonly StampRecord[]
  /** Fields that need a picture of their text. */
  fields: FieldsToDraw
}

export async function prepareAdditions(document: PDFDocumentProxy): Promise<FileAdditions> {
  return { watermark: await watermarkStamps(document), fields: await findFieldsToDraw(document) }
}

/**
 * Returns the document as a file, with the annotations it has at the time of the call. Those in the viewer aren't
 * changed.
 */
export async function writeAnnotatedFile(document: PDFDocumentProxy, additions: FileAdditions): Promise<Uint8Array> {
  const storage = document.annotationStorage
  if (storage.size === 0) return document.getData()
  const map = recordsForFile(storage.serializable.map ?? new Map(), additions)
  const transfer = [...map.values()].flatMap(record => ('bitmap' in record ? [record.bitmap] : []))
  // The library reads this property before `saveDocument` returns.
  Object.defineProperty(storage, 'serializable', { configurable: true, value: { map, hash: '', transfer } })
  let file: Promise<Uint8Array>
  try {
    file = document.saveDocument()
  } finally {
    Reflect.deleteProperty(storage, 'serializable')
  }
  const bytes = await file
  moveStampsIntoFields(bytes, additions.fields)
  return bytes
}

/**
 * Returns the annotations for the file. The watermark comes first, which puts it below everything else, and texts are
 * converted to stamps.
 */
function recordsForFile(
  records: ReadonlyMap<string, AnnotationRecord>,
  { watermark, fields }: FileAdditions,
): Map<string, AnnotationRecord> {
  const written = new Map<string, AnnotationRecord>()
  const add = (record: AnnotationRecord) => written.set(`${NEW_ANNOTATION}file_${written.size}`, record)
  for (const stamp of watermark) add(stamp)
  for (const field of fields.fields) {
    const stamp = createFieldStamp(field, records.get(field.id))
    if (stamp) add(stamp)
  }
  for (const [key, record] of records) {
    if (!isTextRecord(record)) {
      written.set(key, record)
      continue
    }
    const { id, pageIndex, popupRef } = record
    // The file already contains the text as it was before the user changed it.
    if (id) add({ id, pageIndex, popupRef, deleted: true })
    written.set(key, textToStamp(record, key))
  }
  return written
}
