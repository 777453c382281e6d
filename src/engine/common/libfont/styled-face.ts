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

/** What is drawn into the regular shapes because the family has no file of that style. */
export interface SyntheticStyle {
  readonly bold: boolean
  readonly italic: boolean
}

/** By how much synthetic bold thickens strokes, as a part of the em. In real bold fonts, digits are no wider either. */
const boldStrength = 1 / 24
const italicSlope = 0.2126

/** Enough for the letters and signs of a text; those of some scripts would fill the memory. */
const mostOutlines = 300

/** Scripts whose letters stand side by side. They go without pair kerning and optional ligatures unless asked. */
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
 * The script that a character is shaped in. Digits are Latin wherever they stand: some Chinese fonts have others for
 * Latin text, and the width of a number must not hang on its neighbours.
 */
export function getShapingScript(codePoint: number): Script {
  return codePoint >= 0x30 && codePoint <= 0x39 ? 'Latn' : getScript(codePoint)
}

/** A family in one style, without a size; lengths are in font units. All renderers share it. */
export class StyledFace {
  /** The name and style under which the registry gives this face again. */
  readonly family: string
  readonly style: FontStyle
  readonly module: ModuleFace
  readonly synthetic: SyntheticStyle
  private readonly glyphs = new Map<number, number>()
  private readonly boxes = new Map<number, OutlineBox | undefined>()
  /** Of the glyphs that were measured first: they are drawn next, and again at every zoom. */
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

  /** The glyph that a character shows when it stands alone; 0 when the face lacks it. */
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

  /** Shapes one run of one script, with the features that text of the script has by default. */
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

  /** What a glyph covers; undefined for one without ink. */
  box(glyph: number): OutlineBox | undefined {
    if (!this.boxes.has(glyph)) {
      const outline = this.readOutline(glyph)
      if (this.outlines.size < mostOutlines) this.outlines.set(glyph, outline)
      this.boxes.set(glyph, outline.points.length > 0 ? outlineBox(outline) : undefined)
    }
    return this.boxes.get(glyph)
  }
}
