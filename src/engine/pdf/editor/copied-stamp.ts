import { pictureData, pictureLength } from '../../common/clipboard/drawing-html'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { copyStep } from '../../common/drawing/control/commands/pasted-copies'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CPdfAnnotation } from '../annotations/annotation'
import { pictureInFile } from '../annotations/file-picture'
import { cornersOfStamp, mappedBy, pictureTransform } from '../annotations/moved-picture'
import { frameOf } from '../drawings/stamp-drawing'

/**
 * Returns a picture of a stamp for the clipboard, as the file shows it. The picture is slightly beside the stamp, so
 * that it doesn't cover the stamp when pasted. Returns undefined if the file has no picture of the stamp.
 */
export function pictureOfStamp(stamp: CPdfAnnotation): GraphicObjectBase | undefined {
  const { source, props } = stamp
  const transform = source && pictureTransform(source.props, props)
  const canvas = transform && pictureInFile(stamp)
  if (!canvas) return undefined
  const frame = frameOf(mappedBy(cornersOfStamp({ rect: source.props.rect }), transform))
  const data = pictureData(canvas, pictureLength(1))
  if (!frame || data === undefined) return undefined
  const picture = createPicture(data, frame.extX, frame.extY)
  writeFrame(picture, { ...frame, x: frame.x + copyStep, y: frame.y + copyStep })
  return picture
}
