import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import { setPr } from '../../../../word/text/paragraph/paragraph-setters'
import { Stale } from '../../../drawing/objects/drawing-staleness'
import { createShapeText } from '../../../drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../../drawing/shape-text/shape-text-body'
import { ChartText, createShownText, type CreateRuns } from './chart-text'
import type { ChartTextPart } from '../parts/text-part'
import { getMaxTextWidth, getTextBodyProps } from './text-body'

/**
 * Lays out the text of a title or label: the text that the user has typed, or otherwise `text`. The result is also
 * stored in `part.text`. Its position is set later by the layout of the chart.
 */
export function layOutPartText(part: ChartTextPart, text: string, createRuns?: CreateRuns): ChartText | undefined {
  const { drawing, editedText } = part
  if (!drawing) return undefined
  const content = editedText ?? createShownText(drawing, text, part.props.txPr, createRuns)
  if (part.text?.text !== content) part.text = new ChartText(content)
  const bodyPr = getTextBodyProps(part)
  part.text.layOut(bodyPr, getMaxTextWidth(part, bodyPr))
  return part.text
}

/**
 * Returns the text of a title or label for editing, formatted as it is shown. The document doesn't change before the
 * user types something.
 */
export function makeRichText(part: ChartTextPart): CBlockContainer | undefined {
  const { drawing, richText, text: shown } = part
  if (!richText && !part.draft && shown) {
    part.draft = copyShownText(part, shown.text)
    drawing?.invalidate(Stale.Content)
    drawing?.recalculate()
  }
  return part.editedText
}

/**
 * Copies a shown text with the formatting of its part, because other programs only read the formatting of the text
 * itself.
 */
function copyShownText(part: ChartTextPart, shown: CBlockContainer): CShapeTextBody {
  const { bodyPr, lstStyle, ParaPr } = part.props.txPr ?? {}
  const content = createShapeText(copy =>
    shown.content.flatMap(element => {
      const copied = element.copy({}, copy)
      if (isParagraph(copied) && ParaPr) setPr(copied, ParaPr.copy().merge(copied.pr))
      return copied ?? []
    }),
  )
  const body = new CShapeTextBody(new CShapeTextBodyProps({ lstStyle, content, ...(bodyPr && { bodyPr }) }))
  body.shape = part
  return body
}
