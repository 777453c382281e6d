/** Finds the boxes of pages, in their own coordinates, with y upwards. */
import type { OpenedModule } from './changed-file'
import type { PointRect } from './rendering-module'

/** Numbers that the WebAssembly module uses for the boxes of a page. */
const PageBox = { Media: 0, Crop: 1 } as const

/** Media box of pages that have none, in points. */
const defaultMedia: PointRect = { left: 0, top: 792, right: 612, bottom: 0 }

/**
 * Returns the visible part of a page: the part that the media box and the crop box have in common, or the whole media
 * box if they don't overlap.
 */
export function shownPart(media: PointRect = defaultMedia, crop: PointRect = media): PointRect {
  const common = {
    left: Math.max(media.left, crop.left),
    top: Math.min(media.top, crop.top),
    right: Math.min(media.right, crop.right),
    bottom: Math.max(media.bottom, crop.bottom),
  }
  return common.left < common.right && common.bottom < common.top ? common : media
}

/** Returns the media box of a page in an open file. `page` is its index. */
export const readMediaBox = (opened: OpenedModule, file: number, page: number): PointRect | undefined =>
  readBox(opened, file, page, PageBox.Media)

/** Returns the visible part of a page in an open file. `page` is its index. */
export const readShownBox = (opened: OpenedModule, file: number, page: number): PointRect =>
  shownPart(readMediaBox(opened, file, page), readBox(opened, file, page, PageBox.Crop))

function readBox({ module, heap }: OpenedModule, file: number, page: number, kind: number): PointRect | undefined {
  return heap.using(16, at => {
    if (!module.EPDF_GetPageBoxByIndex(file, page, kind, at)) return undefined
    const [left = 0, top = 0, right = 0, bottom = 0] = heap.floats(at, 4)
    return { left, top, right, bottom }
  })
}
