/**
 * Sample workbooks to open in the editor. Their files are written when pages are built: see
 * `scripts/build-sample-workbooks.ts`.
 */
import '../../../engine/cell/model/registrations'
import { CellThemeSlot, RgbColor, ThemeColor } from '../../../engine/cell/format/cell-colors'
import { CellFill, FillPattern } from '../../../engine/cell/format/cell-fill'
import { HorizontalAlign } from '../../../engine/cell/format/cell-alignment'
import { alignmentProperties, fontProperties, formatProperties } from '../../../engine/cell/format/style-manager'
import { CellFont } from '../../../engine/cell/format/cell-font'
import { CellFormat } from '../../../engine/cell/format/cell-format'
import { CondFormatOperator, CondFormatType } from '../../../engine/cell/format/format-names'
import { CellRectangle } from '../../../engine/cell/model/cell-rectangle'
import { Cell } from '../../../engine/cell/model/cells/cell'
import { CellValue } from '../../../engine/cell/model/cells/cell-value'
import { addComment } from '../../../engine/cell/model/comments/comment-changes'
import { DrawingAnchor } from '../../../engine/cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../../../engine/cell/model/drawings/sheet-drawings'
import { addSparklineGroup } from '../../../engine/cell/model/sparklines/sparkline-changes'
import { SparklineGroup, SparklineType } from '../../../engine/cell/model/sparklines/sparkline-group'
import { sparklinesFromRanges } from '../../../engine/cell/model/sparklines/sparkline-ranges'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../engine/common/drawing/objects/sheet-anchor'
import { CommentData } from '../../../engine/cell/model/comments/comment-data'
import { CondFormatRule } from '../../../engine/cell/model/conditional/cond-format-rule'
import { CondFormulaElement } from '../../../engine/cell/model/conditional/cond-formula'
import { CondDataBar } from '../../../engine/cell/model/conditional/data-bar'
import { AutoFilterModel } from '../../../engine/cell/model/filters/auto-filter'
import { SheetProtectionInfo } from '../../../engine/cell/model/protection/sheet-protection-info'
import type { Range } from '../../../engine/cell/model/range/range'
import { setFormat, setNumberFormat } from '../../../engine/cell/model/range/range-format'
import { addHyperlink } from '../../../engine/cell/model/range/range-hyperlinks'
import { mergeCells } from '../../../engine/cell/model/range/range-merge'
import { SheetHyperlink } from '../../../engine/cell/model/sheet-hyperlink'
import { applyFrozenCell, renameWorksheet } from '../../../engine/cell/model/sheet-settings'
import { setColumnWidth } from '../../../engine/cell/model/lines/sheet-sizes'
import { replaceTable } from '../../../engine/cell/model/tables/table-changes'
import { columnNamesFromHeader } from '../../../engine/cell/model/tables/table-column-names'
import { TablePart, TableStyleInfo } from '../../../engine/cell/model/tables/table-part'
import { ValidationFormula } from '../../../engine/cell/model/validation/validation-formula'
import { ValidationRule, ValidationType } from '../../../engine/cell/model/validation/validation-rule'
import type { Workbook } from '../../../engine/cell/model/workbook'
import { createWorkbook } from '../../../engine/cell/model/book/workbook-opening'
import { createWorksheet } from '../../../engine/cell/model/book/workbook-sheets'
import type { Worksheet } from '../../../engine/cell/model/worksheet'
import { XlsyFileWriter } from '../../../engine/common/binary/xlsy/xlsy-file-writer'
import { registerCharts } from '../../../engine/common/binary/charts/frame-content'
import '../../../engine/common/binary/xlsy/registrations'
import { createHarvestChart, harvestRows } from './charts'
import { fillOffer, fillPriceList } from './offer'
import { fillOrderForm } from './order-form'
import { fillSalesReport } from './pivots'
import { fillSlicedSales } from './slicers'
import { fillReceivedSheet } from './received'

// Runs once when the module is loaded, and so before a workbook with charts can be built or
// written by the functions below.
registerCharts()

/**
 * Groups thousands and shows two decimals: 1234.5 becomes 1,234.50.
 */
const money = '#,##0.00'
/**
 * The colour is a slot of the theme and not a fixed value, so it follows the workbook's theme. A
 * positive tint makes it lighter: 0.8 is paler than 0.6.
 */
const accent = (tint: number): CellFill =>
  new CellFill({ patternType: FillPattern.solid, fgColor: new ThemeColor({ theme: CellThemeSlot.accent1, tint }) })

