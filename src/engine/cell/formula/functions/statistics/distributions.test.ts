/*
 * Checks the worksheet functions for distributions, and the gamma and beta functions behind them.
 * Tables pair a formula with its expected result, including the errors for arguments out of range.
 * Two parametrized tests need no reference values: one puts each inverse into its cumulative
 * function, the other compares densities with the slope of the cumulative functions. The last test
 * calls the numeric functions directly, to reach limits and precision that formulas don't show.
 */
import { describe, expect, test } from 'vitest'
import { sheetOf } from '../../formula.test-model'
import { testFunctions, valueText } from '../functions.test-model'
import { betaDensity, betaFunction, gammaFunction } from './gamma-beta'
import { regularizedBeta } from './incomplete-beta'
import { regularizedGammaQ, upperGammaFraction } from './incomplete-gamma'

/**
 * The formulas contain all their data as constants, so one sheet without content serves every test
 * here.
 */
const sheet = sheetOf()

describe('continuous distributions', () =>
  testFunctions(
    [
      ['BETADIST(2,2,3,0,1)', 1],
      ['BETADIST(0.5,2,3,1,1)', '#NUM!'],
      ['BETA.DIST(2,8,10,TRUE,1,3)', 0.6854705810547],
      ['BETA.DIST(2,8,10,FALSE,1,3)', 1.4837646484375],
      ['BETA.DIST(1,2,3,1,1,1)', '#VALUE!'],
      ['BETA.DIST(0.5,2,3,1,1,1)', '#NUM!'],
      ['CHIINV(0.05,10)', 18.30703805],
      ['CHIINV(1E-100,10)', 498.3382004],
      ['CHISQ.DIST(3,0.5,1)', '#NUM!'],
      ['CHISQ.DIST(3,2.9,1)=CHISQ.DIST(3,2,1)', true],
      ['CHISQ.DIST(2000,1000,0)', 1.04004e-69],
      ['CONFIDENCE(0.05,2.5,50)', 0.692951912],
      ['CONFIDENCE.T(0.05,1,50)', 0.284196855],
      ['EXPONDIST(1,2,0)', 0.27067056647],
      ['EXPONDIST(1,0,1)', '#NUM!'],
      ['F.DIST(15.2069,6,4)', 0.99],
      ['F.DIST(1,500,2,FALSE)', 0.3671454],
      ['FDIST(15.2068649,6,4)', 0.01],
      ['FINV(0.05,5,10)', 3.3258],
      ['F.INV(1,5,10)', '#NUM!'],
      ['FISHER(0.75)', 0.972955075],
      ['FISHER(2)', '#NUM!'],
      ['FISHERINV(400)', '#NUM!'],
      ['GAMMA(-3.75)', 0.26786612886],
      ['GAMMA(-2)', '#NUM!'],
      ['GAMMADIST(150,160,1,FALSE)', 0.0242662],
      ['GAMMADIST(10.00001131,9,2,TRUE)', 0.068094004],
      ['GAMMAINV(0,2,3)', 0],
      ['GAMMAINV(0.068094,9,2)', 10.000011],
      ['GAMMALN({4,0,-1,"x"})', '{1.79175946923,#NUM!,#NUM!,#VALUE!}'],
      ['LOGINV(0.039084,3.5,1.2)', 4.00002521868],
      ['LOGNORM.DIST(4,3.5,1.2,TRUE)', 0.0390835557],
      ['LOGNORM.DIST(0,3.5,1.2,TRUE)', 0],
      ['NORMDIST(42,40,1.5,FALSE)', 0.109340049784],
      ['NORMINV(0.908789,40,1.5)', 42.000002],
      ['NORMSDIST(-10)', 7.6198530241605e-24],
      ['NORMSINV({0,0.5,1})', '{#NUM!,0,#NUM!}'],
      ['STANDARDIZE(42,40,1.5)', 1.33333333333],
      ['T.INV(0.25,10)=-T.INV(0.75,10)', true],
      ['T.INV(0.5,10)', 0],
      ['T.INV(1,10)', '#NUM!'],
      ['TINV(0.05,10)', 2.2281389],
      ['T.DIST(60,1,TRUE)', 0.99469533],
      ['T.DIST(8,3,FALSE)', 0.00073691],
      ['T.DIST(0,2,FALSE)', 0.353553390593],
      ['TDIST(1.959999998,60,2)', 0.05464493],
      ['WEIBULL(105,20,100,2)', 0.92958139],
      ['WEIBULL(105,20,100,FALSE)', 0.035588864],
      ['WEIBULL(1E+5,1000,1,FALSE)', 0],
    ],
    sheet,
  ))

