/** Making, naming and copying fields. All but the queries are part of a step. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { selectDrawing } from '../../common/drawing/control/selection'
import { activateObject } from '../document/active-object'
import { doAction, refresh } from '../document/history-actions'
import type { CPdfDocument } from '../document/pdf-document'
import { shownSize, turnInMillimetres } from '../document/page-transforms'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { PdfAlignment, PdfCheckStyle, PdfFieldType } from '../module/pdf-codes'
import { CPdfCheckBox, CPdfRadioButton } from './check-box'
import type { CPdfField } from './field'
import { FormAction } from './field-dfh'
import { CPdfFieldData, CPdfWidgetProps, dataFields, widgetFields } from './field-props'
import { CPdfForm } from './form'
import { formOf, setForm } from './form-of'
import { createField } from './new-field'
import { CPdfParentField } from './other-fields'

const { Text, ComboBox, ListBox, PushButton, CheckBox, RadioButton, Signature, Parent } = PdfFieldType

const namePrefixes: Readonly<Record<PdfFieldType, string>> = {
  [PushButton]: 'Button',
  [RadioButton]: 'Group',
  [CheckBox]: 'Checkbox',
  [Text]: 'Text',
  [ComboBox]: 'Dropdown',
  [ListBox]: 'Listbox',
  [Signature]: 'Signature',
  [Parent]: '',
}

/** A new radio button joins the group of that name. */
export function getDefaultFieldName(form: CPdfForm, type: PdfFieldType): string {
  const prefix = namePrefixes[type]
  for (let number = 1; ; number++) {
    const known = form.fieldOf(prefix + number)
    if (!known || (type === RadioButton && known.widgets[0] instanceof CPdfRadioButton)) return prefix + number
  }
}

/** Where an object of that size stands on what is seen of a page: in the middle, a quarter of the way down. In points. */
export function getFieldPosition(
  { document }: CPdfForm,
  page: CPdfPage,
  width: number,
  height: number,
): readonly [x: number, y: number] {
  const { x, y, r, b } = document.editor?.viewer.getVisiblePart(page.index) ?? { x: 0, y: 0, r: 1, b: 1 }
  const size = shownSize(page)
  const [across, down] = [(x + (r - x) / 2) * size.width, (y + (b - y) / 4) * size.height]
  const back = turnInMillimetres(page).inverse()!
  const [left, top] = [across * millimetresPerPoint, down * millimetresPerPoint]
  return [
    back.mapX(left, top) / millimetresPerPoint - width / 2,
    back.mapY(left, top) / millimetresPerPoint - height / 2,
  ]
}

/** False when the document has no such page. A field of the same name gets one more place where it is shown. */
export function addField(form: CPdfForm, field: CPdfField, index: number, isPlacedInView = false): boolean {
  const page = form.document.pages[index]
  if (!page) return false
  const known = form.fieldOf(field.fullName)
  if (known && field.props.name !== undefined) joinField(form, field, known)
  if (isPlacedInView) placeInView(form, field, page)
  pageObjectLists.fields.insert(page, page.objects.fields.length, [field])
  form.namesChanged()
  return true
}

function joinField(form: CPdfForm, field: CPdfField, known: CPdfField): void {
  if (known.widgets.some(widget => widget instanceof CPdfRadioButton)) {
    widgetFields.exportValue.set(field, firstFreeChoice(known))
  }
  addPlace(known, field)
  form.namesChanged()
}

/** The first field gets one more place where it is shown. */
export function addPlace(known: CPdfField, place: CPdfField): void {
  adopt(known.page ? makeParent(known) : known, place)
}

/** "Choice" with the first number that none of the group has. */
function firstFreeChoice({ widgets }: CPdfField): string {
  const taken = new Set(widgets.map(widget => (widget instanceof CPdfCheckBox ? widget.checkedState : '')))
  for (let number = 1; ; number++) if (!taken.has(`Choice${number}`)) return `Choice${number}`
}

/** A field that was shown in one place only gets a parent, which holds its value from now on. */
function makeParent(field: CPdfField): CPdfField {
  const { name, parent } = field.props
  const made = new CPdfParentField(new CPdfWidgetProps({ name, parent }).share())
  takeFieldData(made, field)
  adopt(made, field)
  return made
}

function adopt(parent: CPdfField, kid: CPdfField): void {
  widgetFields.name.set(kid, undefined)
  widgetFields.parent.set(kid, parent)
}

/** What belongs to a field goes from one to the other; without `clears`, both have it. */
function takeFieldData(target: CPdfField, source: CPdfField, clears = true): void {
  const { data } = source
  for (const name of dataNames) (dataFields[name].set as (field: CPdfField, value: unknown) => void)(target, data[name])
  if (clears) for (const name of dataNames) dataFields[name].set(source, undefined as never)
}

