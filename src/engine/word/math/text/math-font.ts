import { millimetresPerPoint } from '../../../common/base/constants/units'
import { mapFontName } from '../../../common/libfont/selection/font-selector'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { FontStyle } from '../../../common/libfont/font-types'
import { openStyle } from '../../../common/libfont/open-face'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { mathFontName } from '../math-kinds'
import { findConstruction, readMathConstants, type GlyphConstruction } from './math-table'

// What the font of equations says about them. Lengths are parts of the font size, if nothing else is said.

/**
 * Those of the font that the pages are served with, for fonts that say nothing. The names are those of the published table; the
 * two scales of scripts and the rise of a root's degree are parts of a whole.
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
  /** Undefined before any font has come. */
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
  const read = face && table && readMathConstants(table, face.unitsPerEm)
  if (!read) return defaultConstants
  const constants = { ...defaultConstants }
  constantNames.forEach((name, i) => (constants[name] = read[i] ?? constants[name]))
  return constants
}

/** The face that serves the name of the math font. Signs of `getSignVariants` are drawn with it. */
export function getMathFace(): StyledFace | undefined {
  return mathFont().face
}

export function getMathConstant(name: MathConstant): number {
  return mathFont().constants[name]
}

/** The same for a font size in points, in mm. */
export function mathLength(name: MathConstant, fontSize: number): number {
  return getMathConstant(name) * fontSize * millimetresPerPoint
}

/** In which direction a sign grows. */
export type SignDirection = 'upright' | 'lying'

/** The larger forms of a sign, the smallest first, and the parts from which still larger ones are put together. */
export function getSignConstruction(codePoint: number, direction: SignDirection): GlyphConstruction | undefined {
  const { face } = mathFont()
  if (!face) return undefined
  const table = face.module.table('MATH')
  return table && findConstruction(table, face.glyphIndex(codePoint), direction, face.unitsPerEm)
}

const largerSteps = [1, 1.2, 1.44]

/** By how much text is smaller or larger at a step from -2 to 2. */
export function argumentSizeFactor(argumentSize: number): number {
  if (argumentSize >= 0) return largerSteps[Math.min(argumentSize, 2)] ?? 1
  return getMathConstant(argumentSize === -1 ? 'ScriptPercentScaleDown' : 'ScriptScriptPercentScaleDown')
}

/** How high the line above the baseline lies on which brackets, bars and operators are centred, in mm. */
export function mathAxisShift(fontSize: number): number {
  return mathLength('AxisHeight', fontSize)
}
