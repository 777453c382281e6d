/** Names of functions, which are upright and have an argument. */
const functionNames: ReadonlySet<string> = new Set(
  (
    'arcsin asin sin arcsinh asinh sinh arcsec sec asec arcsech asech sech arccos acos cos arccosh acosh cosh arccsc acsc ' +
    'csc arccsch acsch csch arctan atan tan arctanh atanh tanh arccot acot cot arccoth acoth coth arg det exp inf lim min ' +
    'def dim gcd log Pr deg erf lg ln max sup ker hom sgn lin liminf limsup'
  ).split(' '),
)

/** Functions whose limits are below and above the name. */
const limitNames: ReadonlySet<string> = new Set(['lim', 'min', 'max', 'liminf', 'limsup', 'limup'])

export function isFunctionName(name: string): boolean {
  return functionNames.has(name)
}

export function takesLimits(name: string): boolean {
  return limitNames.has(name)
}
