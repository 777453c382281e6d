/**
 * Creates, renames and copies form fields. Functions that change fields must be called in an undo step, unless stated
 * otherwise.
 */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { activateObject, leaveActiveObject } from '../document/active-object'
import { doAction, refresh } from '../document/history-actions'
import type { CPdfDocument } from '../document/pdf-document'
import { shownSize, turnInMillimetres } from '../document/page-transforms'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { PdfAlignment, PdfCheckStyle, PdfFieldType, PdfTriggerType } from '../module/pdf-codes'
import { CPdfCheckBox, CPdfRadioButton } from './check-box'
import type { CPdfField } from './field'
import { actionsOf } from './field-actions'
import { FormAction } from './field-dfh'
import { CPdfFieldData, CPdfWidgetProps, dataFields, widgetFields } from './field-props'
import { CPdfForm } from './form'
import { formOf, setForm } from './form-of'
import { createField } from './new-field'
import { CPdfParentField } from './other-fields'
import { CPdfPushButton } from './push-button'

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

/** Returns a free name for a new field, such as "Text1". New radio buttons all get the name of the same group. */
export function getDefaultFieldName(form: CPdfForm, type: PdfFieldType): string {
  const prefix = namePrefixes[type]
  for (let number = 1; ; number++) {
    const known = form.fieldOf(prefix + number)
    if (!known || (type === RadioButton && known.widgets[0] instanceof CPdfRadioButton)) return prefix + number
  }
}

/**
 * Returns the position, in points, of a new field of this size. Its centre is halfway across the visible part of the
 * page, and a quarter of the way down.
 */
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

/**
 * Adds a field to the page `index`. If its name exists already, it becomes one more widget of that field. Returns false
 * if there is no such page.
 */
export function addField(form: CPdfForm, field: CPdfField, index: number, isPlacedInView = false): boolean {
  const page = form.document.pages[index]
  if (!page) return false
  const known = form.fieldOf(field.fullName)
  if (known && field.props.name !== undefined) joinField(field, known)
  if (isPlacedInView) placeInView(form, field, page)
  pageObjectLists.fields.insert(page, page.objects.fields.length, [field])
  startCalculating(form, field)
  return true
}

/** Adds a new or copied field to the order of calculation if it has a calculation. */
function startCalculating(form: CPdfForm, field: CPdfField): void {
  if (actionsOf(field, PdfTriggerType.Calculate).length > 0) form.addToCalculation(field)
}

function joinField(field: CPdfField, known: CPdfField): void {
  if (known.widgets.some(widget => widget instanceof CPdfRadioButton)) {
    widgetFields.exportValue.set(field, firstFreeChoice(known))
  }
  addPlace(known, field)
}

/** Makes `widget` one more widget of the field `known`. */
export function addPlace(known: CPdfField, widget: CPdfField): void {
  adopt(known.page ? makeParent(known) : known, widget)
}

/** Returns the first of "Choice1", "Choice2" and so on that the group doesn't use. */
function firstFreeChoice({ widgets }: CPdfField): string {
  // The file can have short names for the states, such as "0", and list the values separately.
  const usedChoices = new Set(
    widgets.flatMap(widget => (widget instanceof CPdfCheckBox ? [widget.checkedState, widget.props.exportValue] : [])),
  )
  for (let number = 1; ; number++) if (!usedChoices.has(`Choice${number}`)) return `Choice${number}`
}

/** Creates a parent for a field that was shown in only one place. From then on, the parent holds the value. */
function makeParent(field: CPdfField): CPdfField {
  const { name, parent } = field.props
  const parentField = new CPdfParentField(new CPdfWidgetProps({ name, parent }).share())
  copyFieldData(parentField, field)
  adopt(parentField, field)
  return parentField
}

function adopt(parent: CPdfField, kid: CPdfField): void {
  widgetFields.name.set(kid, undefined)
  widgetFields.parent.set(kid, parent)
}

/** Copies the data of a field to another one. With `clears`, they are removed from the source. */
function copyFieldData(target: CPdfField, source: CPdfField, clears = true): void {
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
  widgetFields.rotation.set(field, page.rotation || undefined)
  widgetFields.rect.set(field, [x, y, x + width, y + height])
}

