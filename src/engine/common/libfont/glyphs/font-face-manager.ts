import { codePointsOf } from '../../base/code-points'
import { GlyphString, layoutGlyphString, type PlacedGlyph } from './glyph-layout'
import { identityTransform, LoadedFontFace, type TextTransform } from './loaded-font-face'
import type { StyledFace } from '../styled-face'

/** Current font of one renderer, and the text that was laid out last. */
export class FontFaceManager {
  /** Undefined if nothing can be drawn with the current font. */
  face: LoadedFontFace | undefined
  readonly string = new GlyphString()
  private readonly faces = new WeakMap<StyledFace, LoadedFontFace>()
  private next = 0

  /** Makes a face the current one. Without a face nothing is drawn. */
  useFace(face: StyledFace | undefined): LoadedFontFace | undefined {
    let loaded = face && this.faces.get(face)
    if (face && !loaded) {
      loaded = new LoadedFontFace(face)
      this.faces.set(face, loaded)
    }
    this.face = loaded
    return loaded
  }

  /** Sets the transform for the shapes, advances and positions of glyphs. */
  setTextTransform(transform: TextTransform = identityTransform): void {
    this.string.transform = transform
    this.face?.setTransform(transform)
  }

  /** Lays out one character with its pen at (x, y) in pixels. Returns x of the next character. */
  layoutChar(codePoint: number, x: number, y: number): number {
    return this.layout([codePoint], x, y, false)
  }

  /** Lays out one glyph of the current face, given by its index. Returns x of the next glyph. */
  layoutGlyphIndex(glyph: number, x: number, y: number): number {
    return this.layout([glyph], x, y, true)
  }

  /** Lays out a text, whose glyphs `nextGlyph` then returns. Returns x of the next character. */
  layoutText(text: string, x: number, y: number): number {
    return this.layout(codePointsOf(text), x, y, false)
  }

  /** Returns the glyphs that were laid out last, one with each call, and then undefined. */
  nextGlyph(): PlacedGlyph | undefined {
    return this.string.glyphs[this.next++]
  }

  private layout(codes: readonly number[], x: number, y: number, codesAreGlyphs: boolean): number {
    const { face, string } = this
    string.codes = codes
    string.originX = x
    string.originY = y
    this.next = 0
    if (!face) {
      string.glyphs = []
      return x
    }
    face.codesAreGlyphs = codesAreGlyphs
    layoutGlyphString(face, string, { withBitmaps: true })
    return string.endX
  }
}
