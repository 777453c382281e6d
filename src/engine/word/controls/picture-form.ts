import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { runsOf } from '../text/paragraph/paragraph-content'
import { addItem, clearRun } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { controlFields } from './control-settings'
import type { CInlineContentControl } from './inline-control'

/** In mm. */
interface Size {
  readonly width: number
  readonly height: number
}

interface NewPicture {
  readonly natural: Size
  /** It is not larger than that, and has its own proportions. */
  readonly room: Size
  createHolder(size: Size): CParagraphDrawing
}

/** The drawing that the control shows. */
export function pictureOf(control: CInlineContentControl): CParagraphDrawing | undefined {
  for (const { elements } of runsOf(control)) {
    const found = elements.find(element => element instanceof CParagraphDrawing)
    if (found) return found
  }
  return undefined
}

/** Another picture takes the place of what the control shows. */
export function setControlPicture(control: CInlineContentControl, { natural, room, createHolder }: NewPicture): void {
  const scale = Math.min(room.width / natural.width, room.height / natural.height)
  const drawing = createHolder({ width: natural.width * scale, height: natural.height * scale })
  const [run] = runsOf(control)
  if (run && control.content.length === 1 && control.content[0] === run) {
    clearRun(run)
    addItem(run, 0, drawing)
  } else {
    dropFromContent(control, 0, control.content.length)
    const added = new CTextRun(control.paragraph)
    added.fill([drawing])
    addToContent(control, 0, [added])
  }
  controlFields.isPlaceholderShown.set(control, undefined)
}
