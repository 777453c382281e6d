import { commentDisplay } from '../../common/base/comment-display'
import type { UserColor } from '../../common/base/history/change'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { drawCommentIcon } from '../../common/graphics/canvas-decorations'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { CommentIconFlag } from '../../common/graphics/editor-icons'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { placeholderOf } from './placeholders'
import { Slide } from './slide'
import { fillSlideBackground } from './slide-background'
import { renewFields } from './slide-fields'
import type { SlidePage } from './slide-page'

export interface SlideDrawingOptions {
  /** Nobody edits the page there: it is shown, printed or made a small picture of. */
  readonly isForShow?: boolean
}

/**
 * Draws a page with what it shows of the pages that it follows, in mm from its upper left corner. What changes have marked is
 * brought up to date before.
 */
export function drawSlidePage(
  renderer: RendererBase,
  page: SlidePage,
  { isForShow = false }: SlideDrawingOptions = {},
): void {
  const { width, height } = page.size
  const isMeasured = renderer.kind === 'bounds'
  if (isMeasured && isForShow) {
    fillSlideBackground(renderer, undefined, width, height)
    return
  }
  drawBehindDrawings(renderer, page)
  const isEdited = !isForShow && !isMeasured && !renderer.purpose.isThumbnail
  drawDrawings(renderer, page, isEdited)
  if (!isEdited) return
  drawComments(renderer, page)
  page.props.timing?.drawOverlay(renderer)
}

/** What lies behind the drawings of a page. */
export function drawBehindDrawings(renderer: RendererBase, page: SlidePage): void {
  const { width, height } = page.size
  page.layOut()
  fillSlideBackground(renderer, page.backgroundFill, width, height)
  drawSources(renderer, page)
}

/** What stands on the pages that this one follows but is no placeholder there. */
export function drawSources(renderer: RendererBase, page: SlidePage): void {
  for (const source of shownSources(page)) {
    source.layOutForOthers()
    const shown = shownOfSource(source)
    // What the master shows on every slide has the number of this one.
    if (page instanceof Slide && source.derive(() => renewFields(shown, page.number))) source.layOutForOthers()
    for (const drawing of shown) drawing.draw(renderer)
  }
}

/** The pages whose drawings are seen through this one, the farthest first. */
export function shownSources(page: SlidePage): readonly SlidePage[] {
  const sources: SlidePage[] = []
  for (let next = page; next.placeholderSource && next.props.showMasterSp !== false; next = next.placeholderSource) {
    sources.unshift(next.placeholderSource)
  }
  return sources
}

/** Other pages have placeholders of their own. */
export const shownOfSource = ({ drawings }: SlidePage): readonly GraphicObjectBase[] =>
  drawings.filter(drawing => !placeholderOf(drawing))

/** What stands on the page itself, from back to front. */
export function drawDrawings(renderer: RendererBase, page: SlidePage, showsMarks = false): void {
  page.layOut()
  for (const drawing of page.drawings) {
    const color = showsMarks ? page.changeMarks.get(drawing) : undefined
    if (color) drawChangeMark(renderer, drawing, color)
    drawing.draw(renderer)
  }
}

/** Their icons, as large on the screen at any zoom. */
export function drawComments(renderer: RendererBase, { slideComments, currentComment }: SlidePage): void {
  if (!(renderer instanceof CanvasGraphics)) return
  renderer.transform(1, 0, 0, 1, 0, 0)
  for (const comment of slideComments) {
    if (!commentDisplay.admits(comment.data)) continue
    const { Selected, Answered } = CommentIconFlag
    const flags = (comment === currentComment ? Selected : 0) + (comment.replies.length > 0 ? Answered : 0)
    drawCommentIcon(renderer, flags, comment.x, comment.y)
  }
}

/** Around a drawing that somebody else has added, in mm. */
const markDistance = 3

function drawChangeMark(renderer: RendererBase, { bounds }: GraphicObjectBase, { r, g, b }: UserColor): void {
  const { left, top, right, bottom } = bounds
  const { globalAlpha } = renderer
  renderer.transform(1, 0, 0, 1, 0, 0)
  renderer.globalAlpha = globalAlpha / 2
  renderer.setPenColor(r, g, b, 255)
  renderer.setPenWidth(0)
  renderer.rect(
    left - markDistance,
    top - markDistance,
    right - left + 2 * markDistance,
    bottom - top + 2 * markDistance,
  )
  renderer.stroke()
  renderer.globalAlpha = globalAlpha
}
