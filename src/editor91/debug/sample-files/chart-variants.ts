/** Sample charts that have more than a type: trendlines, shapes of columns, 3-D areas and sizes of bubbles. */
import {
  AxisOrientation,
  BarShape,
  ChartGrouping,
  LabelPosition,
  TrendlineType,
} from '../../../engine/common/charts/model/chart-codes'
import type { CChartDrawing } from '../../../engine/common/charts/model/chart-drawing'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { axisFields } from '../../../engine/common/charts/model/parts/axes'
import { chartModelFields } from '../../../engine/common/charts/model/parts/chart-model'
import { CDataLabel, CDataLabels, CDataLabelsProps } from '../../../engine/common/charts/model/parts/data-labels'
import { plotFields } from '../../../engine/common/charts/model/parts/plots'
import { CAxisScaling, CDataSource, textSource } from '../../../engine/common/charts/model/parts/records'
import { seriesFields } from '../../../engine/common/charts/model/parts/series'
import { CChartTitle } from '../../../engine/common/charts/model/parts/title'
import { CChartTrendline, CChartTrendlineProps } from '../../../engine/common/charts/model/parts/trendline'
import { addTrendlines } from '../../../engine/common/charts/model/data/series-operations'
import { CChartSeriesData } from '../../../engine/common/charts/model/data/series-data'
import { NumberCache, TextCache } from '../../../engine/common/charts/model/data/value-cache'
import { completeThreeD, views } from '../../../engine/common/charts/model/view-3d'

export interface ChartVariant {
  readonly name: string
  readonly type: ChartType
  /** Values of the chart. Undefined if the usual sample values are sufficient. */
  readonly data?: readonly CChartSeriesData[]
  readonly change?: (chart: CChartDrawing) => void
}

/**
 * Makes a single series in which numbers take the place of category names. Position pairs the two
 * lists: the third value belongs to the third number in `across`. Their lengths aren't compared,
 * and the histogram below passes 200 values with only 11 numbers across.
 */
const numbersAlong = (across: readonly number[], values: readonly number[]): readonly CChartSeriesData[] => [
  new CChartSeriesData({
    categories: new CDataSource({ cache: NumberCache.of(across) }),
    values: new CDataSource({ cache: NumberCache.of(values) }),
  }),
]

/**
 * Returns a series whose categories have several levels of names, the innermost first. "-" continues the name before
 * it.
 */
function named(values: readonly number[], ...levels: readonly string[]): readonly CChartSeriesData[] {
  // The index is taken before "-" is dropped, so gaps stay in the cache: "Fruit - - Wood - Corn -"
  // gives Fruit at 0, Wood at 3 and Corn at 5. Spaces separate the names, so a name can't contain
  // one.
  const caches = levels.map(level =>
    TextCache.from(level.split(' ').flatMap((value, index) => (value === '-' ? [] : [{ index, value }]))),
  )
  // A single level goes into the source as a plain cache, several as a list of caches. Without any
  // level, an empty cache takes the place of the names.
  const [first = new TextCache([])] = caches
  return [
    new CChartSeriesData({
      name: textSource('Harvest'),
      categories: new CDataSource({ cache: caches.length > 1 ? caches : first }),
      values: new CDataSource({ cache: NumberCache.of(values) }),
    }),
  ]
}

/**
 * A grid of 16 by 16 heights, one series for each row. Sine and cosine stay between -1 and 1, so
 * heights stay between 1 and 9. The first row is flat at 5, because the sine of 0 is 0.
 */
const hills = Array.from({ length: 16 }, (_, row) => {
  const heights = Array.from({ length: 16 }, (_value, column) => 4 * Math.sin(row / 3) * Math.cos(column / 3) + 5)
  return new CChartSeriesData({
    name: textSource(`Row ${row + 1}`),
    values: new CDataSource({ cache: NumberCache.of(heights) }),
  })
})

/**
 * Two series with values on both sides of zero, the second twice as large: North has 4, -3, 2, -5
 * and South 8, -6, 4, -10. `named` calls every series "Harvest", so a copy gets the right name
 * afterwards.
 */
const bothSides = ['North', 'South'].flatMap((name, index) =>
  named(
    [4, -3, 2, -5].map(value => value * (index + 1)),
    'Spring Summer Autumn Winter',
  ).map(data => Object.assign(data.copy(), { name: textSource(name) })),
)

