/** Writes the fillable PDF form that the debug page offers. */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { PDFDocument, type PDFField, PDFName, PDFString, rgb } from '@cantoo/pdf-lib'

const path = fileURLToPath(new URL('../src/editor91/debug/samples/pdfs/form.pdf', import.meta.url))

/**
 * Without this option, pdf-lib would store the current time in the file, so its bytes would change
 * with each run.
 */
const file = await PDFDocument.create({ updateMetadata: false })
/**
 * Helvetica is one of the standard PDF fonts, so pdf-lib refers to it by name and stores no font
 * data.
 */
const font = await file.embedFont('Helvetica')
const page = file.addPage([420, 640])
const form = file.getForm()
const { context } = file

const ink = rgb(0.2, 0.25, 0.4)
page.drawText('Order', { x: 30, y: 595, size: 22, font, color: ink })

const look = {
  borderWidth: 1,
  borderColor: rgb(0.6, 0.65, 0.75),
  textColor: rgb(0, 0, 0),
  backgroundColor: rgb(1, 1, 1),
}

/** Draws the label of a row, and returns the position, size and style of its field. */
function row(number: number, label: string, width = 200, height = 22) {
  // PDF coordinates grow upward, so higher row numbers lie lower on the page: row 0 starts at 565,
  // row 3 at 469.
  const y = 565 - 32 * number
  page.drawText(label, { x: 30, y: y + 6, size: 11, font, color: ink })
  // Fields keep their top edge at `y + 22` whatever their height, and taller ones grow downward.
  // The address in row 1 is 50 high and spans 505 to 555, which is why no field uses row 2.
  return { x: 130, y: y + 22 - height, width, height, ...look }
}

/** Adds scripts to a field. Each key is the event that runs the script, such as "K" for a keystroke. */
function addScripts(field: PDFField, scripts: Readonly<Record<string, string>>): void {
  // `context.obj` turns plain strings into PDF names, which suits `JavaScript`. The script itself
  // has to be a text string, hence `PDFString`.
  const entries = Object.entries(scripts).map(([key, script]) => [key, { S: 'JavaScript', JS: PDFString.of(script) }])
  // This replaces the whole dictionary of actions, so pass all scripts of a field in one call.
  field.acroField.dict.set(PDFName.of('AA'), context.obj(Object.fromEntries(entries)))
}

/**
 * The font size comes after `addToPage`, because pdf-lib changes it in the default appearance,
 * which doesn't exist until then.
 */
const text = (name: string, number: number, label: string, width?: number) => {
  const field = form.createTextField(name)
  field.addToPage(page, row(number, label, width))
  field.setFontSize(12)
  return field
}

text('name', 0, 'Name', 260)
const notes = form.createTextField('notes')
notes.enableMultiline()
notes.addToPage(page, row(1, 'Address', 260, 50))

const date = text('date', 3, 'Delivery', 120)
addScripts(date, { K: 'AFDate_KeystrokeEx("dd.mm.yyyy");', F: 'AFDate_FormatEx("dd.mm.yyyy");' })
const phone = text('phone', 4, 'Phone', 120)
addScripts(phone, { K: 'AFSpecial_KeystrokeEx("999-999999");' })
const code = text('code', 5, 'Customer', 160)
// Combing splits the field into as many equal cells as the maximum length, here 8 cells of 20
// points, so the length must be set first.
code.setMaxLength(8)
code.enableCombing()
code.disableScrolling()

const size = form.createDropdown('size')
size.setOptions(['Small', 'Medium', 'Large'])
size.addToPage(page, row(6, 'Size', 120))
size.select('Medium')
const colors = form.createOptionList('colors')
colors.setOptions(['Red', 'Green', 'Blue', 'Yellow', 'Black'])
colors.enableMultiselect()
// The list spans 315 to 395 and so stands beside rows 6 to 8, whose fields end at x = 250.
colors.addToPage(page, { ...row(6, '', 110, 80), x: 280 })

const amounts = { K: 'AFNumber_Keystroke(2, 0, 0, 0, "", true);', F: 'AFNumber_Format(2, 0, 1, 0, "", true);' }
const price = text('price', 7, 'Price', 120)
addScripts(price, { ...amounts, V: 'AFRange_Validate(true, 0, true, 10000);' })
const count = text('count', 8, 'Pieces', 120)
addScripts(count, { K: 'AFNumber_Keystroke(0, 1, 0, 0, "", true);' })
const total = text('total', 9, 'Total', 120)
total.enableReadOnly()
/**
 * The rebate applies to the whole sum, and only above 1000: 10 pieces at 100 cost 1000, but 11
 * cost 990. The script finds the fields by name, so renaming them means changing it too.
 */
const rebate =
  'var sum = getField("price").value * getField("count").value; event.value = sum > 1000 ? sum * 0.9 : sum;'
addScripts(total, { F: 'AFNumber_Format(2, 0, 1, 0, "EUR ", true);', C: rebate })
// Viewers recalculate the fields in this list, in its order. Any further field with a `C` script
// has to be added.
form.acroForm.dict.set(PDFName.of('CO'), context.obj([total.ref]))

const gift = form.createCheckBox('gift')
gift.addToPage(page, { ...row(10, 'Wrapped', 18, 18) })
const payment = form.createRadioGroup('payment')
const radios = row(11, 'Payment', 18, 18)
payment.addOptionToPage('card', page, radios)
payment.addOptionToPage('cash', page, { ...radios, x: 220 })
page.drawText('Card', { x: 155, y: radios.y + 5, size: 11, font, color: ink })
page.drawText('Cash', { x: 245, y: radios.y + 5, size: 11, font, color: ink })
const secret = text('secret', 12, 'Password', 120)
secret.enablePassword()

const button = form.createButton('reset')
button.addToPage('Start again', page, { ...row(14, '', 120, 26), backgroundColor: rgb(0.85, 0.88, 0.95) })
// The action belongs to the button's widget, which exists only after `addToPage`. As it names no
// fields, it resets the whole form.
button.acroField.getWidgets()[0]!.dict.set(PDFName.of('A'), context.obj({ S: 'ResetForm' }))

form.updateFieldAppearances(font)
// A font size of 0 makes the text as large as the field allows.
for (const field of [notes, size]) {
  // A widget's own default appearance takes precedence over that of its field, so both are set.
  for (const { dict } of [field.acroField, ...field.acroField.getWidgets()]) {
    dict.set(PDFName.of('DA'), PDFString.of('0 g /Helvetica 0 Tf'))
  }
}
// The appearances were drawn above, before the font sizes became 0, and saving leaves them as they
// are.
writeFileSync(path, await file.save({ useObjectStreams: false, updateFieldAppearances: false }))
