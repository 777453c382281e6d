/** The pictures that files have of annotations go on being shown where nothing else could draw the same. */
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import { PdfAnnotationType, PdfLineEnding } from '../module/pdf-codes'
import type { CPdfAnnotationProps } from './annotation-props'

type Props = Readonly<CPdfAnnotationProps>

/** x and y in turn. */
export function movedBy(places: readonly number[] = [], { x, y }: Point): readonly number[] {
  return places.map((length, index) => length + (index % 2 === 0 ? x : y))
}

/** In points. */
const tolerance = 0.01

/** How far all places have gone; undefined when they have not gone together. */
export function wayBetween(before: readonly number[] = [], after: readonly number[] = []): Point | undefined {
  const [x, y] = [(after[0] ?? 0) - (before[0] ?? 0), (after[1] ?? 0) - (before[1] ?? 0)]
  const isMoved = movedBy(before, { x, y }).every(
    (length, index) => Math.abs(length - (after[index] ?? NaN)) < tolerance,
  )
  return isMoved && before.length === after.length ? { x, y } : undefined
}

/**
 * From where the file has the picture to where it belongs now. Undefined when the annotation is drawn anew: stamps never are, and
 * lines with a caption or leader lines only when they have become others.
 */
export function pictureWay(before: Props, now: Props): Readonly<Matrix2D> | undefined {
  if (now.type === PdfAnnotationType.Stamp) return stampWay(cornersOfStamp(before), cornersOfStamp(now))
  const hasMore = now.isCaptionShown || Boolean(now.leaderLength) || Boolean(now.leaderExtension)
  if (now.type !== PdfAnnotationType.Line || !hasMore) return undefined
  const way = wayBetween(before.points, now.points)
  return way && isSameLine(before, now) ? new Matrix2D(1, 0, 0, 1, way.x, way.y) : undefined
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

/** Those of its picture: the upper left one, the lower left one, and on around it. */
export function cornersOfStamp({
  innerQuad,
  rect = [],
}: Partial<Pick<Props, 'innerQuad' | 'rect'>>): readonly number[] {
  const [left = 0, top = 0, right = 0, bottom = 0] = rect
  return innerQuad ?? [left, top, left, bottom, right, bottom, right, top]
}

/** Undefined for a stamp without any size. */
function stampWay(before: readonly number[], now: readonly number[]): Readonly<Matrix2D> | undefined {
  const back = matrixOfCorners(before).inverse()
  return back?.multiply(matrixOfCorners(now))
}

/** From a square with sides of 1 to the picture. */
export function matrixOfCorners([x = 0, y = 0, lowerX = 0, lowerY = 0, , , rightX = 0, rightY = 0]: readonly number[]) {
  return new Matrix2D(rightX - x, rightY - y, lowerX - x, lowerY - y, x, y)
}
