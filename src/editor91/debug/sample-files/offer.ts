/** Offer whose prices come from another workbook. Those prices have risen since the offer was written. */
import { createWorkbook } from '../../../engine/cell/model/book/workbook-opening'
import { ExternalReference, ExternalReferenceData } from '../../../engine/cell/model/external/external-reference'
import { setColumnWidth } from '../../../engine/cell/model/lines/sheet-sizes'
import { setNumberFormat } from '../../../engine/cell/model/range/range-format'
import type { Workbook } from '../../../engine/cell/model/workbook'
import type { Worksheet } from '../../../engine/cell/model/worksheet'

/**
 * The position in this list decides the row in both sheets. With the old prices the offer comes to
 * 270 + 180 + 60 = 510, with the new ones to 294 + 195 + 70 = 559.
 */
const goods = [
  { name: 'Chair', oldPrice: 45, price: 49, pieces: 6 },
  { name: 'Table', oldPrice: 180, price: 195, pieces: 1 },
  { name: 'Lamp', oldPrice: 30, price: 35, pieces: 2 },
]

function putRows(sheet: Worksheet, rows: readonly (readonly (string | number)[])[]): void {
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(r, c).setValueText(String(text))))
  setNumberFormat(sheet.getRangeByAddress('B2:D9')!, '#,##0')
  setColumnWidth(sheet, 12, 0, 3)
}

export function fillPriceList(sheet: Worksheet): void {
  putRows(sheet, [['Name', 'Price'], ...goods.map(({ name, price }) => [name, price])])
}

export function fillOffer(workbook: Workbook, sheet: Worksheet): void {
  const [oldList] = createWorkbook().sheets
  if (!oldList) return
  oldList.name = 'Prices'
  putRows(oldList, [['Name', 'Price'], ...goods.map(({ name, oldPrice }) => [name, oldPrice])])
  // Stores the old prices with the link. The range A1:B4 is the heading and three goods, so it has
  // to grow with the list. The link must be the first of the workbook, because `[1]` in the
  // formulas below counts from one.
  const link = new ExternalReference(new ExternalReferenceData({ path: 'Prices.xlsx' }))
  workbook.externalReferences.push(
    link.withCells([{ sheet: oldList, range: oldList.getRangeByAddress('A1:B4')!.rectangle }]),
  )
  // The chair, with i = 0, stands in row 2: `=[1]Prices!A2`, 6, `=[1]Prices!B2` and `=B2*C2`.
  putRows(sheet, [
    ['Goods', 'Pieces', 'Price', 'Sum'],
    ...goods.map(({ pieces }, i) => [`=[1]Prices!A${i + 2}`, pieces, `=[1]Prices!B${i + 2}`, `=B${i + 2}*C${i + 2}`]),
    ['To pay', '', '', '=SUM(D2:D4)'],
  ])
}
