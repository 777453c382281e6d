import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

/** Neither the form nor a field above them names them any more. */
export function removeFromForm(raw: PDFDocument, numbers: ReadonlySet<number>): void {
  const form = raw.catalog.lookup(PDFName.of('AcroForm'))
  const holders = [...numbers].map(number => {
    const object = raw.context.lookup(PDFRef.of(number))
    return isDictionary(object) ? object.lookup(PDFName.of('Parent')) : undefined
  })
  const lists = [[form, 'Fields'], [form, 'CO'], ...holders.map(holder => [holder, 'Kids'] as const)] as const
  for (const [holder, name] of lists) {
    const list = isDictionary(holder) ? holder.lookup(PDFName.of(name)) : undefined
    if (!(list instanceof PDFArray)) continue
    for (let index = list.size() - 1; index >= 0; index--) {
      const entry = list.get(index)
      if (entry instanceof PDFRef && numbers.has(entry.objectNumber)) list.remove(index)
    }
  }
}
