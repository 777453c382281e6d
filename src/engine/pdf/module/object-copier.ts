import { PDFArray, type PDFContext, PDFDict, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'

/** Copies objects from one file to another, with everything they refer to. Each object is copied only once. */
export class ObjectCopier {
  private readonly from: PDFContext
  private readonly to: PDFContext
  private readonly copies = new Map<PDFRef, PDFRef>()
  private readonly waiting: PDFRef[] = []

  constructor(from: PDFContext, to: PDFContext) {
    this.from = from
    this.to = to
  }

  copy(ref: PDFRef): PDFRef {
    const copied = this.refOf(ref)
    // A loop instead of recursion, because chains of objects can be longer than the call stack allows.
    for (let next = this.waiting.pop(); next; next = this.waiting.pop()) {
      const object = this.from.lookup(next)
      if (object) this.to.assign(this.refOf(next), this.copyObject(object))
    }
    return copied
  }

  private refOf(ref: PDFRef): PDFRef {
    const known = this.copies.get(ref)
    if (known) return known
    const next = this.to.nextRef()
    this.copies.set(ref, next)
    this.waiting.push(ref)
    return next
  }

  private copyObject(object: PDFObject): PDFObject {
    if (object instanceof PDFRef) return this.refOf(object)
    if (object instanceof PDFDict) return this.copyEntries(object.clone(this.to))
    if (object instanceof PDFArray) {
      const copy = object.clone(this.to)
      copy.asArray().forEach((entry, index) => copy.set(index, this.copyObject(entry)))
      return copy
    }
    const copy = object.clone(this.to)
    if (copy instanceof PDFStream) this.copyEntries(copy.dict)
    return copy
  }

  private copyEntries(dictionary: PDFDict): PDFDict {
    for (const [name, value] of dictionary.entries()) dictionary.set(name, this.copyObject(value))
    return dictionary
  }
}
