import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import type { ColorContext } from '../../../common/drawing/format/colors'
import { borderColor } from '../drawing/text-colors'
import type { CParagraphLine } from '../layout/layout-records'
import { finite } from '../props/text-constants'
import type { CBorder } from '../props/shading-border-measure'

/** Position of a border on the page, in mm. */
interface BorderPlace {
  readonly alignment: LineAlignment
  readonly y: number
  readonly left: number
  readonly right: number
  /** How far the line extends beyond its left end, so that corners are closed. */
  readonly leftExtension?: number
  /** How far the line extends beyond its right end, so that corners are closed. */
  readonly rightExtension?: number
  /** Whether the border is also drawn if the line has a single range that is empty. */
  readonly drawsSingleEmpty?: boolean
}

/** Draws a border above or below a line of text, with gaps where objects float. */
export function drawBorderLine(
  renderer: RendererBase,
  { ranges }: CParagraphLine,
  border: Readonly<CBorder>,
  place: BorderPlace,
  context: ColorContext,
): void {
  const { alignment, y, left, right, leftExtension = 0, rightExtension = 0, drawsSingleEmpty = false } = place
  const { R, G, B } = borderColor(border, context)
  renderer.setPenColor(R, G, B, 255)
  renderer.beginCommand('paragraphBorder')
  const fromLeft = ranges.toSorted((a, b) => a.x - b.x)
  fromLeft.forEach((range, index) => {
    const isFirst = index === 0
    const isLast = index === fromLeft.length - 1
    const isEmpty = range.startRun === range.endRun && range.start === range.end
    if (isEmpty && !(drawsSingleEmpty && fromLeft.length === 1)) return
    renderer.drawHorizontalLineExt(
      alignment,
      y,
      isFirst ? left : range.x,
      isLast ? right : range.xEnd,
      finite(border.Size),
      isFirst ? leftExtension : 0,
      isLast ? rightExtension : 0,
    )
  })
  renderer.endCommand()
}
