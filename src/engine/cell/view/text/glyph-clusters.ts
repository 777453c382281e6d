/** Shapes the characters of a text and gives each of them its glyph and width. */
import { millimetresPerInch } from '../../../common/base/constants/units'
import { resolveBidi } from '../../../common/libfont/bidi-queue'
import { type GraphemeId, NoGrapheme, type TextDirection } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import type { CellTextLayout } from './cell-text-layout'
import { layoutResolution } from './drawing-context'
import { CharacterMark } from './text-lines'

/** Separate measurer for cells, so that setting its font doesn't affect other texts. */
const measurer = new FontTextMeasurer()

/** Shapes the whole text. Characters with the same direction and font are shaped together, line by line. */
export function shapeCharacters(layout: CellTextLayout): void {
  const { levels } = resolveBidi(layout.codePoints, layout.flags.direction)
  shapeSpan(layout, 0, layout.codePoints.length, levels)
}

/**
 * Shapes the characters from `first` to before `last`. `levels` has the level of each character in bidirectional text.
 */
export function shapeSpan(layout: CellTextLayout, first: number, last: number, levels: ArrayLike<number>): void {
  const { codePoints, fontIndexes, marks, fonts } = layout
  for (let start = first; start < last;) {
    const isBreak = (index: number): boolean => (marks[index]! & CharacterMark.HardBreak) !== 0
    let end = start + 1
    if (!isBreak(start)) {
      while (end < last && fontIndexes[end] === fontIndexes[start] && levels[end] === levels[start] && !isBreak(end)) {
        end++
      }
      const { record } = fonts[fontIndexes[start]!]!
      const direction = levels[start]! % 2 === 1 ? 'rtl' : 'ltr'
      measurer.setFont(record)
      const adapter = new ClusterAdapter(layout, start, end, direction, record.size)
      const shown = codePoints.slice(start, end).map(withoutControl)
      for (const { grapheme, advance, codePoints: count } of measurer.shape(shown, { direction }).clusters) {
        adapter.setGlyphCluster(grapheme, advance, count)
      }
    }
    start = end
  }
}

const blank = 0x20

/** Replaces tabs and other control characters by spaces, because fonts show them as boxes. */
function withoutControl(codePoint: number): number {
  return codePoint < blank ? blank : codePoint
}

/** Takes the clusters of a text run from left to right and assigns them to the characters that they consist of. */
export class ClusterAdapter {
  private readonly layout: Pick<CellTextLayout, 'context' | 'glyphs' | 'widths' | 'layoutWidths'>
  private readonly start: number
  private readonly end: number
  private readonly isRightToLeft: boolean
  private readonly fontSize: number
  private index: number

  constructor(
    layout: Pick<CellTextLayout, 'context' | 'glyphs' | 'widths' | 'layoutWidths'>,
    start: number,
    end: number,
    direction: TextDirection,
    fontSize: number,
  ) {
    this.layout = layout
    this.start = start
    this.end = end
    this.isRightToLeft = direction === 'rtl'
    this.fontSize = fontSize
    this.index = this.isRightToLeft ? end : start
  }

  /** Assigns the next cluster to `count` characters. The advance is in millimetres per point of font size. */
  setGlyphCluster(glyph: GraphemeId, advance: number, count: number): void {
    if (count <= 0) return
    const { isRightToLeft } = this
    const first = isRightToLeft ? this.index - count : this.index
    const last = first + count - 1
    if (first < this.start || last >= this.end) return
    this.index = isRightToLeft ? first : last + 1
    const carrier = isRightToLeft ? last : first

    const { context, glyphs, widths, layoutWidths } = this.layout
    const inches = (advance * this.fontSize) / millimetresPerInch
    const width = inches * context.resolutionX * context.zoom
    spread(widths, context.hasWholePixels ? Math.round(width) : width, first, last, carrier)
    spread(layoutWidths, Math.round(inches * layoutResolution), first, last, carrier)
    for (let index = first; index <= last; index++) glyphs[index] = index === carrier ? glyph : NoGrapheme
  }
}

/**
 * Divides a width among characters in whole pixels. The rest goes to the inner characters in turn or, if there are
 * none, to the one with the glyph.
 */
function spread(widths: number[], width: number, first: number, last: number, carrier: number): void {
  const count = last - first + 1
  const each = Math.trunc(width / count)
  const rest = width - each * count
  const inner = count - 2
  for (let index = first; index <= last; index++) widths[index] = each
  if (inner <= 0) {
    widths[carrier]! += rest
    return
  }
  for (let i = 0; i < rest; i++) widths[first + 1 + (i % inner)]! += Math.min(1, rest - i)
}
