import type { CellRectangle } from '../../model/cell-rectangle'
import { workbookSeams } from '../../model/book/workbook-seams'
import type { Worksheet } from '../../model/worksheet'

/** Charts that show some of these cells are brought up to date. True when there were some: the sheet has to be drawn. */
export function refreshDependentDrawings({ workbook, id }: Worksheet, ranges: readonly CellRectangle[]): boolean {
  const charts = workbookSeams
    .getCharts(workbook)
    .filter(chart => ranges.some(range => chart.showsCells({ sheetId: id, range })))
  for (const chart of charts) chart.refresh()
  return charts.length > 0
}
