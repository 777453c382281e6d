/*
 * Checks the LaTeX parser through the objects that result from it: text is parsed to syntax nodes,
 * `createSlotOf` builds a slot from them, and `describeSlot` turns the slot into a short string to
 * compare. Further tests cover input that is extremely deep or long, a second reading of text that
 * is already in runs, and the way back to LaTeX through `writeLatex`.
 */
import { expect, test } from 'vitest'
import '../all-math'
import { isTextRun } from '../../text/cursor/content-pos'
import { parseLatexMath } from './latex-parser'
import { writeLatex } from './latex-writer'
import { piecesOfElements, textOfPieces } from './linear-text'
import { createSlotOf } from './syntax-to-objects'
import { describeSlot } from './text-forms.test-model'

// In the expected strings, an object is written as its name, then some of its properties in
// braces, then its arguments in square brackets with semicolons between them. An empty argument
// leaves a gap, so `Matrix[1; 2; 3; ]` has a fourth cell that the source doesn't fill. Square
// brackets without a name before them are ordinary characters. How much an argument takes depends
// on its place: in "x^12" the script is only the 1 and the 2 follows as text, while "\log100"
// takes the whole number.
test.each([
  ['x = \\frac{-b \\pm \\sqrt{b^2-4ac}}{2a}', 'x=Fraction[-b±Radical[; Script{Super}[b; 2]-4ac]; 2a]'],
  ['e^{i\\pi}+1=0', 'Script{Super}[e; iπ]+1=0'],
  ['\\sum\\limits_{i=1}^{n} x', 'NaryOperator{∑ UnderOver}[i=1; n; x]'],
  ['\\sum\\nolimits_{i=1}^{n} x', 'NaryOperator{∑ Beside}[i=1; n; x]'],
  ['\\int_0^\\infty e^{-x^2}\\,dx', 'NaryOperator{∫}[0; ∞; Script{Super}[e; -Script{Super}[x; 2]]]\u2009dx'],
  ['\\lim_{n} x', 'Function[Limit[lim; n]; x]'],
  ['\\lim_{a}^{b} x', 'Function[SubSup[lim; a; b]; x]'],
  ['\\sin^2 x + \\cos(x+1)', 'Function[Script{Super}[sin; 2]; x]+Function[cos; (x+1)]'],
  ["x' + x'^2 + x''", 'Script{Super}[x; ′]+Script{Super}[x; ′2]+Script{Super}[x; ′′]'],
  ['\\frac{\\prime}{2}', 'Fraction[′; 2]'],
  ['\\begin{pmatrix} 1 & 2 \\\\ 3 \\end{pmatrix}', 'Delimiter[Matrix[1; 2; 3; ]]'],
  ['\\begin{matrix} a && b \\end{matrix}', 'Matrix[a; ; b]'],
  ['f(x)=\\begin{cases} 1 & x>0 \\\\ 0 & x\\le 0 \\end{cases}', 'f(x)=Delimiter{{ .}[Matrix[1; x>0; 0; x≤0]]'],
  ['\\begin{aligned} x &= 1 \\\\ y &= 2 \\end{aligned}', 'EquationArray[x&=1; y&=2]'],
  ['\\mathbf{x}+\\mathbb R+\\mathrm{d}x', '𝐱+ℝ+dx'],
  ['\\left( a \\mid b \\right]', 'Delimiter{]}[a; b]'],
  ['\\left\\| x \\right\\|', 'Delimiter{‖ ‖}[x]'],
  ['\\binom{n}{k}+{a \\atop b}', 'Delimiter[Fraction{NoBar}[n; k]]+Fraction{NoBar}[a; b]'],
  ['{_a^b}x', 'SubSup{Pre}[x; a; b]'],
  ['\\vec{x}+\\overline{ab}+\\underbrace{x}_n', 'Accent{\u20d7}[x]+Bar{Top}[ab]+Limit[GroupCharacter{⏟}[x]; n]'],
  ['x\\in A\\text{ for all }x', 'x∈A for all x'],
  ['\\foo{x}+\\foo', 'Function[foo; x]+\\foo'],
  ['\\sqrt[3]{x', 'Radical{WithDegree}[3; {]x'],
  ['a_b^c', 'SubSup[a; b; c]'],
  [
    '\\sum_{n=1}^\\infty \\frac{1}{n^2}=\\frac{\\pi^2}6',
    'NaryOperator{∑}[n=1; ∞; Fraction[1; Script{Super}[n; 2]]]=Fraction[Script{Super}[π; 2]; 6]',
  ],
  ['\\lim_{x\\to0}\\frac{\\sin x}{x}', 'Function[Limit[lim; x→0]; Fraction[Function[sin; x]; x]]'],
  [
    '\\sin\\theta\\,\\exp\\left(x\\right)\\max\\{a,b\\}',
    'Function[sin; θ]\u2009Function[exp; Delimiter[x]]Function[max; {a,b}]',
  ],
  ['\\frac{(x-\\mu)^2}{2\\sigma^2}', 'Fraction[Script{Super}[Delimiter[x-μ]; 2]; 2Script{Super}[σ; 2]]'],
  ['\\nabla\\times\\mathbf E=-\\frac{\\partial\\mathbf B}{\\partial t}', '∇×𝐄=-Fraction[∂𝐁; ∂t]'],
  ['\\left.\\frac{dy}{dx}\\right|_{x=0}', 'Script[Delimiter{. |}[Fraction[dy; dx]]; x=0]'],
  ['\\operatorname*{argmax}_x f+a\\equiv b\\pmod n', 'Function[Limit[argmax; x]; f]+a≡b\u2003(mod\u2003n)'],
  ['$$\\displaystyle {n \\choose k}\\big(x\\big)\\not\\in A$$', 'Delimiter[Fraction{NoBar}[n; k]](x)∉A'],
  [
    '\\begin{equation*}a\\overset{!}{=}\\cfrac1{1+\\cfrac1x}\\end{equation*}',
    'aLimit{Upper}[=; !]Fraction[1; 1+Fraction[1; x]]',
  ],
  ['\\iint_S(\\nabla\\times\\vec F)\\cdot d\\vec S', 'NaryOperator{∬}[S; ; (∇×Accent{\u20d7}[F])]⋅dAccent{\u20d7}[S]'],
  // Scripts after brackets belong to the brackets.
  ['\\sum_{i=1}^N(x_i-\\mu)^2', 'NaryOperator{∑}[i=1; N; Script{Super}[Delimiter[Script[x; i]-μ]; 2]]'],
  ['\\int_0^1(1-x)^2\\,dx', 'NaryOperator{∫}[0; 1; Script{Super}[Delimiter[1-x]; 2]]\u2009dx'],
  ['\\lim_{x\\to0}(1+x)^{1/x}', 'Function[Limit[lim; x→0]; Script{Super}[Delimiter[1+x]; 1/x]]'],
  ['\\sin[x]^2+\\cos(\\left[a\\right]b)c', 'Function[sin; [xScript{Super}[]; 2]]+Function[cos; (Delimiter{[ ]}[a]b)]c'],
  // Numbers and products stay together, except in the arguments of commands.
  ['\\log100+\\log 3.14', 'Function[log; 100]+Function[log; 3.14]'],
  ['\\cos 2x+\\sin\\omega t', 'Function[cos; 2x]+Function[sin; ωt]'],
  [
    '\\sin{x}y+\\sin(x)y+\\sin\\left(x\\right)y+\\max f(x)y',
    'Function[sin; x]y+Function[sin; (x)]y+Function[sin; Delimiter[x]]y+Function[max; f(x)y]',
  ],
  ['10^{-3}+\\frac12+x^12+0.5^2.', 'Script{Super}[10; -3]+Fraction[1; 2]+Script{Super}[x; 1]2+Script{Super}[0.5; 2].'],
  // Scripts without a base belong to what follows them.
  ['{}^{14}_6\\mathrm{C}+{}_nC_r', 'SubSup{Pre}[C; 6; 14]+Script[\u200b; n]Script[C; r]'],
  ['{^{14}_6C}+{}^2_1+{{}}^2', 'SubSup{Pre}[C; 6; 14]+SubSup[\u200b; 1; 2]+Script{Super}[; 2]'],
  ['\\sin+1', 'sin+1'],
  ['\\underset{x}{\\operatorname{argmin}}f(x)', 'Limit[argmin; x]f(x)'],
  ['{\\sin^2\\over\\cos{}}', 'Fraction[Script{Super}[sin; 2]; Function[cos; ]]'],
  ['\\lim\\below{n}{x}+\\max\\above{n} x', 'Function[Limit[lim; n]; x]+Function[Limit{Upper}[max; n]; x]'],
  [
    '\\mathop{\\lim}\\limits_{x\\to 0}x+A\\limits_n^m+\\operatorname{argmin}\\limits_x f+a\\nolimits_b',
    'Limit[lim; x→0]x+Limit{Upper}[Limit[A; n]; m]+Function[Limit[argmin; x]; f]+Script[a; b]',
  ],
  ['A\\xrightarrow[]{f}B\\xleftarrow[T]{f}C', 'AGroupCharacter{→ onLine}[f]BLimit[GroupCharacter{← onLine}[f]; T]C'],
  ['\\left(a\\middle|b\\middle|c\\right)', 'Delimiter[a; b; c]'],
  ['\\left(a\\middle,b\\middle,c\\right)', 'Delimiter{,}[a; b; c]'],
  ['\\begin{array}{c}\\hline a\\\\ \\hline b\\end{array}', 'Matrix[a; b]'],
  ['\\label{eq1}x=\\color{red}{y}^2+x^\\textcolor{red}{2}', 'x=Script{Super}[y; 2]+Script{Super}[x; 2]'],
])('parses "%s"', (text, expected) => {
  // The text is passed as a single piece without a style, so the result depends on the characters
  // alone.
  expect(describeSlot(createSlotOf(parseLatexMath([{ text }])))).toBe(expected)
})

