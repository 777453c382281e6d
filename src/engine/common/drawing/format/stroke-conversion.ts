import {
  c_oDashType,
  c_oZylFill,
  c_oZylLineJoinType,
  c_oZylStrokeType,
  LineCap,
  LineEndSize,
  LineEndType,
} from '../../base/constants/drawing-codes'
import { emuPerMillimetre } from '../../base/constants/units'
import type { CDrawingColor, ColorContext } from './colors'
import { noFill, solidFill, solidFillFromRgb, type FillKind } from './fills'
import { fromInterfaceColor, toInterfaceColor, type zyl_CColor } from './interface-colors'
import { CLineEndSpec, CLineJoin, CLineSpec, defaultLineWidth } from './lines'

/**
 * Line style in the form that the user interface shows and changes. When it is applied to a line, undefined fields
 * leave the line's properties unchanged.
 */
export class zyl_CStroke {
  type: c_oZylStrokeType | undefined
  color: zyl_CColor | undefined
  /** Line width in mm. */
  width: number | undefined
  /** Opacity from 0 (invisible) to 255 (opaque). */
  transparent: number | undefined
  join: c_oZylLineJoinType | undefined
  cap: LineCap | undefined
  beginStyle: LineEndType | undefined
  endStyle: LineEndType | undefined
  /**
   * Size of the arrowhead at the start, from 0 to 8: three widths from narrow to wide, each with three lengths from
   * short to long.
   */
  beginSize: number | undefined
  /** Size of the arrowhead at the end, in the same form as `beginSize`. */
  endSize: number | undefined
  prstDash: number | undefined
  canChangeArrows = false

  get_type(): c_oZylStrokeType | undefined {
    return this.type
  }
  put_type(type: c_oZylStrokeType): void {
    this.type = type
  }
  get_color(): zyl_CColor | undefined {
    return this.color
  }
  put_color(color: zyl_CColor): void {
    this.color = color
  }
  get_width(): number | undefined {
    return this.width
  }
  put_width(width: number): void {
    this.width = width
  }
  put_transparent(transparent: number): void {
    this.transparent = transparent
  }
  zyl_getPrstDash(): number | undefined {
    return this.prstDash
  }
  zyl_putPrstDash(dash: number): void {
    this.prstDash = dash
  }
}

export function lineToUiStroke(
  line: Readonly<CLineSpec> | undefined,
  { canChangeArrows = false }: { readonly canChangeArrows?: boolean } = {},
): zyl_CStroke {
  const stroke = new zyl_CStroke()
  const kind = line?.fill?.fill
  if (line === undefined || kind === undefined) return stroke

  const color = strokeColor(kind)
  if (color !== undefined) {
    stroke.color = toInterfaceColor(color)
    stroke.type = c_oZylStrokeType.STROKE_COLOR
  } else if (kind.type === c_oZylFill.FILL_TYPE_NOFILL) {
    stroke.type = c_oZylStrokeType.STROKE_NONE
  }
  stroke.width = Math.trunc(line.w ?? defaultLineWidth) / emuPerMillimetre
  stroke.cap = line.cap
  stroke.join = line.lineJoin?.type
  stroke.beginStyle = line.headEnd?.type ?? LineEndType.none
  stroke.endStyle = line.tailEnd?.type ?? LineEndType.none
  stroke.beginSize = line.headEnd && sizeIndex(line.headEnd)
  stroke.endSize = line.tailEnd && sizeIndex(line.tailEnd)
  stroke.prstDash = line.prstDash === null ? c_oDashType.solid : line.prstDash
  stroke.canChangeArrows = canChangeArrows
  stroke.transparent = line.fill?.transparent
  return stroke
}

function strokeColor(fill: Readonly<FillKind>): Readonly<CDrawingColor> | undefined {
  switch (fill.type) {
    case c_oZylFill.FILL_TYPE_SOLID:
      return fill.color
    case c_oZylFill.FILL_TYPE_GRADIENT:
      return fill.gsLst?.[0]?.color
    case c_oZylFill.FILL_TYPE_PATTERN:
      return fill.fgClr
    default:
      return undefined
  }
}

/** Arrowhead sizes that the user interface offers. Other sizes are shown as medium. */
const sizes: readonly LineEndSize[] = [LineEndSize.sm, LineEndSize.med, LineEndSize.lg]

function sizeIndex({ w, len }: Readonly<CLineEndSpec>): number {
  const indexOf = (size: LineEndSize = LineEndSize.med): number => (sizes.includes(size) ? sizes.indexOf(size) : 1)
  return 3 * indexOf(w) + indexOf(len)
}

/**
 * Returns a copy of `line`, or a new line, with the defined fields of `stroke` applied. Returns `line` itself if
 * `stroke` is undefined. The colour is calculated in `context`.
 */
export function lineFromUiStroke(
  stroke: zyl_CStroke | undefined,
  line: Readonly<CLineSpec> | undefined,
  context: ColorContext = {},
): Readonly<CLineSpec> | undefined {
  if (stroke === undefined) return line
  const result = line?.copy() ?? new CLineSpec()
  const { type, color, width, transparent, join, cap, prstDash } = stroke

  if (isNumber(width)) result.w = emuPerMillimetre * width
  if (type === c_oZylStrokeType.STROKE_NONE) result.fill = noFill()
  else if (type !== undefined && color !== undefined) {
    result.fill = solidFill(fromInterfaceColor(color).calculated(context))
  }
  if (isNumber(transparent)) {
    if (result.fill === undefined) result.w ??= defaultLineWidth
    const fill = result.fill?.copy() ?? solidFillFromRgb(0, 0, 0)
    fill.transparent = transparent
    result.fill = fill
  }
  if (join !== undefined) result.lineJoin = new CLineJoin({ type: join })
  if (cap !== undefined) result.cap = cap
  result.headEnd = changedEnd(result.headEnd, stroke.beginStyle, stroke.beginSize)
  result.tailEnd = changedEnd(result.tailEnd, stroke.endStyle, stroke.endSize)
  if (isNumber(prstDash)) result.prstDash = prstDash
  return result
}

/** Whether a number is set. NaN, which the user interface computes from an empty input, counts as unset. */
function isNumber(value: number | undefined): value is number {
  return value !== undefined && Number.isFinite(value)
}

function changedEnd(
  end: Readonly<CLineEndSpec> | undefined,
  type: LineEndType | undefined,
  size: number | undefined,
): Readonly<CLineEndSpec> | undefined {
  if (type === undefined && size === undefined) return end
  const result = end?.copy() ?? new CLineEndSpec()
  if (type !== undefined) result.type = type
  if (isNumber(size)) {
    result.w = sizes[Math.floor(size / 3)]
    result.len = sizes[size % 3]
  }
  return result
}