/** Width and height of new fields, in points. */
const sizes: Readonly<Partial<Record<PdfFieldType, readonly [width: number, height: number]>>> = {
  [CheckBox]: [18, 18],
  [RadioButton]: [18, 18],
  [ListBox]: [120, 72],
}
const usualSize = [120, 22] as const
const pale = [0.6, 0.65, 0.75]

/** Adds a new field in the visible part of the page, centred in the upper half. This is one undo step. */
export function addNewField(document: CPdfDocument, type: PdfFieldType): boolean {
  const form = formFor(document)
  const [width, height] = sizes[type] ?? usualSize
  const name = getDefaultFieldName(form, type)
  const props = new CPdfWidgetProps({
    name,
    rect: [0, 0, width, height],
    borderColor: pale,
    background: [1],
    fontSize: 12,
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

/** Returns the form of a document. If the file has no fields yet, a form is created. */
export function formFor(document: CPdfDocument): CPdfForm {
  const known = formOf(document)
  if (known) return known
  const form = new CPdfForm(document)
  setForm(document, form)
  return form
}

/** Sets whether fields can be moved and resized instead of being filled in. This isn't an undo step. */
export function setFormEditing(document: CPdfDocument, isOn: boolean): void {
  const form = formFor(document)
  leaveActiveObject(document)
  document.editor?.selectionChanged()
  form.isEditing = isOn
  for (const widget of form.widgets) widget.onChanged()
  refresh(document)
}

const mostParts = 20

/**
 * Renames a field. Returns false and changes nothing if it can't have this name. A name needs at least one letter or
 * digit.
 */
export function renameField(form: CPdfForm, field: CPdfField, name: string): boolean {
  const parts = name.split('.').filter(Boolean)
  const newName = parts.join('.')
  if (newName === field.fullName) return true
  if (parts.length > mostParts || !/[\p{L}\p{N}]/u.test(newName) || !isNameFree(form, newName, field.type)) return false
  const known = form.fieldOf(newName)
  const { holder } = field
  // The field keeps its value and its other data.
  if (holder !== field) copyFieldData(field, holder, false)
  if (known) addPlace(known, field)
  else {
    widgetFields.parent.set(field, parentFor(form, newName))
    widgetFields.name.set(field, parts.at(-1))
    // A widget that leaves its field keeps a copy of the field's calculation.
    if (holder !== field) for (const calculated of [holder, field]) startCalculating(form, calculated)
  }
  form.namesChanged()
  return true
}

/** Returns the full names of all fields above a field, beginning with the root. */
function namesAbove(fullName: string): readonly string[] {
  const parts = fullName.split('.')
  return parts.slice(0, -1).map((_part, index) => parts.slice(0, index + 1).join('.'))
}

/** Whether a field of this type can have the name, either alone or as one more widget of the field that has it. */
export function isNameFree(form: CPdfForm, fullName: string, type: PdfFieldType): boolean {
  const known = form.fieldOf(fullName)
  if (known && known.widgets[0]?.type !== type) return false
  // A field that is shown on a page can't have other fields below it.
  return namesAbove(fullName).every(name => (form.fieldOf(name)?.widgets.length ?? 0) === 0)
}

/**
 * Returns the parent for a field with this full name, or undefined if the name has only one part. Missing parents are
 * created.
 */
export function parentFor(form: CPdfForm, newName: string): CPdfField | undefined {
  return namesAbove(newName).reduce<CPdfField | undefined>((parent, fullName) => {
    const name = fullName.slice(fullName.lastIndexOf('.') + 1)
    return form.fieldOf(fullName) ?? new CPdfParentField(new CPdfWidgetProps({ name, parent }).share())
  }, undefined)
}

/** Returns a copy of a field, or undefined for signatures and for fields that are not shown on a page themselves. */
export function copyField(field: CPdfField): CPdfField | undefined {
  const { type, holder } = field
  if (type === Signature || type === Parent) return undefined
  const props = field.props.copy()
  props.parent = undefined
  props.name = holder.props.name
  if (field instanceof CPdfPushButton) props.button = field.copiedLook
  return createField(type, props.share(), holder.data)
}
