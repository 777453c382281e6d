import { bool, double, enumeration, int32, list, nested, record, string } from '../../common/base/records/records'
import { CBorder, CShading } from '../text/props/shading-border-measure'

// What content controls of each kind have beside their text. Missing fields stand for the usual value.

const usualSymbols = { checked: 0x2612, unchecked: 0x2610 }
const usualRadioSymbols = { checked: 0x25c9, unchecked: 0x25cb }

/** Symbols are code points. */
export class CContentControlCheckBox extends record({
  checked: bool,
  checkedFont: string,
  checkedSymbol: int32,
  uncheckedFont: string,
  uncheckedSymbol: int32,
  /** Makes it a radio button: one of those with the same key is checked. */
  groupKey: string,
}) {
  get isRadioButton(): boolean {
    return this.groupKey !== undefined
  }

  /** What stands in the text for the state. */
  get symbol(): string {
    const usual = this.isRadioButton ? usualRadioSymbols : usualSymbols
    const code = this.checked ? (this.checkedSymbol ?? usual.checked) : (this.uncheckedSymbol ?? usual.unchecked)
    return String.fromCodePoint(code >= 0 && code <= 0x10ffff ? code : usual.unchecked)
  }

  get font(): string | undefined {
    return this.checked ? this.checkedFont : this.uncheckedFont
  }
}

export class CControlListItem extends record({ text: string, value: string }) {}

/** What a combo box or a drop-down list offers. */
export class CContentControlList extends record({ items: list(nested(CControlListItem)) }) {
  /** What is shown for a value. */
  textOf(value: string): string | undefined {
    const item = this.items?.find(held => held.value === value)
    return item && (item.text ?? item.value)
  }

  hasText(text: string): boolean {
    return this.items?.some(item => (item.text ?? item.value) === text) === true
  }
}

export class CContentControlDate extends record({
  /** As ISO 8601 has it. */
  fullDate: string,
  /** Such as "dd.MM.yyyy". */
  format: string,
  /** A Windows language identifier. */
  language: int32,
  /** Such as "gregorian". */
  calendar: string,
}) {}

/** Each character stands in a cell of its own. */
export class CCombProps extends record({
  /** In mm. */
  cellWidth: double,
  /** Stands in the cells that nobody has filled. */
  emptyCharacter: string,
}) {}

export class CTextFormProps extends record({
  comb: nested(CCombProps),
  /** 0 or less: as many as somebody wants. */
  maxCharacters: int32,
  combBorder: nested(CBorder),
  /** The font grows and shrinks so that the text fills a form with a fixed place. */
  autoFit: bool,
  multiLine: bool,
  format: string,
}) {}

/** When the picture of a form is made as large as its frame. */
export const PictureScale = { Always: 0, Never: 1, WhenSmaller: 2, WhenLarger: 3 } as const
export type PictureScale = (typeof PictureScale)[keyof typeof PictureScale]

export class CPictureFormProps extends record({
  scaleRule: enumeration(PictureScale, int32),
  lockProportions: bool,
  respectBorders: bool,
  /** The shares of the free room that lie before the picture. */
  shiftX: double,
  shiftY: double,
  isSignature: bool,
}) {}

/** A form that consists of others. */
export class CComplexFormProps extends record({ isComplex: bool }) {}

export class CFormProps extends record({
  /** Forms with the same key belong together. */
  key: string,
  label: string,
  helpText: string,
  required: bool,
  border: nested(CBorder),
  shading: nested(CShading),
  /** Where the value belongs in the data of the form. */
  fieldTarget: string,
  role: string,
}) {}

/** Where the value of a control stands in the XML data of the document. */
export class CDataBinding extends record({ prefixMappings: string, path: string, storeItemId: string }) {}

/** The kind of building blocks that a control holds. */
export class CControlDocPart extends record({ category: string, gallery: string, unique: bool }) {}
