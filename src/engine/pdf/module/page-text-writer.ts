import { MemoryStream } from '../../common/base/memory-stream'
import type { Point } from '../../common/graphics/matrix-2d'
import { isBlankCode, isSymbolCode } from './character-kinds'
import { isAddedBlank, LineFollower } from './line-follower'
import type { PointRect } from './rendering-module'

/**
 * The characters of a page, in the order of the WebAssembly module. Coordinates are in points of the unrotated page,
 * with y downwards.
 */
export interface PageCharacters {
  readonly count: number
  codeAt(index: number): number
  /** Whether a character is the hyphen of a word that continues on the next line. */
  isHyphenAt(index: number): boolean
  /** Returns the box of a character. The returned object is only valid until the next call. */
  boxAt(index: number): PointRect
  /** Returns the origin of a character, which is on the baseline. */
  originAt(index: number): Point
  /** Returns the clockwise rotation of a character's baseline, in radians. */
  angleAt(index: number): number
  /** Returns how far the top of a character is shifted along the baseline, as a share of the character's height. */
  leanAt(index: number): number
}

/** Code of all blanks in the stream. */
export const blankCode = 65535
/** Factor for numbers with a fraction, which the stream contains as integers. */
export const fixedScale = 10_000

const lineFeed = 10
const carriageReturn = 13
/** Code that the WebAssembly module uses for the hyphen of a word that continues on the next line. */
const brokenWord = 2
const unknownCharacter = 0xfffd
/** Largest angle, in radians, by which horizontal or vertical text may be slanted. */
const levelAngle = 0.001

/** Writes the text of a page as a stream of lines, which `PageTextReader` reads. */
export function writePageText(characters: PageCharacters): Uint8Array<ArrayBuffer> {
  const { count } = characters
  const stream = new MemoryStream(64 + count * (glyphSize + 1))
  if (count >= codes.length) {
    codes = new Int32Array(count + 1)
    ways = new Float64Array(count)
    widths = new Float64Array(count)
  }
  const line = new LineFollower(characters)
  let start = 0
  for (let end = 0; end <= count; end++) {
    const code = end < count ? characters.codeAt(end) : lineFeed
    if (end > start && code === codes[end - start - 1] && isRepeated(characters, end - 1, end)) {
      return writePageText(withoutRepeated(characters))
    }
    const isFeed = code === lineFeed || code === carriageReturn
    if (!isFeed) {
      if (end > start && !line.follow(end, code)) {
        writeLine(stream, characters, start, end, line)
        start = end
      }
      if (end === start) line.begin(end, code)
    }
    codes[end - start] = code
    // After the hyphen of a broken word, the module has no line feed.
    const isHyphen = code === brokenWord && characters.isHyphenAt(end)
    if (!isFeed && !isHyphen) continue
    const lineEnd = isHyphen ? end + 1 : end
    if (lineEnd > start) writeLine(stream, characters, start, lineEnd, line)
    start = end + 1
  }
  return stream.getData()
}

/** Largest distance between a letter and its repetition, as a share of the letter's larger side. */
const nearestLetter = 0.1
/** Largest distance between a letter and its repetition, as a share of the letter's smaller side. */
const nearestNarrowLetter = 0.5

/** Whether two equal characters are one letter that is drawn twice, to look bold. */
function isRepeated(characters: PageCharacters, first: number, second: number): boolean {
  if (isBlankCode(characters.codeAt(first))) return false
  const { left, top, right, bottom } = characters.boxAt(first)
  const sides = [right - left, bottom - top] as const
  const reach = Math.min(Math.max(...sides) * nearestLetter, Math.min(...sides) * nearestNarrowLetter)
  const [from, to] = [characters.originAt(first), characters.originAt(second)]
  return Math.hypot(to.x - from.x, to.y - from.y) <= reach
}

function withoutRepeated(characters: PageCharacters): PageCharacters {
  const kept: number[] = []
  for (let index = 0; index < characters.count; index++) {
    const before = kept.at(-1)
    const isSame = before !== undefined && characters.codeAt(before) === characters.codeAt(index)
    if (!isSame || !isRepeated(characters, before, index)) kept.push(index)
  }
  return {
    count: kept.length,
    codeAt: index => characters.codeAt(kept[index]!),
    isHyphenAt: index => characters.isHyphenAt(kept[index]!),
    boxAt: index => characters.boxAt(kept[index]!),
    originAt: index => characters.originAt(kept[index]!),
    angleAt: index => characters.angleAt(kept[index]!),
    leanAt: index => characters.leanAt(kept[index]!),
  }
}

/** Size of a glyph in the stream, in bytes: its code, position and width. */
const glyphSize = 12

// These arrays are reused for every line, because files can have millions of letters.
let codes = new Int32Array(0)
let ways = new Float64Array(0)
let widths = new Float64Array(0)

