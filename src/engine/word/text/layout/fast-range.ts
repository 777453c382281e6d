import { fontsVersion } from '../../../common/libfont/fonts-version'
import { compiledProps } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { isNear } from '../props/text-constants'
import { measureChanges } from './changed-text'
import {
  endsPart,
  isBreakAlone,
  type CParagraphLine,
  type CParagraphLineMetrics,
  type CParagraphRange,
} from './layout-records'
import { layOutItems } from './item-layout'
import { isBefore, LayoutText, type RunPlace, type TextStretch } from './layout-text'
import { fillLine } from './line-filling'
import { moveLinesWithText, recordLines, startOfLine } from './line-records'
import { haveEdgesChanged } from './paragraph-spacing'
import { nextLayoutNumber } from './paragraph-layout'
import { startInfoOf, withRecalcState, type CParagraphRecalcState, type LayoutMemory } from './recalc-state'
import { isEndInfoEqual } from './field-state'

/**
 * Updates the lines around a change if the paragraph keeps its number of lines and their heights, as it mostly does
 * during typing. Returns the index of the paragraph's part with the change; `layoutMemory.filledLines` then says which
 * lines are new. Returns -1 if the paragraph has to be laid out by `recalculatePart`.
 */
export function recalculateFastRange(paragraph: CParagraph): number {
  const { layoutMemory: memory, lines } = paragraph
  if (!memory || memory.nextPart >= 0 || lines.at(-1)?.isLast !== true) return -1
  const isSame =
    memory.props === compiledProps(paragraph).ParaPr &&
    // A frame is as wide as its text, and other text is laid out beside it.
    memory.props.FramePr === undefined &&
    // A paragraph that ends a section may lie below a full page only while it is empty.
    paragraph.sectPr === undefined &&
    memory.fontsVersion === fontsVersion() &&
    !memory.text.hasMarks &&
    !haveEdgesChanged(paragraph) &&
    isEndInfoEqual(memory.startInfo, startInfoOf(paragraph))
  const text = isSame ? new LayoutText(paragraph) : undefined
  const { runs } = memory.text
  if (!text || text.runs.length !== runs.length || !text.runs.every((run, i) => run === runs[i])) return -1
  layOutItems(paragraph, text)

  const changes = measureChanges(text, memory)
  const [change] = changes
  const partIndex =
    changes.length === 1 && change ? withRecalcState(state => refill(state, paragraph, memory, text, change)) : -1
  // The changes are marked again for the next layout.
  if (partIndex < 0) {
    for (const { start, end } of changes) {
      for (let run = start.run; run <= end.run; run++) {
        const { elements } = text.runs[run]!
        text.runs[run]!.markChanged(
          run === start.run ? start.position : 0,
          run === end.run ? end.position : elements.length,
        )
      }
    }
  }
  return partIndex
}

function refill(
  state: CParagraphRecalcState,
  paragraph: CParagraph,
  memory: LayoutMemory,
  text: LayoutText,
  change: TextStretch,
): number {
  const { lines, parts } = paragraph
  moveLinesWithText(lines, memory.text, text)
  // The change also covers the words before it. If the first word of a line has become shorter, filling therefore
  // begins with the previous line, which may have room for the word now.
  const isChangeBehind = ({ startRun, start }: CParagraphRange): boolean =>
    isBefore({ run: startRun, position: start }, change.start)
  const first = Math.max(
    lines.findLastIndex(({ ranges }) => isChangeBehind(ranges[0]!)),
    0,
  )
  const filled: CParagraphLine[] = []
  let partIndex = -1
  state.text = text
  for (let index = first; index < lines.length; index++) {
    const old = lines[index]!
    const partOfLine = parts.findIndex(({ firstLine, lastLine }) => firstLine <= index && index <= lastLine)
    if (partOfLine !== partIndex) state.resetForParagraph(paragraph, partOfLine)
    partIndex = partOfLine
    if (index === first) state.moveToLine(index)
    state.line = index
    if (beginsAt(old, state) && !isBefore(state, change.end) && !state.isNextLineTouched) break
    const line = fillLine(state, (parts[partOfLine]?.y ?? 0) + old.top)
    state.moveTo(state)
    const isKept =
      line.isLast === (index === lines.length - 1) &&
      endsPart(line) === endsPart(old) &&
      isBreakAlone(line) === isBreakAlone(old)
    // If words could move to another page or take a note along, the pages have to be laid out.
    const isSameEnd = line.isLast || beginsAt(lines[index + 1], state)
    const mayMove = parts.length === 1 && line.notes.length + old.notes.length === 0
    // Drawings are placed only when the whole page is laid out.
    const isPlain =
      line.ranges.length === 1 && old.ranges.length === 1 && line.drawings.length + old.drawings.length === 0
    if (!isKept || !(isSameEnd || mayMove) || !isPlain || !isAsHigh(line.metrics, old.metrics)) return -1
    line.top = old.top
    line.baseline = old.baseline
    line.bottom = old.bottom
    filled.push(line)
  }

  lines.splice(first, filled.length, ...filled)
  recordLines(paragraph, text, first)
  memory.filledLines = { first, last: first + filled.length - 1 }
  memory.text = text
  memory.layoutNumber = nextLayoutNumber()
  paragraph.firstChangedLine = Infinity
  paragraph.cursor.line = paragraph.cursor.range = -1
  return Math.max(
    parts.findIndex(({ lastLine }) => first <= lastLine),
    0,
  )
}

function isAsHigh(a: CParagraphLineMetrics, b: CParagraphLineMetrics): boolean {
  return (
    isNear(a.ascent, b.ascent) &&
    isNear(a.descent, b.descent) &&
    isNear(a.lineGap, b.lineGap) &&
    // Content that reaches out of a line is drawn only as far as these values say.
    isNear(a.drawnAscent, b.drawnAscent) &&
    isNear(a.drawnDescent, b.drawnDescent)
  )
}

function beginsAt(line: CParagraphLine | undefined, { run, position }: RunPlace): boolean {
  const start = line && startOfLine(line)
  return start?.run === run && start.position === position
}
