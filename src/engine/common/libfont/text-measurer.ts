import { findGlyph } from './fallback-runs'
import { fontRegistry } from './font-registry'
import { mapFontName } from './font-selector'
import {
  NoGrapheme,
  type FontRecord,
  type FontSlot,
  type FontStyle,
  type GlyphBox,
  type ShapedText,
  type ShapingOptions,
  type TextFonts,
  type TextMeasurer,
} from './font-types'
import { fontsVersion } from './fonts-version'
import { openStyle } from './open-face'
import { shapeText } from './run-shaper'
import { fontOfSlot, styleOf } from './slot-fonts'
import type { StyledFace } from './styled-face'
import { remapSymbolChar, type SymbolRemapping } from './symbol-fonts'

const millimetresPerPoint = 25.4 / 72

/** Advances in millimetres for each point of font size; the first characters, which most texts use, stand in an array. */
interface CharacterWidths {
  readonly version: number
  readonly common: Float64Array
  readonly others: Map<number, number>
}

const commonCount = 0x250
const widthsOfFaces = new WeakMap<StyledFace, CharacterWidths>()

/** Lengths as parts of the em, for the time before any font has come. */
const unknownFont = { width: 0.5, ascent: 0.9, descent: 0.3 }

export class FontTextMeasurer implements TextMeasurer {
  private props: TextFonts = {}
  private name = ''
  private style: FontStyle = 0
  private size = 10
  private version = -1
  private face: StyledFace | undefined
  private remapping: SymbolRemapping | undefined
  private widths: CharacterWidths | undefined

  setFont(font: Readonly<FontRecord>): void {
    const style = styleOf(font)
    this.size = font.size
    if (font.name === this.name && style === this.style && this.version === fontsVersion()) return
    this.name = font.name
    this.style = style
    this.openFace()
  }

  setTextProps(props: TextFonts): void {
    this.props = props
  }

  setFontSlot(slot: FontSlot, scale?: number): void {
    this.setFont(fontOfSlot(this.props, slot, scale))
  }

  getHeight(): number {
    const { ascent, descent } = unknownFont
    return this.face ? this.fromUnits(this.face, this.face.metrics.height) : this.fromEm(ascent + descent)
  }

  getAscent(): number {
    return this.face ? this.fromUnits(this.face, this.face.metrics.ascender) : this.fromEm(unknownFont.ascent)
  }

  getDescent(): number {
    return this.face ? this.fromUnits(this.face, -this.face.metrics.descender) : this.fromEm(unknownFont.descent)
  }

  measureCodePoint(codePoint: number): number {
    if (this.version !== fontsVersion()) this.openFace()
    const { widths } = this
    if (!widths) return this.fromEm(unknownFont.width)
    const character = this.remapping ? remapSymbolChar(codePoint, this.remapping) : codePoint
    let width = character < commonCount ? widths.common[character]! : (widths.others.get(character) ?? NaN)
    if (width !== width) {
      const { face, glyph } = findGlyph(this.face!, character)
      width = (face.advance(glyph) / face.unitsPerEm) * millimetresPerPoint
      if (character < commonCount) widths.common[character] = width
      else widths.others.set(character, width)
    }
    return width * this.size
  }

  getGlyphBox(codePoint: number): GlyphBox | undefined {
    if (!this.face) return undefined
    const { face, glyph } = findGlyph(this.face, this.remap(codePoint))
    const box = face.box(glyph)
    return (
      box && {
        left: this.fromUnits(face, box.left),
        top: this.fromUnits(face, -box.top),
        right: this.fromUnits(face, box.right),
        bottom: this.fromUnits(face, -box.bottom),
      }
    )
  }

  shape(codePoints: readonly number[], options?: ShapingOptions): ShapedText {
    if (this.version !== fontsVersion()) this.openFace()
    if (this.face)
      return shapeText(this.remapping ? codePoints.map(code => this.remap(code)) : codePoints, this.face, options)
    const advance = unknownFont.width * millimetresPerPoint
    const clusters = codePoints.map(() => ({ grapheme: NoGrapheme, advance, codePoints: 1 }))
    return { clusters, direction: options?.direction ?? 'ltr' }
  }

  private openFace(): void {
    const mapping = mapFontName(this.name, this.style)
    this.remapping = mapping?.remapping
    // Until the file has come, another font is nearer to the truth than none.
    this.face = (mapping && openStyle(mapping.family, this.style)) ?? findLoadedFace(this.style)
    this.widths = this.face && widthsOf(this.face)
    this.version = fontsVersion()
  }

  private remap(codePoint: number): number {
    return this.remapping ? remapSymbolChar(codePoint, this.remapping) : codePoint
  }

  private fromUnits(face: StyledFace, length: number): number {
    return this.fromEm(length / face.unitsPerEm)
  }

  private fromEm(length: number): number {
    return length * this.size * millimetresPerPoint
  }
}

function findLoadedFace(style: FontStyle): StyledFace | undefined {
  for (const family of fontRegistry.families) {
    const face = family.openStyle(style)
    if (face) return face
  }
  return undefined
}

function widthsOf(face: StyledFace): CharacterWidths {
  let widths = widthsOfFaces.get(face)
  if (widths?.version !== fontsVersion()) {
    widths = { version: fontsVersion(), common: new Float64Array(commonCount).fill(NaN), others: new Map() }
    widthsOfFaces.set(face, widths)
  }
  return widths
}
