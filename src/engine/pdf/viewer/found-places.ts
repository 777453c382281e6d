import type { PageHighlight } from '../../common/page/highlights'
import type { CPdfViewer } from './pdf-viewer'

/** The upright rectangle around a turned one. */
function uprightBox({ x, y, width, height, direction: [c, s] = [1, 0] }: PageHighlight) {
  const ways = [0, width * c, -height * s, width * c - height * s]
  const depths = [0, width * s, height * c, width * s + height * c]
  const [left, top] = [Math.min(...ways), Math.min(...depths)]
  return { x: x + left, y: y + top, width: Math.max(...ways) - left, height: Math.max(...depths) - top }
}

/** Goes to the next place that the search has found, or to the one before. False while there is none. */
export function showNextFound(viewer: CPdfViewer, forward: boolean): boolean {
  const found = viewer.search.selectNext(forward)
  if (found) viewer.file?.clearSelection()
  const [box] = found ? viewer.shownBoxes(found.page, found.boxes) : []
  if (found && box) viewer.scrollTo({ ...uprightBox(box), page: found.page })
  viewer.view?.overlayChanged()
  return found !== undefined
}

/** The text of these pages has been read while a search is open. */
export function searchPages(viewer: CPdfViewer, pages: readonly number[]): void {
  const { search, editor } = viewer
  const { count, current } = search
  for (const page of pages) search.on(page)
  if (search.count === count) return
  // Who searches in a file that has just been opened sees the first place as soon as there is one.
  if (current) viewer.view?.overlayChanged()
  else showNextFound(viewer, true)
  editor.raise('zyl_onSearchCountChanged', search.count)
}
