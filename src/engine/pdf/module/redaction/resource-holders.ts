import { PDFDict, type PDFDocument, PDFName, type PDFObject, PDFPageLeaf, PDFStream } from '@cantoo/pdf-lib'
import { isDictionary } from '../annotation-values'
import { contentOfPage, contentOfStream } from './content-tokens'

const key = (name: string): PDFName => PDFName.of(name)

/**
 * Something that is drawn and can use resources: a page, a form, a pattern, the appearance of an annotation, or all
 * letters of a font that consists of drawings.
 */
export interface ResourceHolder {
  /** Undefined for forms that use the resources of the page. */
  readonly resources: PDFDict | undefined
  /** Decompressed contents. Damaged ones are empty. They are created on first access and then kept. */
  readonly contents: readonly string[]
}

export function* resourceHolders({ context }: PDFDocument): Generator<ResourceHolder> {
  for (const [, object] of context.enumerateIndirectObjects()) {
    const dictionary = object instanceof PDFStream ? object.dict : object
    if (!(dictionary instanceof PDFDict)) continue
    const resources = dictionary instanceof PDFPageLeaf ? dictionary.Resources() : dictionary.lookup(key('Resources'))
    const isForm = dictionary.lookup(key('Subtype')) === key('Form')
    if (!isDictionary(resources) && !isForm) continue
    let contents: readonly string[] | undefined = undefined
    yield {
      resources: isDictionary(resources) ? resources : undefined,
      get contents() {
        return (contents ??= contentsOf(object))
      },
    }
  }
}

/**
 * Returns the decompressed content of a stream, or an empty text if it is damaged. One damaged page must not prevent
 * the redaction of the others.
 */
function readStream(stream: PDFObject | undefined): string {
  try {
    return contentOfStream(stream)
  } catch {
    return ''
  }
}

function contentsOf(object: PDFObject): readonly string[] {
  if (object instanceof PDFPageLeaf) return [contentOfPage(object, readStream)]
  const letters = object instanceof PDFDict ? object.lookup(key('CharProcs')) : undefined
  if (!isDictionary(letters)) return [readStream(object)]
  return letters.values().map(letter => readStream(letters.context.lookup(letter)))
}
