/** Sample formulas for developers: known ones, and some for every kind of object. */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import type { FieldRecord } from '../../../engine/common/base/records/records'
import { createEquation, type CEquation } from '../../../engine/word/math/all-math'
import { LimitLocation, MathKind, MathAlignment } from '../../../engine/word/math/math-kinds'
import { buildMathObject, type CMathObject } from '../../../engine/word/math/objects/math-object'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathBorderBoxProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixColumnProps,
  CMathMatrixProps,
  CMathNaryProps,
  CMathPhantomProps,
  CMathRootProps,
  CMathScriptsProps,
  CMathSubSupProps,
  DelimiterShape,
  FractionKind,
  LimitKind,
  MathSide,
  noSign,
  RadicalKind,
  ScriptKind,
  SubSupKind,
} from '../../../engine/word/math/objects/object-props'
import { createMathSlot, type CMathSlot } from '../../../engine/word/math/slot/math-slot'
import { MathStyle } from '../../../engine/word/math/text/math-letter-styles'
import { CMathRunProps, createMathRun } from '../../../engine/word/math/text/math-run-props'
import { addText } from '../../../engine/word/text/run/run-content'
import type { CTextRun } from '../../../engine/word/text/run/text-run'

/** Content of a formula: text, an object, or several parts in a row. */
type Part = string | CTextRun | CMathObject | readonly Part[]

/**
 * Turns any part into a slot, the container for each argument of an object. A new slot is emptied
 * first so that it holds just the given parts. An empty string still gives one empty run, which is
 * how callers fill a place that stays blank.
 */
function slotOf(part: Part): CMathSlot {
  const slot = createMathSlot()
  slot.takeOut(0, slot.content.length)
  // Nested lists become one row: ['a', ['b', 'c']] ends up as three items. At run time the depth
  // is unlimited; the cast to 1 only keeps the compiler from working out an endlessly nested type,
  // and the second cast states the real result.
  const parts = [part].flat(Infinity as 1) as readonly (string | CTextRun | CMathObject)[]
  slot.fill(parts.map(item => (typeof item === 'string' ? runOf(item) : item)))
  return slot
}

/**
 * Without `sty`, the run's properties leave the style unset, so letters get the usual look of a
 * formula.
 */
function runOf(text: string, sty?: MathStyle): CTextRun {
  const run = createMathRun(undefined, new CMathRunProps({ sty }).share())
  addText(run, text)
  return run
}

/**
 * Builds any object: each argument becomes one slot, in the order given. That order is the only
 * thing that tells the slots apart, so each helper below must pass its arguments in the order its
 * kind expects.
 */
function object(kind: MathKind, props: FieldRecord | undefined, ...args: readonly Part[]): CMathObject {
  return buildMathObject(kind, { props: props?.share(), slots: args.map(slotOf) })
}

/** Returns text in upright letters, such as the name of a function or a chemical element. */
const name = (text: string): CTextRun => runOf(text, MathStyle.Plain)
/**
 * Without a kind, the properties keep their default, the ordinary fraction with a bar. The
 * numerator comes first.
 */
const over = (numerator: Part, denominator: Part, kind?: FractionKind): CMathObject =>
  object(MathKind.Fraction, new CMathFractionProps({ kind }), numerator, denominator)
const sup = (base: Part, script: Part): CMathObject =>
  object(MathKind.Script, new CMathScriptsProps({ kind: ScriptKind.Super }), base, script)
/**
 * No kind is given here because a subscript is the default of these properties, whereas `sup` has
 * to ask for its kind.
 */
const sub = (base: Part, script: Part): CMathObject => object(MathKind.Script, new CMathScriptsProps(), base, script)
/**
 * The lower script comes before the upper one. With `SubSupKind.Pre` both stand before the base,
 * as in the isotope sample, where 92 is below and 235 above, to the left of U.
 */
const subSup = (base: Part, lower: Part, upper: Part, kind?: SubSupKind): CMathObject =>
  object(MathKind.SubSup, new CMathSubSupProps({ kind }), base, lower, upper)
/**
 * A root always has two slots, the degree first, although the parameters are the other way round.
 * `root('x', '3')` gives the slots "3" and "x" with `WithDegree`; `root('x')` gives an empty first
 * slot and leaves the kind unset.
 */
const root = (base: Part, degree?: Part): CMathObject =>
  object(
    MathKind.Radical,
    new CMathRootProps({ kind: degree === undefined ? undefined : RadicalKind.WithDegree }),
    degree ?? '',
    base,
  )
/**
 * The name is a slot of its own in upright letters. For a name with something below it, such as a
 * limit, the samples call `object` directly, because this helper takes only a string.
 */
const call = (functionName: string, argument: Part): CMathObject =>
  object(MathKind.Function, undefined, name(functionName), argument)
