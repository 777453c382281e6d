/*
 * Gives the presentation editor the shared chart commands, which look for charts among its
 * drawings and add new ones through `insertChart`.
 */
import '../../common/charts/data/cell-source'
import { type ChartCommands, registerChartCommands } from '../../common/editor/chart-commands'
import { insertChart } from './new-chart'
import { PresentationEditor } from './presentation-editor'

registerChartCommands(PresentationEditor, {
  find: ({ drawings }) => drawings,
  insert: ({ presentation }, settings) => void insertChart(presentation, settings),
})

declare module './presentation-editor' {
  interface PresentationEditor extends Partial<ChartCommands> {}
}
