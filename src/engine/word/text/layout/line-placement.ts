import { isNear, positionTolerance } from '../props/text-constants'
import { endsPart, RecalcResult, type CParagraphLine, type ParagraphPart } from './layout-records'
import { fillLine, lineEdges } from './line-filling'
import { avoidWidow, checkPageBreakStart, endColumnAtLine, isFirstInColumn, requestedColumnEnd } from './page-ends'
import type { ParagraphEdges } from './paragraph-spacing'
import type { CParagraphRecalcState, LayoutMemory } from './recalc-state'
import { isBefore, type RunPlace } from './layout-text'
import { startOfLine } from './line-records'

/** Places lines in a column, one below the other, until the column is full or the paragraph ends. */
export function placeLines(
  state: CParagraphRecalcState,
  memory: LayoutMemory,
  part: ParagraphPart,
  edges: ParagraphEdges,
): void {
  const { paragraph, partIndex } = state
  const { lines } = paragraph
  const isTop = isFirstInColumn(paragraph, partIndex)
  const isStart = part.firstLine === 0
  let y = part.y
  if (isStart) {
    if (!isTop || checkPageBreakStart(state)) y += edges.spaceBefore
    y += edges.topRoom
  }
  const requestedEnd = requestedColumnEnd(state)
  for (let index = part.firstLine; ; index++) {
    state.moveToLine(index)
    const line = reuseOldLine(state, memory, y) ?? fillLine(state, y)
    const { metrics } = line
    const top = state.lineTops[index] ?? y
    line.top = top - part.y
    line.baseline = line.top + metrics.ascent
    line.bottom = line.baseline + metrics.descent + metrics.lineGap
    const bottom = part.y + line.baseline + metrics.descent
    const mustStay = isTop && index === part.firstLine
    const isRequested = index >= requestedEnd
    // The first line of a column stays even if the container refuses it, but the container has to be asked so that it
    // places the line's notes. An empty paragraph that ends a section never begins a new column.
    const fits = bottom <= part.yLimit + positionTolerance || paragraph.isEmptySectionEnd
    const hasRoom = mustStay || (!isRequested && fits)
    const isTaken = hasRoom && isAccepted(state, line, bottom)
    if (!isTaken && !mustStay) {
      if (isRequested) paragraph.parent!.recalcInfo!.request!.isDone = true
      endColumnAtLine(state, index)
      return
    }
    lines[index] = line
    part.lastLine = index
    y = part.y + line.bottom
    if (line.isLast) {
      state.result = RecalcResult.Finished
      if (endsPart(line)) state.result |= RecalcResult.NextColumn
      avoidWidow(state)
      return
    }
    if (endsPart(line)) {
      state.result = RecalcResult.NextColumn
      return
    }
  }
}

function isAccepted(
  { paragraph, page }: CParagraphRecalcState,
  { ranges, notes, drawings }: CParagraphLine,
  bottom: number,
): boolean {
  const { parent } = paragraph
  if (!parent?.acceptLine) return true
  return parent.acceptLine({ page, left: ranges[0]?.x ?? 0, right: ranges.at(-1)?.xEnd ?? 0, bottom, notes, drawings })
}

/**
 * Returns the line of the last layout that begins here, if it would come out the same, and moves the state to its end.
 * Returns undefined if the line has to be filled again.
 */
function reuseOldLine(state: CParagraphRecalcState, memory: LayoutMemory, y: number): CParagraphLine | undefined {
  const { text, paragraph } = state
  const isFirst = state.line === paragraph.parts[state.partIndex]?.firstLine
  if (isFirst || memory.oldLines.length === 0 || state.isNextLineTouched) return undefined
  const line = findOldLine(memory, state)
  const range = line?.ranges[0]
  if (!line || !range || line.ranges.length > 1 || line.isBoundToPage) return undefined
  const [left, right] = lineEdges(state)
  const isSamePlace = isNear(range.x, left) && isNear(range.xEnd, right)
  if (!isSamePlace) return undefined
  const { ascent, descent } = line.metrics
  const band = { left, right, top: y, bottom: y + ascent + descent }
  if (paragraph.parent && paragraph.parent.getFloatIntervals(band, state.page).length > 0) return undefined

  const end = { run: range.endRun, position: range.end }
  if (isChanged(memory, { run: state.run, position: state.position }, end)) return undefined
  range.firstItem = text.items[range.startRun] ?? 0
  range.lastItem = text.items[range.endRun] ?? 0
  state.resetForLine(y)
  state.moveTo(end)
  return line
}

/** Returns the line of the last layout that begins where the next line begins, or undefined if there is none. */
function findOldLine(memory: LayoutMemory, next: RunPlace): CParagraphLine | undefined {
  const { oldLines } = memory
  while (memory.nextOldLine < oldLines.length && isBefore(startOfLine(oldLines[memory.nextOldLine]!), next)) {
    memory.nextOldLine++
  }
  const line = oldLines[memory.nextOldLine]
  return line && isBefore(next, startOfLine(line)) ? undefined : line
}

/** Whether the text between two places, or a word around it, has changed since the last layout. */
function isChanged(memory: LayoutMemory, start: RunPlace, end: RunPlace): boolean {
  const { changes } = memory
  while (memory.nextChange < changes.length && isBefore(changes[memory.nextChange]!.end, start)) memory.nextChange++
  const change = changes[memory.nextChange]
  return change !== undefined && !isBefore(end, change.start)
}
