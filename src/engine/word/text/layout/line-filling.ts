/*
 * Fills one line of a paragraph at a time and gives it its heights. The line starts at the place
 * held in the shared state, floating objects cut it into ranges, and these are filled in reading
 * order. If no range takes anything, the line moves down; if it proves higher than assumed and
 * meets floating objects, it is filled again from the same start. Measuring follows filling,
 * because the contents decide the height, and alignment comes last, when the line is settled. The
 * state is then left behind the text that was taken.
 */
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { BreakKind, RunElementKind, type LineInterval } from '../item-contract'
import { compiledRunProps } from '../paragraph/compiled-props'
import { finite, positionTolerance } from '../props/text-constants'
import type { CRunElement } from '../run/run-element'
import { CRunBreak } from '../run/simple-elements'
import { LineRule } from '../props/indent-spacing'
import type { CParagraphProps } from '../props/paragraph-props'
import { alignLine } from './align-line'
import { CParagraphLine, CParagraphLineMetrics, CParagraphRange, isBreakAlone, type Bounds } from './layout-records'
import { TextWalker, type RunPlace } from './layout-text'
import { layOutListMarker } from './list-marker-layout'
import { isInBody } from './page-ends'
import { fillRange, type RangeEnd } from './range-filling'
import type { CParagraphRecalcState } from './recalc-state'
import { heightsOf, textStyleOf, type TextHeights } from './text-measuring'

/** Number of attempts to place a line between floating objects before they are ignored. */
const mostAttempts = 1000

/** Fills the next line of the text. Floating objects can move it down from `top`. */
export function fillLine(state: CParagraphRecalcState, top: number): CParagraphLine {
  const { paragraph } = state
  const start: RunPlace = { run: state.run, position: state.position }
  const [left, right] = lineEdges(state)
  let y = top
  let height = leastHeight(state)
  for (let attempt = 0; ; attempt++) {
    // An earlier attempt has moved the state through the text, so every attempt first returns to
    // the start of the line.
    state.moveTo(start)
    state.resetForLine(y)
    const band = { left, right, top: y, bottom: y + height }
    // Attempts 0 to 1000 respect floating objects. Later ones treat them as absent, which gives
    // the line a single range over its full width. A paragraph without a parent has no floating
    // objects either.
    const isHopeless = attempt > mostAttempts
    state.intervals = (!isHopeless && paragraph.parent?.getFloatIntervals(band, state.page)) || []
    const line = new CParagraphLine()
    line.ranges = gapsBetween(state.intervals, left, right)
    const end = fillRanges(state, line)
    if (end === 'empty') {
      // Nothing fitted, so the line moves to the nearest lower end of an object: from y = 50 with
      // ends at 58 and 70, it goes to 58. Ends at or above y would not move it and are left out.
      // If none remains, it goes down by at least 1 mm, even where the assumed height is 0.
      const below = state.intervals
        .map(({ bottom = band.bottom }) => bottom)
        .filter(bottom => bottom > y + positionTolerance)
      y = below.length > 0 ? Math.min(...below) : y + Math.max(height, 1)
      continue
    }
    const isBrokenHere = end !== 'full' && end !== 'paragraph'
    // If only the paragraph mark follows a break other than a line break, the mark is taken into
    // this line. Otherwise a further line would be needed for the mark alone. After a line break,
    // the mark does get a line of its own.
    const isMarkNext = isBrokenHere && end !== 'line' && isEndMark(nextShown(state))
    if (isMarkNext) state.moveTo(state.text.end)
    const last = line.ranges.at(-1)
    // The last range was closed at the break, so it has to be extended to the end of the text to
    // include the mark.
    if (isMarkNext && last) {
      last.endRun = state.run
      last.end = state.position
      last.lastItem = state.text.items[state.run] ?? last.lastItem
    }
    // A break stays recorded here even when the mark was taken in and the line is also the last
    // one.
    line.endsWith = end === 'full' ? undefined : end
    line.isLast = end === 'paragraph' || isMarkNext
    // This depends on the final ranges, so it has to come after the mark was taken in.
    line.notes = stayingIn(state, line, state.notes)
    line.drawings = stayingIn(state, line, state.drawings)
    line.isBoundToPage = state.isBoundToPage
    measureLine(state, line)
    const { ascent, descent } = line.metrics
    // The band was only as high as the first character. If that gave 4 mm and a later element
    // needs 7 mm, objects between 4 and 7 mm down were not considered, so the line is tried again
    // with a height of 7. Without any objects in the higher band, the result stands.
    const isHigher = ascent + descent > height + positionTolerance
    if (isHigher && (state.intervals.length > 0 || meetsFloats(state, { ...band, bottom: y + ascent + descent }))) {
      // A higher line can touch more floating objects. The loop ends because the height only grows.
      height = ascent + descent
      continue
    }
    alignLine(state, line)
    return line
  }
}