// Cases lie on both sides of the limits where the calculation changes. BINOMDIST(2.7,5,0.5,0) cuts
// 2.7 to 2 and gives 10 / 32 = 0.3125 from coefficients, but 1100 trials exceed 170 and need the
// beta term. CRITBINOM(4,0.5,0.6875) hits a cumulative probability exactly, 11 / 16 for at most 2
// successes, so the result must be 2 and not 3.
describe('distributions of counts', () =>
  testFunctions(
    [
      ['BINOMDIST(2.7,5,0.5,0)', 0.3125],
      ['BINOMDIST(6,5,0.5,1)', '#NUM!'],
      ['BINOMDIST(550,1100,0.5,FALSE)', 0.0240517],
      ['BINOM.DIST.RANGE(60,0.75,45,50)', 0.523629793],
      ['BINOM.DIST.RANGE(10,0.5,3)=BINOMDIST(3,10,0.5,0)', true],
      ['BINOM.DIST.RANGE(10,0.5,3,2)', '#NUM!'],
      ['ROUND(BINOM.DIST.RANGE(1E+16,0.5,0,1E+16),9)', 1],
      // Numbers of this size don't change if 1 is added.
      ['BINOM.DIST.RANGE(1E+20,0.5,5E+19)', 7.97884561e-11],
      ['CRITBINOM(1E+17,0.3,0.5)', '#NUM!'],
      ['CRITBINOM(6,0.5,0.75)', 4],
      ['CRITBINOM(4,0.5,0.6875)', 2],
      ['HYPGEOMDIST(1,4,8,20)', 0.363261094],
      ['HYPGEOMDIST(5,4,8,20)', '#NUM!'],
      ['HYPGEOM.DIST(1,4,8,20,TRUE)', 0.465428277],
      ['HYPGEOM.DIST(500,1000,1000,2000,TRUE)', 0.5178346],
      ['NEGBINOM.DIST(0,1,0.5,0)', 0.5],
      ['NEGBINOM.DIST(10,5,0.25,TRUE)', 0.313514058],
      ['NEGBINOMDIST(10,5,0.25)', 0.05504866],
      ['POISSON(2.9,1,0)', 0.18393972],
      ['POISSON(200,150,TRUE)', 0.9999579],
      ['POISSON(0,0,FALSE)', 1],
      ['PERMUT(5,2)', 20],
      ['PERMUT(5,0)', '#NUM!'],
      ['PERMUT(2,5)', '#NUM!'],
      ['PERMUTATIONA(3,2)', 9],
      ['PROB({0,1,2,3},{0.2,0.3,0.1,0.4},1,3)', 0.8],
      ['PROB({0,1},{0.2,0.3},1)', '#NUM!'],
      ['PROB({0,1},{0.2,0.3,0.5},1)', '#N/A'],
    ],
    sheet,
  ))

/** Cumulative functions and their inverses, for one tail or for both. */
const pairs = [
  ['BETADIST(#,2,3)', 'BETAINV(#,2,3)'],
  ['BETADIST(#,0.3,40)', 'BETAINV(#,0.3,40)'],
  ['CHISQ.DIST(#,7,1)', 'CHISQ.INV(#,7)'],
  ['CHIDIST(#,7)', 'CHIINV(#,7)'],
  ['F.DIST(#,3,9)', 'F.INV(#,3,9)'],
  ['FDIST(#,40,2)', 'FINV(#,40,2)'],
  ['GAMMADIST(#,0.4,3,1)', 'GAMMAINV(#,0.4,3)'],
  ['GAMMADIST(#,30000,3,1)', 'GAMMAINV(#,30000,3)'],
  ['LOGNORM.DIST(#,1,2,1)', 'LOGINV(#,1,2)'],
  ['NORMDIST(#,5,2,1)', 'NORMINV(#,5,2)'],
  ['T.DIST(#,4,1)', 'T.INV(#,4)'],
  ['TDIST(#,1000000,2)', 'TINV(#,1000000)'],
] as const

