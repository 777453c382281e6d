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
export function stackOf({ objects }: CPdfPage): readonly PdfPageObject[] {
  return [...objects.drawings, ...objects.annotations].sort((one, other) => levelOf(one) - levelOf(other))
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

/**
 * The picture of a page would show an object below one that lies under it, if that is painted over the picture: so it is painted too.
 * Answers those that look different for that.
 */
export function settleStack(page: CPdfPage): readonly PdfPageObject[] {
  const { drawings, annotations } = page.objects
  const isMixed = [...drawings, ...annotations].some(
    ({ covers, isCovered }) => isCovered || covers === 'all' || (covers && drawings.length > 0),
  )
  const changed: PdfPageObject[] = []
  const lower = { all: [] as PointRect[], little: [] as PointRect[] }
  for (const object of isMixed ? stackOf(page) : []) {
    // What other programs have drawn looks best in their own picture: notes and marks are no reason to leave that.
    const covering = object.layer === 'drawings' ? [...lower.all, ...lower.little] : lower.all
    const { bounds } = object
    const isCovered = covering.some(area => overlap(area, bounds))
    if (isCovered !== (object.isCovered ?? false)) {
      object.isCovered = isCovered
      object.layOut?.()
      changed.push(object)
    }
    if (object.covers) lower[object.covers].push(bounds)
  }
  return changed
}

const overlap = (one: PointRect, other: PointRect): boolean =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom
