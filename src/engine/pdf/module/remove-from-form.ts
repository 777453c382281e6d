import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const key = (name: string): PDFName => PDFName.of(name)

/** Removes fields from the lists of the form and of their parents. Must be called before the fields are deleted. */
export function removeFromForm(raw: PDFDocument, numbers: ReadonlySet<number>): void {
  const form = raw.catalog.lookup(key('AcroForm'))
  const objects = [...numbers].map(number => raw.context.lookup(PDFRef.of(number))).filter(isDictionary)
  // "XFA" repeats the content of the fields.
  const hasWidget = objects.some(object => object.lookup(key('Subtype')) === key('Widget'))
  if (hasWidget && isDictionary(form)) form.delete(key('XFA'))
  const holders = new Set(objects.map(object => object.lookup(key('Parent'))))
  const lists = [[form, 'Fields'], [form, 'CO'], ...Array.from(holders, holder => [holder, 'Kids'] as const)] as const
  for (const [holder, name] of lists) {
    const list = isDictionary(holder) ? holder.lookup(key(name)) : undefined
    if (!(list instanceof PDFArray)) continue
    for (let index = list.size() - 1; index >= 0; index--) {
      const entry = list.get(index)
      if (entry instanceof PDFRef && numbers.has(entry.objectNumber)) list.remove(index)
    }
  }
}
