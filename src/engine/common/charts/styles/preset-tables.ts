/** Settings of the chart designs, as table rows. Each chart gets its own parts with these settings. */
import { ChartGrouping, LegendPosition } from '../model/chart-codes'
import { ChartType } from '../model/types/chart-type'
import type { CView3D } from '../model/parts/records'
import { combinedTypes, plotTypeOf, type PlotType } from '../model/types/type-table'
import { views } from '../model/view-3d'
import { defaultColors } from './colour-list'
import { createDefinition, Design } from './designs'
import type { CChartColors, CChartStyleDef } from './style-definition'

interface Table<Row> {
  readonly [key: number]: Row | undefined
}

/** Rows of the tables below that form a design. If a key is undefined, the chart has no such part. */
interface PresetEntry {
  readonly style: number
  readonly colors: number
  readonly dataLabels: number | undefined
  readonly categoryAxis: number
  readonly valueAxis: number
  readonly view3D: number | undefined
  readonly legend: number
  readonly bars: number | undefined
}

// Settings

export const g_oDataLabelsBinaries: Table<{ readonly showVal: boolean }> = { 1: { showVal: true } }

export interface AxisLook {
  readonly isShown: boolean
  readonly hasGridlines: boolean
}

export const g_oCatBinaries: Table<AxisLook> = { 1: { isShown: true, hasGridlines: false } }

const ValueAxisKey = { usual: 1, none: 2, alone: 3 } as const

export const g_oValBinaries: Table<AxisLook> = {
  [ValueAxisKey.usual]: { isShown: true, hasGridlines: true },
  [ValueAxisKey.none]: { isShown: false, hasGridlines: false },
  [ValueAxisKey.alone]: { isShown: true, hasGridlines: false },
}

const ViewKey = { bars: 1, withDepth: 2, pie: 3, surface: 4, fromAbove: 5 } as const

export const g_oView3dBinaries: Table<Readonly<CView3D>> = {
  [ViewKey.bars]: views.bars,
  [ViewKey.withDepth]: views.withDepth,
  [ViewKey.pie]: views.pie,
  [ViewKey.surface]: views.surface,
  [ViewKey.fromAbove]: views.fromAbove,
}

export const g_oLegendBinaries: Table<LegendPosition> = { 1: LegendPosition.r }

const BarsKey = { beside: 1, close: 2, stacked: 3, threeD: 4 } as const

/** Gap between categories, overlap of neighbouring bars, and gap behind them, in per cent of a bar's width. */
export const g_oBarParams: Table<readonly [gapWidth: number, overlap?: number, gapDepth?: number]> = {
  [BarsKey.beside]: [150],
  [BarsKey.close]: [80],
  [BarsKey.stacked]: [80, 100],
  [BarsKey.threeD]: [150],
}

// Types

/** Id of the first design of each group of chart types. Types that look alike have the same designs. */
const families = {
  column: 201,
  bar: 216,
  line: 227,
  scatter: 240,
  pie: 251,
  bubble: 269,
  area: 276,
  surface: 307,
  radar: 317,
  stock: 322,
  extended: 366,
} as const

function familyOf(type: ChartType, plotType: PlotType | undefined): keyof typeof families {
  if (!plotType) return combinedTypes.has(type) ? 'stock' : 'extended'
  const { plot } = plotType
  if (plot === 'doughnut' || plot === 'ofPie') return 'pie'
  return plot === 'bar' && type < ChartType.barClustered ? 'column' : plot
}

function viewOf({ plot, isThreeD, hasDepth, isFromAbove }: Partial<PlotType>): number | undefined {
  if (!isThreeD) return undefined
  if (plot === 'surface') return isFromAbove ? ViewKey.fromAbove : ViewKey.surface
  if (plot === 'pie') return ViewKey.pie
  return hasDepth ? ViewKey.withDepth : ViewKey.bars
}

function barsOf({ plot, isThreeD, props }: Partial<PlotType>, design: Design): number | undefined {
  if (plot !== 'bar') return undefined
  if (isThreeD) return BarsKey.threeD
  if (props?.grouping !== ChartGrouping.clustered) return BarsKey.stacked
  return design === Design.labelled ? BarsKey.close : BarsKey.beside
}

/** Chart types whose values can't be shown in labels. */
const withoutLabels: ReadonlySet<ChartType> = new Set([ChartType.stock, ChartType.boxWhisker])

function createEntry(type: ChartType, design: Design): PresetEntry {
  const plotType: Partial<PlotType> = plotTypeOf(type) ?? {}
  const isLabelled = design === Design.labelled
  const canHaveLabels = !withoutLabels.has(type) && plotType.plot !== 'surface'
  const valueAxis = canHaveLabels ? ValueAxisKey.none : ValueAxisKey.alone
  return {
    style: families[familyOf(type, plotTypeOf(type))] + design,
    colors: 10,
    dataLabels: isLabelled && canHaveLabels ? 1 : undefined,
    categoryAxis: 1,
    valueAxis: isLabelled ? valueAxis : ValueAxisKey.usual,
    view3D: viewOf(plotType),
    legend: 1,
    bars: barsOf(plotType, design),
  }
}

const designs = Object.values(Design)
const types = Object.values(ChartType).filter(type => type !== ChartType.unknown && type !== ChartType.regionMap)

/** Designs that are offered for each chart type. */
export const g_oChartStyles: ReadonlyMap<ChartType, readonly PresetEntry[]> = new Map(
  types.map(type => [type, designs.map(design => createEntry(type, design))]),
)

/** Styles of the preset entries, by the id of their style definition. */
export const g_oChartStylesIdMap: ReadonlyMap<number, number> = new Map(
  Object.values(families).flatMap(first => designs.map(design => [first + design, first + design])),
)

// Styles

const definitions = new Map<number, Readonly<CChartStyleDef>>()

/** Returns the design to which a style belongs, or undefined if the style is unknown. */
function designOf(style: number): Design | undefined {
  return designs.find(design => Object.values(families).some(first => first + design === style))
}

/** Returns the definition of a style, which is created when it is first needed. Undefined if the style is unknown. */
export function getStyleDefinition(style: number): Readonly<CChartStyleDef> | undefined {
  const design = designOf(style)
  if (design === undefined) return undefined
  const isPie = style - design === families.pie
  const definition = definitions.get(style) ?? createDefinition(style, design, isPie).share()
  definitions.set(style, definition)
  return definition
}

/** Returns the design that a chart's style belongs to. Undefined for styles of other programs. */
export function findDesign(style: Readonly<CChartStyleDef> | undefined): Design | undefined {
  const { id = 0 } = style ?? {}
  return style && getStyleDefinition(id)?.isEqual(style) ? designOf(id) : undefined
}

export const g_oColorsBinaries: Table<() => Readonly<CChartColors>> = { 10: defaultColors }
