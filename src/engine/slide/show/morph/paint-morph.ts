/** Fills and lines between those of two shapes. Their colours must have been calculated. */
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CSolidFillSpec,
  solidFillFromRgb,
} from '../../../common/drawing/format/fills'
import { CLineSpec, defaultLineWidth } from '../../../common/drawing/format/lines'
import type { CDrawingColor } from '../../../common/drawing/format/colors'
import { opaqueBlack, type RGBA } from '../../../common/drawing/format/rgba'
import { isVisible } from '../../../common/graphics/shape-painter'
import { interpolate } from './object-state'

type Fill = Readonly<CFillSpec> | undefined

/**
 * Serves both the `transparent` of a fill and the alpha of a colour. A fill without `transparent`
 * counts as fully opaque.
 */
const opaque = 255

/**
 * Returns the fill at `progress`, or "none" if nothing is filled.
 * Returns undefined if one fill can't become the other; the caller then draws both.
 */
export function fillBetween(from: Fill, to: Fill, progress: number): Fill | 'none' {
  const [hasFrom, hasTo] = [isVisible(from), isVisible(to)]
  // With one visible fill, that fill fades alone. At progress 0.25 a disappearing fill has 0.75 of
  // its opacity, an appearing one 0.25.
  if (!from || !to || !hasFrom || !hasTo) {
    if (from && hasFrom) return withOpacity(from, 1 - progress)
    return to && hasTo ? withOpacity(to, progress) : 'none'
  }
  if (from === to || from.isEqual(to)) return to
  const [one, other] = [from.fill, to.fill]
  // This opacity applies to the whole fill and is blended apart from the alpha of its colours,
  // which `colorBetween` handles.
  const fill = new CFillSpec({
    transparent: interpolate(from.transparent ?? opaque, to.transparent ?? opaque, progress),
  })
  if (one instanceof CSolidFillSpec && other instanceof CSolidFillSpec) {
    fill.fill = new CSolidFillSpec({ color: colorBetween(one.color, other.color, progress) })
    return fill
  }
  if (!(one instanceof CGradientFillSpec) || !(other instanceof CGradientFillSpec)) return undefined
  const [stops, otherStops] = [one.gsLst ?? [], other.gsLst ?? []]
  // Stops are blended by index, so both gradients need equally many, and a gradient with a path
  // can't turn into one without.
  const isSameKind = (one.path === undefined) === (other.path === undefined) && stops.length === otherStops.length
  if (!isSameKind || (one.path && other.path && !one.path.isEqual(other.path))) return undefined
  // Whatever isn't blended below comes from the nearer gradient and so switches at half time. If
  // only one gradient has `lin`, it switches too.
  const gradient = (progress < 0.5 ? one : other).copy()
  gradient.gsLst = stops.map((stop, i) => {
    const next = otherStops[i] ?? stop
    return new CGradientStop({
      pos: Math.round(interpolate(stop.pos ?? 0, next.pos ?? 0, progress)),
      color: colorBetween(stop.color, next.color, progress),
    })
  })
  if (one.lin && other.lin) {
    const lin = other.lin.copy()
    lin.angle = Math.round(interpolate(one.lin.angle ?? 0, other.lin.angle ?? 0, progress))
    gradient.lin = lin
  }
  fill.fill = gradient
  return fill
}

/**
 * Scales the opacity that the fill already has: 128 at opacity 0.5 becomes 64. Works on a copy,
 * because the fill given belongs to a drawing.
 */
function withOpacity(fill: Readonly<CFillSpec>, opacity: number): CFillSpec {
  const copy = fill.copy()
  copy.transparent = (fill.transparent ?? opaque) * opacity
  return copy
}

function colorBetween(from: Readonly<CDrawingColor>, to: Readonly<CDrawingColor>, progress: number): CDrawingColor {
  const [one, other] = [from.RGBA ?? opaqueBlack, to.RGBA ?? opaqueBlack]
  const between = (channel: 'R' | 'G' | 'B' | 'A'): number =>
    Math.round(interpolate(one[channel], other[channel], progress))
  // `calculate` comes before the alpha is set, because the next steps need the colour's `RGBA` to
  // exist. The three channels passed here carry no alpha.
  const painted = solidFillFromRgb(between('R'), between('G'), between('B')).calculate({})
  const color = (painted.fill as CSolidFillSpec).color
  const alpha = between('A')
  if (alpha !== opaque) (color.RGBA as RGBA).A = alpha
  return color
}

type Line = Readonly<CLineSpec> | undefined

/** Returns the line at `progress`. Properties that differ get their default, except for the width and the fill. */
export function lineBetween(from: Line, to: Line, progress: number): Line {
  // A line missing on one side fades through its fill and keeps its full width. If both are
  // missing, `one` is undefined and is returned as it is.
  if (from === to || !from || !to) {
    const [one, opacity] = from ? [from, from === to ? 1 : 1 - progress] : [to, progress]
    if (!one?.fill || opacity === 1) return one
    const line = one.copy()
    line.fill = withOpacity(one.fill, opacity)
    return line
  }
  if (from.isEqual(to)) return to
  const line = from.copy().intersect(to)
  // Set after `intersect`, which doesn't keep a width that differs. Widths 10000 and 20000 give
  // 12500 at progress 0.25.
  line.w = Math.round(interpolate(from.w ?? defaultLineWidth, to.w ?? defaultLineWidth, progress))
  const fill = fillBetween(from.fill, to.fill, progress)
  // Fills that can't blend switch at half time here, so the caller gets a single line in every
  // case.
  line.fill = fill === 'none' ? undefined : (fill ?? (progress < 0.5 ? from.fill : to.fill))
  return line
}
