import { MemoryStream } from '../../common/base/memory-stream'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PointRect } from './rendering-module'

/** What the module knows of the characters of a page, in their order. Points of the unturned page, y downwards. */
export interface PageCharacters {
  readonly count: number
  codeAt(index: number): number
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

const lineEnds: ReadonlySet<number> = new Set([10, 13])
const blanks: ReadonlySet<number> = new Set([9, 32, 160])
/** The module's own code for a word that goes on in the next line. */
const brokenWord = 2
const unknownCharacter = 0xfffd
/** In radians: what leaves the level by less is level. */
const levelAngle = 0.001

interface Glyph {
  readonly code: number
  /** From the start of the line to the glyph's, along the line. */
  readonly way: number
  readonly width: number
}

/** Writes the text of a page as a stream of lines: see `PageTextReader`. */
export function writePageText(characters: PageCharacters): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream(1024)
  const { count } = characters
  let start = 0
  while (start < count) {
    let end = start
    while (end < count && !lineEnds.has(characters.codeAt(end))) end++
    if (end > start) writeLine(stream, characters, start, end)
    start = end + 1
  }
  return stream.getData()
}

function writeLine(stream: MemoryStream, characters: PageCharacters, start: number, end: number): void {
  const { start: lineStart, isLevel, cosine, sine, ascent, descent, glyphs } = new MeasuredLine(characters, start, end)
  const fixed = (value: number): void => stream.writeInt32(Math.round(value * fixedScale))
  fixed(lineStart.x)
  fixed(lineStart.y)
  stream.writeBool(!isLevel)
  if (!isLevel) {
    fixed(cosine)
    fixed(sine)
  }
  fixed(ascent)
  fixed(descent)
  fixed(glyphs.reduce((farthest, { way, width }) => Math.max(farthest, way + width), 0))
  stream.writeInt32(glyphs.length)
  glyphs.forEach(({ code, way, width }, index) => {
    if (index > 0) fixed(way)
    stream.writeInt32(code)
    fixed(width)
  })
}

/** The characters from `start` to `end` stand on one baseline. */
class MeasuredLine {
  /** Of the baseline. */
  readonly start: Point
  readonly cosine: number
  readonly sine: number
  readonly isLevel: boolean
  readonly ascent: number
  readonly descent: number
  readonly glyphs: readonly Glyph[]
  private readonly characters: PageCharacters
  private readonly origin: Point

  constructor(characters: PageCharacters, start: number, end: number) {
    this.characters = characters
    this.origin = characters.originAt(start)
    const angle = characters.angleAt(start)
    const quarters = Math.round(angle / (Math.PI / 2))
    const isUpright = Math.abs(angle - (quarters * Math.PI) / 2) < levelAngle
    this.isLevel = isUpright && quarters % 4 === 0
    this.cosine = isUpright ? Math.round(Math.cos(angle)) : Math.cos(angle)
    this.sine = isUpright ? Math.round(Math.sin(angle)) : Math.sin(angle)
    const boxes = Array.from({ length: end - start }, (_, i) => this.extentOf(start + i, end, isUpright))
    this.ascent = boxes.reduce((most, { above }) => Math.max(most, above), 0)
    this.descent = boxes.reduce((most, { below }) => Math.max(most, below), 0)
    // The first glyph can begin beside its origin.
    const before = boxes[0]?.from ?? 0
    this.start = { x: this.origin.x + before * this.cosine, y: this.origin.y + before * this.sine }
    const glyphs: Glyph[] = []
    for (let i = 0; i < boxes.length; i++) {
      const { from, to } = boxes[i]!
      const next = boxes[i + 1]
      // Blanks that the module has found between words have no width of their own.
      const width = to - from > 0 || !next ? to - from : Math.max(next.from - from, 0)
      const first = characters.codeAt(start + i)
      const second = i + 1 < boxes.length ? characters.codeAt(start + i + 1) : 0
      const isPair = first >> 10 === 0x36 && second >> 10 === 0x37
      const code = isPair ? ((first - 0xd800) << 10) + (second - 0xdc00) + 0x10000 : codeOf(first)
      glyphs.push({ code, way: from - before, width })
      if (isPair) i++
    }
    this.glyphs = glyphs
  }

  /** Of a character, from the start of the line: along the line, and beside it. */
  private extentOf(index: number, end: number, isUpright: boolean): GlyphExtent {
    const { characters, cosine, sine, origin } = this
    const { left, top, right, bottom } = characters.boxAt(index)
    const along = (x: number, y: number): number => (x - origin.x) * cosine + (y - origin.y) * sine
    const down = (x: number, y: number): number => (y - origin.y) * cosine - (x - origin.x) * sine
    if (isUpright) {
      const [way, otherWay] = [along(left, top), along(right, bottom)]
      const [depth, otherDepth] = [down(left, top), down(right, bottom)]
      // Nearly all letters come here: arrays would cost more than all the rest.
      const [from, to] = way < otherWay ? [way, otherWay] : [otherWay, way]
      const [above, below] = depth < otherDepth ? [-depth, otherDepth] : [-otherDepth, depth]
      return { from, to, above, below }
    }
    // The box is upright and reaches beyond a slanted letter on all sides; its middle is that of the letter.
    const { x, y } = characters.originAt(index)
    const from = along(x, y)
    const [middleX, middleY] = [(left + right) / 2, (top + bottom) / 2]
    const next = index + 1 < end ? characters.originAt(index + 1) : undefined
    const width = next ? along(next.x, next.y) - from : 2 * (along(middleX, middleY) - from)
    const [c, s] = [Math.abs(cosine), Math.abs(sine)]
    const height = s > c ? (right - left - width * c) / s : (bottom - top - width * s) / c
    const middle = down(middleX, middleY)
    return { from, to: from + Math.max(width, 0), above: height / 2 - middle, below: height / 2 + middle }
  }
}

interface GlyphExtent {
  readonly from: number
  readonly to: number
  readonly above: number
  readonly below: number
}

function codeOf(code: number): number {
  if (blanks.has(code)) return blankCode
  if (code === brokenWord) return 0x2d
  return code === 0 || code === 0xfffe ? unknownCharacter : code
}