/**
 * Each axis gets a title object of its own, but only value axes get the new orientation. The
 * scaling is replaced as a whole, so limits set on it before don't survive.
 */
const withTitles =
  (orientation: AxisOrientation) =>
  ({ plotArea }: CChartDrawing): void => {
    for (const axis of plotArea?.axes ?? []) {
      axisFields.title.set(axis, new CChartTitle())
      if (axis.axisKind === 'value') axisFields.scaling.set(axis, new CAxisScaling({ orientation }))
    }
  }

/**
 * Only pie plots get a position for their labels. For the others it stays undefined, which leaves
 * the choice to the chart.
 */
const withLabels = ({ plotArea }: CChartDrawing): void => {
  for (const plot of plotArea?.plots ?? []) {
    const dLblPos = plot.plotKind === 'pie' ? LabelPosition.outEnd : undefined
    plotFields.dLbls.set(plot, new CDataLabels(new CDataLabelsProps({ showVal: true, dLblPos })))
  }
}

/**
 * The innermost level comes first, as `named` expects. Both strings have seven entries, one for
 * each value in `harvest`. Fruit covers Apple, Pear and Plum, so its branch holds 42 + 18 + 9 =
 * 69, Wood holds 45 and Corn 44.
 */
const fruits = ['Apple Pear Plum Oak Beech Wheat Rye', 'Fruit - - Wood - Corn -'] as const
const harvest = [42, 18, 9, 25, 20, 30, 14]

/**
 * These numbers pair with `scattered` by position, 10 with 8.04 and 8 with 6.95. They aren't in
 * ascending order, and sorting one list alone would break the pairs. All are above zero, which the
 * power and logarithm functions need.
 */
const x = [10, 8, 13, 9, 11, 14, 6, 4, 12, 7, 5]
const scattered = [8.04, 6.95, 7.58, 8.81, 8.33, 9.96, 7.24, 4.26, 10.84, 4.82, 5.68]

/**
 * Returns a change that adds a trendline to the first series of the first plot and leaves other
 * series alone. A chart without series stays as it is. The label is created within the inner
 * function, so each chart gets its own, and it comes after `props`, so a label given there has no
 * effect.
 */
function trend(props: Partial<CChartTrendlineProps>): (chart: CChartDrawing) => void {
  return chart => {
    const [series] = chart.plotArea?.plots[0]?.series ?? []
    const trendlineLbl = new CDataLabel()
    if (series) addTrendlines(series, [new CChartTrendline(new CChartTrendlineProps({ ...props, trendlineLbl }))])
  }
}

/**
 * The shape is set on the plots and not on single series, so one call covers all columns or bars
 * of the chart.
 */
const shaped =
  (shape: BarShape) =>
  ({ plotArea }: CChartDrawing): void => {
    for (const plot of plotArea?.plots ?? []) plotFields.shape.set(plot, shape)
  }

/**
 * Turns a flat area chart into one with depth. `completeThreeD` comes last, when grouping, the 3-D
 * flag and the view are already set. A drawing without a chart model keeps only the changes to its
 * plots.
 */
const threeDAreas =
  (grouping: ChartGrouping) =>
  ({ chart, plotArea }: CChartDrawing): void => {
    for (const plot of plotArea?.plots ?? []) {
      plotFields.grouping.set(plot, grouping)
      plotFields.b3D.set(plot, true)
    }
    if (!chart) return
    chartModelFields.view3D.set(chart, views.withDepth)
    completeThreeD(chart)
  }

/**
 * Most trend samples use values that lie exactly on a curve of the kind to be found, so a wrong
 * fit is easy to see. At 10 the polynomial one has (10 - 8) ** 2 = 4, and at 4 the power one has
 * 100 * 4 ** -1.5 = 12.5. The values for the histogram come from fixed waves instead of random
 * numbers, so they are the same on every run and stay between 29 and 71.
 */
