import { RunElementKind } from '../item-contract'
import type { CParagraphLine } from '../layout/layout-records'
import { markerLeft, placeElements, type RangeGeometry } from '../layout/range-geometry'
import { ItemLineRun, LinePiece } from '../layout/self-laid-item'
import { positionTolerance } from '../props/text-constants'
import type { CTextRun } from '../run/text-run'
import { typingRulesOf } from '../typing/typing-rules'
import type { CParagraph } from '../paragraph/paragraph'
import { CParagraphContentPos, findItem } from './content-pos'
import { placeBeside } from './laid-items'
import { contentPosOf, type TextPlace } from './text-walk'

/** Place in the text that is nearest to a point. */
export class HitResult {
  readonly position = new CParagraphContentPos()
  run: CTextRun | undefined = undefined
  line = -1
  range = -1
  isOnListMarker = false
}

/**
 * Finds the place in the text that is nearest to a point, in mm on the page. Parts are counted from the paragraph's
 * first one. The place is never between a letter and its accents. It is before the end mark, unless `goesBehindMark` is
 * set and the point is beyond the text. The result is written to `into` and returned. Undefined before the first
 * layout.
 */
export function hitTest(
  paragraph: CParagraph,
  x: number,
  y: number,
  partIndex: number,
  { goesBehindMark = false } = {},
  into = new HitResult(),
): HitResult | undefined {
  const { parts, lines } = paragraph
  const index = Math.max(0, Math.min(partIndex, parts.length - 1))
  const shown = parts[index]
  if (!shown || lines.length === 0) return undefined
  // The first part can be empty if the whole paragraph was moved to the next column.
  let line = Math.max(0, Math.min(shown.firstLine, lines.length - 1))
  for (let below = shown.lastLine + 1; below - line > 1;) {
    const middle = (line + below) >> 1
    if (lines[middle]!.top <= y - shown.y) line = middle
    else below = middle
  }
  return hitTestLine(paragraph, x, line, goesBehindMark, into, y - shown.y - lines[line]!.baseline)
}

/**
 * Finds the place in a line that is nearest to `x`, in mm on the page. `y` is the distance below the baseline, in mm.
 * It decides between the two parts of a fraction, which are in the same line.
 */
export function hitTestLine(
  paragraph: CParagraph,
  x: number,
  line: number,
  goesBehindMark = false,
  into = new HitResult(),
  y = 0,
): HitResult | undefined {
  const hitLine = paragraph.lines[line]
  if (!hitLine) return undefined
  const index = nearestRange(hitLine, x)
  const range = hitLine.ranges[index]!
  const geometry = placeElements(paragraph, range)
  const passed = elementsBefore(geometry, x, hitLine, goesBehindMark)
  // Between two runs, the place belongs to the end of the first one.
  let run = passed > 0 ? geometry.runs[passed - 1]! : range.startRun
  let position = passed > 0 ? geometry.positions[passed - 1]! + 1 : range.start
  const behind = runBehindEdge(paragraph, geometry, passed, run, x)
  if (behind !== undefined) [run, position] = [behind, 0]
  into.line = line
  into.range = index
  into.run = paragraph.layoutMemory?.text.runs[run]
  into.isOnListMarker = isOnMarker(paragraph, line, index, x)
  writePosition(paragraph, run, position, into.position)
  const inner = paragraph.layoutMemory?.text.selfLaidItems && placeInItem(paragraph, geometry, passed, { x, y })
  const path = inner && contentPosOf(inner)
  return path ? Object.assign(into, { run: inner.run, position: path }) : into
}

/** Largest distance, in mm, at which a press still hits a content control. */
export const controlReach = 2

/**
 * Returns the index of the run behind a place at the edge of a content control if the point is on that side of the edge.
 * Phones have no arrow keys to move the cursor there. A point beyond the last control of a line still means the control,
 * unless nothing can be typed into it. Undefined if the place belongs to the run `before`.
 */
function runBehindEdge(
  { layoutMemory }: CParagraph,
  { count, elements, runs: indexes, widths, x: lefts }: RangeGeometry,
  passed: number,
  before: number,
  x: number,
): number | undefined {
  const runs = layoutMemory?.text.runs ?? []
  const rules = runs[before] && typingRulesOf(runs[before])
  const isInOther = (run: CTextRun | undefined): boolean => run !== undefined && typingRulesOf(run) !== rules
  if (passed >= count) return undefined
  const distanceTo = (index: number): number => Math.max(lefts[index]! - x, x - lefts[index]! - widths[index]!)
  if (!isMark(elements[passed]!.kind)) {
    const behind = indexes[passed]!
    return distanceTo(passed) <= 0 && isInOther(runs[behind]) ? behind : undefined
  }
  if (passed === 0 || rules?.acceptsText !== false || distanceTo(passed - 1) <= controlReach) return undefined
  const outside = runs.findIndex((run, index) => index > before && isInOther(run))
  return outside < 0 ? undefined : outside
}

/**
 * Returns the place for a point that is on an item with its own layout, such as an equation, or directly after one.
 * Undefined for points in ordinary text.
 */
