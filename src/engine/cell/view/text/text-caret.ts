/**
 * Finds places for a caret in a cell's text. A place is a number from 0, before the first character, to the number of
 * characters.
 */
import { resolveBidi, visualOrder } from '../../../common/libfont/bidi-queue'
import type { CellTextLayout } from './cell-text-layout'
import { isClusterStart, isLineBreak, isWhiteSpace, type TextLine } from './text-lines'

interface CaretPosition {
  /** Distance from the left edge of the text, in pixels at the current zoom. */
  readonly x: number
  /** Index of the line. */
  readonly line: number
  /** Whether the caret is on the left of its text, which is written from right to left. */
  readonly isLeftOfText: boolean
}

export function lineAt({ lines }: CellTextLayout, line: number): TextLine | undefined {
  return lines[line]
}

/** Returns the distance from the top of the text to a line, in pixels at the current zoom. */
export function lineTop({ lines, context }: CellTextLayout, line: number): number {
  let top = 0
  for (let index = 0; index < line && index < lines.length; index++) top += lines[index]!.height
  return top * context.zoom
}

export function textOf({ codePoints }: CellTextLayout, start: number, count = Infinity): string {
  let text = ''
  const end = Math.min(start + count, codePoints.length)
  for (let index = Math.max(0, start); index < end; index++) text += String.fromCodePoint(codePoints[index]!)
  return text
}

/** Returns the index of the line that contains a place. A place between two lines belongs to the second one. */
export function lineIndexOf({ lines }: CellTextLayout, index: number): number {
  let line = lines.length - 1
  while (line > 0 && lines[line]!.first > index) line--
  return Math.max(0, line)
}

export function caretPosition(layout: CellTextLayout, index: number): CaretPosition {
  const line = lineIndexOf(layout, index)
  const { x: start, first, last } = layout.lines[line] ?? { x: 0, first: 0, last: -1 }
  const places = placesOf(layout, line)
  if (places.length === 0) return { x: start, line, isLeftOfText: false }
  const isBehind = index > last || index - first >= places.length
  const place = places[isBehind ? places.length - 1 : index - first]!
  // A right-to-left character begins at its right edge.
  const { left, right, isRightToLeft } = place
  const x = start + (isRightToLeft === isBehind ? left : right)
  return { x, line, isLeftOfText: isRightToLeft && index > first }
}

/** Returns the place that is nearest to a point. `x` and `y` are in pixels from the top left corner of the text. */
export function indexAtPoint(layout: CellTextLayout, x: number, y: number): number {
  const { lines } = layout
  let line = 0
  while (line < lines.length - 1 && y >= lineTop(layout, line + 1)) line++
  return indexInLine(layout, line, x)
}

/** Returns the place in a line whose caret is nearest to `x`. */
export function indexInLine(layout: CellTextLayout, line: number, x: number): number {
  const { codePoints, lines } = layout
  const { x: start, first } = lines[line] ?? { x: 0, first: 0 }
  const end = lineEnd(layout, line)
  const places = placesOf(layout, line)
  let nearest = first
  let distance = Infinity
  const tryPlace = (index: number, edge: number): void => {
    const away = Math.abs(start + edge - x)
    if (index > end || away >= distance || !isPlace(codePoints, index)) return
    distance = away
    nearest = index
  }
  places.forEach(({ left, right, isRightToLeft }, offset) => tryPlace(first + offset, isRightToLeft ? right : left))
  const last = places.at(-1)
  if (last) tryPlace(first + places.length, last.isRightToLeft ? last.left : last.right)
  return nearest
}

/** Whether the caret can be placed at an index. It can't be inside a character that consists of several code points. */
function isPlace(codePoints: readonly number[], index: number): boolean {
  return index === codePoints.length || isClusterStart(codePoints, index)
}

// Neighbours

export function nextCharacter({ codePoints }: CellTextLayout, index: number): number {
  let next = Math.min(index + 1, codePoints.length)
  while (next < codePoints.length && !isClusterStart(codePoints, next)) next++
  return next
}

export function previousCharacter({ codePoints }: CellTextLayout, index: number): number {
  let previous = Math.max(index - 1, 0)
  while (!isClusterStart(codePoints, previous)) previous--
  return previous
}

/** Returns the nearest place in the line above, or `index` itself in the first line. */
export function lineAbove(layout: CellTextLayout, index: number): number {
  const { x, line } = caretPosition(layout, index)
  return line === 0 ? index : indexInLine(layout, line - 1, x)
}

/** Returns the nearest place in the line below, or `index` itself in the last line. */
export function lineBelow(layout: CellTextLayout, index: number): number {
  const { x, line } = caretPosition(layout, index)
  return line >= layout.lines.length - 1 ? index : indexInLine(layout, line + 1, x)
}

export function startOfLine(layout: CellTextLayout, index: number): number {
  return layout.lines[lineIndexOf(layout, index)]?.first ?? 0
}

/** Returns the last place in the line, before the line break or blank that ends it. */
export function endOfLine(layout: CellTextLayout, index: number): number {
  return lineEnd(layout, lineIndexOf(layout, index))
}

/** Returns the place after the word at `index` and after the blanks that follow the word. */
export function wordEnd({ codePoints }: CellTextLayout, index: number): number {
  let end = index
  while (end < codePoints.length && !isWhiteSpace(codePoints[end]!)) end++
  while (end < codePoints.length && isWhiteSpace(codePoints[end]!)) end++
  return end
}

/** Returns the place before the word at `index`, or before the previous word if there are only blanks in between. */
export function wordStart({ codePoints }: CellTextLayout, index: number): number {
  let start = index
  while (start > 0 && isWhiteSpace(codePoints[start - 1]!)) start--
  while (start > 0 && !isWhiteSpace(codePoints[start - 1]!)) start--
  return start
}

/** Returns the last place in a line at which the caret can be shown. */
function lineEnd({ codePoints, lines }: CellTextLayout, index: number): number {
  const line = lines[index]
  if (!line) return 0
  const end = Math.min(line.last + 1, codePoints.length)
  if (index === lines.length - 1) return end
  const last = codePoints[line.last]!
  return isLineBreak(last) || isWhiteSpace(last) ? line.last : previousEnd(codePoints, line, end)
}

/**
 * Returns the last place in a line that ends inside a word. The place after its last character belongs to the next
 * line.
 */
function previousEnd(codePoints: readonly number[], { first }: TextLine, end: number): number {
  let index = end - 1
  while (index > first && !isClusterStart(codePoints, index)) index--
  return index
}

interface CharacterPlace {
  readonly left: number
  readonly right: number
  readonly isRightToLeft: boolean
}

/** Returns the horizontal positions of a line's characters, in reading order. */
function placesOf({ codePoints, widths, lines, flags }: CellTextLayout, index: number): readonly CharacterPlace[] {
  const line = lines[index]
  if (!line) return []
  const characters = codePoints.slice(line.first, line.last + 1)
  const { levels } = resolveBidi(characters, flags.direction)
  const places: CharacterPlace[] = []
  let left = 0
  for (const offset of visualOrder(levels)) {
    const right = left + widths[line.first + offset]!
    places[offset] = { left, right, isRightToLeft: levels[offset]! % 2 === 1 }
    left = right
  }
  return places
}