// The inverse formula replaces the # of the cumulative one, which gives a nested formula such as
// NORMDIST(NORMINV(0.3,5,2),5,2,1). The result must be the probability at the start.
test.each(pairs)('%s reverses %s', (cumulative, inverse) => {
  for (const probability of [1e-12, 1e-5, 0.01, 0.3, 0.5, 0.9, 1 - 1e-6]) {
    const found = Number(valueText(cumulative.replace('#', inverse.replace('#', String(probability))), sheet, 15))
    // The error is relative, because an absolute limit of 1e-10 would accept even 0 for the
    // probability 1e-12. A result that isn't a number becomes NaN and fails the comparison.
    expect(Math.abs(found / probability - 1)).toBeLessThan(1e-10)
  }
})

// Both formulas of a pair need the same parameters. The point 0.6 suits all of them: it is inside
// the range 0 to 1 of the beta distribution, and it is the mean of the narrow gamma distribution,
// 300 * 0.002.
test.each([
  ['BETA.DIST(#,2.5,3,0)', 'BETADIST(#,2.5,3)'],
  ['CHISQ.DIST(#,5,0)', 'CHISQ.DIST(#,5,1)'],
  ['F.DIST(#,5,8,0)', 'F.DIST(#,5,8)'],
  ['GAMMADIST(#,300,0.002,0)', 'GAMMADIST(#,300,0.002,1)'],
  ['T.DIST(#,3,0)', 'T.DIST(#,3,1)'],
  ['WEIBULL(#,2,1,0)', 'WEIBULL(#,2,1,1)'],
  ['LOGNORM.DIST(#,0,1,0)', 'LOGNORM.DIST(#,0,1,1)'],
])('%s is the slope of %s', (density, cumulative) => {
  const at = (formula: string, x: number) => Number(valueText(formula.replace('#', String(x)), sheet, 15))
  const step = 1e-4
  // The difference is taken over both sides, from 0.5999 to 0.6001, so that its error shrinks with
  // the square of the step.
  const slope = (at(cumulative, 0.6 + step) - at(cumulative, 0.6 - step)) / (2 * step)
  expect(at(density, 0.6) / slope).toBeCloseTo(1, 4)
})

test("Gamma and beta functions are exact, and NaN if there is no value or it can't be calculated", () => {
  // The cases are a pole at 0, a result too large for a double, a density that is infinite at 0,
  // and a fraction for very large arguments. `toEqual` treats NaN as equal to NaN.
  expect([gammaFunction(0), gammaFunction(171.7), betaDensity(0, 0.5, 2), upperGammaFraction(1e12, 1e12)]).toEqual([
    NaN,
    NaN,
    NaN,
    NaN,
  ])
  expect(gammaFunction(0.5)).toBeCloseTo(Math.sqrt(Math.PI), 14)
  expect(betaFunction(2, 3)).toBeCloseTo(1 / 12, 15)
  // The value is divided by the expected one, since any tiny number would be close to 2.2e-61 in
  // absolute terms.
  expect(betaFunction(100, 100) / 2.208760693199499e-61).toBeCloseTo(1, 12)
  expect(betaDensity(1, 2, 1)).toBe(2)
  // This equals both tails of a t distribution with 200,000 degrees of freedom at about t = 2, so
  // it is near the 0.0455 of the normal distribution.
  expect(regularizedBeta(0.99998, 100_000, 0.5) / 0.04549945402685978).toBeCloseTo(1, 12)
  // The method of calculation changes at 10,000.
  expect(regularizedGammaQ(10_000.001, 10_300) / regularizedGammaQ(9_999.999, 10_300)).toBeCloseTo(1.0001, 4)
})
