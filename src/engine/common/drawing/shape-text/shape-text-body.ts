import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { ContainerDocument, ContainerOwner } from '../../../word/blocks/container-owner'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { RegisteredObject } from '../../base/object-registry'
import { recordedFields } from '../../base/records/recorded-fields'
import { nested, part, record, reference } from '../../base/records/records'
import type { ViewPort } from '../../page/view-port'
import { CFormatObjectBase, propsAccessor } from '../format/format-object-base'
import { CTextBodyProps } from '../format/text-body-properties'
import { ShapeDFH } from '../objects/shape/shape-dfh'
import { CShapeTextContent } from './shape-text-content'

const isTextContent = (object: RegisteredObject): object is CShapeTextContent => object instanceof CShapeTextContent

/** Text of a shape, with the properties of its frame and the styles of its levels. */
export class CShapeTextBodyProps extends record({
  bodyPr: part(CTextBodyProps),
  lstStyle: nested(CTextListStyle),
  /** Text of the shape. It is only created when text is entered, because most shapes have none. */
  content: reference(isTextContent),
}) {}

/** Shape, or title or label of a chart. */
export interface TextBodyHolder extends ContainerOwner {
  /** Called when the frame or the styles of the text have changed. */
  onTextFrameChanged(): void
}

/**
 * Contains the text of a shape on a sheet or slide, or of a title or label in a chart. Shapes in text documents have a
 * `textBox` instead.
 */
export class CShapeTextBody extends CFormatObjectBase<CShapeTextBodyProps> implements ContainerOwner {
  readonly classNumber = ShapeDFH.TextBody
  readonly containerKind = 'shape'
  readonly isTextBody = true
  /** Shape or chart element that contains this text body. Set by that object. */
  shape: TextBodyHolder | undefined = undefined
  /** Prompt of an empty placeholder. It is derived from the placeholder and isn't part of the document. */
  prompt: CShapeTextContent | undefined = undefined

  constructor(props = new CShapeTextBodyProps(), id?: string) {
    super(props, id)
    this.claimContent()
  }

  get content(): CShapeTextContent | undefined {
    return this.props.content
  }

  /** Makes this text body the owner of its content. */
  claimContent(): void {
    const { content } = this.props
    if (content) content.owner = this
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.claimContent()
  }

  get viewPort(): ViewPort | undefined {
    return this.shape?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.shape?.document
  }

  get surroundings(): TextSurroundings | undefined {
    return this.shape?.surroundings
  }

  get outerContainer(): CBlockContainer | undefined {
    return this.shape?.outerContainer
  }

  pageOfColumn(): number {
    return this.shape?.pageOfColumn?.(0) ?? 0
  }

  onContentChanged(container: CBlockContainer): void {
    if (container !== this.prompt) this.shape?.onContentChanged(container)
  }
}

registerObjectClass(ShapeDFH.TextBody, id => new CShapeTextBody(undefined, id))

/** Recorded fields of text bodies. */
export const textBodyFields = recordedFields(
  CShapeTextBodyProps,
  propsAccessor<CShapeTextBodyProps, CShapeTextBody>(body => {
    body.claimContent()
    body.shape?.onTextFrameChanged()
  }),
  { bodyPr: ShapeDFH.BodyProps, lstStyle: ShapeDFH.ListStyle, content: ShapeDFH.Content },
)
