import type { CursorPlace } from '../block-element'
import type { Direction } from '../item-contract'
import { placeElements, type RangeGeometry } from '../layout/range-geometry'
import { itemAround, type LinePiece, type SelfLaidItem } from '../layout/self-laid-item'
import { textHeights } from '../layout/text-measuring'
import { getPositionLineRange } from '../run/run-cursor'
import { compiledRunProps } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { cursorPlace, type TextPlace } from './text-walk'

/** Position at which the cursor is shown, in mm on its page. */
export class CursorPoint implements CursorPlace {
  x = 0
  /** Top edge of the cursor. */
  y = 0
  height = 0
  line = -1
  range = -1
  /** Index of the page, counted from the document's start. */
  page = 0
  isLeftOfText = false
}

/**
 * Line and range in which a cursor is shown. They are needed because the end of a wrapped line and the start of the
 * next one are the same place in the text.
 */
interface ShownIn {
  readonly line: number
  readonly range: number
  /**
   * Side of the place with the text that the cursor belongs to: 1 for the text after it, -1 for the text before it. If
   * missing, the cursor belongs to the outer text where the direction changes.
   */
  readonly side?: Direction
}

/**
 * Returns the position at which a cursor is drawn, with the height of its run's text. Undefined before the first
 * layout.
 */
export function cursorPoint(
  paragraph: CParagraph,
  { run, position }: TextPlace,
  shownIn?: ShownIn,
  into = new CursorPoint(),
): CursorPoint | undefined {
  const { parts, lines } = paragraph
  const item = itemAround(run)
  if (item) return pointInItem(paragraph, item, { run, position }, into)
  const isKnown = shownIn !== undefined && shownIn.line >= 0 && shownIn.range >= 0
  const { line: lineIndex, range: rangeIndex } = isKnown ? shownIn : getPositionLineRange(run, position)
  const line = lines[lineIndex]
  const range = line?.ranges[Math.min(rangeIndex, line.ranges.length - 1)]
  const part = parts[partIndexOfLine(paragraph, lineIndex)]
  if (!line || !range || !part) return undefined
  const { textAscent, textDescent } = textHeights(compiledRunProps(run))
  const geometry = placeElements(paragraph, range)
  placeInRange(paragraph, geometry, { run, position }, shownIn?.side, into)
  into.y = part.y + line.baseline - textAscent
  into.height = textAscent + textDescent
  into.line = lineIndex
  into.range = rangeIndex
  into.page = part.page
  return into
}

interface PlacedPiece {
  /** Left end of the piece, in mm on the page. */
  readonly x: number
  /** Baseline of the piece, in mm on the page. */
  readonly baseline: number
  readonly line: number
  readonly range: number
  /** Index of the page, counted from the document's start. */
  readonly page: number
}

/**
 * Returns the place where a piece of an item with its own layout, such as an equation, is shown. Undefined before the
 * first layout.
 */
export function placePiece(
  paragraph: CParagraph,
  { lineRun }: SelfLaidItem,
  piece: LinePiece,
): PlacedPiece | undefined {
  const { line: lineIndex, range: rangeIndex } = getPositionLineRange(lineRun, lineRun.elements.indexOf(piece))
  const line = paragraph.lines[lineIndex]
  const range = line?.ranges[rangeIndex]
  const part = paragraph.parts[partIndexOfLine(paragraph, lineIndex)]
  if (!line || !range || !part) return undefined
  const geometry = placeElements(paragraph, range)
  const x = geometry.x[geometry.elements.indexOf(piece)] ?? range.visibleX
  return { x, baseline: part.y + line.baseline, line: lineIndex, range: rangeIndex, page: part.page }
}

function pointInItem(
  paragraph: CParagraph,
  item: SelfLaidItem,
  place: TextPlace,
  into: CursorPoint,
): CursorPoint | undefined {
  const point = item.pointOf(place)
  const piece = point && placePiece(paragraph, item, point.piece)
  if (!piece) return undefined
  const { line, range, page } = piece
  return Object.assign(into, {
    line,
    range,
    page,
    x: piece.x + point.x,
    y: piece.baseline + point.top,
    height: point.height,
  })
}

/** Sets the horizontal position of the cursor, and whether it is on the left of the text before it. */
function placeInRange(
  { layoutMemory }: CParagraph,
  geometry: RangeGeometry,
  { run, position }: TextPlace,
  side: Direction | undefined,
  into: CursorPoint,
): void {
  const { count, runs, positions, levels } = geometry
  const all = layoutMemory?.text.runs ?? []
  let index = 0
  while (index < count && !(all[runs[index]!] === run && positions[index]! >= position)) index++
  if (index === count) {
    // The place is after the run's last element in this range, or in a run without elements.
    const runIndex = all.indexOf(run)
    index = 0
    while (index < count && runs[index]! <= runIndex) index++
  }
  if (index === 0) {
    const isAtEdge = count === 0 || (side !== 1 && levels[0]! > geometry.baseLevel)
    into.x = isAtEdge ? geometry.edge('start') : geometry.startOf(0)
    into.isLeftOfText = false
    return
  }
  // Between two texts of different directions, the cursor belongs to the outer one.
  const isAtNext = index < count && (side === 1 || (side === undefined && levels[index]! < levels[index - 1]!))
  into.x = isAtNext ? geometry.startOf(index) : geometry.endOf(index - 1)
  into.isLeftOfText = geometry.runsFromRight(isAtNext ? index : index - 1)
}

/** Returns the index, in the paragraph's `parts`, of the part with the line. */
export function partIndexOfLine({ parts }: CParagraph, line: number): number {
  let partIndex = parts.length - 1
  while (partIndex > 0 && parts[partIndex]!.firstLine > line) partIndex--
  return partIndex
}

/**
 * Calculates where the cursor is shown, and stores it in the paragraph. With `keepsX`, later moves up and down keep
 * their column.
 */
export function refreshCursorPosition(paragraph: CParagraph, { keepsX = false } = {}): CursorPoint | undefined {
  const { cursor } = paragraph
  const place = cursorPlace(paragraph)
  const point = place && cursorPoint(paragraph, place, cursor)
  if (!point) return undefined
  cursor.x = point.x
  cursor.y = point.y
  cursor.page = point.page
  if (!keepsX) {
    cursor.keptX = point.x
  }
  return point
}
