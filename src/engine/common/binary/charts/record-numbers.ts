/**
 * Numbers of chart records in files. The same number has a different meaning in each kind of record. Files of other
 * programs contain some of them, so they must never change.
 */

/** Number of the value in a record that holds only one. */
export const theValue = 0

// The chart as a whole

/** Numbers that ordinary and extended charts share. */
const workbookNumbers = { workbook: 16, path: 19, workbookPackage: 20, referenceData: 132 } as const

/**
 * Numbers 13 and 15 have no field here. A new field also has to avoid 16, 19, 20 and 132, which
 * come from `workbookNumbers`, because the compiler doesn't notice when two fields have the same
 * number.
 */
export const chartSpaceNumbers = {
  ...workbookNumbers,
  date1904: 0,
  lang: 1,
  roundedCorners: 2,
  style: 3,
  clrMapOvr: 4,
  pivotSource: 5,
  protection: 6,
  chart: 7,
  spPr: 8,
  txPr: 9,
  externalData: 10,
  printSettings: 11,
  userShapes: 12,
  themeOverride: 14,
  chartStyle: 17,
  chartColors: 18,
} as const

/**
 * Apart from the shared numbers, just `chartStyle` and `chartColors` agree with ordinary charts.
 * `chart` is 1 here and 7 there, `spPr` 2 instead of 8, so a reader has to know which kind of
 * chart it has before it reads the first record.
 */
export const extendedSpaceNumbers = {
  ...workbookNumbers,
  chartData: 0,
  chart: 1,
  spPr: 2,
  txPr: 3,
  clrMapOvr: 4,
  chartStyle: 17,
  chartColors: 18,
} as const

/**
 * The model also has a field `flatView`, which gets no number of its own: a flat chart keeps its
 * 3-D view under 3, the number of `view3D`.
 */
export const chartNumbers = {
  title: 0,
  autoTitleDeleted: 1,
  pivotFmts: 2,
  view3D: 3,
  floor: 4,
  sideWall: 5,
  backWall: 6,
  plotArea: 7,
  legend: 8,
  plotVisOnly: 9,
  dispBlanksAs: 10,
  showDLblsOverMax: 11,
} as const

/**
 * Title and plot area have other numbers than in `chartNumbers`, where the title is 0 and the plot
 * area 7. Fields that extended charts don't store are listed in `leftOut` in the test of saved
 * fields.
 */
export const extendedChartNumbers = { plotArea: 0, title: 1, legend: 2 } as const

export const pivotFormatNumbers = { idx: 0, spPr: 1, txPr: 2, marker: 3, dLbl: 4 } as const
export const viewNumbers = { rotX: 0, hPercent: 1, rotY: 2, depthPercent: 3, rAngAx: 4, perspective: 5 } as const
export const wallNumbers = { thickness: 0, spPr: 1, pictureOptions: 2 } as const
export const dataTableNumbers = {
  showHorzBorder: 0,
  showVertBorder: 1,
  showOutline: 2,
  showKeys: 3,
  spPr: 4,
  txPr: 5,
} as const
export const protectionNumbers = { chartObject: 0, data: 1, formatting: 2, selection: 3, userInterface: 4 } as const
export const pivotSourceNumbers = { name: 0, fmtId: 1 } as const
export const externalDataNumbers = { autoUpdate: 0, id: 1 } as const
export const referenceDataNumbers = { fileKey: 0, instanceId: 1 } as const

/**
 * Number 5 has no field, and in legends the same holds for 6. `align` follows after the gap in
 * both tables.
 */
export const titleNumbers = { tx: 0, layout: 1, overlay: 2, spPr: 3, txPr: 4, align: 6 } as const
export const legendNumbers = {
  legendPos: 0,
  legendEntry: 1,
  layout: 2,
  overlay: 3,
  spPr: 4,
  txPr: 5,
  align: 7,
} as const
export const legendEntryNumbers = { idx: 0, delete: 1, txPr: 2 } as const
export const manualLayoutNumbers = {
  layoutTarget: 0,
  xMode: 1,
  yMode: 2,
  wMode: 3,
  hMode: 4,
  x: 5,
  y: 6,
  w: 7,
  h: 8,
} as const

// Printing

export const printSettingsNumbers = { headerFooter: 0, pageMargins: 1, pageSetup: 2 } as const
/**
 * Used as it is in the print settings, without forms of its own, whereas `pageSetupNumbers` is
 * combined with a form for paper lengths.
 */
