import type { Change } from '../../../common/base/history/change'
import { ContentChange } from '../../../common/base/history/content-change'
import type { CLineDecorationCollector, RunSearchMarks } from '../drawing/line-decorations'
import { RunElementKind } from '../item-contract'
import { RunDFH } from './run-dfh'
import { rulesOf } from './run-element'
import type { CTextRun } from './text-run'

/** Part of a run in one range of a line, from the position `start` up to `end`, exclusive. */
interface RunPart {
  readonly run: CTextRun
  readonly start: number
  readonly end: number
}

/**
 * Marks the run's paragraph for layout, from the line of the change on. Without a change, from the start of the run on.
 */
export function refreshRecalcData(run: CTextRun, change?: Change): void {
  const { startLine, lineRanges } = run
  const isOwn = change?.type === RunDFH.AddItems || change?.type === RunDFH.RemoveItems
  const position = isOwn && change instanceof ContentChange ? change.position : undefined
  const line = position === undefined ? 0 : lineRanges.changedLineOf(position)
  run.parent?.onItemChanged(run, startLine < 0 ? 0 : startLine + line)
}

/** Adds the widths of the elements to `sum`, in mm, and notes whether the end mark of the paragraph is among them. */
export function rangeWidth(
  { run, start, end }: RunPart,
  sum: { width: number; isEndReached: boolean } = { width: 0, isEndReached: false },
): { width: number; isEndReached: boolean } {
  for (let i = start; i < end; i++) {
    const element = run.elements[i]
    if (!element) break
    const { countedWidth } = rulesOf(element)
    if (countedWidth === 'visibleWidth') sum.width += element.visibleWidth
    else if (countedWidth !== 'widthIfInline' || element.isInline) sum.width += element.width
    sum.isEndReached ||= element.kind === RunElementKind.ParagraphEnd
  }
  return sum
}

/** Passes the elements to the collector of line decorations, with the starts and ends of search results among them. */
export function collectRangeDecorations(
  { run, start, end }: RunPart,
  collector: CLineDecorationCollector,
  found?: RunSearchMarks,
): void {
  for (let i = start; i < end; i++) {
    for (let count = found?.starts.get(i) ?? 0; count > 0; count--) collector.openSearchMark()
    const element = run.elements[i]
    if (!element) return
    collector.addElement(element, run, run.collabMarks?.colorAt(i))
    for (let count = found?.ends.get(i + 1) ?? 0; count > 0; count--) collector.closeSearchMark()
  }
}
