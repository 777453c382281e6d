import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfForm } from './form'

const forms = new WeakMap<CPdfDocument, CPdfForm>()

/** Undefined for files without fields. */
export function formOf(document: CPdfDocument | undefined): CPdfForm | undefined {
  return document && forms.get(document)
}

export function setForm(document: CPdfDocument, form: CPdfForm): void {
  forms.set(document, form)
}