export const headerFooterNumbers = {
  oddHeader: 0,
  oddFooter: 1,
  evenHeader: 2,
  evenFooter: 3,
  firstHeader: 4,
  firstFooter: 5,
  alignWithMargins: 6,
  differentOddEven: 7,
  differentFirst: 8,
} as const
export const pageMarginNumbers = { l: 0, r: 1, t: 2, b: 3, header: 4, footer: 5 } as const
/**
 * `paperHeight` and `paperWidth` are stored as text with a unit but are mm in the model. "11in" is
 * read as 11 * 25.4 = 279.4 and saved again as "279.4mm".
 */
export const pageSetupNumbers = {
  paperSize: 0,
  paperHeight: 1,
  paperWidth: 2,
  firstPageNumber: 3,
  orientation: 4,
  blackAndWhite: 5,
  draft: 6,
  useFirstPageNumb: 7,
  horizontalDpi: 8,
  verticalDpi: 9,
  copies: 10,
} as const

// Drawings on top of the chart

export const AnchorKind = { Relative: 0, Absolute: 1 } as const
export const anchorNumbers = { from: 0, to: 1, ext: 2, object: 3 } as const
export const pointNumbers = { x: 0, y: 1 } as const

// Styles

export const chartStyleNumbers = { id: 0, entries: 1, markerLayout: 2 } as const
export const styleEntryNumbers = {
  type: 0,
  lnRef: 1,
  fillRef: 2,
  effectRef: 3,
  fontRef: 4,
  defRPr: 5,
  bodyPr: 6,
  spPr: 7,
  lineWidthScale: 8,
} as const
export const markerLayoutNumbers = { symbol: 0, size: 1 } as const
export const chartColorNumbers = { id: 0, method: 1, colors: 2, variations: 3 } as const

// The plot area

export const PlotAreaRecord = { Layout: 0, DataTable: 21, ShapeProps: 22 } as const

/**
 * Plots, axes and the parts in `PlotAreaRecord` lie side by side in the record of the plot area,
 * so the three tables share one range: 0 for the layout, 1 to 16 for plots, 17 to 20 for axes, 21
 * and 22 for the rest. A number used twice would be read with the form of a plot first, then with
 * that of an axis.
 */
export const PlotRecord = {
  Area: 1,
  ThreeDArea: 2,
  Line: 3,
  ThreeDLine: 4,
  Stock: 5,
  Radar: 6,
  Scatter: 7,
  Pie: 8,
  ThreeDPie: 9,
  Doughnut: 10,
  Bar: 11,
  ThreeDBar: 12,
  OfPie: 13,
  /** A surface chart seen from above. */
  Contour: 14,
  Surface: 15,
  Bubble: 16,
} as const

/**
 * The keys have to be the values of `axisKind`. The plot area uses them to find the number when
 * writing, and goes through them to build its lookup for reading.
 */
export const AxisRecord = { value: 17, category: 18, date: 19, series: 20 } as const

/**
 * Start of the area and line tables. `axId` is not part of it, because its number differs: 5 for
 * flat areas, 6 for both 3-D kinds and 9 for flat lines. In the two 3-D tables 5 has no field.
 */
const areaNumbers = { grouping: 0, varyColors: 1, ser: 2, dLbls: 3, dropLines: 4 } as const
/**
 * Shared by pies and doughnuts. Their flat forms add `firstSliceAng` as 3, which a 3-D pie doesn't
 * have.
 */
const sliceNumbers = { varyColors: 0, ser: 1, dLbls: 2 } as const

/**
 * The keys are the `form` names that `plotOf` takes. A number means nothing without its table: 5
 * is `axId` in stock plots, `hiLowLines` in flat line plots and `gapWidth` in bar plots. A field
 * without a number is not saved in that form, such as `overlap` in 3-D bars. The test of saved
 * fields accepts this as long as the flat or the 3-D form of the plot keeps the field.
 */
