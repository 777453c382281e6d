/** Extends charts of a whole table when columns are added at the end of the table. */
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { onTableResized } from '../../../cell/model/tables/table-changes'
import { changeChartRange } from './change-range'
import { findChartRange } from './chart-range'
import { chartsOfWorkbook, sheetOf } from './followed-cells'
import { referenceText } from './range-grid'

onTableResized((sheet, before, after) => {
  if (after.c1 !== before.c1 || after.c2 <= before.c2) return
  for (const chart of chartsOfWorkbook(sheet.workbook)) {
    const chartSheet = sheetOf(chart)
    const { text = '', inColumns } = findChartRange(chart) ?? {}
    const [cells] = chartSheet ? getRangesOfReference(text, chartSheet, { resolvesNames: false }) : []
    if (cells?.sheet !== sheet) continue
    const { c1, r1, c2, r2 } = cells.rectangle
    // The chart's range can include the header row above the data.
    const hasAllRows = r2 === after.r2 && (r1 === after.r1 || r1 === after.r1 - 1)
    if (!hasAllRows || c1 !== before.c1 || c2 !== before.c2) continue
    changeChartRange(chart, referenceText([sheet.getRangeByIndexes(r1, c1, r2, after.c2)]), inColumns)
  }
})
