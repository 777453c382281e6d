/*
 * Adds chart commands to the word editor: one looks up the drawings of its document, the other
 * builds a chart that fits the picture size available there and inserts it as a single drawings
 * action.
 */
import '../../common/charts/data/cell-source'
import { makeChartForType } from '../../common/charts/data/new-chart'
import { type ChartCommands, registerChartCommands } from '../../common/editor/chart-commands'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { drawingsOf } from '../drawings/drawings-manager'
import { availablePictureSize, insertDrawing } from '../drawings/insert-drawing'
import { WordEditor } from './word-editor'

registerChartCommands(WordEditor, {
  find: ({ document }) => drawingsOf(document),
  /** Inserts the chart inline at the cursor. */
  insert({ document }, settings) {
    const manager = drawingsOf(document)
    const graphic = manager && makeChartForType(settings, availablePictureSize(manager))
    // Without a drawings manager or a chart for these settings, the command ends before an action
    // starts.
    if (!graphic) return
    const { extX: width = 0, extY: height = 0 } = graphic.getFrame()
    runAction(document, DocumentAction.Drawings, () => insertDrawing(manager, { width, height, graphic }))
  },
})

declare module './word-editor' {
  interface WordEditor extends Partial<ChartCommands> {}
}
