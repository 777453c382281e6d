import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { ShapePainter } from '../../common/graphics/shape-painter'
import { solidFillFromRgb, type CFillSpec } from '../../common/drawing/format/fills'
import type { CSlideBackground } from './page-props'
import type { SlidePage } from './slide-page'

const white: Readonly<CFillSpec> = solidFillFromRgb(255, 255, 255).calculate({}).share()

/** That of the page, or of the next one that it follows and that has any. */
function findBackground(page: SlidePage): Readonly<CSlideBackground> | undefined {
  let next: SlidePage | undefined = page
  while (next && !next.props.background) next = next.placeholderSource
  return next?.props.background
}

/** What lies behind the drawings of a page, with the colours that it has there. White where nobody says anything. */
export function calculateBackground(page: SlidePage): Readonly<CFillSpec> {
  const background = findBackground(page)
  if (!background) return white
  const { bgPr, bgRef } = background
  const { theme } = page
  const ofTheme = bgRef && theme?.props.fmtScheme.fillStyle(bgRef.idx ?? 0, bgRef.color)
  return (bgPr ?? ofTheme)?.calculate(page.colorContext).share() ?? white
}

/** Fills a rectangle in mm as a slide is filled: white below whatever lets something through. */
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
  // Room beside the slide takes no memory until something sticks out into it.
  if (seen && (seen.left >= width || seen.right <= 0 || seen.top >= height || seen.bottom <= 0)) return
  for (const brush of [white, fill]) if (brush) new ShapePainter(renderer, box, brush, undefined).draw()
}
