import { millimetresPerPoint } from '../../../common/base/constants/units'
import { mapFontName } from '../../../common/libfont/selection/font-selector'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { FontStyle } from '../../../common/libfont/font-types'
import { openStyle } from '../../../common/libfont/open-face'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { mathFontName } from '../math-kinds'
import { findConstruction, readMathConstants, type GlyphConstruction } from './math-table'

// Measures that the math font defines for equations. Lengths are parts of the font size unless a comment says
// otherwise.

/**
 * Constants of the math font that the pages are served with, used for fonts without their own. The names are those of
 * the OpenType table "MATH". The two scales of scripts and the rise of a root's degree are ratios, not parts of the
 * font size.
 */
const defaultConstants = {
  ScriptPercentScaleDown: 0.7,
  ScriptScriptPercentScaleDown: 0.55,
  DelimitedSubFormulaMinHeight: 1.325,
  DisplayOperatorMinHeight: 1.8,
  MathLeading: 0.15,
  AxisHeight: 0.258,
  AccentBaseHeight: 0.48,
  FlattenedAccentBaseHeight: 0.656,
  SubscriptShiftDown: 0.21,
  SubscriptTopMax: 0.368,
  SubscriptBaselineDropMin: 0.16,
  SuperscriptShiftUp: 0.36,
  SuperscriptShiftUpCramped: 0.252,
  SuperscriptBottomMin: 0.12,
  SuperscriptBaselineDropMax: 0.23,
  SubSuperscriptGapMin: 0.15,
  SuperscriptBottomMaxWithSubscript: 0.38,
  SpaceAfterScript: 0.04,
  UpperLimitGapMin: 0.135,
  UpperLimitBaselineRiseMin: 0.3,
  LowerLimitGapMin: 0.135,
  LowerLimitBaselineDropMin: 0.67,
  StackTopShiftUp: 0.47,
  StackTopDisplayStyleShiftUp: 0.78,
  StackBottomShiftDown: 0.385,
  StackBottomDisplayStyleShiftDown: 0.69,
  StackGapMin: 0.15,
  StackDisplayStyleGapMin: 0.3,
  StretchStackTopShiftUp: 0.8,
  StretchStackBottomShiftDown: 0.59,
  StretchStackGapAboveMin: 0.068,
  StretchStackGapBelowMin: 0.068,
  FractionNumeratorShiftUp: 0.585,
  FractionNumeratorDisplayStyleShiftUp: 0.64,
  FractionDenominatorShiftDown: 0.585,
  FractionDenominatorDisplayStyleShiftDown: 0.64,
  FractionNumeratorGapMin: 0.068,
  FractionNumDisplayStyleGapMin: 0.15,
  FractionRuleThickness: 0.068,
  FractionDenominatorGapMin: 0.068,
  FractionDenomDisplayStyleGapMin: 0.15,
  SkewedFractionHorizontalGap: 0.35,
  SkewedFractionVerticalGap: 0.068,
  OverbarVerticalGap: 0.175,
  OverbarRuleThickness: 0.068,
  OverbarExtraAscender: 0.068,
  UnderbarVerticalGap: 0.175,
  UnderbarRuleThickness: 0.068,
  UnderbarExtraDescender: 0.068,
  RadicalVerticalGap: 0.085,
  RadicalDisplayStyleVerticalGap: 0.17,
  RadicalRuleThickness: 0.068,
  RadicalExtraAscender: 0.078,
  RadicalKernBeforeDegree: 0.065,
  RadicalKernAfterDegree: -0.335,
  RadicalDegreeBottomRaisePercent: 0.55,
}

export type MathConstant = keyof typeof defaultConstants
const constantNames = Object.keys(defaultConstants).filter((name): name is MathConstant => name in defaultConstants)

interface MathFont {
  readonly version: number
  /** Undefined until a font has been loaded. */
  readonly face: StyledFace | undefined
  readonly constants: Readonly<Record<MathConstant, number>>
}

let current: MathFont | undefined

function mathFont(): MathFont {
  if (current?.version !== fontsVersion()) {
    const mapping = mapFontName(mathFontName, FontStyle.Regular)
    const face = mapping && openStyle(mapping.family, FontStyle.Regular)
    current = { version: fontsVersion(), face, constants: constantsOf(face) }
  }
  return current
}

function constantsOf(face: StyledFace | undefined): Readonly<Record<MathConstant, number>> {
  const table = face?.module.table('MATH')
  const fontConstants = face && table && readMathConstants(table, face.unitsPerEm)
  if (!fontConstants) return defaultConstants
  const constants = { ...defaultConstants }
  constantNames.forEach((name, i) => (constants[name] = fontConstants[i] ?? constants[name]))
  return constants
}

/**
 * Returns the font face that is used for the name of the math font. The glyphs of `getSignConstruction` belong to it.
 */
export function getMathFace(): StyledFace | undefined {
  return mathFont().face
}

export function getMathConstant(name: MathConstant): number {
  return mathFont().constants[name]
}

/** Returns a length from the math font in mm, for a font size in points. */
export function mathLength(name: MathConstant, fontSize: number): number {
  return getMathConstant(name) * fontSize * millimetresPerPoint
}

/** Direction in which a character is stretched: vertically (`upright`) or horizontally (`lying`). */
export type SignDirection = 'upright' | 'lying'

/**
 * Returns the larger forms of a character, the smallest first, and the parts from which even larger ones are assembled.
 */
export function getSignConstruction(codePoint: number, direction: SignDirection): GlyphConstruction | undefined {
  const { face } = mathFont()
  if (!face) return undefined
  const table = face.module.table('MATH')
  return table && findConstruction(table, face.glyphIndex(codePoint), direction, face.unitsPerEm)
}

const largerSteps = [1, 1.2, 1.44]

/** Returns the factor for the font size at a size step from -2 to 2. */
export function argumentSizeFactor(argumentSize: number): number {
  if (argumentSize >= 0) return largerSteps[Math.min(argumentSize, 2)] ?? 1
  return getMathConstant(argumentSize === -1 ? 'ScriptPercentScaleDown' : 'ScriptScriptPercentScaleDown')
}

/**
 * Returns the height above the baseline at which brackets, bars and operators are centred, in mm. `fontSize` is in
 * points.
 */
export function mathAxisShift(fontSize: number): number {
  return mathLength('AxisHeight', fontSize)
}
