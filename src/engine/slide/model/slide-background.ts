import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { ShapePainter } from '../../common/graphics/shape-painter'
import { CSchemeColorRef, schemeColor, type CDrawingColor } from '../../common/drawing/format/colors'
import { CGradientFillSpec, CSolidFillSpec, solidFillFromRgb, type CFillSpec } from '../../common/drawing/format/fills'
import { drawingColorOf, isLegible } from '../../word/text/drawing/text-colors'
import type { CSlideBackground } from './page-props'
import type { SlidePage } from './slide-page'

const { bg1, bg2, tx1 } = ThemeColorSlot
const white: Readonly<CFillSpec> = solidFillFromRgb(255, 255, 255).calculate({}).share()

/**
 * Returns the background of the page, or of the closest layout or master that has one. Returns undefined if there is
 * none.
 */
function findBackground(page: SlidePage): Readonly<CSlideBackground> | undefined {
  let next: SlidePage | undefined = page
  while (next && !next.props.background) next = next.placeholderSource
  return next?.props.background
}

/** Returns the fill behind the drawings of a page, with its final colours. It is white if no background is set. */
export function calculateBackground(page: SlidePage): Readonly<CFillSpec> {
  const background = findBackground(page)
  if (!background) return white
  const { bgPr, bgRef } = background
  const { theme } = page
  const ofTheme = bgRef && theme?.props.fmtScheme.fillStyle(bgRef.idx ?? 0, bgRef.color)
  return (bgPr ?? ofTheme)?.calculate(page.colorContext).share() ?? white
}

/** Whether a colour is one of the theme's two colours for backgrounds, or a shade of them. */
export function isBackgroundColor({ color }: Readonly<CDrawingColor>): boolean {
  return color instanceof CSchemeColorRef && (color.id === bg1 || color.id === bg2)
}

/**
 * Whether a page has its own background, and one that stays about as dark with every theme. Only the background colours
 * of a theme can be light in one theme and dark in another.
 */
export function hasFixedBackground({ props: { background } }: SlidePage): boolean {
  const fill = background?.bgPr?.fill
  const filled = fill instanceof CGradientFillSpec ? (fill.gsLst ?? []) : fill instanceof CSolidFillSpec ? [fill] : []
  return fill !== undefined && !filled.some(({ color }) => isBackgroundColor(color))
}

/**
 * Whether the theme's colour for text can be read on the background of the page. Pictures and gradients count as
 * legible, because they have no single colour.
 */
export function isTextLegible(page: SlidePage): boolean {
  const background = calculateBackground(page)
  if (!(background.fill instanceof CSolidFillSpec)) return true
  return isLegible(drawingColorOf(schemeColor(tx1), page.colorContext), background.getRGBAColor())
}

/**
 * Fills an area as the background of a slide. `width` and `height` are in mm. The area is first painted white, because
 * `fill` can be transparent.
 */
export function fillSlideBackground(
  renderer: RendererBase,
  fill: Readonly<CFillSpec> | undefined,
  width: number,
  height: number,
): void {
  const box = {
    transform: new Matrix2D(),
    extX: width,
    extY: height,
    bounds: { left: 0, top: 0, right: width, bottom: height },
  }
  renderer.setIntegerGrid(false)
  const { visibleArea: seen } = renderer
  // Skips an area beside the slide. It then needs no memory unless a drawing extends into it.
  if (seen && (seen.left >= width || seen.right <= 0 || seen.top >= height || seen.bottom <= 0)) return
  for (const brush of [white, fill]) if (brush) new ShapePainter(renderer, box, brush, undefined).draw()
}
