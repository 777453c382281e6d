import type { Direction } from '../item-contract'
import type { CTextRun } from './text-run'

/** Line of a paragraph and a range in that line. Both are -1 if the text isn't laid out. */
export interface CParagraphLinePos {
  readonly line: number
  readonly range: number
}

const notLaidOut: CParagraphLinePos = { line: -1, range: -1 }

/**
 * Returns the line in which a position of the run is shown. A position between two lines belongs to the second one, or
 * with direction -1 to the first.
 */
export function getPositionLineRange(run: CTextRun, position: number, direction: Direction = 1): CParagraphLinePos {
  const { startLine, startRange, lineRanges } = run
  const { lineCount } = lineRanges
  if (startLine < 0 || lineCount === 0) return notLaidOut
  const isBehind = (start: number): boolean => (direction < 0 ? start < position : start <= position)
  let line = 0
  for (let above = lineCount; above - line > 1;) {
    const middle = (line + above) >> 1
    if (isBehind(lineRanges.getStart(middle, 0))) line = middle
    else above = middle
  }
  // An equation can end with empty lines.
  if (run.math && position >= run.elements.length) {
    while (line > 0 && lineRanges.getStart(line, 0) === lineRanges.getEnd(line, 0)) line--
  }
  let range = lineRanges.rangeCount(line) - 1
  while (range > 0 && !isBehind(lineRanges.getStart(line, range))) range--
  return { line: startLine + line, range: line === 0 ? startRange + range : range }
}

export function getCursorLineRange(run: CTextRun, direction: Direction = 1): CParagraphLinePos {
  return getPositionLineRange(run, run.cursor, direction)
}
