/** Reads and changes the position of a stamp's picture in its rectangle (ISO 32000-1, 12.5.5). */
import { PDFDict, type PDFDocument, PDFName, PDFStream } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { cornersOfStamp, matrixOfCorners } from '../annotations/moved-picture'
import { asNumbers, rectOf } from './annotation-values'
import type { PointRect } from './rendering-module'

const key = (name: string): PDFName => PDFName.of(name)

/** Returns the picture that the file shows for an annotation or a widget, or undefined if it has none. */
export function pictureOf(annotation: PDFDict): PDFStream | undefined {
  const appearances = annotation.lookup(key('AP'))
  const normal = appearances instanceof PDFDict ? appearances.lookup(key('N')) : undefined
  const state = annotation.lookup(key('AS'))
  const shown = normal instanceof PDFDict && state instanceof PDFName ? normal.lookup(state) : normal
  return shown instanceof PDFStream ? shown : undefined
}

/**
 * Returns the transformation from a square with sides of 1 to the box of the picture, with the upper left corners
 * matching. Returns undefined if the box is empty.
 */
function boxOf({ dict }: PDFStream): Matrix2D | undefined {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = asNumbers(dict.lookup(key('BBox'))) ?? []
  const [width, height] = [Math.abs(x2 - x1), Math.abs(y2 - y1)]
  const isSeen = width > 0 && height > 0
  return isSeen ? new Matrix2D(width, 0, 0, -height, Math.min(x1, x2), Math.max(y1, y2)) : undefined
}

const squareCorners = [
  { x: 0, y: 0 },
  { x: 0, y: 1 },
  { x: 1, y: 1 },
  { x: 1, y: 0 },
] as const

/** Largest difference between two coordinates that count as equal, in points. */
const samePlace = 0.05
const areSame = (one: readonly number[], other: readonly number[]): boolean =>
  one.every((length, index) => Math.abs(length - (other[index] ?? NaN)) < samePlace)

/**
 * Returns the corners of a rotated picture, in the order of `cornersOfStamp`. Returns undefined for a picture that is
 * upright in its rectangle, or skewed.
 */
export function innerQuadOf(stamp: PDFDict, page: PointRect): readonly number[] | undefined {
  const picture = pictureOf(stamp)
  const turned = picture && boxOf(picture)
  const rect = rectOf(stamp.lookup(key('Rect')), page)
  if (!turned || !rect) return undefined
  const [a = 1, b = 0, c = 0, d = 1, e = 0, f = 0] = asNumbers(picture.dict.lookup(key('Matrix'))) ?? []
  turned.multiply(new Matrix2D(a, b, c, d, e, f))
  const [xs, ys] = [squareCorners.map(at => turned.mapX(at.x, at.y)), squareCorners.map(at => turned.mapY(at.x, at.y))]
  const [left, right, bottom, top] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
  if (!(right > left && top > bottom)) return undefined
  // The picture fills the rectangle, regardless of its own size.
  const [x, y, end, foot] = rect
  const corners = squareCorners.flatMap((_, index) => [
    x + ((xs[index]! - left) * (end - x)) / (right - left),
    y + ((top - ys[index]!) * (foot - y)) / (top - bottom),
  ])
  return areSame(corners, cornersOfStamp({ rect })) || isSlanted(corners) ? undefined : corners
}

const slant = 0.01

function isSlanted(corners: readonly number[]): boolean {
  const { a, b, c, d } = matrixOfCorners(corners)
  return Math.abs(a * c + b * d) > slant * Math.hypot(a, b) * Math.hypot(c, d)
}

/**
 * Transforms the picture of a stamp so that its corners are at `corners`. The stamp gets its own copy, because others
 * can use the same picture.
 */
export function turnPicture(
  { context }: PDFDocument,
  stamp: PDFDict,
  corners: readonly number[],
  page: PointRect,
): void {
  const picture = pictureOf(stamp)
  const before = innerQuadOf(stamp, page) ?? cornersOfStamp({ rect: rectOf(stamp.lookup(key('Rect')), page) })
  const matrix = picture && boxOf(picture)?.inverse()
  if (!matrix || areSame(corners, before)) return
  const { a, b, c, d, e, f } = matrix
    .multiply(matrixOfCorners(corners))
    .multiply(new Matrix2D(1, 0, 0, -1, page.left, page.top))
  const copy = picture.clone(context)
  copy.dict.set(key('Matrix'), context.obj([a, b, c, d, e, f]))
  stamp.set(key('AP'), context.obj({ N: context.register(copy) }))
  stamp.delete(key('AS'))
}
