import { type PDFDict, type PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

/** The form of a file. One that has none gets an empty one. */
export function formOf({ catalog, context }: PDFDocument): PDFDict {
  const key = PDFName.of('AcroForm')
  const known = catalog.lookup(key)
  if (isDictionary(known)) return known
  const form = context.obj({ Fields: [] })
  catalog.set(key, context.register(form))
  return form
}
