import type { CBlockContainer } from '../../../../word/blocks/block-container'
import type { ContainerDocument } from '../../../../word/blocks/container-owner'
import type { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { history } from '../../../base/history/history'
import { nested, record, reference, type FieldRecord } from '../../../base/records/records'
import type { CShapeProps } from '../../../drawing/format/shape-properties'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import { CShapeTextBody, type TextBodyHolder } from '../../../drawing/shape-text/shape-text-body'
import type { ViewPort } from '../../../page/view-port'
import type { ChartText } from '../text/chart-text'
import { textSurroundings } from '../text/text-style'
import { ChartPart, type HeldObject, type HoldingRecord } from './chart-part'
import { CDataSource, type CChartTextProps } from './records'

/** Text of a title or label, either from a cell or typed by the user. */
export class CLabelText
  extends record({
    strRef: nested(CDataSource),
    rich: reference(object => object instanceof CShapeTextBody),
  })
  implements HoldingRecord
{
  get holdsParts(): true {
    return true
  }
}

/** Properties that every part with text has. */
export interface TextPartProps extends FieldRecord {
  spPr: Readonly<CShapeProps> | undefined
  tx: Readonly<CLabelText> | undefined
  txPr: Readonly<CChartTextProps> | undefined
}

/** A title or label. It can contain typed text, which is edited like the text of a shape. */
export abstract class ChartTextPart<Props extends TextPartProps = TextPartProps>
  extends ChartPart<Props>
  implements TextBodyHolder
{
  readonly containerKind = 'shape'
  /** The text as of the last layout, with its position. */
  text: ChartText | undefined = undefined
  /** Text that is being edited but hasn't changed yet. The first change turns it into the rich text. */
  draft: CShapeTextBody | undefined = undefined

  /** Text that the user has typed. Undefined if the text is generated from the chart. */
  get richText(): CShapeTextBody | undefined {
    return this.props.tx?.rich
  }

  get editedText(): CBlockContainer | undefined {
    return (this.richText ?? this.draft)?.content
  }

  /** Replaces the text and records the change. */
  abstract setText(text: Readonly<CLabelText> | undefined): void

  override adopt(object: HeldObject): void {
    super.adopt(object)
    if (object instanceof CShapeTextBody) object.shape = this
  }

  // Members that the text uses

  get viewPort(): ViewPort | undefined {
    return this.drawing?.parent?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.drawing?.parent?.document
  }

  get outerContainer(): CBlockContainer | undefined {
    return this.drawing?.parent?.outerContainer
  }

  get surroundings(): TextSurroundings {
    return textSurroundings(this.drawing, this.props.txPr)
  }

  pageOfColumn(): number {
    return this.drawing?.page ?? 0
  }

  onContentChanged(container: CBlockContainer): void {
    const { draft } = this
    if (draft?.content === container && !history.inUndoRedo) {
      this.draft = undefined
      this.setText(new CLabelText({ rich: draft }))
    }
    this.onChanged(Stale.Content)
  }

  onTextFrameChanged(): void {
    this.onChanged(Stale.Content)
  }
}
