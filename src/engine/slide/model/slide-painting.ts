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

export interface SlidePaintingOptions {
  /** Whether the page is drawn without anything for editing: for a show, for printing, or as a thumbnail. */
  readonly isForShow?: boolean
}

/**
 * Draws a page with the visible parts of its layout and master. Coordinates are in mm from the upper left corner.
 * Pending changes are laid out first.
 */
export function drawSlidePage(
  renderer: RendererBase,
  page: SlidePage,
  { isForShow = false }: SlidePaintingOptions = {},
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

/** Draws the background of a page and the visible parts of its layout and master. */
export function drawBehindDrawings(renderer: RendererBase, page: SlidePage): void {
  const { width, height } = page.size
  page.layOut()
  fillSlideBackground(renderer, page.backgroundFill, width, height)
  drawSources(renderer, page)
}

/** Draws the drawings of the layout and master that are visible on a page. */
export function drawSources(renderer: RendererBase, page: SlidePage): void {
  for (const source of shownSources(page)) {
    source.layOutForOthers()
    const shown = shownOfSource(source)
    // Slide numbers on the master show the number of this slide.
    if (page instanceof Slide && source.derive(() => renewFields(shown, page.number))) {
      page.hasNumber = true
      source.layOutForOthers()
    }
    for (const drawing of shown) drawing.draw(renderer)
  }
}

/** Returns the pages whose drawings are visible on this one, the master before the layout. */
export function shownSources(page: SlidePage): readonly SlidePage[] {
  const sources: SlidePage[] = []
  for (let next = page; next.placeholderSource && next.props.showMasterSp !== false; next = next.placeholderSource) {
    sources.unshift(next.placeholderSource)
  }
  return sources
}

/**
 * Returns the drawings that are also visible on other pages. Placeholders are not, because other pages have their own.
 */
export const shownOfSource = ({ drawings }: SlidePage): readonly GraphicObjectBase[] =>
  drawings.filter(drawing => !placeholderOf(drawing))

/**
 * Returns the drawings of the page itself in the order in which they are painted, from back to front. Shows with effects
 * paint them one by one, and presses look for the foremost one.
 */
export const paintedDrawings = ({ drawings }: SlidePage): readonly GraphicObjectBase[] => drawings

/** Draws the drawings of the page itself. `showsMarks` also marks those that other users have added. */
export function drawDrawings(renderer: RendererBase, page: SlidePage, showsMarks = false): void {
  page.layOut()
  for (const drawing of paintedDrawings(page)) {
    const color = showsMarks ? page.changeMarks.get(drawing) : undefined
    if (color) drawChangeMark(renderer, drawing, color)
    drawing.draw(renderer)
  }
}

/** Draws the icons of a page's comments, which have the same size on the screen at any zoom. */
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

/** Distance between a drawing that another user has added and its mark, in mm. */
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