export const plotNumbers = {
  area: { ...areaNumbers, axId: 5 },
  threeDArea: { ...areaNumbers, axId: 6 },
  line: { ...areaNumbers, hiLowLines: 5, upDownBars: 6, marker: 7, smooth: 8, axId: 9 },
  threeDLine: { ...areaNumbers, axId: 6 },
  stock: { ser: 0, dLbls: 1, dropLines: 2, hiLowLines: 3, upDownBars: 4, axId: 5 },
  radar: { radarStyle: 0, varyColors: 1, ser: 2, dLbls: 3, axId: 4 },
  scatter: { scatterStyle: 0, varyColors: 1, ser: 2, dLbls: 3, axId: 4 },
  pie: { ...sliceNumbers, firstSliceAng: 3 },
  threeDPie: sliceNumbers,
  doughnut: { ...sliceNumbers, firstSliceAng: 3, holeSize: 4 },
  bar: {
    barDir: 0,
    grouping: 1,
    varyColors: 2,
    ser: 3,
    dLbls: 4,
    gapWidth: 5,
    overlap: 6,
    serLines: 7,
    axId: 8,
  },
  threeDBar: {
    barDir: 0,
    grouping: 1,
    varyColors: 2,
    ser: 3,
    dLbls: 4,
    gapWidth: 5,
    gapDepth: 6,
    shape: 7,
    axId: 8,
  },
  ofPie: {
    ofPieType: 0,
    varyColors: 1,
    ser: 2,
    dLbls: 3,
    gapWidth: 4,
    splitType: 5,
    splitPos: 6,
    custSplit: 7,
    secondPieSize: 8,
    serLines: 9,
  },
  surface: { wireframe: 0, ser: 1, bandFmts: 2, axId: 3 },
  bubble: {
    varyColors: 0,
    ser: 1,
    dLbls: 2,
    bubble3D: 3,
    bubbleScale: 4,
    showNegBubbles: 5,
    sizeRepresents: 6,
    axId: 7,
  },
} as const

export const upDownBarNumbers = { gapWidth: 0, upBars: 1, downBars: 2 } as const
export const bandFormatNumbers = { idx: 0, spPr: 1 } as const

// Series

const everySeries = { idx: 0, order: 1, tx: 2, spPr: 3, extension: 130 } as const

/**
 * Tables by kind of series, not by kind of plot: stock plots use `line`, while doughnuts and
 * `ofPie` use `pie`. Beyond `everySeries` the numbers part: 4 is `invertIfNegative` for bars,
 * `marker` for lines and `cat` for surfaces. Scatter series have `xVal` and `yVal` where line
 * series have `cat` and `val`, at 9 and 10.
 */
export const seriesNumbers = {
  bar: {
    ...everySeries,
    invertIfNegative: 4,
    pictureOptions: 5,
    dPt: 6,
    dLbls: 7,
    trendlines: 8,
    errBars: 9,
    cat: 10,
    val: 11,
    shape: 12,
  },
  line: {
    ...everySeries,
    marker: 4,
    dPt: 5,
    dLbls: 6,
    trendlines: 7,
    errBars: 8,
    cat: 9,
    val: 10,
    smooth: 11,
  },
  scatter: {
    ...everySeries,
    marker: 4,
    dPt: 5,
    dLbls: 6,
    trendlines: 7,
    errBars: 8,
    xVal: 9,
    yVal: 10,
    smooth: 11,
  },
  bubble: {
    ...everySeries,
    invertIfNegative: 4,
    dPt: 5,
    dLbls: 6,
    trendlines: 7,
    errBars: 8,
    xVal: 9,
    yVal: 10,
    bubbleSize: 11,
    bubble3D: 12,
  },
  pie: { ...everySeries, explosion: 4, dPt: 5, dLbls: 6, cat: 7, val: 8 },
  radar: { ...everySeries, marker: 4, dPt: 5, dLbls: 6, cat: 7, val: 8 },
  area: {
    ...everySeries,
    pictureOptions: 4,
    dPt: 5,
    dLbls: 6,
    trendlines: 7,
    errBars: 8,
    cat: 9,
    val: 10,
  },
  surface: { ...everySeries, cat: 4, val: 5 },
} as const

export const seriesExtensionNumbers = { datalabelsRange: 0 } as const

/**
 * One table serves the points of every kind of ordinary series. Points of extended charts have
 * `extendedPointNumbers`, where 1 is `spPr` and not `invertIfNegative`.
 */
export const dataPointNumbers = {
  idx: 0,
  invertIfNegative: 1,
  marker: 2,
  bubble3D: 3,
  explosion: 4,
  spPr: 5,
  pictureOptions: 6,
} as const
export const markerNumbers = { symbol: 0, size: 1, spPr: 2 } as const
export const pictureOptionNumbers = {
  applyToFront: 0,
  applyToSides: 1,
  applyToEnd: 2,
  pictureFormat: 3,
  pictureStackUnit: 4,
} as const

export const trendlineNumbers = {
  name: 0,
  spPr: 1,
  trendlineType: 2,
  order: 3,
  period: 4,
  forward: 5,
  backward: 6,
  intercept: 7,
  dispRSqr: 8,
  dispEq: 9,
  trendlineLbl: 10,
} as const
export const trendlineLabelNumbers = { layout: 0, tx: 1, numFmt: 2, spPr: 3, txPr: 4 } as const

