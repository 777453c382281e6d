import '../../common/charts/data/cell-source'
import { makeChartForType } from '../../common/charts/data/new-chart'
import { type ChartCommands, registerChartCommands } from '../../common/editor/chart-commands'
import { shownSizeInMillimetres } from '../document/page-transforms'
import { insert } from '../drawings/insert-drawings'
import { PdfEditor } from './pdf-editor'

registerChartCommands(PdfEditor, {
  find: ({ drawings }) => drawings,
  /** Inserts a chart in the middle of the visible part of the page. */
  insert({ document }, settings) {
    insert(document, page => {
      const chart = makeChartForType(settings, shownSizeInMillimetres(page))
      return chart ? [chart] : []
    })
  },
})

declare module './pdf-editor' {
  interface PdfEditor extends Partial<ChartCommands> {}
}
