import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { RendererBase } from '../../graphics/renderer-base'
import type { ViewPort } from '../../page/view-port'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { ContainerDocument, ContainerOwner } from '../../../word/blocks/container-owner'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import { copyDrawingProps, type DrawingCopyOptions } from './copy-options'
import { DrawingObjectDFH } from './drawing-dfh'
import { drawingRules } from './drawing-rules'
import { StaleAfter } from './drawing-staleness'
import { GraphicObjectBase, type DrawingKind } from './graphic-object-base'
import type { CShapeTextBody } from './shape-text-body'

/**
 * A drawing with an outline, a fill, a line, and text inside. On sheets and slides the text stands in a `textBody`; a shape of
 * a word document has a `textBox`, which is a part of the document's text, and the shape is its owner.
 */
export class Shape extends GraphicObjectBase implements ContainerOwner {
  get kind(): DrawingKind {
    return 'shape'
  }

  get classNumber(): number {
    return DrawingObjectDFH.Shape
  }

  get containerKind(): 'shape' {
    return 'shape'
  }

  get textBody(): CShapeTextBody | undefined {
    return this.props.txBody
  }

  get textBox(): CBlockContainer | undefined {
    return this.props.textBox
  }

  /** The text, whoever holds it. Undefined while nobody has written any. */
  get textContent(): CBlockContainer | undefined {
    return this.props.isWordShape ? this.textBox : this.textBody?.content
  }

  /** Text bodies and text boxes know the shape that holds them. */
  takeText(): void {
    const { txBody, textBox } = this.props
    if (txBody) txBody.shape = this
    if (textBox) textBox.owner = this
  }

  override onTextReplaced(): void {
    this.takeText()
    super.onTextReplaced()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.takeText()
  }

  // What the text asks

  get viewPort(): ViewPort | undefined {
    return this.parent?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.parent?.document
  }

  get surroundings(): TextSurroundings | undefined {
    return undefined
  }

  absolutePage(): number {
    return this.page
  }

  /** The text has changed. */
  onContentChanged(): void {
    if (drawingRules.onTextChanged) drawingRules.onTextChanged(this)
    else this.invalidate(StaleAfter.Text)
  }

  /** The frame of the text or its styles have changed. */
  onTextFrameChanged(): void {
    this.invalidate(StaleAfter.Text)
  }

  copy(options?: DrawingCopyOptions): Shape {
    const copy = new Shape()
    copyDrawingProps(this, copy, options)
    return copy
  }

  draw(_renderer: RendererBase): void {}
}

registerObjectClass(DrawingObjectDFH.Shape, id => new Shape(id))
