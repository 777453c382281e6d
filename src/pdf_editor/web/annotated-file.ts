import type { PDFDocumentProxy } from 'pdfjs-dist'
import { createFieldStamp, type Field, findFieldsToDraw, moveStampsIntoFields } from './field-pictures'
import { type AnnotationRecord, isTextRecord, type StampRecord, textToStamp } from './text-to-stamp'
import { watermarkStamps } from './watermark'

/** The library takes entries of its annotation storage for new annotations when their names begin so. */
const NEW_ANNOTATION = 'pdfjs_internal_editor_'

/** What the file gets besides the annotations that the viewer shows. */
interface FileAdditions {
  watermark: readonly StampRecord[]
  /** Fields that need a picture of their text. */
  fields: readonly Field[]
}

export async function prepareAdditions(document: PDFDocumentProxy): Promise<FileAdditions> {
  return { watermark: await watermarkStamps(document), fields: await findFieldsToDraw(document) }
}

/** The document as a file, with its annotations as they are at the call. In the viewer they stay what they are. */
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

/** The watermark comes first, below everything else, and texts become stamps. */
function recordsForFile(
  records: ReadonlyMap<string, AnnotationRecord>,
  { watermark, fields }: FileAdditions,
): Map<string, AnnotationRecord> {
  const written = new Map<string, AnnotationRecord>()
  const add = (record: AnnotationRecord) => written.set(`${NEW_ANNOTATION}file_${written.size}`, record)
  for (const stamp of watermark) add(stamp)
  for (const field of fields) {
    const stamp = createFieldStamp(field, records.get(field.id))
    if (stamp) add(stamp)
  }
  for (const [key, record] of records) {
    if (!isTextRecord(record)) {
      written.set(key, record)
      continue
    }
    const { id, pageIndex, popupRef } = record
    // The text stands in the file already, as it was before the user changed it.
    if (id) add({ id, pageIndex, popupRef, deleted: true })
    written.set(key, textToStamp(record, key))
  }
  return written
}