function writeLine(
  stream: MemoryStream,
  characters: PageCharacters,
  start: number,
  end: number,
  followed: LineFollower,
): void {
  let count = end - start
  while (count > 1 && isBlankCode(codes[count - 1]!) && isAddedBlank(characters, start + count - 1)) count--
  const line = new LineMeasure(characters, start, followed)
  let [ascent, descent, neighbour] = [0, 0, -1]
  // Symbols can be much higher than the text.
  const hasWords = codes.subarray(0, count).some(code => !isSymbolCode(code))
  for (let i = 0; i < count; i++) {
    line.measure(start + i)
    ways[i] = line.from
    widths[i] = line.to - line.from
    if (widths[i]! > 0) {
      if (neighbour >= 0 && !line.isVertical) separate(line, start, neighbour, i)
      neighbour = i
    }
    if (hasWords ? isSymbolCode(codes[i]!) : isBlankCode(codes[i]!)) continue
    ascent = Math.max(ascent, line.above)
    descent = Math.max(descent, line.below)
  }
  for (let i = 0; i + 1 < count; i++) if (widths[i]! <= 0) fillGap(i, (ascent + descent) * widestBlank)
  // The first glyph doesn't always begin at its origin.
  const before = ways[0]!
  let [farthest, glyphs] = [0, 0]
  for (let i = 0; i < count; i++) {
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

/**
 * Ends a letter where the next one begins. `first` and `second` are their indexes in the line, which begins at the
 * character `start`. In slanted text, letters reach into the places of their neighbours, which would otherwise be marked
 * together with them.
 */
function separate(line: LineMeasure, start: number, first: number, second: number): void {
  const [from, end] = [ways[first]!, ways[first]! + widths[first]!]
  const [nextFrom, nextEnd] = [ways[second]!, ways[second]! + widths[second]!]
  if (nextFrom >= end || nextEnd <= from) return
  const [origin, nextOrigin] = [line.originOf(start + first), line.originOf(start + second)]
  // In right-to-left text, the next letter is on the left.
  if (nextOrigin < origin) divide(second, first, nextFrom, origin, end)
  else divide(first, second, from, nextOrigin, nextEnd)
}

/** Lets one glyph of the line end, and another one begin, at `edge`. */
function divide(left: number, right: number, start: number, edge: number, end: number): void {
  if (edge <= start || edge >= end) return
  ways[left] = start
  widths[left] = edge - start
  ways[right] = edge
  widths[right] = end - edge
}

/** Largest width of a blank that the module has added, as a share of the line height. */
const widestBlank = 1 / 3

/**
 * Places a character without a width, such as a blank that the module has added, between its neighbours. It is at most
 * `widest` points wide, because a large gap is not a part of the text: it can contain a form field.
 */
function fillGap(index: number, widest: number): void {
  const [before, next] = [Math.max(index - 1, 0), index + 1]
  const [end, nextEnd] = [ways[before]! + widths[before]!, ways[next]! + widths[next]!]
  const [from, to] = nextEnd <= ways[before]! ? [nextEnd, ways[before]!] : [end, ways[next]!]
  ways[index] = from
  widths[index] = Math.min(Math.max(to - from, 0), widest)
}

/** Whether the code at `index` and the next one form a single character (a surrogate pair). */
function isPair(index: number, count: number): boolean {
  return codes[index]! >> 10 === 0x36 && index + 1 < count && codes[index + 1]! >> 10 === 0x37
}

/** Measures the characters of a line, in relation to the origin and direction of the line. */
class LineMeasure {
  /** Origin of the first character. */
  readonly origin: Point
  readonly cosine: number
  readonly sine: number
  readonly isLevel: boolean
  private readonly isUpright: boolean
  readonly isVertical: boolean
  private readonly characters: PageCharacters
  /** Start of the last measured character, as a distance from the origin along the line. */
  from = 0
  /** End of the last measured character, as a distance from the origin along the line. */
  to = 0
  /** Height of the last measured character above the baseline. */
  above = 0
  /** Depth of the last measured character below the baseline. */
  below = 0

  constructor(characters: PageCharacters, start: number, { direction: angle, isVertical }: LineFollower) {
    this.characters = characters
    this.isVertical = isVertical
    this.origin = characters.originAt(start)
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

  /** Returns the distance of a character's origin from that of the line. */
  originOf(index: number): number {
    const { x, y } = this.characters.originAt(index)
    return this.along(x, y)
  }

  measure(index: number): void {
    const { left, top, right, bottom } = this.characters.boxAt(index)
    if (!this.isUpright) return this.measureSlanted(index)
    const [way, otherWay] = [this.along(left, top), this.along(right, bottom)]
    const [depth, otherDepth] = [this.down(left, top), this.down(right, bottom)]
    this.from = Math.min(way, otherWay)
    this.to = Math.max(way, otherWay)
    this.above = -Math.min(depth, otherDepth)
    this.below = Math.max(depth, otherDepth)
    const lean = this.isVertical ? 0 : this.characters.leanAt(index)
    if (lean === 0) return
    // The box of a letter that leans is wider than its place in the line.
    const width = this.to - this.from - Math.abs(lean) * (this.above + this.below)
    this.from = this.originOf(index)
    this.to = this.from + Math.max(width, 0)
  }

  /**
   * Measures a character of a slanted line. Its upright box is larger than the letter on all sides, but has the same
   * centre.
   */
  private measureSlanted(index: number): void {
    const { characters, cosine, sine } = this
    const box = characters.boxAt(index)
    const [middleX, middleY] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
    const lean = characters.leanAt(index)
    const middle = this.down(middleX, middleY)
    this.from = this.originOf(index)
    const width = Math.max(2 * (this.along(middleX, middleY) + middle * lean - this.from), 0)
    // Extents of the side of a letter, as shares of its height.
    const [across, upright] = [Math.abs(sine + lean * cosine), Math.abs(cosine - lean * sine)]
    const height =
      across > upright
        ? (box.right - box.left - width * Math.abs(cosine)) / across
        : (box.bottom - box.top - width * Math.abs(sine)) / upright
    this.to = this.from + width
    this.above = height / 2 - middle
    this.below = height / 2 + middle
  }
}

function codeOf(code: number): number {
  if (isBlankCode(code)) return blankCode
  if (code === brokenWord) return 0x2d
  return code === 0 || code === 0xfffe ? unknownCharacter : code
}
