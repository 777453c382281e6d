import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfForm } from './form'

const forms = new WeakMap<CPdfDocument, CPdfForm>()
let last: CPdfForm | undefined

/** Returns the form of a document, or undefined if the file has no fields. */
export function formOf(document: CPdfDocument | undefined): CPdfForm | undefined {
  return document && forms.get(document)
}

/** Sets the form of a document. The scripts of the previous form are released, because its file is closed. */
export function setForm(document: CPdfDocument, form: CPdfForm): void {
  last?.scripts.release()
  last = form
  forms.set(document, form)
}
