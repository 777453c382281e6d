import { Shape } from '../../common/drawing/objects/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PagePoint } from '../../common/page/view-port'
import type { CBlockContainer } from '../blocks/block-container'
import type { PageRect } from '../text/block-element'
import { runRects } from '../text/cursor/selection-shapes'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { controlsInParagraph } from './form-list'
import type { CInlineContentControl } from './inline-control'

/** What the control takes of the lines on a page of the document, in mm there. */
export function controlRects(control: CInlineContentControl, page: number): readonly PageRect[] {
  const { paragraph } = control
  if (!paragraph) return []
  const index = paragraph.pages.findIndex(shown => shown.page === page)
  if (index < 0) return []
  const text = containerOf(paragraph.parent)
  const box = text?.isFixedForm && control.parent === paragraph && text.owner instanceof Shape && text.owner.shownText
  if (box && box.seen) {
    const { left, top, right, bottom } = box.seen
    return [{ page, x: left, y: top, width: right - left, height: bottom - top }]
  }
  const runs = new Set<unknown>(runsOf(control))
  const rects: PageRect[] = []
  // In a page with columns, a paragraph can go on beside itself.
  for (let i = index; paragraph.pages[i]?.page === page; i++)
    rects.push(...runRects(paragraph, i, run => runs.has(run)))
  return rects
}

/** A header is laid out for one of the pages that show it. */
export function onLaidOutPage(text: CBlockContainer | undefined, point: PagePoint): PagePoint {
  return text?.getHeaderFooterKind() ? { ...point, page: text.absolutePage(0) } : point
}

/** In mm. A point so far inside a line is in it, however it is rounded. */
const inset = 0.001

/** The point of a control's lines on a page that is nearest to another one there: in the line beside it, if there is one. */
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

/** The innermost control of a paragraph at a point of a page, in mm; one that is at most so far away. */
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
