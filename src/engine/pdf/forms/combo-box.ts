import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { PdfFieldFlag, PdfFieldType } from '../module/pdf-codes'
import { FieldDFH } from './field-dfh'
import { chosenIndexes } from './field-options'
import { WrittenField } from './written-field'

/** A field with a list to choose from. Some also take other texts. */
export class CPdfComboBox extends WrittenField {
  readonly classNumber = FieldDFH.ComboBox
  readonly type = PdfFieldType.ComboBox

  get valueText(): string {
    const { fieldData } = this
    const [index = -1] = chosenIndexes(fieldData)
    return fieldData.options?.[index]?.text ?? fieldData.value ?? ''
  }

  override get hasButton(): boolean {
    return true
  }

  get takesOtherTexts(): boolean {
    return this.hasFlag(PdfFieldFlag.Edit)
  }
}

registerObjectClass(FieldDFH.ComboBox, id => new CPdfComboBox(undefined, undefined, id))