/**
 * The address has to be valid, since `!` only quiets the type checker and an address without a
 * range would fail on the next line. The text is set as if it were typed, so one that begins with
 * '=' becomes a formula.
 */
function put(sheet: Worksheet, address: string, text: string): Range {
  const range = sheet.getRangeByAddress(address)!
  range.setValueText(text)
  return range
}

/**
 * `firstRow` counts from 0, while addresses and formulas count from 1: rows put at 2 begin in row
 * 3 of the sheet. Each row starts in column A, and an empty array leaves its row untouched.
 */
function putRows(sheet: Worksheet, firstRow: number, rows: readonly (readonly string[])[]): void {
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(firstRow + r, c).setValueText(text)))
}

/**
 * Filling isn't recorded, so the finished workbook has no steps to undo. The sheet gets its name
 * before `fill` runs, because `fill` may use it, as the sparklines do. The active sheet is set
 * last, so the first one is active whatever sheets `fill` has added.
 */
function newWorkbook(name: string, fill: (workbook: Workbook, sheet: Worksheet) => void): Workbook {
  const workbook = createWorkbook()
  const sheet = workbook.sheets[0]!
  workbook.history.withoutRecording(() => {
    renameWorksheet(sheet, name)
    fill(workbook, sheet)
  })
  workbook.activeSheetIndex = 0
  return workbook
}

// Budget for half a year

const months = ['January', 'February', 'March', 'April', 'May', 'June']
/**
 * Basic amounts for one month; `budget` varies them a little. Several addresses in `budget` are
 * written for exactly six costs, among them 'B2:H8' and row 8 for the sums.
 */
const costs: readonly (readonly [string, number])[] = [
  ['Rent', 950],
  ['Food', 420],
  ['Travel', 130],
  ['Insurance', 85],
  ['Phone', 35],
  ['Leisure', 160],
]

/**
 * The sheet with the monthly costs is created and filled before the formulas of the overview refer
 * to it by name.
 */
function budget(): Workbook {
  return newWorkbook('Overview', (workbook, overview) => {
    const monthly = createWorksheet(workbook, 1, 'Monthly costs')
    // One row for the header plus six costs gives 7, the last row that is summed. The sums
    // themselves stand in row 8.
    const lastRow = costs.length + 1
    // The remainder is 0 to 4, so an amount grows by 0 to 8 percent, the same way in each build.
    // Rent in February has month 1 and i 0: 7 % 5 = 2, and 950 * 1.04 = 988. Months fill columns B
    // to G, H adds up each row, and the first cost stands in row 2, hence `i + 2`.
    putRows(monthly, 0, [
      ['Cost', ...months, 'Sum'],
      ...costs.map(([cost, amount], i) => [
        cost,
        ...months.map((_, month) => String(Math.round(amount * (1 + ((month * 7 + i * 3) % 5) / 50)))),
        `=SUM(B${i + 2}:G${i + 2})`,
      ]),
      ['Sum', ...'BCDEFGH'.split('').map(column => `=SUM(${column}2:${column}${lastRow})`)],
    ])
    setNumberFormat(monthly.getRangeByAddress('B2:H8')!, money)
    for (const edge of ['A1:H1', 'A8:H8']) {
      setFormat(monthly.getRangeByAddress(edge)!, fontProperties.bold, true)
      setFormat(monthly.getRangeByAddress(edge)!, formatProperties.fill, accent(0.8))
    }
    setColumnWidth(monthly, 14, 0)
    // The rectangle takes the column first, then the row. Cell B2 is the first that scrolls, so
    // the header row and the names of the costs stay in view.
    applyFrozenCell(monthly, new CellRectangle(1, 1))

    put(overview, 'A1', 'Household budget')
    const title = overview.getRangeByAddress('A1:D1')!
    // The text is already in A1, the top left cell, which is the one whose content a merged range
    // shows.
    mergeCells(title)
    setFormat(title, fontProperties.size, 18)
    setFormat(title, alignmentProperties.horizontal, HorizontalAlign.center)
    setFormat(title, formatProperties.fill, accent(0.6))
    // The header lands in row 3, the months in rows 4 to 9, the sums in row 10, and the empty
    // array keeps row 11 free. January becomes `='Monthly costs'!B8` and `=B4-C4`; the sheet name
    // needs its quotes because of the space. March and June have the higher income. The `IF` in
    // the last row avoids a division by zero when there is no income.
    putRows(overview, 2, [
      ['Month', 'Income', 'Costs', 'Left'],
      ...months.map((month, i) => [
        month,
        i % 3 === 2 ? '2150' : '1900',
        `='Monthly costs'!${'BCDEFG'[i]!}8`,
        `=B${i + 4}-C${i + 4}`,
      ]),
      ['Sum', '=SUM(B4:B9)', '=SUM(C4:C9)', '=SUM(D4:D9)'],
      [],
      ['Saved', '=IF(B10=0,0,D10/B10)'],
    ])
    setNumberFormat(overview.getRangeByAddress('B4:D10')!, money)
    setNumberFormat(overview.getRangeByAddress('B12')!, '0.0%')
    for (const edge of ['A3:D3', 'A10:D10']) setFormat(overview.getRangeByAddress(edge)!, fontProperties.bold, true)
    const warning = new CellFormat({
      font: new CellFont({ color: new RgbColor({ rgb: 0x9c0006 }) }),
      fill: new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xffc7ce }) }),
    })
    // The first rule colours what is left in D4:D9 if it is below 60. This applies to April with
    // 1900 - 1843 = 57 and May with 1900 - 1868 = 32, while February with 63 just escapes. The
    // second draws bars behind the incomes in B4:B9. The ranges don't overlap, so the priorities
    // never have to settle a conflict between them.
    overview.conditionalFormats = [
      new CondFormatRule({
        type: CondFormatType.cellIs,
        operator: CondFormatOperator.lessThan,
        priority: 1,
        ranges: [new CellRectangle(3, 3, 3, 8)],
        ruleElements: [new CondFormulaElement({ Text: '60' })],
        dxf: warning,
      }).share(),
      new CondFormatRule({
        type: CondFormatType.dataBar,
        priority: 2,
        ranges: [new CellRectangle(1, 3, 1, 8)],
        ruleElements: [dataBar()],
      }).share(),
    ]
    setColumnWidth(overview, 12, 0, 3)
    // No column is frozen, only the first three rows: the title, an empty row and the header.
    applyFrozenCell(overview, new CellRectangle(0, 3))
  })
}

