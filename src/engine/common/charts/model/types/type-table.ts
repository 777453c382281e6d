/*
 * Defines chart types as data, in one table for types made of a single plot and another for
 * extended types, which are known by their layout. Both are read in two directions: by key to
 * build a chart of a given type, and by searching the values to recognise the type of an existing
 * chart. Combined types are in neither table and are listed in a set of their own, so a lookup of
 * one gives undefined.
 */
import { BarDirection, ChartExLayout, ChartGrouping, RadarStyle, ScatterStyle } from '../chart-codes'
import { ChartType } from './chart-type'
import type { CPlotProps, PlotKind } from '../parts/plots'

/** Kind and settings of a plot that define its chart type. */
export interface PlotType {
  readonly plot: PlotKind
  /**
   * A definition names only the settings that tell its type from others of the same kind. A
   * setting left out places no condition on a plot when getPlotType compares them.
   */
  readonly props: Partial<
    Pick<CPlotProps, 'barDir' | 'grouping' | 'marker' | 'scatterStyle' | 'radarStyle' | 'wireframe'>
  >
  /**
   * This flag and the ones below are true or missing, not false. getPlotType compares most of them
   * with ===, so a false on one side and a missing flag on the other would not match.
   */
  readonly isThreeD?: true
  /** Whether the series are arranged one behind the other. */
  readonly hasDepth?: true
  /** Whether the chart is seen from above. */
  readonly isFromAbove?: true
  /** Whether the lines of all series are hidden. */
  readonly hidesLines?: true
}

const { col, bar } = BarDirection
const { clustered, stacked, percentStacked, standard } = ChartGrouping

const bars = (barDir: BarDirection, grouping: ChartGrouping): PlotType => ({ plot: 'bar', props: { barDir, grouping } })
/**
 * Differs from the flat definition only by the flag, so columnStacked and columnStacked3D share
 * kind, direction and grouping.
 */
const threeDBars = (barDir: BarDirection, grouping: ChartGrouping): PlotType => ({
  ...bars(barDir, grouping),
  isThreeD: true,
})
const lines = (grouping: ChartGrouping, marker: boolean): PlotType => ({ plot: 'line', props: { grouping, marker } })
const areas = (grouping: ChartGrouping): PlotType => ({ plot: 'area', props: { grouping } })
const points = (scatterStyle: ScatterStyle): PlotType => ({ plot: 'scatter', props: { scatterStyle } })
const radar = (radarStyle: RadarStyle): PlotType => ({ plot: 'radar', props: { radarStyle } })
/**
 * Surfaces carry the 3-D flag even when seen from above. A contour is therefore a surface with
 * isFromAbove added, and wireframe alone separates the two variants of each.
 */
const surface = (wireframe: boolean): PlotType => ({ plot: 'surface', props: { wireframe }, isThreeD: true })

/**
 * Keep entries distinguishable by kind, props, isThreeD, hidesLines or isFromAbove. getPlotType
 * does not compare hasDepth, so of two entries that differ in nothing else, only the earlier could
 * be found. For example, scatter and scatterLineMarker have the same style and are told apart by
 * hidesLines. hasDepth matters when building instead: it gives columnStandard3D and line3D a third
 * axis in createAxes.
 */
