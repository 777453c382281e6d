/** Chart types that screens, settings, presets and scripts offer. Scripts use the names, all others the numbers. */
export const ChartType = {
  unknown: 0,

  columnClustered: 1,
  columnStacked: 2,
  columnPercent: 3,
  columnClustered3D: 4,
  columnStacked3D: 5,
  columnPercent3D: 6,
  /** Columns with one series behind the other. */
  columnStandard3D: 7,

  barClustered: 10,
  barStacked: 11,
  barPercent: 12,
  barClustered3D: 13,
  barStacked3D: 14,
  barPercent3D: 15,

  line: 20,
  lineStacked: 21,
  linePercent: 22,
  lineMarkers: 23,
  lineStackedMarkers: 24,
  linePercentMarkers: 25,
  line3D: 26,

  area: 30,
  areaStacked: 31,
  areaPercent: 32,

  pie: 40,
  pie3D: 41,
  doughnut: 42,
  /** Only found in files, like bubble charts and region maps. */
  ofPie: 43,

  /** Points without lines. The series contain the setting that hides the lines. */
  scatter: 50,
  scatterLine: 51,
  scatterLineMarker: 52,
  scatterMarker: 53,
  scatterNone: 54,
  scatterSmooth: 55,
  scatterSmoothMarker: 56,
  bubble: 57,

  stock: 60,

  surface: 70,
  surfaceWireframe: 71,
  /** A surface chart that is seen from above. */
  contour: 72,
  contourWireframe: 73,

  radar: 80,
  radarMarkers: 81,
  radarFilled: 82,

  comboColumnLine: 90,
  /** Columns and lines, with separate axes for the lines. */
  comboColumnLineSecondary: 91,
  comboAreaColumn: 92,
  comboCustom: 93,

  histogram: 100,
  pareto: 101,
  boxWhisker: 102,
  waterfall: 103,
  funnel: 104,
  treemap: 105,
  sunburst: 106,
  regionMap: 107,
} as const
export type ChartType = (typeof ChartType)[keyof typeof ChartType]