const limit = (base: Part, below: Part, kind?: LimitKind): CMathObject =>
  object(MathKind.Limit, new CMathLimitProps({ kind }), base, below)

/**
 * Keeps three cases apart: undefined stays undefined, so that the default of the object applies;
 * an empty string means no sign at all; any other string gives the code point of its first
 * character, such as 40 for "(".
 */
const code = (sign: string | undefined): number | undefined =>
  sign === undefined ? undefined : (sign.codePointAt(0) ?? noSign)

/**
 * Returns brackets around parts. `signs` has the opening and the closing bracket, and can have a separator. "." means
 * no bracket.
 */
function brackets(signs: string, ...args: readonly Part[]): CMathObject {
  // `Array.from` splits by code point, so a sign outside the basic plane stays whole. "()|" gives
  // 40, 41 and 124. "{." gives 123 and no closing bracket, and its separator is undefined, which
  // leaves the default in place.
  const [begin, end, separator] = Array.from(signs, sign => (sign === '.' ? noSign : code(sign)))
  return object(MathKind.Delimiter, new CMathFenceProps({ begin, end, separator }), ...args)
}

/**
 * Limits of an operator with a sign such as ∑. A missing `from` or `to` means that this limit is
 * hidden, which differs from a limit that is shown but empty.
 */
interface Operator {
  readonly from?: Part
  readonly to?: Part
  readonly limits?: LimitLocation
}

function nary(sign: string, base: Part, { from, to, limits }: Operator = {}): CMathObject {
  // Whether a limit is hidden follows from its absence: the contour integral in Gauss’s law has
  // only `from: 'S'`, so its upper limit is hidden.
  const props = { sign: code(sign), limits, hidesLower: from === undefined, hidesUpper: to === undefined }
  // All three slots are passed even when a limit is hidden, because the base must be the third. A
  // missing limit becomes an empty slot.
  return object(MathKind.NaryOperator, new CMathNaryProps(props), from ?? '', to ?? '', base)
}

function matrix(rows: readonly (readonly Part[])[], alignment?: MathAlignment): CMathObject {
  // One description covers all columns, with a count taken from the first row: [['a', 'b'], ['c',
  // 'd']] gives a count of 2. So all columns share one alignment, and without rows the count is 1.
  const columns = [new CMathMatrixColumnProps({ count: rows[0]?.length ?? 1, alignment })]
  // Cells are passed row by row, and only the count tells where a row ends, so every row must be
  // as long as the first. `flat` goes one level deep, which keeps a cell made of several parts,
  // such as the minus and the sine in the rotation, as one cell.
  return object(MathKind.Matrix, new CMathMatrixProps({ columns }), ...rows.flat())
}

/**
 * Each argument is one line of the array. An "&" in the text marks where lines are aligned, so
 * "2x+3y&=7" and "x−y&=1" line up at their equals signs.
 */
const rows = (...args: readonly Part[]): CMathObject => object(MathKind.EquationArray, undefined, ...args)
const accent = (sign: string, base: Part): CMathObject =>
  object(MathKind.Accent, new CMathAccentProps({ sign: code(sign) }), base)
/**
 * The sign and the base lie on opposite sides: with the sign at the top, `base` is the bottom, and
 * the other way round. Change both together.
 */
const group = (sign: string, base: Part, side: MathSide = MathSide.Top): CMathObject =>
  object(
    MathKind.GroupCharacter,
    new CMathGroupCharProps({ sign: code(sign), side, base: side === MathSide.Top ? MathSide.Bottom : MathSide.Top }),
    base,
  )

/** Returns an equation that is only text. */
export const plainFormula = (text: string): CEquation => formula('', () => text).create()
/**
 * Gives the text "E=m" followed by a script object with base "c" and "2" above it. `formula` is
 * declared further down, which works because this function runs only when it is called, after the
 * module has loaded.
 */
export const energyFormula = (): CEquation => formula('', () => ['E=m', sup('c', '2')]).create()

interface SampleFormula {
  readonly title: string
  /** Returns a new equation each time, because an equation can be in one place only. */
  create(): CEquation
}

/**
 * Takes a function and not ready parts, since objects that were built once could not be used for a
 * second equation. It must stay above the two lists of samples, which call it while the module
 * loads; their parts are built only in `create`.
 */
const formula = (title: string, parts: () => Part): SampleFormula => ({
  title,
  // Each call runs `parts` again and wraps the result in a new slot and equation, with the
  // building kept out of the undo history.
  create: () => runWithoutHistory(() => createEquation(slotOf(parts()))),
})

/**
 * Short names for the fraction kinds that the samples ask for. They are passed as the third
 * argument of `over`.
 */
const { Skewed, Linear, NoBar } = FractionKind
/**
 * A function for the same reason: every use needs an object of its own.
 */
