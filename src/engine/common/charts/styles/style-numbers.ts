/**
 * Default fills and lines of chart parts. They depend on the chart's style number from 1 to 48, and are overridden by
 * the properties of the parts themselves.
 */
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { drawingMods } from '../../drawing/format/color-variations'
import { schemeColor, type CDrawingColor } from '../../drawing/format/colors'
import { noFill, solidFill, type CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import type { CShapeProps } from '../../drawing/format/shape-properties'
import { CDrawingTheme } from '../../drawing/format/theme'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartWall } from '../model/parts/records'
import { isThreeD } from '../model/view-3d'
import { colorsFor, defaultColors } from './colour-list'
import { isOnSlide } from './slide-charts'
import type { StyleEntryName } from './style-definition'
import { shapePropsFromEntry } from './style-entries'

const { accent1, accent2, accent3, accent4, accent5, accent6, bg1, dk1, lt1, tx1 } = ThemeColorSlot
const accents = [accent1, accent2, accent3, accent4, accent5, accent6]

/** Returns a theme colour that is lighter if `tint` is above 0, and darker if it is below. */
function tinted(slot: ThemeColorSlot, tint: number): Readonly<CDrawingColor> {
  if (tint === 0) return schemeColor(slot).share()
  const off = Math.round(100 * Math.max(tint, 0))
  const mod = Math.round(100 * (1 - Math.abs(tint)))
  return schemeColor(slot, drawingMods({ mod, off })).share()
}

interface StyleColors {
  readonly chartArea: Readonly<CDrawingColor>
  /** Colour of the line around the chart, of its axes and of its gridlines. */
  readonly line: Readonly<CDrawingColor>
  readonly plotArea: Readonly<CDrawingColor>
  readonly highLowLines: Readonly<CDrawingColor>
  /** Default colour of the walls. Undefined if they have none. */
  readonly walls: Readonly<CDrawingColor> | undefined
  /** Default colour of the line around the floor. Undefined if it has none. */
  readonly floorLine: Readonly<CDrawingColor> | undefined
}

function createColors(style: number): StyleColors {
  if (style >= 1 && style <= 32) {
    const line = tinted(tx1, 0.75)
    const [chartArea, plotArea, highLowLines] = [tinted(bg1, 0), tinted(bg1, 0.2), tinted(tx1, 0)]
    return { chartArea, line, plotArea, highLowLines, walls: undefined, floorLine: line }
  }
  if (style >= 33 && style <= 40) {
    const line = tinted(dk1, 0.75)
    const plotArea = tinted(accents[style - 35] ?? dk1, 0.2)
    const highLowLines = tinted(dk1, style < 35 ? 0 : -0.25)
    return { chartArea: tinted(lt1, 0), line, plotArea, highLowLines, walls: plotArea, floorLine: line }
  }
  const [plotArea, line] = [tinted(dk1, 0.95), tinted(lt1, 0)]
  return { chartArea: tinted(dk1, 0), line, plotArea, highLowLines: line, walls: plotArea, floorLine: undefined }
}

const known = new Map<number, StyleColors>()

function colorsOf({ chartSpace: { style = 2 } }: CChartDrawing): StyleColors {
  const isKnown = style >= 1 && style <= 48
  const key = isKnown ? style : 0
  const colors = known.get(key) ?? createColors(key)
  known.set(key, colors)
  return colors
}

/** Returns a line in the first line style of the theme, with the changes that the style makes to the colour. */
function themeLine({ colorContext: { theme } }: CChartDrawing, color: Readonly<CDrawingColor>): CLineSpec {
  const formats = theme instanceof CDrawingTheme ? theme.props.fmtScheme : undefined
  return formats?.lineStyle(1, color) ?? new CLineSpec({ fill: solidFill(color) })
}

/**
 * Returns the fill and line of a part's style entry. Undefined except for extended charts, which use their design while
 * they are painted.
 */
function ofDesign(drawing: CChartDrawing, name: StyleEntryName): CShapeProps | undefined {
  const { chartStyle, chartColors = defaultColors() } = drawing.chartSpace
  const entry = drawing.plotArea?.props.plotAreaRegion && chartStyle?.[name]
  return entry ? shapePropsFromEntry(drawing, entry, colorsFor(chartColors, 1), 0) : undefined
}

/** Merges the given fills, each over the previous ones. */
function computeFill(
  drawing: CChartDrawing,
  ...fills: readonly (Readonly<CFillSpec> | undefined)[]
): Readonly<CFillSpec> | undefined {
  const [first, ...others] = fills.filter(fill => fill !== undefined)
  const result = first?.copy()
  for (const fill of others) if (fill.fill) result?.merge(fill)
  return result?.calculate(drawing.colorContext).share()
}

