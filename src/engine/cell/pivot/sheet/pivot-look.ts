/** Adds the styles of pivot tables as format layers below the formats of their cells. */
import { CellRectangle } from '../../model/cell-rectangle'
import { registerFormatSource } from '../../model/formatting-layers/format-sources'
import type { SheetFormattingLayers } from '../../model/formatting-layers/layers'
import { tableBands } from '../../model/formatting-layers/table-bands'
import type { TableStyle, TableStyleElement } from '../../model/tables/table-styles'
import { findPivotTable } from '../pivot-store'
import { pageFieldCells } from '../table/page-cells'
import { DataConsolidateFunction } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { builtInPivotStyle } from './built-in-pivot-styles'

/**
 * Paints the elements of a table style over rectangles worked out from the location of each pivot
 * table and from its row and column items. The order of the calls decides the look: the whole
 * table comes first, then page fields, stripes, headers, subtotals and subheadings, and grand
 * totals last. Item n of an axis is taken to be line n of the data area, so its position is the
 * first data row or column plus n.
 */
const { data, blank, grand } = DataConsolidateFunction

registerFormatSource((sheet, layers) => {
  const { tableStyles } = sheet.workbook.tableStyles
  for (const { id } of sheet.pivotTables) {
    const table = findPivotTable(sheet, id)
    const name = table?.pivotTableStyleInfo?.name ?? ''
    // A style of the workbook wins over a built-in one with the same name. If neither exists, the
    // table gets no layers.
    const style = tableStyles.find(name) ?? builtInPivotStyle(name)
    if (table && style) addPivotStyle(layers, table, style)
  }
})

type Element = Readonly<TableStyleElement> | undefined

/** Adds the layers of one pivot table. Later layers cover earlier ones. */
function addPivotStyle(layers: SheetFormattingLayers, table: Readonly<PivotTable>, style: Readonly<TableStyle>): void {
  const {
    location,
    pivotTableStyleInfo: styleInfo,
    rowFields = [],
    colFields = [],
    rowItems = [],
    colItems = [],
  } = table
  const { ref, firstHeaderRow = 0, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  if (!ref || !styleInfo) return
  const { c1, r1, c2, r2 } = ref
  // First cell of the data area. With r1 = 2 and firstDataRow = 2, rows 2 and 3 are headers and
  // top is 4.
  const [top, left] = [r1 + firstDataRow, c1 + firstDataCol]
  // Skips elements without a format and empty ranges. With firstDataCol = 0, for example, the row
  // headers would end at left - 1, before c1, so nothing is added.
  const add = (element: Element, firstColumn: number, firstRow: number, lastColumn: number, lastRow: number): void => {
    if (element?.dxf && firstColumn <= lastColumn && firstRow <= lastRow) {
      layers.addTableStyle(new CellRectangle(firstColumn, firstRow, lastColumn, lastRow), element.dxf)
    }
  }
  // Row stripes also cover the row labels, while column stripes start at the first data column.
  // Both bands get the same cells and are told apart by tableBands, which needs both sizes even if
  // only one stripe has a format.
  const addStripes = (byRows: boolean, first: Element, second: Element): void => {
    const start = byRows ? c1 : left
    if (start > c2 || top > r2) return
    const cells = new CellRectangle(start, top, c2, r2)
    const [firstBand, secondBand] = tableBands(byRows, first?.size ?? 1, second?.size ?? 1)
    if (first?.dxf) layers.addTableStyle(cells, first.dxf, firstBand)
    if (second?.dxf) layers.addTableStyle(cells, second.dxf, secondBand)
  }
  const addRow = (element: Element, row: number): void => add(element, c1, row, c2, row)
  /** Returns the style element for a level. Levels after the third have the style of the third. */
  const ofLevel = (elements: readonly Element[], level: number): Element => elements[Math.min(level, 2)]

  add(style.wholeTable, c1, r1, c2, r2)
  for (const { row, column } of pageFieldCells(table)) {
    add(style.pageFieldLabels, column, row, column, row)
    add(style.pageFieldValues, column + 1, row, column + 1, row)
  }
  if (styleInfo.showColStripes) addStripes(false, style.firstColumnStripe, style.secondColumnStripe)
  if (styleInfo.showRowStripes) addStripes(true, style.firstRowStripe, style.secondRowStripe)
  if (styleInfo.showRowHeaders) add(style.firstColumn, c1, top, left - 1, r2)
  if (styleInfo.showColHeaders) {
    add(style.headerRow, c1, r1, c2, top - 1)
    add(style.firstHeaderCell, c1, r1, c1, r1)
  }
  colItems.forEach(({ t = data, r = 0 }, index) => {
    if (t === data || t === grand) return
    const columns = [style.firstSubtotalColumn, style.secondSubtotalColumn, style.thirdSubtotalColumn]
    // A subtotal column starts at the header row of its own level, so the headings of outer levels
    // above it keep their look.
    add(ofLevel(columns, r), left + index, r1 + firstHeaderRow + r, left + index, r2)
  })
  rowItems.forEach(({ t = data, r = 0 }, index) => {
    if (t === blank) addRow(style.blankRow, top + index)
    if (t === data || t === blank || t === grand) return
    addRow(ofLevel([style.firstSubtotalRow, style.secondSubtotalRow, style.thirdSubtotalRow], r), top + index)
  })
  if (styleInfo.showColHeaders) {
    const headings = [style.firstColumnSubheading, style.secondColumnSubheading, style.thirdColumnSubheading]
    // The innermost column field gets no subheading: three fields give levels 0 and 1.
    for (let level = 0; level < colFields.length - 1; level++) {
      const row = r1 + firstHeaderRow + level
      add(ofLevel(headings, level), left, row, c2, row)
    }
  }
  if (styleInfo.showRowHeaders) {
    const headings = [style.firstRowSubheading, style.secondRowSubheading, style.thirdRowSubheading]
    rowItems.forEach(({ t, r = 0, x = [] }, index) => {
      // Index of the last row field that the line fills. With three row fields, r = 1 and one
      // entry in x give level 1, which is below 2, so the line is a second-level heading.
      const level = r + x.length - 1
      if (t === data && level < rowFields.length - 1) addRow(ofLevel(headings, level), top + index)
    })
  }
  if (styleInfo.showLastColumn) {
    colItems.forEach(({ t }, index) => {
      if (t === grand) add(style.lastColumn, left + index, r1 + firstHeaderRow, left + index, r2)
    })
  }
  // Comes after the last column, so the total row wins in the cell where both meet.
  rowItems.forEach(({ t }, index) => {
    if (t === grand) addRow(style.totalRow, top + index)
  })
}
