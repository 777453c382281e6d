/** Sales of a year, and a sheet with three pivot tables that summarise them. */
import '../../../engine/common/binary/xlsy/pivot-records'
import { createWorksheet } from '../../../engine/cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../engine/cell/model/cell-rectangle'
import { setColumnWidth } from '../../../engine/cell/model/lines/sheet-sizes'
import type { Workbook } from '../../../engine/cell/model/workbook'
import type { Worksheet } from '../../../engine/cell/model/worksheet'
import { PivotCacheDefinition } from '../../../engine/cell/pivot/cache/pivot-cache'
import { filledCache } from '../../../engine/cell/pivot/cache/fill-cache'
import { sourceOfText } from '../../../engine/cell/pivot/cache/source'
import { commitPivotDrafts } from '../../../engine/cell/pivot/edits/pivot-change'
import { PivotDraft } from '../../../engine/cell/pivot/pivot-draft'
import { addColumnField, addPageField, addRowField } from '../../../engine/cell/pivot/table/axis-fields'
import { addDataField, applyDataFieldSettings } from '../../../engine/cell/pivot/table/data-fields'
import { newPivotTable } from '../../../engine/cell/pivot/table/new-table'
import { withDefaults } from '../../../engine/cell/pivot/table/own-kinds'

const regions = ['North', 'South', 'East']
const products = ['Bread', 'Cake', 'Rolls']
const money = '#,##0'

/**
 * `region` and `product` are indexes into the lists above; `month` counts from one.
 */
interface Sale {
  readonly region: number
  readonly product: number
  readonly month: number
  readonly amount: number
}

/**
 * Nine sales in a row cover each pair of region and product once, and the four groups of nine fall
 * in months 1, 4, 7 and 10. For i = 14 this gives East, Cake, month 4 and 100 + 518 % 90 = 168.
 */
const sales = Array.from({ length: 36 }, (_, i): Sale => {
  return {
    region: i % 3,
    product: Math.floor(i / 3) % 3,
    month: Math.floor(i / 9) * 3 + 1,
    amount: 100 + ((i * 37) % 90),
  }
})

function write(sheet: Worksheet, row: number, column: number, rows: readonly (readonly string[])[]): void {
  rows.forEach((texts, r) =>
    texts.forEach((text, c) => {
      if (text !== '') sheet.getRangeByIndexes(row + r, column + c).setValueText(text)
    }),
  )
}

/**
 * Writes the sales first, because the cache is filled from the cells of that sheet. The three
 * tables share this one cache.
 */
export function fillSalesReport(workbook: Workbook, data: Worksheet): void {
  write(data, 0, 0, [
    ['Region', 'Product', 'Day', 'Sales'],
    ...sales.map(({ region, product, month, amount }) => [
      regions[region]!,
      products[product]!,
      `${month}/15/2024`,
      String(amount),
    ]),
  ])
  const report = createWorksheet(workbook, 0, 'Report')
  setColumnWidth(report, 14, 0, 5)
  // One heading row and 36 sales make 37 rows.
  const cacheSource = sourceOfText('A1:D37', data)
  const cache = filledCache(
    workbook,
    withDefaults(PivotCacheDefinition, { id: 'sales', cacheSource, refreshedVersion: 6 }),
  )
  if (!cache) throw new Error('There are no sales')

  // Builds a table as a draft, lets `fill` place its fields, and then adds the sales as values and
  // commits. Fields are named by their source column, counted from zero: 0 is the region, 1 the
  // product and 3 the sales.
  const add = (name: string, cell: CellRectangle, fill: (draft: PivotDraft) => void): void => {
    const draft = new PivotDraft(report, newPivotTable(report, name, cache, cell), cache)
    fill(draft)
    addDataField(draft, 3)
    // 0 is the data field added just above, the only one of the table.
    applyDataFieldSettings(draft, 0, { numFmt: money })
    draft.table.useAutoFormatting = false
    commitPivotDrafts([draft])
  }
  add('Regions', new CellRectangle(0, 2), draft => {
    addPageField(draft, 1)
    addRowField(draft, 0)
  })
  add('Products', new CellRectangle(0, 9), draft => {
    addRowField(draft, 1)
    addColumnField(draft, 0)
  })
  add('Details', new CellRectangle(0, 17), draft => {
    // The order matters: the product is the outer level and the regions are listed within it.
    addRowField(draft, 1)
    addRowField(draft, 0)
  })
}
