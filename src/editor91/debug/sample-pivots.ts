/** Sales of a year, and a sheet with two pivot tables of them. */
import '../../engine/common/binary/xlsy/pivot-records'
import { createWorksheet } from '../../engine/cell/model/book/workbook-sheets'
import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { setColumnWidth } from '../../engine/cell/model/lines/sheet-sizes'
import { setNumberFormat } from '../../engine/cell/model/range/range-format'
import type { Workbook } from '../../engine/cell/model/workbook'
import type { Worksheet } from '../../engine/cell/model/worksheet'
import { PivotCacheDefinition } from '../../engine/cell/pivot/cache/pivot-cache'
import { filledCache } from '../../engine/cell/pivot/cache/fill-cache'
import { sourceOfText } from '../../engine/cell/pivot/cache/source'
import { PivotDraft } from '../../engine/cell/pivot/pivot-draft'
import { addColumnField, addPageField, addRowField } from '../../engine/cell/pivot/table/axis-fields'
import { addDataField } from '../../engine/cell/pivot/table/data-fields'
import { newPivotTable } from '../../engine/cell/pivot/table/new-table'
import { withDefaults } from '../../engine/cell/pivot/table/own-kinds'
import { DataConsolidateFunction } from '../../engine/cell/pivot/table/pivot-codes'
import { PivotLocation, PivotRowItem } from '../../engine/cell/pivot/table/pivot-table'

const regions = ['North', 'South', 'East']
/**
 * The order of both lists is the order of the codes in a sale, not of the lines in the report.
 * Regions are listed there as East, North, South, which ascending gives as [2, 0, 1].
 */
const products = ['Bread', 'Cake', 'Rolls']
const money = '#,##0'

interface Sale {
  readonly region: number
  readonly product: number
  readonly month: number
  readonly amount: number
}

/**
 * Each nine sales cover every pair of region and product once, and the four blocks of nine fall
 * into months 1, 4, 7 and 10. Sale 10, for example, is South, Bread, month 4, with 100 + 370 % 90
 * = 110.
 */
const sales = Array.from({ length: 36 }, (_, i): Sale => {
  return {
    region: i % 3,
    product: Math.floor(i / 3) % 3,
    month: Math.floor(i / 9) * 3 + 1,
    amount: 100 + ((i * 37) % 90),
  }
})

/**
 * Adds up the sales directly, independent of the pivot cache. North has twelve of them, which make
 * 1686; no match would give "0".
 */
const sumOf = (isMeant: (sale: Sale) => boolean): string =>
  String(sales.filter(isMeant).reduce((sum, { amount }) => sum + amount, 0))

function write(sheet: Worksheet, row: number, column: number, rows: readonly (readonly string[])[]): void {
  rows.forEach((texts, r) =>
    texts.forEach((text, c) => {
      // Empty texts leave their cell untouched, and an empty row just moves the following ones
      // down.
      if (text !== '') sheet.getRangeByIndexes(row + r, column + c).setValueText(text)
    }),
  )
}

/** Their places among the items, and the total behind them. */
const linesOf = (count: number): PivotRowItem[] => [
  ...Array.from({ length: count }, (_, place) => withDefaults(PivotRowItem, { x: [place] })),
  withDefaults(PivotRowItem, { t: DataConsolidateFunction.grand, x: [0] }),
]

/** In ascending order, as pivot tables list them. */
const ascending = (names: readonly string[]): readonly number[] =>
  names.map((_, place) => place).sort((a, b) => names[a]!.localeCompare(names[b]!))

/**
 * The order matters: the data must stand in its sheet before the cache is filled from it, and both
 * tables are built on that cache.
 */
