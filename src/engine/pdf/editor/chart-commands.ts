import '../../common/charts/data/cell-source'
import { makeChartForType } from '../../common/charts/data/new-chart'
import { type ChartCommands, registerChartCommands } from '../../common/editor/chart-commands'
import { shownSizeInMillimetres } from '../document/page-transforms'
import { currentPageOf } from '../drawings/insert-drawings'
import { insertColumn } from '../drawings/paste-drawings'
import { PdfEditor } from './pdf-editor'

registerChartCommands(PdfEditor, {
  find: ({ drawings }) => drawings,
  /** Inserts a chart in the middle of the visible part of the page, or beside an earlier one there. */
  insert({ document }, settings) {
    const page = currentPageOf(document)
    const chart = page && makeChartForType(settings, shownSizeInMillimetres(page))
    if (chart) insertColumn(document, page, [chart])
  },
})

declare module './pdf-editor' {
  interface PdfEditor extends Partial<ChartCommands> {}
}
