import type { ModuleFace, ShapedGlyph } from './font-engine/font-module'
import {
  emboldenOutline,
  outlineBox,
  transformOutline,
  type GlyphOutline,
  type OutlineBox,
} from './font-engine/glyph-outline'
import type { FontStyle, ShapingOptions } from './font-types'
import { CommonScript, getScript, InheritedScript, type Script } from './unicode/scripts'
import { getMetricsMode, readFaceMetrics, type FaceMetrics, type MetricsMode } from './face-metrics'

/** Styles that are simulated with the outlines of another style, because the family has no file for them. */
export interface SyntheticStyle {
  readonly bold: boolean
  readonly italic: boolean
}

/**
 * Thickness that synthetic bold adds to strokes, as a part of the em. Glyphs don't get wider, just as digits don't in
 * real bold fonts.
 */
const boldStrength = 1 / 24
const italicSlope = 0.2126

/**
 * Largest number of outlines that are kept. It is enough for the characters of a text, but some scripts have so many
 * glyphs that they would fill the memory.
 */
const mostOutlines = 300

/**
 * Scripts whose letters are written side by side. They have no pair kerning and no optional ligatures unless requested.
 */
const plainScripts: ReadonlySet<Script> = new Set([
  'Latn',
  'Grek',
  'Cyrl',
  'Armn',
  'Geor',
  CommonScript,
  InheritedScript,
])
const plainFeatures = { kern: false, liga: false, clig: false }

/**
 * Returns the script with which a character is shaped. Digits always count as Latin: some Chinese fonts have different
 * digits for Latin text, and the width of a number must not depend on the characters around it.
 */
export function getShapingScript(codePoint: number): Script {
  return codePoint >= 0x30 && codePoint <= 0x39 ? 'Latn' : getScript(codePoint)
}

/** Font family in one style, without a size. Lengths are in font units. All renderers share it. */
export class StyledFace {
  /** Family name. With this name and `style`, the registry returns this face again. */
  readonly family: string
  readonly style: FontStyle
  readonly module: ModuleFace
  readonly synthetic: SyntheticStyle
  private readonly glyphs = new Map<number, number>()
  private readonly boxes = new Map<number, OutlineBox | undefined>()
  /** Outlines of the glyphs that were measured first. They are drawn next, and again at every zoom. */
  private readonly outlines = new Map<number, GlyphOutline>()
  private measured: { mode: MetricsMode; metrics: FaceMetrics } | undefined

  constructor(family: string, style: FontStyle, module: ModuleFace, synthetic: SyntheticStyle) {
    this.family = family
    this.style = style
    this.module = module
    this.synthetic = synthetic
  }

  get unitsPerEm(): number {
    return this.module.unitsPerEm
  }

  get metrics(): FaceMetrics {
    const mode = getMetricsMode()
    if (this.measured?.mode !== mode) this.measured = { mode, metrics: readFaceMetrics(this.module, mode) }
    return this.measured.metrics
  }

  has(codePoint: number): boolean {
    return this.module.glyphIndex(codePoint) > 0
  }

  /** Returns the glyph for a character on its own, or 0 if the face lacks it. */
  glyphIndex(codePoint: number): number {
    let glyph = this.glyphs.get(codePoint)
    if (glyph === undefined) {
      glyph = this.findGlyph(codePoint)
      this.glyphs.set(codePoint, glyph)
    }
    return glyph
  }

  private findGlyph(codePoint: number): number {
    const glyph = this.module.glyphIndex(codePoint)
    if (glyph === 0) return 0
    const shaped = this.shape([codePoint], { script: getShapingScript(codePoint), direction: 'ltr' })
    return shaped.length === 1 ? shaped[0]!.glyph : glyph
  }

  /** Shapes a run of one script, with the default features of that script. */
  shape(codePoints: readonly number[], options: ShapingOptions & { script: Script }): ShapedGlyph[] {
    const defaults = plainScripts.has(options.script) ? plainFeatures : undefined
    return this.module.shape(codePoints, { ...options, features: { ...defaults, ...options.features } })
  }

  advance(glyph: number): number {
    return this.module.advance(glyph)
  }

  outline(glyph: number): GlyphOutline {
    return this.outlines.get(glyph) ?? this.readOutline(glyph)
  }

  private readOutline(glyph: number): GlyphOutline {
    let outline = this.module.outline(glyph)
    if (this.synthetic.bold) outline = emboldenOutline(outline, this.unitsPerEm * boldStrength)
    if (this.synthetic.italic) outline = transformOutline(outline, { xx: 1, xy: italicSlope, yx: 0, yy: 1 })
    return outline
  }

  /** Returns the area that a glyph covers, or undefined if it has no ink. */
  box(glyph: number): OutlineBox | undefined {
    if (!this.boxes.has(glyph)) {
      const outline = this.readOutline(glyph)
      if (this.outlines.size < mostOutlines) this.outlines.set(glyph, outline)
      this.boxes.set(glyph, outline.points.length > 0 ? outlineBox(outline) : undefined)
    }
    return this.boxes.get(glyph)
  }
}