/** Returns the line of the theme in the given colour, with `lines` merged over it in their order. */
function computeLine(
  drawing: CChartDrawing,
  color: Readonly<CDrawingColor>,
  ...lines: readonly (Readonly<CLineSpec> | undefined)[]
): Readonly<CLineSpec> {
  const result = themeLine(drawing, color)
  for (const line of lines) if (line) result.merge(line)
  return result.calculate(drawing.colorContext).share()
}

export function computeChartAreaFill(drawing: CChartDrawing): Readonly<CFillSpec> | undefined {
  return computeFill(
    drawing,
    solidFill(colorsOf(drawing).chartArea),
    ofDesign(drawing, 'chartArea')?.fill,
    drawing.props.spPr.fill,
  )
}

/**
 * Returns the line around the chart. On slides, charts with one of the first 32 styles have none by default, except in
 * previews.
 */
export function computeChartAreaLine(drawing: CChartDrawing): Readonly<CLineSpec> {
  const { chartSpace, isPreview, props } = drawing
  const { style = 2 } = chartSpace
  const hidden = isOnSlide(drawing) && !isPreview && style <= 32 ? new CLineSpec({ fill: noFill() }) : undefined
  const ofEntry = isOnSlide(drawing) ? undefined : ofDesign(drawing, 'chartArea')?.ln
  return computeLine(drawing, colorsOf(drawing).line, hidden, ofEntry, props.spPr.ln)
}

export function computePlotAreaFill(drawing: CChartDrawing): Readonly<CFillSpec> | undefined {
  const { plotArea } = drawing
  const [plot, ...others] = plotArea?.plots ?? []
  const isPie = others.length === 0 && (plot?.plotKind === 'pie' || plot?.plotKind === 'doughnut')
  const base = isPie || isThreeD(drawing) ? noFill() : solidFill(colorsOf(drawing).plotArea)
  return computeFill(drawing, base, ofDesign(drawing, 'plotArea')?.fill, plotArea?.props.spPr?.fill)
}

/** Fill and line with which a part is painted. */
export interface ComputedLook {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

export const WallKind = { side: 0, back: 1, floor: 2 } as const
export type WallKind = (typeof WallKind)[keyof typeof WallKind]

/** Light on the darker one of floor and side wall, in 1/100,000. */
const dark = 35_000
/** Light on the lighter one of floor and side wall, in 1/100,000. */
const lighter = 45_000

export function computeWallFloorFormatting(
  drawing: CChartDrawing,
  wall: Readonly<CChartWall> | undefined,
  kind: WallKind,
): ComputedLook {
  const { walls, floorLine } = colorsOf(drawing)
  const { fill: ownFill, ln: ownLine } = wall?.spPr ?? {}
  const fill = walls ? solidFill(walls) : ownFill?.copy()
  if (walls && ownFill?.fill) fill?.merge(ownFill)
  if (kind !== WallKind.back) {
    const isDark = (kind === WallKind.floor) === (walls !== undefined)
    fill?.addColorMod('shade', isDark ? dark : lighter)
  }
  const line = ownLine?.calculate(drawing.colorContext).share()
  return {
    brush: fill?.calculate(drawing.colorContext).share(),
    pen: line ?? (kind === WallKind.floor && floorLine ? computeLine(drawing, floorLine) : undefined),
  }
}

/** Returns the fill and line that the properties contain, without defaults. */
export function calculateLook(drawing: CChartDrawing, spPr: Readonly<CShapeProps> | undefined): ComputedLook {
  const { colorContext: context } = drawing
  return { brush: spPr?.fill?.calculate(context).share(), pen: spPr?.ln?.calculate(context).share() }
}

/** Returns the line of a plot element such as gridlines or drop lines. Undefined if the chart doesn't have it. */
export function lineFromStyleFill(
  drawing: CChartDrawing,
  spPr: Readonly<CShapeProps> | undefined,
): Readonly<CLineSpec> | undefined {
  return spPr && computeLine(drawing, colorsOf(drawing).line, spPr.ln)
}

/** Returns the line of an axis, which is visible unless the axis hides it. */
export function computeAxisLine(drawing: CChartDrawing, spPr: Readonly<CShapeProps> | undefined): Readonly<CLineSpec> {
  return computeLine(drawing, colorsOf(drawing).line, spPr?.ln)
}

export function computeHighLowLines(
  drawing: CChartDrawing,
  spPr: Readonly<CShapeProps> | undefined,
): Readonly<CLineSpec> | undefined {
  return spPr && computeLine(drawing, colorsOf(drawing).highLowLines, spPr.ln)
}
