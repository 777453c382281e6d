import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { traceCircle } from '../../common/graphics/trace-circle'
import { pdfColorToRgb } from '../annotations/pdf-colors'
import { PdfBorderStyle, PdfCheckStyle, PdfFieldType } from '../module/pdf-codes'
import { CPdfButtonField } from './button-field'
import { drawWidgetBox, tracePolygon } from './field-appearance'
import { FieldDFH } from './field-dfh'

const black = [0]
/** Size of the mark, as a share of the smaller side of the field. */
const markSize = 2 / 3

/** Corners of each mark, as alternating x and y values from -1 to 1. */
const marks: Readonly<Partial<Record<PdfCheckStyle, readonly number[]>>> = {
  [PdfCheckStyle.Check]: [-0.95, 0.05, -0.6, -0.2, -0.25, 0.3, 0.65, -0.95, 0.95, -0.8, -0.2, 0.95],
  [PdfCheckStyle.Cross]: [
    -1, -0.75, -0.75, -1, 0, -0.25, 0.75, -1, 1, -0.75, 0.25, 0, 1, 0.75, 0.75, 1, 0, 0.25, -0.75, 1, -1, 0.75, -0.25,
    0,
  ],
  [PdfCheckStyle.Diamond]: [0, -1, 1, 0, 0, 1, -1, 0],
  [PdfCheckStyle.Star]: Array.from({ length: 10 }, (_, index) => {
    const [angle, radius] = [(index * Math.PI) / 5, index % 2 === 0 ? 1 : 0.4]
    return [Math.sin(angle) * radius, -Math.cos(angle) * radius]
  }).flat(),
  [PdfCheckStyle.Square]: [-0.85, -0.85, 0.85, -0.85, 0.85, 0.85, -0.85, 0.85],
}

/** A form field that is either checked or not. */
export class CPdfCheckBox extends CPdfButtonField {
  readonly classNumber: number = FieldDFH.CheckBox
  readonly type: PdfFieldType = PdfFieldType.CheckBox

  get isChecked(): boolean {
    return this.props.isChecked === true
  }

  /** Name that the file uses for the checked state. */
  get checkedState(): string {
    return this.source?.checkedState ?? this.props.exportValue ?? 'Yes'
  }

  protected override get shownState(): string | undefined {
    const { source, isChecked } = this
    if (!source || (source.props.isChecked === true) === isChecked) return undefined
    return isChecked ? this.checkedState : 'Off'
  }

  /** Always true, because the file has a picture for each state. */
  protected override showsSame(): boolean {
    return true
  }

  /**
   * Whether the field becomes darker while it is pressed. Beveled fields don't, because their colour is part of the
   * three-dimensional border.
   */
  protected get darkens(): boolean {
    return this.props.border?.style !== PdfBorderStyle.Beveled
  }

  protected paintContent(renderer: RendererBase): void {
    if (this.isChecked) this.paintMark(renderer)
  }

  /** Paints the field as checked or not, whatever its value is. */
  paintState(renderer: RendererBase, isOn: boolean): void {
    drawWidgetBox(this, renderer)
    if (isOn) this.paintMark(renderer)
  }

  private paintMark(renderer: RendererBase): void {
    const { bounds, props } = this
    const { textColor = black, checkStyle = PdfCheckStyle.Check } = props
    const [x, y] = [
      ((bounds.left + bounds.right) / 2) * millimetresPerPoint,
      ((bounds.top + bounds.bottom) / 2) * millimetresPerPoint,
    ]
    const smaller = Math.min(bounds.right - bounds.left, bounds.bottom - bounds.top)
    const radius = (smaller / 2) * markSize * millimetresPerPoint
    const { r, g, b } = pdfColorToRgb(textColor)
    renderer.setBrushColor(r, g, b, 255)
    const mark = marks[checkStyle]
    if (mark)
      tracePolygon(
        renderer,
        mark.map((part, index) => (index % 2 === 0 ? x : y) + part * radius),
      )
    else traceCircle(renderer, x, y, radius * 0.75)
    renderer.fill()
  }
}

/** One of several fields of which only one can be checked. */
export class CPdfRadioButton extends CPdfCheckBox {
  override readonly classNumber = FieldDFH.RadioButton
  override readonly type = PdfFieldType.RadioButton

  override get isRound(): boolean {
    return this.props.checkStyle === PdfCheckStyle.Circle
  }
}

registerObjectClass(FieldDFH.CheckBox, id => new CPdfCheckBox(undefined, undefined, id))
registerObjectClass(FieldDFH.RadioButton, id => new CPdfRadioButton(undefined, undefined, id))
