import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { CRelativeRect } from '../../common/drawing/format/fills'
import { keepPictureData } from '../../common/images/user-pictures'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { CDrawingExtent, CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CTextRun } from '../text/run/text-run'
import { PictureScale, type CPictureFormProps } from './control-kinds'
import { controlFields } from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { keepsRemovedContent, markContentRemoved } from './tracked-removal'

/** Width and height in mm. */
interface Size {
  readonly width: number
  readonly height: number
}

/** Pale drawing of hills and the sun, 64 pixels wide. */
const emptyPicture =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAEAAAABAAQMAAACQp+OdAAAABlBMVEXs7vGaoqo3acPxAAAAiklEQVR42rXRvQ2AIBAFYIiFdrqBa9ixmAmO4EiMwgiWGA1PDg/jT9RGr/qgOO4eQvxWJWINoljP1SuKBJ2A7g4S5njTnSEN98ksd84Hfqt0Z9QzQ3mGBgPUbg8JmIaQAbYl5GFNTwg7j2BMcYyaMqBRFcEG6JhKQIzHXTAn+ARs6B9xH+/2F1/XAlCAhkqRZCYUAAAAAElFTkSuQmCC'

/** Transparent picture. The background of a form is visible through it, and an icon is shown on top. */
const emptyForm =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mP4zwAAAgEBAKEeXHUAAAAASUVORK5CYII='

/** Size of a placeholder picture, in mm. */
const emptySize: Size = { width: 50, height: 50 }

/** Sizes of the pictures that were last seen in the controls. */
const lastSizes = new WeakMap<CInlineContentControl, Size>()

/** Returns a picture that can be placed in a line. */
function createDrawing(address: string, { width, height }: Size, part?: CRelativeRect): CParagraphDrawing {
  const drawing = new CParagraphDrawing()
  drawing.extent = new CDrawingExtent({ Width: width, Height: height }).share()
  const picture = createPicture(address, width, height)
  if (part) picture.setSrcRect(part)
  drawing.graphic = picture
  return drawing
}

/** Returns the placeholder picture of a control. It has the size of the current picture. */
export function createEmptyPicture(control: CInlineContentControl): CParagraphDrawing {
  return createDrawing(keepPictureData(control.isForm ? emptyForm : emptyPicture) ?? '', pictureSizeOf(control))
}

/**
 * Returns the size of the picture or placeholder picture in a control. If the control is empty because a tracked change
 * was accepted or rejected, this is the size before that change.
 */
export function pictureSizeOf(control: CInlineContentControl): Size {
  for (const { elements } of runsOf(control)) {
    const drawing = elements.find(element => element instanceof CParagraphDrawing)
    const { Width: width, Height: height } = drawing?.extent ?? {}
    if (!width || !height) continue
    const size = { width, height }
    lastSizes.set(control, size)
    return size
  }
  return lastSizes.get(control) ?? emptySize
}

/**
 * Replaces the picture of a control. In a form the picture fits into the frame, whose size doesn't change. Otherwise
 * the longer side keeps its length, and the picture has its own proportions. `natural` is its original size in mm. While
 * changes are tracked, the old picture stays behind the new one and is marked as removed. Returns the new picture.
 */
export function setControlPicture(control: CInlineContentControl, picture: string, natural: Size): CParagraphDrawing {
  const { pictureForm } = control.settings
  const frame = pictureSizeOf(control)
  const scale = Math.max(frame.width, frame.height) / Math.max(natural.width, natural.height)
  const size = pictureForm ? frame : { width: natural.width * scale, height: natural.height * scale }
  const drawing = createDrawing(picture, size, pictureForm && shownPart(pictureForm, frame, natural))
  if (keepsRemovedContent(control)) markContentRemoved(control)
  else dropFromContent(control, 0, control.content.length)
  const run = new CTextRun(control.paragraph)
  run.fill([drawing])
  addToContent(control, 0, [run])
  controlFields.isPlaceholderShown.set(control, undefined)
  return drawing
}

/**
 * Returns the part of a picture that the frame of a form shows, in percent. It can be larger than the picture, which
 * leaves empty space.
 */
export function shownPart(
  { scaleRule = PictureScale.Always, lockProportions = true, shiftX = 0.5, shiftY = 0.5 }: Readonly<CPictureFormProps>,
  frame: Size,
  image: Size,
): CRelativeRect {
  const isLarger = image.width > frame.width || image.height > frame.height
  const isSmaller = image.width < frame.width && image.height < frame.height
  const keepsSize =
    scaleRule === PictureScale.Never ||
    (scaleRule === PictureScale.WhenSmaller && isLarger) ||
    (scaleRule === PictureScale.WhenLarger && isSmaller)
  if (!keepsSize && !lockProportions) return new CRelativeRect({ l: 0, t: 0, r: 100, b: 100 })
  const scale = keepsSize ? 1 : Math.min(frame.width / image.width, frame.height / image.height)
  const [width, height] = [image.width * scale, image.height * scale]
  const [l, t] = [(100 * shiftX * (width - frame.width)) / width, (100 * shiftY * (height - frame.height)) / height]
  return new CRelativeRect({ l, t, r: l + (100 * frame.width) / width, b: t + (100 * frame.height) / height })
}
