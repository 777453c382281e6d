import { positionTolerance } from '../props/text-constants'
import { endsPage, RecalcResult, type CParagraphLine, type CParagraphPage } from './layout-records'
import { fillLine } from './line-filling'
import { takeOldLine } from './old-lines'
import { avoidWidow, checkPageBreakStart, endPageAtLine, isFirstOnPage, requestedPageEnd } from './page-ends'
import type { ParagraphEdges } from './paragraph-spacing'
import type { CParagraphRecalcState, LayoutMemory } from './recalc-state'

/** Puts lines onto a page, one below the other, until it is full or the paragraph ends. */
export function placeLines(
  state: CParagraphRecalcState,
  memory: LayoutMemory,
  page: CParagraphPage,
  edges: ParagraphEdges,
): void {
  const { paragraph, pageIndex } = state
  const { lines } = paragraph
  const isTop = isFirstOnPage(paragraph, pageIndex)
  const isStart = page.firstLine === 0
  let y = page.y
  if (isStart) {
    if (!isTop || checkPageBreakStart(state)) y += edges.spaceBefore
    y += edges.topRoom
  }
  const requestedEnd = requestedPageEnd(state)
  for (let index = page.firstLine; ; index++) {
    state.moveToLine(index)
    const line = takeOldLine(state, memory, y) ?? fillLine(state, y)
    const { metrics } = line
    const top = state.lineTops[index] ?? y
    line.top = top - page.y
    line.baseline = line.top + metrics.ascent
    line.bottom = line.baseline + metrics.descent + metrics.lineGap
    const bottom = page.y + line.baseline + metrics.descent
    const mustFit = isTop && index === page.firstLine
    const isRequested = index >= requestedEnd
    // The first line of a page stays whatever its container says, but its notes have to be placed.
    const hasRoom = mustFit || (!isRequested && bottom <= page.yLimit + positionTolerance)
    const isTaken = hasRoom && isAccepted(state, line, bottom)
    if (!isTaken && !mustFit) {
      if (isRequested) paragraph.parent!.recalcInfo!.request!.isDone = true
      endPageAtLine(state, index)
      return
    }
    lines[index] = line
    page.lastLine = index
    y = page.y + line.bottom
    if (line.isLast) {
      state.result = RecalcResult.Finished
      if (endsPage(line)) state.result |= RecalcResult.NextPage
      avoidWidow(state)
      return
    }
    if (endsPage(line)) {
      state.result = RecalcResult.NextPage
      return
    }
  }
}

function isAccepted(
  { paragraph, page }: CParagraphRecalcState,
  { ranges, notes }: CParagraphLine,
  bottom: number,
): boolean {
  const { parent } = paragraph
  if (!parent?.acceptLine) return true
  return parent.acceptLine({ page, left: ranges[0]?.x ?? 0, right: ranges.at(-1)?.xEnd ?? 0, bottom, notes })
}
