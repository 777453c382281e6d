import { lazy } from '../../../common/base/lazy'
import { mathLength, type SignDirection } from '../text/math-font'
import { CGlyphArch, CGlyphHat, CGlyphWideCheck, CGlyphWideTilde } from './accent-outlines'
import {
  CGlyphArrowBoth,
  CGlyphArrowLeft,
  CGlyphDoubleArrowBoth,
  CGlyphDoubleArrowLeft,
  CGlyphThinArrowBoth,
  CGlyphThinArrowLeft,
} from './arrow-outlines'
import { besideText, characterGlyph, largeOperator, largerGlyph } from './font-signs'
import {
  CGlyphDoubleBar,
  CGlyphDoubleBarBracket,
  CGlyphHookBar,
  CGlyphParenArc,
  CGlyphSquareBracket,
} from './horizontal-outlines'
import { CGlyphNaryCup, CGlyphNaryVee, cupHeight, veeShape } from './nary-outlines'
import { ruleGlyph, type CMathOperatorGlyph } from './operator-glyph'
import { designUnit, outlineGlyph, type CStretchyGlyph, type SignTurn } from './stretchy-glyph'

/** How to draw a symbol that is longer than in the font. */
interface StretchedSign extends SignTurn {
  /** Outline of the symbol. If undefined, the symbol is a bar. */
  readonly glyph?: CStretchyGlyph
}

const mirrored = { isMirrored: true }
const upsideDown = { isUpsideDown: true }
const upright = { isUpright: true }

/** Symbols with their outlines, and how the outline is turned for each of them. */
const stretchedSigns = lazy(
  (): ReadonlyMap<number, StretchedSign> =>
    new Map(
      (
        [
          ['⏜', CGlyphParenArc],
          ['⏝', CGlyphParenArc, upsideDown],
          ['(', CGlyphParenArc, upright],
          [')', CGlyphParenArc, upright, mirrored],
          ['⎴', CGlyphSquareBracket],
          ['⎵', CGlyphSquareBracket, upsideDown],
          ['[', CGlyphSquareBracket, upright],
          [']', CGlyphSquareBracket, upright, mirrored],
          ['\u20e7', CGlyphHookBar],
          ['⌈', CGlyphHookBar, upright],
          ['⌉', CGlyphHookBar, upright, mirrored],
          ['⌊', CGlyphHookBar, upright, upsideDown],
          ['⌋', CGlyphHookBar, upright, upsideDown, mirrored],
          ['⟦', CGlyphDoubleBarBracket, upright],
          ['⟧', CGlyphDoubleBarBracket, upright, mirrored],
          ['‖', CGlyphDoubleBar, upright],
          ['\u033f', CGlyphDoubleBar],
          ['\u0333', CGlyphDoubleBar],
          ['←', CGlyphArrowLeft],
          ['→', CGlyphArrowLeft, mirrored],
          ['↔', CGlyphArrowBoth],
          ['⇐', CGlyphDoubleArrowLeft],
          ['⇒', CGlyphDoubleArrowLeft, mirrored],
          ['⇔', CGlyphDoubleArrowBoth],
          ['\u20d6', CGlyphThinArrowLeft],
          ['\u20d7', CGlyphThinArrowLeft, mirrored],
          ['\u20e1', CGlyphThinArrowBoth],
          ['\u0302', CGlyphHat],
          ['\u030c', CGlyphWideCheck],
          ['\u0303', CGlyphWideTilde],
          ['\u0311', CGlyphArch],
          ['\u0306', CGlyphArch, upsideDown],
          ['|', undefined, upright],
          ['¯', undefined],
          ['▁', undefined],
          ['\u0305', undefined],
          ['\u0332', undefined],
        ] satisfies readonly (readonly [string, CStretchyGlyph | undefined, ...SignTurn[]])[]
      ).map(([sign, glyph, ...turns]) => [sign.codePointAt(0) ?? 0, Object.assign({ glyph }, ...turns)]),
    ),
)

export interface SignRequest {
  /** Font size in points. */
  readonly fontSize: number
  readonly direction: SignDirection
  /** Smallest length of the symbol, in mm. By default, it is as long as in the font. */
  readonly length?: number
  /** Whether the symbol is above letters. It then only grows if it has an outline of its own. */
  readonly isAccent?: boolean
}

/** Length in mm by which a symbol of the font may be too short. */
const tolerance = 0.01

/** Returns `codePoint` if it is a valid character, or else `usual`. Files can contain any number. */
export function signOr(codePoint: number | undefined, usual: number): number {
  const isCharacter =
    codePoint !== undefined && codePoint > 0 && codePoint <= 0x10ffff && !(codePoint >= 0xd800 && codePoint <= 0xdfff)
  return isCharacter ? codePoint : usual
}

/** Returns a symbol that is as long as requested, if it can grow. */
export function createSign(codePoint: number, request: SignRequest): CMathOperatorGlyph {
  const { fontSize, direction, length = 0, isAccent = false } = request
  const glyph = characterGlyph(codePoint, fontSize, direction)
  const ownLength = direction === 'upright' ? glyph.height : glyph.width
  if (length <= ownLength + tolerance) return glyph
  const sign = stretchedSigns().get(codePoint)
  if (!sign || (direction === 'upright') !== (sign.isUpright === true)) {
    return isAccent ? glyph : largerGlyph(codePoint, fontSize, direction, length)
  }
  const drawn = stretchedGlyph(sign, fontSize, length, isAccent)
  return direction === 'upright' ? besideText(drawn, fontSize) : drawn
}

function stretchedGlyph(sign: StretchedSign, fontSize: number, length: number, isAccent: boolean): CMathOperatorGlyph {
  const { glyph, isUpright } = sign
  if (glyph) {
    const outlineLength = glyph === CGlyphWideTilde ? 2 * length : length
    const isThin = isAccent && glyph === CGlyphParenArc
    return outlineGlyph(glyph, { length: outlineLength, unit: designUnit(fontSize), isThin }, sign)
  }
  const thickness = mathLength('OverbarRuleThickness', fontSize)
  return isUpright ? ruleGlyph(thickness, length) : ruleGlyph(length, thickness)
}

const cups = new Map<number, SignTurn>([
  [0x22c3, {}],
  [0x22c2, upsideDown],
])
const vees = new Map<number, SignTurn>([
  [0x22c1, {}],
  [0x22c0, upsideDown],
])
const sum = 0x2211

/**
 * Returns the symbol of an operator in a displayed equation. `leastHeight`, in mm, lets it grow with the expression
 * after it.
 */
export function createLargeOperator(codePoint: number, fontSize: number, leastHeight = 0): CMathOperatorGlyph {
  const usual = (sign: number) => largeOperator(sign, fontSize, mathLength('DisplayOperatorMinHeight', fontSize))
  const [cup, vee] = [cups.get(codePoint), vees.get(codePoint)]
  if (cup || vee) {
    const height = Math.max(usual(sum).height, leastHeight)
    if (cup) return outlineGlyph(CGlyphNaryCup, { length: height, unit: height / cupHeight }, cup)
    const length = (height * veeShape.width) / veeShape.height
    return outlineGlyph(CGlyphNaryVee, { length, height, unit: designUnit(fontSize) * veeUnits }, vee)
  }
  const glyph = usual(codePoint)
  return glyph.height >= leastHeight ? glyph : largerGlyph(codePoint, fontSize, 'upright', leastHeight)
}

/** Scale of the vee in design units. Its outline is made for smaller letters than the others. */
const veeUnits = 1000 / 850