function meetsFloats({ paragraph, page }: CParagraphRecalcState, band: Bounds): boolean {
  return (paragraph.parent?.getFloatIntervals(band, page) ?? []).length > 0
}

/** Returns the left and right ends of the line, without regard to floating objects. */
export function lineEdges(state: CParagraphRecalcState): readonly [number, number] {
  const { paragraph, partIndex, props } = state
  const { x = 0, xLimit = 0 } = paragraph.parts[partIndex] ?? {}
  // The first-line indent counts only where text can begin. In right-to-left text the start is on
  // the right: with an area from 20 to 120, `Left` 10, `FirstLine` 5 and `Right` 8, the line
  // reaches from 35 to 112, or from 28 to 105 if `Bidi` is set.
  const start = finite(props.Ind.Left) + (canTextBegin(state) ? finite(props.Ind.FirstLine) : 0)
  const end = finite(props.Ind.Right)
  const left = x + (props.Bidi ? end : start)
  // Indents wider than the area give a line of width 0, never a negative one.
  return [left, Math.max(xLimit - (props.Bidi ? start : end), left)]
}

/**
 * Returns a lower limit for the height of the next line, in mm: that of its first character, or the exact line spacing.
 * The actual height is known when the line is filled.
 */
function leastHeight({ text, run, position, props }: CParagraphRecalcState): number {
  const { LineRule: rule, Line: line } = props.Spacing
  if (rule === LineRule.Exact) return Math.max(millimetresPerPoint, finite(line))
  const holder = text.runs[run]
  const element = holder?.elements[position]
  const isText = element?.kind === RunElementKind.Text || element?.kind === RunElementKind.Space
  // Zero is a valid lower limit here. If the line proves higher, `fillLine` compares the actual
  // height with the floating objects again.
  if (!holder || !isText || element.isHidden) return 0
  const { textAscent, textDescent } = heightsOf(textStyleOf(compiledRunProps(holder)), element)
  return textAscent + textDescent
}

/** Whether nothing, or only page and column breaks, precedes the line. */
function canTextBegin({ paragraph, line }: CParagraphRecalcState): boolean {
  let before = line
  while (before > 0 && isBreakAlone(paragraph.lines[before - 1])) before--
  return before === 0
}

function gapsBetween(intervals: readonly LineInterval[], left: number, right: number): readonly CParagraphRange[] {
  // An array that grows reserves space for many more elements, which would be most of a line's memory.
  if (intervals.length === 0) return [rangeOf(left, right)]
  // The intervals must come in order from left to right, because `x` only moves to the right. For
  // a line from 20 to 120 with intervals 40 to 60 and 55 to 80, the ranges are 20 to 40 and 80 to
  // 120. If the intervals cover everything, the list is empty and the line has to move down.
  const ranges: CParagraphRange[] = []
  let x = left
  const add = (xEnd: number): void => {
    if (xEnd - x >= positionTolerance) ranges.push(rangeOf(x, xEnd))
  }
  for (const interval of intervals) {
    if (interval.right <= left || interval.left >= right) continue
    add(interval.left)
    // The maximum matters when a wide interval contains a later, narrower one, whose right end
    // must not bring `x` back.
    x = Math.max(x, interval.right)
  }
  add(right)
  return ranges
}

