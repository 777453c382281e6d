/** Finds out where the lines of a cell's text end and how high they are. */
import { isEastAsianCodePoint } from '../../../common/libfont/fallback-runs'
import { mayPartEastAsian } from '../../../common/libfont/unicode/line-breaks'
import { joinsCharacterBefore } from '../../../word/text/run/character-classes'
import { CellVertAlign } from '../../format/cell-font'
import type { CellTextLayout, TextMetrics } from './cell-text-layout'
import type { FontMetrics } from './shown-font'

/**
 * Vertical sizes of a line. They are in points if returned by `lineMetrics`, and in pixels at zoom 1 in the lines of a
 * layout.
 */
export interface LineSizes {
  height: number
  /** Distance from the top of the line to the baseline. */
  baseline: number
  /** Distance from the top of the line to the baseline of raised or lowered text, or 0 without such text. */
  scriptOffset: number
  ascent: number
  descent: number
}

export interface TextLine extends LineSizes {
  /** Width of the characters in pixels at the current zoom, without blanks at the end of a wrapped line. */
  width: number
  /**
   * Distance from the left edge of the available width to the line, in pixels. It is 0 until the line has been aligned.
   */
  x: number
  /** Index of the first character. */
  first: number
  /** Index of the last character. It is less than `first` in the empty last line of a text, but 0 in an empty text. */
  last: number
}

/** Flags of a character, which can be added up. */
export const CharacterMark = {
  /** The line ends with this character. */
  HardBreak: 1,
  /** A new line begins with this character because the previous one was full. */
  Wrap: 2,
  /** The character takes up its width but is not drawn. */
  Skip: 4,
  /** The character is repeated until the cell is full. */
  Repeat: 8,
} as const

// Kinds of characters by their effect on lines

/** Blanks and line breaks. Figure spaces and no-break spaces are not included. */
const whiteSpace: ReadonlySet<number> = new Set([
  9, 10, 11, 12, 13, 32, 8192, 8193, 8194, 8195, 8196, 8197, 8198, 8200, 8201, 8202, 8203, 8232, 8233, 8287, 12288,
])
const lineBreaks: ReadonlySet<number> = new Set([10, 13, 8232, 8233])
const hyphens: ReadonlySet<number> = new Set([45, 173, 8208, 8210, 8211, 8212])

export const isLineBreak = (codePoint: number): boolean => lineBreaks.has(codePoint)
export const isWhiteSpace = (codePoint: number): boolean => whiteSpace.has(codePoint)
export const isBlank = (codePoint: number): boolean => whiteSpace.has(codePoint) && !lineBreaks.has(codePoint)
export const isHyphen = (codePoint: number): boolean => hyphens.has(codePoint)

// Heights

const pointsPerPixel = 72 / 96
/** Largest rounding error that is ignored before sizes are rounded up or down. */
const tolerance = 1e-6

/** Returns the vertical sizes of a line, in points, for a font size in points. */
export function lineMetrics(size: number, verticalAlign: CellVertAlign, font: FontMetrics): LineSizes {
  const scale = size / font.unitsPerEm
  const ascent = Math.max(0, Math.ceil(font.ascender * scale - tolerance))
  const descent = Math.max(0, Math.ceil(-font.descender * scale - tolerance)) + 1
  if (verticalAlign === CellVertAlign.baseline) {
    return { height: ascent + descent, baseline: ascent, scriptOffset: 0, ascent, descent }
  }
  const line = 1.275 * size
  const pixels = size / pointsPerPixel
  const full = pointsPerPixel * Math.round(pixels)
  const half = pointsPerPixel * Math.round(pixels / 2)
  const twoThirds = pointsPerPixel * Math.round((2 * pixels) / 3)
  const both = half + twoThirds
  if (verticalAlign === CellVertAlign.superscript) {
    return {
      height: both + (line - full),
      baseline: both,
      scriptOffset: twoThirds,
      ascent: ascent + half,
      descent: descent - half,
    }
  }
  return {
    height: both + ((2 * line) / 3 - twoThirds),
    baseline: full,
    scriptOffset: both,
    ascent: ascent + full - both,
    descent: descent + both - full,
  }
}

