import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { PdfFieldType } from '../module/pdf-codes'
import { CPdfField } from './field'
import { FieldDFH } from './field-dfh'
import type { CPdfFieldData } from './field-props'

/** A field for a signature. It is shown, but can't be changed. */
export class CPdfSignatureField extends CPdfField {
  readonly classNumber = FieldDFH.Signature
  readonly type = PdfFieldType.Signature

  protected paintContent(): void {}

  protected override get keepsPicture(): boolean {
    return this.source?.hasPicture === true
  }

  protected override get takesInput(): boolean {
    return false
  }
}

/** A field that is not shown itself. It contains what several widgets or fields below it have in common. */
export class CPdfParentField extends CPdfField {
  readonly classNumber = FieldDFH.Parent
  readonly type = PdfFieldType.Parent
  /**
   * Data with which several fields of the same name were joined when the file was opened. Undefined for parents that
   * exist in the file.
   */
  mergedData: Readonly<CPdfFieldData> | undefined = undefined

  protected paintContent(): void {}
}

registerObjectClass(FieldDFH.Signature, id => new CPdfSignatureField(undefined, undefined, id))
registerObjectClass(FieldDFH.Parent, id => new CPdfParentField(undefined, undefined, id))
