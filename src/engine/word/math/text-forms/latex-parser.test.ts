import { expect, test } from 'vitest'
import '../all-math'
import { parseLatexMath } from './latex-parser'
import { createSlotOf } from './syntax-to-objects'
import { describeSlot } from './text-forms.test-model'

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
])('%s', (text, expected) => {
  expect(describeSlot(createSlotOf(parseLatexMath([{ text }])))).toBe(expected)
})

test('long and deep text is read in time', () => {
  for (const sign of ['{', '\\sqrt ', '\\left(', '\\begin{matrix}', 'x^', '\\frac', '[', '\\sum', "'"]) {
    const start = performance.now()
    expect(parseLatexMath([{ text: sign.repeat(10_000) }]).length).toBeGreaterThan(0)
    expect(performance.now() - start, sign).toBeLessThan(3000)
  }
})
