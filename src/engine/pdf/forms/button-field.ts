import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { DrawingMode, PagePress } from '../document/page-object'
import { CPdfField } from './field'
import { darken } from './field-appearance'

/**
 * A field that is only pressed: a push button, check box or radio button. Most of them are darker while they are
 * pressed.
 */
export abstract class CPdfButtonField extends CPdfField {
  get isPressed(): boolean {
    return this.answers && !this.form?.isEditing && this.page?.document?.active.pressedField === this
  }

  /** Whether the field shows by its colour that it is pressed. */
  protected abstract get darkens(): boolean

  override draw(renderer: RendererBase, mode: DrawingMode): void {
    super.draw(renderer, mode)
    if (mode === 'screen' && this.isPressed && this.darkens) darken(this, renderer)
  }

  override press(press: PagePress): void {
    this.onChanged()
    this.page?.document?.showChanges()
    super.press(press)
  }

  override release(point: Point, isInside: boolean): void {
    this.onChanged()
    super.release(point, isInside)
  }
}
