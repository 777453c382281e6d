import { PDFName, type PDFDocument, PDFString } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { pressObjects, releaseObjects } from '../document/active-object'
import type { PdfEditor } from '../editor/pdf-editor'
import { pdfOf } from '../module/pdf-files.test-model'
import { formOf } from './form-of'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** A file with these fields; scripts by the trigger's key. */
async function orderForm(): Promise<PDFDocument> {
  const file = await pdfOf({ lines: ['Order'] })
  const [page, form] = [file.getPage(0), file.getForm()]
  const place = (row: number, width = 120) => ({ x: 50, y: 260 - 30 * row, width, height: 20 })
  form.createTextField('name').addToPage(page, place(0))
  for (const [row, name] of ['first', 'second', 'sum'].entries()) {
    const field = form.createTextField(name)
    field.addToPage(page, place(row + 1))
    const calls = { K: 'AFNumber_Keystroke(2, 0, 0, 0, "", true);', F: 'AFNumber_Format(2, 0, 0, 0, "$", true);' }
    const script = (text: string) => file.context.obj({ S: 'JavaScript', JS: PDFString.of(text) })
    const AA = file.context.obj(Object.fromEntries(Object.entries(calls).map(([key, text]) => [key, script(text)])))
    if (name === 'sum') AA.set(PDFName.of('C'), script('AFSimple_Calculate("SUM", new Array("first", "second"));'))
    field.acroField.dict.set(PDFName.of('AA'), AA)
    if (name === 'sum') form.acroForm.dict.set(PDFName.of('CO'), file.context.obj([field.ref]))
  }
  form.createCheckBox('agreed').addToPage(page, place(5, 20))
  const color = form.createDropdown('color')
  color.setOptions(['red', 'green'])
  color.addToPage(page, place(6))
  const size = form.createRadioGroup('size')
  size.addOptionToPage('small', page, { ...place(7, 20) })
  size.addOptionToPage('large', page, { ...place(7, 20), x: 100 })
  return file
}

const open = async (file: PDFDocument) => openInEditor(await file.save({ useObjectStreams: false }))
const form = (editor: PdfEditor) => formOf(editor.document)!
const field = (editor: PdfEditor, name: string) => form(editor).fieldOf(name)!

function tap(editor: PdfEditor, name: string, place = 0): void {
  const target = field(editor, name).widgets[place]!
  const { left, top, right, bottom } = target.bounds
  const point = { x: (left + right) / 2, y: (top + bottom) / 2 }
  pressObjects(editor.document, target.page!, { ...point, presses: 1, extend: false, isFinger: true })
  releaseObjects(editor.document, target.page, point)
}

function type(editor: PdfEditor, name: string, text: string): void {
  tap(editor, name)
  for (const letter of text) editor.input.replaceAroundCaret(0, 0, letter, 0)
}

/** What another library reads of the fields on the first page. */
async function otherValues(bytes: Uint8Array): Promise<Record<string, unknown>> {
  const fields = (await readByOtherLibrary(bytes)) as unknown as { fieldName: string; fieldValue: unknown }[]
  return Object.fromEntries(fields.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
}

test('what is filled in is what another program reads, with sums and formats', async () => {
  const editor = await open(await orderForm())
  type(editor, 'name', '安娜 Berg')
  type(editor, 'first', '12.5x')
  type(editor, 'second', '1000')
  tap(editor, 'agreed')
  tap(editor, 'size', 1)
  form(editor).setValue(field(editor, 'color'), 'green')
  expect(field(editor, 'sum').data).toMatchObject({ value: '1012.5', formatted: '$1,012.50' })
  const saved = await editor.writeFile()
  expect(await otherValues(saved)).toMatchObject({
    ...{ name: '安娜 Berg', first: '12.5', second: '1000', sum: '1012.5' },
    ...{ agreed: 'Yes', color: ['green'], size: 'large' },
  })
})
