import { clipBoxesOf } from './hidden-parts'
import type { Box } from './mark-boxes'
import { type ModulePage, PageObject } from './module-page'
import { Label } from './paint-labels'

/**
 * Returns the text objects that nobody sees because a picture under one of the marks covers them. Some programs put the
 * recognised text of a scanned page below its picture.
 */
export function textsBelowPictures(page: ModulePage, marks: readonly Box[]): ReadonlySet<number> {
  const pictures: Box[] = []
  const texts = new Set<number>()
  // The last object is on top.
  for (const object of page.objects.toReversed()) {
    if (page.isOf(PageObject.Image, object)) {
      const area = page.isUnder(marks, object) && isOpaque(page, object) ? visibleAreaOf(page, object) : undefined
      if (area) pictures.push(area)
    } else if (pictures.length > 0 && page.isOf(PageObject.Text, object)) {
      const bounds = page.boundsOf(object)
      if (bounds && pictures.some(picture => containsMiddle(picture, bounds))) texts.add(object)
    }
  }
  return texts
}

/**
 * Before `preparePage` has labelled the masked pictures under a mark, they count as opaque. Titles can then lose a whole
 * word instead of some of its letters.
 */
const isOpaque = (page: ModulePage, image: number): boolean =>
  !page.module.FPDFPageObj_HasTransparency(image) && !page.labelsOf(image).has(Label.Masked)

const visibleAreaOf = (page: ModulePage, image: number): Box | undefined => {
  const bounds = page.boundsOf(image)
  return (
    bounds &&
    clipBoxesOf(page, image).reduce(
      (area, clip) => ({
        left: Math.max(area.left, clip.left),
        top: Math.min(area.top, clip.top),
        right: Math.min(area.right, clip.right),
        bottom: Math.max(area.bottom, clip.bottom),
      }),
      bounds,
    )
  )
}

/** Whether the middle of `box` is in an area. Scans can consist of strips that are lower than a line of text. */
function containsMiddle({ left, top, right, bottom }: Box, box: Box): boolean {
  const [x, y] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
  return x > left && x < right && y > bottom && y < top
}
