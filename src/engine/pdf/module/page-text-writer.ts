import { MemoryStream } from '../../common/base/memory-stream'
import { isBlankCode, isSymbolCode } from './character-kinds'
import { LineFollower } from './line-follower'
import { LineMeasure } from './line-measure'
import { hasNoSize, isRepeated, type PageCharacters } from './page-characters'

/** Code of all blanks in the stream. */
export const blankCode = 65535
/** Factor for numbers with a fraction, which the stream contains as integers. */
export const fixedScale = 10_000

const lineFeed = 10
const carriageReturn = 13
/** Code that the WebAssembly module uses for the hyphen of a word that continues on the next line. */
const brokenWord = 2
const softHyphen = 0xad
const unknownCharacter = 0xfffd
/** Writes the text of a page as a stream of lines, which `PageTextReader` reads. */
export function writePageText(characters: PageCharacters): Uint8Array<ArrayBuffer> {
  const { count } = characters
  const stream = new MemoryStream(64 + count * (glyphSize + 1))
  if (count > codes.length) {
    codes = new Int32Array(count)
    indexes = new Int32Array(count)
    starts = new Float64Array(count)
    widths = new Float64Array(count)
  }
  const line = new LineFollower(characters)
  let length = 0
  const endLine = (): void => {
    if (length > 0) writeLine(stream, characters, length, line)
    length = 0
  }
  let isAfterFeed = false
  for (let index = 0; index < count; index++) {
    const code = characters.codeAt(index)
    if (code === lineFeed || code === carriageReturn) {
      isAfterFeed = true
      continue
    }
    if (code === softHyphen && hasNoSize(characters, index)) continue
    const last = length > 0 ? indexes[length - 1]! : -1
    if (last >= 0 && code === codes[length - 1] && isRepeated(characters, last, index)) continue
    const isNext = last >= 0 && (!isAfterFeed || isJoined(characters, last, index, line))
    isAfterFeed = false
    if (!isNext || !line.follow(index, code)) {
      endLine()
      line.begin(index, code)
    }
    codes[length] = code
    indexes[length++] = index
    // After the hyphen of a broken word, the module has no line feed.
    if (code === brokenWord && characters.isHyphenAt(index)) endLine()
  }
  endLine()
  return stream.getData()
}

/** Largest gap between two letters of a word, as a share of the line height. */
const widestGap = 0.15
/** Largest distance between the baselines of a word and a raised or lowered letter, as a share of the line height. */
const highestStep = 0.45

/**
 * Whether a character directly continues the word before a line feed. The module also has line feeds before raised
 * numbers, and within upright words if a file draws each letter separately.
 */
function isJoined(characters: PageCharacters, last: number, next: number, followed: LineFollower): boolean {
  const [shape, nextShape] = [characters.shapeAt(last), characters.shapeAt(next)]
  if (shape.angle !== nextShape.angle) return false
  const lineHeight = Math.max(shape.lineHeight, nextShape.lineHeight)
  const line = new LineMeasure(characters, last, followed)
  line.measure(last)
  const gap = Math.abs(line.originOf(next) - line.to)
  return gap < lineHeight * widestGap && Math.abs(line.depthOf(next)) < lineHeight * highestStep
}

/** Size of a glyph in the stream, in bytes: its code, position and width. */
const glyphSize = 12

// These arrays are reused for every line, because files can have millions of letters.
let codes = new Int32Array(0)
/** Indexes of the line's characters on the page. */
let indexes = new Int32Array(0)
/** Positions of the line's characters along the line, in points. */
let starts = new Float64Array(0)
let widths = new Float64Array(0)

function writeLine(stream: MemoryStream, characters: PageCharacters, length: number, followed: LineFollower): void {
  let count = length
  while (count > 1 && isBlankCode(codes[count - 1]!) && hasNoSize(characters, indexes[count - 1]!)) count--
  const line = new LineMeasure(characters, indexes[0]!, followed)
  let [ascent, descent, neighbour] = [0, 0, -1]
  // Symbols can be much higher than the text.
  const hasWords = codes.subarray(0, count).some(code => !isSymbolCode(code))
  for (let i = 0; i < count; i++) {
    line.measure(indexes[i]!)
    starts[i] = line.from
    widths[i] = line.to - line.from
    if (widths[i]! > 0) {
      if (neighbour >= 0 && !line.isVertical) separate(line, neighbour, i)
      neighbour = i
    }
    if (hasWords ? isSymbolCode(codes[i]!) : isBlankCode(codes[i]!)) continue
    ascent = Math.max(ascent, line.above)
    descent = Math.max(descent, line.below)
  }
  count = joinSpacedLetters(characters, count)
  for (let i = 0; i + 1 < count; i++) if (widths[i]! <= 0) fillGap(i, (ascent + descent) * widestBlank)
  // The first glyph doesn't always begin at its origin.
  const before = starts[0]!
  let [farthest, glyphs] = [0, 0]
  for (let i = 0; i < count; i++) {
    farthest = Math.max(farthest, starts[i]! - before + widths[i]!)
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
    if (i > 0) fixed(starts[i]! - before)
    const code = codes[i]!
    stream.writeInt32(isPair(i, count) ? ((code - 0xd800) << 10) + (codes[i + 1]! - 0xdc00) + 0x10000 : codeOf(code))
    fixed(widths[i]!)
    if (isPair(i, count)) i++
  }
}

