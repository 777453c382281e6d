/**
 * The order in which the annotations and drawings of a page cover each other. They share one stack with the newest on
 * top.
 */
import { onResetEngine } from '../../common/base/reset-engine'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { double } from '../../common/base/records/records'
import type { PointRect } from '../module/rendering-module'
import { isPageObject, type PdfPageObject } from './page-object'
import { PdfDFH } from './pdf-dfh'
import type { CPdfPage } from './pdf-page'

let highest = 0
onResetEngine(() => (highest = 0))

/** Returns a level above all levels that were used before, on any page. */
export const nextLevel = (): number => ++highest

const levelOf = ({ level = 0 }: PdfPageObject): number => level

/** Returns the annotations and drawings of a page, from the lowest to the topmost. */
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

/**
 * Moves an object of the page directly above `lower`, or below all others if `lower` is undefined. Must be called in an
 * action.
 */
export function placeAbove(page: CPdfPage, object: PdfPageObject, lower: PdfPageObject | undefined): void {
  const levels = stackOf(page).flatMap(other => (other === object ? [] : levelOf(other)))
  const next = levels.find(level => !lower || level > levelOf(lower))
  const level = next === undefined ? nextLevel() : lower ? (levelOf(lower) + next) / 2 : next - 1
  recordedLevel.set(object, level)
}

/**
 * Updates `isCovered` for the annotations and drawings of a page. If a lower object is painted over the page's own
 * picture, objects above it must be painted over the picture too. Returns the objects whose appearance has changed.
 */
export function settleStack(page: CPdfPage): readonly PdfPageObject[] {
  const { drawings, annotations } = page.objects
  // The page's own picture shows fields on top, where their background would hide a signature.
  const fields = page.objects.fields.filter(({ covers }) => covers)
  const isMixed = [...fields, ...drawings, ...annotations].some(
    ({ covers, isCovered }) => isCovered || covers === 'all' || (covers && drawings.length > 0),
  )
  const changed: PdfPageObject[] = []
  const lower = { all: fields.map(({ bounds }) => bounds), little: [] as PointRect[] }
  for (const object of isMixed ? stackOf(page) : []) {
    // Annotations look best in the page's own picture, as the program that made them has drawn them. Notes and marks
    // below an annotation are no reason to paint it again.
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
