import type { RendererBase } from '../../common/graphics/renderer-base'
import { fillSlideBackground } from './slide-background'
import { placeholderOf } from './placeholders'
import { Slide } from './slide'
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
  if (renderer.kind === 'bounds' && isForShow) {
    fillSlideBackground(renderer, undefined, width, height)
    return
  }
  drawBehindDrawings(renderer, page)
  drawDrawings(renderer, page)
  if (!isForShow && !renderer.purpose.isThumbnail && renderer.kind !== 'bounds')
    page.props.timing?.drawOverlay(renderer)
}

/** The background, and what stands on the pages that this one follows but is no placeholder there. */
export function drawBehindDrawings(renderer: RendererBase, page: SlidePage): void {
  const { width, height } = page.size
  page.layOut()
  fillSlideBackground(renderer, page.backgroundFill, width, height)
  for (const source of shownSources(page)) {
    source.layOut()
    const shown = source.drawings.filter(drawing => !placeholderOf(drawing))
    if (page instanceof Slide && renewFields(shown, page.number)) source.layOut()
    for (const drawing of shown) drawing.draw(renderer)
  }
}

/** The pages whose drawings are seen through this one, the farthest first. */
function shownSources(page: SlidePage): readonly SlidePage[] {
  const sources: SlidePage[] = []
  for (let next = page; next.placeholderSource && next.props.showMasterSp !== false; next = next.placeholderSource) {
    sources.unshift(next.placeholderSource)
  }
  return sources
}

export function drawDrawings(renderer: RendererBase, page: SlidePage): void {
  page.layOut()
  for (const drawing of page.drawings) drawing.draw(renderer)
}
