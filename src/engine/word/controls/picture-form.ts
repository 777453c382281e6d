import { createPicture } from '../../common/drawing/control/drawing-builders'
import { keepPictureData } from '../../common/images/user-pictures'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { CDrawingExtent, CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CTextRun } from '../text/run/text-run'
import { controlFields } from './control-settings'
import type { CInlineContentControl } from './inline-control'

/** In mm. */
interface Size {
  readonly width: number
  readonly height: number
}

/** A pale drawing of hills and the sun, 64 pixels wide. */
const emptyPicture =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAEAAAABAAQMAAACQp+OdAAAABlBMVEXs7vGaoqo3acPxAAAAiklEQVR42rXRvQ2AIBAFYIiFdrqBa9ixmAmO4EiMwgiWGA1PDg/jT9RGr/qgOO4eQvxWJWINoljP1SuKBJ2A7g4S5njTnSEN98ksd84Hfqt0Z9QzQ3mGBgPUbg8JmIaQAbYl5GFNTwg7j2BMcYyaMqBRFcEG6JhKQIzHXTAn+ARs6B9xH+/2F1/XAlCAhkqRZCYUAAAAAElFTkSuQmCC'

/** In mm, for a picture that asks for another one. */
const emptySize: Size = { width: 50, height: 50 }

/** A picture for the line, which stands nowhere yet. */
function createDrawing(picture: string, { width, height }: Size): CParagraphDrawing {
  const drawing = new CParagraphDrawing()
  drawing.extent = new CDrawingExtent({ Width: width, Height: height }).share()
  drawing.graphic = createPicture(picture, width, height)
  return drawing
}

/** What a picture control shows while it has no picture: as large as the one that was there. */
export function createEmptyPicture(control: CInlineContentControl): CParagraphDrawing {
  return createDrawing(keepPictureData(emptyPicture) ?? '', sizeOf(control))
}

function sizeOf(control: CInlineContentControl): Size {
  for (const { elements } of runsOf(control)) {
    const drawing = elements.find(element => element instanceof CParagraphDrawing)
    const { Width: width, Height: height } = drawing?.extent ?? {}
    if (width && height) return { width, height }
  }
  return emptySize
}

/** Another picture takes the place of what the control shows. It has its own proportions, and no more room than that. */
export function setControlPicture(control: CInlineContentControl, picture: string, natural: Size): void {
  const room = sizeOf(control)
  const scale = Math.min(room.width / natural.width, room.height / natural.height)
  const drawing = createDrawing(picture, { width: natural.width * scale, height: natural.height * scale })
  dropFromContent(control, 0, control.content.length)
  const run = new CTextRun(control.paragraph)
  run.fill([drawing])
  addToContent(control, 0, [run])
  controlFields.isPlaceholderShown.set(control, undefined)
}
