import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const key = (name: string): PDFName => PDFName.of(name)

/** Neither the form nor a field above them names them any more. To be called while they are still there. */
export function removeFromForm(raw: PDFDocument, numbers: ReadonlySet<number>): void {
  const form = raw.catalog.lookup(key('AcroForm'))
  const objects = [...numbers].map(number => raw.context.lookup(PDFRef.of(number))).filter(isDictionary)
  // It says once more what the fields say.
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
