import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import type { RendererBase } from '../../graphics/renderer-base'
import type { DrawingCopyOptions } from './copy-options'
import { drawInPlace } from './shape/draw-shape'
import { GraphicObjectBase } from './graphic-object-base'
import { InnerDrawing } from './inner-drawing'
import { createLabelledBox } from './shape/labelled-box'

/** Drawing that not every program can show. Files can contain an alternative drawing for programs that can't. */
export abstract class DrawingWithAlternative extends GraphicObjectBase {
  /** Record with the alternative drawing, which is written back unchanged. */
  alternative: Uint8Array | undefined = undefined
  /** Alternative drawing that was read from the record. */
  picture: GraphicObjectBase | undefined = undefined
  private label: GraphicObjectBase | undefined = undefined
  private inner: InnerDrawing | undefined = undefined

  setAlternative(record: Uint8Array, picture: GraphicObjectBase | undefined): void {
    this.alternative = record
    this.picture = picture
  }

  protected copyAlternativeTo(copy: DrawingWithAlternative, options?: DrawingCopyOptions): void {
    copy.alternative = this.alternative
    copy.picture = this.picture?.copy(options)
  }

  override markStale(stale: number): void {
    super.markStale(stale)
    this.label = undefined
  }

  /** Draws the alternative drawing, or a box with the name if there is none. */
  protected drawAlternative(renderer: RendererBase): void {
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
