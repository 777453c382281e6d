/** Finds texts and drawings that appended changes replace. They would stay readable in the old bytes of the file. */
import { PDFArray, type PDFDocument, PDFHexString, PDFName, PDFRef, PDFString } from '@cantoo/pdf-lib'
import { asText, isDictionary } from './annotation-values'
import { drawingKey, metaKey } from './annotations-info'

/** Keys of annotations and form fields whose values people write. */
const writtenKeys = ['Contents', 'Subj', 'RC', 'V', 'DV', 'RV', 'TU', 'Opt', metaKey, drawingKey].map(name =>
  PDFName.of(name),
)

/** Returns the texts of all annotations and fields. Stored drawings are represented by their references. */
function textsOf({ context }: PDFDocument): ReadonlySet<string> {
  const texts = new Set<string>()
  for (const [, object] of context.enumerateIndirectObjects()) {
    if (!isDictionary(object)) continue
    for (const name of writtenKeys) {
      const entry = object.get(name)
      const value = name === PDFName.of(drawingKey) ? entry : context.lookup(entry)
      if (value instanceof PDFString || value instanceof PDFHexString) texts.add(asText(value) ?? '')
      else if (value instanceof PDFArray || value instanceof PDFRef) texts.add(String(value))
    }
  }
  texts.delete('')
  return texts
}

/** Returns a function that tells whether a text of the file has disappeared since this call. */
export function watchTexts(raw: PDFDocument): () => boolean {
  const before = textsOf(raw)
  return () => {
    const now = textsOf(raw)
    return [...before].some(text => !now.has(text))
  }
}

/** Whether a file has a digital signature, which is only valid as long as the signed bytes stay the same. */
export const isSigned = ({ context }: PDFDocument): boolean =>
  context.enumerateIndirectObjects().some(([, object]) => {
    const value = isDictionary(object) ? object.lookup(PDFName.of('V')) : undefined
    return [object, value].some(holder => isDictionary(holder) && holder.has(PDFName.of('ByteRange')))
  })
