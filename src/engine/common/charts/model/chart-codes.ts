/**
 * Codes of charts. Their names are those of published XML and JSON files. Their numbers are used in this program's
 * binary formats. They are the positions of the names in alphabetical order, unless a comment says otherwise.
 */

// Plots

export const BarDirection = { bar: 0, col: 1 } as const
export type BarDirection = (typeof BarDirection)[keyof typeof BarDirection]

/** Arrangement of the series in a plot. `clustered` is only used for columns and bars. */
export const ChartGrouping = { clustered: 0, percentStacked: 1, stacked: 2, standard: 3 } as const
export type ChartGrouping = (typeof ChartGrouping)[keyof typeof ChartGrouping]

export const BarShape = { box: 0, cone: 1, coneToMax: 2, cylinder: 3, pyramid: 4, pyramidToMax: 5 } as const
export type BarShape = (typeof BarShape)[keyof typeof BarShape]

export const ScatterStyle = { line: 0, lineMarker: 1, marker: 2, none: 3, smooth: 4, smoothMarker: 5 } as const
export type ScatterStyle = (typeof ScatterStyle)[keyof typeof ScatterStyle]

export const RadarStyle = { filled: 0, marker: 1, standard: 2 } as const
export type RadarStyle = (typeof RadarStyle)[keyof typeof RadarStyle]

export const OfPieType = { bar: 0, pie: 1 } as const
export type OfPieType = (typeof OfPieType)[keyof typeof OfPieType]

/** Rule that selects the points for the second plot of a pie chart with two plots. */
export const SplitType = { auto: 0, cust: 1, percent: 2, pos: 3, val: 4 } as const
export type SplitType = (typeof SplitType)[keyof typeof SplitType]

export const BubbleSizeMeaning = { area: 0, w: 1 } as const
export type BubbleSizeMeaning = (typeof BubbleSizeMeaning)[keyof typeof BubbleSizeMeaning]

/** How a line continues where a value is missing. */
export const DisplayBlanksAs = { gap: 0, span: 1, zero: 2 } as const
export type DisplayBlanksAs = (typeof DisplayBlanksAs)[keyof typeof DisplayBlanksAs]

// Series

export const MarkerSymbol = {
  circle: 0,
  dash: 1,
  diamond: 2,
  dot: 3,
  none: 4,
  picture: 5,
  plus: 6,
  square: 7,
  star: 8,
  triangle: 9,
  x: 10,
} as const
export type MarkerSymbol = (typeof MarkerSymbol)[keyof typeof MarkerSymbol]

export const PictureFormat = { stack: 0, stackScale: 1, stretch: 2 } as const
export type PictureFormat = (typeof PictureFormat)[keyof typeof PictureFormat]

export const LabelPosition = {
  b: 0,
  bestFit: 1,
  ctr: 2,
  inBase: 3,
  inEnd: 4,
  l: 5,
  outEnd: 6,
  r: 7,
  t: 8,
} as const
export type LabelPosition = (typeof LabelPosition)[keyof typeof LabelPosition]

export const TrendlineType = { exp: 0, linear: 1, log: 2, movingAvg: 3, poly: 4, power: 5 } as const
export type TrendlineType = (typeof TrendlineType)[keyof typeof TrendlineType]

export const ErrorBarType = { both: 0, minus: 1, plus: 2 } as const
export type ErrorBarType = (typeof ErrorBarType)[keyof typeof ErrorBarType]

export const ErrorBarDirection = { x: 0, y: 1 } as const
export type ErrorBarDirection = (typeof ErrorBarDirection)[keyof typeof ErrorBarDirection]

export const ErrorValueType = { cust: 0, fixedVal: 1, percentage: 2, stdDev: 3, stdErr: 4 } as const
export type ErrorValueType = (typeof ErrorValueType)[keyof typeof ErrorValueType]

// Axes

export const AxisPosition = { b: 0, l: 1, r: 2, t: 3 } as const
export type AxisPosition = (typeof AxisPosition)[keyof typeof AxisPosition]

/** Position on an axis at which another axis crosses it. */
export const AxisCrosses = { autoZero: 0, max: 1, min: 2 } as const
export type AxisCrosses = (typeof AxisCrosses)[keyof typeof AxisCrosses]

/** Whether categories are between the tick marks or on them. */
export const CrossBetween = { between: 0, midCat: 1 } as const
export type CrossBetween = (typeof CrossBetween)[keyof typeof CrossBetween]

export const AxisOrientation = { maxMin: 0, minMax: 1 } as const
export type AxisOrientation = (typeof AxisOrientation)[keyof typeof AxisOrientation]

export const TickMark = { cross: 0, in: 1, none: 2, out: 3 } as const
export type TickMark = (typeof TickMark)[keyof typeof TickMark]

export const TickLabelPosition = { high: 0, low: 1, nextTo: 2, none: 3 } as const
export type TickLabelPosition = (typeof TickLabelPosition)[keyof typeof TickLabelPosition]

