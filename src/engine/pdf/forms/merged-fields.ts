import type { CPdfDocument } from '../document/pdf-document'
import { type FieldInfo, readFormsInfo } from '../module/forms-info'
import type { RawObjects } from '../module/raw-objects'
import { CPdfCheckBox } from './check-box'
import type { CPdfField } from './field'
import { createFieldFromInfo, needsEngine } from './field-loading'
import { widgetFields } from './field-props'
import { addField, formFor } from './form-editing'
import { loadFormEngine } from './scripts/form-scripts'

/** What pages of another file have of fields, from `firstPage` on, when all is there that these need. */
export async function readMergedFields(objects: RawObjects, firstPage: number): Promise<readonly FieldInfo[]> {
  const info = readFormsInfo(objects)
  if (!info) return []
  const fields = info.Fields.filter(({ page }) => page !== undefined && page >= firstPage)
  if (needsEngine(fields)) await loadFormEngine()
  return fields
}

/**
 * Puts them onto their pages, beginning with `pageOffset`: part of the step in which these come. A field that the form has already is
 * shown in one more place. Where another kind has its name, it stays a picture.
 */
export function addMergedFields(document: CPdfDocument, fields: readonly FieldInfo[], pageOffset: number): void {
  if (fields.length === 0) return
  const form = formFor(document)
  for (const info of fields) {
    const index = pageOffset + info.page!
    const page = document.pages[index]
    if (!page) continue
    const field = createFieldFromInfo(document, info, new Map(), page.entry.originIndex)
    const known = form.fieldOf(field.fullName)
    if (known && known.widgets[0]?.type !== field.type) continue
    addField(form, field, index)
    form.mergedNumbers.set(page, [...(form.mergedNumbers.get(page) ?? []), info.objectNumber])
    if (known) followForm(field, info)
    if (!field.source?.hasPicture) form.format(field)
  }
}

/** It says what the form says, and no longer what its own file said. */
function followForm(field: CPdfField, { props, data, hasPicture }: FieldInfo): void {
  const { data: common } = field.holder
  if (field instanceof CPdfCheckBox) {
    widgetFields.exportValue.set(field, props.exportValue)
    widgetFields.isChecked.set(field, field.checkedState === common.value)
  } else if (field.source) field.source = { ...field.source, hasPicture: hasPicture && data.isEqual(common) }
}
