/** Measures a form with 1,000 fields at phone size with a slowed-down processor. 100 of the fields are sums. */
import { PDFDocument, PDFName, PDFString } from '@cantoo/pdf-lib'
import type { PdfEditor } from '../src/engine/pdf/editor/pdf-editor'
import { serveSlowPhones } from './support/slow-phone'

declare const editor: PdfEditor

/**
 * 50 fields on each of 20 pages make 1,000 fields. Rows of ten give five rows on a page, and one
 * sum in each row gives the 100 sums.
 */
const fieldsOnPage = 50
const pages = 20
/** Number of fields in a row. The last one adds up the others. */
const row = 10

async function createFile(hasFields: boolean): Promise<number[]> {
  const file = await PDFDocument.create()
  const { context } = file
  const order = []
  for (let index = 0; index < pages; index++) {
    const page = file.addPage([595, 842])
    page.drawText(`Page ${index + 1}`, { x: 60, y: 800 })
    for (let fieldIndex = 0; hasFields && fieldIndex < fieldsOnPage; fieldIndex++) {
      // Counts on across the pages, so the names run from f0 to f999 without a duplicate. A form
      // cannot have two separate fields of the same name.
      const number = index * fieldsOnPage + fieldIndex
      const field = file.getForm().createTextField(`f${number}`)
      const [x, y] = [30 + (fieldIndex % row) * 54, 740 - Math.floor(fieldIndex / row) * 120]
      field.addToPage(page, { x, y, width: 48, height: 18 })
      // Names the nine fields before this one, with their quotes, because they go into the text of
      // a script. For field 19 these are "f18" down to "f10". The list is used only for the last
      // field of a row.
      const names = Array.from({ length: row - 1 }, (_, summand) => `"f${number - summand - 1}"`)
      // The keys are those of a PDF field's additional actions: K runs on a keystroke, F formats
      // the value and C calculates it. For other fields than sums the spread gets false and adds
      // no key.
      const scripts = {
        K: 'AFNumber_Keystroke(2, 0, 0, 0, "", true);',
        F: 'AFNumber_Format(2, 0, 0, 0, "", true);',
        ...(number % row === row - 1 && { C: `AFSimple_Calculate("SUM", new Array(${names.join()}));` }),
      }
      if ('C' in scripts) order.push(field.ref)
      const entries = Object.entries(scripts).map(([key, JS]) => [key, { S: 'JavaScript', JS: PDFString.of(JS) }])
      field.acroField.dict.set(PDFName.of('AA'), context.obj(Object.fromEntries(entries)))
    }
  }
  // The CO array lists the fields to calculate, in order. No sum here adds up another sum, so
  // their order does not change the results.
  if (hasFields) file.getForm().acroForm.dict.set(PDFName.of('CO'), context.obj(order))
  return [...(await file.save())]
}

const phones = await serveSlowPhones()
const { page, measure } = await phones.open('editor91/debug/pdf.html')
// Each kind is opened twice, in turns, so a first opening can be compared with a later one. The
// last file must have fields, because the taps below use them.
for (const hasFields of [false, true, false, true]) {
  const opening = await page.evaluate(
    async bytes => {
      const start = performance.now()
      await editor.openBytes(new Uint8Array(bytes))
      return performance.now() - start
    },
    await createFile(hasFields),
  )
  console.log(`${hasFields ? 'with' : 'without'} fields, open after ${opening.toFixed(0)} ms`)
}

for (let entry = 0; entry < 3; entry++) {
  // Aims 9 units from the left and top of the field, which is half of its height of 18. The
  // overlay's position turns the result into window coordinates.
  const middle = await page.evaluate(index => {
    const { left, top } = editor.document.pages[0]!.objects.fields[index]!.bounds
    const { pointsToScreen } = editor.viewer.getPageTransforms(0)!
    const area = editor.page!.elements.overlay.getBoundingClientRect()
    return [area.x + pointsToScreen.mapX(left + 9, top + 9), area.y + pointsToScreen.mapY(left + 9, top + 9)] as const
  }, entry)
  // Leaving the previous field calculates the sums.
  await measure('tapping a field', () => page.touchscreen.tap(...middle))
  // The delays between the ten keys add about a second in which the page is mostly free to do its
  // work, as with a person typing.
  await measure('typing a number', () => page.keyboard.type('1234567890', { delay: 100 }))
}
await phones.close()
