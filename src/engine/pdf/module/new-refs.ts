import { type PDFDocument, PDFRef } from '@cantoo/pdf-lib'

/** References of new objects, by the negative number that records use for them. */
const newObjects = new WeakMap<PDFDocument, Map<number, PDFRef>>()

/**
 * Returns the reference of an object. A negative number stands for a new object, which gets the next free reference.
 */
export function refOf(raw: PDFDocument, objectNumber: number): PDFRef {
  if (objectNumber >= 0) return PDFRef.of(objectNumber)
  const known = newObjects.get(raw) ?? new Map<number, PDFRef>()
  newObjects.set(raw, known)
  const ref = known.get(objectNumber) ?? raw.context.nextRef()
  known.set(objectNumber, ref)
  return ref
}
