import { findFace } from '../fallback-runs'
import { traceOutline, transformOutline, type OutlineMatrix, type PathPen } from '../font-engine/glyph-outline'
import { rasterizeOutline } from '../font-engine/glyph-raster'
import { fontsVersion } from '../fonts-version'
import { GlyphBitmap, type PixelRect } from './glyph-bitmap'
import type { StyledFace } from '../styled-face'

/** Scale x, shear y, shear x, scale y, offset x and offset y, with y downwards. */
export type TextTransform = readonly [number, number, number, number, number, number]

export const identityTransform: TextTransform = [1, 0, 0, 1, 0, 0]

/**
 * Metrics in pixels before the text transform. Bearings are the distances from the pen to the left and upper edge of
 * the ink.
 */
interface GlyphMetrics {
  readonly width: number
  readonly height: number
  readonly bearingX: number
  readonly bearingY: number
  readonly advance: number
  readonly verticalBearingX: number
  readonly verticalBearingY: number
  readonly verticalAdvance: number
}

/** Properties of one character in a face at its current size. */
export interface GlyphInfo {
  /** Glyph index in `face`. */
  readonly glyph: number
  /** Face that shows the character. */
  readonly face: StyledFace
  /** Whether no face has the character, the requested face has it, or a fallback face shows it. */
  readonly state: 'absent' | 'own' | 'fallback'
  readonly metrics: GlyphMetrics
  /** Area that the ink covers, in pixels from the pen. */
  readonly box: PixelRect
  /** Picture of the glyph. Undefined until it is requested, and for glyphs that are too large or missing. */
  bitmap: GlyphBitmap | undefined
  hasBitmap: boolean
}

/** Glyphs of one face at one size, resolution and transform. */
interface SizedGlyphs {
  version: number
  readonly byCodePoint: Map<number, GlyphInfo>
  readonly byGlyph: Map<number, GlyphInfo>
}

/**
 * Number of sizes for which a face keeps its glyphs. Zooming with the fingers passes through many sizes that are never
 * used again.
 */
const maxSizes = 24
const glyphsOfFaces = new WeakMap<StyledFace, Map<string, SizedGlyphs>>()

const smallestSize = 0.01
const largestSize = 10000

/** Face at the size, resolution and transform that a renderer has set. */
export class LoadedFontFace {
  readonly face: StyledFace
  /** Space that is added after every glyph, in pixels. */
  characterSpacing = 0
  useKerning = false
  /** Whether the codes passed to `getGlyph` are glyph indexes instead of code points. */
  codesAreGlyphs = false
  private size = 10
  private dpiX = 96
  private dpiY = 96
  private transform: TextTransform = identityTransform
  private glyphs: SizedGlyphs | undefined

  constructor(face: StyledFace) {
    this.face = face
  }

  /** Sets the size in points, and the resolution. */
  setSize(size: number, dpiX: number, dpiY: number): void {
    const inRange = Math.min(Math.max(size, smallestSize), largestSize) || smallestSize
    if (inRange === this.size && dpiX === this.dpiX && dpiY === this.dpiY) return
    this.size = inRange
    this.dpiX = dpiX
    this.dpiY = dpiY
    this.glyphs = undefined
  }

  /** Sets the transform for the shapes of glyphs. Its offsets are ignored, because the layout determines positions. */
  setTransform(transform: TextTransform): void {
    if (transform.every((value, index) => index > 3 || value === this.transform[index])) return
    this.transform = transform
    this.glyphs = undefined
  }

  getGlyph(code: number, options: { withBitmap: boolean }): GlyphInfo {
    const glyphs = (this.glyphs ??= this.findGlyphs())
    if (glyphs.version !== fontsVersion()) {
      // Characters that were missing or shown with a fallback face may now be shown with another one.
      for (const [known, { state }] of glyphs.byCodePoint) if (state !== 'own') glyphs.byCodePoint.delete(known)
      glyphs.version = fontsVersion()
    }
    const cache = this.codesAreGlyphs ? glyphs.byGlyph : glyphs.byCodePoint
    let info = cache.get(code)
    if (!info) {
      info = this.describe(code)
      cache.set(code, info)
    }
    if (options.withBitmap && !info.hasBitmap) {
      info.bitmap = info.state === 'absent' ? undefined : makeBitmap(info, this.matrix(info.face))
      info.hasBitmap = true
    }
    return info
  }

