/*
 * Writes randomly changed charts to bytes, reads them back and compares the results. The first
 * test compares type, data, content and bytes. The second adds unknown records throughout the
 * chart and expects them to survive the same round trip. Seeds determine the charts, so a failing
 * case can be found by its number.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../base/reset-engine'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import { ChartType } from '../../charts/model/types/chart-type'
import { chartOf, describeData } from '../../charts/model/charts.test-model'
import { getChartType } from '../../charts/model/types/plot-type'
import { changeAtRandom } from '../../charts/model/random-charts.test-model'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { addUnknownRecords, removeUnknownRecords } from '../drawing/unknown-records.test-model'
import { readChartSpace, writeChartSpace } from './chart-payload'
import { isExtended } from './chart-space'
import { contentOf } from './charts.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})
afterEach(removeUnknownRecords)

/**
 * The remainder of the seed selects the chart type, so successive seeds go through the types in
 * turn. Seeds divisible by three keep the initial chart: seed 6 makes no changes, seed 7 makes
 * twelve.
 */
function randomChart(seed: number): CChartDrawing {
  const random = new Random(seed)
  const types = Object.values(ChartType).filter(type => type !== ChartType.unknown && type !== ChartType.regionMap)
  const chart = placed(chartOf(types[seed % types.length]!), { width: 100, height: 60 }, new TestSheet())
  for (let step = seed % 3 === 0 ? 0 : 12; step > 0; step--) changeAtRandom(chart, random)
  return chart
}

/**
 * The reader has to be told which of the two record layouts to use, so this is taken from the
 * chart that was written.
 */
const readAgain = (chart: CChartDrawing, bytes: Uint8Array): CChartDrawing => {
  const copy = readChartSpace(bytes, isExtended(chart))
  if (!copy) throw new Error('The chart was lost')
  return copy
}

const seeds = Array.from({ length: 90 }, (_, seed) => seed)

test.each(seeds)('random charts are unchanged after writing and reading, seed %i', seed => {
  const chart = randomChart(seed)
  const bytes = writeChartSpace(chart)
  const copy = readAgain(chart, bytes)
  // Type and data are compared with the original even for extended charts, whose other content is
  // only compared between two copies below.
  expect([getChartType(copy.plotArea), describeData(copy)]).toEqual([getChartType(chart.plotArea), describeData(chart)])
  // The axes of extended charts are renumbered, and files don't contain all of their settings.
  const again = isExtended(chart) ? readAgain(copy, writeChartSpace(copy)) : chart
  expect(contentOf(copy)).toEqual(contentOf(again))
  expect(writeChartSpace(copy)).toEqual(writeChartSpace(again))
})

test.each(seeds.slice(0, 40))('unknown records are preserved in every part of a chart, seed %i', seed => {
  const chart = randomChart(seed)
  const plain = writeChartSpace(chart)
  // This changes the chart itself, so `plain` must be written before it. With 100 added records,
  // the bytes must grow by more than 630.
  const count = addUnknownRecords([chart.chartSpace, chart.props.spPr])
  const bytes = writeChartSpace(chart)
  // Each record takes seven bytes.
  expect(bytes.length - plain.length).toBeGreaterThan(count * 7 * 0.9)
  expect(writeChartSpace(readAgain(chart, bytes))).toEqual(bytes)
})
