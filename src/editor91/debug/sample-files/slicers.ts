/** Sales with slicers, which are panels of buttons for filtering. One of them is on another sheet. */
import '../../../engine/common/binary/xlsy/slicer-forms'
import { createWorksheet } from '../../../engine/cell/model/book/workbook-sheets'
import { CellRectangle } from '../../../engine/cell/model/cell-rectangle'
import { DrawingAnchor } from '../../../engine/cell/model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../../../engine/cell/model/drawings/sheet-drawings'
import { applyToColumn } from '../../../engine/cell/model/filters/filter-apply'
import { addFilterOrTable } from '../../../engine/cell/model/filters/filter-creation'
import type { Workbook } from '../../../engine/cell/model/workbook'
import type { Worksheet } from '../../../engine/cell/model/worksheet'
import { addSlicer, replaceSlicer, tableColumnSource } from '../../../engine/cell/pivot/slicer/slicer-changes'
import { pivotFieldSource } from '../../../engine/cell/pivot/slicer/pivot-slicers'
import { findSlicerCache } from '../../../engine/cell/pivot/slicer/slicer-registry'
import type { SlicerInfo } from '../../../engine/cell/pivot/slicer/slicer-records'
import { SlicerShape } from '../../../engine/cell/pivot/slicer/slicer-shape'
import { drawingFields, transformFields } from '../../../engine/common/drawing/objects/drawing-props'
import { AnchorKind, CAnchorCoords } from '../../../engine/common/drawing/objects/sheet-anchor'

const regions = ['North', 'South', 'East', 'West']
const months = ['January', 'February', 'March', 'April', 'May', 'June', 'July', 'August', 'September']

/** Position and height of a slicer, in mm. */
interface Place {
  /**
   * Distances of the left and top edges from the sheet's origin. A width is not part of the
   * record, because `addPanel` gives every slicer the same one.
   */
  readonly x: number
  readonly y: number
  readonly height: number
}

/**
 * Puts a shape on the sheet for a slicer that already exists. The shape knows its slicer by name
 * only. The rectangle is written twice, into the transform of the shape and into its absolute
 * anchor, and both must have the same numbers.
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

/** Adds two slicers to the report of `fillSalesReport`. Each of them filters all tables of the report. */
export function addPivotPanels(workbook: Workbook): void {
  // The report is expected on the first sheet, already filled. Without a sheet nothing is added.
  const [report] = workbook.sheets
  if (!report) return
  ;['Region', 'Product'].forEach((name, i) => {
    // A cell inside each of the three pivot tables of the report. If the layout of the report
    // changes, these rows must follow.
    const cells = [2, 9, 17].map(row => ({ row, column: 0 }))
    // Cells for which no source is found drop out here, so `first` belongs to the first table that
    // has the field.
    const [first, ...others] = cells.flatMap(cell => pivotFieldSource(report, cell, name) ?? [])
    // This leaves only the callback, so the other field still gets its slicer.
    if (!first) return
    const slicer = addSlicer(report, first)
    // One cache serves all the tables, which is why a single button filters them together. The
    // slicer must be added first, since its cache is looked up here.
    for (const { join } of others) join?.(findSlicerCache(workbook, slicer.cache)!)
    // The tops are at 8 and 56 mm. With a height of 42 the first panel ends at 50, which leaves a
    // gap of 6.
    addPanel(report, slicer, { x: 60, y: 8 + 48 * i, height: 42 })
  })
}

