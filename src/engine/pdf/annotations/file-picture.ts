/** Pictures that a file has of its annotations. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { imageLoader } from '../../common/images/image-loader'
import type { CPdfAnnotation } from './annotation'
import { pictureWay } from './moved-picture'

/** Pixels for each point, at 300 pixels per inch. */
const pictureScale = 300 / 72
const mostPixels = 3000

/**
 * Returns the picture that the file has of an annotation, in the size of its rectangle there. Undefined if there is
 * none.
 */
export function pictureInFile({ source }: CPdfAnnotation): HTMLCanvasElement | undefined {
  const { objectNumber } = source?.props.comment ?? {}
  const [left = 0, top = 0, right = 0, bottom = 0] = source?.props.rect ?? []
  if (!source || objectNumber === undefined) return undefined
  const [width, height] = [right - left, bottom - top].map(length =>
    Math.round(Math.min(Math.max(length * pictureScale, 1), mostPixels)),
  ) as [number, number]
  const shown = source.file?.module.getAppearance(source.originIndex, objectNumber, width, height)?.N
  if (!shown || !('data' in shown)) return undefined
  const canvas = platform.createCanvas(width, height)
  canvas.getContext('2d')?.putImageData(new ImageData(shown.data, width, height), 0, 0)
  return canvas
}

const pictures = new WeakMap<CPdfAnnotation, string>()

/** Draws the picture from the file at the annotation's current position. */
export function paintPictureInFile(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { source, props } = annotation
  const [left = 0, top = 0, right = 0, bottom = 0] = (source?.props.rect ?? []).map(
    length => length * millimetresPerPoint,
  )
  const picture = pictures.get(annotation) ?? pictureInFile(annotation)?.toDataURL('image/png')
  if (!source || picture === undefined) return
  pictures.set(annotation, picture)
  imageLoader.findForPainting(picture)
  const { a, b, c, d, e, f } = pictureWay(source.props, props) ?? new Matrix2D()
  renderer.saveState()
  renderer.setTransformMatrix(new Matrix2D(a, b, c, d, e * millimetresPerPoint, f * millimetresPerPoint))
  renderer.drawImage(picture, left, top, right - left, bottom - top)
  renderer.restoreState()
}
