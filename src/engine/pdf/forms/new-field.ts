/*
 * Creates the field object for a field type by looking up its class in a table, so callers don't
 * need to know the classes.
 */
import { PdfFieldType } from '../module/pdf-codes'
import { CPdfCheckBox, CPdfRadioButton } from './check-box'
import { CPdfComboBox } from './combo-box'
import type { CPdfField } from './field'
import type { CPdfFieldData, CPdfWidgetProps } from './field-props'
import { CPdfListBox } from './list-box'
import { CPdfParentField, CPdfSignatureField } from './other-fields'
import { CPdfPushButton } from './push-button'
import { CPdfTextField } from './text-field'

/**
 * The `Record` type requires an entry for every `PdfFieldType`, so a new type without a class
 * fails to compile.
 */
const classes: Readonly<
  Record<PdfFieldType, new (props?: Readonly<CPdfWidgetProps>, data?: Readonly<CPdfFieldData>) => CPdfField>
> = {
  [PdfFieldType.Text]: CPdfTextField,
  [PdfFieldType.ComboBox]: CPdfComboBox,
  [PdfFieldType.ListBox]: CPdfListBox,
  [PdfFieldType.PushButton]: CPdfPushButton,
  [PdfFieldType.CheckBox]: CPdfCheckBox,
  [PdfFieldType.RadioButton]: CPdfRadioButton,
  [PdfFieldType.Signature]: CPdfSignatureField,
  [PdfFieldType.Parent]: CPdfParentField,
}

/** Creates a field that is not on a page yet. */
export function createField(
  type: PdfFieldType,
  props?: Readonly<CPdfWidgetProps>,
  data?: Readonly<CPdfFieldData>,
): CPdfField {
  // Passes no id, unlike the factories given to `registerObjectClass`, which pass only an id.
  return new classes[type](props, data)
}