const dataNames = Object.keys(dataFields) as (keyof typeof dataFields)[]

function placeInView(form: CPdfForm, field: CPdfField, page: CPdfPage): void {
  const { left, top, right, bottom } = field.bounds
  const isTurned = page.rotation % 180 !== 0
  const [width, height] = isTurned ? [bottom - top, right - left] : [right - left, bottom - top]
  const [x, y] = getFieldPosition(form, page, width, height)
  if (isTurned) widgetFields.rotation.set(field, page.rotation)
  widgetFields.rect.set(field, [x, y, x + width, y + height])
}

/** Of new fields, in points. */
const sizes: Readonly<Partial<Record<PdfFieldType, readonly [width: number, height: number]>>> = {
  [CheckBox]: [18, 18],
  [RadioButton]: [18, 18],
  [ListBox]: [120, 72],
}
const usualSize = [120, 22] as const
const pale = [0.6, 0.65, 0.75]

/** A new field in the middle of what is seen. One undo step. */
export function addNewField(document: CPdfDocument, type: PdfFieldType): boolean {
  const form = formFor(document)
  const [width, height] = sizes[type] ?? usualSize
  const name = getDefaultFieldName(form, type)
  const props = new CPdfWidgetProps({
    ...{ name, rect: [0, 0, width, height], borderColor: pale, background: [1], fontSize: 12 },
    ...(type === RadioButton && { exportValue: 'Choice1', checkStyle: PdfCheckStyle.Circle }),
    ...(type === PushButton && { alignment: PdfAlignment.Center }),
  }).share()
  const field = createField(type, props, new CPdfFieldData().share())
  const isAdded = doAction(document, FormAction.Edit, () =>
    addField(form, field, document.editor?.viewer.currentPage ?? 0, true),
  )
  if (isAdded && form.isEditing && field.drawing) {
    activateObject(document, field)
    selectDrawing(document.pageDrawings.controller, field.drawing, field.page?.index ?? 0)
  }
  return isAdded
}

/** Files without fields get a form with the first one. */
export function formFor(document: CPdfDocument): CPdfForm {
  const known = formOf(document)
  if (known) return known
  const form = new CPdfForm(document)
  setForm(document, form)
  return form
}

/** Whether fields are moved and sized, in place of being filled in. */
export function setFormEditing(document: CPdfDocument, isOn: boolean): void {
  const form = formFor(document)
  form.leave()
  form.isEditing = isOn
  for (const widget of form.widgets) widget.onChanged()
  refresh(document)
}

const mostParts = 20

/** False when the name can't be had; then nothing has changed. */
export function renameField(form: CPdfForm, field: CPdfField, name: string): boolean {
  const parts = name.split('.').filter(Boolean)
  const newName = parts.join('.')
  if (newName === field.fullName) return true
  if (parts.length > mostParts || !isNameFree(form, newName, field.type)) return false
  const known = form.fieldOf(newName)
  const { holder } = field
  // It goes on with what it has.
  if (holder !== field) takeFieldData(field, holder, false)
  if (known) addPlace(known, field)
  else {
    widgetFields.parent.set(field, parentFor(form, newName))
    widgetFields.name.set(field, parts.at(-1))
  }
  form.namesChanged()
  return true
}

/** The names of those above a field, from the root on. */
function namesAbove(fullName: string): readonly string[] {
  const parts = fullName.split('.')
  return parts.slice(0, -1).map((_part, index) => parts.slice(0, index + 1).join('.'))
}

/** Whether a field of that type can have the name, perhaps as one more place of the one that has it. */
export function isNameFree(form: CPdfForm, fullName: string, type: PdfFieldType): boolean {
  const known = form.fieldOf(fullName)
  if (known && known.widgets[0]?.type !== type) return false
  // What is shown somewhere has no further fields below it.
  return namesAbove(fullName).every(name => (form.fieldOf(name)?.widgets.length ?? 0) === 0)
}

/** The field above the one of that name. Those that are missing are made. */
export function parentFor(form: CPdfForm, newName: string): CPdfField | undefined {
  return namesAbove(newName).reduce<CPdfField | undefined>((parent, fullName) => {
    const name = fullName.slice(fullName.lastIndexOf('.') + 1)
    return form.fieldOf(fullName) ?? new CPdfParentField(new CPdfWidgetProps({ name, parent }).share())
  }, undefined)
}

/** Undefined for signatures, and for what is shown nowhere itself. */
export function copyField(field: CPdfField): CPdfField | undefined {
  const { type, holder } = field
  if (type === Signature || type === Parent) return undefined
  const props = field.props.copy()
  props.parent = undefined
  props.name = holder.props.name
  return createField(type, props.share(), holder.data)
}