export function fillSalesReport(workbook: Workbook, data: Worksheet): void {
  write(data, 0, 0, [
    ['Region', 'Product', 'Day', 'Sales'],
    ...sales.map(({ region, product, month, amount }) => [
      ...[regions[region]!, products[product]!, `${month}/15/2024`, String(amount)],
    ]),
  ])
  // Put at index 0, because addPivotPanels takes the first sheet of the workbook for the report.
  const report = createWorksheet(workbook, 0, 'Report')
  setColumnWidth(report, 14, 0, 5)
  // One heading row and 36 sales. The address has to grow with the number of sales.
  const cacheSource = sourceOfText('A1:D37', data)
  const cache = filledCache(
    workbook,
    withDefaults(PivotCacheDefinition, { id: 'sales', cacheSource, refreshedVersion: 6 }),
  )
  if (!cache) throw new Error('There are no sales')

  // By region, with a filter by product
  const byRegion = new PivotDraft(report, newPivotTable(report, 'Regions', cache, new CellRectangle(0, 2, 1, 6)), cache)
  // Fields are counted by source column: 0 is Region, 1 Product, 3 Sales.
  addPageField(byRegion, 1)
  addRowField(byRegion, 0)
  addDataField(byRegion, 3)
  // The rectangle is given as column, row, column, row, so this is A3:B7; the filter line in row 1
  // lies outside. The first data row counts from the top of the rectangle, which leads to B4.
  byRegion.table.location = withDefaults(PivotLocation, {
    ...{ ref: new CellRectangle(0, 2, 1, 6), rowPageCount: 1, colPageCount: 1 },
    ...{ firstHeaderRow: 1, firstDataRow: 1, firstDataCol: 1 },
  })
  byRegion.table.rowItems = linesOf(regions.length)
  byRegion.table.colItems = [withDefaults(PivotRowItem)]
  // The cells are written by hand and must agree with the location and row items above: headings
  // in row 3, three regions in ascending order, the total in row 7.
  write(report, 0, 0, [
    ['Product', '(All)'],
    [],
    ['Row Labels', 'Sum of Sales'],
    ...ascending(regions).map(region => [regions[region]!, sumOf(sale => sale.region === region)]),
    ['Grand Total', sumOf(() => true)],
  ])

  // Once the table stands there, nobody types into its cells.
  byRegion.commit()

  // Products in rows, regions in columns
  const { cache: shared } = byRegion
  // Built on the cache the first draft holds after its commit, so both tables share one. The
  // rectangle is A10:E15.
  const crossed = new PivotDraft(
    report,
    newPivotTable(report, 'Products', shared, new CellRectangle(0, 9, 4, 14)),
    shared,
  )
  addRowField(crossed, 1)
  addColumnField(crossed, 0)
  addDataField(crossed, 3)
  // Two lines of headings this time, one for the caption and one for the regions, so the numbers
  // start at B12.
  crossed.table.location = withDefaults(PivotLocation, {
    ...{ ref: new CellRectangle(0, 9, 4, 14), firstHeaderRow: 1, firstDataRow: 2, firstDataCol: 1 },
  })
  crossed.table.rowItems = linesOf(products.length)
  crossed.table.colItems = linesOf(regions.length)
  // One line of the crossed table: a sum per region, then the sum over all of them. Bread begins
  // with East, 174 + 147 + 120 + 183 = 624.
  const line = (name: string, isMeant: (sale: Sale) => boolean): string[] => [
    name,
    ...ascending(regions).map(region => sumOf(sale => isMeant(sale) && sale.region === region)),
    sumOf(isMeant),
  ]
  write(report, 9, 0, [
    ['Sum of Sales', 'Column Labels'],
    ['Row Labels', ...ascending(regions).map(region => regions[region]!), 'Grand Total'],
    ...ascending(products).map(product => line(products[product]!, sale => sale.product === product)),
    line('Grand Total', () => true),
  ])
  crossed.commit()
  // The number cells of both tables, totals included. These addresses follow from the two
  // rectangles and have to move with them.
  for (const address of ['B4:B7', 'B12:E15']) setNumberFormat(report.getRangeByAddress(address)!, money)
}
