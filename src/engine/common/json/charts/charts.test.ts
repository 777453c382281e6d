/*
 * Checks that charts survive being written to JSON text and read again, and that damaged JSON is
 * repaired on reading. The first two tests compare a chart with its copy, once for random charts
 * and once for the workbook, theme and shapes. The others change the parsed JSON by hand before
 * reading it, to take away what the reader has to make up for.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../base/reset-engine'
import { contentOf } from '../../binary/charts/charts.test-model'
import { CChartDrawing } from '../../charts/model/chart-drawing'
import { CRelativePoint, CUserShape } from '../../charts/model/chart-space'
import { ChartType } from '../../charts/model/types/chart-type'
import { chartOf } from '../../charts/model/charts.test-model'
import { partnerOf } from '../../charts/model/main-axes'
import { changeAtRandom } from '../../charts/model/random-charts.test-model'
import { createDefaultTheme } from '../../drawing/format/default-theme'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { Shape } from '../../drawing/objects/shape/shape'
import { writeDrawing } from '../drawing-forms'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { withEqualIds } from '../json.test-model'
import { readJson } from '../read-json'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Goes through the general writeDrawing, so the form registered for charts is tested too.
 */
const write = (chart: CChartDrawing): string => JSON.stringify(writeDrawing(new CJsonWriter(), chart))

/**
 * Throws if something else comes back, so a failed read isn't mistaken for a difference between
 * charts.
 */
function readChart(text: string): CChartDrawing {
  const read = readJson(new CJsonReader(), text)
  if (!(read instanceof CChartDrawing)) throw new Error('No chart came back')
  return read
}

test.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'random charts are unchanged after writing and reading, seed %i',
  seed => {
    const random = new Random(seed)
    const types = Object.values(ChartType).filter(type => type !== ChartType.unknown && type !== ChartType.regionMap)
    // The seeds step through the chart types in order and start again after the last one.
    const chart = placed(chartOf(types[seed % types.length]!), { width: 100, height: 60 }, new TestSheet())
    // Every third seed, 20 of the 60, keeps the chart as it was created. The others get 12 random
    // changes.
    for (let step = seed % 3 === 0 ? 0 : 12; step > 0; step--) changeAtRandom(chart, random)
    const text = write(chart)
    const copy = readChart(text)
    expect(withEqualIds(write(copy))).toEqual(withEqualIds(text))
    // If an axis doesn't set `crossBetween`, the value that is shown is written.
    const content = [copy, chart].map(chartSpace =>
      JSON.stringify(contentOf(chartSpace)).replaceAll(/,?"crossBetween":\d/g, ''),
    )
    // Equal texts aren't enough: a property that is never written would be missing from both.
    // Comparing the contents of the models reveals such a loss.
    expect(withEqualIds(content[0]!)).toEqual(withEqualIds(content[1]!))
  },
)

test('a chart keeps its workbook, its theme and the drawings over it', () => {
  const chart = chartOf(ChartType.columnClustered)
  // The changes are made on a copy, which then replaces the chart space as a whole.
  const space = chart.chartSpace.copy()
  space.workbookData = new Uint8Array([1, 2, 3])
  space.themeOverride = createDefaultTheme()
  space.userShapes = [new CUserShape({ from: new CRelativePoint({ x: 0.5, y: 0.25 }), object: new Shape() })]
  chart.putSpace(space.share())
  const text = write(chart)
  // 'AQID' is the Base64 form of the bytes 1, 2, 3.
  expect(JSON.parse(text)).toMatchObject({
    externalData: { data: 'AQID' },
    userShapes: [{ object: { type: 'shape' } }],
  })
  const { workbookData, externalData, themeOverride, userShapes } = readChart(text).chartSpace
  // `externalData` is undefined because its only content, the workbook, is read into
  // `workbookData`, and the reader then removes the empty object.
  expect([workbookData, externalData]).toEqual([space.workbookData, undefined])
  expect(themeOverride?.props.isEqual(space.themeOverride.props)).toBe(true)
  expect(userShapes?.map(({ from, object }) => [from.x, object instanceof Shape])).toEqual([[0.5, true]])
})

test('references to missing axes are removed from axes and plots', () => {
  const plain = JSON.parse(write(chartOf(ChartType.columnClustered)))
  const { plotArea } = plain.chart
  // No axis has the id 77, so the first axis loses its partner. The second one still refers to the
  // first.
  plotArea.axId[0].crossAx = 77
  // The extra id 78 must vanish from the plot, which leaves just the ids of the two existing axes.
  plotArea.charts[0].axId.push(78)
  const { axes, plots } = readChart(JSON.stringify(plain)).plotArea!
  expect(axes.map(partnerOf)).toEqual([undefined, axes[0]])
  expect(plots[0]?.props.axId).toEqual(axes.map(({ props }) => props.axId))
})

test('axes without a side get one that fits the plot', () => {
  const plain = JSON.parse(write(chartOf(ChartType.barClustered)))
  for (const axis of plain.chart.plotArea.axId) delete axis.axPos
  const { axes } = readChart(JSON.stringify(plain)).plotArea!
  // Bars lie flat, so the first axis has to be vertical and the second horizontal, the reverse of
  // a chart with upright columns.
  expect(axes.map(({ isHorizontal }) => isHorizontal)).toEqual([false, true])
})
