import { decodeBase64 } from '../../../common/base/base64'
import { CPictureShape } from '../../../common/drawing/objects/picture-shape'
import { dataAddressOf, keepPicture } from '../../../common/images/user-pictures'
import { CParagraphDrawing } from '../../text/floating/paragraph-drawing'
import { runsOf } from '../../text/paragraph/paragraph-content'
import type { CInlineContentControl } from '../inline-control'
import { pictureSizeOf, setControlPicture } from '../picture-form'
import { showPlaceholder } from '../placeholder'

const dataStart = /^data:[^,]*,/

/** The id of the picture that a control shows; empty while it asks for one. */
export function pictureIdOf(control: CInlineContentControl): string {
  if (control.isPlaceholder()) return ''
  for (const { elements } of runsOf(control)) {
    const drawing = elements.find(element => element instanceof CParagraphDrawing)
    const { graphic } = drawing ?? {}
    if (graphic instanceof CPictureShape) return graphic.props.blipFill?.rasterImageId ?? ''
  }
  return ''
}

/** The id of the picture in a value, which is its file in base64, with or without the head of a data address. */
export function pictureIdIn(value: string): string | undefined {
  const bytes = decodeBase64(value.replace(dataStart, '').replaceAll(/\s/g, ''))
  return bytes && keepPicture(bytes)
}

/** As large as the one that was there. Anything but a picture changes nothing. */
export function showBoundPicture(control: CInlineContentControl, value: string): void {
  if (value.trim() === '') {
    if (!control.isPlaceholder()) showPlaceholder(control)
    return
  }
  const id = pictureIdIn(value)
  if (id !== undefined && id !== pictureIdOf(control)) setControlPicture(control, id, pictureSizeOf(control))
}

/** The picture of a control as the data has it. `before` is what stands there: the same picture stays as it was written. */
export function pictureValueOf(control: CInlineContentControl, before: string): string {
  const id = pictureIdOf(control)
  if (id === '') return ''
  const address = dataAddressOf(id)
  // A picture that stands elsewhere can't come into the data.
  if (address === undefined || id === pictureIdIn(before)) return before
  return dataStart.test(before) ? address : address.replace(dataStart, '')
}
