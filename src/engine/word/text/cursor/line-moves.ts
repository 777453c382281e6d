import type { CursorMove } from '../block-element'
import { RunElementKind, type Direction } from '../item-contract'
import { itemAround, ItemLineRun, LinePiece } from '../layout/self-laid-item'
import { getPositionLineRange, type CParagraphLinePos } from '../run/run-cursor'
import { setContentPos } from '../paragraph/content-correction'
import type { CParagraph } from '../paragraph/paragraph'
import { CParagraphContentPos } from './content-pos'
import { refreshCursorPosition } from './cursor-point'
import { moveCursorToEndPos, moveCursorToStartPos, selectionEdge, selectTo } from './cursor-moves'
import { hitTest, hitTestLine, writePosition, type HitResult } from './hit-test'
import { getContentPos, getEndPos, getStartPos, removeSelection } from './paragraph-selection'
import { contentPosOf, cursorPlace, placeAt } from './text-walk'

/** Returns false if the cursor is in the first line. The move then continues in the previous element. */
export function moveCursorUp(paragraph: CParagraph, move: CursorMove = {}): boolean {
  return moveByLine(paragraph, -1, move)
}

/** Returns false if the cursor is in the last line. The move then continues in the next element. */
export function moveCursorDown(paragraph: CParagraph, move: CursorMove = {}): boolean {
  return moveByLine(paragraph, 1, move)
}

function moveByLine(paragraph: CParagraph, direction: Direction, { extend = false }: CursorMove): boolean {
  const { selection, cursor, lines } = paragraph
  if (selection.isUsed && !extend) {
    const { position, line: edgeLine, range } = selectionEdge(paragraph, direction)
    removeSelection(paragraph)
    setContentPos(paragraph, position, { line: edgeLine, range })
    refreshCursorPosition(paragraph)
  }
  const inner = placeInItem(paragraph, direction)
  if (inner) {
    if (extend) selectTo(paragraph, inner)
    else setContentPos(paragraph, inner)
    refreshCursorPosition(paragraph, { keepsX: true })
    return true
  }
  const { line } = shownLine(paragraph)
  const isLast = direction < 0 ? line <= 0 : line >= lines.length - 1
  if (isLast) {
    if (extend) {
      const edge = direction < 0 ? getStartPos(paragraph) : getEndPos(paragraph, { isBehindMark: true })
      selectTo(paragraph, edge)
      // With a known line, the next step keeps the column.
      cursor.line = line
    }
    return false
  }
  moveToHit(paragraph, hitTestLine(paragraph, cursor.keptX, line + direction, extend), extend)
  refreshCursorPosition(paragraph, { keepsX: true })
  return true
}

/**
 * Returns the place in the part of an equation above or below the cursor's part, for example in the numerator above a
 * denominator.
 */
function placeInItem(paragraph: CParagraph, direction: Direction): CParagraphContentPos | undefined {
  const which = paragraph.selection.isUsed ? 'selectionEnd' : 'cursor'
  const place = placeAt(paragraph, getContentPos(paragraph, which))
  const next = place && itemAround(place.run)?.placeBeyond(place, direction)
  return next && contentPosOf(next)
}

/** Returns the line and range that show the cursor or, with a selection, its moving end. */
function shownLine(paragraph: CParagraph): CParagraphLinePos {
  const { selection, cursor } = paragraph
  const known = selection.isUsed
    ? { line: selection.endLine, range: selection.endRange }
    : { line: cursor.line, range: cursor.range }
  if (known.line >= 0 && known.range >= 0) return known
  const place = placeAt(paragraph, getContentPos(paragraph, selection.isUsed ? 'selectionEnd' : 'cursor'))
  const item = place && itemAround(place.run)
  if (!place || !item) return place ? getPositionLineRange(place.run, place.position) : known
  const piece = item.pointOf(place)?.piece
  return getPositionLineRange(item.lineRun, piece ? item.lineRun.elements.indexOf(piece) : 0)
}

