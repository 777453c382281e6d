import { visibleBoxOf } from './hidden-parts'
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
      const area = page.isUnder(marks, object) && isOpaque(page, object) ? visibleBoxOf(page, object) : undefined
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

/** Whether the middle of `box` is in an area. Scans can consist of strips that are lower than a line of text. */
function containsMiddle({ left, top, right, bottom }: Box, box: Box): boolean {
  const [x, y] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
  return x > left && x < right && y > bottom && y < top
}
