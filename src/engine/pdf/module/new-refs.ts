import { type PDFDocument, PDFRef } from '@cantoo/pdf-lib'

/** The numbers below 0, by which records name what the file has not yet. */
const newObjects = new WeakMap<PDFDocument, Map<number, PDFRef>>()

export function refOf(raw: PDFDocument, objectNumber: number): PDFRef {
  if (objectNumber >= 0) return PDFRef.of(objectNumber)
  const known = newObjects.get(raw) ?? new Map<number, PDFRef>()
  newObjects.set(raw, known)
  const ref = known.get(objectNumber) ?? raw.context.nextRef()
  known.set(objectNumber, ref)
  return ref
}
