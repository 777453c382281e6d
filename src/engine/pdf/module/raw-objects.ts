import { decodePDFRawStream, type PDFDict, type PDFDocument, PDFName, PDFRawStream, PDFRef } from '@cantoo/pdf-lib'
import type { AnnotationInfo } from '../annotations/annotation-info'
import { readAnnotationInfos } from './annotations-info'
import { statesOf } from './box-pictures'

/** An annotation or widget from the list of its page. */
interface RawAnnotation {
  readonly page: number
  /**
   * Object number, which the WebAssembly module uses as well. If the annotation isn't an object of its own, this is a
   * number above those of all objects.
   */
  readonly objectNumber: number
  readonly dictionary: PDFDict
  /** Whether the annotation is written directly into the list of its page, instead of being an object of its own. */
  readonly isDirect: boolean
}

/** The fields and annotations of a file, as unprocessed dictionaries. */
export class RawObjects {
  readonly document: PDFDocument
  readonly annotations: readonly RawAnnotation[]
  /** First number above those of all objects and annotations. */
  readonly startId: number

  constructor(document: PDFDocument) {
    this.document = document
    const { context } = document
    let next = context.largestObjectNumber + 1
    this.annotations = document.getPages().flatMap(({ node }, page) => {
      const list = node.Annots()
      return Array.from({ length: list?.size() ?? 0 }, (_, index) => list!.get(index)).flatMap(entry => {
        const dictionary = context.lookup(entry)
        if (!dictionary || !isDictionary(dictionary)) return []
        const isDirect = !(entry instanceof PDFRef)
        return [{ page, objectNumber: isDirect ? next++ : entry.objectNumber, dictionary, isDirect }]
      })
    })
    this.startId = next
  }

  get annotationInfos(): readonly AnnotationInfo[] {
    return readAnnotationInfos(this)
  }

  /** The form of the file, or undefined if it has none. */
  get form(): PDFDict | undefined {
    const form = this.document.catalog.lookup(PDFName.of('AcroForm'))
    return form && isDictionary(form) ? form : undefined
  }

  /**
   * Complete fonts that are embedded in the form, by name. Most embedded fonts are incomplete, because they contain
   * only the letters already in use.
   */
  get fonts(): ReadonlyMap<string, PDFRawStream> {
    const fonts = new Map<string, PDFRawStream>()
    const resources = this.form?.lookup(PDFName.of('DR'))
    const listed = resources && isDictionary(resources) ? resources.lookup(PDFName.of('Font')) : undefined
    for (const name of listed && isDictionary(listed) ? listed.keys() : []) {
      const font = (listed as PDFDict).lookup(name)
      const [family, file] = (font && isDictionary(font) && embeddedFont(font)) || []
      if (family !== undefined && file) fonts.set(family, file)
    }
    return fonts
  }

  readFont(name: string): Uint8Array | undefined {
    const file = this.fonts.get(name)
    return file && decodePDFRawStream(file).decode()
  }

  /** Page indexes of the annotations and fields that several pages list, by object number. */
  get sharedAnnotations(): ReadonlyMap<number, ReadonlySet<number>> {
    const pages = new Map<number, Set<number>>()
    for (const { page, objectNumber } of this.annotations) {
      pages.set(objectNumber, (pages.get(objectNumber) ?? new Set()).add(page))
    }
    return new Map([...pages].filter(([, indexes]) => indexes.size > 1))
  }

  /** Whether a page shows any form field, even if the form doesn't list it. */
  get hasFields(): boolean {
    const [subtype, widget] = [PDFName.of('Subtype'), PDFName.of('Widget')]
    return this.annotations.some(({ dictionary }) => dictionary.lookup(subtype) === widget)
  }

  /**
   * Returns the name that the file uses for the checked state of a check box or radio button. Returns undefined for all
   * other objects.
   */
  checkedStateOf(objectNumber: number): string | undefined {
    const annotation = this.annotations.find(known => known.objectNumber === objectNumber)
    return annotation && statesOf(annotation.dictionary).find(name => name !== 'Off')
  }
}

const isSubset = /^[A-Z]{6}\+/

/**
 * Returns the name and file of a completely embedded font. Returns undefined if the file contains only the name or a
 * part of the font.
 */
export function embeddedFont(font: PDFDict): readonly [family: string, file: PDFRawStream] | undefined {
  const [BaseFont, descriptor] = ['BaseFont', 'FontDescriptor'].map(name => font.lookup(PDFName.of(name)))
  if (!(BaseFont instanceof PDFName) || !descriptor || !isDictionary(descriptor)) return undefined
  const family = BaseFont.decodeText()
  const file = descriptor.lookup(PDFName.of('FontFile2')) ?? descriptor.lookup(PDFName.of('FontFile3'))
  return file instanceof PDFRawStream && !isSubset.test(family) ? [family, file] : undefined
}

const isDictionary = (object: object): object is PDFDict => 'lookupMaybe' in object && 'entries' in object
