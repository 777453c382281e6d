import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { runObjectsCommand } from '../../../common/drawing/control/commands/command-protocol'
import { DrawingAction } from '../../../common/drawing/control/commands/drawing-actions'
import { clearSelection, getSelectedDrawings, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { CTransform2D } from '../../../common/drawing/format/transform'
import { drawingFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import { readSeries } from '../../../common/charts/data/change-range'
import { validateForChartType } from '../../../common/charts/data/check-data-range'
import { applyNewTitleAndLegend } from '../../../common/charts/data/chart-operations'
import { referenceText, toGrid } from '../../../common/charts/data/range-grid'
import { chartCells } from '../../../common/charts/data/chart-cells'
import { guessLayout } from '../../../common/charts/data/series-from-range'
import { applyFrom } from '../../../common/charts/model/apply-chart'
import { buildChartFromSeries, newChartSize } from '../../../common/charts/model/build-chart'
import { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import type { CChartSettings } from '../../../common/charts/model/chart-settings'
import type { ChartType } from '../../../common/charts/model/types/chart-type'
import { sampleSeries } from '../../../common/charts/model/data/sample-series'
import { Range } from '../../model/range/range'
import type { Worksheet } from '../../model/worksheet'
import { frameInView, showSelected, mayInsertDrawings } from './insert-drawings'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Returns the settings of a new chart for the selected cells, or for the list around the active cell. */
export function newChartSettings(sheet: Worksheet): Partial<CChartSettings> {
  const ranges = chartCells(sheet, sheet.selection.ranges).map(cells => new Range(sheet, cells))
  const grid = toGrid(ranges)
  return { range: referenceText(ranges), inColumns: !grid || guessLayout(grid).inColumns }
}

/** Returns the error if a chart of this type can't show the cells, or `No` if it can. */
export function checkChartRange(sheet: Worksheet, range: string, inColumns: boolean, type: ChartType): ErrorId {
  return validateForChartType(readSeries(sheet, range, inColumns, type), type)
}

/**
 * Inserts a chart in the middle of the visible area, or beside an earlier drawing there. If only a chart is selected, it
 * gets the new content instead, and keeps its position, size and name.
 */
export function insertChart(objects: SheetDrawingObjects, settings: CChartSettings): void {
  const { controller, sheet } = objects
  if (!mayInsertDrawings(objects)) return
  const { type, range, inColumns } = settings
  const series = range ? readSeries(sheet, range, inColumns, type) : sampleSeries(type)
  const chart = buildChartFromSeries(series, settings)
  if (!chart) return objects.book.editor.reportError(c_oZylError.ID.StockChartError)
  const [selected, ...others] = getSelectedDrawings(controller)
  if (others.length === 0 && selected instanceof CChartDrawing) {
    const replace = (): void => {
      // The new chart counts as deleted because it isn't on the sheet. The value would otherwise be copied.
      drawingFields.deleted.put(chart, selected.deleted)
      applyFrom(selected, chart, { keepNonVisual: true })
      applyNewTitleAndLegend(selected, settings)
    }
    runObjectsCommand(controller, replace, [selected], { description: DrawingAction.ChangeProperties })
    return
  }
  const insert = (): void => {
    clearSelection(controller)
    shapeFields.xfrm.set(chart, new CTransform2D(frameInView(objects, newChartSize)))
    objects.insertDrawing(chart)
    applyNewTitleAndLegend(chart, settings)
    selectDrawing(controller, chart, 0)
  }
  runObjectsCommand(controller, insert, [], { description: DrawingAction.AddShape })
  showSelected(objects)
}
