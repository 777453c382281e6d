/** Annotations and drawings of a page lie above each other in one stack, in which the newest is the uppermost. */
import { onResetEngine } from '../../common/base/reset-engine'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { double } from '../../common/base/records/records'
import type { PointRect } from '../module/rendering-module'
import { isPageObject, type PdfPageObject } from './page-object'
import { PdfDFH } from './pdf-dfh'
import type { CPdfPage } from './pdf-page'

let highest = 0
onResetEngine(() => (highest = 0))

/** Above all that any page has. */
export const nextLevel = (): number => ++highest

const levelOf = ({ level = 0 }: PdfPageObject): number => level

/** From the lowest to the uppermost. */
export function inStack(objects: readonly PdfPageObject[]): readonly PdfPageObject[] {
  return objects.toSorted((one, other) => levelOf(one) - levelOf(other))
}

export function stackOf({ objects }: CPdfPage): readonly PdfPageObject[] {
  return inStack([...objects.drawings, ...objects.annotations])
}

const recordedLevel = recordedValue<PdfPageObject, number>(PdfDFH.Level, double, {
  isTarget: isPageObject,
  get: levelOf,
  put(object, level) {
    object.level = level
  },
  after: object => object.page?.onObjectChanged(object),
})

/** Puts an object of the page above one of the others, or below all. Part of a step. */
export function placeAbove(page: CPdfPage, object: PdfPageObject, lower: PdfPageObject | undefined): void {
  const levels = stackOf(page).flatMap(other => (other === object ? [] : levelOf(other)))
  const next = levels.find(level => !lower || level > levelOf(lower))
  const level = next === undefined ? nextLevel() : lower ? (levelOf(lower) + next) / 2 : next - 1
  recordedLevel.set(object, level)
}

const overlap = (one: PointRect, other: PointRect): boolean =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom

/** In the picture of the page it would be seen below one that lies below it. */
export function isCovered(object: PdfPageObject, by = (_lower: PdfPageObject): boolean => true): boolean {
  const { page, bounds } = object
  const others = page ? [...page.objects.drawings, ...page.objects.annotations] : []
  return others.some(
    other => levelOf(other) < levelOf(object) && other.coversPicture && overlap(other.bounds, bounds) && by(other),
  )
}

/** Those above it, as far as it reaches. */
export function coveredBy(object: PdfPageObject, page: CPdfPage, area: PointRect): readonly PdfPageObject[] {
  return stackOf(page).filter(other => levelOf(other) > levelOf(object) && overlap(other.bounds, area))
}
