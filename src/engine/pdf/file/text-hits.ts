/** Where a point is in the text of a page. Points are those of the unturned page. */
import type { Point } from '../../common/graphics/matrix-2d'
import type { TextLine } from './page-text-reader'

/** So far beside a line, in points, a press still means it. */
const reach = 2

interface TextHit {
  readonly line: number
  readonly glyph: number
  /** In the stream, where the number of the line's glyphs stands. */
  readonly linePosition: number
}

/** Along the line from its start, and below its baseline. */
function placeOnLine({ metrics }: TextLine, { x, y }: Point): { readonly way: number; readonly depth: number } {
  const { cosine, sine } = metrics
  const [right, down] = [x - metrics.x, y - metrics.y]
  return { way: right * cosine + down * sine, depth: down * cosine - right * sine }
}

/** How far a point is from the box of a line, 0 inside. */
function distanceTo(line: TextLine, point: Point): number {
  const { way, depth } = placeOnLine(line, point)
  const { ascent, descent } = line.metrics
  const { start, end } = line.spanOf(0, line.count)
  const beside = Math.max(start - way, 0, way - end)
  const beyond = Math.max(-ascent - depth, 0, depth - descent)
  return Math.hypot(beside, beyond)
}

function nearestLine(lines: readonly TextLine[], point: Point): { readonly index: number; readonly distance: number } {
  let [index, distance] = [-1, Infinity]
  lines.forEach((line, candidate) => {
    if (line.count === 0) return
    const away = distanceTo(line, point)
    if (away < distance) [index, distance] = [candidate, away]
  })
  return { index, distance }
}

/** The glyph under a point; -1 when there is none. */
export function hitText(lines: readonly TextLine[], point: Point): TextHit {
  const { index, distance } = nearestLine(lines, point)
  const line = lines[index]
  if (!line || distance > reach) return { line: -1, glyph: -1, linePosition: -1 }
  const { way } = placeOnLine(line, point)
  let [glyph, nearest] = [-1, Infinity]
  for (let i = 0; i < line.count; i++) {
    const from = line.wayTo(i)
    const away = Math.max(from - way, 0, way - from - line.widthOf(i))
    if (away < nearest) [glyph, nearest] = [i, away]
  }
  return { line: index, glyph, linePosition: line.metrics.countPosition }
}

/** Before the first glyph of a line. */
export const beforeLine = -2
/** After its last one. */
export const behindLine = -1

/** The gap between two glyphs that is nearest to a point, as the glyph behind it. Undefined on a page without text. */
export function gapAt(lines: readonly TextLine[], point: Point): Pick<TextHit, 'line' | 'glyph'> | undefined {
  const { index } = nearestLine(lines, point)
  const line = lines[index]
  if (!line) return undefined
  const { way } = placeOnLine(line, point)
  let [glyph, nearest] = [beforeLine, Infinity]
  for (let i = 0; i < line.count; i++) {
    const [from, width] = [line.wayTo(i), line.widthOf(i)]
    const away = Math.max(from - way, 0, way - from - width)
    if (away >= nearest) continue
    nearest = away
    glyph = way < from + width / 2 ? i : i + 1
  }
  if (glyph === 0) glyph = beforeLine
  return { line: index, glyph: glyph === line.count ? behindLine : glyph }
}
