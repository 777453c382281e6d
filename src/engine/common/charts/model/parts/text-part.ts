import type { CBlockContainer } from '../../../../word/blocks/block-container'
import type { ContainerDocument } from '../../../../word/blocks/container-owner'
import type { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { history } from '../../../base/history/history'
import { nested, record, reference, type FieldRecord } from '../../../base/records/records'
import type { CShapeProps } from '../../../drawing/format/shape-properties'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import { CShapeTextBody, type TextBodyHolder } from '../../../drawing/shape-text/shape-text-body'
import type { ViewPort } from '../../../page/view-port'
import type { ChartText } from '../chart-text'
import { textSurroundings } from '../text-style'
import { ChartPart, type HeldObject, type HoldingRecord } from './chart-part'
import { CDataSource, type CChartTextProps } from './records'

/** The text of a title or label: from a cell, or typed. */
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

/** What every part with a text has. */
export interface TextPartProps extends FieldRecord {
  spPr: Readonly<CShapeProps> | undefined
  tx: Readonly<CLabelText> | undefined
  txPr: Readonly<CChartTextProps> | undefined
}

/** A title or a label: it can hold a text of its own, which is then edited like that of a shape. */
export abstract class ChartTextPart<Props extends TextPartProps = TextPartProps>
  extends ChartPart<Props>
  implements TextBodyHolder
{
  readonly containerKind = 'shape'
  /** What was laid out last, and where it stands. */
  text: ChartText | undefined = undefined
  /** What is edited before something was typed. It becomes the rich text with the first change in it. */
  draft: CShapeTextBody | undefined = undefined

  /** What somebody has typed; undefined while the text follows from the chart. */
  get richText(): CShapeTextBody | undefined {
    return this.props.tx?.rich
  }

  get editedText(): CBlockContainer | undefined {
    return (this.richText ?? this.draft)?.content
  }

  /** Recorded. */
  abstract setText(text: Readonly<CLabelText> | undefined): void

  override take(held: HeldObject): void {
    super.take(held)
    if (held instanceof CShapeTextBody) held.shape = this
  }

  // What the text asks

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

  absolutePage(): number {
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
