/*
 * Checks the geometry of painted charts: bars, lines, slices, radar charts, bubbles and their
 * labels. Many tests build a chart from short texts such as 'A: 2 4 -6', where '-' is a missing
 * value, lay it out on a test sheet and ask a new painter for label positions. These stand for the
 * positions of the shapes, so nothing has to be drawn. Other tests call the placement functions
 * directly with simple numbers. The engine is reset before each test, and a test that resets it
 * again in between must also install the fonts again.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { placed } from '../../drawing/objects/drawings.test-model'
import { TestSheet } from '../../drawing/objects/shape/shapes.test-model'
import { ChartMetrics, kindOfPlot } from '../layout/chart-metrics'
import { CChartRenderer } from '../layout/chart-renderer'
import { getPointValue } from '../layout/point-values'
import { AxisOrientation, DisplayBlanksAs, LabelPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { ChartType } from '../model/types/chart-type'
import { chartOf } from '../model/charts.test-model'
import { axisFields } from '../model/parts/axes'
import { chartModelFields } from '../model/parts/chart-model'
import { CAxisScaling, CDataSource } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { NumberCache } from '../model/data/value-cache'
import './all-painters'
import { computeBars, type SeriesBars } from './bar-places'
import { findPainter, type CChartPainter } from './chart-painter'
import {
  getExplosionBound,
  placeInSlice,
  placeOnOuterArc,
  placeOutside,
  solveQuadratic,
  spreadOutside,
} from './slice-labels'
import { placeAtPoint } from './label-places'
import { findRoundRuns } from './radar-painter'
import { turnsOf } from './slices'
import { smoothSegmentPoint } from './smooth-curve'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Paints the first plot of a chart. `at` returns the position of an empty label at a point. */
function paint(chart: CChartDrawing) {
  // Placing the chart runs its layout, which the painter needs for the plot box and the axes.
  const { renderer } = placed(chart, { width: 120, height: 80 }, new TestSheet())
  const [plot] = chart.plotArea?.plots ?? []
  const kind = plot && kindOfPlot(plot)
  const create = kind && findPainter(kind, false)
  if (!(renderer instanceof CChartRenderer) || !create) throw new Error('The painter is missing')
  const painter: CChartPainter = create(plot, renderer)
  // This painter is new and knows no positions until it has calculated them.
  painter.recalc()
  // A label without width and height has its upper left corner exactly at the anchor, so the
  // result can be read as a point of the shape.
  const at = (series: number, point: number, position: LabelPosition = LabelPosition.ctr) =>
    painter.getDataLabelPosition(series, point, { width: 0, height: 0, position })
  return { renderer, plot, at }
}

const { inBase, inEnd } = LabelPosition

test.each([
  ['columns', ChartType.columnClustered, 'y', AxisOrientation.minMax],
  ['columns from above', ChartType.columnClustered, 'y', AxisOrientation.maxMin],
  ['bars', ChartType.barClustered, 'x', AxisOrientation.minMax],
  ['bars from the right', ChartType.barClustered, 'x', AxisOrientation.maxMin],
] as const)('%s are as long as their values', (_, type, along, orientation) => {
  const chart = chartOf(type, 'A: 2 4 -6', 'B: 1 - 3')
  for (const axis of chart.plotArea?.axes ?? []) {
    if (axis.axisKind === 'value') axisFields.scaling.set(axis, new CAxisScaling({ orientation }))
  }
  const { at } = paint(chart)
  const lengthOf = (series: number, point: number): number =>
    (at(series, point, inEnd)?.[along] ?? NaN) - (at(series, point, inBase)?.[along] ?? NaN)
  // The column for the value 1 is the unit. Dividing by its signed length cancels the direction of
  // the axis, so the same numbers are expected for upright, reversed and horizontal charts, and -6
  // keeps its sign.
  const unit = lengthOf(1, 0)
  const lengths = [lengthOf(0, 0), lengthOf(0, 1), lengthOf(0, 2), lengthOf(1, 2)].map(length => length / unit)
  expect(lengths.map(length => Number(length.toFixed(6)))).toEqual([2, 4, -6, 3])
  // The second value of B is missing, so there is no bar that could have a label.
  expect(at(1, 1)).toBeUndefined()
})

