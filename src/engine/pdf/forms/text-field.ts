import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { ControlActions } from '../../word/view/control-marks'
import { PdfFieldFlag, PdfFieldType } from '../module/pdf-codes'
import { FieldDFH } from './field-dfh'
import { parseFormDate } from './scripts/form-dates'
import { datePatternOf, hasCalendar, hasDecimalComma } from './text-formats'
import { WrittenField } from './written-field'

/** Largest number of characters to which a text is limited. A higher limit is kept in the file but has no effect. */
const largestLimit = 500

export class CPdfTextField extends WrittenField {
  readonly classNumber = FieldDFH.Text
  readonly type = PdfFieldType.Text

  get valueText(): string {
    return this.fieldData.value ?? ''
  }

  /**
   * The text that is being typed, or the value if nothing was typed. Sums and other programs store numbers with a
   * point, which becomes a comma if the field only accepts that.
   */
  override get writtenText(): string {
    const text = super.writtenText
    return /^-?\d*\.\d+$/.test(text) && hasDecimalComma(this) ? text.replace('.', ',') : text
  }

  override get isPassword(): boolean {
    return this.hasFlag(PdfFieldFlag.Password)
  }

  override get hasButton(): boolean {
    return this.isActive && hasCalendar(this)
  }

  override get choice(): ControlActions | undefined {
    const pattern = datePatternOf(this)
    if (pattern === undefined) return undefined
    const time = parseFormDate(this.writtenText, pattern)
    return {
      type: 'date',
      obj: { id: this.id, day: time === undefined ? '' : new Date(time).toISOString().slice(0, 10) },
    }
  }

  override get isMultiline(): boolean {
    return this.hasFlag(PdfFieldFlag.Multiline) && !this.isPassword && !this.hasFlag(PdfFieldFlag.FileSelect)
  }

  override get maxCharacters(): number {
    const { maxCharacters = 0 } = this.fieldData
    const isLimited = maxCharacters > 0 && maxCharacters <= largestLimit && !this.hasFlag(PdfFieldFlag.FileSelect)
    return isLimited ? Math.round(maxCharacters) : 0
  }
}

registerObjectClass(FieldDFH.Text, id => new CPdfTextField(undefined, undefined, id))
