import { bool, enumeration, int32, list, record, string } from '../../../common/base/records/records'

// The codes are those of files, where each list stands in the order of its letters.

export const ControlType = {
  Button: 0,
  CheckBox: 1,
  Dialog: 2,
  Drop: 3,
  EditBox: 4,
  GroupBox: 5,
  Label: 6,
  List: 7,
  Option: 8,
  ScrollBar: 9,
  Spin: 10,
} as const
export type ControlType = (typeof ControlType)[keyof typeof ControlType]

export const CheckState = { Checked: 0, Mixed: 1, Unchecked: 2 } as const
export type CheckState = (typeof CheckState)[keyof typeof CheckState]

/** How many rows of a list can be chosen at once; only `Multi` keeps several. */
export const ListSelection = { Extend: 0, Multi: 1, Single: 2 } as const

const DropStyle = { Combo: 0, ComboEdit: 1, Simple: 2 } as const
const HorizontalText = { Center: 0, Distributed: 1, Justify: 2, Left: 3, Right: 4 } as const
const VerticalText = { Bottom: 0, Center: 1, Distributed: 2, Justify: 3, Top: 4 } as const
const EditValue = { Formula: 0, Integer: 1, Number: 2, Reference: 3, Text: 4 } as const

/** What a form control holds beside that of every shape. */
export class FormControlProps extends record({
  dropLines: int32,
  objectType: enumeration(ControlType),
  checked: enumeration(CheckState),
  dropStyle: enumeration(DropStyle),
  /** Of the scroll bar in a list, in pixels. */
  dx: int32,
  /** What an arrow adds or takes. */
  inc: int32,
  min: int32,
  max: int32,
  /** What a press beside the thumb adds or takes. */
  page: int32,
  /** The chosen row, from 1. */
  sel: int32,
  selType: enumeration(ListSelection),
  textHAlign: enumeration(HorizontalText),
  textVAlign: enumeration(VerticalText),
  val: int32,
  widthMin: int32,
  editVal: enumeration(EditValue),
  fmlaGroup: string,
  /** The cell that has the value. Without "=", as the sheet of the control reads it. */
  fmlaLink: string,
  /** The cells with the rows of a list. */
  fmlaRange: string,
  fmlaTxbx: string,
  colored: bool,
  firstButton: bool,
  horiz: bool,
  justLastX: bool,
  lockText: bool,
  /** The chosen rows where there can be several, from 1: "2, 5". */
  multiSel: string,
  noThreeD: bool,
  noThreeD2: bool,
  multiLine: bool,
  verticalBar: bool,
  passwordEdit: bool,
  /** The rows of a list that has no cells for them. */
  items: list(string),
}) {}