test('stacks grow on both sides of the axis, and percentage stacks have the full height unless they are empty', () => {
  const stacked = paint(chartOf(ChartType.columnStacked, 'A: 2 -1', 'B: -3 4', 'C: 5 5'))
  const y = (series: number, point: number, position: LabelPosition): number | undefined => {
    const labelPoint = stacked.at(series, point, position)
    // Rounding lets `toEqual` compare positions that differ only by floating-point errors.
    return labelPoint && Number(labelPoint.y.toFixed(6))
  }
  // Positive and negative values are stacked separately. At the first point (2, -3, 5), C begins
  // where A ends, and B begins at the axis like A. At the second point (-1, 4, 5), C begins where
  // B ends.
  expect([y(2, 0, inBase), y(1, 0, inBase), y(2, 1, inBase)]).toEqual([y(0, 0, inEnd), y(0, 0, inBase), y(1, 1, inEnd)])
  // The second chart needs the same fresh state that `beforeEach` gives to the first.
  resetEngine()
  installTestFonts('gg')
  // The first two points add up to 5 each and reach the top of the plot. The third adds up to 0,
  // has no shares to show and stays at the bottom.
  const shares = paint(chartOf(ChartType.columnPercent, 'A: 2 1 0', 'B: 3 4 0'))
  const { top, bottom } = shares.renderer.metrics.plotBox
  expect([shares.at(1, 0, inEnd)?.y, shares.at(1, 1, inEnd)?.y].map(value => value?.toFixed(6))).toEqual([
    top.toFixed(6),
    top.toFixed(6),
  ])
  expect(shares.at(1, 2, inEnd)?.y).toBeCloseTo(bottom, 6)
})

test.each(['minMax', 'maxMin'] as const)(
  'thousands of columns stay visible and in place, with the orientation "%s"',
  direction => {
    const orientation = AxisOrientation[direction]
    const chart = chartOf(ChartType.columnClustered, `A: ${'3 '.repeat(5000).trim()}`)
    // In this chart, the axis that is not a value axis is the category axis, whose direction is
    // varied.
    const axis = chart.plotArea!.axes.find(({ axisKind }) => axisKind !== 'value')!
    axisFields.scaling.set(axis, new CAxisScaling({ orientation }))
    const { renderer, plot } = paint(chart)
    const [{ start, end }] = computeBars(renderer, plot) as [SeriesBars]
    // The chart is 120 mm wide, so each of the 5000 categories has at most 0.024 mm. Columns are
    // expected to be widened to half a pixel.
    expect(Math.abs(end[9]! - start[9]!) * renderer.metrics.pxPerMm).toBeCloseTo(0.5, 6)
    // Widening must not shift a column: its middle stays at its category. Index 9 belongs to
    // position 10, because categories count from 1.
    expect((start[9]! + end[9]!) / 2).toBeCloseTo(renderer.axesOf(plot).category!.positionOf(10), 6)
  },
)

