/** Pictures that a file has of its annotations and form fields. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { imageLoader } from '../../common/images/image-loader'
import type { CPdfFile } from '../file/pdf-file'
import type { CPdfAnnotation } from './annotation'
import { pictureTransform } from './moved-picture'

/** Pixels for each point, at 300 pixels per inch. */
const pictureScale = 300 / 72
const mostPixels = 3000

/** Annotation or form field in a file. */
export interface PictureSource {
  readonly file: CPdfFile | undefined
  readonly originIndex: number
  readonly objectNumber: number
  /** Left, top, right and bottom in the file, in points of the unrotated page. */
  readonly rect: readonly number[]
}

function readPicture({ file, originIndex, objectNumber, rect }: PictureSource): HTMLCanvasElement | undefined {
  const [left = 0, top = 0, right = 0, bottom = 0] = rect
  const [width, height] = [right - left, bottom - top].map(length =>
    Math.round(Math.min(Math.max(length * pictureScale, 1), mostPixels)),
  ) as [number, number]
  const shown = file?.module.getAppearance(originIndex, objectNumber, width, height)?.N
  if (!shown || !('data' in shown)) return undefined
  const canvas = platform.createCanvas(width, height)
  canvas.getContext('2d')?.putImageData(new ImageData(shown.data, width, height), 0, 0)
  return canvas
}

const pictures = new WeakMap<object, string>()

/** Returns the address of the picture that the file has of an object, or undefined if there is none. */
export function pictureAddress(object: object, source: PictureSource): string | undefined {
  const address = pictures.get(object) ?? readPicture(source)?.toDataURL('image/png')
  if (address === undefined) return undefined
  pictures.set(object, address)
  imageLoader.findForPainting(address)
  return address
}

function sourceOf({ source }: CPdfAnnotation): PictureSource | undefined {
  const { objectNumber } = source?.props.comment ?? {}
  if (!source || objectNumber === undefined) return undefined
  const { file, originIndex, props } = source
  return { file, originIndex, objectNumber, rect: props.rect ?? [] }
}

/**
 * Returns the picture that the file has of an annotation, in the size of its rectangle there. Undefined if there is
 * none.
 */
export function pictureInFile(annotation: CPdfAnnotation): HTMLCanvasElement | undefined {
  const source = sourceOf(annotation)
  return source && readPicture(source)
}

/** Draws the picture from the file at the annotation's current position. */
export function paintPictureInFile(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const source = sourceOf(annotation)
  const picture = source && pictureAddress(annotation, source)
  if (!annotation.source || !source || picture === undefined) return
  const [left = 0, top = 0, right = 0, bottom = 0] = source.rect.map(length => length * millimetresPerPoint)
  const { a, b, c, d, e, f } = pictureTransform(annotation.source.props, annotation.props) ?? new Matrix2D()
  renderer.saveState()
  renderer.setTransformMatrix(new Matrix2D(a, b, c, d, e * millimetresPerPoint, f * millimetresPerPoint))
  renderer.drawImage(picture, left, top, right - left, bottom - top)
  renderer.restoreState()
}