/** Adds a slicer in each built-in style, with a button in every state. */
export function fillSlicerStyles(sheet: Worksheet): void {
  // The texts contain commas, so a bar separates the columns.
  const rows = ['Item|Kind', 'Selected|A', 'Other|A', 'Selected, empty|B', 'Other, empty|B'].map(row => row.split('|'))
  for (const [r, row] of rows.entries()) {
    for (const [c, text] of row.entries()) sheet.getRangeByIndexes(r, c).setValueText(text)
  }
  // The corners are given as column and row, both inclusive: columns 0 to 1 and rows 0 to 4, with
  // the header in row 0.
  addFilterOrTable(sheet, new CellRectangle(0, 0, 1, 4), 'TableStyleMedium2', { displayName: 'Items' })
  const [table] = sheet.tables
  if (!table) return
  // Texts at even positions are shown and those at odd positions are hidden, so the order of the
  // lists below decides the state of each button.
  const shown = (texts: readonly string[]) => ({ values: texts.map((text, i) => ({ text, isShown: i % 2 === 0 })) })
  // Together the two filters give the four states. Kind B is hidden, so both items of kind B have
  // no rows left, and of these one is selected and the other is not. Only the row "Selected" stays
  // visible.
  applyToColumn(sheet, 'Items', 'A1', shown(['selected', 'other', 'selected, empty', 'other, empty']))
  applyToColumn(sheet, 'Items', 'B1', shown(['a', 'b']))
  // Seven styles for the left column of panels. The right column is derived from them: Light1
  // becomes Dark1, and Other1 becomes Other2.
  const names = ['Light1', 'Light2', 'Light3', 'Light4', 'Light5', 'Light6', 'Other1']
  ;[names, names.map(name => name.replace('Light', 'Dark').replace('Other1', 'Other2'))].forEach((column, x) => {
    for (const [y, name] of column.entries()) {
      const slicer = addSlicer(sheet, tableColumnSource(table, 'Item'))
      // The record of a slicer is read-only, so a copy is changed and then put in the place of the
      // original.
      const styled = Object.assign(slicer.copy(), {
        caption: name,
        style: `SlicerStyle${name}`,
        columnCount: 2,
      }).share()
      replaceSlicer(sheet, slicer, styled)
      // Columns start at 3 and 48 mm, rows every 28 mm from 18. Panels are 42 by 26, so gaps of 3
      // and 2 remain.
      addPanel(sheet, styled, { x: 3 + 45 * x, y: 18 + 28 * y, height: 26 })
    }
  })
}

/**
 * Fills the sheet with sales, makes a table of them, and adds slicers for two columns. A third
 * slicer, on a new sheet, uses the month column again.
 */
export function fillSlicedSales(workbook: Workbook, sheet: Worksheet): void {
  // The values are computed so that they are the same on every run. Regions repeat after 4 rows
  // and months after 9, so 72 rows contain each of the 36 pairs twice. The sales start with 20,
  // 57, 94, 41 and stay between 20 and 109.
  const rows = Array.from({ length: 72 }, (_, i) => [
    regions[(i * 7) % 4]!,
    months[i % 9]!,
    String(20 + ((i * 37) % 90)),
  ])
  for (const [r, row] of [['Region', 'Month', 'Sales'], ...rows].entries()) {
    for (const [c, text] of row.entries()) sheet.getRangeByIndexes(r, c).setValueText(text)
  }
  // The header takes row 0, so the last row has the index `rows.length`, not one less.
  const range = new CellRectangle(0, 0, 2, rows.length)
  addFilterOrTable(sheet, range, 'TableStyleMedium2', { displayName: 'Sales' })
  const [table] = sheet.tables
  if (!table) throw new Error('There is no table')
  const [region, month] = ['Region', 'Month'].map(column => addSlicer(sheet, tableColumnSource(table, column)))
  addPanel(sheet, region!, { x: 52, y: 6, height: 44 })
  addPanel(sheet, month!, { x: 52, y: 54, height: 50 })
  const elsewhere = createWorksheet(workbook, undefined, 'Panel')
  // The source is the table of the first sheet, while the slicer itself belongs to the new one.
  const again = addSlicer(elsewhere, tableColumnSource(table, 'Month'))
  const wide = Object.assign(again.copy(), { columnCount: 2, style: 'SlicerStyleDark3' }).share()
  replaceSlicer(elsewhere, again, wide)
  addPanel(elsewhere, wide, { x: 8, y: 8, height: 60 })
}
