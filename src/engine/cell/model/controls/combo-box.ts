/*
 * Draws a closed drop-down list and asks the user interface to open its rows. `draw` reads the
 * chosen entry from the control each time, so this class keeps no copy of the choice. A press
 * changes nothing by itself: its release raises an event with the captions and the chosen row, and
 * the choice comes back by a separate call.
 */
import { millimetresPerPixel } from '../../../common/base/constants/units'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { ArrowDirection, CArrowButton } from './arrow-button'
import {
  controlColors,
  drawRoundedFrameAndClip,
  drawRowText,
  fillBox,
  formControlTextCache,
  strokeFrame,
} from './control-painting'
import type { CFormControlShape } from './control-shape'
import type { ControlUse } from './control-use'
import { chosenEntry, entryAt, entryCount } from './control-values'
import { type ControlGesture, type ControlWidget, isInBox } from './control-widget'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised to open the list of a form control. `chosen` is the index of the chosen row, from 0. The user's choice is
     * passed to `zyl_chooseInFormControl`.
     */
    zyl_onFormControlList: [id: string, captions: readonly string[], chosen: number | undefined]
  }
}

/** Default width of the drop button, in pixels. */
const usualButtonWidth = 16

/** Drop-down list that shows the chosen row. */
export class CComboBoxControl implements ControlWidget {
  private readonly control: CFormControlShape
  private readonly button = new CArrowButton(ArrowDirection.Down)

  constructor(control: CFormControlShape) {
    this.control = control
  }

  draw(renderer: RendererBase): void {
    const { control, button } = this
    const { extX: width, extY: height, transform, formProps } = control
    // A `dx` of 0 counts as missing and gives the default width. The limit of half the control
    // leaves room for the text: a control 6 mm wide has a button of at most 3 mm.
    const buttonWidth = Math.min((formProps.dx || usualButtonWidth) * millimetresPerPixel, width / 2)
    const frame = { x: 0, y: 0, width, height }
    drawRoundedFrameAndClip(renderer, frame)
    const field = { x: 0, y: 0, width: width - buttonWidth, height }
    fillBox(renderer, field, controlColors.field)
    const chosen = chosenEntry(control)
    if (chosen !== undefined) {
      const text = entryAt(control, chosen)
      // A second clip inside the rounded one keeps a long text out of the button's area. It has
      // its own saved state, so that the button can be drawn after it is restored.
      renderer.saveState()
      renderer.addClipRect(field.x, field.y, field.width, field.height)
      drawRowText(renderer, text, transform, { x: 1, y: (height - formControlTextCache(text).height) / 2 })
      renderer.restoreState()
    }
    // Set on every drawing because the size of the control can change.
    button.box = { x: width - buttonWidth, y: 0, width: buttonWidth, height }
    button.draw(renderer)
    // Ends the clip that `drawRoundedFrameAndClip` set. Otherwise the outer half of the frame's
    // line would be cut off.
    renderer.restoreState()
    strokeFrame(renderer, frame)
  }

  press(_point: Point, { controller }: ControlUse): ControlGesture {
    const { control } = this
    const { extX: width, extY: height } = control
    return {
      end(point) {
        // Releasing outside the control opens no list, so the user can still abandon a press by
        // dragging away.
        if (!isInBox({ x: 0, y: 0, width, height }, point)) return
        const captions = Array.from({ length: entryCount(control) }, (_, row) => entryAt(control, row))
        controller.owner.events?.raise('zyl_onFormControlList', control.id, captions, chosenEntry(control))
      },
    }
  }
}