  /** Returns the change of the distance between two neighbouring glyphs, in pixels, or 0 if their faces differ. */
  kerning(left: GlyphInfo, right: GlyphInfo): number {
    return left.face === right.face ? left.face.module.kerning(left.glyph, right.glyph) * this.scaleX(left.face) : 0
  }

  /** Traces a glyph that is too large for a bitmap, with its pen at (x, y) in pixels. */
  traceGlyph({ face, glyph }: GlyphInfo, pen: PathPen, x: number, y: number): void {
    traceOutline(transformOutline(face.outline(glyph), this.matrix(face)), pen, x, y, 1)
  }

  private findGlyphs(): SizedGlyphs {
    let sizes = glyphsOfFaces.get(this.face)
    if (!sizes) glyphsOfFaces.set(this.face, (sizes = new Map()))
    const key = [this.size, this.dpiX, this.dpiY, ...this.transform.slice(0, 4)].join()
    const glyphs = sizes.get(key) ?? { version: fontsVersion(), byCodePoint: new Map(), byGlyph: new Map() }
    // The size that was used last is moved to the end, because the first one is removed when there are too many.
    sizes.delete(key)
    sizes.set(key, glyphs)
    if (sizes.size > maxSizes) sizes.delete(sizes.keys().next().value!)
    return glyphs
  }

  private describe(code: number): GlyphInfo {
    const face = this.codesAreGlyphs ? this.face : findFace(this.face, code)
    const glyph = this.codesAreGlyphs ? code : face.glyphIndex(code)
    const scaleX = this.scaleX(face)
    const scaleY = this.scaleY(face)
    const advance = face.advance(glyph) * scaleX
    const ink = glyph > 0 ? face.box(glyph) : undefined
    const box = ink
      ? { left: ink.left * scaleX, top: -ink.top * scaleY, right: ink.right * scaleX, bottom: -ink.bottom * scaleY }
      : emptyBox
    const height = box.bottom - box.top
    const verticalAdvance = face.metrics.height * scaleY
    return {
      glyph,
      face,
      state: glyph === 0 ? 'absent' : face === this.face ? 'own' : 'fallback',
      metrics: {
        width: box.right - box.left,
        height,
        bearingX: box.left,
        bearingY: -box.top,
        advance,
        verticalBearingX: box.left - advance / 2,
        verticalBearingY: (verticalAdvance - height) / 2,
        verticalAdvance,
      },
      box,
      bitmap: undefined,
      hasBitmap: false,
    }
  }

  private scaleX(face: StyledFace): number {
    return (this.size * this.dpiX) / 72 / face.unitsPerEm
  }

  private scaleY(face: StyledFace): number {
    return (this.size * this.dpiY) / 72 / face.unitsPerEm
  }

  /** Returns the matrix from the font units of a face to pixels, with y upwards on both sides. */
  private matrix(face: StyledFace): OutlineMatrix {
    const [scaleX, shearY, shearX, scaleY] = this.transform
    const x = this.scaleX(face)
    const y = this.scaleY(face)
    return { xx: scaleX * x, xy: -shearX * y, yx: -shearY * x, yy: scaleY * y }
  }
}

function makeBitmap({ face, glyph }: GlyphInfo, matrix: OutlineMatrix): GlyphBitmap | undefined {
  const rasterize = () => rasterizeOutline(face.outline(glyph), matrix)
  const raster = rasterize()
  return raster && new GlyphBitmap(raster, rasterize)
}

const emptyBox: PixelRect = { left: 0, top: 0, right: 0, bottom: 0 }
