/*
 * Gives a field with a list of options its shown text and the data for its drop-down list. Both
 * come from `fieldData`, and a flag of the field decides whether the user may also type other
 * texts.
 */
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { ControlActions } from '../../word/view/control-marks'
import { PdfFieldFlag, PdfFieldType } from '../module/pdf-codes'
import { FieldDFH } from './field-dfh'
import { chosenIndexes } from './field-options'
import { WrittenField } from './written-field'

/** A field with a list of options. Some fields also accept other texts. */
export class CPdfComboBox extends WrittenField {
  readonly classNumber = FieldDFH.ComboBox
  readonly type = PdfFieldType.ComboBox

  get valueText(): string {
    const { fieldData } = this
    // With nothing chosen, index -1 finds no option, so the stored value is shown, or an empty
    // text if there is none.
    const [index = -1] = chosenIndexes(fieldData)
    return fieldData.options?.[index]?.text ?? fieldData.value ?? ''
  }

  override get hasButton(): boolean {
    return true
  }

  override get choice(): ControlActions {
    const { id, fieldData, writtenText: text, takesTexts: isComboBox } = this
    // The index serves as the value, so options with equal captions stay distinct.
    const items = (fieldData.options ?? []).map((option, index) => ({
      caption: option.text ?? '',
      value: String(index),
    }))
    return { type: 'list', obj: { id, items, text, isComboBox } }
  }

  override get takesTexts(): boolean {
    return this.isFillable && this.hasFlag(PdfFieldFlag.Edit)
  }
}

registerObjectClass(FieldDFH.ComboBox, id => new CPdfComboBox(undefined, undefined, id))
