import { millimetresPerPoint } from '../../../common/base/constants/units'
import { findFace } from '../../../common/libfont/fallback-runs'
import { traceOutline } from '../../../common/libfont/font-engine/glyph-outline'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { getMathFace, getSignConstruction, type SignDirection } from '../text/math-font'
import type { GlyphConstruction } from '../text/math-table'
import { CMathOperatorGlyph, fillOutline } from './operator-glyph'

// Signs that the font of equations draws. Font sizes are in points, lengths in mm.

/** The character as the font has it. An upright sign is as wide as in text, others as their ink. */
export function characterGlyph(codePoint: number, fontSize: number, direction: SignDirection): CMathOperatorGlyph {
  const base = getMathFace()
  if (!base) return unknownGlyph(fontSize)
  const face = findFace(base, codePoint)
  return faceGlyph(face, face.glyphIndex(codePoint), fontSize, direction, [codePoint])
}

/** Before any font has come. */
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
  // Combining signs have no width of their own.
  const advance = face.advance(glyph)
  const hasOwnWidth = direction === 'upright' && advance > 0
  const [start, end] = hasOwnWidth ? [Math.min(left, 0), Math.max(right, advance)] : [left, right]
  const size = { width: (end - start) * unit, height: (top - bottom) * unit, ascent: top * unit, isStretched }
  return new CMathOperatorGlyph(size, (renderer, x, y) => {
    renderer.setFontByName(face.family, fontSize, face.style)
    renderer.fillGlyph(glyph, x - start * unit, y + top * unit, codePoints)
  })
}

/** Between a bracket and what stands beside it, as a part of the font size. */
const roomBeside = 0.07

/** Signs that were no letters get the room that letters have in the font. */
export function besideText(glyph: CMathOperatorGlyph, fontSize: number): CMathOperatorGlyph {
  return glyph.withRoom(roomBeside * fontSize * millimetresPerPoint)
}

/** The sign at least as long as wanted: the next larger one of the font, else put together or drawn longer. */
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
  // A comma between two arguments stays one.
  if (!growingSigns.test(String.fromCodePoint(codePoint))) return characterGlyph(codePoint, fontSize, direction)
  if (!face) return unknownGlyph(fontSize)
  const drawn = drawnLonger(face, codePoint, fontSize, direction, length)
  return direction === 'upright' ? besideText(drawn, fontSize) : drawn
}

const growingSigns = /[\p{Ps}\p{Pe}\p{S}\p{M}/\\]/u

/** The first large size of an operator, or its largest one. */
export function largeOperator(codePoint: number, fontSize: number, leastHeight: number): CMathOperatorGlyph {
  const face = getMathFace()
  const variants = getSignConstruction(codePoint, 'upright')?.variants ?? []
  const em = fontSize * millimetresPerPoint
  const variant = variants.find(({ length }) => length * em >= leastHeight) ?? variants.at(-1)
  if (!face || !variant) return characterGlyph(codePoint, fontSize, 'upright')
  return faceGlyph(face, variant.glyph, fontSize, 'upright', [codePoint], true)
}

/** No sign of a formula is longer than a page. */
const mostRepeats = 2000

/** Joins the parts of a sign: some can stand several times, and each reaches into its neighbours. */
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
  // They stand on one baseline, above which some lie higher.
  const ascent = Math.max(...glyphs.map(glyph => glyph.ascent))
  const height = ascent + Math.max(...glyphs.map(glyph => glyph.height - glyph.ascent))
  return new CMathOperatorGlyph({ width: end, height }, (renderer, x, y) => {
    for (const { glyph, start } of placed) glyph.draw(renderer, x + start, y + ascent - glyph.ascent)
  })
}

/** The font has neither a larger sign nor parts of one. */
function drawnLonger(
  face: StyledFace,
  codePoint: number,
  fontSize: number,
  direction: SignDirection,
  length: number,
): CMathOperatorGlyph {
  const own = findFace(face, codePoint)
  const glyph = own.glyphIndex(codePoint)
  const { left, right, top, bottom } = own.box(glyph) ?? { left: 0, right: 0, top: 0, bottom: 0 }
  const unit = (fontSize * millimetresPerPoint) / own.unitsPerEm
  const [width, height] = [(right - left) * unit, (top - bottom) * unit]
  const isUpright = direction === 'upright'
  const stretch = length / (isUpright ? height : width)
  if (!Number.isFinite(stretch)) return characterGlyph(codePoint, fontSize, direction)
  const [scaleX, scaleY] = isUpright ? [1, stretch] : [stretch, 1]
  const outline = own.outline(glyph)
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