test('a line has no point for 0 on a logarithmic axis, nor for a missing value unless that is shown as 0', () => {
  const chart = chartOf(ChartType.line, 'A: 10 - 1000', 'B: 0 10 100')
  for (const axis of chart.plotArea?.axes ?? []) {
    if (axis.axisKind === 'value') axisFields.scaling.set(axis, new CAxisScaling({ logBase: 10 }))
  }
  const { at } = paint(chart)
  // The second value of A is missing, and the first value of B is 0, which has no logarithm.
  expect([at(0, 1), at(1, 0)]).toEqual([undefined, undefined])
  const [ten, hundred, thousand] = [at(1, 1), at(1, 2), at(0, 2)].map(label => label?.y ?? NaN)
  // On an axis with base 10, the steps from 10 to 100 and from 100 to 1000 are equally long.
  expect((ten ?? 0) - (hundred ?? 0)).toBeCloseTo((hundred ?? 0) - (thousand ?? 0), 6)

  const filled = chartOf(ChartType.line, 'A: 1 - 3')
  if (filled.chart) chartModelFields.dispBlanksAs.set(filled.chart, DisplayBlanksAs.zero)
  const shown = paint(filled)
  // The missing value is now painted as 0, which lies at the lower edge of the plot here.
  expect(shown.at(0, 1)?.y).toBeCloseTo(shown.renderer.metrics.plotBox.bottom, 6)
})

test('points beyond the end of an axis have no label, and bars that are cut off have theirs at the edge', () => {
  const [line, columns] = [ChartType.line, ChartType.columnClustered].map(type => {
    const chart = chartOf(type, 'A: 1 20 3')
    for (const axis of chart.plotArea?.axes ?? []) {
      if (axis.axisKind === 'value') axisFields.scaling.set(axis, new CAxisScaling({ max: 5 }))
    }
    return paint(chart)
  })
  // With a maximum of 5, the point for 20 lies outside the plot and has no label, while the point
  // for 1 keeps its label.
  expect([line?.at(0, 0), line?.at(0, 1)]).toEqual([expect.anything(), undefined])
  // The column for 20 is cut off at 5, so its inner end is the upper edge of the plot.
  expect(columns?.at(0, 1, inEnd)?.y).toBeCloseTo(columns?.renderer.metrics.plotBox.top ?? 0, 6)
})

test('slices fill the whole circle, clockwise from the top', () => {
  const { plot } = paint(chartOf(ChartType.pie, 'A: 1 -2 - 1'))
  const [series] = plot.series
  const { starts, sweeps } = series ? turnsOf(series, plot) : { starts: [], sweeps: [] }
  const quarter = Math.PI / 2
  // Angles are in quarter turns, and -1 is the top. The sizes 1, 2 and 1 add up to 4, so -2 counts
  // by its absolute value and takes half of the circle. The missing value has no sweep and does
  // not move the start of the next slice.
  expect([...starts].map(start => start / quarter)).toEqual([-1, 0, 2, 2])
  expect([...sweeps].map(sweep => sweep / quarter)).toEqual([1, 2, NaN, 1])
})

test.each([ChartType.pie, ChartType.pie3D, ChartType.doughnut, ChartType.columnClustered, ChartType.barClustered])(
  'series in hidden cells take no room in a chart of type %i',
  type => {
    const numbers = ['B: 1 2 3', 'C: 5 4 2']
    const expected = paint(chartOf(type, ...numbers))
    const chart = chartOf(type, 'A: 9 8 7', ...numbers)
    const [hidden] = chart.plotArea!.plots[0]!.series
    // An empty cache stands for a series whose cells are hidden.
    seriesFields.val.set(hidden!, new CDataSource({ cache: NumberCache.of([]) }))
    const { at } = paint(chart)
    expect(at(1, 1)).toBeDefined()
    // Series B now has the index 1 but must be where it is in the chart without A. In pie charts,
    // both sides are undefined for the second shown series, because only one is painted.
    expect([at(0, 1), at(1, 1), at(2, 1)]).toEqual([undefined, expected.at(0, 1), expected.at(1, 1)])
  },
)

