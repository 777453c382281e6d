import { codePointsOf } from '../../../common/base/code-points'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { getMirroredCodePoint, resolveBidi, visualOrder } from '../../../common/libfont/bidi-queue'
import { findFace } from '../../../common/libfont/fallback-runs'
import { mapFontName } from '../../../common/libfont/selection/font-selector'
import { FontSlot, type FontRecord, type GraphemeId, type TextDirection } from '../../../common/libfont/font-types'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { openStyle } from '../../../common/libfont/open-face'
import { fontOfSlot, styleOf } from '../../../common/libfont/slot-fonts'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { findSymbolFont, remapSymbolChar } from '../../../common/libfont/selection/symbol-fonts'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { fontSlotOf, fontSlotRule } from '../props/font-slot'
import type { CRunProps } from '../props/run-props'

/** A part of a marker: the text of a number, or other characters. */
export interface MarkerPiece {
  readonly text: string
  readonly isNumber: boolean
}

/** The number or bullet before a paragraph, ready to be drawn. Lengths are in mm. */
export interface ShapedMarker {
  readonly width: number
  readonly ascent: number
  readonly clusters: readonly MarkerCluster[]
}

interface MarkerCluster {
  readonly grapheme: GraphemeId
  /** Distance from the marker's left end. */
  readonly x: number
  /** Font size in points. */
  readonly size: number
}

/** The parts of a renderer that are needed for drawing a marker. */
export type MarkerRenderer = Pick<RendererBase, 'setFontByName' | 'fillGlyph' | 'drawImage'>

/** A separate measurer for markers, so that a paragraph that is being measured keeps its font. */
const measurer = new FontTextMeasurer()

interface MarkerOptions {
  /** Factor for the font sizes. */
  readonly scale?: number
  /** Direction of the paragraph. Missing means from left to right. */
  readonly direction?: TextDirection | undefined
  /** Font slot of the whole marker. If missing, each piece has that of its first character. */
  readonly slot?: FontSlot
}

/** Shapes a marker. The fonts in `props` must have names instead of references to a theme. */
export function shapeMarker(
  props: Readonly<CRunProps>,
  pieces: readonly MarkerPiece[],
  { scale = 1, direction = 'ltr', slot }: MarkerOptions = {},
): ShapedMarker {
  const slots = fontSlotRule(props)
  const clusters: MarkerCluster[] = []
  let x = 0
  for (const { codePoints, isNumber, isMirrored } of partsFromLeft(pieces, direction)) {
    const [first = 0] = codePoints
    const font = fontOfSlot(props, slot ?? fontSlotOf(first, slots), scale)
    // Symbol fonts have other signs at the codes of brackets.
    const shown = isMirrored && !findSymbolFont(font.name) ? getMirroredCodePoint(first) : first
    const isSingleSign = !isNumber && codePoints.length === 1
    measurer.setFont(font)
    const shaped = measurer.shape(isSingleSign ? [hasSign(shown, font) ? shown : plainBullet] : codePoints)
    for (const { grapheme, advance } of shaped.clusters) {
      clusters.push({ grapheme, x, size: font.size })
      x += advance * font.size
    }
  }
  measurer.setFont(fontOfSlot(props, FontSlot.Latin, scale))
  return { width: x, ascent: measurer.getAscent(), clusters }
}

/** Arabic letters, and the signs above and below them. */
const joiningLetter = /^(?=[\p{L}\p{M}])[\p{Script=Arabic}\p{Script=Inherited}]/u

/** Characters that are shaped together: a whole number, an Arabic word, or one other character. */
interface MarkerPart {
  readonly codePoints: readonly number[]
  readonly isNumber: boolean
  /** Whether the character is written from right to left, so that brackets open to the other side. */
  readonly isMirrored: boolean
}

/** Returns the parts of a marker from left to right. In text from right to left, "1)" is shown as "(1". */
function partsFromLeft(pieces: readonly MarkerPiece[], direction: TextDirection): readonly MarkerPart[] {
  const parts: Omit<MarkerPart, 'isMirrored'>[] = []
  /** The Arabic word at the end of `parts`, to which the next letter is added. */
  let word: number[] | undefined
  for (const { text, isNumber } of pieces) {
    for (const sign of isNumber ? [text] : text) {
      const codePoints = [...codePointsOf(sign)]
      const isJoined = !isNumber && joiningLetter.test(sign)
      if (isJoined && word) word.push(...codePoints)
      else parts.push({ codePoints, isNumber })
      word = isJoined ? (word ?? codePoints) : undefined
    }
  }
  // The characters of a part have the same direction, so the first one stands for all.
  const firsts = parts.map(({ codePoints: [first = 0] }) => first)
  const { levels } = resolveBidi(firsts, direction)
  return visualOrder(levels).map(index => {
    const part = parts[index]!
    return { ...part, isMirrored: !part.isNumber && levels[index]! % 2 === 1 }
  })
}

/** Draws the marker in the brush colour. The left end of its baseline is at (x, y), in mm. */
export function drawShapedMarker({ clusters }: ShapedMarker, renderer: MarkerRenderer, x: number, y: number): void {
  for (const cluster of clusters) drawGrapheme(cluster.grapheme, renderer, x + cluster.x, y, cluster.size)
}

const plainBullet = 0x2022

/**
 * Whether a character has a private code. Most bullets are private codes of symbol fonts, which other fonts show as
 * empty boxes.
 */
function isPrivate(codePoint: number): boolean {
  return codePoint >= 0xe000 && codePoint <= 0xf8ff
}

/**
 * Whether a character can be shown. Returns false for a private code that neither the font nor its substitute contains.
 */
function hasSign(codePoint: number, font: FontRecord): boolean {
  if (!isPrivate(codePoint)) return true
  const mapping = mapFontName(font.name, styleOf(font))
  const face = mapping && openStyle(mapping.family, styleOf(font))
  const shown = mapping?.remapping ? remapSymbolChar(codePoint, mapping.remapping) : codePoint
  if (!face) return true
  // At a private code, other fonts have a different character.
  return (isPrivate(shown) ? face : findFace(face, shown)).has(shown)
}

/**
 * A character of a marker, for text that leaves the document. Private codes of symbol fonts are replaced, because they
 * are unknown elsewhere.
 */
interface ReadableSign {
  readonly character: string
  /** Font of the character in the marker. */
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

/**
 * Returns the font face that shows the character, which can be a substitute for its own. Returns undefined if no font
 * has been loaded yet.
 */
export function shownFace({ character, font }: ReadableSign): StyledFace | undefined {
  const mapping = mapFontName(font.name, styleOf(font))
  const face = mapping && openStyle(mapping.family, styleOf(font))
  return face && findFace(face, character.codePointAt(0) ?? 0)
}
