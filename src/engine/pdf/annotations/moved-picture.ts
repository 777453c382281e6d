/**
 * Positions of pictures from a file. These pictures are still shown for annotations that can't be drawn with the same
 * result.
 */
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import { PdfAnnotationType, PdfLineEnding } from '../module/pdf-codes'
import type { CPdfAnnotationProps } from './annotation-props'

type Props = Readonly<CPdfAnnotationProps>

/** Returns moved coordinates. `coordinates` has alternating x and y. */
export function movedBy(coordinates: readonly number[] = [], { x, y }: Point): readonly number[] {
  return coordinates.map((length, index) => length + (index % 2 === 0 ? x : y))
}

/** Returns transformed coordinates. `coordinates` has alternating x and y. */
export function mappedBy(coordinates: readonly number[], transform: Readonly<Matrix2D>): readonly number[] {
  return coordinates.map((length, index) =>
    index % 2 === 0 ? transform.mapX(length, coordinates[index + 1]!) : transform.mapY(coordinates[index - 1]!, length),
  )
}

/** Largest distance between two positions that count as the same, in points. */
const tolerance = 0.01

/** Returns the distance by which all points were moved, or undefined if it isn't the same for all of them. */
export function movementBetween(before: readonly number[] = [], after: readonly number[] = []): Point | undefined {
  const [x, y] = [(after[0] ?? 0) - (before[0] ?? 0), (after[1] ?? 0) - (before[1] ?? 0)]
  const isMoved = movedBy(before, { x, y }).every(
    (length, index) => Math.abs(length - (after[index] ?? NaN)) < tolerance,
  )
  return isMoved && before.length === after.length ? { x, y } : undefined
}

/**
 * Returns the transform from the picture's position in the file to its current one.
 * Undefined if the annotation must be drawn from its fields. Stamps are never drawn from them, and lines with a caption
 * or leader lines only if more than their position has changed.
 */
export function pictureTransform(before: Props, now: Props): Readonly<Matrix2D> | undefined {
  if (now.type === PdfAnnotationType.Stamp) return stampTransform(cornersOfStamp(before), cornersOfStamp(now))
  const hasMore = now.isCaptionShown || Boolean(now.leaderLength) || Boolean(now.leaderExtension)
  if (now.type !== PdfAnnotationType.Line || !hasMore) return undefined
  const movement = movementBetween(before.points, now.points)
  return movement && isSameLine(before, now) ? new Matrix2D(1, 0, 0, 1, movement.x, movement.y) : undefined
}

function isSameLine(before: Props, now: Props): boolean {
  if (now.isCaptionShown && before.comment.text !== now.comment.text) return false
  const compared = now.copy()
  const { rect, points, comment } = before
  Object.assign(compared, { rect, points, comment })
  for (const end of ['startEnding', 'endEnding'] as const) {
    if ((now[end] ?? PdfLineEnding.None) === (before[end] ?? PdfLineEnding.None)) compared[end] = before[end]
  }
  return compared.isEqual(before)
}

/**
 * Returns the corners of a stamp's picture, as alternating x and y. The upper left corner is followed by the lower left
 * one.
 */
export function cornersOfStamp({
  innerQuad,
  rect = [],
}: Partial<Pick<Props, 'innerQuad' | 'rect'>>): readonly number[] {
  const [left = 0, top = 0, right = 0, bottom = 0] = rect
  return innerQuad ?? [left, top, left, bottom, right, bottom, right, top]
}

/**
 * Returns the transform between two positions of a stamp, given by its corners. Undefined if the first position has no
 * size.
 */
function stampTransform(before: readonly number[], now: readonly number[]): Readonly<Matrix2D> | undefined {
  const back = matrixOfCorners(before).inverse()
  return back?.multiply(matrixOfCorners(now))
}

/** Returns the transform from a square with sides of 1 to the picture. */
export function matrixOfCorners([x = 0, y = 0, lowerX = 0, lowerY = 0, , , rightX = 0, rightY = 0]: readonly number[]) {
  return new Matrix2D(rightX - x, rightY - y, lowerX - x, lowerY - y, x, y)
}