function rangeOf(x: number, xEnd: number): CParagraphRange {
  const range = new CParagraphRange()
  range.x = x
  range.xEnd = xEnd
  return range
}

/** Fills the ranges one after the other. In right-to-left text, the rightmost range is first. */
function fillRanges(state: CParagraphRecalcState, line: CParagraphLine): RangeEnd {
  const { paragraph, props, text } = state
  const isFree = state.intervals.length === 0
  const breaksPages = isInBody(paragraph)
  if (props.Bidi) line.ranges = line.ranges.toReversed()
  let end: RangeEnd = 'empty'
  // The marker stays due until a range takes something, so it is placed in the first range that is
  // actually used, which need not be the first one of the line.
  let isMarkerDue = canTextBegin(state)
  if (isMarkerDue && breaksPages && isBreakBeforeText(state)) {
    // The list marker moves to the next page with the text.
    isMarkerDue = false
    paragraph.listMarker = undefined
  }
  for (const [index, range] of line.ranges.entries()) {
    state.range = index
    if (end !== 'empty' && end !== 'full') {
      // A break has ended the line, so its remaining ranges stay empty.
      Object.assign(range, { startRun: state.run, start: state.position, endRun: state.run, end: state.position })
      continue
    }
    state.resetForRange(range)
    const marker = isMarkerDue ? layOutListMarker(state) : undefined
    if (marker && props.Bidi) range.xEnd = Math.max(range.xEnd - marker.width, range.x)
    else if (marker) range.x = Math.min(range.x + marker.width, range.xEnd)
    // The marker has taken space from the range, so the state is set up again with the new edge
    // before the text is filled in.
    state.resetForRange(range)
    // Beside floating objects a range may stay empty, since the text can go to another gap or
    // further down. On a free line there is no better place to wait for, so something must be
    // taken.
    const rangeEnd = fillRange(state, range, { mustTake: isFree, breaksPages })
    if (rangeEnd !== 'empty') {
      // Set only when the range has taken something. If there is no marker, this also clears one
      // from an earlier layout.
      if (isMarkerDue) paragraph.listMarker = marker
      isMarkerDue = false
      end = rangeEnd
    }
    if (rangeEnd === 'empty' && marker) {
      if (props.Bidi) range.xEnd += marker.width
      else range.x -= marker.width
    }
    range.firstItem = text.items[range.startRun] ?? 0
    range.lastItem = text.items[range.endRun] ?? 0
  }
  return end
}

function nextShown({ text, run, position }: CParagraphRecalcState): CRunElement | undefined {
  // A separate walker looks ahead, so the state itself does not move.
  return readShown(new TextWalker(text, { run, position }))
}

function readShown(walker: TextWalker): CRunElement | undefined {
  let element = walker.next()
  while (element?.isHidden) element = walker.next()
  return element
}

function isBreakBeforeText({ text, run, position }: CParagraphRecalcState): boolean {
  const walker = new TextWalker(text, { run, position })
  const first = readShown(walker)
  // If just the paragraph mark follows the break, `fillLine` keeps it in the same line, so there
  // is no later text for the list marker to move to.
  return first instanceof CRunBreak && first.breakKind !== BreakKind.Line && !isEndMark(readShown(walker))
}

function isEndMark(element: CRunElement | undefined): boolean {
  return element?.kind === RunElementKind.ParagraphEnd
}

/**
 * Compared by identity in `measureLine`: as long as `heights` is still this very object, no text
 * has been measured.
 */
const noHeights: TextHeights = { textAscent: 0, secondTextAscent: 0, textDescent: 0 }

/**
 * Sets the heights of the line from everything in it. The fonts of paragraph marks, breaks and objects count only if
 * there is no text.
 */
