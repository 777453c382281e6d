import { millimetresPerPoint } from '../../../common/base/constants/units'
import { findFace } from '../../../common/libfont/fallback-runs'
import { traceOutline } from '../../../common/libfont/font-engine/glyph-outline'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { getMathFace, getSignConstruction, type SignDirection } from '../text/math-font'
import type { GlyphConstruction } from '../text/math-table'
import { CMathOperatorGlyph, fillOutline } from './operator-glyph'

// Symbols that are drawn with the font of equations. Font sizes are in points, lengths in mm.

/**
 * Returns a character as the font has it. Upright symbols are as wide as in text, and others as wide as their outline.
 */
export function characterGlyph(codePoint: number, fontSize: number, direction: SignDirection): CMathOperatorGlyph {
  const base = getMathFace()
  if (!base) return unknownGlyph(fontSize)
  const face = findFace(base, codePoint)
  return faceGlyph(face, face.glyphIndex(codePoint), fontSize, direction, [codePoint])
}

/** Returns a placeholder that draws nothing, for use before any font is loaded. */
function unknownGlyph(fontSize: number): CMathOperatorGlyph {
  const em = fontSize * millimetresPerPoint
  return new CMathOperatorGlyph({ width: em / 2, height: em, ascent: 0.75 * em, isStretched: false }, () => {})
}

function faceGlyph(
  face: StyledFace,
  glyph: number,
  fontSize: number,
  direction: SignDirection,
  codePoints: readonly number[],
  isStretched = false,
): CMathOperatorGlyph {
  const unit = (fontSize * millimetresPerPoint) / face.unitsPerEm
  const { left, right, top, bottom } = face.box(glyph) ?? { left: 0, right: 0, top: 0, bottom: 0 }
  // Combining characters have no width of their own.
  const advance = face.advance(glyph)
  const hasOwnWidth = direction === 'upright' && advance > 0
  const [start, end] = hasOwnWidth ? [Math.min(left, 0), Math.max(right, advance)] : [left, right]
  const size = { width: (end - start) * unit, height: (top - bottom) * unit, ascent: top * unit, isStretched }
  return new CMathOperatorGlyph(size, (renderer, x, y) => {
    renderer.setFontByName(face.family, fontSize, face.style)
    renderer.fillGlyph(glyph, x - start * unit, y + top * unit, codePoints)
  })
}

/** Space between a bracket and the text beside it, as a part of the font size. */
const roomBeside = 0.07

/** Adds the space on both sides that letters have in the font, for symbols that aren't drawn as letters. */
export function besideText(glyph: CMathOperatorGlyph, fontSize: number): CMathOperatorGlyph {
  return glyph.withRoom(roomBeside * fontSize * millimetresPerPoint)
}

/**
 * Returns a symbol that is at least `length` long: the next larger variant in the font, or else one that is composed of
 * parts or stretched. Punctuation doesn't grow.
 */
export function largerGlyph(
  codePoint: number,
  fontSize: number,
  direction: SignDirection,
  length: number,
): CMathOperatorGlyph {
  const face = getMathFace()
  const construction = getSignConstruction(codePoint, direction)
  const em = fontSize * millimetresPerPoint
  const variant = construction?.variants.find(candidate => candidate.length * em >= length)
  if (face && variant) return faceGlyph(face, variant.glyph, fontSize, direction, [codePoint], true)
  if (face && construction && construction.parts.length > 0) {
    const assembled = assemble(face, construction, fontSize, direction, length, codePoint)
    if (assembled) return assembled
  }
  // Punctuation, such as a comma between two arguments, doesn't grow.
  if (!growingSigns.test(String.fromCodePoint(codePoint))) return characterGlyph(codePoint, fontSize, direction)
  if (!face) return unknownGlyph(fontSize)
  const drawn = drawnLonger(face, codePoint, fontSize, direction, length)
  return direction === 'upright' ? besideText(drawn, fontSize) : drawn
}

const growingSigns = /[\p{Ps}\p{Pe}\p{S}\p{M}/\\]/u

/** Returns the smallest variant of an operator that is at least `leastHeight` high, or else its largest variant. */
export function largeOperator(codePoint: number, fontSize: number, leastHeight: number): CMathOperatorGlyph {
  const face = getMathFace()
  const variants = getSignConstruction(codePoint, 'upright')?.variants ?? []
  const em = fontSize * millimetresPerPoint
  const variant = variants.find(({ length }) => length * em >= leastHeight) ?? variants.at(-1)
  if (!face || !variant) return characterGlyph(codePoint, fontSize, 'upright')
  return faceGlyph(face, variant.glyph, fontSize, 'upright', [codePoint], true)
}

