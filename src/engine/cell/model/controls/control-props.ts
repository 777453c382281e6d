import { bool, enumeration, int32, list, record, string } from '../../../common/base/records/records'

// Settings of form controls have the codes of files, which number the values of each list in alphabetical order.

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

/** Selection modes of a list. Only `Multi` keeps several chosen rows. */
export const ListSelection = { Extend: 0, Multi: 1, Single: 2 } as const

const DropStyle = { Combo: 0, ComboEdit: 1, Simple: 2 } as const
const HorizontalText = { Center: 0, Distributed: 1, Justify: 2, Left: 3, Right: 4 } as const
const VerticalText = { Bottom: 0, Center: 1, Distributed: 2, Justify: 3, Top: 4 } as const
const EditValue = { Formula: 0, Integer: 1, Number: 2, Reference: 3, Text: 4 } as const

/** Properties of a form control that other shapes don't have. */
export class FormControlProps extends record({
  dropLines: int32,
  objectType: enumeration(ControlType),
  checked: enumeration(CheckState),
  dropStyle: enumeration(DropStyle),
  /** Width of the scroll bar or drop button of a list, in pixels. */
  dx: int32,
  /** Amount by which a press on an arrow changes the value. */
  inc: int32,
  min: int32,
  max: int32,
  /** Amount by which a press beside the thumb of a scroll bar changes the value. */
  page: int32,
  /** Number of the chosen row, from 1. */
  sel: int32,
  selType: enumeration(ListSelection),
  textHAlign: enumeration(HorizontalText),
  textVAlign: enumeration(VerticalText),
  val: int32,
  widthMin: int32,
  editVal: enumeration(EditValue),
  fmlaGroup: string,
  /** Reference to the linked cell, which contains the value, without "=" and relative to the control's sheet. */
  fmlaLink: string,
  /** Reference to the cells that contain the rows of a list. */
  fmlaRange: string,
  fmlaTxbx: string,
  colored: bool,
  firstButton: bool,
  horiz: bool,
  justLastX: bool,
  lockText: bool,
  /** Numbers of the chosen rows, from 1, if several can be chosen: "2, 5". */
  multiSel: string,
  noThreeD: bool,
  noThreeD2: bool,
  multiLine: bool,
  verticalBar: bool,
  passwordEdit: bool,
  /** Rows of a list that doesn't take them from cells. */
  items: list(string),
}) {}
