import { blankCode, fixedScale } from '../module/page-text-writer'
import { withFooterLast } from './reading-order'

/** Reads the text stream of a page. Reading beyond the end returns 0. */
export class PageTextReader {
  readonly data: Uint8Array<ArrayBuffer>
  readonly size: number
  position = 0
  private readonly view: DataView
  private knownLines: readonly TextLine[] | undefined = undefined

  constructor(data: Uint8Array<ArrayBuffer>) {
    this.data = data
    this.size = data.length
    this.view = new DataView(data.buffer, data.byteOffset, data.length)
  }

  /** Sets the position and returns 0. If the position is outside of the stream, it stays the same and 1 is returned. */
  seek(position: number): 0 | 1 {
    if (position < 0 || position > this.size) return 1
    this.position = position
    return 0
  }

  skip(count: number): 0 | 1 {
    return this.seek(this.position + count)
  }

  readByte(): number {
    return this.position < this.size ? this.view.getUint8(this.position++) : 0
  }

  readInt(): number {
    if (this.position + 4 > this.size) return 0
    this.position += 4
    return this.view.getInt32(this.position - 4, true)
  }

  readFixed(): number {
    return this.readInt() / fixedScale
  }

  /** Lines of the page in the order in which people read them. */
  get lines(): readonly TextLine[] {
    if (this.knownLines) return this.knownLines
    const lines: TextLine[] = []
    this.seek(0)
    while (this.position < this.size) lines.push(this.readLine())
    return (this.knownLines = withFooterLast(lines))
  }

  private readLine(): TextLine {
    const [x, y] = [this.readFixed(), this.readFixed()]
    const isTurned = this.readByte() !== 0
    const [cosine, sine] = isTurned ? [this.readFixed(), this.readFixed()] : [1, 0]
    const [ascent, descent, width] = [this.readFixed(), this.readFixed(), this.readFixed()]
    const countPosition = this.position
    const count = Math.max(0, Math.min(this.readInt(), Math.floor((this.size - this.position + 4) / glyphSize)))
    const line = new TextLine(this.view, this.position, count, {
      x,
      y,
      cosine,
      sine,
      ascent,
      descent,
      width,
      countPosition,
    })
    if (this.skip(count > 0 ? count * glyphSize - 4 : 0) !== 0) this.position = this.size
    return line
  }
}

/**
 * Size of a glyph in the stream, in bytes. The first glyph of a line is 4 bytes shorter, because it has no distance
 * from the start of the line.
 */
const glyphSize = 12

interface LineMetrics {
  /** x position at which the baseline begins, in points of the unrotated page. */
  readonly x: number
  /** y position at which the baseline begins, in points of the unrotated page. */
  readonly y: number
  /** Cosine of the angle by which the line is rotated. */
  readonly cosine: number
  /** Sine of the angle by which the line is rotated. */
  readonly sine: number
  /** Height above the baseline, in points. */
  readonly ascent: number
  /** Depth below the baseline, in points. */
  readonly descent: number
  readonly width: number
  /** Position in the stream at which the number of glyphs is stored. */
  readonly countPosition: number
}

/** Part of a line, in points from its start. */
export interface LineSpan {
  readonly start: number
  readonly end: number
}

/** One line of text. Its glyphs are read directly from the stream. */
export class TextLine {
  readonly metrics: LineMetrics
  readonly count: number
  private readonly view: DataView
  private readonly start: number
  private knownSpan: LineSpan | undefined = undefined
  private visualOrder: readonly number[] | undefined = undefined

  constructor(view: DataView, start: number, count: number, metrics: LineMetrics) {
    this.view = view
    this.start = start
    this.count = count
    this.metrics = metrics
  }

  /** Returns the character code of a glyph. Every kind of blank is returned as a space. */
  codeAt(glyph: number): number {
    const code = this.numberAt(this.start + glyph * glyphSize)
    return code === blankCode ? 0x20 : code
  }

  /** Returns the distance from the start of the line to a glyph, in points. */
  distanceTo(glyph: number): number {
    return glyph === 0 ? 0 : this.numberAt(this.start + glyph * glyphSize - 4) / fixedScale
  }

  widthOf(glyph: number): number {
    return this.numberAt(this.start + glyph * glyphSize + 4) / fixedScale
  }

  /** Part of the line that its glyphs cover. */
  get span(): LineSpan {
    return (this.knownSpan ??= this.spanOf(0, this.count))
  }

  /**
   * Returns the part of the line that the glyphs from `from` to before `to` cover, in points from the start of the
   * line. Right-to-left text can begin before the start.
   */
  spanOf(from: number, to: number): LineSpan {
    let [start, end] = [Infinity, -Infinity]
    for (let glyph = from; glyph < to; glyph++) {
      const distance = this.distanceTo(glyph)
      start = Math.min(start, distance)
      end = Math.max(end, distance + this.widthOf(glyph))
    }
    return start <= end ? { start, end } : { start: 0, end: 0 }
  }

  /**
   * Returns the parts of the line that the glyphs from `from` to before `to` cover. These are several parts if the line
   * has text in both directions and other glyphs stand between them.
   */
  spansOf(from: number, to: number): readonly LineSpan[] {
    this.visualOrder ??= this.orderOf()
    if (this.visualOrder.length === 0) return [this.spanOf(from, to)]
    const spans: { start: number; end: number }[] = []
    let isInside = false
    for (const glyph of this.visualOrder) {
      const last = isInside ? spans.at(-1) : undefined
      isInside = glyph >= from && glyph < to
      if (!isInside) continue
      const { start, end } = this.spanOf(glyph, glyph + 1)
      if (last) last.end = Math.max(last.end, end)
      else spans.push({ start, end })
    }
    return spans
  }

  /** Returns the glyphs from left to right, or an empty list if all text has the same direction. */
  private orderOf(): readonly number[] {
    const glyphs = Array.from({ length: this.count }, (_, glyph) => glyph)
    const steps = glyphs.slice(1).map(glyph => this.distanceTo(glyph) - this.distanceTo(glyph - 1))
    if (steps.every(step => step >= 0) || steps.every(step => step <= 0)) return []
    return glyphs.sort((one, other) => this.distanceTo(one) - this.distanceTo(other))
  }

  get text(): string {
    return this.textOf(0, this.count)
  }

  textOf(from: number, to: number): string {
    let text = ''
    for (let glyph = from; glyph < to; glyph++) text += characterOf(this.codeAt(glyph))
    return text
  }

  private numberAt(position: number): number {
    return position >= 0 && position + 4 <= this.view.byteLength ? this.view.getInt32(position, true) : 0
  }
}

function characterOf(code: number): string {
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : '\uFFFD'
}