const x2 = (): Part => sup('x', '2')

/** Formulas from textbooks. */
export const knownFormulas: readonly SampleFormula[] = [
  formula('Quadratic equation', () => ['x=', over(['−b±', root([sup('b', '2'), '−4ac'])], '2a')]),
  formula('Pythagoras', () => [sup('a', '2'), '+', sup('b', '2'), '=', sup('c', '2')]),
  formula('Area of a circle', () => ['A=π', sup('r', '2')]),
  formula('Euler', () => [sup('e', 'iπ'), '+1=0']),
  formula('Series of the sine', () => [
    call('sin', 'x'),
    '=',
    nary('∑', [over([sup('(−1)', 'n')], '(2n+1)!'), sup('x', '2n+1')], { from: 'n=0', to: '∞' }),
    '=x−',
    over(sup('x', '3'), '3!'),
    '+',
    over(sup('x', '5'), '5!'),
    '−⋯',
  ]),
  formula('Binomial theorem', () => [
    sup(brackets('()', 'x+a'), 'n'),
    '=',
    nary('∑', [brackets('()', over('n', 'k', NoBar)), sup('x', 'k'), sup('a', 'n−k')], { from: 'k=0', to: 'n' }),
  ]),
  formula('Expansion of a sum', () => [
    sup(brackets('()', '1+x'), 'n'),
    '=1+',
    over('nx', '1!'),
    '+',
    over(['n', brackets('()', 'n−1'), x2()], '2!'),
    '+⋯',
  ]),
  formula('Fourier series', () => [
    'f',
    brackets('()', 'x'),
    '=',
    sub('a', '0'),
    '+',
    nary(
      '∑',
      brackets('()', [sub('a', 'n'), call('cos', over('nπx', 'L')), '+', sub('b', 'n'), call('sin', over('nπx', 'L'))]),
      { from: 'n=1', to: '∞' },
    ),
  ]),
  formula('Euler’s number', () => [
    'e=',
    object(MathKind.Function, undefined, limit(name('lim'), 'n→∞'), sup(brackets('()', ['1+', over('1', 'n')]), 'n')),
  ]),
  formula('Integral of the bell curve', () => [
    nary('∫', [sup('e', ['−', x2()]), 'dx'], { from: '−∞', to: '∞' }),
    '=',
    root('π'),
  ]),
  formula('Normal distribution', () => [
    'f',
    brackets('()', 'x'),
    '=',
    over('1', ['σ', root('2π')]),
    sup('e', ['−', over('1', '2'), sup(brackets('()', over('x−μ', 'σ')), '2')]),
  ]),
  formula('Standard deviation', () => [
    'σ=',
    root([over('1', 'N'), nary('∑', sup(brackets('()', [sub('x', 'i'), '−μ']), '2'), { from: 'i=1', to: 'N' })]),
  ]),
  formula('Determinant', () => [
    call('det', 'A'),
    '=',
    brackets(
      '||',
      matrix([
        ['a', 'b'],
        ['c', 'd'],
      ]),
    ),
    '=ad−bc',
  ]),
  formula('Rotation', () => [
    brackets('()', matrix([[sup('x', '′')], [sup('y', '′')]])),
    '=',
    brackets(
      '[]',
      matrix([
        [call('cos', 'φ'), ['−', call('sin', 'φ')]],
        [call('sin', 'φ'), call('cos', 'φ')],
      ]),
    ),
    brackets('()', matrix([['x'], ['y']])),
  ]),
  formula('Absolute value', () => [brackets('||', 'x'), '=', brackets('{.', rows('x,&x≥0', '−x,&x<0'))]),
  formula('System of equations', () => brackets('{.', rows('2x+3y&=7', 'x−y&=1', '4x+10y&=20'))),
  formula('Golden ratio', () => ['φ=1+', over('1', ['1+', over('1', ['1+', over('1', '1+⋯')])])]),
  formula('Bayes', () => [
    'P',
    brackets('()|', 'A', 'B'),
    '=',
    over(['P', brackets('()|', 'B', 'A'), 'P', brackets('()', 'A')], ['P', brackets('()', 'B')]),
  ]),
  formula('Gauss’s law', () => [
    nary('∮', [accent('\u20d7', 'E'), '⋅d', accent('\u20d7', 'A')], { from: 'S' }),
    '=',
    over('Q', sub('ε', '0')),
  ]),
  formula('Schrödinger', () => ['iℏ', over('∂', '∂t'), 'Ψ=', accent('\u0302', 'H'), 'Ψ']),
  formula('Heron', () => ['A=', root(['s', brackets('()', 's−a'), brackets('()', 's−b'), brackets('()', 's−c')])]),
  formula('Isotope', () => [
    subSup(name('U'), '92', '235', SubSupKind.Pre),
    '→',
    subSup(name('Th'), '90', '231', SubSupKind.Pre),
    '+α',
  ]),
]