/**
 * Ends a letter where the next one begins. `first` and `second` are their indexes in the line. In slanted text, letters
 * reach into the places of their neighbours, which would otherwise be marked together with them.
 */
function separate(line: LineMeasure, first: number, second: number): void {
  const [from, end] = [starts[first]!, starts[first]! + widths[first]!]
  const [nextFrom, nextEnd] = [starts[second]!, starts[second]! + widths[second]!]
  if (nextFrom >= end || nextEnd <= from) return
  const [origin, nextOrigin] = [line.originOf(indexes[first]!), line.originOf(indexes[second]!)]
  // In right-to-left text, the next letter is on the left.
  if (nextOrigin < origin) divide(second, first, nextFrom, origin, end)
  else divide(first, second, from, nextOrigin, nextEnd)
}

/** Lets one glyph of the line end, and another one begin, at `edge`. */
function divide(left: number, right: number, start: number, edge: number, end: number): void {
  if (edge <= start || edge >= end) return
  starts[left] = start
  widths[left] = edge - start
  starts[right] = edge
  widths[right] = end - edge
}

/**
 * Removes blanks that the module has added inside of words, because their letters are widely spaced. Returns the new
 * number of characters in the line.
 */
function joinSpacedLetters(characters: PageCharacters, count: number): number {
  // The last gap where the module has added no blank, or for the first letters of a line the next one that isn't 0.
  let usual = 0
  for (let i = 0; i + 1 < count && usual <= 0; i++) if (isAfterLetter(i, i + 1)) usual = gapBetween(i, i + 1)
  let kept = 0
  for (let i = 0; i < count; i++) {
    const isAdded = isBlankCode(codes[i]!) && hasNoSize(characters, indexes[i]!)
    const isBetween = isAdded && i + 1 < count && isAfterLetter(kept - 1, i + 1)
    if (isBetween && gapBetween(kept - 1, i + 1) < usual * gapTolerance) continue
    if (kept < i) {
      codes[kept] = codes[i]!
      indexes[kept] = indexes[i]!
      starts[kept] = starts[i]!
      widths[kept] = widths[i]!
    }
    if (isAfterLetter(kept - 1, kept)) usual = gapBetween(kept - 1, kept)
    kept++
  }
  return kept
}

/** Largest gap inside of a word, as a multiple of the gap between its other letters. */
const gapTolerance = 1.3

/** Whether a character follows a letter, and both have a width, unlike blanks that the module has added. */
const isAfterLetter = (letter: number, next: number): boolean =>
  letter >= 0 && widths[letter]! > 0 && widths[next]! > 0 && !isBlankCode(codes[letter]!)

const gapBetween = (first: number, second: number): number =>
  Math.max(starts[first]!, starts[second]!) -
  Math.min(starts[first]! + widths[first]!, starts[second]! + widths[second]!)

/** Largest width of a blank that the module has added, as a share of the line height. */
const widestBlank = 1 / 3

/**
 * Places a character without a width, such as a blank that the module has added, between its neighbours. It is at most
 * `widest` points wide, because a large gap is not a part of the text: it can contain a form field.
 */
function fillGap(index: number, widest: number): void {
  const [before, next] = [Math.max(index - 1, 0), index + 1]
  const [end, nextEnd] = [starts[before]! + widths[before]!, starts[next]! + widths[next]!]
  const [from, to] = nextEnd <= starts[before]! ? [nextEnd, starts[before]!] : [end, starts[next]!]
  starts[index] = from
  widths[index] = Math.min(Math.max(to - from, 0), widest)
}

/** Whether the code at `index` and the next one form a single character (a surrogate pair). */
function isPair(index: number, count: number): boolean {
  return codes[index]! >> 10 === 0x36 && index + 1 < count && codes[index + 1]! >> 10 === 0x37
}

function codeOf(code: number): number {
  if (isBlankCode(code)) return blankCode
  // Fonts draw both hyphens alike, so many files call all of them soft ones.
  if (code === brokenWord || code === softHyphen) return 0x2d
  return code === 0 || code === 0xfffe ? unknownCharacter : code
}