export const chartVariants: readonly ChartVariant[] = [
  { name: 'linear trend', type: ChartType.scatter, data: numbersAlong(x, scattered), change: trend({}) },
  {
    name: 'exponential trend',
    type: ChartType.scatter,
    data: numbersAlong(
      x,
      x.map(at => 2 * Math.exp(at / 4)),
    ),
    change: trend({ trendlineType: TrendlineType.exp }),
  },
  {
    name: 'polynomial trend',
    type: ChartType.scatter,
    data: numbersAlong(
      x,
      x.map(at => (at - 8) ** 2),
    ),
    change: trend({ trendlineType: TrendlineType.poly, order: 2, forward: 2 }),
  },
  {
    name: 'logarithmic trend of columns',
    type: ChartType.columnClustered,
    change: trend({ trendlineType: TrendlineType.log, forward: 0.5, backward: 0.5 }),
  },
  {
    name: 'power trend',
    type: ChartType.scatter,
    data: numbersAlong(
      x,
      x.map(at => 100 * at ** -1.5),
    ),
    change: trend({ trendlineType: TrendlineType.power }),
  },
  {
    name: 'trend without a label of its own',
    type: ChartType.scatter,
    data: numbersAlong(x, scattered),
    // Doesn't use `trend`, since that adds a label object to every trendline. Here only the flag
    // for showing the equation is set.
    change: ({ plotArea }) => {
      const [series] = plotArea?.plots[0]?.series ?? []
      if (series) addTrendlines(series, [new CChartTrendline(new CChartTrendlineProps({ dispEq: true }))])
    },
  },
  { name: 'moving average', type: ChartType.line, change: trend({ trendlineType: TrendlineType.movingAvg }) },
  { name: 'cylinders', type: ChartType.columnStacked3D, change: shaped(BarShape.cylinder) },
  { name: 'cones', type: ChartType.columnClustered3D, change: shaped(BarShape.cone) },
  { name: 'pyramids in stacks', type: ChartType.columnStacked3D, change: shaped(BarShape.pyramid) },
  { name: 'cones to the greatest value', type: ChartType.barClustered3D, change: shaped(BarShape.coneToMax) },
  { name: 'areas in space', type: ChartType.area, change: threeDAreas(ChartGrouping.standard) },
  { name: 'stacked areas in space', type: ChartType.area, change: threeDAreas(ChartGrouping.stacked) },
  {
    name: 'sizes of bubbles',
    type: ChartType.bubble,
    // Sizes are a separate source beside the values, so they are set on each series after the
    // chart exists. All series get the same four sizes, matched to their points by position.
    change: ({ plotArea }) => {
      for (const series of plotArea?.plots[0]?.series ?? []) {
        seriesFields.bubbleSize.set(series, new CDataSource({ cache: NumberCache.of([1, 4, 9, 2]) }))
      }
    },
  },
  {
    name: 'many numbers in bins',
    type: ChartType.histogram,
    data: numbersAlong(
      x,
      Array.from({ length: 200 }, (_, index) => 50 + 12 * Math.sin(index * 1.7) + 9 * Math.cos(index * 0.9)),
    ),
  },
  {
    name: 'boxes of groups',
    type: ChartType.boxWhisker,
    data: [
      ...named([4, 5, 6, 7, 8, 16, 2, 3, 5, 9, 10, 11], 'a a a a a a b b b b b b'),
      ...named([3, 4, 6, 6, 7, 9, 4, 8, 9, 12, 13, 14], 'a a a a a a b b b b b b'),
    ],
  },
  { name: 'up and down', type: ChartType.waterfall, data: named([20, 8, -12, 5, -16], 'Start May June July August') },
  { name: 'branches as cells', type: ChartType.treemap, data: named(harvest, ...fruits) },
  { name: 'branches as rings', type: ChartType.sunburst, data: named(harvest, ...fruits) },
  { name: 'hills', type: ChartType.surface, data: hills },
  { name: 'hills from above', type: ChartType.contour, data: hills },
  { name: 'hills as a net', type: ChartType.surfaceWireframe, data: hills },
  { name: 'columns to both sides', type: ChartType.columnClustered3D, data: bothSides },
  { name: 'bars to both sides', type: ChartType.barStacked3D, data: bothSides },
  { name: 'columns from above', type: ChartType.columnStandard3D, change: withTitles(AxisOrientation.maxMin) },
  { name: 'bars from the right', type: ChartType.barClustered3D, change: withTitles(AxisOrientation.maxMin) },
  { name: 'numbers on columns', type: ChartType.columnStacked3D, change: withLabels },
  { name: 'numbers beside a disc', type: ChartType.pie3D, change: withLabels },
]
