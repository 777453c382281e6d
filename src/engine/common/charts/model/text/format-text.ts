import type { CBlockContainer } from '../../../../word/blocks/block-container'
import { applyingToAll } from '../../../../word/blocks/container-selection'
import { createTextRun } from '../../../../word/text/fields/field-result'
import { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { allFonts } from '../../../../word/text/props/run-fonts'
import { CRunProps } from '../../../../word/text/props/run-props'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import type { CChartDrawing } from '../chart-drawing'
import { createShownText } from './chart-text'
import { partsOf } from '../chart-walks'
import { lookFieldsOf, type ChartPart } from '../parts/chart-part'
import { CChartTextProps } from '../parts/records'
import { ChartTextPart } from '../parts/text-part'

/** Function that changes the formatting of the selected part of a text. */
type FormatChange = (text: CBlockContainer) => void

/**
 * Returns the paragraph properties with `runProps` added to their character formatting. A Latin font is used for all
 * scripts.
 */
export function applyRunPropsToParagraph(
  paragraph: Readonly<CParagraphProps> | undefined,
  runProps: Readonly<CRunProps>,
): CParagraphProps {
  const changed = paragraph?.copy() ?? new CParagraphProps()
  const props = runProps.copy()
  const { Latin } = runProps.RFonts
  if (Latin?.Name) props.RFonts = allFonts(Latin.Name)
  changed.DefaultRunPr = (changed.DefaultRunPr?.copy() ?? new CRunProps()).merge(props)
  return changed
}

/** Returns the text properties after a change, which is tried out on a temporary text. */
function withChange(
  chart: CChartDrawing,
  txPr: Readonly<CChartTextProps> | undefined,
  change: FormatChange,
): Readonly<CChartTextProps> | undefined {
  const runProps = objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const run = createTextRun('a')
      applyingToAll(
        createShownText(chart, '', txPr, () => [run]),
        change,
      )
      return run.pr
    }),
  )
  if (runProps.isEmpty()) return txPr
  const changed = txPr?.copy() ?? new CChartTextProps()
  changed.ParaPr = applyRunPropsToParagraph(txPr?.ParaPr, runProps)
  return changed
}

/** Formats all text of a part, such as a title, a legend or axis labels. For a chart, formats the text of all parts. */
export function formatText(target: ChartPart | CChartDrawing, change: FormatChange): void {
  if ('chartSpace' in target) {
    // Parts with text properties of their own don't inherit those of the chart.
    for (const part of partsOf(target)) {
      if (lookFieldsOf(part).txPr?.get(part) || richTextOf(part)) formatText(part, change)
    }
    target.setTextProps(withChange(target, target.chartSpace.txPr, change))
    return
  }
  const { drawing } = target
  const { txPr } = lookFieldsOf(target)
  if (drawing) txPr?.set(target, withChange(drawing, txPr.get(target), change))
  const text = richTextOf(target)
  if (text) applyingToAll(text, change)
}

function richTextOf(part: ChartPart): CBlockContainer | undefined {
  return part instanceof ChartTextPart ? part.richText?.content : undefined
}
