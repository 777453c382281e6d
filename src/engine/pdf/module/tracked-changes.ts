import { PDFArray, PDFDict, type PDFDocument, type PDFObject, type PDFRef, PDFStream } from '@cantoo/pdf-lib'

/**
 * Remembers which object of the file contains each value, so that changed objects are found quickly when saving. By
 * itself, the library would search all objects for each value that is set, even in new objects. Saving many changes
 * would then take minutes.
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
