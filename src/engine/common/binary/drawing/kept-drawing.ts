import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import type { RendererBase } from '../../graphics/renderer-base'
import type { ColorContext } from '../../drawing/format/colors'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { copyDrawingProps, type DrawingCopyOptions } from '../../drawing/objects/copy-options'
import { drawInPlace } from '../../drawing/objects/draw-shape'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import { drawingFields, shapeFields } from '../../drawing/objects/drawing-props'
import { GraphicObjectBase, type DrawingKind } from '../../drawing/objects/graphic-object-base'
import { addTextContent, createShape } from '../../drawing/objects/shape-factory'
import { Matrix2D } from '../../graphics/matrix-2d'
import { createTextRun } from '../../../word/text/fields/field-result'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CRunProps } from '../../../word/text/props/run-props'

/** From 8,500 on: drawings that are only kept (see `ZylDFH`). */
const KeptDrawingDFH = { Drawing: 8500 } as const

/** Stands between a kept drawing and what is shown in its place, which fills its box. */
class ShownPlace implements DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  readonly kept: KeptDrawing
  drawingTransform: Readonly<Matrix2D> | undefined = undefined

  constructor(kept: KeptDrawing) {
    this.kept = kept
  }

  get colorContext(): ColorContext | undefined {
    return this.kept.parent?.colorContext
  }

  onDrawingChanged(): void {}
}

/**
 * A drawing that nobody here can read, such as a chart of a newer version. It can be placed, sized, copied and grouped like
 * others, and comes back whole with the next save.
 */
export class KeptDrawing extends GraphicObjectBase {
  get kind(): DrawingKind {
    return 'kept'
  }

  get classNumber(): number {
    return KeptDrawingDFH.Drawing
  }

  /** The record that files have for programs which cannot read the drawing. */
  alternative: Uint8Array | undefined = undefined
  /** What that record shows. */
  picture: GraphicObjectBase | undefined = undefined
  private label: GraphicObjectBase | undefined = undefined
  private readonly place = new ShownPlace(this)

  setAlternative(record: Uint8Array, picture: GraphicObjectBase | undefined): void {
    this.alternative = record
    this.picture = picture
  }

  override markStale(stale: number): void {
    super.markStale(stale)
    this.label = undefined
  }

  copy(options?: DrawingCopyOptions): KeptDrawing {
    const copy = new KeptDrawing()
    copyDrawingProps(this, copy, options)
    copy.alternative = this.alternative
    copy.picture = this.picture?.copy(options)
    return copy
  }

  draw(renderer: RendererBase): void {
    drawInPlace(this, renderer, () => this.placeShown().draw(renderer))
  }

  private placeShown(): GraphicObjectBase {
    const shown = this.picture ?? (this.label ??= this.createLabel())
    const { place, extX, extY, transform } = this
    drawingFields.parent.put(shown, place)
    shown.recalculate()
    const { x, y, extX: width, extY: height } = shown
    place.drawingTransform = new Matrix2D()
      .translate(-x, -y)
      .scale(width > 0 ? extX / width : 1, height > 0 ? extY / height : 1)
      .multiply(transform)
    shown.updateTransformMatrix()
    return shown
  }

  /** A pale box with the name of the drawing. */
  private createLabel(): GraphicObjectBase {
    const { extX: width, extY: height, props } = this
    return objectRegistry.withoutRegistration(() =>
      runWithoutHistory(() => {
        const label = createShape('rect', { x: 0, y: 0, width, height })
        drawingFields.deleted.put(label, false)
        shapeFields.fill.put(label, paleFill)
        shapeFields.ln.put(label, paleLine)
        const [paragraph] = addTextContent(label).content
        if (isParagraph(paragraph)) paragraph.fill([createTextRun(props.nonVisual.cNvPr.name ?? '', labelText)])
        return label
      }),
    )
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    const { alternative, picture } = this
    stream.writeInt32(alternative?.length ?? 0)
    if (alternative) stream.writeBytes(alternative)
    objectRegistry.writeReferences(stream, picture ? [picture] : [])
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    const alternative = stream.readBytes(stream.readUInt32())
    this.alternative = alternative.length > 0 ? alternative : undefined
    const [picture] = objectRegistry.readReferences(stream)
    this.picture = picture instanceof GraphicObjectBase && picture !== this ? picture : undefined
  }
}

const labelText = new CRunProps({ FontSize: 10, Unifill: solidFillFromRgb(0x5c, 0x64, 0x70) }).share()
const paleFill = solidFillFromRgb(0xee, 0xf0, 0xf4).share()
const paleLine = new CLineSpec({ fill: solidFillFromRgb(0xc4, 0xc9, 0xd2) }).share()

registerObjectClass(KeptDrawingDFH.Drawing, id => new KeptDrawing(id))
