import { applyingToAll } from '../../../word/blocks/container-selection'
import { addToParagraph } from '../../../word/blocks/container-typing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import { CTextPrItem } from '../../../word/text/run/text-pr-item'
import { chartFields, type CChartDrawing } from './chart-drawing'
import { lookFieldsOf, type ChartPart } from './parts/chart-part'
import { CChartTextProps } from './parts/records'
import { ChartTextPart } from './parts/text-part'

/**
 * Returns the paragraph properties with `given` added to their character formatting. A Latin font is used for all
 * scripts.
 */
export function applyRunPropsToParagraph(
  paragraph: Readonly<CParagraphProps> | undefined,
  given: Readonly<CRunProps>,
): CParagraphProps {
  const changed = paragraph?.copy() ?? new CParagraphProps()
  const props = given.copy()
  const { Latin } = given.RFonts
  if (Latin?.Name) props.RFonts = allFonts(Latin.Name)
  changed.DefaultRunPr = (changed.DefaultRunPr?.copy() ?? new CRunProps()).merge(props)
  return changed
}

function withRunProps(
  txPr: Readonly<CChartTextProps> | undefined,
  props: Readonly<CRunProps>,
): Readonly<CChartTextProps> {
  const changed = txPr?.copy() ?? new CChartTextProps()
  changed.ParaPr = applyRunPropsToParagraph(txPr?.ParaPr, props)
  return changed
}

/** Formats the text of a whole part, such as a title, a legend or axis labels. For a chart, formats all its text. */
export function formatText(target: ChartPart | CChartDrawing, props: Readonly<CRunProps>): void {
  if ('chartSpace' in target) {
    chartFields.txPr.set(target, withRunProps(target.chartSpace.txPr, props))
    return
  }
  const { txPr } = lookFieldsOf(target)
  txPr?.set(target, withRunProps(txPr.get(target), props))
  const text = target instanceof ChartTextPart ? target.richText?.content : undefined
  if (text) applyingToAll(text, () => addToParagraph(text, new CTextPrItem(props.toObject())))
}
