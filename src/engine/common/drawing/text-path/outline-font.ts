import { codePointsOf } from '../../base/code-points'
import { millimetresPerPoint } from '../../base/constants/units'
import { traceOutline } from '../../libfont/font-engine/glyph-outline'
import { FontStyle } from '../../libfont/font-types'
import { drawClusters } from '../../libfont/graphemes'
import { openStyle } from '../../libfont/open-face'
import { mapFontName } from '../../libfont/selection/font-selector'
import type { StyledFace } from '../../libfont/styled-face'
import { FontTextMeasurer } from '../../libfont/text-measurer'
import type { PathNumbers } from '../geometry/path-numbers'
import { PathRecording } from './path-recording'

/** Provides the glyphs of a font as outlines. Each is traced only once. */
export class OutlineFont {
  private readonly measurer = new FontTextMeasurer()
  private face: StyledFace | undefined = undefined
  private size = 0
  private readonly knownGlyphs = new Map<string, Map<number, PathNumbers>>()
  private glyphs = new Map<number, PathNumbers>()

  /** Selects the font. `size` is in points. */
  set(name: string, size: number, style: FontStyle): void {
    const family = mapFontName(name, style)?.family
    const key = `${family?.name} ${style} ${size}`
    this.face = family && openStyle(family, style)
    this.size = size
    this.measurer.setFont({
      name,
      size,
      bold: (style & FontStyle.Bold) !== 0,
      italic: (style & FontStyle.Italic) !== 0,
    })
    let glyphs = this.knownGlyphs.get(key)
    if (!glyphs) this.knownGlyphs.set(key, (glyphs = new Map()))
    this.glyphs = glyphs
  }

  /** Passes the glyphs of a text to `renderer`, with other fonts for glyphs that this one lacks. */
  drawText(text: string, renderer: Parameters<typeof drawClusters>[1], x: number, y: number): void {
    drawClusters(this.measurer.shape(codePointsOf(text)).clusters, renderer, x, y, this.size)
  }

  /**
   * Returns the outline of a glyph, in mm from its origin on the baseline, or undefined if the glyph is blank or the
   * font isn't loaded.
   */
  outline(glyph: number): PathNumbers | undefined {
    const { face, size, glyphs } = this
    if (!face) return undefined
    let numbers = glyphs.get(glyph)
    if (!numbers) {
      const traced = new PathRecording()
      traceOutline(face.outline(glyph), traced, 0, 0, (size * millimetresPerPoint) / face.unitsPerEm)
      glyphs.set(glyph, (numbers = traced.numbers))
    }
    return numbers.length > 0 ? numbers : undefined
  }
}
