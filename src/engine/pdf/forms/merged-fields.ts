/**
 * Fields on pages that were inserted from another file. The merged file has no parents for them, so each has its full
 * name as its own.
 */
import { groupBy } from '../../common/base/groups'
import { registerEmbeddedFonts } from '../../common/libfont/font-registry'
import type { CPdfDocument } from '../document/pdf-document'
import { pageObjectLists } from '../document/pdf-page'
import { type FieldInfo, readFormsInfo } from '../module/forms-info'
import type { RawObjects } from '../module/raw-objects'
import { CPdfCheckBox } from './check-box'
import type { CPdfField } from './field'
import { createFieldFromInfo, needsEngine } from './field-loading'
import { widgetFields } from './field-props'
import type { CPdfForm } from './form'
import { addPlace, formFor, isNameFree, parentFor } from './form-editing'
import { CPdfListBox } from './list-box'
import { loadFormEngine } from './scripts/form-scripts'
import { WrittenField } from './written-field'

interface MergedFields {
  readonly fields: readonly FieldInfo[]
  /** Object numbers of the fields with calculated values, in the order of their calculation. */
  readonly order: readonly number[]
}

/** Returns the fields of a merged file. First loads the code and registers the fonts that they need. */
export async function readMergedFields(objects: RawObjects): Promise<MergedFields> {
  const { Fields: fields = [], CO = [] } = readFormsInfo(objects) ?? {}
  // Without the engine, fields can still be filled in.
  if (needsEngine(fields)) await loadFormEngine().catch(() => {})
  registerEmbeddedFonts([...objects.fonts.keys()])
  return { fields, order: CO }
}

/**
 * Puts the fields onto their pages. Must be called in the undo step that inserts the pages. `pageOffset` is added to
 * the page numbers of the fields. If the form already has a field with the same name and type, the new one becomes
 * another widget of it. If the name can't be used, for example because a field of another type has it, the new field is
 * renamed.
 */
export function addMergedFields(document: CPdfDocument, { fields, order }: MergedFields, pageOffset: number): void {
  if (fields.length === 0) return
  const form = formFor(document)
  // The names are looked up before any field is added, because the form must then build its list of names again.
  const groups = nameGroups(form, fields)
  const created = new Map<number, CPdfField>()
  for (const [index, infos] of groupBy(fields, ({ page }) => page!)) {
    const page = document.pages[pageOffset + index]
    if (!page) continue
    const pageFields = infos.map(info => createFieldFromInfo(document, info, new Map(), page.entry.originIndex))
    infos.forEach(({ objectNumber }, i) => created.set(objectNumber, pageFields[i]!))
    pageObjectLists.fields.insert(page, page.objects.fields.length, pageFields)
    form.mergedNumbers.set(
      page,
      infos.map(({ objectNumber }) => objectNumber),
    )
  }
  const parents = new Map<string, CPdfField | undefined>()
  for (const { name, known, infos } of groups) {
    let first = known
    for (const info of infos) {
      const field = created.get(info.objectNumber)
      if (!field) continue
      if (first) addPlace(first.holder, field)
      else nameField(form, field, name, parents)
      first ??= field
      if (known) followForm(field, info)
      if (!field.source?.hasPicture) form.format(field)
    }
  }
  form.namesChanged()
  for (const number of order) {
    const field = created.get(number)
    if (field) form.addToCalculation(field)
  }
}

interface NameGroup {
  readonly name: string
  /** Field of the form that already has the name. */
  readonly known: CPdfField | undefined
  /** All places where the new field is shown. */
  readonly infos: readonly FieldInfo[]
}

function nameGroups(form: CPdfForm, fields: readonly FieldInfo[]): readonly NameGroup[] {
  const usedNames = new Set<string>()
  return Array.from(groupBy(fields, ({ type, props }) => `${type} ${props.name}`).values(), infos => {
    const [{ type, props }] = infos as [FieldInfo]
    const [root = '', ...below] = props.name?.split('.') ?? []
    let name = [root, ...below].join('.')
    for (let number = 2; usedNames.has(name) || !isNameFree(form, name, type); number++) {
      name = [`${root} ${number}`, ...below].join('.')
    }
    usedNames.add(name)
    return { name, known: form.fieldOf(name), infos }
  })
}

/** Sets the parent and the name of a field. Its own name is the part after the last dot. */
function nameField(
  form: CPdfForm,
  field: CPdfField,
  fullName: string,
  parents: Map<string, CPdfField | undefined>,
): void {
  const end = fullName.lastIndexOf('.')
  const above = fullName.slice(0, Math.max(end, 0))
  if (!parents.has(above)) parents.set(above, parentFor(form, fullName))
  widgetFields.parent.set(field, parents.get(above))
  widgetFields.name.set(field, fullName.slice(end + 1))
}

/** Gives a new widget the value that the field has in the form, instead of the value from its own file. */
function followForm(field: CPdfField, { data, hasPicture }: FieldInfo): void {
  const { data: common } = field.holder
  const showsValue = field instanceof WrittenField || field instanceof CPdfListBox
  if (field instanceof CPdfCheckBox) widgetFields.isChecked.set(field, field.checkedState === common.value)
  else if (showsValue && field.source) {
    field.source = { ...field.source, hasPicture: hasPicture && data.isEqual(common) }
  }
}
