/*
 * Checks the linear-format parser end to end: each sample is parsed, turned into slot content and
 * written out as a compact description that is compared with a literal. An expectation therefore
 * depends on the object conversion and on the describing helper as well as on the grammar. A
 * second test feeds very long repeated signs, where it matters that parsing ends and yields
 * something.
 */
import { expect, it, test } from 'vitest'
import '../all-math'
import { createSlotOf } from './syntax-to-objects'
import { describeSlot } from './text-forms.test-model'
import { parseUnicodeMath } from './unicode-parser'

/**
 * Braces in the result hold properties that differ from the usual ones, so a plain bar fraction
 * reads Fraction[a; b]. An empty part, as in Radical[; x], stands for an argument without content.
 */
const read = (text: string): string => describeSlot(createSlotOf(parseUnicodeMath([{ text }])))

// Blanks in the expected text are significant: "a b c/d e" keeps the blank between the letters,
// but loses both blanks that touch the fraction.
test.each([
  ['x=(-b±√(b^2-4ac))/2a', 'x=Fraction[-b±Radical[; Script{Super}[b; 2]-4ac]; 2a]'],
  ['a/b/c', 'Fraction[a; Fraction[b; c]]'],
  ['a⁄b+a∕b+a¦b', 'Fraction{Skewed}[a; b]+Fraction{Linear}[a; b]+Fraction{NoBar}[a; b]'],
  ['n⒞k', 'Delimiter[Fraction{NoBar}[n; k]]'],
  ['a\\/b', 'a/b'],
  ['x_a^b+x_a b', 'SubSup[x; a; b]+Script[x; a]b'],
  ['x^a_b', 'SubSup[x; b; a]'],
  ['(_a^b)x', 'SubSup{Pre}[x; a; b]'],
  ['e^-x^2', 'Script{Super}[e; -Script{Super}[x; 2]]'],
  ["x''+y'^2", 'Script{Super}[x; ′′]+Script{Super}[y; ′2]'],
  ['(a+b)^n+〖a+b〗^n', 'Script{Super}[Delimiter[a+b]; n]+Script{Super}[a+b; n]'],
  ['a_n(x)', 'Script[a; n]Delimiter[x]'],
  ['∑_(k=1)^n▒a_k', 'NaryOperator{∑}[k=1; n; Script[a; k]]'],
  ['∫┬a┴b▒〖x〗+1', 'NaryOperator{∫ UnderOver}[a; b; x]+1'],
  ['sin^2 x+cos x+log_2 y', 'Function[Script{Super}[sin; 2]; x]+Function[cos; x]+Function[Script[log; 2]; y]'],
  ['lim_(n→∞)\u2061〖(1+1/n)^n〗=e', 'Function[Limit[lim; n→∞]; Script{Super}[Delimiter[1+Fraction[1; n]]; n]]=e'],
  ['y_max', 'Script[y; max]'],
  ['\\(sin\\)+1', '(sin)+1'],
  ['■(1&2@3)', 'Matrix[1; 2; 3; ]'],
  ['■ x', '■ x'],
  ['█(x&=1@y&=2)', 'EquationArray[x&=1; y&=2]'],
  ['⒨(a&b)', 'Delimiter[Matrix[a; b]]'],
  ['abx\u0302', 'abAccent{\u0302}[x]'],
  ['√(3&x)+∛x+√x', 'Radical{WithDegree}[3; x]+Radical{WithDegree}[3; x]+Radical[; x]'],
  ['|x|+||y||', 'Delimiter{| |}[x]+Delimiter{| |}[Delimiter{| |}[y]]'],
  ['(a│b)+[a,b)+├]a┤[', 'Delimiter[a; b]+Delimiter{[}[a,b]+Delimiter{] [}[a]'],
  [
    '⏟x_n+⏜┬x+¯x+→┬y',
    'Limit[GroupCharacter{⏟}[x]; n]+GroupCharacter{⏜ Top}[x]+Bar{Top}[x]+GroupCharacter{→ Top onLine}[y]',
  ],
  ['▭(68&x)+□x+⇳x', 'BorderBox{hidesLeft strikesFalling}[x]+Box[x]+Phantom{hidden zeroWidth}[x]'],
  ['((a+√(', '((a+Radical[; ]('],
  ['\\alpha/\\infty +x/\\in', 'Fraction[α; ∞]+x∉'],
  ['\\sqrt x+a\\over b+x\\below y', 'Radical[; x]+Fraction[a; b]+Limit[x; y]'],
  ['\\matrix (a&b)+\\pi /x', 'Matrix[a; b]+Fraction[π; x]'],
  ['a b c/d e', 'a bFraction[c; d]e'],
  ['_92^238 U+_n x', 'SubSup{Pre}[U; 92; 238]+_n x'],
  [
    '∑_(n=1)^∞ 1/n^2 =π^2/6',
    'NaryOperator{∑}[n=1; ∞; Fraction[1; Script{Super}[n; 2]]]=Fraction[Script{Super}[π; 2]; 6]',
  ],
  ['√-1+x\u00a0\u0302', 'Radical[; -1]+Accent{\u0302}[x]'],
  // Formulas from textbooks.
  ['e^(iπ)+1=0', 'Script{Super}[e; iπ]+1=0'],
  ['n!/(k!(n-k)!)', 'Fraction[n!; k!Delimiter[n-k]!]'],
  ['∂u/∂t=α∂^2 u/∂x^2', 'Fraction[∂u; ∂t]=αScript{Super}[∂; 2]Fraction[u; ∂Script{Super}[x; 2]]'],
  ['1/2π ∫_0^2π▒ⅆθ/(a+b sin θ)', 'Fraction[1; 2π]NaryOperator{∫}[0; 2π; Fraction[ⅆθ; a+bFunction[sin; θ]]]'],
  [
    'σ=√(1/N ∑_(i=1)^N▒(x_i-μ)^2)',
    'σ=Radical[; Fraction[1; N]NaryOperator{∑}[i=1; N; Script{Super}[Delimiter[Script[x; i]-μ]; 2]]]',
  ],
  ['f(x)={█(1, &x>0@0, &x≤0)┤', 'fDelimiter[x]=Delimiter{{ .}[EquationArray[1, &x>0; 0, &x≤0]]'],
  ['⟨ψ│φ⟩=∮_C▒F⋅ⅆr', 'Delimiter{⟨ ⟩}[ψ; φ]=NaryOperator{∮}[C; ; F⋅ⅆr]'],
])('parses "%s"', (text, expected) => {
  expect(read(text)).toBe(expected)
})

it('reads deeply nested and very long text without an error', () => {
  // The signs reach different recursive paths: nested roots, scripts and fractions, brackets
  // without a partner, and functions whose argument is again a function. Repeated 20,000 times,
  // the nesting ones go far beyond the depth at which parsing stops.
  for (const sign of ['(', 'a', '√', 'x^', '1/', '|', '∑', '■(', 'sin ', '〖', '_', '_a^']) {
    // The exact result is left open, because text below the depth limit stays unparsed. The sign
    // is passed as the message, so that a failure tells which input caused it.
    expect(parseUnicodeMath([{ text: sign.repeat(20_000) }]).length, sign).toBeGreaterThan(0)
  }
})
