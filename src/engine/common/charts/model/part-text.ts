import type { CBlockContainer } from '../../../word/blocks/block-container'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { setPr } from '../../../word/text/paragraph/paragraph-setters'
import { Stale } from '../../drawing/objects/drawing-staleness'
import { createShapeText } from '../../drawing/objects/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../drawing/shape-text/shape-text-body'
import { ChartText, createShownText, type CreateRuns } from './chart-text'
import type { ChartTextPart } from './parts/text-part'
import { getMaxTextWidth, getTextBodyProps } from './text-body'

/**
 * Lays out what a title or label shows: the text that somebody has typed there, or else `text`. The part keeps the result as its
 * `text`; whoever knows the layout of the chart places it.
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

/** The text of a title or label that is about to be edited, which looks as it is shown. It is no change before something is typed. */
export function makeRichText(part: ChartTextPart): CBlockContainer | undefined {
  const { drawing, richText, text: shown } = part
  if (!richText && !part.draft && shown) {
    part.draft = copyShownText(part, shown.text)
    drawing?.invalidate(Stale.Content)
    drawing?.recalculate()
  }
  return part.editedText
}

/** Other programs look at nothing but the text itself, so it has the formatting of the part too. */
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
