/** Adds the styles of tables to the format layers of their sheets. */
import { CellRectangle } from '../cell-rectangle'
import { registerFormatSource } from '../formatting-layers/format-sources'
import type { SheetFormattingLayers } from '../formatting-layers/layers'
import { tableBands } from '../formatting-layers/table-bands'
import type { TablePart } from './table-part'
import type { TableStyle, TableStyleElement } from './table-styles'

// For each table of a sheet, looks up the style that the table names and adds its formats to the
// layers passed in. A table whose style is not found adds nothing. The formats go from general to
// specific: whole table, stripes, outer columns, header and totals rows, then corner cells. This
// order decides which format wins where ranges overlap.
registerFormatSource((sheet, layers) => {
  const { tableStyles } = sheet.workbook.tableStyles
  for (const table of sheet.tables) {
    const style = tableStyles.find(table.tableStyleInfo?.name ?? '')
    if (style) addTableStyle(layers, table, style)
  }
})

/** Adds the formats of a table style. Later formats take precedence over earlier ones. */
function addTableStyle(layers: SheetFormattingLayers, table: Readonly<TablePart>, style: Readonly<TableStyle>): void {
  const { ref, dataRange, hasHeaderRow, hasTotalsRow, tableStyleInfo: shown } = table
  if (!ref || !dataRange || !shown) return
  const { c1, r1, c2, r2 } = ref
  const add = (element: Readonly<TableStyleElement> | undefined, range: CellRectangle): void => {
    if (element?.dxf) layers.addTableStyle(range, element.dxf)
  }
  const addStripes = (
    byRows: boolean,
    first: Readonly<TableStyleElement> | undefined,
    second: Readonly<TableStyleElement> | undefined,
  ): void => {
    // A table with only a header row in row 4 and a totals row in row 5 has data from row 5 to row
    // 4, so there is nothing to stripe.
    if (dataRange.height < 1) return
    // Both sizes are needed for both bands, so a stripe that the style lacks still counts as 1.
    const [firstBand, secondBand] = tableBands(byRows, first?.size ?? 1, second?.size ?? 1)
    if (first?.dxf) layers.addTableStyle(dataRange, first.dxf, firstBand)
    if (second?.dxf) layers.addTableStyle(dataRange, second.dxf, secondBand)
  }
  add(style.wholeTable, ref)
  if (shown.showColumnStripes) addStripes(false, style.firstColumnStripe, style.secondColumnStripe)
  // Row stripes come after column stripes and win where both set the same property.
  if (shown.showRowStripes ?? true) addStripes(true, style.firstRowStripe, style.secondRowStripe)
  if (shown.showLastColumn) add(style.lastColumn, new CellRectangle(c2, r1, c2, r2))
  // In a table with a single column, c1 equals c2, and the first column's format wins over the
  // last column's.
  if (shown.showFirstColumn) add(style.firstColumn, new CellRectangle(c1, r1, c1, r2))
  if (hasHeaderRow) add(style.headerRow, new CellRectangle(c1, r1, c2, r1))
  if (hasTotalsRow) add(style.totalRow, new CellRectangle(c1, r2, c2, r2))
  if (hasHeaderRow && shown.showFirstColumn) add(style.firstHeaderCell, new CellRectangle(c1, r1))
  if (hasHeaderRow && shown.showLastColumn) add(style.lastHeaderCell, new CellRectangle(c2, r1))
  if (hasTotalsRow && shown.showFirstColumn) add(style.firstTotalCell, new CellRectangle(c1, r2))
  if (hasTotalsRow && shown.showLastColumn) add(style.lastTotalCell, new CellRectangle(c2, r2))
}
