import { platform } from '../../common/base/platform'
import { pictureData, pictureLength } from '../../common/clipboard/drawing-html'
import { createPicture } from '../../common/drawing/control/drawing-builders'
import { copyStep } from '../../common/drawing/control/pasted-copies'
import { writeFrame } from '../../common/drawing/control/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { pictureWay } from '../annotations/moved-picture'
import { frameOf } from '../drawings/stamp-drawing'

/** Dots on a point: 300 an inch. */
const pictureScale = 300 / 72
const mostPixels = 3000

/** What the file shows of it, as a picture for the clipboard: a little aside, so that it won't cover the stamp. */
export function pictureOfStamp({ source, props }: CPdfAnnotation): GraphicObjectBase | undefined {
  const { objectNumber } = source?.props.comment ?? {}
  const [left = 0, top = 0, right = 0, bottom = 0] = source?.props.rect ?? []
  const way = source && pictureWay(source.props, props)
  if (!source || !way || objectNumber === undefined) return undefined
  const [width, height] = [right - left, bottom - top].map(length =>
    Math.round(Math.min(Math.max(length * pictureScale, 1), mostPixels)),
  ) as [number, number]
  const shown = source.file?.module.getAppearance(source.originIndex, objectNumber, width, height)?.N
  const canvas = platform.createCanvas(width, height)
  if (!shown || !('data' in shown)) return undefined
  canvas.getContext('2d')?.putImageData(new ImageData(shown.data, width, height), 0, 0)
  const corners = [left, top, left, bottom, right, bottom, right, top]
  const frame = frameOf(mappedBy(corners, way))
  const data = pictureData(canvas, pictureLength(1))
  if (!frame || data === undefined) return undefined
  const picture = createPicture(data, frame.extX, frame.extY)
  writeFrame(picture, { ...frame, x: frame.x + copyStep, y: frame.y + copyStep })
  return picture
}

const mappedBy = (corners: readonly number[], way: Readonly<Matrix2D>): readonly number[] =>
  corners.map((length, index) =>
    index % 2 === 0 ? way.mapX(length, corners[index + 1]!) : way.mapY(corners[index - 1]!, length),
  )
