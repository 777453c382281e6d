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
  const { first, last } = viewer.visiblePages
  for (const page of pages) viewer.search.on(page)
  if (pages.some(page => first <= page && page <= last)) viewer.view?.overlayChanged()
  tellFound(viewer)
}

function tellFound(viewer: CPdfViewer): void {
  const { search, editor } = viewer
  if (search.count === search.toldCount) return
  search.toldCount = search.count
  // Who searches sees the first place as soon as there is one.
  if (!search.current) showNextFound(viewer, true)
  editor.raise('zyl_onSearchCountChanged', search.count)
}

/** In ms: so long pages are searched in one go. */
const sliceLength = 6
const running = new WeakSet<CPdfViewer>()

/** Searches all pages that have been read, and leaves time for frames. */
export function searchFile(viewer: CPdfViewer): void {
  const isGoingOn = viewer.search.searchFor(sliceLength)
  tellFound(viewer)
  if (!isGoingOn || running.has(viewer)) return
  running.add(viewer)
  setTimeout(() => {
    running.delete(viewer)
    searchFile(viewer)
  })
}
