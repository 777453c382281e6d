import { type PDFDocument, type PDFField, PDFName, PDFString } from '@cantoo/pdf-lib'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { pressObjects, releaseObjects } from '../document/active-object'
import type { PdfEditor } from '../editor/pdf-editor'
import { pdfOf } from '../module/pdf-files.test-model'
import type { CPdfField } from './field'
import type { CPdfForm } from './form'
import { formOf } from './form-of'

type Scripts = Readonly<Record<string, string>>

/** Adds scripts to a field, by the keys of their triggers. */
export function addScripts({ doc, acroField }: PDFField, scripts: Scripts): void {
  const entries = Object.entries(scripts).map(([key, script]) => [key, { S: 'JavaScript', JS: PDFString.of(script) }])
  acroField.dict.set(PDFName.of('AA'), doc.context.obj(Object.fromEntries(entries)))
}

/**
 * Creates a file with text fields below each other, each with its scripts. Calculations run in the order of the fields.
 */
export async function textForm(fields: Readonly<Record<string, Scripts>>): Promise<PDFDocument> {
  const file = await pdfOf({})
  const form = file.getForm()
  const created = Object.entries(fields).map(([name, scripts], row) => {
    const field = form.createTextField(name)
    field.addToPage(file.getPage(0), { x: 50, y: 350 - 30 * row, width: 120, height: 20 })
    addScripts(field, scripts)
    return field
  })
  const calculating = created.filter((_field, row) => Object.values(fields)[row]?.['C'])
  form.acroForm.dict.set(PDFName.of('CO'), file.context.obj(calculating.map(({ ref }) => ref)))
  return file
}

/** A user who fills in the form of an open file. */
export class FormUser {
  readonly editor: PdfEditor

  constructor(editor: PdfEditor) {
    this.editor = editor
  }

  static async open(file: PDFDocument): Promise<FormUser> {
    return new FormUser(await openInEditor(await file.save({ useObjectStreams: false })))
  }

  get form(): CPdfForm {
    return formOf(this.editor.document)!
  }

  field(name: string): CPdfField {
    return this.form.fieldOf(name)!
  }

  value(name: string): unknown {
    return this.form.valueOf(this.field(name))
  }

  /** Taps a field in its middle, or at the given share of its height. */
  tap(name: string, widgetIndex = 0, down = 0.5): void {
    const target = this.field(name).widgets[widgetIndex]!
    const { left, top, right, bottom } = target.bounds
    const point = { x: (left + right) / 2, y: top + (bottom - top) * down }
    pressObjects(this.editor.document, target.page!, { ...point, presses: 1, extend: false, isFinger: true })
    releaseObjects(this.editor.document, target.page, point)
  }

  /** Taps a field and types the text character by character. */
  type(name: string, text: string): void {
    this.tap(name)
    for (const letter of text) this.editor.input.replaceAroundCaret(0, 0, letter, 0)
  }

  leave(): void {
    this.form.leave()
  }

  async reopen(): Promise<FormUser> {
    const bytes = await this.editor.writeFile()
    await this.editor.openBytes(bytes)
    return this
  }
}
