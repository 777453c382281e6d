/*
 * Saves filling a line again when the last layout has one that starts with the same element and
 * nothing that shapes it has changed. The old line is found by its first element, checked against
 * the edges, floats and text changes, then given its new run places, and the state moves to its
 * end. `memory` keeps positions in the old lines and the changes between calls; the one for
 * changes just moves forward, so lines must be requested in text order.
 */
import { positionTolerance } from '../props/text-constants'
import type { CRunElement } from '../run/run-element'
import type { CParagraphLine } from './layout-records'
import { isBefore, type RunPlace } from './layout-text'
import { lineEdges } from './line-filling'
import type { CParagraphRecalcState, LayoutMemory } from './recalc-state'

/** The line of the last layout that begins here, when it would come out the same. */
export function takeOldLine(state: CParagraphRecalcState, memory: LayoutMemory, y: number): CParagraphLine | undefined {
  const { text, paragraph } = state
  const isFirst = state.line === paragraph.pages[state.pageIndex]?.firstLine
  if (isFirst || memory.oldLines.length === 0 || state.isNextLineTouched) return undefined
  const line = findOldLine(memory, state.nextElement)
  const range = line?.ranges[0]
  if (!line || !range || line.ranges.length > 1 || line.isBoundToPage) return undefined
  const [left, right] = lineEdges(state)
  const isSamePlace = Math.abs(range.x - left) < positionTolerance && Math.abs(range.xEnd - right) < positionTolerance
  if (!isSamePlace) return undefined
  const { ascent, descent } = line.metrics
  const band = { left, right, top: y, bottom: y + ascent + descent }
  if (paragraph.parent && paragraph.parent.getFloatIntervals(band, state.page).length > 0) return undefined

  // Earlier edits may have shifted the line. If it ran from run 2, position 5 to position 20 and
  // now begins at run 3, position 0, the shifts are 1 and -5, and it ends at run 3, position 15.
  // An end in a later run keeps its position, as the shift within the first run doesn't reach it.
  const runs = state.run - range.startRun
  const positions = state.position - range.start
  const end = { run: range.endRun + runs, position: range.end + (range.endRun === range.startRun ? positions : 0) }
  if (isChanged(memory, { run: state.run, position: state.position }, end)) return undefined
  range.startRun = state.run
  range.start = state.position
  range.endRun = end.run
  range.end = end.position
  range.firstItem = text.items[range.startRun] ?? 0
  range.lastItem = text.items[range.endRun] ?? 0
  state.resetForLine(y)
  state.moveTo(end)
  return line
}

function findOldLine(memory: LayoutMemory, first: CRunElement | undefined): CParagraphLine | undefined {
  if (!first) return undefined
  let index = memory.nextOldLine
  // Usually the next old line matches; otherwise a map of first elements is built once and kept
  // for later searches.
  if (memory.oldLines[index]?.first !== first) {
    memory.oldStarts ??= new Map(memory.oldLines.map((line, i) => [line.first, i]))
    index = memory.oldStarts.get(first) ?? -1
  }
  const line = memory.oldLines[index]
  if (line) memory.nextOldLine = index + 1
  return line
}

/** Something there, or in the words around it, is not as it was in the last layout. */
function isChanged(memory: LayoutMemory, start: RunPlace, end: RunPlace): boolean {
  const { changes } = memory
  while (memory.nextChange < changes.length && isBefore(changes[memory.nextChange]!.end, start)) memory.nextChange++
  const change = changes[memory.nextChange]
  // A change that merely touches the line's end counts too.
  return change !== undefined && !isBefore(end, change.start)
}
