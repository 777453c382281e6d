import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfForm } from './form'

const forms = new WeakMap<CPdfDocument, CPdfForm>()
let last: CPdfForm | undefined

/** Undefined for files without fields. */
export function formOf(document: CPdfDocument | undefined): CPdfForm | undefined {
  return document && forms.get(document)
}

/** The one before goes with its file. */
export function setForm(document: CPdfDocument, form: CPdfForm): void {
  last?.scripts.release()
  last = form
  forms.set(document, form)
}