function measureLine(state: CParagraphRecalcState, line: CParagraphLine): void {
  const { text, props, paragraph } = state
  let heights = noHeights
  let markHeights = noHeights
  const { listMarker: marker } = paragraph
  // The marker raises only the line in which it was placed.
  let ascent = marker?.line === state.line ? marker.ascent : 0
  let descent = 0
  const higher = (a: TextHeights, b: TextHeights): TextHeights =>
    a === b
      ? a
      : {
          textAscent: Math.max(a.textAscent, b.textAscent),
          secondTextAscent: Math.max(a.secondTextAscent, b.secondTextAscent),
          textDescent: Math.max(a.textDescent, b.textDescent),
        }
  for (const { startRun, start, endRun, end } of line.ranges) {
    for (let run = startRun; run <= endRun; run++) {
      const holder = text.runs[run]
      if (!holder) continue
      const { elements } = holder
      const first = run === startRun ? start : 0
      const last = run === endRun ? end : elements.length
      if (first >= last) continue
      const style = textStyleOf(compiledRunProps(holder))
      // In a plain run one text element stands for all, so the loop can stop at the first. With
      // objects in the text, each element has to be visited, because any of them can be higher or
      // reach deeper.
      const isPlain = style.heights !== undefined && !state.hasObjects
      for (let i = first; i < last; i++) {
        const element = elements[i]!
        if (element.isHidden || !element.isInline) continue
        const { kind, inlineHeight, inlineDepth = 0 } = element
        if (inlineHeight !== undefined) ascent = Math.max(ascent, inlineHeight)
        descent = Math.max(descent, inlineDepth)
        const isText =
          inlineHeight === undefined && kind !== RunElementKind.ParagraphEnd && kind !== RunElementKind.Break
        if (!isText) markHeights = higher(markHeights, heightsOf(style, element))
        else {
          heights = higher(heights, heightsOf(style, element))
          if (isPlain) break
        }
      }
    }
  }
  updateLineMetrics(line.metrics, heights === noHeights ? markHeights : heights, { ascent, descent }, props)
  // Sharing is possible only now that the heights are final. `updateLineMetrics` writes into the
  // object, so calling it on shared metrics would change other lines too.
  if (isSameMetrics(line.metrics, lastMetrics)) line.metrics = lastMetrics
  else lastMetrics = line.metrics
}

/**
 * Metrics of the last measured line. Most lines have the same height as the one before, and share its metrics, which
 * never change.
 */
let lastMetrics = new CParagraphLineMetrics()

function isSameMetrics(a: CParagraphLineMetrics, b: CParagraphLineMetrics): boolean {
  // A new field of the metrics must be compared here as well, or lines that differ only in that
  // field would share one object.
  return (
    a.textAscent === b.textAscent &&
    a.secondTextAscent === b.secondTextAscent &&
    a.textDescent === b.textDescent &&
    a.ascent === b.ascent &&
    a.descent === b.descent &&
    a.lineGap === b.lineGap &&
    a.drawnAscent === b.drawnAscent &&
    a.drawnDescent === b.drawnDescent
  )
}

const nothing: readonly CRunElement[] = []

/**
 * Returns the notes or drawings that stay in the line. The others were tried at its end, but belong to the next line.
 */
function stayingIn(
  { text }: CParagraphRecalcState,
  { ranges }: CParagraphLine,
  elements: readonly CRunElement[],
): readonly CRunElement[] {
  if (elements.length === 0) return nothing
  // Elements are matched by identity, and the result follows the order of the text, not the order
  // in which they were tried.
  const tried = new Set(elements)
  const found: CRunElement[] = []
  for (const { startRun, start, endRun, end } of ranges) {
    for (let run = startRun; run <= endRun; run++) {
      const { elements } = text.runs[run]!
      const last = run === endRun ? end : elements.length
      for (let i = run === startRun ? start : 0; i < last; i++) if (tried.has(elements[i]!)) found.push(elements[i]!)
    }
  }
  return found
}

