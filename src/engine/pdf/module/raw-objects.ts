import {
  decodePDFRawStream,
  type PDFDict,
  PDFDocument,
  PDFName,
  PDFRawStream,
  PDFRef,
  ParseSpeeds,
} from '@cantoo/pdf-lib'

import type { AnnotationInfo } from '../annotations/annotation-info'
import { readAnnotationInfos } from './annotations-info'
import { trackChanges } from './tracked-changes'

/** An annotation or a widget as its page lists it. */
export interface RawAnnotation {
  readonly page: number
  /** By which the module knows it too. What is no object of its own has a number above all others. */
  readonly objectNumber: number
  readonly dictionary: PDFDict
  /** It is no object of its own, but stands in the list of its page. */
  readonly isDirect: boolean
}

/** What a file says of its fields and annotations: their dictionaries, as they stand there. */
export class RawObjects {
  readonly document: PDFDocument
  readonly annotations: readonly RawAnnotation[]
  /** Above the numbers of all objects, and of all annotations. */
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

  /** The form of the file; undefined when it has none. */
  get form(): PDFDict | undefined {
    const form = this.document.catalog.lookup(PDFName.of('AcroForm'))
    return form && isDictionary(form) ? form : undefined
  }

  /** The whole fonts that come with the form, by their names. Of most, files have only the letters that stood there already. */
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

  /** Fields that the form has forgotten count when a page shows them. */
  get hasFields(): boolean {
    const [subtype, widget] = [PDFName.of('Subtype'), PDFName.of('Widget')]
    return this.annotations.some(({ dictionary }) => dictionary.lookup(subtype) === widget)
  }

  /** What the file calls the state of a check box or radio button that is on. Undefined for all other objects. */
  checkedStateOf(objectNumber: number): string | undefined {
    const annotation = this.annotations.find(known => known.objectNumber === objectNumber)
    const appearance = annotation?.dictionary.lookup(PDFName.of('AP'))
    const states = appearance && isDictionary(appearance) ? appearance.lookup(PDFName.of('N')) : undefined
    if (!states || !isDictionary(states)) return undefined
    return states
      .keys()
      .map(name => name.decodeText())
      .find(name => name !== 'Off')
  }
}

const isSubset = /^[A-Z]{6}\+/

/** Undefined for a font that the file only names, or has a part of. */
export function embeddedFont(font: PDFDict): readonly [family: string, file: PDFRawStream] | undefined {
  const [BaseFont, descriptor] = ['BaseFont', 'FontDescriptor'].map(name => font.lookup(PDFName.of(name)))
  if (!(BaseFont instanceof PDFName) || !descriptor || !isDictionary(descriptor)) return undefined
  const family = BaseFont.decodeText()
  const file = descriptor.lookup(PDFName.of('FontFile2')) ?? descriptor.lookup(PDFName.of('FontFile3'))
  return file instanceof PDFRawStream && !isSubset.test(family) ? [family, file] : undefined
}

const isDictionary = (object: object): object is PDFDict => 'lookupMaybe' in object && 'entries' in object

/** Reads all objects of a file. `password` is empty for those that anybody can open. */
export async function readRawObjects(bytes: Uint8Array, password: string): Promise<RawObjects> {
  return new RawObjects(await loadRawFile(bytes, password))
}

/** The file as its objects; its changes can be appended. */
export async function loadRawFile(bytes: Uint8Array, password: string, isAppended = false): Promise<PDFDocument> {
  const raw = await PDFDocument.load(bytes, {
    password,
    parseSpeed: ParseSpeeds.Fast,
    updateMetadata: false,
    forIncrementalUpdate: isAppended,
  })
  if (isAppended) trackChanges(raw)
  return raw
}
