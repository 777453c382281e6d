/*
 * Checks where inserted charts end up in a sheet and that they stay visible. The tests create a
 * user with a view, insert charts through `insertChart` without a cell range, so that sample
 * series are used, and then compare the frames in mm with the visible area or with each other. The
 * engine is reset before each test, so no test depends on the sheets of another.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { CChartSettings } from '../../../common/charts/model/chart-settings'
import { ChartType } from '../../../common/charts/model/types/chart-type'
import { clearSelection } from '../../../common/drawing/control/selection/selection'
import { isHidden } from '../../../common/drawing/objects/drawing-hit-tests'
import { anchorOf } from '../../model/drawings/sheet-drawings'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { TestUser } from '../book/book-view.test-model'
import { scrollTo } from '../sheet/visible-range'
import { insertChart } from './insert-charts'
import { drawingAreas } from './sheet-drawing-area'
import { drawingObjectsOf } from './sheet-drawing-objects'

beforeEach(resetEngine)

test('a new chart that is as wide as the view is completely visible, wherever the sheet is scrolled', () => {
  for (const horizontal of [0, 7, 21, 300]) {
    const { view } = new TestUser([], { width: 390, height: 600 })
    scrollTo(view.activeSheetView, { horizontal })
    const objects = drawingObjectsOf(view)
    insertChart(objects, new CChartSettings({ type: ChartType.columnClustered }))
    const { x, extX } = objects.getDrawings()[0]!
    // The areas are requested after the insertion, because each keeps the scroll position at which
    // it was created, and inserting scrolls to the new chart.
    const { left, right } = drawingAreas(view.activeSheetView)[0]!.visibleArea
    // Half a millimetre of overhang is tolerated at either edge. The scroll position is part of
    // the compared value, so that a failure tells which one caused it.
    expect([horizontal, x - left > -0.5, right - x - extX > -0.5]).toEqual([horizontal, true, true])
  }
})

test('new charts do not hide each other, even if the sheet has been scrolled a little since', () => {
  const { view } = new TestUser([], { width: 390, height: 600 })
  const objects = drawingObjectsOf(view)
  // The third chart would begin close to the first one, so it moves aside twice: past the first,
  // then past the second.
  for (const horizontal of [0, 0, 0.7]) {
    // Without this, the chart inserted before would still be selected, and `insertChart` would
    // replace its content instead of adding another.
    clearSelection(objects.controller)
    scrollTo(view.activeSheetView, { horizontal })
    insertChart(objects, new CChartSettings({ type: ChartType.columnClustered }))
  }
  const [first, second, third] = objects.getDrawings()
  const distances = [second!.y - first!.y, third!.y - second!.y]
  expect(distances.map(Math.round)).toEqual([8, 8])
})

test('a chart stays visible while a filter hides all rows under it', () => {
  const { view, sheet } = new TestUser()
  const objects = drawingObjectsOf(view)
  insertChart(objects, new CChartSettings({ type: ChartType.columnClustered }))
  const [chart] = objects.getDrawings()
  // The height is kept from before the rows are hidden, for comparison afterwards.
  const { height } = anchorOf(chart!)
  setRowsHidden(sheet, true, 0, 40)
  view.canvases.flush()
  expect([isHidden(chart!), anchorOf(chart!).height]).toEqual([false, expect.closeTo(height)])
})