export const errorBarNumbers = {
  errDir: 0,
  errBarType: 1,
  errValType: 2,
  noEndCap: 3,
  plus: 4,
  minus: 5,
  val: 6,
  spPr: 7,
} as const

// Labels

export const dataLabelsNumbers = {
  dLbl: 0,
  dLblPos: 2,
  delete: 3,
  leaderLines: 4,
  numFmt: 5,
  separator: 6,
  showBubbleSize: 7,
  showCatName: 8,
  showLeaderLines: 9,
  showLegendKey: 10,
  showPercent: 11,
  showSerName: 12,
  showVal: 13,
  spPr: 14,
  txPr: 15,
  extension: 129,
} as const

/**
 * Close to `dataLabelsNumbers`, but not a part of it that could be shared. 0 is the index here and
 * a single label there, 4 is `layout` instead of `leaderLines`, and without `showLeaderLines` the
 * numbers from `showLegendKey` to `spPr` are one lower. Number 1 has no field in either table.
 */
export const dataLabelNumbers = {
  idx: 0,
  dLblPos: 2,
  delete: 3,
  layout: 4,
  numFmt: 5,
  separator: 6,
  showBubbleSize: 7,
  showCatName: 8,
  showLegendKey: 9,
  showPercent: 10,
  showSerName: 11,
  showVal: 12,
  spPr: 13,
  tx: 14,
  txPr: 15,
  extension: 129,
} as const

export const labelExtensionNumbers = { showDataLabelsRange: 26 } as const
export const labelTextNumbers = { strRef: 0, rich: 1 } as const
export const numberFormatNumbers = { formatCode: 0, sourceLinked: 1 } as const

// Data

export const CategoryRecord = {
  LevelReference: 0,
  NumberReference: 1,
  Numbers: 2,
  TextReference: 3,
  Texts: 4,
} as const
/**
 * Not the numbers of `CategoryRecord`, although both hold number references and numbers: there
 * these are 1 and 2, because 0 is taken by references with levels.
 */
export const ValueRecord = { NumberReference: 0, Numbers: 1 } as const
export const SeriesTextRecord = { TextReference: 0, Text: 1 } as const

/**
 * The cache of a text reference is 1, that of a number reference 2, so the two tables can't stand
 * in for each other.
 */
export const textReferenceNumbers = { f: 0, cache: 1 } as const
/** Number 1 is not read, but kept when the file is saved again. */
export const numberReferenceNumbers = { f: 0, cache: 2 } as const

/**
 * The format code takes 0 here, which moves count and point to 1 and 2. In `TextsRecord` they are
 * 0 and 1.
 */
export const NumbersRecord = { FormatCode: 0, Count: 1, Point: 2 } as const
export const TextsRecord = { Count: 0, Point: 1 } as const
export const LevelsRecord = { Count: 0, Level: 1 } as const
/**
 * Number of a point within a level. Unlike in `TextsRecord`, where a point is 1, it is 0 here, as
 * the count belongs to the levels as a whole.
 */
export const levelPoint = 0
export const PointRecord = { Value: 0, Index: 1, FormatCode: 2 } as const

// Axes

const everyAxis = {
  axId: 0,
  scaling: 1,
  delete: 2,
  axPos: 3,
  majorGridlines: 4,
  minorGridlines: 5,
  title: 6,
  numFmt: 7,
  majorTickMark: 8,
  minorTickMark: 9,
  tickLblPos: 10,
  spPr: 11,
  txPr: 12,
  crossAx: 13,
  crosses: 14,
  crossesAt: 15,
} as const

/**
 * The keys are those of `AxisRecord`. Numbers up to 15 mean the same for every axis, but later
 * ones don't: 17 is `lblAlgn` for category axes, `majorUnit` for value axes, `lblOffset` for date
 * axes and `tickMarkSkip` for series axes.
 */
export const axisNumbers = {
  category: {
    ...everyAxis,
    auto: 16,
    lblAlgn: 17,
    lblOffset: 18,
    tickLblSkip: 19,
    tickMarkSkip: 20,
    noMultiLvlLbl: 21,
  },
  value: { ...everyAxis, crossBetween: 16, majorUnit: 17, minorUnit: 18, dispUnits: 19 },
  date: {
    ...everyAxis,
    auto: 16,
    lblOffset: 17,
    baseTimeUnit: 18,
    majorUnit: 19,
    majorTimeUnit: 20,
    minorUnit: 21,
    minorTimeUnit: 22,
  },
  series: { ...everyAxis, tickLblSkip: 16, tickMarkSkip: 17 },
} as const

