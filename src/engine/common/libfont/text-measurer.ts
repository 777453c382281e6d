/*
 * Measures and shapes text in the current font. Setting a font only records its name, style and
 * size; the next measurement opens it, and the result is kept until the name, the style or the
 * fonts version changes. Widths are stored per point of size and multiplied at the end, so
 * measurers of different sizes share them through the face. Without a loaded face, fixed parts of
 * the em are used instead.
 */
import { millimetresPerPoint } from '../base/constants/units'
import type { FaceMetrics } from './face-metrics'
import { findFace } from './fallback-runs'
import { fontRegistry } from './font-registry'
import { mapFontName } from './selection/font-selector'
import {
  FontStyle,
  NoGrapheme,
  type FontRecord,
  type FontSlot,
  type GlyphBox,
  type ShapedText,
  type ShapingOptions,
  type TextFonts,
  type TextMeasurer,
} from './font-types'
import { fontsVersion } from './fonts-version'
import { clustersWidth } from './graphemes'
import { openStyle } from './open-face'
import { shapeText } from './run-shaper'
import { fontOfSlot, styleOf } from './slot-fonts'
import type { StyledFace } from './styled-face'
import { remapSymbolChar, type SymbolRemapping } from './selection/symbol-fonts'

/** Character widths of a face, in mm per point of font size. NaN means not measured yet. */
interface CharacterWidths {
  /**
   * Fonts version at creation. `widthsOf` replaces the widths when it is outdated.
   */
  readonly version: number
  /** Widths of the first `commonCount` characters, which most texts use. */
  readonly common: Float64Array
  /**
   * Keyed, like `common`, by the character after symbol remapping.
   */
  readonly others: Map<number, number>
}

/**
 * Covers the Latin blocks up to Latin Extended-B, 592 characters.
 */
const commonCount = 0x250
/**
 * Held weakly, so that the widths can go when their face does.
 */
const widthsOfFaces = new WeakMap<StyledFace, CharacterWidths>()

/** Character width, as a part of the em, that is used before any font is loaded. */
const unknownWidth = 0.5
/** Line metrics, as parts of the em, that are used before any font is loaded. */
const unknownLines: FaceMetrics = { ascender: 0.9, descender: -0.3, height: 1.2 }

export class FontTextMeasurer implements TextMeasurer {
  private props: TextFonts = {}
  private name = ''
  private style: FontStyle = FontStyle.Regular
  private size = 10
  private opened: OpenedFont | undefined

  setFont(font: Readonly<FontRecord>): void {
    const style = styleOf(font)
    this.size = font.size
    // A change of size alone keeps the opened font, as nothing in it depends on the size.
    if (font.name === this.name && style === this.style) return
    this.name = font.name
    this.style = style
    this.opened = undefined
  }

  setTextProps(props: TextFonts): void {
    this.props = props
  }

  /**
   * Uses the properties of the last `setTextProps` call; later properties have no effect until a
   * slot is set again.
   */
  setFontSlot(slot: FontSlot, scale?: number): void {
    this.setFont(fontOfSlot(this.props, slot, scale))
  }

  getHeight(): number {
    return this.fromUnits(this.open().lines.height)
  }

  getAscent(): number {
    return this.fromUnits(this.open().lines.ascender)
  }

  getDescent(): number {
    // Descenders are negative in the metrics, but the result is a positive distance.
    return this.fromUnits(-this.open().lines.descender)
  }

  measureCodePoint(codePoint: number): number {
    const { widths, remapping } = this.open()
    const character = remapping ? remapSymbolChar(codePoint, remapping) : codePoint
    let width = character < commonCount ? widths.common[character]! : (widths.others.get(character) ?? NaN)
    if (Number.isNaN(width)) {
      // `shape` does the remapping itself, so it needs the original code. Remapped twice, 0xD2 of
      // the Symbol font would become ® (U+00AE) and then →.
      width = clustersWidth(this.shape([codePoint]).clusters)
      if (character < commonCount) widths.common[character] = width
      else widths.others.set(character, width)
    }
    return width * this.size
  }

  getGlyphBox(codePoint: number): GlyphBox | undefined {
    const { face: base, remapping } = this.open()
    if (!base) return undefined
    const character = remapping ? remapSymbolChar(codePoint, remapping) : codePoint
    const face = findFace(base, character)
    const box = face.box(face.glyphIndex(character))
    // The fallback face that has the character may have a different em from `base`, so its own
    // units count.
    const unit = (this.size * millimetresPerPoint) / face.unitsPerEm
    return box && { left: box.left * unit, top: -box.top * unit, right: box.right * unit, bottom: -box.bottom * unit }
  }

  shape(codePoints: readonly number[], options?: ShapingOptions): ShapedText {
    const { face, remapping } = this.open()
    if (face)
      return shapeText(remapping ? codePoints.map(code => remapSymbolChar(code, remapping)) : codePoints, face, options)
    // Per point of size, like the advances of a shaped text, so the caller applies the size.
    const advance = unknownWidth * millimetresPerPoint
    const clusters = codePoints.map(() => ({ grapheme: NoGrapheme, advance, codePoints: 1 }))
    return { clusters, direction: options?.direction ?? 'ltr' }
  }

  /** Returns the current font. It is opened again if the fonts have changed. */
  private open(): OpenedFont {
    // Also true before the first opening, when the version is undefined.
    if (this.opened?.version !== fontsVersion()) this.opened = openFont(this.name, this.style)
    return this.opened
  }

  private fromUnits(length: number): number {
    return (length / this.open().unitsPerEm) * this.size * millimetresPerPoint
  }
}

interface OpenedFont {
  readonly version: number
  /** Undefined before any font is loaded. */
  readonly face: StyledFace | undefined
  readonly remapping: SymbolRemapping | undefined
  readonly widths: CharacterWidths
  readonly lines: FaceMetrics
  /** Number of units of `lines` in the em. */
  readonly unitsPerEm: number
}

function openFont(name: string, style: FontStyle): OpenedFont {
  const mapping = mapFontName(name, style)
  // Until the file is loaded, another font gives better measurements than none.
  const face = (mapping && openStyle(mapping.family, style)) ?? findLoadedFace(style)
  // Lines from the mapping are parts of the em, so their em is 1; those of a face are in its font
  // units.
  const [lines, unitsPerEm] = mapping?.lines
    ? [mapping.lines, 1]
    : [face?.metrics ?? unknownLines, face?.unitsPerEm ?? 1]
  return {
    version: fontsVersion(),
    face,
    remapping: mapping?.remapping,
    widths: face ? widthsOf(face) : createWidths(),
    lines,
    unitsPerEm,
  }
}

function findLoadedFace(style: FontStyle): StyledFace | undefined {
  // The first family with a loaded face for the style wins.
  for (const family of fontRegistry.families) {
    const face = family.findLoadedStyle(style)
    if (face) return face
  }
  return undefined
}

function widthsOf(face: StyledFace): CharacterWidths {
  let widths = widthsOfFaces.get(face)
  if (widths?.version !== fontsVersion()) {
    widths = createWidths()
    widthsOfFaces.set(face, widths)
  }
  return widths
}

function createWidths(): CharacterWidths {
  // A new array holds zeros, but 0 is a valid width, for example of a soft hyphen. NaN keeps "not
  // measured" apart from it.
  return { version: fontsVersion(), common: new Float64Array(commonCount).fill(NaN), others: new Map() }
}
