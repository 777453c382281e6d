import { Shape } from '../../common/drawing/objects/shape/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PagePoint } from '../../common/page/view-port'
import type { CBlockContainer } from '../blocks/block-container'
import type { PageRect } from '../text/block-element'
import { runRects } from '../text/cursor/selection-shapes'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { controlsInParagraph } from './form-list'
import type { CInlineContentControl } from './inline-control'

/** Returns the areas that a control covers on a page of the document, in mm. */
export function controlRects(control: CInlineContentControl, page: number): readonly PageRect[] {
  const { paragraph } = control
  if (!paragraph) return []
  const index = paragraph.parts.findIndex(part => part.page === page)
  if (index < 0) return []
  const text = containerOf(paragraph.parent)
  const box = text?.isFixedForm && control.parent === paragraph && text.owner instanceof Shape && text.owner.shownText
  if (box && box.seen) {
    const { left, top, right, bottom } = box.seen
    return [{ page, x: left, y: top, width: right - left, height: bottom - top }]
  }
  const runs = new Set<unknown>(runsOf(control))
  const rects: PageRect[] = []
  // If the page has columns, a paragraph can have several parts on it.
  for (let i = index; paragraph.parts[i]?.page === page; i++)
    rects.push(...runRects(paragraph, i, run => runs.has(run)))
  return rects
}

/** Returns the drawing that gives a form a fixed size. Undefined if the form has none. */
export function frameAround({ paragraph }: CInlineContentControl): CParagraphDrawing | undefined {
  const text = containerOf(paragraph?.parent)
  const drawing = text?.isFixedForm && text.owner instanceof Shape ? text.owner.props.parent : undefined
  return drawing instanceof CParagraphDrawing ? drawing : undefined
}

/**
 * Returns a point for use in a text. In a header or footer, its page becomes the one for which the text is currently
 * laid out.
 */
export function onLaidOutPage(text: CBlockContainer | undefined, point: PagePoint): PagePoint {
  return text?.getHeaderFooterKind() ? { ...point, page: text.pageOfColumn(0) } : point
}

/** Distance, in mm, from the edge of a line at which a point is certainly inside it, despite rounding. */
const inset = 0.001

/**
 * Returns the point in a control's lines on the same page that is nearest to a given point. A line at the same height
 * is preferred.
 */
export function nearestPointIn(control: CInlineContentControl, { x, y, page }: PagePoint): Point | undefined {
  let nearest: Point | undefined
  let [least, leastAcross] = [Infinity, Infinity]
  for (const rect of controlRects(control, page)) {
    const [right, bottom] = [rect.x + rect.width, rect.y + rect.height]
    const down = Math.max(rect.y - y, y - bottom, 0)
    const across = Math.max(rect.x - x, x - right, 0)
    const isNearer = down < least - inset || (down < least + inset && across < leastAcross)
    if (!isNearer) continue
    nearest = {
      x: across > 0 ? Math.min(Math.max(x, rect.x + inset), right - inset) : x,
      y: down > 0 ? Math.min(Math.max(y, rect.y + inset), bottom - inset) : y,
    }
    ;[least, leastAcross] = [down, across]
  }
  return nearest
}

/**
 * Returns the innermost control of a paragraph at a point of a page, or the nearest one within `reach`. Lengths are in
 * mm.
 */
export function controlAtPoint(
  paragraph: CParagraph,
  { x, y, page }: PagePoint,
  reach: number,
): CInlineContentControl | undefined {
  let found: CInlineContentControl | undefined
  let least = reach
  for (const control of controlsInParagraph(paragraph)) {
    for (const rect of controlRects(control, page)) {
      const distance = Math.max(rect.x - x, x - rect.x - rect.width, rect.y - y, y - rect.y - rect.height, 0)
      if (distance > least) continue
      least = distance
      found = control
    }
  }
  return found
}