test('labels stay in the chart, and those that are too wide extend beyond its left edge', () => {
  const metrics = new ChartMetrics(100, 60)
  const place = (x: number, width: number, position: LabelPosition = inEnd) =>
    placeAtPoint({ x, y: 30 }, { width, height: 10, position }, metrics)
  // A label 20 wide is centred on its point, so 50 gives 40. At 95 it would end at 105 and is
  // moved back to 80, and at 2 it would begin at -8 and is moved to 0.
  expect([place(50, 20), place(95, 20), place(2, 20)]).toEqual([
    { x: 40, y: 25 },
    { x: 80, y: 25 },
    { x: 0, y: 25 },
  ])
  // A label of 120 does not fit into a width of 100. Its right edge stays at 100, so it begins at
  // -20.
  expect(place(50, 120)?.x).toBeCloseTo(-20, 9)
  // Above the point, the label begins at 30 - 10 = 20, less a distance of 5 pixels.
  expect(place(50, 20, LabelPosition.t)?.y).toBeCloseTo(20 - 5 / metrics.pxPerMm, 9)
  // A point without a position gives no label instead of coordinates that are NaN.
  expect(place(NaN, 20)).toBeUndefined()
})

test('a point without an x value is left out, unless its series has no x values at all', () => {
  const [series] = chartOf(ChartType.scatterLine, 'A: 1 2 -').plotArea?.plots[0]?.series ?? []
  // Without any x values, points are numbered from 1. The missing y value is 0 here because
  // `isZero` is set.
  seriesFields.xVal.set(series!, undefined)
  const all = (isZero: boolean) => [0, 1, 2].map(index => getPointValue(series!, index, isZero))
  expect(all(true)).toEqual([
    { x: 1, y: 1 },
    { x: 2, y: 2 },
    { x: 3, y: 0 },
  ])
  // The series now has x values, so the gap at index 1 removes that point. The point at index 2 is
  // removed because its y value is missing.
  seriesFields.xVal.set(series!, new CDataSource({ cache: NumberCache.of([5, undefined, 7]) }))
  expect(all(false)).toEqual([{ x: 5, y: 1 }, undefined, undefined])
})

test('labels are placed in their slice, on its arc or beside it', () => {
  // A quarter circle from the top to the right, with the angles growing clockwise.
  const slice = { center: { x: 50, y: 50 }, radius: 40, start: -Math.PI / 2, sweep: Math.PI / 2 }
  const label = { width: 8, height: 4 }
  const onArc = placeOnOuterArc(slice, label)
  // The upper right corner touches the circle.
  expect(Math.hypot((onArc?.x ?? 0) + 8 - 50, (onArc?.y ?? 0) - 50)).toBeCloseTo(40, 6)
  // The quarter has enough room, so the best place inside is the one at the arc.
  expect(placeInSlice(slice, label)).toEqual(onArc)
  // With a sweep of 0.05, the arc is only 40 * 0.05 = 2 long, too narrow for a label of 8 by 4.
  expect(placeInSlice({ ...slice, sweep: 0.05 }, label)).toBeUndefined()
  expect(placeOnOuterArc(slice, { width: 90, height: 90 })).toBeUndefined()
  const beside = placeOutside(slice, label, 2)
  // The lower left corner is nearest to the circle, and its distance from the centre is the radius
  // of 40 plus the gap of 2.
  expect(Math.hypot(beside.x - 50, beside.y + 4 - 50)).toBeCloseTo(42, 3)
  // Both roots of x² - 3x + 2 are returned, the greater one first.
  expect(solveQuadratic(1, -3, 2)).toEqual([2, 1])
  expect(getExplosionBound({ ...slice, sweep: 2 * Math.PI }, { width: 100, height: 110 })).toBeCloseTo(20, 6)
})

test('labels beside small slices move apart and keep their order', () => {
  // Each arc is only 20 / 20 = 1 long, but the labels are 4 high, so labels placed one by one
  // would cover each other.
  const labels = Array.from({ length: 8 }, (_, index) => ({
    slice: { center: { x: 50, y: 50 }, radius: 20, start: -Math.PI / 2 + index / 20, sweep: 1 / 20 },
    width: 18,
    height: 4,
  }))
  const positions = spreadOutside(labels, 2)
  positions.forEach(({ x, y }, index) => {
    for (const other of positions.slice(0, index)) {
      // Two boxes are apart if they are separated by a full width or a full height.
      expect(Math.abs(other.x - x) >= 18 || Math.abs(other.y - y) >= 4).toBe(true)
    }
  })
  // All slices lie to the right of the top, but the middle of the first label ends up left of the
  // centre, because the others need the room.
  expect((positions[0]?.x ?? 0) + 9).toBeLessThan(50)
})