export const LabelAlignment = { ctr: 0, l: 1, r: 2 } as const
export type LabelAlignment = (typeof LabelAlignment)[keyof typeof LabelAlignment]

export const TimeUnit = { days: 0, months: 1, years: 2 } as const
export type TimeUnit = (typeof TimeUnit)[keyof typeof TimeUnit]

export const BuiltInUnit = {
  billions: 0,
  custom: 1,
  hundredMillions: 2,
  hundredThousands: 3,
  hundreds: 4,
  millions: 5,
  none: 6,
  tenMillions: 7,
  tenThousands: 8,
  thousands: 9,
  trillions: 10,
} as const
export type BuiltInUnit = (typeof BuiltInUnit)[keyof typeof BuiltInUnit]

// Places and pages

export const LegendPosition = { b: 0, l: 1, r: 2, t: 3, tr: 4 } as const
export type LegendPosition = (typeof LegendPosition)[keyof typeof LegendPosition]

export const LayoutMode = { edge: 0, factor: 1 } as const
export type LayoutMode = (typeof LayoutMode)[keyof typeof LayoutMode]

export const LayoutTarget = { inner: 0, outer: 1 } as const
export type LayoutTarget = (typeof LayoutTarget)[keyof typeof LayoutTarget]

/** Page orientations, numbered in the order in which the file format lists them. */
export const PageOrientation = { default: 0, portrait: 1, landscape: 2 } as const
export type PageOrientation = (typeof PageOrientation)[keyof typeof PageOrientation]

// Extended charts

/** Types of series in extended charts. */
export const ChartExLayout = {
  boxWhisker: 0,
  clusteredColumn: 1,
  funnel: 2,
  paretoLine: 3,
  regionMap: 4,
  sunburst: 5,
  treemap: 6,
  waterfall: 7,
} as const
export type ChartExLayout = (typeof ChartExLayout)[keyof typeof ChartExLayout]

/** Meanings of a data dimension in an extended chart: texts or numbers that belong to the points. */
export const DataDimension = {
  cat: 0,
  colorStr: 1,
  colorVal: 2,
  entityId: 3,
  size: 4,
  val: 5,
  x: 6,
  y: 7,
} as const
export type DataDimension = (typeof DataDimension)[keyof typeof DataDimension]

export const FormulaDirection = { col: 0, row: 1 } as const
export type FormulaDirection = (typeof FormulaDirection)[keyof typeof FormulaDirection]

export const ParentLabelLayout = { banner: 0, none: 1, overlapping: 2 } as const
export type ParentLabelLayout = (typeof ParentLabelLayout)[keyof typeof ParentLabelLayout]

export const RegionLabelLayout = { bestFitOnly: 0, none: 1, showAll: 2 } as const
export type RegionLabelLayout = (typeof RegionLabelLayout)[keyof typeof RegionLabelLayout]

/** Side on which an interval includes its end value. With `l`, a value between two bins belongs to the right one. */
export const IntervalClosedSide = { l: 0, r: 1 } as const
export type IntervalClosedSide = (typeof IntervalClosedSide)[keyof typeof IntervalClosedSide]

/** Ways to calculate quartiles, numbered in the order in which the file format lists them. */
export const QuartileMethod = { inclusive: 0, exclusive: 1 } as const
export type QuartileMethod = (typeof QuartileMethod)[keyof typeof QuartileMethod]

/** Alignment of titles and legends along their side of an extended chart. */
export const SideAlignment = { ctr: 0, max: 1, min: 2 } as const
export type SideAlignment = (typeof SideAlignment)[keyof typeof SideAlignment]

// Options on screens, numbered in the order in which they are shown

export const TitleChoice = { none: 0, noOverlay: 1, overlay: 2 } as const
export type TitleChoice = (typeof TitleChoice)[keyof typeof TitleChoice]

export const LegendChoice = {
  none: 0,
  left: 1,
  top: 2,
  right: 3,
  bottom: 4,
  topRight: 5,
  leftOverlay: 6,
  rightOverlay: 7,
  /** A position that the user has chosen by moving the legend. */
  layout: 8,
} as const
export type LegendChoice = (typeof LegendChoice)[keyof typeof LegendChoice]

/** Ways to show the title of an axis. Only titles of vertical axes can be rotated. */
export const AxisTitleChoice = { none: 0, shown: 1, turned: 2 } as const
export type AxisTitleChoice = (typeof AxisTitleChoice)[keyof typeof AxisTitleChoice]

export const GridlinesChoice = { none: 0, major: 1, minor: 2, both: 3 } as const
export type GridlinesChoice = (typeof GridlinesChoice)[keyof typeof GridlinesChoice]

/** Rules for the position at which an axis is crossed. The first three have the same numbers as in `AxisCrosses`. */
export const CrossingRule = { auto: 0, maxValue: 1, minValue: 2, value: 3 } as const
export type CrossingRule = (typeof CrossingRule)[keyof typeof CrossingRule]
