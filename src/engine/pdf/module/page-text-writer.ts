import { MemoryStream } from '../../common/base/memory-stream'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PointRect } from './rendering-module'

/** What the module knows of the characters of a page, in their order. Points of the unturned page, y downwards. */
export interface PageCharacters {
  readonly count: number
  codeAt(index: number): number
  /** Good until the next call. */
  boxAt(index: number): PointRect
  /** On the baseline. */
  originAt(index: number): Point
  /** In radians, clockwise. */
  angleAt(index: number): number
}

/** In the stream, for blanks of all kinds. */
export const blankCode = 65535
/** Of numbers with a fraction. */
export const fixedScale = 10_000

const lineFeed = 10
const carriageReturn = 13
const blanks: ReadonlySet<number> = new Set([9, 32, 160])
/** The module's own code for a word that goes on in the next line. */
const brokenWord = 2
const unknownCharacter = 0xfffd
/** In radians: what leaves the level by less is level. */
const levelAngle = 0.001

/** Writes the text of a page as a stream of lines: see `PageTextReader`. */
export function writePageText(characters: PageCharacters): Uint8Array<ArrayBuffer> {
  const { count } = characters
  const stream = new MemoryStream(64 + count * (glyphSize + 1))
  if (count >= codes.length) {
    codes = new Int32Array(count + 1)
    ways = new Float64Array(count)
    widths = new Float64Array(count)
  }
  let start = 0
  for (let end = 0; end <= count; end++) {
    const code = end < count ? characters.codeAt(end) : lineFeed
    codes[end - start] = code
    if (code !== lineFeed && code !== carriageReturn) continue
    if (end > start) writeLine(stream, characters, start, end)
    start = end + 1
  }
  return stream.getData()
}

/** In bytes: code, way and width. */
const glyphSize = 12

// Files have millions of letters, so nothing is made for a single one: these serve one line after the other.
let codes = new Int32Array(0)
let ways = new Float64Array(0)
let widths = new Float64Array(0)

function writeLine(stream: MemoryStream, characters: PageCharacters, start: number, end: number): void {
  const count = end - start
  const line = new LineMeasure(characters, start)
  let [ascent, descent] = [0, 0]
  for (let i = 0; i < count; i++) {
    line.measure(start + i, end)
    ways[i] = line.from
    widths[i] = line.to - line.from
    ascent = Math.max(ascent, line.above)
    descent = Math.max(descent, line.below)
  }
  // The first glyph can begin beside its origin.
  const before = ways[0]!
  let [farthest, glyphs] = [0, 0]
  for (let i = 0; i < count; i++) {
    // Blanks that the module has found between words have no width of their own.
    if (widths[i]! <= 0 && i + 1 < count) widths[i] = Math.max(ways[i + 1]! - ways[i]!, 0)
    farthest = Math.max(farthest, ways[i]! - before + widths[i]!)
    if (!isPair(i, count)) glyphs++
  }

  const fixed = (value: number): void => stream.writeInt32(Math.round(value * fixedScale))
  const { origin, cosine, sine, isLevel } = line
  fixed(origin.x + before * cosine)
  fixed(origin.y + before * sine)
  stream.writeBool(!isLevel)
  if (!isLevel) {
    fixed(cosine)
    fixed(sine)
  }
  fixed(ascent)
  fixed(descent)
  fixed(farthest)
  stream.writeInt32(glyphs)
  for (let i = 0; i < count; i++) {
    if (i > 0) fixed(ways[i]! - before)
    const code = codes[i]!
    stream.writeInt32(isPair(i, count) ? ((code - 0xd800) << 10) + (codes[i + 1]! - 0xdc00) + 0x10000 : codeOf(code))
    fixed(widths[i]!)
    if (isPair(i, count)) i++
  }
}

/** Whether a character of the line takes two codes, of which this is the first. */
function isPair(index: number, count: number): boolean {
  return codes[index]! >> 10 === 0x36 && index + 1 < count && codes[index + 1]! >> 10 === 0x37
}

/** Measures the characters on one baseline. */
class LineMeasure {
  /** Of its first character. */
  readonly origin: Point
  readonly cosine: number
  readonly sine: number
  readonly isLevel: boolean
  private readonly isUpright: boolean
  private readonly characters: PageCharacters
  // Of the character that was measured last, from the origin: along the line, and beside it.
  from = 0
  to = 0
  above = 0
  below = 0

  constructor(characters: PageCharacters, start: number) {
    this.characters = characters
    this.origin = characters.originAt(start)
    const angle = characters.angleAt(start)
    const quarters = Math.round(angle / (Math.PI / 2))
    this.isUpright = Math.abs(angle - (quarters * Math.PI) / 2) < levelAngle
    this.isLevel = this.isUpright && quarters % 4 === 0
    this.cosine = this.isUpright ? Math.round(Math.cos(angle)) : Math.cos(angle)
    this.sine = this.isUpright ? Math.round(Math.sin(angle)) : Math.sin(angle)
  }

  private along(x: number, y: number): number {
    return (x - this.origin.x) * this.cosine + (y - this.origin.y) * this.sine
  }

  private down(x: number, y: number): number {
    return (y - this.origin.y) * this.cosine - (x - this.origin.x) * this.sine
  }

  measure(index: number, end: number): void {
    const { left, top, right, bottom } = this.characters.boxAt(index)
    if (!this.isUpright) return this.measureSlanted(index, end)
    const [way, otherWay] = [this.along(left, top), this.along(right, bottom)]
    const [depth, otherDepth] = [this.down(left, top), this.down(right, bottom)]
    this.from = Math.min(way, otherWay)
    this.to = Math.max(way, otherWay)
    this.above = -Math.min(depth, otherDepth)
    this.below = Math.max(depth, otherDepth)
  }

  /** The box is upright and reaches beyond a slanted letter on all sides; its middle is that of the letter. */
  private measureSlanted(index: number, end: number): void {
    const { characters, cosine, sine } = this
    const { left, top, right, bottom } = characters.boxAt(index)
    const { x, y } = characters.originAt(index)
    const from = this.along(x, y)
    const [middleX, middleY] = [(left + right) / 2, (top + bottom) / 2]
    const next = index + 1 < end ? characters.originAt(index + 1) : undefined
    const width = next ? this.along(next.x, next.y) - from : 2 * (this.along(middleX, middleY) - from)
    const [c, s] = [Math.abs(cosine), Math.abs(sine)]
    const height = s > c ? (right - left - width * c) / s : (bottom - top - width * s) / c
    const middle = this.down(middleX, middleY)
    this.from = from
    this.to = from + Math.max(width, 0)
    this.above = height / 2 - middle
    this.below = height / 2 + middle
  }
}

function codeOf(code: number): number {
  if (blanks.has(code)) return blankCode
  if (code === brokenWord) return 0x2d
  return code === 0 || code === 0xfffe ? unknownCharacter : code
}