test('curves run through their points, even if several are in the same place', () => {
  const [a, b, c] = [
    { x: 0, y: 0 },
    { x: 10, y: 5 },
    { x: 20, y: 0 },
  ]
  // The curve runs from the second to the third of the four points. At the ends of a line, the
  // neighbour is missing and the end point is given twice.
  expect(smoothSegmentPoint([a, a, b, c], 0)).toEqual(a)
  expect(smoothSegmentPoint([a, a, b, c], 1)).toEqual(b)
  // Four equal points must not lead to a division by 0.
  expect(smoothSegmentPoint([b, b, b, b], 0.5)).toEqual(b)
})

test('radar charts run clockwise from the top, and a line without gaps returns to its beginning', () => {
  const { at, renderer } = paint(chartOf(ChartType.radar, 'A: 2 4 4 4'))
  const { left, right, top, bottom } = renderer.metrics.plotBox
  const [x, y] = [(left + right) / 2, (top + bottom) / 2]
  const away = [0, 1, 2, 3].map(point => [(at(0, point)?.x ?? 0) - x, (at(0, point)?.y ?? 0) - y] as const)
  const radius = away[1]?.[0] ?? 0
  // The first value is half of the others, so its distance is 0.5. Adding 0 turns -0 into 0, which
  // `toEqual` would treat as different.
  expect(away.flat().map(distance => Math.round((distance / radius) * 100) / 100 + 0)).toEqual([
    0, -0.5, 1, 0, 0, 1, -1, 0,
  ])

  const positions = (...gaps: readonly number[]) => {
    const coordinates = Float64Array.from({ length: 4 }, (_, index) => (gaps.includes(index) ? NaN : index))
    return { x: coordinates, y: coordinates }
  }
  // Without gaps, the run ends at its first point again. With a gap at 2, the run begins behind
  // the gap and continues past the top: 3, 0, 1. If gaps are bridged, the missing point is skipped
  // and the line is closed.
  expect(findRoundRuns(positions(), false)).toEqual([[0, 1, 2, 3, 0]])
  expect(findRoundRuns(positions(2), false)).toEqual([[3, 0, 1]])
  expect(findRoundRuns(positions(2), true)).toEqual([[0, 1, 3, 0]])
})

test('areas of bubbles match their sizes, bubbles without sizes are equal, and a size of 0 is not painted', () => {
  const chart = chartOf(ChartType.bubble, 'A: 1 2 3')
  const [series] = chart.plotArea?.plots[0]?.series ?? []
  seriesFields.xVal.set(series!, new CDataSource({ cache: NumberCache.of([2, 2, 2]) }))
  const radii = (): readonly number[] => {
    const { at, plot, renderer } = paint(chart)
    // All x values are 2, so the bubbles share a centre, and the distance of a label from it is
    // taken as the radius.
    const middle = renderer.axesOf(plot).category?.positionOf(2) ?? 0
    return [0, 1, 2].map(point => (at(0, point)?.x ?? NaN) - middle)
  }
  expect(radii().map(radius => radius.toFixed(6))).toEqual(['4.000000', '4.000000', '4.000000'])
  seriesFields.bubbleSize.set(series!, new CDataSource({ cache: NumberCache.of([4, 1, 0]) }))
  const [greatest = 0, smallest = 0, none] = radii()
  // Sizes 4 and 1 give radii in the ratio 2 to 1, and squaring this gives the ratio of the areas.
  // The bubble of size 0 has no label, hence NaN.
  expect([(greatest / smallest) ** 2, none]).toEqual([expect.closeTo(4, 6), NaN])
})
