/*
 * Draws a button with an arrow and tracks whether it is held down. The owner places it by setting
 * `box` before `draw`, since the initial box has no size. The gesture from `hold` changes
 * `isPressed`, which `draw` reads to choose the fill.
 */
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { controlColors, drawFramedBox, setPen, strokeLine } from './control-painting'
import type { ControlGesture } from './control-widget'
import type { RepeatedStep } from './repeated-step'

export const ArrowDirection = { Up: 1, Down: 2, Right: 3, Left: 4 } as const
type ArrowDirection = (typeof ArrowDirection)[keyof typeof ArrowDirection]

const { Up, Down, Right } = ArrowDirection

/** Button with an arrow, used in spin buttons, at the ends of scroll bars and beside drop-down lists. */
export class CArrowButton {
  readonly direction: ArrowDirection
  box: FillBox = { x: 0, y: 0, width: 0, height: 0 }
  isPressed = false

  constructor(direction: ArrowDirection) {
    this.direction = direction
  }

  /** Returns a gesture that repeats `step` while the button is held, until `step` returns false. */
  hold(repeated: RepeatedStep, step: () => boolean): ControlGesture {
    // Shared by `end` and `cancel`, so that an interrupted gesture also stops the repetition and
    // does not leave the button pressed.
    const release = (): void => {
      repeated.stop()
      this.isPressed = false
    }
    return {
      start: () => {
        this.isPressed = true
        repeated.start(step)
      },
      end: release,
      cancel: release,
    }
  }

  draw(renderer: RendererBase): void {
    const { box, direction, isPressed } = this
    drawFramedBox(renderer, box, isPressed ? controlColors.pressed : controlColors.button)
    // In a box of 8 by 4 mm, `long` is 1 and `short` is 0.5. An upward arrow then runs from (-1,
    // 0.5) over (0, -0.5) to (1, 0.5) around the centre, with y growing downwards.
    const long = 0.25 * Math.min(box.width, box.height)
    const short = long / 2
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
    const isUpright = direction === Up || direction === Down
    const tip = direction === Down || direction === Right ? short : -short
    // The pen width is in micrometres, hence the factor 1000: a `long` of 1 mm gives 200.
    setPen(renderer, controlColors.mark, 0.2 * long * 1000)
    strokeLine(
      renderer,
      [-long, 0, long].map(across => {
        const along = across === 0 ? tip : -tip
        return isUpright ? [x + across, y + along] : [x + along, y + across]
      }),
    )
  }
}
