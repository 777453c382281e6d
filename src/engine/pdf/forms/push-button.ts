import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { DrawingMode, PagePress } from '../document/page-object'
import { PdfButtonLayout, PdfFieldType, PdfHighlight } from '../module/pdf-codes'
import { CPdfField } from './field'
import { darken } from './field-appearance'
import { FieldDFH } from './field-dfh'
import { ButtonFace } from './push-button-layout'

const { TextOnly } = PdfButtonLayout

/** A field that triggers actions when it is pressed. It shows a caption, an icon or both. */
export class CPdfPushButton extends CPdfField {
  readonly classNumber = FieldDFH.PushButton
  readonly type = PdfFieldType.PushButton
  private readonly face = new ButtonFace(this)

  get isPressed(): boolean {
    return this.answers && this.page?.document?.active.pressedField === this
  }

  get isHovered(): boolean {
    return this.answers && this.page?.document?.active.hovered === this
  }

  getParagraphs(): readonly CParagraph[] {
    return this.face.text ? paragraphsOf(this.face.text) : []
  }

  /** Always true, because nothing of a button's data is visible. */
  protected override showsSame(): boolean {
    return true
  }

  /** Whether the button still has its icon from the file, which only the appearance there contains. */
  protected override get keepsPicture(): boolean {
    const { source, props } = this
    const showsIcon = [source?.props, props].every(look => (look?.button?.layout ?? TextOnly) !== TextOnly)
    return source?.hasPicture === true && showsIcon && props.button?.icon === undefined
  }

  protected override layOutContent(): void {
    this.face.layOut()
  }

  protected paintContent(renderer: RendererBase): void {
    this.face.paint(renderer)
  }

  override draw(renderer: RendererBase, mode: DrawingMode): void {
    super.draw(renderer, mode)
    const { highlight = PdfHighlight.Invert } = this.props.button ?? {}
    if (this.isPressed && highlight !== PdfHighlight.None) darken(this, renderer)
  }

  protected override get takesInput(): boolean {
    return false
  }

  override hover(isOver: boolean): void {
    this.onChanged()
    super.hover(isOver)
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

registerObjectClass(FieldDFH.PushButton, id => new CPdfPushButton(undefined, undefined, id))