/**
 * The preset is applied to a new bar on each call, so rules don't share one object.
 */
function dataBar(): CondDataBar {
  const bar = new CondDataBar()
  bar.applyPreset(0)
  return bar
}

// List of customers

const customers = [
  ['Aydın Market', 'Izmir', '2019', '12400'],
  ['Blumen Weber', 'Vienna', '2021', '3100'],
  ['Café Lumière', 'Lyon', '2018', '8700'],
  ['Dokumen Jaya', 'Jakarta', '2022', '15900'],
  ['Északi Pékség', 'Debrecen', '2020', '5600'],
  ['Fjord Sport', 'Bergen', '2017', '9900'],
]

/**
 * The order of steps counts: the header must be in the sheet before the table takes its column
 * names from it, and the table must exist before formulas refer to `Customers[Sales]`.
 */
function customerList(): Workbook {
  return newWorkbook('Customers', (_workbook, sheet) => {
    putRows(sheet, 0, [['Name', 'Town', 'Since', 'Sales', 'Page'], ...customers])
    // Row 1 is the header, so the first customer's link goes to E2. `put` returns the range that
    // then gets the link.
    customers.forEach((_, i) => {
      const range = put(sheet, `E${i + 2}`, `Customer ${i + 1}`)
      addHyperlink(range, new SheetHyperlink({ hyperlink: `https://example.com/customers/${i + 1}` }))
    })
    // Covers A1:E7: the header is row 0, so the number of customers is also the index of the last
    // row. The filter uses the same rectangle and has to change together with it.
    const ref = new CellRectangle(0, 0, 4, customers.length)
    const table = new TablePart({
      ref,
      displayName: 'Customers',
      columns: columnNamesFromHeader(sheet, ref),
      autoFilter: new AutoFilterModel({ ref }),
      tableStyleInfo: new TableStyleInfo({ name: 'TableStyleMedium9', showRowStripes: true }),
    })
    // Without an old table to replace, this adds the new one.
    replaceTable(sheet, undefined, table)
    // Index 9 is row 10, which leaves two empty rows below the table. The sum is 55,600, and
    // divided by the 6 rows of the table it gives an average of about 9,266.67.
    putRows(sheet, 9, [
      ['All sales', '=SUM(Customers[Sales])'],
      ['Average', '=SUM(Customers[Sales])/ROWS(Customers[Sales])'],
    ])
    setNumberFormat(sheet.getRangeByAddress('D2:D7')!, money)
    setNumberFormat(sheet.getRangeByAddress('B10:B11')!, money)
    setColumnWidth(sheet, 16, 0, 4)
    // The towns become one quoted text, "Izmir,Vienna,…", which the rule splits at the commas. A
    // town with a comma in its name would turn into two choices.
    const towns = customers.map(([, town]) => town).join(',')
    sheet.validations = [
      new ValidationRule({
        type: ValidationType.list,
        ranges: [new CellRectangle(1, 1, 1, customers.length)],
        formula1: new ValidationFormula({ text: `"${towns}"` }),
        showErrorMessage: true,
        error: 'There are no customers in this town.',
        showInputMessage: true,
        promptTitle: 'Town',
        prompt: 'Choose one of the towns where we deliver.',
      }).share(),
    ]
    const text = 'Ask about the new catalogue.'
    // Row and column count from 0, so the comment sits on A4, the cell with 'Café Lumière'.
    addComment(sheet, new CommentData({ id: 'c1', row: 3, column: 0, text, userName: 'Ines', userId: 'ines' }))
  })
}

