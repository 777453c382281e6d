import { codePointsOf } from '../../../common/base/code-points'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { findFace } from '../../../common/libfont/fallback-runs'
import { mapFontName } from '../../../common/libfont/selection/font-selector'
import { FontSlot, type FontRecord, type GraphemeId } from '../../../common/libfont/font-types'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { openStyle } from '../../../common/libfont/open-face'
import { fontOfSlot, styleOf } from '../../../common/libfont/slot-fonts'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { findSymbolFont, remapSymbolChar } from '../../../common/libfont/selection/symbol-fonts'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { fontSlotOf, fontSlotRule } from '../props/font-slot'
import type { CRunProps } from '../props/run-props'

/** A piece of a marker: a number's text, or characters of the marker itself. */
export interface MarkerPiece {
  readonly text: string
  readonly isNumber: boolean
}

/** What stands in front of a paragraph, ready to be drawn. Lengths are in millimetres. */
export interface ShapedMarker {
  readonly width: number
  readonly ascent: number
  readonly clusters: readonly MarkerCluster[]
}

interface MarkerCluster {
  readonly grapheme: GraphemeId
  /** From the marker's left end. */
  readonly x: number
  /** In points. */
  readonly size: number
}

/** What drawing a marker asks of a renderer. */
export type MarkerRenderer = Pick<RendererBase, 'setFontByName' | 'fillGlyph' | 'drawImage'>

/** Markers have their own, so that a paragraph which is being measured keeps its font. */
const measurer = new FontTextMeasurer()

/** The fonts of the properties have names, not references to a theme. Their sizes are multiplied by `scale`. */
export function shapeMarker(props: Readonly<CRunProps>, pieces: readonly MarkerPiece[], scale = 1): ShapedMarker {
  const slots = fontSlotRule(props)
  const clusters: MarkerCluster[] = []
  let x = 0
  const add = (codePoints: readonly number[], font: FontRecord): void => {
    measurer.setFont(font)
    for (const { grapheme, advance } of measurer.shape(codePoints).clusters) {
      clusters.push({ grapheme, x, size: font.size })
      x += advance * font.size
    }
  }
  for (const { text, isNumber } of pieces) {
    const codePoints = codePointsOf(text)
    if (isNumber) add(codePoints, fontOfSlot(props, fontSlotOf(codePoints[0] ?? 0, slots), scale))
    else {
      for (const codePoint of codePoints) {
        const font = fontOfSlot(props, fontSlotOf(codePoint, slots), scale)
        add([hasSign(codePoint, font) ? codePoint : plainBullet], font)
      }
    }
  }
  return { width: x, ascent: ascentOf(fontOfSlot(props, FontSlot.Latin, scale)), clusters }
}

/** What stands in for a font of signs is higher than that font: lines with bullets are as high as all others. */
function ascentOf(font: FontRecord): number {
  if (mapFontName(font.name, styleOf(font))?.remapping) return signAscent * font.size * millimetresPerPoint
  measurer.setFont(font)
  return measurer.getAscent()
}

/** Of the font size. */
const signAscent = 0.9

/** In the brush colour, with the left end of its baseline at (x, y). */
export function drawShapedMarker({ clusters }: ShapedMarker, renderer: MarkerRenderer, x: number, y: number): void {
  for (const cluster of clusters) drawGrapheme(cluster.grapheme, renderer, x + cluster.x, y, cluster.size)
}

const plainBullet = 0x2022

/** Bullets are mostly private codes of symbol fonts; elsewhere these are empty boxes. */
function isPrivate(codePoint: number): boolean {
  return codePoint >= 0xe000 && codePoint <= 0xf8ff
}

/** False for a private code that neither the font nor what stands in for it can show. */
function hasSign(codePoint: number, font: FontRecord): boolean {
  if (!isPrivate(codePoint)) return true
  const mapping = mapFontName(font.name, styleOf(font))
  const face = mapping && openStyle(mapping.family, styleOf(font))
  const shown = mapping?.remapping ? remapSymbolChar(codePoint, mapping.remapping) : codePoint
  if (!face) return true
  // What other fonts have at a private code is another sign.
  return (isPrivate(shown) ? face : findFace(face, shown)).has(shown)
}

/** A character of a marker for texts that leave the document, where nobody knows the codes of its fonts. */
interface ReadableSign {
  readonly character: string
  /** In which it was to be written. */
  readonly font: FontRecord
}

export function readableMarker(props: Readonly<CRunProps>, pieces: readonly MarkerPiece[]): readonly ReadableSign[] {
  const slots = fontSlotRule(props)
  return pieces.flatMap(({ text, isNumber }) =>
    codePointsOf(text).map((codePoint, _, all) => {
      const font = fontOfSlot(props, fontSlotOf((isNumber ? all[0] : undefined) ?? codePoint, slots))
      const symbolFont = isNumber ? undefined : findSymbolFont(font.name)
      const sign = symbolFont ? remapSymbolChar(codePoint, symbolFont.remapping()) : codePoint
      return { character: String.fromCodePoint(isPrivate(sign) ? plainBullet : sign), font }
    }),
  )
}

/** The face that shows the sign: another font may stand in for its own. Undefined before any font has come. */
export function shownFace({ character, font }: ReadableSign): StyledFace | undefined {
  const mapping = mapFontName(font.name, styleOf(font))
  const face = mapping && openStyle(mapping.family, styleOf(font))
  return face && findFace(face, character.codePointAt(0) ?? 0)
}
