/** Order for cakes, which is filled in with form controls. */
import '../../../engine/common/binary/xlsy/form-controls'
import { ControlType, ListSelection } from '../../../engine/cell/model/controls/control-props'
import { addFormControl } from '../../../engine/cell/model/controls/form-controls.test-model'
import { setColumnWidth } from '../../../engine/cell/model/lines/sheet-sizes'
import { setNumberFormat } from '../../../engine/cell/model/range/range-format'
import { createWorksheet } from '../../../engine/cell/model/book/workbook-sheets'
import type { Workbook } from '../../../engine/cell/model/workbook'
import type { Worksheet } from '../../../engine/cell/model/worksheet'

const cakes = [
  ['Apple cake', '24'],
  ['Cheesecake', '28'],
  ['Chocolate cake', '31'],
  ['Lemon tart', '22'],
  ['Plum cake', '25'],
  ['Poppy seed cake', '26'],
  ['Walnut cake', '30'],
]

function putRows(sheet: Worksheet, rows: readonly (readonly string[])[]): void {
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(r, c).setValueText(text)))
}

export function fillOrderForm(workbook: Workbook, sheet: Worksheet): void {
  const { CheckBox, Option, GroupBox, Spin, ScrollBar, List, Drop, Label, Button, EditBox } = ControlType
  putRows(createWorksheet(workbook, 1, 'Cakes'), cakes)
  // Gives the linked cells their starting values before the controls are added. The empty rows
  // count too: they put the values in D2 to D4, D6, D7, D9 and D13, which the links and the
  // formula name.
  putRows(sheet, [
    ['Order', '', '', 'Value'],
    ['Cake', '', '', '2'],
    ['Pieces', '', '', '1'],
    ['Discount %', '', '', '10'],
    [],
    ['', '', '', 'TRUE'],
    ['', '', '', 'FALSE'],
    [],
    ['', '', '', '2'],
    [],
    [],
    [],
    ['', '', '', '3'],
  ])
  const sum = sheet.getRangeByAddress('D19')!
  sheet.getRangeByAddress('A19')!.setValueText('To pay')
  // With the starting values, cake 2 costs 28, one piece less 10 percent makes 25.20, and the
  // candles add 5, so the sum is 30.20. The 12 for delivery is added when the third option is
  // chosen.
  sum.setValueText('=INDEX(Cakes!B1:B7,D2)*D3*(1-D4/100)+IF(D6,5,0)+IF(D9=3,12,0)')
  setNumberFormat(sum, '#,##0.00')
  setColumnWidth(sheet, 11, 0, 3)

  // The linked cell holds the number of the chosen entry, counted from one, so 2 is the
  // cheesecake. The formula looks up the price in the same row of the Cakes sheet.
  addFormControl(sheet, Drop, 'B2:C2', { fmlaLink: '$D$2', fmlaRange: 'Cakes!$A$1:$A$7', dropLines: 8 })
  addFormControl(sheet, Spin, 'C3:C3', { fmlaLink: '$D$3', min: 1, max: 20, val: 1 })
  addFormControl(sheet, ScrollBar, 'B4:C4', { fmlaLink: '$D$4', max: 30, page: 5, horiz: true })
  addFormControl(sheet, CheckBox, 'A6:C6', { fmlaLink: '$D$6', caption: 'With candles (5.00)' })
  addFormControl(sheet, CheckBox, 'A7:C7', { fmlaLink: '$D$7', caption: 'As a present' })
  addFormControl(sheet, GroupBox, 'A8:C11', { caption: 'Delivery' })
  // The three options lie inside the group box and act as one choice. The link on the first button
  // serves for them all, and D9 becomes 1, 2 or 3.
  addFormControl(sheet, Option, 'A9:C9', { fmlaLink: '$D$9', firstButton: true, caption: 'I come' })
  addFormControl(sheet, Option, 'A10:C10', { caption: 'On Monday' })
  addFormControl(sheet, Option, 'A11:C11', { caption: 'At once (12.00)' })
  addFormControl(sheet, List, 'A13:B17', { fmlaLink: '$D$13', fmlaRange: 'Cakes!$A$1:$A$7' })
  const selType = ListSelection.Multi
  // Has its own entries and no linked cell; with several entries chosen, one number could not hold
  // the choice.
  addFormControl(sheet, List, 'C13:C17', {
    selType,
    multiSel: '1, 3',
    items: ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'],
  })
  addFormControl(sheet, Button, 'A21:B22', { caption: 'Send' })
  addFormControl(sheet, Label, 'C21:D21', { caption: 'Thank you!' })
  addFormControl(sheet, EditBox, 'C22:D22', { caption: 'Remarks' })
}
