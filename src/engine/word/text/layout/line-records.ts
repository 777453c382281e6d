import type { ParagraphItem } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { isTextRun } from '../cursor/content-pos'
import { isItemParent } from '../paragraph/paragraph-content'
import type { CTextRun } from '../run/text-run'
import type { CParagraphLine } from './layout-records'
import type { LayoutText, RunPlace } from './layout-text'
import { isSelfLaid } from './self-laid-item'

/** Returns the place in the text where a line begins. */
export function startOfLine({ ranges }: CParagraphLine): RunPlace {
  const { startRun = 0, start = 0 } = ranges[0] ?? {}
  return { run: startRun, position: start }
}

/**
 * Updates the places where lines begin and end after the text has changed. The runs know these places, because their
 * records are updated with each change. A range whose first or last run is gone gets the run index -1, which is before
 * all text.
 */
export function moveLinesWithText(
  lines: readonly CParagraphLine[],
  { runs: before }: LayoutText,
  { runs }: LayoutText,
): void {
  let indices: Map<CTextRun, number> | undefined
  const indexOf = (run: CTextRun, old: number): number => {
    if (run === runs[old]) return old
    indices ??= new Map(runs.map((newRun, i) => [newRun, i]))
    return indices.get(run) ?? -1
  }
  lines.forEach(({ ranges }, line) => {
    ranges.forEach((range, rangeIndex) => {
      const [first, last] = [before[range.startRun]!, before[range.endRun]!]
      const [startRun, endRun] = [indexOf(first, range.startRun), indexOf(last, range.endRun)]
      const isWhole = startRun >= 0 && endRun >= 0
      range.startRun = isWhole ? startRun : -1
      range.endRun = isWhole ? endRun : -1
      range.start = first.lineRanges.getStart(...rangeOfItem(first, line, rangeIndex))
      range.end = last.lineRanges.getEnd(...rangeOfItem(last, line, rangeIndex))
    })
  })
}

/** Records in the items of a paragraph which lines they are in, from `firstLine` on. */
export function recordLines(paragraph: CParagraph, { runs }: LayoutText, firstLine: number): void {
  const { lines, content } = paragraph
  let current = lines[firstLine - 1]?.ranges.at(-1)?.endRun ?? -1
  for (let index = firstLine; index < lines.length; index++) {
    const { ranges } = lines[index]!
    for (let rangeIndex = 0; rangeIndex < ranges.length; rangeIndex++) {
      const { startRun, start, endRun, end } = ranges[rangeIndex]!
      for (let runIndex = startRun; runIndex <= endRun; runIndex++) {
        const run = runs[runIndex]
        if (!run) continue
        const first = runIndex === startRun ? start : 0
        const last = runIndex === endRun ? end : run.elements.length
        if (first === 0 && runIndex > current) placeAt(run, index, rangeIndex)
        current = runIndex
        const [line, range] = rangeOfItem(run, index, rangeIndex)
        run.lineRanges.resetLineRange(line, range)
        run.lineRanges.setRange(line, range, first, last)
      }
    }
  }
  // Runs that follow in the next column are not in a line yet.
  const reached = lines.at(-1)?.ranges.at(-1)?.endRun ?? -1
  for (let index = reached + 1; index < runs.length; index++) runs[index]!.startLine = -1
  let place = { line: 0, range: 0 }
  for (const item of content) place = recordContainer(item, place)
}

/** Converts a line and a range of the paragraph to the indexes that the records of an item use. */
function rangeOfItem({ startLine, startRange }: ParagraphItem, line: number, range: number): [number, number] {
  return [line - startLine, line === startLine ? range - startRange : range]
}

function placeAt(item: ParagraphItem, line: number, range: number): void {
  item.startLine = line
  item.startRange = range
  item.lineRanges.clear()
}

interface LinePlace {
  readonly line: number
  readonly range: number
}

/**
 * Records the lines of an item and returns where the item ends. A container gets the lines of its items; a mark gets
 * the place where the item before it ends.
 */
function recordContainer(item: ParagraphItem, before: LinePlace): LinePlace {
  if (isTextRun(item)) return item.startLine < 0 ? before : endOf(item)
  if (isSelfLaid(item)) {
    const { lineRun } = item
    if (lineRun.startLine < 0) return before
    placeAt(item, lineRun.startLine, lineRun.startRange)
    return endOf(lineRun)
  }
  placeAt(item, before.line, before.range)
  if (!isItemParent(item)) return before
  let place = before
  let isFirst = true
  let last: LinePlace | undefined
  item.content.forEach((inner, index) => {
    place = recordContainer(inner, place)
    if (inner.startLine < 0) return
    if (isFirst) placeAt(item, inner.startLine, inner.startRange)
    isFirst = false
    const { lineRanges } = inner
    for (let line = 0; line < Math.max(lineRanges.lineCount, 1); line++) {
      const firstRange = line === 0 ? inner.startRange : 0
      for (let range = 0; range < Math.max(lineRanges.rangeCount(line), 1); range++) {
        last = addToRange(item, { line: inner.startLine + line, range: firstRange + range }, index, last)
      }
    }
  })
  return place
}

function addToRange(item: ParagraphItem, place: LinePlace, index: number, last: LinePlace | undefined): LinePlace {
  const [line, range] = rangeOfItem(item, place.line, place.range)
  const isSame = last?.line === place.line && last.range === place.range
  const first = isSame ? item.lineRanges.getStart(line, range) : index
  if (!isSame) item.lineRanges.resetLineRange(line, range)
  item.lineRanges.setRange(line, range, first, index)
  return place
}

function endOf({ startLine, startRange, lineRanges }: ParagraphItem): LinePlace {
  const line = Math.max(lineRanges.lineCount - 1, 0)
  const range = Math.max(lineRanges.rangeCount(line) - 1, 0)
  return { line: startLine + line, range: line === 0 ? startRange + range : range }
}
