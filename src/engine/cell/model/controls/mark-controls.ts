/** Form controls with a mark in front of their text. */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { traceCircle } from '../../../common/graphics/trace-circle'
import { controlColors, drawFramedBox, setPen, strokeLine } from './control-painting'
import { CheckState, ControlType } from './control-props'
import type { CFormControlShape } from './control-shape'
import type { ControlUse } from './control-use'
import { checkStateOf, chooseOption, isOptionChosen, setChecked } from './control-values'
import { linkOfOptions, optionsBeside } from './option-groups'
import { type ControlGesture, type ControlWidget, isInBox } from './control-widget'

/** Width and height of the box or circle in front of the text, in mm. */
const markSize = 3
/** Distance between the left edge of the control and the mark, in mm. */
const markIndent = 0.5
/** Line width of the tick, in micrometres. */
const markLine = 400

/** Check box, or one of several options. */
export class CMarkControl implements ControlWidget {
  private readonly control: CFormControlShape

  constructor(control: CFormControlShape) {
    this.control = control
  }

  private get isOption(): boolean {
    return this.control.formProps.objectType === ControlType.Option
  }

  /**
   * Room to the right of the mark, over the full height. The left edge is capped at the control's
   * width so that the room never gets a negative width: a control 20 mm wide leaves 16.5 mm from x
   * = 3.5, one 2 mm wide leaves nothing.
   */
  get textRoom(): FillBox {
    const { extX, extY } = this.control
    const x = Math.min(markIndent + markSize, extX)
    return { x, y: 0, width: extX - x, height: extY }
  }

  draw(renderer: RendererBase): void {
    // Centres the mark vertically. In a control lower than the mark this is negative, such as -0.5
    // for a height of 2 mm.
    const y = (this.control.extY - markSize) / 2
    if (this.isOption) return drawOption(renderer, markIndent, y, isOptionChosen(this.control))
    const state = checkStateOf(this.control)
    const box = { x: markIndent, y, width: markSize, height: markSize }
    drawFramedBox(renderer, box, controlColors.field, controlColors.markFrame)
    if (state === CheckState.Unchecked) return
    // A mixed state gets the same tick as a checked one and differs only in colour.
    setPen(renderer, state === CheckState.Mixed ? controlColors.mixed : controlColors.mark, markLine)
    strokeLine(
      renderer,
      [
        [0.22, 0.5],
        [0.43, 0.72],
        [0.8, 0.28],
      ].map(([across = 0, down = 0]) => [markIndent + across * markSize, y + down * markSize]),
    )
  }

  /**
   * Nothing changes until the pointer is released, and only if that happens inside the control.
   * The whole control counts, not just the mark.
   */
  press(_point: Point, use: ControlUse): ControlGesture {
    const { control, isOption } = this
    const { extX: width, extY: height } = control
    return {
      end(point) {
        if (!isInBox({ x: 0, y: 0, width, height }, point)) return
        // Both unchecked and mixed turn into checked; only checked turns into unchecked.
        if (!isOption) use.change(() => setChecked(control, checkStateOf(control) !== CheckState.Checked))
        else if (!isOptionChosen(control))
          use.change(() => chooseOption(control), linkOfOptions(optionsBeside(control)))
      },
    }
  }
}

function drawOption(renderer: RendererBase, x: number, y: number, isChosen: boolean): void {
  const radius = markSize / 2
  const [middleX, middleY] = [x + radius, y + radius]
  setPen(renderer, controlColors.markFrame)
  renderer.setBrushColor(...controlColors.field, 255)
  traceCircle(renderer, middleX, middleY, radius)
  // Filling comes before stroking, as the fill would otherwise cover the inner half of the
  // outline.
  renderer.fill()
  renderer.stroke()
  renderer.endPath()
  if (!isChosen) return
  renderer.setBrushColor(...controlColors.mark, 255)
  traceCircle(renderer, middleX, middleY, radius / 2)
  renderer.fill()
  renderer.endPath()
}
