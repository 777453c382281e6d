/** Developer page with the spreadsheet editor and a small workbook, for trying touches, keys and input methods. */

import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { mergeCells } from '../../engine/cell/model/range/range-merge'
import { applyFrozenCell } from '../../engine/cell/model/sheet-settings'
import { createWorksheet } from '../../engine/cell/model/book/workbook-sheets'
import { element } from './support/page-element'
import { openSheetPage, showSheetTabs } from './support/sheet-page'

/**
 * Index i belongs to row i + 2, because rows count from 1 and the first has the headings. "Rent"
 * (i = 0) gets 900, 850 and =B2-C2, which is 50; "Rest" (i = 7) gets 200, 185 and =B9-C9, which is
 * 15.
 */
const rows = [
  ['Budget', 'Planned', 'Spent', 'Left'],
  ...['Rent', 'Food', 'Travel', 'Books', 'Phone', 'Gifts', 'Sports', 'Rest'].map((name, i) => [
    name,
    String(900 - 100 * i),
    String(850 - 95 * i),
    `=B${i + 2}-C${i + 2}`,
  ]),
]

const editor = openSheetPage((workbook, sheet) => {
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(r, c).setValueText(text)))
  // The rows above fill A1:D9, so row 10 stays empty between them and the merged cells.
  sheet.getRangeByAddress('A11')!.setValueText('Two cells as one')
  mergeCells(sheet.getRangeByAddress('A11:B11')!)
  createWorksheet(workbook, 1, 'Notes')
  if (location.hash === '#frozen') applyFrozenCell(sheet, new CellRectangle(1, 1))
}, showSheetTabs)

// A single cell clears the text, and a selection without a sum shows a dash.
editor.zyl_registerCallback('zyl_onSelectionMathChanged', ({ count, sum }) => {
  element('math').textContent = count > 1 ? `${count} cells, sum ${sum ?? '–'}` : ''
})