/**
 * Sets the heights of a line from its tallest contents and the paragraph's line spacing. Called only once for each
 * line, because at-least spacing would otherwise be added several times.
 */
function updateLineMetrics(
  metrics: CParagraphLineMetrics,
  { textAscent, secondTextAscent, textDescent }: TextHeights,
  { ascent, descent }: { readonly ascent: number; readonly descent: number },
  { Spacing: spacing }: Readonly<CParagraphProps>,
): void {
  metrics.textAscent = Math.max(metrics.textAscent, textAscent)
  metrics.secondTextAscent = Math.max(metrics.secondTextAscent, secondTextAscent)
  metrics.textDescent = Math.max(metrics.textDescent, textDescent)
  metrics.ascent = Math.max(metrics.ascent, ascent, metrics.textAscent)
  metrics.descent = Math.max(metrics.descent, descent, metrics.textDescent)
  // Kept before line spacing changes the ascent and descent, so these two still hold the heights
  // of the contents themselves.
  metrics.drawnAscent = metrics.ascent
  metrics.drawnDescent = metrics.descent

  const { LineRule: rule = LineRule.Auto, Line: line = 1 } = spacing
  if (rule === LineRule.Exact) setExactHeight(metrics, finite(line))
  else if (rule === LineRule.AtLeast) setLeastHeight(metrics, finite(line))
  else {
    const factor = Number.isFinite(line) ? line : 1
    const textHeight = metrics.textAscent + metrics.textDescent
    // Only the text is scaled, not objects. Text of 4 + 1 mm with a factor of 1.5 gives a gap of
    // 2.5 mm, and a factor below 1 gives a negative gap.
    metrics.lineGap = textHeight * (factor - 1)
  }
}

function setExactHeight(metrics: CParagraphLineMetrics, exactHeight: number): void {
  const { textAscent, textDescent } = metrics
  const height = Math.max(millimetresPerPoint, exactHeight)
  // Space is given up in a fixed order: first the descent below the text, then the ascent above
  // it, and last the text heights themselves. With 5 + 2 mm, of which 4 + 1 are text, an exact
  // height of 6 only reduces the descent to 1.
  let excess = metrics.ascent + metrics.descent - height
  metrics.lineGap = 0
  if (excess <= 0) {
    // The excess is negative here, so subtracting it adds the spare space above the text: 3 + 1 mm
    // at an exact height of 6 becomes 5 + 1.
    metrics.ascent -= excess
    return
  }
  const fromDescent = Math.min(excess, metrics.descent - textDescent)
  metrics.descent -= fromDescent
  excess -= fromDescent
  const fromAscent = Math.min(excess, metrics.ascent - textAscent)
  metrics.ascent -= fromAscent
  excess -= fromAscent
  const textHeight = textAscent + textDescent
  if (excess <= 0 || textHeight <= 0) return
  // Ascent and descent shrink in proportion. In the example above, an exact height of 4 leaves an
  // excess of 1 over 5 mm of text, so both are multiplied by 0.8 and become 3.2 and 0.8. The check
  // before it also prevents a division by zero.
  const rest = (textHeight - excess) / textHeight
  metrics.ascent = textAscent * rest
  metrics.descent = textDescent * rest
}

function setLeastHeight(metrics: CParagraphLineMetrics, leastHeight: number): void {
  const textHeight = metrics.textAscent + metrics.textDescent
  const height = metrics.ascent + metrics.descent
  // A line whose text has no height gets no extra space. Otherwise the missing part is added: 3 +
  // 1 mm with a least height of 6 lacks 2 mm.
  const gap = Math.abs(textHeight) < positionTolerance || height >= leastHeight ? 0 : leastHeight - height
  metrics.lineGap = gap
  // Missing space goes into the ascent, so the text stands at the bottom of the line, and the gap
  // is cleared so that the space is not counted twice.
  if (height + gap > textHeight) {
    metrics.ascent += gap
    metrics.lineGap = 0
  }
}