// A million numbers

function largeSheet(): Workbook {
  return newWorkbook('Measurements', (_workbook, sheet) => {
    // One `Cell` serves for the whole million: `makeNew` moves it to the next position, and
    // `store` writes it to the sheet. This saves creating an object for each value. A value that
    // is set after `store` would be lost for that cell.
    const cell = new Cell(sheet)
    for (let row = 0; row < 100_000; row++) {
      for (let column = 0; column < 10; column++) {
        // Gives scattered but repeatable numbers from 0 to 999.99. Row 1 of column 0 gets 7919 /
        // 100 = 79.19, and row 0 of column 1 gets 4729 / 100 = 47.29. As 7919 shares no factor
        // with 100,000, no value occurs twice within a column.
        cell.makeNew(row, column, 0).value = CellValue.number(((row * 7919 + column * 104_729) % 100_000) / 100)
        cell.store()
      }
    }
  })
}

/** Creates a workbook with sparklines, and with a drawing on every kind of anchor. */
function drawings(): Workbook {
  return newWorkbook('Drawings', ({ theme }, sheet) => {
    const numbers = [3, 5, -2, 7, 4, 0, 6, 2]
    // Each row stretches and lowers the first one: 3 becomes 3 * 2 - 2 = 4 in the second row, and
    // -2 becomes -6. Every row has negative values, so the marks for negative points have
    // something to show.
    putRows(
      sheet,
      0,
      Array.from({ length: 6 }, (_, row) => numbers.map(number => String(number * (row + 1) - 2 * row))),
    )
    const types = [SparklineType.line, SparklineType.column, SparklineType.stacked]
    // The data are A1:H6, and each type gets one of the columns I, J and K beside them. The target
    // has six rows like the data, which gives one sparkline for each row. The sheet is named in
    // the data range, so it must have its final name by now.
    types.forEach((type, index) => {
      const data = { sheetName: sheet.name, range: new CellRectangle(0, 0, 7, 5) }
      const sparklines = sparklinesFromRanges(data, new CellRectangle(8 + index, 0, 8 + index, 5))
      const look = { markers: true, high: true, negative: true, displayXAxis: true, lineWeight: 1 }
      addSparklineGroup(sheet, new SparklineGroup({ type, sparklines, ...look }))
    })
    const { TwoCell, OneCell, Absolute } = AnchorKind
    // Each kind needs its own coordinates: `TwoCell` the cells of both corners, `OneCell` a cell
    // and a size, `Absolute` a position and a size. `as const` keeps the preset names and kinds as
    // exact types for the loop.
    const anchors = [
      ['star5', TwoCell, { fromCol: 0, fromRow: 7, toCol: 2, toRow: 10 }],
      ['cloud', OneCell, { fromCol: 2, fromRow: 7, extX: 30, extY: 20 }],
      ['heart', Absolute, { posX: 10, posY: 120, extX: 25, extY: 25 }],
    ] as const
    for (const [preset, kind, coords] of anchors) {
      const shape = createShape(preset, { x: 0, y: 0, width: 25, height: 25 }, { theme })
      // The anchor is set before the shape is inserted, so the sheet receives a drawing that
      // already has its place.
      shape.drawingBase = new DrawingAnchor(shape, { kind, coords: new CAnchorCoords(coords).share() })
      insertDrawingIntoSheet(sheet, shape)
    }
  })
}

// Charts

/** Types of the sample charts, by the names of the charts. */
const chartTypes = {
  Columns: ChartType.columnStacked,
  Bars: ChartType.barClustered,
  Lines: ChartType.lineMarkers,
  Areas: ChartType.areaStacked,
  Pie: ChartType.pie,
  Ring: ChartType.doughnut,
  Points: ChartType.scatterLineMarker,
  'Columns and lines': ChartType.comboColumnLine,
  'Two value axes': ChartType.comboColumnLineSecondary,
  'Columns in space': ChartType.columnClustered3D,
  Stocks: ChartType.stock,
  Radar: ChartType.radarMarkers,
  Surface: ChartType.surface,
  Waterfall: ChartType.waterfall,
} as const

