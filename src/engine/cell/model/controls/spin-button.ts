/*
 * Splits a form control into an upper half that raises its number and a lower half that lowers it.
 * Drawing and pressing both lay out the buttons first, because their boxes follow the control's
 * current size. A press hands the chosen button the shared repeater and a callback that runs each
 * step through `use.change`.
 */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { ArrowDirection, CArrowButton } from './arrow-button'
import type { CFormControlShape } from './control-shape'
import type { ControlUse } from './control-use'
import { setValue, valueOf } from './control-values'
import { type ControlGesture, type ControlWidget, isInBox } from './control-widget'
import { RepeatedStep } from './repeated-step'

/** Form control with two arrow buttons, one above the other, that increase and decrease a number. */
export class CSpinButtonControl implements ControlWidget {
  readonly takesFinger = true
  private readonly control: CFormControlShape
  private readonly upper = new CArrowButton(ArrowDirection.Up)
  private readonly lower = new CArrowButton(ArrowDirection.Down)
  private readonly repeated = new RepeatedStep()

  constructor(control: CFormControlShape) {
    this.control = control
  }

  private layOut(): void {
    const { extX: width, extY } = this.control
    const height = extY / 2
    this.upper.box = { x: 0, y: 0, width, height }
    this.lower.box = { x: 0, y: height, width, height }
  }

  draw(renderer: RendererBase): void {
    this.layOut()
    this.upper.draw(renderer)
    this.lower.draw(renderer)
  }

  press(point: Point, use: ControlUse): ControlGesture {
    this.layOut()
    const isUp = isInBox(this.upper.box, point)
    // Any point outside the upper box counts as the lower button, so a press always yields a
    // gesture.
    const button = isUp ? this.upper : this.lower
    return button.hold(this.repeated, () => use.change(() => this.step(isUp)))
  }

  /** Changes the value by one step. Must be called within an undo step. */
  step(isUp: boolean): void {
    // A missing limit counts as 0, and a missing or zero increment as 1.
    const { min = 0, max = 0, inc } = this.control.formProps
    const value = valueOf(this.control) + (inc || 1) * (isUp ? 1 : -1)
    // The last step is cut short at a limit: 95 plus an increment of 10 gives 100 if that is the
    // maximum.
    setValue(this.control, Math.min(Math.max(value, min), max))
  }
}
