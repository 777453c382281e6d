/** Values of form fields of all types. Functions that change them must be called in an undo step. */
import { PdfFieldFlag } from '../module/pdf-codes'
import { CPdfCheckBox } from './check-box'
import { CPdfComboBox } from './combo-box'
import type { CPdfField } from './field'
import { readFieldMeta } from './field-meta'
import { chosenIndexes, exportValueOf } from './field-options'
import { dataFields, widgetFields } from './field-props'
import { CPdfListBox } from './list-box'
import { CPdfTextField } from './text-field'
import { cutToLimit } from './written-field'

export type FieldValue = string | readonly string[]

/** A new value. If several options of a list have it, `indexes` are the ones that are chosen. */
export type NewValue = readonly [value: FieldValue, indexes?: readonly number[]]

/** Returns the value that scripts and other programs get. For chosen options, these are their export values. */
export function valueOf(field: CPdfField): FieldValue {
  const { value = '', values, options = [] } = field.fieldData
  const [widget = field] = field.widgets
  if (widget instanceof CPdfComboBox || widget instanceof CPdfListBox) {
    const chosen = chosenIndexes(field.fieldData).map(index => exportValueOf(options[index]!))
    if (chosen.length > 0) return chosen.length === 1 ? chosen[0]! : chosen
  }
  if (widget instanceof CPdfCheckBox) {
    const checked = field.widgets.find(box => box instanceof CPdfCheckBox && box.isChecked)
    return checked ? (checked.props.exportValue ?? value) : 'Off'
  }
  return values ?? value
}

/** Returns the value of a field after it is reset. */
export function defaultValueOf({ data }: CPdfField): FieldValue {
  return data.defaultValues ?? data.defaultValue ?? ''
}

/** Returns the value that a field gets from a script. Only list boxes can have several values. */
export function valueFromScript({ widgets: [widget] }: CPdfField, value: unknown): FieldValue {
  if (!Array.isArray(value) || !(widget instanceof CPdfListBox)) return String(value)
  return value.length === 1 ? String(value[0]) : value.map(String)
}

/** Sets the value of a field. Returns false if the field already had it. */
export function putValue(field: CPdfField, ...[value, indexes = field.fieldData.indexes]: NewValue): boolean {
  const { holder, widgets } = field
  const { data: before } = holder
  const [widget = field] = widgets
  const texts = typeof value === 'string' ? [value] : value
  if (widget instanceof CPdfCheckBox) putState(holder, texts[0] ?? 'Off')
  else if (widget instanceof CPdfListBox || widget instanceof CPdfComboBox) {
    const { options = [] } = before
    const takesSeveral = widget.hasFlag(PdfFieldFlag.MultiSelect)
    const values = widget instanceof CPdfComboBox || !takesSeveral ? texts.slice(0, 1) : texts
    const chosen = chosenIndexes({ options, values, indexes })
    // A list box can't have a value other than its options.
    if (chosen.length === 0 && widget instanceof CPdfComboBox) putText(holder, values[0] ?? '')
    else chooseOptions(holder, chosen)
  } else if (widget instanceof CPdfTextField) putText(holder, withinLimit(widget, texts.join(', ')))
  for (const shown of widgets) widgetFields.typed.set(shown, undefined)
  return holder.data !== before
}

/** Returns the part of a text that the field can hold. A placeholder is kept whole, so that scripts recognise it. */
function withinLimit(field: CPdfTextField, text: string): string {
  const { maxCharacters } = field
  if (maxCharacters === 0 || text === readFieldMeta(field).placeholder) return text
  return cutToLimit(text, maxCharacters)
}

/**
 * Sets the largest number of characters, or no limit if it is 0. Text beyond the limit is removed. Returns whether the
 * limit has changed.
 */
export function setCharLimit(field: CPdfTextField, limit: number): boolean {
  const { maxCharacters = 0 } = field.fieldData
  const next = Math.max(Math.round(limit) || 0, 0)
  if (next === maxCharacters) return false
  dataFields.maxCharacters.set(field.holder, next || undefined)
  if (field.maxCharacters > 0) putValue(field, field.valueText)
  return true
}

function putText(holder: CPdfField, text: string): void {
  dataFields.indexes.set(holder, undefined)
  dataFields.values.set(holder, undefined)
  dataFields.value.set(holder, text || undefined)
}

export function chooseOptions(holder: CPdfField, indexes: readonly number[]): void {
  const { options = [] } = holder.data
  const values = indexes.map(index => exportValueOf(options[index]!))
  dataFields.value.set(holder, values.length > 1 ? undefined : values[0] || undefined)
  dataFields.values.set(holder, values.length > 1 ? values : undefined)
  dataFields.indexes.set(holder, indexes.length > 0 ? indexes : undefined)
}

/** Checks the boxes with this state, and unchecks all others. */
function putState(holder: CPdfField, state: string): void {
  const boxes = holder.widgets.filter(widget => widget instanceof CPdfCheckBox)
  const checkedBox = boxes.find(box => box.checkedState === state) ?? boxes.find(box => box.props.exportValue === state)
  const name = checkedBox?.checkedState ?? 'Off'
  dataFields.value.set(holder, name)
  for (const box of boxes) widgetFields.isChecked.set(box, box.checkedState === name)
}

/** Checks or unchecks a box that was tapped. */
export function toggleBox(box: CPdfCheckBox, isRadio: boolean): void {
  const { holder } = box
  if (box.isChecked && isRadio && box.hasFlag(PdfFieldFlag.NoToggleToOff)) return
  const isOn = !box.isChecked
  const goAlong = !isRadio || box.hasFlag(PdfFieldFlag.RadiosInUnison)
  for (const other of holder.widgets) {
    if (!(other instanceof CPdfCheckBox)) continue
    const matches = other === box || (goAlong && other.checkedState === box.checkedState)
    widgetFields.isChecked.set(other, matches && isOn)
  }
  dataFields.value.set(holder, isOn ? box.checkedState : 'Off')
}
