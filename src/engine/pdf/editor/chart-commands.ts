import '../../common/charts/data/cell-source'
import { makeChartForType } from '../../common/charts/data/new-chart'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { type ChartCommands, registerChartCommands } from '../../common/editor/chart-commands'
import { insert } from '../drawings/insert-drawings'
import { PdfEditor } from './pdf-editor'

registerChartCommands(PdfEditor, {
  find: ({ drawings }) => drawings,
  /** Inserts a chart in the middle of the visible part of the page. */
  insert({ document }, settings) {
    insert(document, ({ width, height }) => {
      const chart = makeChartForType(settings, {
        width: width * millimetresPerPoint,
        height: height * millimetresPerPoint,
      })
      return chart ? [chart] : []
    })
  },
})

declare module './pdf-editor' {
  interface PdfEditor extends Partial<ChartCommands> {}
}
