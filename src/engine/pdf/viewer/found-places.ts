import { millimetresPerPoint } from '../../common/base/constants/units'
import type { PageHighlight } from '../../common/page/highlights'
import { scrollForReading } from '../../word/blocks/scroll-for-reading'
import type { PageRect } from '../../word/text/block-element'
import { stackOf } from '../document/page-stack'
import type { CPdfPage } from '../document/pdf-page'
import type { ObjectText } from '../file/text-search'
import type { CPdfViewer } from './pdf-viewer'

/** Returns the smallest upright rectangle around a rotated one. */
function uprightBox({ x, y, width, height, direction: [c, s] = [1, 0] }: PageHighlight) {
  const offsets = [0, width * c, -height * s, width * c - height * s]
  const depths = [0, width * s, height * c, width * s + height * c]
  const [left, top] = [Math.min(...offsets), Math.min(...depths)]
  return { x: x + left, y: y + top, width: Math.max(...offsets) - left, height: Math.max(...depths) - top }
}

/** Returns the visible texts of form fields, text boxes and other objects on a page. */
export function textsOfObjects(page: CPdfPage): readonly ObjectText[] {
  return [...stackOf(page), ...page.objects.fields].flatMap(object => {
    const { shownText: text } = object
    if (!text || object.isShown?.('screen') === false) return []
    const { left, top, right, bottom } = object.bounds
    const [x, y] = [left * millimetresPerPoint, top * millimetresPerPoint]
    return [{ text, box: { x, y, width: right * millimetresPerPoint - x, height: bottom * millimetresPerPoint - y } }]
  })
}

/** Returns the place of the selected search result on its page as it is shown. Undefined if there is none. */
function findFoundPlace(viewer: CPdfViewer): PageRect | undefined {
  const { page, boxes } = viewer.search.current ?? {}
  const [box] = page === undefined || !boxes ? [] : viewer.shownBoxes(page, boxes)
  return page !== undefined && box ? { ...uprightBox(box), page } : undefined
}

/** Selects the next or previous search result and scrolls to it. Returns false if there is none. */
export function showNextFound(viewer: CPdfViewer, forward: boolean): boolean {
  const found = viewer.search.selectNext(forward)
  if (found) {
    viewer.file?.clearSelection()
    viewer.usedPage = viewer.pageAt(found.page)
  }
  const place = findFoundPlace(viewer)
  if (place) scrollForReading(viewer, place)
  viewer.pagesView?.overlayChanged()
  return found !== undefined
}

/** Searches pages whose text has just been read, while a search is open. */
export function searchPages(viewer: CPdfViewer, pages: readonly number[]): void {
  const { first, last } = viewer.visiblePages
  for (const page of pages) viewer.search.on(page)
  if (pages.some(page => first <= page && page <= last)) viewer.pagesView?.overlayChanged()
  tellFound(viewer)
}

function tellFound(viewer: CPdfViewer): void {
  const { search, editor } = viewer
  if (search.count === search.toldCount) return
  search.toldCount = search.count
  // The first result is shown as soon as it is found.
  if (!search.current) showNextFound(viewer, true)
  editor.raise('zyl_onSearchCountChanged', search.count)
}

/** Time for searching without a pause, in ms. */
const sliceLength = 6
const running = new WeakSet<CPdfViewer>()

/** Searches all pages that have been read, with pauses in which frames can be drawn. */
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
