import { type PDFDict, type PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

/** Returns the form of a file, and creates an empty one if there is none. */
export function formOf({ catalog, context }: PDFDocument): PDFDict {
  const key = PDFName.of('AcroForm')
  const known = catalog.lookup(key)
  if (isDictionary(known)) return known
  const form = context.obj({ Fields: [] })
  catalog.set(key, context.register(form))
  return form
}
