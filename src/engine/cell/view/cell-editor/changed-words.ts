/** Shapes only the changed words while the user types into a long text. */
import type { GraphemeId } from '../../../common/libfont/font-types'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import type { CellTextFlags, CellTextLayout } from '../text/cell-text-layout'
import { shapeCharacters, shapeSpan } from '../text/glyph-clusters'
import type { ShownFont } from '../text/shown-font'
import { isBlank } from '../text/text-lines'
import type { StyledRun } from './editor-runs'

/**
 * First code of the characters that can be written from right to left. No character below it joins others across a
 * space.
 */
const firstRightToLeft = 0x590
/** Length up to which a text is always shaped as a whole, because comparing it would take as long. */
const shortText = 500

interface ShapedText {
  readonly codePoints: readonly number[]
  readonly widths: readonly number[]
  readonly layoutWidths: readonly number[]
  readonly glyphs: readonly GraphemeId[]
  readonly fonts: readonly ShownFont[]
  readonly zoom: number
  readonly resolution: number
  readonly version: number
}

export class ChangedWords {
  private last: ShapedText | undefined

  /** Sets the text of the layout. The caller must break its lines. */
  setText(layout: CellTextLayout, runs: readonly StyledRun[], flags: CellTextFlags): void {
    layout.setTextFragments(runs, flags, () => this.shape(layout))
  }

  private shape(layout: CellTextLayout): void {
    const { codePoints, fonts, context } = layout
    const { last } = this
    const [zoom, resolution, version] = [context.zoom, context.resolutionX, fontsVersion()]
    const isPlain =
      fonts.length === 1 && codePoints.length > shortText && codePoints.every(code => code < firstRightToLeft)
    const isLike = last?.zoom === zoom && last.resolution === resolution && last.version === version
    if (isPlain && isLike && last.fonts[0] === fonts[0] && layout.flags.direction !== 'rtl') copyUnchanged(layout, last)
    else shapeCharacters(layout)
    this.last = isPlain
      ? {
          codePoints: codePoints.slice(),
          // A copy, because the widths in full lines are reduced later.
          widths: layout.widths.slice(),
          layoutWidths: layout.layoutWidths.slice(),
          glyphs: layout.glyphs.slice(),
          fonts,
          zoom,
          resolution,
          version,
        }
      : undefined
  }
}

function copyUnchanged(layout: CellTextLayout, last: ShapedText): void {
  const { codePoints, widths, layoutWidths, glyphs } = layout
  const most = Math.min(codePoints.length, last.codePoints.length)
  let start = 0
  while (start < most && codePoints[start] === last.codePoints[start]) start++
  while (start > 0 && !isBlank(codePoints[start - 1]!)) start--
  const shift = codePoints.length - last.codePoints.length
  let end = codePoints.length
  while (end > start && end - shift > start && codePoints[end - 1] === last.codePoints[end - 1 - shift]) end--
  while (end < codePoints.length && !isBlank(codePoints[end]!)) end++
  for (let index = 0; index < codePoints.length; index++) {
    if (index === start) index = end
    if (index === codePoints.length) break
    const from = index < start ? index : index - shift
    widths[index] = last.widths[from]!
    layoutWidths[index] = last.layoutWidths[from]!
    glyphs[index] = last.glyphs[from]!
  }
  shapeSpan(layout, start, end, new Uint8Array(codePoints.length))
}
