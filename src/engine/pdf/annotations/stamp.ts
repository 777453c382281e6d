import { Matrix2D } from '../../common/graphics/matrix-2d'

/** From where the file has the picture of a stamp to where it stands now. Undefined for a stamp without any size. */
export function stampWay(
  [left = 0, top = 0, right = 0, bottom = 0]: readonly number[] = [],
  [x = 0, y = 0, end = 0, foot = 0]: readonly number[] = [],
): Readonly<Matrix2D> | undefined {
  if (right <= left || bottom <= top) return undefined
  const [scaleX, scaleY] = [(end - x) / (right - left), (foot - y) / (bottom - top)]
  return new Matrix2D(scaleX, 0, 0, scaleY, x - left * scaleX, y - top * scaleY)
}
