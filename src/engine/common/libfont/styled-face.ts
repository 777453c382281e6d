import type { ModuleFace } from './font-engine/font-module'
import {
  emboldenOutline,
  outlineBox,
  transformOutline,
  type GlyphOutline,
  type OutlineBox,
} from './font-engine/glyph-outline'
import type { FontStyle } from './font-types'
import { getMetricsMode, readFaceMetrics, type FaceMetrics, type MetricsMode } from './face-metrics'

/** What is drawn into the regular shapes because the family has no file of that style. */
export interface SyntheticStyle {
  readonly bold: boolean
  readonly italic: boolean
}

/** By how much synthetic bold thickens strokes and widens advances, as a part of the em. */
const boldStrength = 1 / 24
const italicSlope = 0.2126

/** A family in one style, without a size; lengths are in font units. All renderers share it. */
export class StyledFace {
  /** The name and style under which the registry gives this face again. */
  readonly family: string
  readonly style: FontStyle
  readonly module: ModuleFace
  readonly synthetic: SyntheticStyle
  private readonly boxes = new Map<number, OutlineBox | undefined>()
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

  /** The width that a glyph of the plain width takes; marks without a width stay without one. */
  widen(advance: number): number {
    return this.synthetic.bold && advance > 0 ? advance + this.unitsPerEm * boldStrength : advance
  }

  advance(glyph: number): number {
    return this.widen(this.module.advance(glyph))
  }

  outline(glyph: number): GlyphOutline {
    let outline = this.module.outline(glyph)
    if (this.synthetic.bold) outline = emboldenOutline(outline, this.unitsPerEm * boldStrength)
    if (this.synthetic.italic) outline = transformOutline(outline, { xx: 1, xy: italicSlope, yx: 0, yy: 1 })
    return outline
  }

  /** What a glyph covers; undefined for one without ink. */
  box(glyph: number): OutlineBox | undefined {
    if (!this.boxes.has(glyph)) {
      const outline = this.outline(glyph)
      this.boxes.set(glyph, outline.points.length > 0 ? outlineBox(outline) : undefined)
    }
    return this.boxes.get(glyph)
  }
}
