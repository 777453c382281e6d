import { identityTransform, type GlyphInfo, type LoadedFontFace, type TextTransform } from './loaded-font-face'

export interface PlacedGlyph {
  readonly code: number
  readonly info: GlyphInfo
  /** x of the pen, in pixels from the string's origin. */
  readonly x: number
  /** y of the pen, in pixels from the string's origin. */
  readonly y: number
}

/** Line of characters or glyph indexes, laid out in pixels. */
export class GlyphString {
  codes: readonly number[] = []
  originX = 0
  originY = 0
  transform: TextTransform = identityTransform
  glyphs: PlacedGlyph[] = []
  /** x of the next glyph, before the transform. */
  endX = 0
  /** y of the next glyph, before the transform. */
  endY = 0
}

/** Places all glyphs of a string one after the other. */
export function layoutGlyphString(face: LoadedFontFace, string: GlyphString, options: { withBitmaps: boolean }): void {
  string.glyphs = []
  let pen = 0
  let previous: GlyphInfo | undefined
  for (const code of string.codes) {
    const info = face.getGlyph(code, { withBitmap: options.withBitmaps })
    if (info.state === 'absent') {
      string.glyphs.push({ code, info, x: pen, y: 0 })
      previous = undefined
    } else {
      if (face.useKerning && previous?.state === info.state) pen += face.kerning(previous, info)
      string.glyphs.push({ code, info, ...place(string, pen) })
      previous = info
    }
    pen += info.metrics.advance + face.characterSpacing
  }
  string.endX = string.originX + pen
  string.endY = string.originY
}

function place({ originX, originY, transform }: GlyphString, pen: number): { x: number; y: number } {
  const [scaleX, shearY, shearX, scaleY, offsetX, offsetY] = transform
  const x = originX + pen
  return {
    x: offsetX + x * scaleX + originY * shearX - originX,
    y: offsetY + x * shearY + originY * scaleY - originY,
  }
}