export const scalingNumbers = { logBase: 0, orientation: 1, max: 2, min: 3 } as const
export const displayUnitNumbers = { builtInUnit: 0, custUnit: 1, dispUnitsLbl: 2 } as const

// Extended charts

export const extendedPlotAreaNumbers = { plotAreaRegion: 0, axId: 1, spPr: 2 } as const
export const regionNumbers = { spPr: 0, series: 1 } as const

/**
 * There is no number for `crossAx`, because it results from the order of the axes. That order
 * therefore has to survive saving. The scaling has two numbers, one for categories and one for
 * values, where ordinary axes have one.
 */
export const extendedAxisNumbers = {
  axId: 0,
  hidden: 1,
  catScaling: 2,
  valScaling: 3,
  title: 4,
  units: 5,
  numFmt: 6,
  majorTickMarks: 7,
  minorTickMarks: 8,
  majorGridlines: 9,
  minorGridlines: 10,
  tickLabels: 11,
  txPr: 12,
  spPr: 13,
} as const

export const categoryScalingNumbers = { gapWidthAuto: 0, gapWidth: 1 } as const
/**
 * Each limit and unit takes two numbers, one for the value and one for whether it is automatic. So
 * `max` is 1 and `min` 3, unlike 2 and 3 in `scalingNumbers`.
 */
export const valueScalingNumbers = {
  maxAuto: 0,
  max: 1,
  minAuto: 2,
  min: 3,
  majorUnitAuto: 4,
  majorUnit: 5,
  minorUnitAuto: 6,
  minorUnit: 7,
} as const
/**
 * Lacks `custUnit`, which moves the label from 2 to 1 compared with `displayUnitNumbers`.
 */
export const extendedUnitNumbers = { builtInUnit: 0, dispUnitsLbl: 1 } as const

export const extendedSeriesNumbers = {
  dataPt: 0,
  dataLabels: 1,
  layoutPr: 2,
  tx: 3,
  axisId: 4,
  dataId: 5,
  spPr: 6,
  layoutId: 7,
  hidden: 8,
  ownerIdx: 9,
  formatIdx: 10,
  uniqueId: 11,
} as const
export const extendedPointNumbers = { idx: 0, spPr: 1 } as const
export const extendedTextNumbers = { f: 0, cache: 1 } as const

export const extendedLabelsNumbers = {
  pos: 0,
  numFmt: 1,
  txPr: 2,
  spPr: 3,
  visibility: 4,
  separator: 5,
  dataLabel: 6,
  dataLabelHidden: 7,
} as const
/**
 * The index in front moves all fields shared with `extendedLabelsNumbers` up by one: `pos` is 1
 * instead of 0, `separator` 6 instead of 5.
 */
export const extendedLabelNumbers = {
  idx: 0,
  pos: 1,
  numFmt: 2,
  txPr: 3,
  spPr: 4,
  visibility: 5,
  separator: 6,
} as const
export const labelVisibilityNumbers = { seriesName: 0, categoryName: 1, value: 2 } as const

export const seriesLayoutNumbers = {
  parentLabelLayout: 0,
  regionLabelLayout: 1,
  visibility: 2,
  aggregation: 3,
  binning: 4,
  geography: 5,
  statistics: 6,
} as const
export const elementVisibilityNumbers = {
  connectorLines: 0,
  meanLine: 1,
  meanMarker: 2,
  outliers: 3,
  nonoutliers: 4,
} as const
export const binningNumbers = {
  binSize: 0,
  binCount: 1,
  intervalClosed: 2,
  underflow: 3,
  underflowAuto: 4,
  overflow: 5,
  overflowAuto: 6,
} as const
export const statisticsNumbers = { quartileMethod: 0 } as const
/**
 * Extended charts store neither `legendEntry` nor `layout`, and the other fields have different
 * numbers than in `legendNumbers`: `legendPos` is 2 here and 0 there.
 */
export const extendedLegendNumbers = { txPr: 0, spPr: 1, legendPos: 2, align: 3, overlay: 4 } as const

/** Number 0 is not read, but kept when the file is saved again. */
export const extendedDataNumbers = { data: 1 } as const
export const dataBlockNumbers = { id: 0, numDim: 1, strDim: 2 } as const
export const dimensionNumbers = { type: 0, f: 1, dir: 2, levels: 3 } as const
/**
 * The name of a level is stored next to its points, so `dimensionNumbers` has no number for it.
 */
export const DataLevelRecord = { Count: 0, Point: 1, FormatCode: 2, Name: 3 } as const
