/** A workbook with content that only other programs write. */
import { CellFont } from '../../../engine/cell/format/cell-font'
import { RgbColor } from '../../../engine/cell/format/cell-colors'
import { CondFormatIconSet, CondFormatType } from '../../../engine/cell/format/format-names'
import { alignmentProperties, fontProperties } from '../../../engine/cell/format/style-manager'
import { CellRectangle, lastSheetColumn } from '../../../engine/cell/model/cell-rectangle'
import { TextRun } from '../../../engine/cell/model/cells/cell-access'
import { CellValue } from '../../../engine/cell/model/cells/cell-value'
import { CondFormatRule } from '../../../engine/cell/model/conditional/cond-format-rule'
import { CondIconSet, evenThresholds } from '../../../engine/cell/model/conditional/icon-set'
import { AutoFilterModel } from '../../../engine/cell/model/filters/auto-filter'
import { SheetRow } from '../../../engine/cell/model/lines/rows-columns'
import { setColumnWidth } from '../../../engine/cell/model/lines/sheet-sizes'
import { setFormat, setNumberFormat } from '../../../engine/cell/model/range/range-format'
import { addSparklineGroup } from '../../../engine/cell/model/sparklines/sparkline-changes'
import { SparklineGroup, SparklineType } from '../../../engine/cell/model/sparklines/sparkline-group'
import { sparklinesFromRanges } from '../../../engine/cell/model/sparklines/sparkline-ranges'
import type { Worksheet } from '../../../engine/cell/model/worksheet'

/**
 * The sixth title has no matching text in the rows of areas, which hold five values each. Its
 * column is filled with sparklines by fillReceivedSheet.
 */
const titles = ['Area and town', 'Goal reached in the year', 'Spring', 'Summer', 'Autumn', 'Course of the year']
/**
 * Each row holds the name, the share of the goal and the figures for three seasons. showIcons, the
 * filter and the sparklines take their last row from areas.length, so a new area extends all of
 * them.
 */
const areas = [
  ['North', '0.9', '120', '180', '90'],
  ['South', '0.4', '200', '150', '160'],
  ['East', '0.7', '80', '95', '140'],
  ['West', '0.2', '60', '40', '30'],
] as const
const titleHeight = 48
const rowHeight = 15

/** Gives the first 40 rows a height. Only the high title row has a height that counts as set by the user. */
function storeHeights(sheet: Worksheet): void {
  for (let index = 0; index < 40; index++) {
    const height = index === 0 ? titleHeight : rowHeight
    sheet.rows.store(Object.assign(new SheetRow(index), { height, customHeight: index === 0 }))
  }
}

/** Shows icons without numbers, because the number format displays nothing. */
function showIcons(sheet: Worksheet, column: number): void {
  // CellRectangle takes column before row, while getRangeByIndexes below takes row before column.
  // For column 1 both mean rows 1 to 4 of that column, without the title row.
  const ranges = [new CellRectangle(column, 1, column, areas.length)]
  setNumberFormat(sheet.getRangeByIndexes(1, column, areas.length, column), ';;;')
  const iconSet = CondFormatIconSet['3TrafficLights1']
  // The icon set has three icons, so it gets three thresholds. Both numbers have to change
  // together.
  const ruleElements = [new CondIconSet({ iconSet, valueObjects: evenThresholds(3) })]
  sheet.conditionalFormats = [
    new CondFormatRule({ type: CondFormatType.iconSet, priority: 1, ranges, ruleElements }).share(),
  ]
}

/** Adds a bold, red cell in which some words only specify a font size. These words are regular and black. */
function putNote(sheet: Worksheet, row: number): void {
  // Bold and red are set on the whole cell. The first run has no font of its own and so takes them
  // over, while the second brings a font in which only the size is given.
  const range = sheet.getRangeByIndexes(row, 0)
  setFormat(range, fontProperties.bold, true)
  setFormat(range, fontProperties.color, new RgbColor({ rgb: 0xc00000 }))
  const small = new CellFont({ size: 9 }).share()
  sheet.changeCell(row, 0, cell => {
    cell.value = CellValue.runs([new TextRun('Provisional'), new TextRun(' until the books are closed', small)])
  })
}

function fillAreas(sheet: Worksheet, columns: readonly string[]): void {
  // The titles become row 0 and the areas follow, so 'North' lands in row 1, column 0, and the
  // last area in row 4.
  const rows = [columns, ...areas]
  rows.forEach((row, r) => row.forEach((text, c) => sheet.getRangeByIndexes(r, c).setValueText(text)))
  setColumnWidth(sheet, 13, 0, columns.length - 1)
  // Wrapping is set for the whole title row up to the last column of the sheet, not only for the
  // columns with titles.
  setFormat(sheet.getRangeByIndexes(0, 0, 0, lastSheetColumn), alignmentProperties.wrapText, true)
  storeHeights(sheet)
  // With six titles and four areas this is columns 0 to 5 and rows 0 to 4, so the filter includes
  // the column that has no texts.
  const ref = new CellRectangle(0, 0, columns.length - 1, areas.length)
  sheet.autoFilter = new AutoFilterModel({ ref }).share()
}

/**
 * Fills the areas first, because the icons and sparklines refer to their cells. The note goes to
 * row 6, which leaves row 5 empty between it and the filtered range.
 */
export function fillReceivedSheet(sheet: Worksheet): void {
  fillAreas(sheet, titles)
  showIcons(sheet, 1)
  putNote(sheet, areas.length + 2)
  // Columns 2 to 4 of rows 1 to 4 hold the seasons. The four target cells in column 5 match these
  // four rows, one sparkline for each area.
  const data = { sheetName: sheet.name, range: new CellRectangle(2, 1, 4, areas.length) }
  const sparklines = sparklinesFromRanges(data, new CellRectangle(5, 1, 5, areas.length))
  addSparklineGroup(sheet, new SparklineGroup({ type: SparklineType.column, sparklines }))
}