const plotTypes: ReadonlyMap<ChartType, PlotType> = new Map<ChartType, PlotType>([
  [ChartType.columnClustered, bars(col, clustered)],
  [ChartType.columnStacked, bars(col, stacked)],
  [ChartType.columnPercent, bars(col, percentStacked)],
  [ChartType.columnClustered3D, threeDBars(col, clustered)],
  [ChartType.columnStacked3D, threeDBars(col, stacked)],
  [ChartType.columnPercent3D, threeDBars(col, percentStacked)],
  [ChartType.columnStandard3D, { ...threeDBars(col, standard), hasDepth: true }],
  [ChartType.barClustered, bars(bar, clustered)],
  [ChartType.barStacked, bars(bar, stacked)],
  [ChartType.barPercent, bars(bar, percentStacked)],
  [ChartType.barClustered3D, threeDBars(bar, clustered)],
  [ChartType.barStacked3D, threeDBars(bar, stacked)],
  [ChartType.barPercent3D, threeDBars(bar, percentStacked)],

  [ChartType.line, lines(standard, false)],
  [ChartType.lineStacked, lines(stacked, false)],
  [ChartType.linePercent, lines(percentStacked, false)],
  [ChartType.lineMarkers, lines(standard, true)],
  [ChartType.lineStackedMarkers, lines(stacked, true)],
  [ChartType.linePercentMarkers, lines(percentStacked, true)],
  [ChartType.line3D, { ...lines(standard, false), isThreeD: true, hasDepth: true }],

  [ChartType.area, areas(standard)],
  [ChartType.areaStacked, areas(stacked)],
  [ChartType.areaPercent, areas(percentStacked)],

  [ChartType.pie, { plot: 'pie', props: {} }],
  [ChartType.pie3D, { plot: 'pie', props: {}, isThreeD: true }],
  [ChartType.doughnut, { plot: 'doughnut', props: {} }],
  [ChartType.ofPie, { plot: 'ofPie', props: {} }],

  [ChartType.scatter, { ...points(ScatterStyle.lineMarker), hidesLines: true }],
  [ChartType.scatterLine, points(ScatterStyle.line)],
  [ChartType.scatterLineMarker, points(ScatterStyle.lineMarker)],
  [ChartType.scatterMarker, points(ScatterStyle.marker)],
  [ChartType.scatterNone, points(ScatterStyle.none)],
  [ChartType.scatterSmooth, points(ScatterStyle.smooth)],
  [ChartType.scatterSmoothMarker, points(ScatterStyle.smoothMarker)],
  [ChartType.bubble, { plot: 'bubble', props: {} }],

  [ChartType.stock, { plot: 'stock', props: {} }],

  [ChartType.surface, surface(false)],
  [ChartType.surfaceWireframe, surface(true)],
  [ChartType.contour, { ...surface(false), isFromAbove: true }],
  [ChartType.contourWireframe, { ...surface(true), isFromAbove: true }],

  [ChartType.radar, radar(RadarStyle.standard)],
  [ChartType.radarMarkers, radar(RadarStyle.marker)],
  [ChartType.radarFilled, radar(RadarStyle.filled)],
])

/** Returns the definition of a chart type. Undefined for combined and extended types. */
export function plotTypeOf(type: ChartType): PlotType | undefined {
  // The result is the table's own entry, not a copy, so a caller that needs a variant must spread
  // it into a new object. ChartType.unknown has no entry either and gives undefined.
  return plotTypes.get(type)
}

/** Returns the first type whose definition matches, or undefined if there is none. */
export function findPlotType(matches: (candidate: PlotType) => boolean): ChartType | undefined {
  // A Map is iterated in the order of insertion, so the order of the table decides when several
  // definitions match.
  for (const [type, candidate] of plotTypes) if (matches(candidate)) return type
  return undefined
}

/**
 * Each layout stands here once, so the search by layout is unambiguous. Clustered columns alone
 * mean a histogram; getChartType checks for a pareto line before it relies on this table.
 */
const layouts: ReadonlyMap<ChartType, ChartExLayout> = new Map<ChartType, ChartExLayout>([
  [ChartType.histogram, ChartExLayout.clusteredColumn],
  [ChartType.pareto, ChartExLayout.paretoLine],
  [ChartType.boxWhisker, ChartExLayout.boxWhisker],
  [ChartType.waterfall, ChartExLayout.waterfall],
  [ChartType.funnel, ChartExLayout.funnel],
  [ChartType.treemap, ChartExLayout.treemap],
  [ChartType.sunburst, ChartExLayout.sunburst],
  [ChartType.regionMap, ChartExLayout.regionMap],
])

/**
 * Returns how the series of an extended chart are shown, or undefined for other types. For a pareto chart this is the
 * layout of its line, not of its columns.
 */
export function layoutOf(type: ChartType): ChartExLayout | undefined {
  return layouts.get(type)
}

export function typeOfLayout(layout: ChartExLayout | undefined): ChartType {
  // The search runs through the eight entries and takes the key of the match. An undefined layout
  // equals none of them, so a chart without series gives unknown rather than an error.
  return [...layouts].find(([, other]) => other === layout)?.[0] ?? ChartType.unknown
}

/** Chart types that divide their series between two plots. */
export const combinedTypes: ReadonlySet<ChartType> = new Set([
  ChartType.comboColumnLine,
  ChartType.comboColumnLineSecondary,
  ChartType.comboAreaColumn,
  ChartType.comboCustom,
])
