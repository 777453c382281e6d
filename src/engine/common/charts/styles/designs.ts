/** Creates the style definitions of the chart designs that the user can choose. */
import { CRunProps } from '../../../word/text/props/run-props'
import { c_oDashType, FontCollection, LineCap, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { drawingMods } from '../../drawing/format/color-variations'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { CDrawingColor, CStyleColor, schemeColor } from '../../drawing/format/colors'
import { noFill, solidFill, type CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CFontRef, CStyleRef } from '../../drawing/format/shape-styles'
import { CChartStyleDef, CChartStyleEntry, CMarkerLayout } from './style-definition'

/**
 * phClr is a placeholder that is replaced by the colour of the series or point being formatted.
 * bg1 and tx1 go through the colour map of the document, whereas lt1 and dk1 name theme colours
 * directly.
 */
const { bg1, dk1, lt1, phClr, tx1 } = ThemeColorSlot

/**
 * Returns a theme colour with another lightness. `mod` is how much of it is kept and `off` how much is added, in per
 * cent.
 */
const tone = (slot: ThemeColorSlot, mod: number, off = 0): CDrawingColor => schemeColor(slot, drawingMods({ mod, off }))
/**
 * Returns the colour of text with an opacity in per cent, for lines that are faint on light and on dark backgrounds.
 */
const veil = (opacity: number): CDrawingColor => schemeColor(tx1, CColorModifierList.of(['alpha', opacity * 1000]))
/** Colour of the formatted series or point. */
const pointColor = schemeColor(phClr)

/** Line width, in EMU. */
const hairline = 9525

/**
 * Widths must be whole numbers: 1.5 hairlines are 14287.5 EMU and become 14288. Each call creates
 * a new line, so callers may still change the result.
 */
const line = (color: CDrawingColor, w = hairline): CLineSpec =>
  new CLineSpec({ w: Math.round(w), fill: solidFill(color) })
/**
 * An explicit "no line", which differs from leaving the line out. It is shared by all definitions
 * and must not be modified.
 */
const withoutLine = new CLineSpec({ fill: noFill() })

/**
 * What distinguishes one entry from another. Parts that are left out are also missing from the
 * entry.
 */
interface EntryParts {
  readonly fill?: CFillSpec
  readonly ln?: CLineSpec
  readonly text?: CDrawingColor
  /** Font size of the text, in points. */
  readonly size?: number
}

/**
 * Without `text`, an entry has no run properties and `size` has no effect; only the font reference
 * remains, with the normal text colour. Shape properties are left out if there is neither a fill
 * nor a line.
 */
function entry({ fill, ln, text, size = 9 }: EntryParts): CChartStyleEntry {
  // Index 0 refers to no style of the theme, so the look comes from the shape properties alone.
  // The automatic colour stands for that of the series or point.
  const ofPoint = new CStyleRef({ idx: 0, color: new CDrawingColor({ color: new CStyleColor({ auto: true }) }) })
  return new CChartStyleEntry({
    lnRef: ofPoint,
    fillRef: ofPoint,
    effectRef: ofPoint,
    fontRef: new CFontRef({ idx: FontCollection.minor, color: text ?? schemeColor(tx1) }),
    ...(text && { defRPr: new CRunProps({ FontSize: size, FontSizeCS: size }) }),
    ...((fill || ln) && { spPr: new CShapeProps({ fill, ln }) }),
  })
}

/**
 * The numbers only tell the designs apart within createDefinition; the id of a style is passed
 * separately.
 */
export const Design = { plain: 0, labelled: 1, grey: 2, pale: 3, dark: 4 } as const
export type Design = (typeof Design)[keyof typeof Design]

/** Creates the style definition of a design. With `isPie`, lines in the background colour separate the points. */
export function createDefinition(id: number, design: Design, isPie: boolean): CChartStyleDef {
  // Dark designs swap the roles of the colours: light text and lines on paper made from the dark
  // theme colour. With black as dk1, the paper has 25 % lightness, minor gridlines 30 % and major
  // ones 35 %, so both stay visible but faint.
  const isDark = design === Design.dark
  const isPale = design === Design.pale
  const text = isDark ? tone(lt1, 85) : tone(tx1, 65, 35)
  const faint = isDark ? tone(dk1, 65, 35) : veil(15)
  const strong = isDark ? tone(lt1, 75) : tone(tx1, 65, 35)
  const paper = isDark ? tone(dk1, 75, 25) : schemeColor(bg1)
  // The grey design has a plot area at 92 % of the background, on which gridlines in the
  // background colour itself stand out.
  const grid = design === Design.grey ? schemeColor(bg1) : faint

  // For pies, 2 hairlines are 19050 EMU, or 1.5 points. The pale design doesn't use this line,
  // because its points are outlined in their own colour.
  const between = isPie ? line(paper, 2 * hairline) : withoutLine
  const point = isPale
    ? entry({ fill: solidFill(tone(phClr, 40, 60)), ln: line(pointColor, 1.5 * hairline) })
    : entry({ fill: solidFill(pointColor), ln: between })
  const axis = design === Design.grey ? withoutLine : line(faint)
  const thin = entry({ ln: line(strong) })
  const bare = entry({ fill: noFill(), ln: withoutLine })
  const label = entry({ text })
  // Lines of series are 28575 EMU wide, or 2.25 points, and 19050 EMU in the pale design. The cap
  // can be set afterwards because this line is new and not shared.
  const ofSeries = line(pointColor, isPale ? 2 * hairline : 3 * hairline)
  ofSeries.cap = LineCap.rnd
  const trend = line(pointColor, 2 * hairline)
  trend.prstDash = c_oDashType.sysDot

  // Several names share one entry object, such as `label` for legends and data labels or `thin`
  // for error bars and drop lines. To change only one of them, give it an entry of its own instead
  // of modifying the shared one.
  return new CChartStyleDef({
    id,
    title: entry({ text, size: 14 }),
    axisTitle: entry({ text, size: 10 }),
    categoryAxis: entry({ text, ln: axis }),
    valueAxis: entry({ text, ln: withoutLine }),
    seriesAxis: entry({ text, ln: withoutLine }),
    legend: label,
    dataLabel: label,
    dataLabelCallout: entry({ text: schemeColor(dk1), fill: solidFill(schemeColor(lt1)), ln: line(faint) }),
    trendlineLabel: label,
    dataTable: entry({ text, ln: line(faint) }),
    chartArea: entry({ text, size: 10, fill: solidFill(paper), ln: isDark ? withoutLine : line(faint) }),
    plotArea: design === Design.grey ? entry({ fill: solidFill(tone(bg1, 92)), ln: withoutLine }) : bare,
    plotArea3D: bare,
    floor: bare,
    wall: bare,
    gridlineMajor: entry({ ln: line(grid) }),
    gridlineMinor: entry({ ln: line(isDark ? tone(dk1, 70, 30) : veil(5)) }),
    dataPoint: point,
    dataPoint3D: point,
    dataPointLine: entry({ ln: ofSeries }),
    dataPointMarker: entry({ fill: solidFill(isPale ? paper : pointColor), ln: line(pointColor) }),
    dataPointWireframe: entry({ ln: line(pointColor) }),
    errorBar: thin,
    dropLine: thin,
    hiLoLine: thin,
    leaderLine: thin,
    seriesLine: thin,
    trendline: entry({ ln: trend }),
    upBar: entry({ fill: solidFill(schemeColor(lt1)), ln: line(strong) }),
    downBar: entry({ fill: solidFill(isDark ? tone(lt1, 50) : tone(dk1, 65, 35)), ln: line(strong) }),
    markerLayout: new CMarkerLayout({ size: 5 }),
  })
}
