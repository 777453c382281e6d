/*
 * Connects form fields to the loading and saving of pages, and imports the field modules only once
 * a document has fields to load or a form to write.
 */
import { needCode } from '../../common/base/needs-code'
import type { CPdfDocument } from '../document/pdf-document'
import type { PageObjectHooks } from '../document/page-object'
import type { RawObjects } from '../module/raw-objects'
import { formOf } from './form-of'

/** Code for forms. It is loaded with the first file that has a form. */
let forms: typeof import('./field-loading') | undefined
const loadForms = async (): Promise<void> => void (forms = await import('./field-loading'))

export const fieldHooks: PageObjectHooks = {
  load(document: CPdfDocument, objects: RawObjects, firstPage: number): void {
    if (!objects.hasFields) return
    // The import is asynchronous, so `forms` can't be set yet when this call ends, and no fields
    // are loaded in this pass.
    if (!forms) needCode(loadForms)
    forms?.loadFields(document, objects, firstPage)
  },
  async writeChanges(document) {
    // Without a form, the result is empty lists, and neither saving module is imported.
    if (!formOf(document)) return { records: [], removed: [] }
    const [{ writeChangedFields }, { registerFieldWriter }] = await Promise.all([
      import('./field-saving'),
      import('../module/field-writer'),
    ])
    registerFieldWriter()
    return writeChangedFields(document)
  },
}