/**
 * Builds the lines from the marks at which they end, and returns the size of the text. With `withoutRepeat`, the
 * character that fills the cell doesn't add to the width.
 */
export function computeLines(layout: CellTextLayout, { withoutRepeat = false } = {}): TextMetrics {
  const { codePoints, widths, marks, fonts, fontIndexes } = layout
  const lines: TextLine[] = []
  let fontIndex = fontIndexes[0] ?? 0
  let sizes = layout.lineSizesOf(fonts[fontIndex])
  let line = newLine(sizes, 0)
  for (let index = 0; index < codePoints.length; index++) {
    if (fontIndexes[index] !== fontIndex) {
      fontIndex = fontIndexes[index]!
      sizes = layout.lineSizesOf(fonts[fontIndex])
    }
    const mark = marks[index]!
    if (mark & CharacterMark.Wrap) {
      endLine(line, index - 1)
      line = newLine(sizes, index)
    } else {
      growLine(line, sizes)
    }
    if (!withoutRepeat || !(mark & CharacterMark.Repeat)) line.width += widths[index]!
    if (mark & CharacterMark.HardBreak) {
      endLine(line, index)
      line = newLine(sizes, index + 1)
    }
  }
  endLine(line, codePoints.length - 1)
  if (codePoints.length === 0) line.last = 0
  layout.lines = lines
  return metricsOf(lines)

  function endLine(ended: TextLine, last: number): void {
    ended.last = last
    const isWrapped = last + 1 < codePoints.length && (marks[last + 1]! & CharacterMark.Wrap) !== 0
    for (let i = last; isWrapped && i >= ended.first && isBlank(codePoints[i]!); i--) ended.width -= widths[i]!
    lines.push(ended)
  }
}

function newLine({ height, baseline, scriptOffset, ascent, descent }: LineSizes, first: number): TextLine {
  return { height, baseline, scriptOffset, ascent, descent, width: 0, x: 0, first, last: first }
}

/** Makes a line high enough for text in another font. */
function growLine(line: TextLine, part: LineSizes): void {
  const above = Math.max(0, part.baseline - line.baseline)
  const below = Math.max(0, part.height - part.baseline - (line.height - line.baseline))
  line.baseline += above
  line.height += above + below
  line.ascent = Math.max(line.ascent, part.ascent)
  line.descent = Math.max(line.descent, part.descent)
  line.scriptOffset = Math.max(line.scriptOffset, part.scriptOffset)
}

function metricsOf(lines: readonly TextLine[]): TextMetrics {
  let width = 0
  let height = 0
  let baseline = 0
  for (const line of lines) {
    width = Math.max(width, line.width)
    baseline = height + line.baseline
    height += line.height
  }
  return { width, height, baseline }
}

// Breaking

/**
 * Marks the characters at which lines wrap so that no line is wider than `maxWidth`. This width is in pixels at zoom 1
 * and 96 pixels per inch, so that a text wraps at the same places at every zoom and on every screen.
 */
export function breakLines({ codePoints, layoutWidths, marks }: CellTextLayout, maxWidth: number): void {
  marks.forEach((mark, index) => (marks[index] = mark & ~CharacterMark.Wrap))
  let start = 0
  /** Width of the line up to its last character that is not a blank. */
  let width = 0
  /** Width of the blanks after that last character of the line. */
  let blanks = 0
  /** Last index in the line at which it can be broken. */
  let chance = 0
  for (let index = 0; index < codePoints.length; index++) {
    if (marks[index]! & CharacterMark.HardBreak) {
      start = chance = index + 1
      width = blanks = 0
      continue
    }
    if (isBlank(codePoints[index]!)) {
      blanks += layoutWidths[index]!
      chance = index + 1
      continue
    }
    if (index > start && mayEndBefore(codePoints, index)) chance = index
    width += blanks + layoutWidths[index]!
    blanks = 0
    if (width <= maxWidth) continue
    const end = chance > start ? chance : clusterStart(codePoints, index)
    if (end <= start) continue
    marks[end]! |= CharacterMark.Wrap
    start = chance = end
    width = 0
    // Characters that move to the next line are measured again there.
    index = end - 1
  }
}

