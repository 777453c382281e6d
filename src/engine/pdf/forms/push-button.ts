import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { PdfButtonLayout, PdfFieldType, PdfHighlight } from '../module/pdf-codes'
import { CPdfButtonField } from './button-field'
import { FieldDFH } from './field-dfh'
import type { CPdfButtonProps } from './field-props'
import { ButtonFace } from './push-button-layout'

const { TextOnly } = PdfButtonLayout

/** A field that triggers actions when it is pressed. It shows a caption, an icon or both. */
export class CPdfPushButton extends CPdfButtonField {
  readonly classNumber = FieldDFH.PushButton
  readonly type = PdfFieldType.PushButton
  private readonly face = new ButtonFace(this)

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

  /**
   * Caption, icons and layout for a copy of the button. If only the file has the icon, the copy gets a picture of the
   * whole button.
   */
  get copiedLook(): Readonly<CPdfButtonProps> | undefined {
    const { button } = this.props
    const icon = this.keepsPicture ? this.pictureInFile : undefined
    if (!button || icon === undefined) return button
    const look = button.copy()
    Object.assign(look, { icon, layout: PdfButtonLayout.IconOnly, fitsToBounds: true, isStretched: true })
    return look.share()
  }

  protected override layOutContent(): void {
    this.face.layOut()
  }

  protected paintContent(renderer: RendererBase): void {
    this.face.paint(renderer)
  }

  protected get darkens(): boolean {
    return this.props.button?.highlight !== PdfHighlight.None
  }

  protected override get takesInput(): boolean {
    return false
  }

  override hover(isOver: boolean): void {
    this.onChanged()
    super.hover(isOver)
  }
}

registerObjectClass(FieldDFH.PushButton, id => new CPdfPushButton(undefined, undefined, id))