/** Largest number of repeated parts in a symbol. No symbol in a formula is longer than a page. */
const mostRepeats = 2000

/** Composes a symbol from its parts. Some parts can be repeated, and each overlaps its neighbours. */
function assemble(
  face: StyledFace,
  { parts, leastOverlap }: GlyphConstruction,
  fontSize: number,
  direction: SignDirection,
  length: number,
  codePoint: number,
): CMathOperatorGlyph | undefined {
  const em = fontSize * millimetresPerPoint
  const sum = (isExtender: boolean): number =>
    parts.reduce((total, part) => total + (part.isExtender === isExtender ? part.length - leastOverlap : 0), 0)
  const growth = sum(true)
  const fixed = sum(false) + leastOverlap
  if (!(growth > 0)) return undefined
  const repeats = Math.min(Math.max(Math.ceil((length / em - fixed) / growth), 0), mostRepeats)
  const pieces = parts.flatMap(part => (part.isExtender ? Array.from({ length: repeats }, () => part) : [part]))
  if (pieces.length === 0) return undefined
  const joints = pieces.length - 1
  const excess = joints === 0 ? 0 : Math.max((fixed + repeats * growth - length / em) / joints, 0)
  const placed: { readonly glyph: CMathOperatorGlyph; readonly start: number }[] = []
  let end = 0
  pieces.forEach((part, i) => {
    const before = pieces[i - 1]
    const most = before ? Math.min(before.endConnector, part.startConnector) : 0
    const overlap = before ? Math.max(Math.min(leastOverlap + excess, most), leastOverlap) : 0
    const glyph = faceGlyph(face, part.glyph, fontSize, direction, i === 0 ? [codePoint] : [])
    placed.push({ glyph, start: end - overlap * em })
    end += (part.length - overlap) * em
  })
  const glyphs = placed.map(({ glyph }) => glyph)
  if (direction === 'upright') {
    const width = Math.max(...glyphs.map(glyph => glyph.width))
    return new CMathOperatorGlyph({ width, height: end }, (renderer, x, y) => {
      for (const { glyph, start } of placed) glyph.draw(renderer, x, y + end - start - glyph.height)
    })
  }
  // The parts have a common baseline, but can be at different heights above it.
  const ascent = Math.max(...glyphs.map(glyph => glyph.ascent))
  const height = ascent + Math.max(...glyphs.map(glyph => glyph.height - glyph.ascent))
  return new CMathOperatorGlyph({ width: end, height }, (renderer, x, y) => {
    for (const { glyph, start } of placed) glyph.draw(renderer, x + start, y + ascent - glyph.ascent)
  })
}

/** Returns a stretched symbol, for fonts that have neither a larger variant nor parts of it. */
function drawnLonger(
  face: StyledFace,
  codePoint: number,
  fontSize: number,
  direction: SignDirection,
  length: number,
): CMathOperatorGlyph {
  const glyphFace = findFace(face, codePoint)
  const glyph = glyphFace.glyphIndex(codePoint)
  const { left, right, top, bottom } = glyphFace.box(glyph) ?? { left: 0, right: 0, top: 0, bottom: 0 }
  const unit = (fontSize * millimetresPerPoint) / glyphFace.unitsPerEm
  const [width, height] = [(right - left) * unit, (top - bottom) * unit]
  const isUpright = direction === 'upright'
  const stretch = length / (isUpright ? height : width)
  if (!Number.isFinite(stretch)) return characterGlyph(codePoint, fontSize, direction)
  const [scaleX, scaleY] = isUpright ? [1, stretch] : [stretch, 1]
  const outline = glyphFace.outline(glyph)
  return new CMathOperatorGlyph({ width: width * scaleX, height: height * scaleY }, (renderer, x, y) => {
    const atX = (px: number): number => x + (px - left * unit) * scaleX
    const atY = (py: number): number => y + (py + top * unit) * scaleY
    fillOutline(renderer, () =>
      traceOutline(
        outline,
        {
          moveTo: (px, py) => renderer.moveTo(atX(px), atY(py)),
          lineTo: (px, py) => renderer.lineTo(atX(px), atY(py)),
          quadraticCurveTo: (cx, cy, px, py) => renderer.quadTo(atX(cx), atY(cy), atX(px), atY(py)),
          bezierCurveTo: (ax, ay, bx, by, px, py) =>
            renderer.curveTo(atX(ax), atY(ay), atX(bx), atY(by), atX(px), atY(py)),
          closePath: () => renderer.closePath(),
        },
        0,
        0,
        unit,
      ),
    )
  })
}