/**
 * Each entry has exactly two signs, the opening and the closing one, as `brackets` reads them, so
 * no separator is set. Both bracket samples go through this list, once around a fraction and once
 * around a matrix of four rows, so a pair added here appears in both heights.
 */
const bracketPairs = ['()', '[]', '{}', '⟨⟩', '⌊⌋', '⌈⌉', '||', '‖‖', '⟦⟧'] as const

/** Formulas with each kind of object, in all its variants. */
export const objectSamples: readonly SampleFormula[] = [
  formula('Fractions', () => [
    'a−',
    over('a', 'b'),
    '+',
    over('a', 'b', Skewed),
    '+',
    over('a', 'b', Linear),
    '+',
    over('a', 'b', NoBar),
    '+',
    over(over('a', 'b'), 'c'),
  ]),
  formula('Scripts', () => [
    sup('x', 'n'),
    sub('x', 'i'),
    subSup('x', 'i', 'n'),
    subSup('x', 'i', 'n', SubSupKind.Pre),
    sup(over('a', 'b'), '2'),
    sub(over('a', 'b'), 'i'),
    subSup(over('a', 'b'), 'i', 'n'),
  ]),
  formula('Roots', () => [
    root('x'),
    root('y+g'),
    root('x', '3'),
    root(over('a', 'b'), 'n'),
    root(over(over('a', 'b'), over('c', 'd'))),
  ]),
  formula('Operators', () => Array.from('∏∐⋃⋂⋁⋀∫∬∮', sign => nary(sign, 'x', { from: 'a', to: 'b' }))),
  formula('Limits beside and below', () => [
    nary('∑', 'x', { from: 'a', to: 'b', limits: LimitLocation.Beside }),
    nary('∫', 'x', { from: 'a', to: 'b', limits: LimitLocation.UnderOver }),
    nary('∑', 'x', { from: 'a' }),
    nary('∑', 'x', { to: 'b' }),
    nary('∑', 'x'),
  ]),
  formula('Brackets', () => bracketPairs.map(pair => brackets(pair, over('a', 'b')))),
  formula('High brackets', () => bracketPairs.map(pair => brackets(pair, matrix([['1'], ['2'], ['3'], ['4']])))),
  formula('More brackets', () => [
    brackets('()', 'x'),
    brackets('()', 'a', 'b', 'c'),
    brackets('⟨⟩,', over('a', 'b'), 'c'),
    brackets('.)', over('a', 'b')),
    object(MathKind.Delimiter, new CMathFenceProps({ shape: DelimiterShape.Match }), over(over('a', 'b'), 'c')),
    object(MathKind.Delimiter, new CMathFenceProps({ grows: false }), over('a', 'b')),
  ]),
  formula('Matrix', () => [
    brackets(
      '[]',
      matrix([
        ['1', '0', '0'],
        ['0', '1', '0'],
        ['0', '', '1'],
      ]),
    ),
    matrix(
      [
        ['100', '20'],
        ['3', '4'],
      ],
      MathAlignment.End,
    ),
  ]),
  formula('Limit and function', () => [
    limit('x', 'a', LimitKind.Upper),
    limit('x+y', 'a'),
    call('log', 'x'),
    call('sin', brackets('()', 'x')),
  ]),
  formula('Over and under', () => [
    ...Array.from('⏞⏜⎴→⇒', sign => group(sign, 'a+b')),
    ...Array.from('⏟⏝⎵←⇔', sign => group(sign, 'a+b', MathSide.Bottom)),
  ]),
  formula('Accents', () =>
    Array.from('\u0302\u030c\u0303\u0311\u0306\u0307\u0308\u20d7\u20d6\u20e1\u0305', sign => [
      accent(sign, 'x'),
      accent(sign, 'a+b'),
    ]),
  ),
  formula('Boxes', () => [
    object(MathKind.BorderBox, undefined, 'a+b'),
    object(
      MathKind.BorderBox,
      new CMathBorderBoxProps({ hidesTop: true, hidesLeft: true, strikesRising: true }),
      over('a', 'b'),
    ),
    object(
      MathKind.BorderBox,
      new CMathBorderBoxProps({ strikesAcross: true, strikesDown: true, strikesFalling: true }),
      'a+b',
    ),
    object(MathKind.Bar, undefined, 'a+g'),
    object(MathKind.Bar, new CMathBarProps({ side: MathSide.Top }), 'a+g'),
    object(MathKind.Box, undefined, 'box'),
    object(MathKind.Phantom, new CMathPhantomProps({ shows: false }), 'phantom'),
    'a',
  ]),
]
