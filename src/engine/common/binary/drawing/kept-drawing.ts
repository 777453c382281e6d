import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import type { RendererBase } from '../../graphics/renderer-base'
import { copyDrawingProps, type DrawingCopyOptions } from '../../drawing/objects/copy-options'
import { drawInPlace } from '../../drawing/objects/draw-shape'
import { GraphicObjectBase, type DrawingKind } from '../../drawing/objects/graphic-object-base'
import { InnerDrawing } from '../../drawing/objects/inner-drawing'
import { createLabelledBox } from '../../drawing/objects/labelled-box'

/** From 8,500 on: drawings that are only kept (see `ZylDFH`). */
const KeptDrawingDFH = { Drawing: 8500 } as const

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
  private inner: InnerDrawing | undefined = undefined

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
    const shown = this.picture ?? (this.label ??= createLabelledBox(this, this.props.nonVisual.cNvPr.name ?? ''))
    if (this.inner?.shown !== shown) this.inner = new InnerDrawing(this, shown)
    const { inner } = this
    drawInPlace(this, renderer, () => inner.place().draw(renderer))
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

registerObjectClass(KeptDrawingDFH.Drawing, id => new KeptDrawing(id))
