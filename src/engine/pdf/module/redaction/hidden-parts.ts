/** Removes what a page hides of its pictures. Office programs often keep the whole picture when it is cropped. */
import { type Box, boxesBeside, commonPart, widened } from './mark-boxes'
import type { ModulePage } from './module-page'
import { sizeOf } from './photos'

/** Removes the pixels of a picture that are outside of its clip path. The picture is gone if all are. */
export function removeHiddenParts(page: ModulePage, image: number): void {
  const [bounds, visible] = [page.boundsOf(image), visibleBoxOf(page, image)]
  if (!bounds || !visible) return
  // Pixels at the edge are partly visible.
  const [across, down] = sizeOf(page, image)
  const pixel = Math.sqrt(((bounds.right - bounds.left) * (bounds.top - bounds.bottom)) / (across * down))
  const hidden = boxesBeside(bounds, [widened(visible, pixel)])
  if (hidden.length === 0) return
  const others = page.objects.filter(object => object !== image)
  page.whileInactive(others, () => page.redact(hidden))
}

/** Returns the box around the part of an object that its clip paths leave visible, or undefined for an empty object. */
export function visibleBoxOf(page: ModulePage, object: number): Box | undefined {
  const bounds = page.boundsOf(object)
  return bounds && clipBoxesOf(page, object).reduce(commonPart, bounds)
}

/** Returns the boxes around the paths that clip an object. */
function clipBoxesOf({ module, heap }: ModulePage, object: number): readonly Box[] {
  const clip = module.FPDFPageObj_GetClipPath(object)
  const count = clip === 0 ? 0 : module.FPDFClipPath_CountPaths(clip)
  return heap.using(8, at =>
    Array.from({ length: Math.max(count, 0) }, (_, path) => {
      let [left, bottom, right, top] = [Infinity, Infinity, -Infinity, -Infinity]
      for (let index = 0; index < module.FPDFClipPath_CountPathSegments(clip, path); index++) {
        const segment = module.FPDFClipPath_GetPathSegment(clip, path, index)
        if (!module.FPDFPathSegment_GetPoint(segment, at, at + 4)) continue
        const [x = 0, y = 0] = heap.floats(at, 2)
        ;[left, right] = [Math.min(left, x), Math.max(right, x)]
        ;[bottom, top] = [Math.min(bottom, y), Math.max(top, y)]
      }
      return { left, top, right, bottom }
    }).filter(({ left, right }) => left <= right),
  )
}
