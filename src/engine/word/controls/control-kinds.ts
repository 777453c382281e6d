import { bool, double, enumeration, int32, list, nested, record, string } from '../../common/base/records/records'
import { CBorder, CShading } from '../text/props/shading-border-measure'

// Settings for each kind of content control. Missing fields have their usual values.

const usualSymbols = { checked: 0x2612, unchecked: 0x2610 }
const usualRadioSymbols = { checked: 0x25c9, unchecked: 0x25cb }

/** Settings of a check box or radio button. Symbols are code points. */
export class CContentControlCheckBox extends record({
  checked: bool,
  checkedFont: string,
  checkedSymbol: int32,
  uncheckedFont: string,
  uncheckedSymbol: int32,
  /** Makes the control a radio button. Only one button with the same key is checked. */
  groupKey: string,
}) {
  get isRadioButton(): boolean {
    return this.groupKey !== undefined
  }

  /** Character that shows the current state. */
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

/** Items of a combo box or drop-down list. */
export class CContentControlList extends record({ items: list(nested(CControlListItem)) }) {
  /** Returns the text that is shown for a value. */
  textOf(value: string): string | undefined {
    const item = this.items?.find(candidate => candidate.value === value)
    return item && (item.text ?? item.value)
  }

  /** Returns the value of the item with this text. */
  valueWithText(text: string): string | undefined {
    const item = this.items?.find(candidate => (candidate.text ?? candidate.value) === text)
    return item && (item.value ?? item.text)
  }

  hasText(text: string): boolean {
    return this.valueWithText(text) !== undefined
  }
}

export class CContentControlDate extends record({
  /** Date in ISO 8601 format. */
  fullDate: string,
  /** Date format such as "dd.MM.yyyy". */
  format: string,
  /** Windows language identifier. */
  language: int32,
  /** Name of the calendar, such as "gregorian". */
  calendar: string,
}) {}

/** Settings of a text form that shows each character in its own cell. */
export class CCombProps extends record({
  /** Width of a cell in mm. */
  cellWidth: double,
  /** Character that is shown in empty cells. */
  emptyCharacter: string,
}) {}

export class CTextFormProps extends record({
  comb: nested(CCombProps),
  /** Largest number of characters. If it is 0 or less, there is no limit. */
  maxCharacters: int32,
  combBorder: nested(CBorder),
  /** Whether the font size adapts so that the text fills a form with a fixed size. */
  autoFit: bool,
  multiLine: bool,
  format: string,
}) {}

/** When the picture of a form is scaled to the size of its frame. */
export const PictureScale = { Always: 0, Never: 1, WhenSmaller: 2, WhenLarger: 3 } as const
export type PictureScale = (typeof PictureScale)[keyof typeof PictureScale]

export class CPictureFormProps extends record({
  scaleRule: enumeration(PictureScale, int32),
  lockProportions: bool,
  respectBorders: bool,
  /** Part of the free width that is left of the picture, from 0 to 1. */
  shiftX: double,
  /** Part of the free height that is above the picture, from 0 to 1. */
  shiftY: double,
  isSignature: bool,
}) {}

/** Settings of a form that consists of other forms. */
export class CComplexFormProps extends record({ isComplex: bool }) {}

export class CFormProps extends record({
  /** Forms with the same key belong together. */
  key: string,
  label: string,
  helpText: string,
  required: bool,
  border: nested(CBorder),
  shading: nested(CShading),
  /** Name of the value in the data of the form. */
  fieldTarget: string,
  role: string,
}) {}

/** Place in the XML data of the document where the value of a control is stored. */
export class CDataBinding extends record({ prefixMappings: string, path: string, storeItemId: string }) {}

/** Kind of building blocks that a control contains. */
export class CControlDocPart extends record({ category: string, gallery: string, unique: bool }) {}