/** Returns the largest width without a place for a line break, in pixels at zoom 1 and 96 pixels per inch. */
export function widestWord({ codePoints, layoutWidths }: CellTextLayout): number {
  let [widest, width] = [0, 0]
  codePoints.forEach((codePoint, index) => {
    if (index > 0 && mayEndBefore(codePoints, index)) width = 0
    width = isWhiteSpace(codePoint) ? 0 : width + layoutWidths[index]!
    widest = Math.max(widest, width)
  })
  return widest
}

/**
 * Returns the width of the longest line in pixels at zoom 1 and 96 pixels per inch, without blanks at the end of a
 * wrapped line.
 */
export function widestLine({ codePoints, layoutWidths, marks }: CellTextLayout): number {
  let [widest, width, blanks] = [0, 0, 0]
  codePoints.forEach((codePoint, index) => {
    if (marks[index]! & CharacterMark.Wrap) width = blanks = 0
    if (isLineBreak(codePoint)) {
      widest = Math.max(widest, width + blanks)
      width = blanks = 0
    } else if (isBlank(codePoint)) {
      blanks += layoutWidths[index]!
    } else {
      width += blanks + layoutWidths[index]!
      blanks = 0
      widest = Math.max(widest, width)
    }
  })
  return Math.max(widest, width + blanks)
}

/** Whether a line can be broken before the character at `index`. The character before it must not be a blank. */
function mayEndBefore(codePoints: readonly number[], index: number): boolean {
  const before = codePoints[index - 1]!
  if (isHyphen(before)) return index > 1 && !isWhiteSpace(codePoints[index - 2]!)
  const codePoint = codePoints[index]!
  const areEastAsian = isEastAsianCodePoint(before) && isEastAsianCodePoint(codePoint)
  return areEastAsian && mayPartEastAsian(before, codePoint) && isClusterStart(codePoints, index)
}

export function isClusterStart(codePoints: readonly number[], index: number): boolean {
  return index === 0 || !joinsCharacterBefore(codePoints[index]!, distance => codePoints[index - distance])
}

/** Returns the index at which the visible character begins that the code point at `index` belongs to. */
function clusterStart(codePoints: readonly number[], index: number): number {
  let start = index
  while (!isClusterStart(codePoints, start)) start--
  return start
}

/** Puts every character on a line of its own, for stacked text. */
export function stackLetters({ codePoints, marks }: CellTextLayout): void {
  for (let index = 1; index < codePoints.length; index++) {
    const isAfterBreak = (marks[index - 1]! & CharacterMark.HardBreak) !== 0
    const isBreak = (marks[index]! & CharacterMark.HardBreak) !== 0
    if (!isAfterBreak && !isBreak && isClusterStart(codePoints, index)) marks[index]! |= CharacterMark.Wrap
  }
}

/**
 * Makes characters narrower in lines that are wider than `room`, in pixels at the current zoom. Character widths are
 * rounded at each zoom, so the last character of a full line could otherwise be cut off.
 */
export function keepInRoom({ lines, widths }: CellTextLayout, room: number): void {
  for (const line of lines) {
    if (line.width <= room) continue
    const scale = room / line.width
    let exact = 0
    let whole = 0
    for (let index = line.first; index <= line.last; index++) {
      exact += widths[index]! * scale
      widths[index] = Math.round(exact) - whole
      whole += widths[index]!
    }
    line.width = Math.min(whole, Math.round(room))
  }
}

// Filling

/**
 * Repeats the character that fills the cell as often as possible without making the text wider than `available`, in
 * pixels at the current zoom. The lines must be calculated again afterwards.
 */
export function fillRepeatChar(layout: CellTextLayout, available: number): void {
  const { codePoints, widths, layoutWidths, glyphs, marks, fontIndexes } = layout
  const at = marks.findIndex(mark => mark & CharacterMark.Repeat)
  if (at < 0) return
  const width = widths[at]!
  const textWidth = widths.reduce((sum, other) => sum + other, 0) - width
  const room = available - textWidth
  const copies = width > 0 ? Math.floor((room + tolerance) / width) : room >= 0 ? 1 : 0
  for (const list of [codePoints, widths, layoutWidths, glyphs, marks, fontIndexes]) {
    list.splice(at, 1, ...new Array<number>(Math.max(0, copies)).fill(list[at]!))
  }
  layout.lines = []
}