function moveToHit(paragraph: CParagraph, hit: HitResult | undefined, extend: boolean): void {
  if (!hit) return
  const { position, line, range } = hit
  if (extend) selectTo(paragraph, position.copy(), { line, range })
  else {
    removeSelection(paragraph)
    setContentPos(paragraph, position, { line, range })
  }
}

export function moveCursorToStartOfLine(paragraph: CParagraph, move: CursorMove = {}): void {
  moveToLineEdge(paragraph, 'start', move)
}

export function moveCursorToEndOfLine(paragraph: CParagraph, move: CursorMove = {}): void {
  moveToLineEdge(paragraph, 'end', move)
}

function moveToLineEdge(paragraph: CParagraph, edge: 'start' | 'end', { extend = false }: CursorMove): void {
  if (paragraph.lines.length === 0) {
    if (edge === 'start') moveCursorToStartPos(paragraph, { extend })
    else moveCursorToEndPos(paragraph, { extend })
    return
  }
  if (paragraph.selection.isUsed && !extend) {
    const selected = selectionEdge(paragraph, edge === 'start' ? -1 : 1)
    removeSelection(paragraph)
    setContentPos(paragraph, selected.position, selected)
  }
  const { line, range } = shownLine(paragraph)
  const position = edgeAround(paragraph, edge) ?? lineEdge(paragraph, line, range, edge)
  if (position && extend) selectTo(paragraph, position, { line, range })
  else if (position) setContentPos(paragraph, position, { line, range })
  refreshCursorPosition(paragraph)
}

/**
 * Returns the edge of the part of an equation that contains the cursor, such as a numerator. Undefined if the line's
 * edge comes next.
 */
function edgeAround(paragraph: CParagraph, edge: 'start' | 'end'): CParagraphContentPos | undefined {
  const place = cursorPlace(paragraph)
  const inner = place && itemAround(place.run)?.partEdge(place, edge)
  return inner && contentPosOf(inner)
}

/**
 * Returns the start or end of a range in a line. The end is before the break or the paragraph's mark that ends the
 * line.
 */
function lineEdge(
  paragraph: CParagraph,
  line: number,
  rangeIndex: number,
  edge: 'start' | 'end',
): CParagraphContentPos | undefined {
  const range = paragraph.lines[line]?.ranges[rangeIndex]
  if (!range) return undefined
  const position = new CParagraphContentPos()
  if (edge === 'start') {
    writePosition(paragraph, range.startRun, range.start, position)
    return position
  }
  const run = paragraph.layoutMemory?.text.runs[range.endRun]
  const last = run?.elements[range.end - 1]
  if (run instanceof ItemLineRun && last instanceof LinePiece) {
    const place = run.item.placeAt(last, last.width, 0)
    return place && contentPosOf(place)
  }
  const endsWithMark = last?.kind === RunElementKind.Break || last?.kind === RunElementKind.ParagraphEnd
  writePosition(paragraph, range.endRun, endsWithMark ? range.end - 1 : range.end, position)
  return position
}

/** Moves the cursor from the previous or next element into the first or last line, to the place nearest to `x`. */
export function moveCursorIntoLine(
  paragraph: CParagraph,
  side: 'first' | 'last',
  x: number,
  move: CursorMove = {},
): void {
  const { extend = false } = move
  const { lines, cursor } = paragraph
  if (lines.length === 0) moveCursorToStartPos(paragraph, move)
  else moveToHit(paragraph, hitTestLine(paragraph, x, side === 'first' ? 0 : lines.length - 1, extend), extend)
  refreshCursorPosition(paragraph, { keepsX: true })
  cursor.keptX = x
}

/** Moves the cursor to the place nearest to a point, which is in mm on the page of this part of the paragraph. */
export function moveCursorToPoint(
  paragraph: CParagraph,
  x: number,
  y: number,
  partIndex: number,
  { extend = false }: CursorMove = {},
): void {
  moveToHit(paragraph, hitTest(paragraph, x, y, partIndex, { goesBehindMark: extend }), extend)
  refreshCursorPosition(paragraph)
}