/**
 * Puts the data into the sheet once and then adds a chart for each entry of `chartTypes`, in the
 * order in which they are written there.
 */
function charts(): Workbook {
  return newWorkbook('Sheet1', (_workbook, sheet) => {
    putRows(sheet, 0, harvestRows)
    const [width, height] = [90, 55]
    Object.entries(chartTypes).forEach(([name, type], index) => {
      const chart = createHarvestChart(type, name, { width, height })
      // The charts stand below each other with a gap of 4: at 54, then 54 + 59 = 113, then 172.
      // The first 54 are left free at the top, where the data begin.
      const coords = new CAnchorCoords({ posX: 3, posY: 54 + index * (height + 4), extX: width, extY: height })
      chart.drawingBase = new DrawingAnchor(chart, { kind: AnchorKind.Absolute, coords: coords.share() })
      insertDrawingIntoSheet(sheet, chart)
    })
  })
}

// Form

/** Fills a protected form in which only the answers can be changed: a percentage, a choice from a list, and a text. */
function fillForm(sheet: Worksheet): void {
  putRows(sheet, 0, [['Share'], ['Size'], ['Remark']])
  const answers = sheet.getRangeByAddress('B1:B3')!
  // An unlocked cell makes a difference only on a protected sheet, so this works together with
  // `protection` at the end. The labels in column A keep the default, which is locked.
  setFormat(answers, formatProperties.locked, false)
  setNumberFormat(sheet.getRangeByAddress('B1')!, '0%')
  // A rectangle with two numbers is a single cell, here B2 beside 'Size'.
  const ranges = [new CellRectangle(1, 1)]
  // The inner quotes belong to the formula and mark a fixed list. Its choices look like dates or a
  // number, though they are meant as the texts shown in the list.
  const formula1 = new ValidationFormula({ text: '"1-2,3-4,0.5"' })
  sheet.validations = [new ValidationRule({ type: ValidationType.list, ranges, formula1 }).share()]
  sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
}

/**
 * Creates a workbook with a form and a calendar. The frozen rows of the calendar don't fit on the screen of a phone.
 */
const form = (): Workbook =>
  newWorkbook('Calendar', (workbook, sheet) => {
    // Column A counts the days, and column B makes dates of them. `DATE` carries days beyond the
    // end of the month over: day 32 is 1 February, and day 90 is 31 March.
    const days = Array.from({ length: 90 }, (_, day) => [String(day + 1), `=DATE(2025,1,A${day + 1})`])
    putRows(sheet, 0, days)
    setNumberFormat(sheet.getRangeByAddress('B1:B90')!, 'yyyy-mm-dd')
    // Freezes two columns and 59 rows, which leaves only the last 31 of the 90 days to scroll.
    applyFrozenCell(sheet, new CellRectangle(2, 59))
    fillForm(createWorksheet(workbook, 1, 'Form'))
  })

/**
 * `fillSalesReport` takes the workbook and the sheet in the same order as `newWorkbook` passes
 * them, so it needs no wrapper.
 */
const sales = (): Workbook => newWorkbook('Sales', fillSalesReport)

const slicers = (): Workbook => newWorkbook('Sales', fillSlicedSales)

/**
 * The wrapper drops the workbook, because this function takes only the sheet.
 */
const received = (): Workbook => newWorkbook('Areas', (_workbook, sheet) => fillReceivedSheet(sheet))

const order = (): Workbook => newWorkbook('Order', fillOrderForm)

const offer = (): Workbook => newWorkbook('Offer', fillOffer)

const prices = (): Workbook => newWorkbook('Prices', (_workbook, sheet) => fillPriceList(sheet))

/**
 * Wraps each builder in a function that builds and writes when it is called, so loading the module
 * creates no workbook, not even the one with a million cells. Each call starts from a new workbook
 * and a new writer. The keys are the public names and can differ from the functions, as
 * `customers` and `large` do.
 */
export const sampleWorkbooks: Readonly<Record<string, () => Uint8Array>> = Object.fromEntries(
  Object.entries({
    budget,
    charts,
    customers: customerList,
    drawings,
    form,
    large: largeSheet,
    received,
    offer,
    order,
    prices,
    sales,
    slicers,
  }).map(([name, build]) => [name, () => new XlsyFileWriter(build()).write()]),
)
