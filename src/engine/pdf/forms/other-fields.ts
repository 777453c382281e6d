import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { PdfFieldType } from '../module/pdf-codes'
import { CPdfField } from './field'
import { FieldDFH } from './field-dfh'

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
  /** Whether the file has several fields of the same name instead, without a common parent. */
  isMadeByMerging = false

  protected paintContent(): void {}
}

registerObjectClass(FieldDFH.Signature, id => new CPdfSignatureField(undefined, undefined, id))
registerObjectClass(FieldDFH.Parent, id => new CPdfParentField(undefined, undefined, id))
