/*
 * Lays out charts whose type, numbers, names, axes, title and legend come from a seeded generator,
 * and checks that their parts neither overlap nor leave the chart. randomChart builds the model,
 * and the test places it in a random size and reads back the boxes of the plot, texts, legend and
 * axis labels in mm. Faults are collected for each seed and compared with an empty list. Since one
 * generator supplies both size and chart, the order of the draws decides which chart belongs to a
 * seed.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { AxisOrientation, LegendPosition, TickLabelPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { ChartType } from '../model/types/chart-type'
import { chartOf } from '../model/charts.test-model'
import { axisFields } from '../model/parts/axes'
import { CChartModelProps, chartModelFields } from '../model/parts/chart-model'
import { legendFields } from '../model/parts/legend'
import { CAxisScaling, CDataSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { CChartTitle } from '../model/parts/title'
import { NumberCache, TextCache } from '../model/data/value-cache'
import '../painters/all-painters'
import { AxisLabels } from './axis-labels'
import { CChartRenderer } from './chart-renderer'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/**
 * Boxes touch only if they overlap by more than 0.01 mm in both directions, so shared edges and
 * rounding don't count. With a from 0 to 10 and b starting at 9.995, the test 9.995 < 9.99 is
 * false.
 */
const touch = (a: Box, b: Box): boolean =>
  a.x < b.x + b.width - 0.01 && b.x < a.x + a.width - 0.01 && a.y < b.y + b.height - 0.01 && b.y < a.y + a.height - 0.01

const { barClustered, columnClustered, columnStacked, areaPercent, lineMarkers, pie, scatterLine } = ChartType

function randomChart(random: Random): CChartDrawing {
  const type = random.pick(columnClustered, barClustered, columnStacked, areaPercent, lineMarkers, pie, scatterLine)
  const chart = chartOf(type)
  const count = 1 + random.below(random.pick(5, 12, 60))
  // The exponent starts at -4, so the axis labels range from small fractions to numbers in the
  // millions.
  const size = 10 ** (random.below(12) - 4)
  // With an offset of -0.5 the signs are mixed, -1 makes the numbers negative, and 3 keeps them
  // far from zero compared with their spread.
  const offset = random.pick(0, 0, -0.5, -1, 3)
  const names = Array.from({ length: count }, (_, index) => 'Name '.repeat(random.below(4)) + index)
  for (const series of chart.plotArea?.plots[0]?.series ?? []) {
    const numbers = names.map(() => (random.next() + offset) * size)
    const source = new CDataSource({ cache: NumberCache.of(numbers) })
    // Scatter series keep the x values from chartOf and get no names.
    if (series.isScatterLike) seriesFields.yVal.set(series, source)
    else {
      seriesFields.val.set(series, source)
      seriesFields.cat.set(series, new CDataSource({ cache: TextCache.of(...names) }))
    }
  }
  for (const axis of chart.plotArea?.axes ?? []) {
    if (random.below(3) === 0) axisFields.title.set(axis, new CChartTitle())
    const { high, low, nextTo } = TickLabelPosition
    axisFields.tickLblPos.set(axis, random.pick(nextTo, nextTo, low, high))
    const orientation = random.pick(AxisOrientation.minMax, AxisOrientation.minMax, AxisOrientation.maxMin)
    axisFields.scaling.set(axis, new CAxisScaling({ orientation }))
  }
  const model = chart.chart
  if (model && random.below(3) > 0) chartModelFields.title.set(model, new CChartTitle())
  const { legend } = model?.props ?? new CChartModelProps()
  if (legend) legendFields.legendPos.set(legend, random.pick(...Object.values(LegendPosition)))
  return chart
}

test('labels, titles, legend and plot do not overlap and stay inside the chart', () => {
  for (let seed = 0; seed < 60; seed++) {
    const random = new Random(seed)
    const [width, height] = [60 + random.below(240), 40 + random.below(160)]
    const chart = placed(randomChart(random), { width, height }, new TestSheet())
    const { renderer } = chart
    if (!(renderer instanceof CChartRenderer)) throw new Error('The painters are missing')
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const { legend, title } = chart.chart?.props ?? {}
    const plot = { x: left, y: top, width: right - left, height: bottom - top }
    const axes = chart.plotArea?.axes ?? []
    const texts = [title?.text, ...axes.map(({ props }) => props.title?.text)].filter(text => text !== undefined)
    // The plot has to come first: the loop over the labels skips it with slice(1), because labels
    // may lie inside the plot, for example beside an axis that crosses at zero.
    const parts: readonly Box[] = [plot, ...texts, ...(legend?.box ? [legend.box] : [])]
    const labels = axes.map(({ labels: axisLabels }) => (axisLabels instanceof AxisLabels ? axisLabels.boxes : []))
    const faults: string[] = []
    const describe = ({ x, y, width: w, height: h }: Box): string => [x, y, w, h].map(n => n.toFixed(1)).join(' ')
    parts.forEach((part, i) => {
      // Comparing with earlier parts only takes each pair once and never a part with itself.
      for (const other of parts.slice(0, i))
        if (touch(part, other)) faults.push(`${describe(part)} on ${describe(other)}`)
    })
    for (const boxes of labels) {
      boxes.forEach((label, i) => {
        const next = boxes[i + 1]
        // The boxes around labels that are rotated by 45 degrees overlap, but the texts don't.
        const isTurned = Math.abs(label.height - label.width) < 0.01
        // A text of 20 by 4 mm turned by 45 degrees has a box of (20 + 4) * 0.707 = 17 mm in both
        // directions, which is why equal sides identify it.
        if (next && !isTurned && touch(label, next)) faults.push(`labels ${describe(label)} and ${describe(next)}`)
        for (const part of parts.slice(1))
          if (touch(label, part)) faults.push(`label ${describe(label)} on ${describe(part)}`)
      })
    }
    for (const { x, y, width: w, height: h } of [...parts, ...labels.flat()]) {
      if (x < -0.01 || y < -0.01 || x + w > width + 0.01 || y + h > height + 0.01) {
        faults.push(`${[x, y, w, h].map(n => n.toFixed(1)).join(' ')} reaches out`)
      }
    }
    // Only the faults can differ here. The other values are in the comparison so that a failure
    // shows which seed and size to repeat.
    expect([seed, width, height, chart.plotArea?.plots[0]?.plotKind, faults]).toEqual([
      seed,
      width,
      height,
      chart.plotArea?.plots[0]?.plotKind,
      [],
    ])
  }
})