function placeInItem(
  { layoutMemory }: CParagraph,
  geometry: RangeGeometry,
  passed: number,
  { x, y }: { readonly x: number; readonly y: number },
): TextPlace | undefined {
  const { count, elements, runs, widths } = geometry
  const isOn = (index: number): boolean =>
    geometry.x[index]! <= x && x < geometry.x[index]! + widths[index]! && !isMark(elements[index]!.kind)
  let index = 0
  while (index < count && !isOn(index)) index++
  // The point isn't on any element. It is beyond the text, or next to a line that contains only the item.
  if (index === count) index = elements[passed - 1] instanceof LinePiece ? passed - 1 : passed
  const piece = elements[index]
  const run = layoutMemory?.text.runs[runs[index] ?? -1]
  if (!run || !piece || index >= count) return undefined
  if (piece instanceof LinePiece && run instanceof ItemLineRun) {
    const left = x - geometry.x[index]!
    // If text can follow in the line, a tap beyond the item moves the cursor out of it, because phones have no arrow
    // keys.
    const isInText = run.item.startOf(piece, 0) === undefined
    const side = left >= widths[index]! && piece.isLast ? 1 : left < 0 && piece === run.elements[0] ? -1 : undefined
    return (isInText && side && placeBeside(run.item, side)) || run.item.placeAt(piece, left, y)
  }
  // After the item, the place belongs to the text at the point.
  const isBehindItem = index === passed && elements[passed - 1] instanceof LinePiece
  return isBehindItem ? { run, position: geometry.positions[index]! } : undefined
}

function nearestRange({ ranges }: CParagraphLine, x: number): number {
  let nearest = 0
  let least = Infinity
  for (let i = 0; i < ranges.length; i++) {
    const range = ranges[i]!
    const isEmpty = range.startRun === range.endRun && range.start === range.end
    const distance = Math.max(range.x - x, x - range.xEnd, 0)
    if (distance >= least || (isEmpty && ranges.length > 1)) continue
    nearest = i
    least = distance
  }
  return nearest
}

/** Returns the number of elements in the range that are before the cursor. */
function elementsBefore(geometry: RangeGeometry, x: number, line: CParagraphLine, goesBehindMark: boolean): number {
  const { count, elements, widths, levels } = geometry
  // The cursor goes before breaks, end marks and hidden elements at the end of the line.
  let end = count
  while (end > 0 && (elements[end - 1]!.isHidden || isMark(elements[end - 1]!.kind))) end--
  let nearest = -1
  let least = Infinity
  for (let i = 0; i < end; i++) {
    const width = widths[i]!
    const left = geometry.x[i]!
    const distance = x < left ? left - x : x > left + width ? x - left - width : 0
    if (width === 0 || distance > least) continue
    // Between two texts of different directions, the cursor belongs to the outer one.
    if (distance === least && levels[i]! >= levels[nearest]!) continue
    nearest = i
    least = distance
  }
  if (nearest < 0) {
    const isAtStart = Math.abs(x - geometry.edge('start')) < positionTolerance
    return goesBehindMark && line.isLast && !isAtStart ? count : 0
  }
  // If the first or last text of the line has the opposite direction, its first or last character isn't at the edge of
  // the line. Only if the point is beside the text, the cursor goes before or after it.
  const isTurned = (index: number): boolean => levels[index]! > geometry.baseLevel
  if (isTurned(0) && isBeyond(geometry, 'start', x)) return 0
  if (isTurned(end - 1) && isBeyond(geometry, 'end', x)) {
    return goesBehindMark && least > 0 && line.isLast ? count : end
  }
  let first = nearest
  while (geometry.joinsBefore(first)) first--
  let behind = nearest + 1
  while (behind < end && geometry.joinsBefore(behind)) behind++
  const [from, to] = [geometry.startOf(first), geometry.endOf(behind - 1)]
  const isBehind = Math.abs(x - to) < Math.abs(x - from)
  const isBehindText = isBehind && behind >= end && least > 0
  if (goesBehindMark && isBehindText && line.isLast) return count
  return isBehind ? behind : first
}

/** Whether `x` is at this edge of the line or outside of it. */
function isBeyond(geometry: RangeGeometry, side: 'start' | 'end', x: number): boolean {
  const edge = geometry.edge(side)
  return edge === geometry.left ? x < edge + positionTolerance : x > edge - positionTolerance
}

function isMark(kind: number): boolean {
  return kind === RunElementKind.ParagraphEnd || kind === RunElementKind.Break
}

function isOnMarker(paragraph: CParagraph, line: number, range: number, x: number): boolean {
  const { listMarker: marker, lines, layoutMemory: memory } = paragraph
  if (marker?.line !== line || marker.range !== range || marker.textWidth === 0) return false
  const left = markerLeft(lines[line]!.ranges[range]!, marker, memory?.props?.Bidi === true)
  return left <= x && x < left + marker.textWidth
}

/**
 * Writes the position of a place in a run to `into`. `run` is the index of the run in the layout, and the run can be in
 * a container.
 */
export function writePosition(paragraph: CParagraph, run: number, position: number, into: CParagraphContentPos): void {
  const { text } = paragraph.layoutMemory ?? {}
  const holder = text?.runs[run]
  if (!text || !holder) return
  if (holder.parent === paragraph) {
    into.update(text.items[run]!, 0)
    into.update(position, 1)
    return
  }
  const path = holder instanceof ItemLineRun ? pathInto(holder, position) : findItem(holder)
  if (!path) return
  for (let level = 0; level <= path.depth; level++) into.update(path.get(level), level)
  if (!(holder instanceof ItemLineRun)) into.append(position)
}

/**
 * Returns the position at which the piece with this index begins. Without such a piece, returns the end of the last
 * one.
 */
function pathInto({ item, elements }: ItemLineRun, position: number): CParagraphContentPos | undefined {
  const [piece, last] = [elements[position], elements.at(-1)]
  const place =
    piece instanceof LinePiece
      ? item.placeAt(piece, 0, 0)
      : last instanceof LinePiece
        ? item.placeAt(last, last.width, 0)
        : undefined
  return place && contentPosOf(place)
}
