/**
 * Breaks a paragraph into lines.
 * - `changed-text` finds the changed text and has it measured (`text-measuring`), together with the places where lines
 *   may end (`break-opportunities`).
 * - `line-placement` places lines down the column. Unchanged lines of the last layout are reused, others are filled
 *   again (`line-filling`, `range-filling`).
 * - `fast-range` does the same for a few lines during typing.
 * - `range-geometry` computes the positions of single letters on demand.
 */

import { compiledProps } from '../paragraph/compiled-props'
import type { ElementPlacement } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import { measureChanges } from './changed-text'
import { endInfoAt } from './field-state'
import { ParagraphPart, noEndInfo, RecalcResult } from './layout-records'
import { layOutItems } from './item-layout'
import { LayoutText } from './layout-text'
import { placeLines } from './line-placement'
import { moveLinesWithText, recordLines } from './line-records'
import { edgesKey, paragraphEdges, type ParagraphEdges } from './paragraph-spacing'
import { startInfoOf, withRecalcState, type CParagraphRecalcState, type LayoutMemory } from './recalc-state'

/**
 * Lays out one part of a paragraph in the box `placement`. It is called for part 0 first, and then for the next parts
 * as long as the result asks for it. After a change, layout can also begin with a later part. Unchanged lines of the
 * last layout are reused.
 */
export function recalculatePart(paragraph: CParagraph, partIndex: number, placement: ElementPlacement): RecalcResult {
  return withRecalcState(state => {
    if (partIndex === 0) paragraph.placement = placement
    const memory = (paragraph.layoutMemory ??= createMemory())
    if (partIndex === 0 || partIndex !== memory.nextPart) beginLayout(paragraph, memory, partIndex)
    const part = beginPart(paragraph, partIndex, placement)
    state.text = memory.text
    state.resetForParagraph(paragraph, partIndex)
    const edges = paragraphEdges(paragraph)
    memory.edges = edgesKey(edges)
    placeLines(state, memory, part, edges)
    endPart(state, memory, part, edges)
    return state.result
  })
}

/** Empty array that all paragraphs share between their layouts. */
const nothing: readonly never[] = []

export function createMemory(): LayoutMemory {
  return {
    text: new LayoutText({ content: [] }),
    fontsVersion: -1,
    props: undefined,
    hasFields: false,
    wasInField: false,
    startInfo: noEndInfo,
    edges: '',
    layoutNumber: 0,
    filledLines: { first: 0, last: -1 },
    nextPart: -1,
    changes: nothing,
    nextChange: 0,
    oldLines: nothing,
    nextOldLine: 0,
  }
}

let layoutCount = 0

/** Returns a number that no other layout of any paragraph has. */
export function nextLayoutNumber(): number {
  return ++layoutCount
}

function beginLayout(paragraph: CParagraph, memory: LayoutMemory, partIndex: number): void {
  const { cursor, lines, parts } = paragraph
  const { ParaPr: props } = compiledProps(paragraph)
  const text = new LayoutText(paragraph)
  layOutItems(paragraph, text)
  memory.startInfo = startInfoOf(paragraph)
  memory.changes = measureChanges(text, memory)
  moveLinesWithText(lines, memory.text, text)
  memory.text = text
  memory.layoutNumber = nextLayoutNumber()
  memory.nextChange = 0
  memory.oldLines = memory.props === props ? lines.slice() : []
  memory.props = props
  const firstLine = partIndex === 0 ? 0 : (parts[partIndex]?.firstLine ?? lines.length)
  memory.nextOldLine = firstLine
  lines.length = Math.min(firstLine, lines.length)
  cursor.line = cursor.range = -1
}

function beginPart(paragraph: CParagraph, partIndex: number, placement: ElementPlacement): ParagraphPart {
  const { parts, lines } = paragraph
  parts.length = Math.min(partIndex, parts.length)
  const part = new ParagraphPart()
  part.firstLine = lines.length
  part.lastLine = lines.length - 1
  const { x, y, xLimit, yLimit, page, column } = placement
  Object.assign(part, { x, y, xLimit, yLimit, column, page })
  parts.push(part)
  return part
}

function endPart(state: CParagraphRecalcState, memory: LayoutMemory, part: ParagraphPart, edges: ParagraphEdges): void {
  const { paragraph, partIndex } = state
  const { lines, parent } = paragraph
  const last = lines[part.lastLine]
  const isFinished = (state.result & RecalcResult.Finished) !== 0
  const textBottom = part.y + (last?.bottom ?? 0)
  const bottom = isFinished ? textBottom + edges.bottomRoom + edges.spaceAfter : textBottom
  part.bounds = { left: part.x, top: part.y, right: part.xLimit, bottom }
  recordLines(paragraph, memory.text, part.firstLine)
  recordEndInfo(paragraph, partIndex)

  memory.nextPart = state.result === RecalcResult.NextColumn ? partIndex + 1 : -1
  if (!isFinished) return
  const request = parent?.recalcInfo
  if (request?.request?.paragraph === paragraph) request.request = undefined
  memory.changes = memory.oldLines = nothing
  paragraph.firstChangedLine = Infinity
  if (paragraph.sectPr) state.result |= RecalcResult.SectionEnds
}

/** Records which comments, fields and ranges are open at the end of a part of the paragraph. */
function recordEndInfo(paragraph: CParagraph, partIndex: number): void {
  const { parts, lines, layoutMemory: memory } = paragraph
  const part = parts[partIndex]
  if (!part || !memory) return
  const last = lines[part.lastLine]?.ranges.at(-1)
  const end = { run: last?.endRun ?? 0, position: last?.end ?? 0 }
  part.endInfo = last
    ? endInfoAt(paragraph, memory.text, end, startInfoOf(paragraph), memory.hasFields)
    : memory.startInfo
}
