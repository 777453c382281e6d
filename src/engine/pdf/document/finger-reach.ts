import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PointRect } from '../module/rendering-module'
import type { PdfPageObject } from './page-object'
import type { CPdfPage } from './pdf-page'

/** Largest distance, in layout pixels, at which a finger still hits a form field. */
const reachOfFinger = 12

/**
 * Returns the form field next to a finger that is beside all objects. Undefined if no field is near enough, or if the
 * finger is on a link.
 */
export function fieldNear(page: CPdfPage, point: Point): PdfPageObject | undefined {
  const { pixelSize = 0 } = page.viewPort ?? {}
  let least = (reachOfFinger * pixelSize) / millimetresPerPoint
  let nearest: PdfPageObject | undefined
  for (const field of page.objects.fields) {
    // A field has a drawing while the form is edited.
    if (!field.answers || field.drawing || field.isShown?.('screen') === false) continue
    const distance = distanceTo(field.bounds, point)
    if (distance > least) continue
    nearest = field
    least = distance
  }
  return nearest && isOnLink(page, point) ? undefined : nearest
}

const distanceTo = ({ left, top, right, bottom }: PointRect, { x, y }: Point): number =>
  Math.hypot(Math.max(left - x, x - right, 0), Math.max(top - y, y - bottom, 0))

function isOnLink({ document, entry }: CPdfPage, point: Point): boolean {
  const links = document?.file ? entry.linksOf(document.file.module) : []
  return links.some(link => distanceTo(link, point) === 0)
}
