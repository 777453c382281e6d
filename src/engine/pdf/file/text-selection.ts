import { escapeHtml } from '../../common/clipboard/copy-html-element'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { isPunctuation, joinsDigits } from '../../word/text/run/character-classes'
import type { PageHighlight } from '../../common/page/highlights'
import type { TextLine } from './page-text-reader'
import { beforeLine, behindLine, isRightToLeft } from './text-hits'

/** A gap between two glyphs. `glyph` is the one after the gap, or `beforeLine` or `behindLine`. */
export interface TextPosition {
  readonly page: number
  readonly line: number
  readonly glyph: number
}

/** Selected text of a file. `end` can be before `start`. */
export interface SelectedText {
  readonly start: TextPosition
  readonly end: TextPosition
}

/** Corners of an area as eight numbers in points: upper left, upper right, lower left, lower right. */
export type Quad = readonly number[]

/** Whether position `a` is before position `b`. */
export function isBefore(a: TextPosition, b: TextPosition): boolean {
  if (a.page !== b.page) return a.page < b.page
  if (a.line !== b.line) return a.line < b.line
  const orderOf = ({ glyph }: TextPosition): number => (glyph === behindLine ? Infinity : glyph)
  return orderOf(a) < orderOf(b)
}

/** Returns the same selection in reading order. */
export function getOrderedSelection({ start, end }: SelectedText): SelectedText {
  return isBefore(end, start) ? { start: end, end: start } : { start, end }
}

export function isSamePosition(a: TextPosition, b: TextPosition): boolean {
  return a.page === b.page && a.line === b.line && a.glyph === b.glyph
}

export const isEmptySelection = ({ start, end }: SelectedText): boolean => isSamePosition(start, end)

/** Glyphs of a line, from `from` to before `to`. */
interface LinePart {
  readonly line: TextLine
  readonly from: number
  readonly to: number
}

/** Returns the selected glyphs of each line on a page. */
export function* selectedLines(selection: SelectedText, page: number, lines: readonly TextLine[]): Iterable<LinePart> {
  const { start, end } = getOrderedSelection(selection)
  if (page < start.page || page > end.page) return
  const first = page === start.page ? start.line : 0
  const last = page === end.page ? end.line : Infinity
  for (let index = Math.max(first, 0); index <= last && index < lines.length; index++) {
    const line = lines[index]!
    const glyphIndex = (glyph: number): number =>
      glyph === beforeLine ? 0 : glyph === behindLine ? line.count : Math.min(glyph, line.count)
    const from = page === start.page && index === start.line ? glyphIndex(start.glyph) : 0
    const to = page === end.page && index === end.line ? glyphIndex(end.glyph) : line.count
    if (to > from) yield { line, from, to }
  }
}

function isInNumber(line: TextLine, index: number): boolean {
  if (index === 0 || index + 1 >= line.count) return false
  return joinsDigits(line.codeAt(index), line.codeAt(index - 1), line.codeAt(index + 1))
}

/**
 * Returns the word around a glyph. For a blank, this is the word before it. A punctuation mark is a word of its own.
 */
export function wordAround(line: TextLine, glyph: number): { readonly from: number; readonly to: number } {
  const isBlank = (index: number): boolean => line.codeAt(index) === 0x20
  const isMark = (index: number): boolean => isPunctuation(line.codeAt(index)) && !isInNumber(line, index)
  const isEdge = (index: number): boolean => isBlank(index) || isMark(index)
  let [from, to] = [beforeLine, behindLine] as [number, number]
  if (!isBlank(glyph) && isMark(glyph)) from = glyph
  else for (let i = glyph - 1; i >= 0 && from === beforeLine; i--) if (isEdge(i)) from = i + 1
  if (isBlank(glyph)) to = glyph
  else if (isMark(glyph)) to = glyph + 1 < line.count ? glyph + 1 : behindLine
  else for (let i = glyph + 1; i < line.count && to === behindLine; i++) if (isEdge(i)) to = i
  return { from, to }
}

/**
 * Returns the rectangles of some glyphs on the unrotated page, in mm. They can be apart in text with both directions.
 */
export function boxesOfGlyphs(line: TextLine, from: number, to: number): readonly PageHighlight[] {
  const { x, y, cosine, sine, ascent, descent } = line.metrics
  const scale = millimetresPerPoint
  return line.spansOf(from, to).map(({ start, end }) => {
    const box = {
      x: (x + start * cosine + ascent * sine) * scale,
      y: (y + start * sine - ascent * cosine) * scale,
      width: (end - start) * scale,
      height: (ascent + descent) * scale,
    }
    return cosine === 1 ? box : { ...box, direction: [cosine, sine] }
  })
}

/**
 * Returns the selected glyphs that can be seen. If several lines are selected, blanks at their ends and lines without
 * letters don't count.
 */
export function visibleSelection(
  selection: SelectedText,
  page: number,
  lines: readonly TextLine[],
): readonly LinePart[] {
  const { start, end } = selection
  const parts = Array.from(selectedLines(selection, page, lines))
  if (start.page === end.page && start.line === end.line) return parts
  return parts.filter(({ line, from, to }) => line.textOf(from, to).trim() !== '')
}

/**
 * Returns the edge of a glyph where selected text begins or ends, as a rectangle without a width. Right-to-left text
 * begins on the right.
 */
export function edgeOfGlyph(line: TextLine, glyph: number, side: 'start' | 'end'): PageHighlight {
  const [box] = boxesOfGlyphs(line, glyph, glyph + 1) as [PageHighlight]
  const [c, s] = box.direction ?? [1, 0]
  const offset = (side === 'end') === isRightToLeft(line, glyph) ? 0 : box.width
  return { ...box, x: box.x + offset * c, y: box.y + offset * s, width: 0 }
}

export function quadOf({ x, y, width, height, direction = [1, 0] }: PageHighlight): Quad {
  const [c, s] = direction
  const corners = [
    [x, y],
    [x + width * c, y + width * s],
    [x - height * s, y + height * c],
    [x + width * c - height * s, y + width * s + height * c],
  ]
  return corners.flat().map(length => length / millimetresPerPoint)
}

/** Returns the selected text of a page as HTML. Also adds it to `plain`, with a line break after each line. */
export function getSelectedTextHtml(
  selection: SelectedText,
  page: number,
  lines: readonly TextLine[],
  plain?: { text: string },
): string {
  let html = ''
  for (const { line, from, to } of selectedLines(selection, page, lines)) {
    const text = line.textOf(from, to)
    html += `<p><span>${escapeHtml(text)}</span></p>`
    if (plain) plain.text += `${text}\n`
  }
  return html
}
