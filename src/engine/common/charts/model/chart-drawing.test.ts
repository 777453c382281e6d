/*
 * Tests the chart as a drawing among others: copying it within and between documents, replacing
 * its content, collecting its pictures and fonts, and reporting changes to its page. Charts come
 * from chartOf and are put on test pages or sheets where position, theme or change reports matter.
 * Content is changed through the recorded setters, chartFields and seriesFields, as in normal
 * editing.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { rgbColor } from '../../drawing/format/colors'
import { CPictureFillSpec, CFillSpec } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { placed, placedPicture, TestPage } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { getPointFormat } from '../styles/point-format'
import { applyFrom } from './apply-chart'
import { CChartDrawing, chartFields } from './chart-drawing'
import { collectImageSources, collectStyleFonts } from './chart-resources'
import { CRelativePoint, CUserShape } from './chart-space'
import { ChartType } from './types/chart-type'
import { chartOf, describeData } from './charts.test-model'
import { CChartExternalData } from './parts/records'
import { seriesFields } from './parts/series'
import { seriesOf } from './chart-walks'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

function overlaid(): CUserShape {
  // Relative points are fractions of the chart's size, so the picture covers the lower right
  // quarter.
  const from = new CRelativePoint({ x: 0.5, y: 0.5 })
  return new CUserShape({ from, to: new CRelativePoint({ x: 1, y: 1 }), object: placedPicture() })
}

describe('copying and replacing charts', () => {
  test('a copy has its own workbook data, and of the external data only the update setting', () => {
    const chart = chartOf(ChartType.pie)
    const workbookData = Uint8Array.of(1, 2)
    chartFields.workbookData.set(chart, workbookData)
    chartFields.externalData.set(chart, new CChartExternalData({ autoUpdate: true, id: 'rId1' }))
    const { chartSpace } = chart.copy()
    // Changes the source's bytes after copying. If the copy shared the array, it would now start
    // with 9 instead of 1.
    workbookData[0] = 9
    expect([chartSpace.workbookData, chartSpace.externalData?.toObject()]).toEqual([
      Uint8Array.of(1, 2),
      { autoUpdate: true },
    ])
  })

  test('a copy can keep its colours in a document with a different theme', () => {
    const [here, there] = [new TestSheet(), new TestSheet()]
    // Only the target sheet gets this accent colour, so a red part of 1 shows that its theme was
    // used.
    there.colorContext.theme.setSlotColor(ThemeColorSlot.accent1, rgbColor(1, 2, 3))
    const chart = placed(chartOf(ChartType.pie), {}, here)
    // The first copy has no options and takes the theme of its new sheet. The second carries the
    // theme of the old sheet as an override, which wins over that of its parent.
    const firstColors = [{}, { bakeFormatting: true }].map(options => {
      const [series] = seriesOf(placed(chart.copy(options), {}, there).plotArea)
      return getPointFormat(series!, 0).brush?.getRGBAColor().R
    })
    expect(firstColors).toEqual([1, 0x4f])
  })

  test('a replaced chart keeps its position and size, and the user shapes of both charts', () => {
    const chart = placed(chartOf(ChartType.line), { x: 5, y: 6, width: 70, height: 40 })
    const other = placed(chartOf(ChartType.pie, 'New: 1 2'), { x: 50, width: 90, height: 90 })
    // Each chart gets one user shape, so the two expected below mean that the shapes were joined,
    // not replaced.
    for (const drawing of [chart, other]) chartFields.userShapes.set(drawing, [overlaid()])
    applyFrom(chart, other)
    chart.recalculate()
    expect([chart.x, chart.y, chart.extX, chart.extY]).toEqual([5, 6, 70, 40])
    expect([describeData(chart), chart.chartSpace.userShapes?.length]).toEqual([['New: 1 2'], 2])
    // The series must be copies. If both charts held the same object, changing one chart would
    // also change the other.
    expect(seriesOf(other.plotArea)).not.toContain(seriesOf(chart.plotArea)[0])
  })
})

test('pictures and fonts are found in all parts of a chart', () => {
  const chart = chartOf(ChartType.columnClustered)
  const fill = new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId: 'wood.png' }) })
  // Only the second series has the picture, so a search that stops at the first one would miss it.
  seriesFields.spPr.set(seriesOf(chart.plotArea)[1]!, new CShapeProps({ fill }))
  const ids: string[] = []
  const fonts = new Set<string>()
  collectImageSources(chart, ids)
  collectStyleFonts(chart, fonts)
  // These are references to the theme's body fonts for Latin, East Asian and complex scripts, not
  // font names. The set keeps insertion order, so the order matters here too.
  expect([ids, [...fonts]]).toEqual([['wood.png'], ['+mn-lt', '+mn-ea', '+mn-cs']])
})

test('several changes of a chart are reported to its page only once', () => {
  const page = new TestPage()
  const chart = placed(chartOf(ChartType.line), {}, page)
  // Read after placing the chart, so that reports caused by placing it don't count.
  const { changes } = page
  for (const series of seriesOf(chart.plotArea)) seriesFields.smooth.set(series, true)
  // One set call per series must add just one report. The second value shows that a drawing that
  // was never placed counts as deleted.
  expect([page.changes, new CChartDrawing().deleted]).toEqual([changes + 1, true])
})
