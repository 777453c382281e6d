/** Form controls that only show their text. Lengths are in mm. */
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { controlColors, drawFramedBox, setPen, strokeLine } from './control-painting'
import { ControlType } from './control-props'
import type { CFormControlShape } from './control-shape'
import type { ControlWidget } from './control-widget'

/** Label, button, text field or dialog. The macro of a button never runs. */
export class CCaptionedControl implements ControlWidget {
  private readonly control: CFormControlShape

  constructor(control: CFormControlShape) {
    this.control = control
  }

  get textRoom(): FillBox {
    const { extX: width, extY: height } = this.control
    return { x: 0, y: 0, width, height }
  }

  draw(renderer: RendererBase): void {
    const { objectType } = this.control.formProps
    if (objectType === ControlType.Label) return
    const fill = objectType === ControlType.Button ? controlColors.button : controlColors.field
    drawFramedBox(renderer, this.textRoom, fill)
  }

  press(): undefined {}
}

/** Distance between the sides of a group box and its caption. */
const captionIndent = 2
/** Height of the area for the caption, which is in the upper line of the frame. */
const captionHeight = 5
/** Distance between the caption and the line on both sides of it. */
const captionMargin = 0.5

/** Frame with a caption around a group of options. Presses go to the controls in it. */
export class CGroupBoxControl implements ControlWidget {
  private readonly control: CFormControlShape

  constructor(control: CFormControlShape) {
    this.control = control
  }

  get textRoom(): FillBox {
    const { extX, extY } = this.control
    const x = Math.min(captionIndent, extX / 2)
    return { x, y: 0, width: extX - 2 * x, height: Math.min(captionHeight, extY) }
  }

  draw(renderer: RendererBase): void {
    const { extX: right, extY: bottom } = this.control
    const { start, end, y } = this.caption()
    setPen(renderer, controlColors.mixed)
    strokeLine(renderer, [
      [start, y],
      [0, y],
      [0, bottom],
      [right, bottom],
      [right, y],
      [end, y],
    ])
  }

  /** Returns the gap for the caption in the upper line of the frame. */
  private caption(): { readonly start: number; readonly end: number; readonly y: number } {
    const { shownText, invertTransform } = this.control
    const [paragraph] = this.control.getParagraphs()
    const [line] = paragraph?.lines ?? []
    const [range] = line?.ranges ?? []
    if (!shownText || !invertTransform || !line || !range || range.width === 0) return { start: 0, end: 0, y: 0 }
    const { transform } = shownText
    const middle = (line.top + line.bottom) / 2
    const [pageX, pageY] = [transform.mapX(range.visibleX, middle), transform.mapY(range.visibleX, middle)]
    const start = invertTransform.mapX(pageX, pageY)
    return {
      start: start - captionMargin,
      end: start + range.width + captionMargin,
      y: invertTransform.mapY(pageX, pageY),
    }
  }
}
