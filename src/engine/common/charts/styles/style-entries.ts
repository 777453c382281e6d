import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { DrawingColorKind, FontCollection } from '../../base/constants/drawing-codes'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import type { CDrawingColor } from '../../drawing/format/colors'
import { solidFill } from '../../drawing/format/fills'
import type { CLineSpec } from '../../drawing/format/lines'
import { withPlaceholderColor } from '../../drawing/format/record-colors'
import { CShapeProps } from '../../drawing/format/shape-properties'
import type { CStyleRef } from '../../drawing/format/shape-styles'
import { CDrawingTheme } from '../../drawing/format/theme'
import { themeFonts } from '../../drawing/shape-text/shape-text-styles'
import type { CChartDrawing } from '../model/chart-drawing'
import { CChartTextProps } from '../model/parts/records'
import { shownSize } from './slide-charts'
import type { CChartStyleEntry } from './style-definition'

export type Colors = readonly Readonly<CDrawingColor>[]

/** Position in a list of colours. */
export interface ColorPlace {
  readonly colors: Colors
  readonly index: number
}

/** Returns the colour that a reference means for the series or point at `index`. */
function colorOf(
  { color }: Pick<Readonly<CStyleRef>, 'color'>,
  colors: Colors,
  index: number,
): Readonly<CDrawingColor> | undefined {
  if (color.isEmpty()) return colors[index]
  if (color.color?.type !== DrawingColorKind.style) return color
  const ofList = colors[color.color.auto ? index : (color.color.val ?? index)]
  if (!ofList || !color.mods) return ofList
  const changed = ofList.copy()
  changed.mods = (ofList.mods ?? new CColorModifierList()).with(...(color.mods.mods ?? []))
  return changed
}

/** Returns the fill and line of a style entry, for the series or point at `index` in the list of colours. */
export function shapePropsFromEntry(
  drawing: CChartDrawing,
  entry: Readonly<CChartStyleEntry>,
  colors: Colors,
  index: number,
): CShapeProps {
  const { theme } = drawing.colorContext
  const formats = theme instanceof CDrawingTheme ? theme.props.fmtScheme : undefined
  const { fillRef, lnRef, lineWidthScale, spPr } = entry
  const result = new CShapeProps()

  const ofFill = colorOf(fillRef, colors, index)
  if (spPr?.fill) result.fill = ofFill ? withPlaceholderColor(spPr.fill, ofFill) : spPr.fill
  else if (fillRef.idx && ofFill) result.fill = formats?.fillStyle(fillRef.idx, ofFill) ?? solidFill(ofFill)

  const ofLine = colorOf(lnRef, colors, index)
  const line = spPr?.ln ?? (lnRef.idx && ofLine ? formats?.lineStyle(lnRef.idx, ofLine) : undefined)
  const ln: CLineSpec | undefined = line && (ofLine ? withPlaceholderColor(line.copy(), ofLine) : line.copy())
  if (ln?.w !== undefined && lineWidthScale !== undefined) ln.w *= lineWidthScale
  result.ln = ln
  return result
}

/** Returns the text formatting of a style entry. Text box properties of `before` are kept if the entry has none. */
export function textPropsFromEntry(
  drawing: CChartDrawing,
  { fontRef, defRPr, bodyPr }: Readonly<CChartStyleEntry>,
  colors: Colors,
  index: number,
  before?: Readonly<CChartTextProps>,
): CChartTextProps {
  const { theme } = drawing.colorContext
  const text = new CRunProps()
  if (theme instanceof CDrawingTheme) text.RFonts = themeFonts(theme, fontRef.idx ?? FontCollection.minor)
  const color = colorOf(fontRef, colors, index)
  if (color) text.Unifill = solidFill(color)
  if (defRPr) text.merge(color ? withPlaceholderColor(defRPr, color) : defRPr)
  const { FontSize, FontSizeCS } = text
  if (FontSize !== undefined) text.FontSize = shownSize(drawing, FontSize)
  if (FontSizeCS !== undefined) text.FontSizeCS = shownSize(drawing, FontSizeCS)
  const props = before?.copy() ?? new CChartTextProps()
  if (bodyPr) props.bodyPr = bodyPr
  const paragraph = props.ParaPr?.copy() ?? new CParagraphProps()
  paragraph.DefaultRunPr = text
  props.ParaPr = paragraph
  return props
}

export interface StyleOptions {
  /** Whether existing fills and lines are replaced too. */
  readonly reset: boolean
}

/** Adds a fill and line to the properties of a part. Existing ones are kept unless `reset` is set. */
export function withLook(
  props: Readonly<CShapeProps> | undefined,
  { fill, ln }: Readonly<CShapeProps>,
  { reset }: StyleOptions,
): Readonly<CShapeProps> {
  const result = props?.copy() ?? new CShapeProps()
  if (fill && (reset || !props?.fill)) result.fill = fill
  if (ln && (reset || !props?.ln)) result.ln = ln
  return result.share()
}
