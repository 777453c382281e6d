/** Sales with panels of buttons beside them, one of which stands on another sheet. */
import '../../engine/common/binary/xlsy/slicer-forms'
import { createWorksheet } from '../../engine/cell/model/book/workbook-sheets'
import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { DrawingAnchor } from '../../engine/cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../../engine/cell/model/drawings/sheet-drawings'
import { addFilterOrTable } from '../../engine/cell/model/filters/filter-creation'
import type { Workbook } from '../../engine/cell/model/workbook'
import type { Worksheet } from '../../engine/cell/model/worksheet'
import { addSlicer, replaceSlicer, tableColumnSource } from '../../engine/cell/pivot/slicer/slicer-changes'
import { pivotFieldSource } from '../../engine/cell/pivot/slicer/pivot-slicers'
import { findSlicerCache } from '../../engine/cell/pivot/slicer/slicer-registry'
import type { SlicerInfo } from '../../engine/cell/pivot/slicer/slicer-records'
import { SlicerShape } from '../../engine/cell/pivot/slicer/slicer-shape'
import { drawingFields, transformFields } from '../../engine/common/drawing/objects/drawing-props'
import { AnchorKind, CAnchorCoords } from '../../engine/common/drawing/objects/sheet-anchor'

const regions = ['North', 'South', 'East', 'West']
const months = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August', 'September']

/** In mm. */
interface Place {
  readonly x: number
  readonly y: number
  readonly height: number
}

/**
 * The panel knows its slicer only by name. Position and size go both into the shape and into its
 * absolute anchor, and the two must agree.
 */
function addPanel(sheet: Worksheet, slicer: Readonly<SlicerInfo>, { x, y, height }: Place): void {
  const panel = new SlicerShape()
  const width = 42
  drawingFields.slicerName.set(panel, slicer.name)
  transformFields.offX.set(panel, x)
  transformFields.offY.set(panel, y)
  transformFields.extX.set(panel, width)
  transformFields.extY.set(panel, height)
  const coords = new CAnchorCoords({ posX: x, posY: y, extX: width, extY: height }).share()
  panel.drawingBase = new DrawingAnchor(panel, { kind: AnchorKind.Absolute, coords })
  insertDrawingIntoSheet(sheet, panel)
}

/** The report of `sample-pivots` with two panels, each of which filters all of its tables. */
export function addPivotPanels(workbook: Workbook): void {
  const [report] = workbook.sheets
  if (!report) return
  ;['Region', 'Product'].forEach((name, i) => {
    // Rows 2 and 9 are the top left corners of the two tables that fillSalesReport sets up. A
    // place that yields no source for the field simply drops out of the list.
    const places = [2, 9, 17].map(row => ({ row, column: 0 }))
    const [first, ...others] = places.flatMap(place => pivotFieldSource(report, place, name) ?? [])
    if (!first) return
    const slicer = addSlicer(report, first)
    // The slicer is made from the first table, and the others join its cache instead of getting
    // slicers of their own. That is how one panel comes to filter several tables.
    for (const { join } of others) join?.(findSlicerCache(workbook, slicer.cache)!)
    // The tops are at 8 and 56 mm, which leaves 6 mm between panels 42 mm high.
    addPanel(report, slicer, { x: 60, y: 8 + 48 * i, height: 42 })
  })
}

export function fillSlicedSales(workbook: Workbook, sheet: Worksheet): void {
  // Stepping by 7 gives the regions in the order North, West, East, South. As 4 and 9 have no
  // common divisor, the 72 rows hold each pair of region and month twice. Row 5 is West, June, 20
  // + 185 % 90 = 25.
  const rows = Array.from({ length: 72 }, (_, i) => [
    regions[(i * 7) % 4]!,
    months[i % 9]!,
    String(20 + ((i * 37) % 90)),
  ])
  for (const [r, row] of [['Region', 'Month', 'Sales'], ...rows].entries()) {
    for (const [c, text] of row.entries()) sheet.getRangeByIndexes(r, c).setValueText(text)
  }
  // Columns 0 to 2. The heading takes row 0, so the last row is rows.length itself and not one
  // less.
  const range = new CellRectangle(0, 0, 2, rows.length)
  addFilterOrTable(sheet, range, 'TableStyleMedium2', { displayName: 'Sales' })
  // Takes the first table of the sheet for the one just made, so the sheet should come without
  // tables.
  const [table] = sheet.tables
  if (!table) throw new Error('There is no table')
  const [region, month] = ['Region', 'Month'].map(column => addSlicer(sheet, tableColumnSource(table, column)))
  addPanel(sheet, region!, { x: 52, y: 6, height: 44 })
  addPanel(sheet, month!, { x: 52, y: 54, height: 50 })
  const elsewhere = createWorksheet(workbook, undefined, 'Panel')
  // A second slicer for the same column, this time owned by the other sheet.
  const again = addSlicer(elsewhere, tableColumnSource(table, 'Month'))
  // The changes go into a copy, which then takes the place of the original. The panel is therefore
  // added with the copy and not with the slicer first created.
  const wide = Object.assign(again.copy(), { columnCount: 2, style: 'SlicerStyleDark3' }).share()
  replaceSlicer(elsewhere, again, wide)
  addPanel(elsewhere, wide, { x: 8, y: 8, height: 60 })
}
