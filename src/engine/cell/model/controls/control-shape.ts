import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../../common/drawing/control/gestures/pointer-state'
import { drawInPlace } from '../../../common/drawing/objects/shape/draw-shape'
import { Stale } from '../../../common/drawing/objects/drawing-staleness'
import type { DrawingKind } from '../../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { drawTextBody } from '../../../common/drawing/shape-text/shape-text-drawing'
import { ShapePainter } from '../../../common/graphics/shape-painter'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { Bounds } from '../../../word/text/layout/layout-records'
import { SheetDrawings } from '../drawings/sheet-drawings'
import type { Worksheet } from '../worksheet'
import { CCaptionedControl, CGroupBoxControl } from './captioned-controls'
import { CComboBoxControl } from './combo-box'
import { ControlDFH } from './control-dfh'
import { controlFields } from './control-fields'
import { pressControl } from './control-press'
import { ControlType, FormControlProps } from './control-props'
import { ControlCells, referenceFields } from './control-references'
import type { ControlWidget } from './control-widget'
import { CListBoxControl } from './list-box'
import { CMarkControl } from './mark-controls'
import { CScrollBarControl } from './scroll-bar'
import { CSpinButtonControl } from './spin-button'

const noProps = new FormControlProps().share()

type WidgetClass = new (control: CFormControlShape) => ControlWidget

const widgetClasses = new Map<ControlType | undefined, WidgetClass>([
  [ControlType.CheckBox, CMarkControl],
  [ControlType.Option, CMarkControl],
  [ControlType.Spin, CSpinButtonControl],
  [ControlType.ScrollBar, CScrollBarControl],
  [ControlType.List, CListBoxControl],
  [ControlType.Drop, CComboBoxControl],
  [ControlType.GroupBox, CGroupBoxControl],
])

/**
 * Form control on a sheet, such as a check box, a list or a scroll bar. It is placed, resized and labelled like a
 * shape, and can be linked to a cell that contains its value. Its properties are in `formProps` and are changed with
 * `controlFields`.
 */
export class CFormControlShape extends Shape {
  formProps: Readonly<FormControlProps> = noProps
  readonly cells = new ControlCells(this)
  private isPlaced = false
  private ownWidget: ControlWidget | undefined = undefined

  override get kind(): DrawingKind {
    return 'control'
  }

  override get classNumber(): number {
    return ControlDFH.Control
  }

  override get canBeWatermark(): boolean {
    return false
  }

  /** Sheet that currently contains the control, or undefined. */
  get sheet(): Worksheet | undefined {
    const { parent } = this
    return this.isPlaced && parent instanceof SheetDrawings ? parent.workbook.sheetsById.get(parent.sheetId) : undefined
  }

  get widget(): ControlWidget {
    return (this.ownWidget ??= new (widgetClasses.get(this.formProps.objectType) ?? CCaptionedControl)(this))
  }

  // Changes

  onFieldChanged(field: string): void {
    if (field === 'objectType') this.ownWidget = undefined
    if (referenceFields.some(each => each === field)) this.cells.follow(this.sheet)
    this.redraw()
  }

  /** Marks the control to be drawn again. */
  redraw(): void {
    this.invalidate(Stale.Bounds)
  }

  override onPlaced(isThere: boolean): void {
    this.isPlaced = isThere
    this.cells.follow(this.sheet)
  }

  /**
   * Removes the references if the control comes from another workbook, because the same cells have different contents
   * here.
   */
  override onPasted(isFromHere: boolean): void {
    if (!isFromHere) for (const field of referenceFields) controlFields[field].set(this, undefined)
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    this.formProps.write(stream)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.formProps = new FormControlProps().read(stream).share()
  }

  override createAlike(): CFormControlShape {
    const alike = new CFormControlShape()
    alike.formProps = this.formProps
    return alike
  }

  // Text

  /**
   * Text of the control, or undefined if this type shows none. Files can contain texts for lists and scroll bars, which
   * are never visible.
   */
  override get textContent(): CBlockContainer | undefined {
    return this.widget.textRoom && super.textContent
  }

  override get acceptsText(): boolean {
    return this.widget.textRoom !== undefined
  }

  override get textRoom(): Bounds | undefined {
    const room = this.widget.textRoom
    return room && { left: room.x, top: room.y, right: room.x + room.width, bottom: room.y + room.height }
  }

  // Display and use

  override get isSolid(): boolean {
    return this.formProps.objectType !== ControlType.GroupBox
  }

  override press(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined {
    return pressControl(controller, this, place)
  }

  override draw(renderer: RendererBase): void {
    drawInPlace(this, renderer, () => {
      new ShapePainter(renderer, this, this.brush, this.pen).draw(this.calculatedGeometry)
      this.widget.draw(renderer)
      drawTextBody(this, renderer)
    })
  }
}

registerObjectClass(ControlDFH.Control, id => new CFormControlShape(id))
