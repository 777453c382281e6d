import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { PdfFieldType } from '../module/pdf-codes'
import { CPdfField } from './field'
import { FieldDFH } from './field-dfh'

/** A place for a signature. It can be seen, and nothing else. */
export class CPdfSignatureField extends CPdfField {
  readonly classNumber = FieldDFH.Signature
  readonly type = PdfFieldType.Signature

  protected paintContent(): void {}

  protected override get takesInput(): boolean {
    return false
  }
}

/** Holds what several places or further fields have in common, and is shown nowhere itself. */
export class CPdfParentField extends CPdfField {
  readonly classNumber = FieldDFH.Parent
  readonly type = PdfFieldType.Parent
  /** Several fields of one name stand below it, which the file has beside each other. */
  isMadeByMerging = false

  protected paintContent(): void {}
}

registerObjectClass(FieldDFH.Signature, id => new CPdfSignatureField(undefined, undefined, id))
registerObjectClass(FieldDFH.Parent, id => new CPdfParentField(undefined, undefined, id))
