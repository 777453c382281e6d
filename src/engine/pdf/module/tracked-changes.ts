import { PDFArray, PDFDict, type PDFDocument, type PDFObject, type PDFRef, PDFStream } from '@cantoo/pdf-lib'

/**
 * Which objects of a file are written anew. By itself the library would look through all of them for each value that is set, in new
 * objects too: with many changes, saving would take minutes.
 */
export function trackChanges({ context }: PDFDocument): void {
  const holders = new Map<PDFObject, PDFRef>()
  const add = (object: PDFObject, ref: PDFRef): void => {
    if (object instanceof PDFStream) {
      holders.set(object, ref)
      add(object.dict, ref)
    } else if (object instanceof PDFDict || object instanceof PDFArray) {
      holders.set(object, ref)
      for (const part of object instanceof PDFDict ? object.values() : object.asArray()) add(part, ref)
    }
  }
  for (const [ref, object] of context.enumerateIndirectObjects()) add(object, ref)
  context.registerObjectChange = object => {
    const ref = holders.get(object)
    if (ref) context.snapshot?.markRefForSave(ref)
  }
}
