/** Finds the text at a position on the page. Positions are in points of the unrotated page. */
import type { Point } from '../../common/graphics/matrix-2d'
import type { LineSpan, TextLine } from './page-text-reader'

/** Largest distance from a line, in points, at which a press still hits it. */
const reach = 2

/** Share of the distance to a line's middle that counts. It only decides between lines that are equally near. */
const middleShare = 1e-6

interface TextHit {
  readonly line: number
  readonly glyph: number
  /** Position in the text stream at which the line's number of glyphs is stored. */
  readonly linePosition: number
}

/** Returns how far a point is from the start of a line: along the line, and below its baseline. */
function placeOnLine({ metrics }: TextLine, { x, y }: Point): { readonly along: number; readonly depth: number } {
  const { cosine, sine } = metrics
  const [right, down] = [x - metrics.x, y - metrics.y]
  return { along: right * cosine + down * sine, depth: down * cosine - right * sine }
}

/** Returns the distance from a position to a range, or 0 inside it. */
const distanceToRange = ({ start, end }: LineSpan, position: number): number =>
  Math.max(start - position, 0, position - end)

/**
 * Returns the line that is nearest to a point, and the distance between them, which is 0 on the line. A point on several
 * lines belongs to the one whose middle is nearest. Lines of blanks, such as those behind pictures, don't count. If
 * `column` is given, all lines above and below it count, but only their height, and not how long they are.
 */
function nearestLine(
  lines: readonly TextLine[],
  point: Point,
  column?: TextLine,
): { readonly index: number; readonly distance: number } {
  let [index, distance, least] = [-1, Infinity, Infinity]
  lines.forEach((line, candidate) => {
    const counts = column ? line.count > 0 && isInColumn(line, column) : line.text.trim() !== ''
    if (!counts) return
    const { along, depth } = placeOnLine(line, point)
    const { ascent, descent } = line.metrics
    const beside = distanceToRange(line.span, along)
    const away = Math.hypot(column ? 0 : beside, distanceToRange({ start: -ascent, end: descent }, depth))
    const cost = away + Math.hypot(beside, depth - (descent - ascent) / 2) * middleShare
    if (cost <= least) [index, distance, least] = [candidate, away, cost]
  })
  return { index, distance }
}

/** Whether a line is above or below another one, or is the same. */
function isInColumn(line: TextLine, other: TextLine): boolean {
  const { metrics, span } = other
  if (line.metrics.cosine !== metrics.cosine || line.metrics.sine !== metrics.sine) return false
  const { along } = placeOnLine(other, line.metrics)
  return along + line.span.start <= span.end && along + line.span.end >= span.start
}

const isInWord = /[\p{L}\p{N}]/u

/**
 * Returns the glyph that is nearest to a position along the line. In the same place, letters and digits are preferred to
 * signs, such as accents and the blanks of a form.
 */
function nearestGlyph(line: TextLine, along: number): { readonly glyph: number; readonly distance: number } {
  let [glyph, distance] = [-1, Infinity]
  for (let i = 0; i < line.count; i++) {
    const start = line.distanceTo(i)
    const away = distanceToRange({ start, end: start + line.widthOf(i) }, along)
    const isOverSign = away === distance && !isInWord.test(line.textOf(glyph, glyph + 1))
    if (away < distance || isOverSign) [glyph, distance] = [i, away]
  }
  return { glyph, distance }
}

/** Returns the glyph at a point. `glyph` is -1 if there is none, for example in a wide gap between two words. */
export function hitText(lines: readonly TextLine[], point: Point): TextHit {
  const { index, distance } = nearestLine(lines, point)
  const line = lines[index]
  const nearest = line && nearestGlyph(line, placeOnLine(line, point).along)
  if (!nearest || Math.max(distance, nearest.distance) > reach) return { line: -1, glyph: -1, linePosition: -1 }
  return { line: index, glyph: nearest.glyph, linePosition: line.metrics.countPosition }
}

/** Largest distance between the middles of a letter and its accent, as a share of the letter's width. */
const accentReach = 0.4

/** Position before the first glyph of a line. */
export const beforeLine = -2
/** Position after the last glyph of a line. */
export const behindLine = -1

/**
 * Whether a line is slanted to another one, as watermarks are. Lines at right angles are not, and up to 20° don't count,
 * because lines differ in the photo of a curved page.
 */
function isSlanted({ metrics: one }: TextLine, { metrics: other }: TextLine): boolean {
  const along = one.cosine * other.cosine + one.sine * other.sine
  const across = one.sine * other.cosine - one.cosine * other.sine
  // This is the sine of twice the angle, which is 0 at every right angle.
  return Math.abs(2 * along * across) > Math.sin((2 * Math.PI) / 9)
}

/**
 * Returns the gap between two glyphs that is nearest to a point. `glyph` is the one after the gap, or `beforeLine` or
 * `behindLine` at the ends of a line. Undefined on a page without text. If `first` is given, lines that are slanted to it
 * don't count, unless there are no others. This leaves out watermarks.
 */
export function gapAt(
  lines: readonly TextLine[],
  point: Point,
  first?: TextLine,
): Pick<TextHit, 'line' | 'glyph'> | undefined {
  const counted = first ? lines.filter(line => !isSlanted(line, first)) : lines
  const column = counted[nearestLine(counted, point).index]
  const { index } = nearestLine(lines, point, column)
  const line = lines[index]
  if (!line) return undefined
  const { along } = placeOnLine(line, point)
  const { glyph: nearest } = nearestGlyph(line, along)
  const isOnLeft = along < line.distanceTo(nearest) + line.widthOf(nearest) / 2
  const glyph = isOnLeft === isRightToLeft(line, nearest) ? nearest + 1 : nearest
  return { line: index, glyph: glyph === 0 ? beforeLine : glyph === line.count ? behindLine : glyph }
}

/**
 * Whether the text around a glyph runs from right to left. The nearer neighbour decides, because a line can have parts
 * with both directions. Accents, which are in the same place as their letter, don't count.
 */
export function isRightToLeft(line: TextLine, glyph: number): boolean {
  const middleOf = (index: number): number => line.distanceTo(index) + line.widthOf(index) / 2
  const stepTo = (index: number): number => {
    const step = index >= 0 && index < line.count ? middleOf(index) - middleOf(glyph) : Infinity
    return Math.abs(step) < line.widthOf(glyph) * accentReach ? Infinity : step
  }
  const [back, forward] = [stepTo(glyph - 1), stepTo(glyph + 1)]
  return Math.abs(forward) <= Math.abs(back) ? forward < 0 : back > 0
}
