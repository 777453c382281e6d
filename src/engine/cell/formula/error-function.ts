/** The error function erf and its complement erfc, to about 15 digits. */

/**
 * Value of x up to which erf is calculated directly, and above which erfc is. This way neither loses digits in a
 * subtraction.
 */
const changeover = 0.65

export function erfValue(x: number): number {
  if (x < 0) return -erfValue(-x)
  if (x < 1e-10) return x * small[0][0]!
  return x < changeover ? x * quotient(small, x * x) : 1 - erfcValue(x)
}

export function erfcValue(x: number): number {
  if (x < 0) return 2 - erfcValue(-x)
  if (x < changeover) return 1 - erfValue(x)
  const decay = Math.exp(-x * x)
  if (x < 2.2) return decay * quotient(middle, x)
  return x < 6 ? decay * quotient(large, x) : (decay * quotient(far, 1 / (x * x))) / x
}

/** Coefficients of the numerator and the denominator of a fraction, by ascending powers. */
type Fraction = readonly [readonly number[], readonly number[]]

const small: Fraction = [
  [1.1283791670955126, 0.13589488762727792, 0.04032594885317953, 0.0012033938086307946, 6.492545564819044e-5],
  [1, 0.45376704178000254, 0.08699362226153859, 0.008497173711686934, 3.649152806293511e-4],
]
const middle: Fraction = [
  [
    0.9999999920497991, 1.3315416393676531, 0.8781158041558818, 0.3318995595782132, 0.0714193832506776,
    0.007069408437632531,
  ],
  [
    1, 2.459920701442455, 2.6538397286977573, 1.6187665554387138, 0.5946513112864815, 0.12657941303017795,
    0.01253049365494134,
  ],
]
const large: Fraction = [
  [
    0.9999211400097144, 1.6235658448936665, 1.2673990145587322, 0.5815285741777412, 0.1572896207428387,
    0.022571698291921755,
  ],
  [
    1, 2.751438706763762, 3.3736733465728452, 2.385741947853444, 1.050740046148272, 0.278788439273629,
    0.040007296452686136,
  ],
]
const far: Fraction = [
  [0.5641895835477561, 8.802537461055257, 38.46831037161173, 47.720996587443636, 8.080407290523016],
  [1, 16.102091420586902, 75.48435056659548, 112.12387080102602, 37.39975701450408],
]

function quotient([numerator, denominator]: Fraction, x: number): number {
  return polynomial(numerator, x) / polynomial(denominator, x)
}

function polynomial(coefficients: readonly number[], x: number): number {
  return coefficients.reduceRight((sum, coefficient) => sum * x + coefficient, 0)
}
