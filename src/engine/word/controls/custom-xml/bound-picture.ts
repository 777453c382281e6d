import { decodeBase64 } from '../../../common/base/base64'
import { CPictureShape } from '../../../common/drawing/objects/picture/picture-shape'
import { dataAddressOf, keepPicture } from '../../../common/images/user-pictures'
import { CParagraphDrawing } from '../../text/floating/paragraph-drawing'
import { remainingRunsOf } from '../../text/paragraph/paragraph-content'
import type { CInlineContentControl } from '../inline-control'
import { pictureSizeOf, setControlPicture } from '../picture-form'
import { showPlaceholder } from '../placeholder'

const dataStart = /^data:[^,]*,/

/** Returns the id of the picture that a control shows. Empty if it shows its placeholder or nothing. */
export function pictureIdOf(control: CInlineContentControl): string {
  if (control.isPlaceholder()) return ''
  for (const { elements } of remainingRunsOf(control)) {
    const drawing = elements.find(element => element instanceof CParagraphDrawing)
    const { graphic } = drawing ?? {}
    if (graphic instanceof CPictureShape) return graphic.props.blipFill?.rasterImageId ?? ''
  }
  return ''
}

/**
 * Stores the picture of a data value among those of the document, and returns its id. Returns undefined if the value
 * isn't a picture file in base64. It can begin like a data address.
 */
export function keepPictureOf(value: string): string | undefined {
  const bytes = decodeBase64(value.replace(dataStart, '').replaceAll(/\s/g, ''))
  return bytes && keepPicture(bytes)
}

/**
 * Shows the picture from a data value in a control, at the size of the current one. An empty value shows the
 * placeholder. Any other value that isn't a picture changes nothing.
 */
export function showBoundPicture(control: CInlineContentControl, value: string): void {
  if (value.trim() === '') {
    if (!control.isPlaceholder()) showPlaceholder(control)
    return
  }
  const id = keepPictureOf(value)
  if (id !== undefined && id !== pictureIdOf(control)) setControlPicture(control, id, pictureSizeOf(control))
}

/**
 * Returns the data value for the picture in a control. `before` is the old value, which is kept if it contains the same
 * picture.
 */
export function pictureValueOf(control: CInlineContentControl, before: string): string {
  const id = pictureIdOf(control)
  if (id === '') return ''
  const address = dataAddressOf(id)
  // A picture whose data isn't stored in the document can't be written into the value.
  if (address === undefined || id === keepPictureOf(before)) return before
  return dataStart.test(before) ? address : address.replace(dataStart, '')
}