// Unclosed brackets and missing arguments are part of the input here, so the parser has to cope
// with incomplete text as well as with depth.
test('reads deeply nested and very long text without an error', () => {
  // Repeating a sign either nests one construction in the next, as with "{", or makes one long
  // chain, as with the prime. A parser that made nested calls for each level without a limit could
  // exhaust the call stack.
  for (const sign of [
    '{',
    '\\sqrt ',
    '\\left(',
    '\\begin{matrix}',
    'x^',
    '\\frac',
    '[',
    '\\sum',
    "'",
    '(a)^',
    '\\sin(',
    'x\\label',
  ]) {
    // Only an exception or an empty row fails this check; the structure of the result is left
    // open. The second argument of `expect` names the sign in the message of a failure.
    expect(parseLatexMath([{ text: sign.repeat(10_000) }]).length, sign).toBeGreaterThan(0)
  }
})

test('words that are already built up keep their blanks when the formula is built up once more', () => {
  const built = createSlotOf(parseLatexMath([{ text: 'x\\text{ if }y' }]))
  // The pieces come from the runs instead of from a joined string, because blanks in bare text are
  // skipped: "x = " is read as "x=". What the pieces carry besides their characters has to
  // preserve the blanks around "if".
  const pieces = built.content.filter(isTextRun).flatMap(run => piecesOfElements(run))
  expect(describeSlot(createSlotOf(parseLatexMath(pieces)))).toBe('x if y')
})

test('writes parsed LaTeX with standard commands again', () => {
  // The text is already in the form that the writer prefers, otherwise it couldn't come back
  // unchanged. For example, the brackets are given as "\lbrack" and "\rbrack", since "[1]" would
  // be written with these commands too.
  const text =
    '\\bar{\\bar{x}}{\\rightarrow\\above{f}}\\text{if }\\mathbb{R}\\ni f^{\\prime}\\left(x\\right)\\not\\equiv\\mathrm{d}x\\quad\\lbrack1\\rbrack'
  // The exception is "\not\equiv", which the parser merges into the single character "≢". The
  // writer leaves this character as it is, because "nequiv" is among the names that other readers
  // of LaTeX don't know.
  expect(textOfPieces(writeLatex(createSlotOf(parseLatexMath([{ text }]))))).toBe(text.replace('\\not\\equiv', '≢'))
})
