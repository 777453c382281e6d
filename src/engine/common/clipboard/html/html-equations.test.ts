/*
 * Checks that formulas in pasted HTML, as MathML or in the comments of office programs, become the
 * right equations, and each only once. Most tests go through `read`, which parses the HTML,
 * removes duplicate formula pictures, converts the rest to paragraphs and writes these as one
 * short string to compare. Two tests bypass it, one to get text instead of equations and one to
 * look at the formatting of runs. The equation code is loaded on demand, so it has to be awaited
 * before anything is converted directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../base/reset-engine'
import { CEquation } from '../../../word/math/all-math'
import { describeSlot } from '../../../word/math/text-forms/text-forms.test-model'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CRunSpace } from '../../../word/text/run/simple-elements'
import { equationCode, loadEquations } from '../../binary/math/equation-forms'
import { removeFormulaPictures } from './formula-pictures'
import { writeFormulasAsText } from './html-equations'
import { blocksFromHtml } from './html-walk'
import { readHtml } from './read-html'

beforeEach(resetEngine)

/** Returns the paragraphs that are read from `html`, separated by "¶" and with equations in braces. */
async function read(html: string): Promise<string> {
  // `readEquation` returns undefined while the equation code isn't loaded, so without this line
  // equations would be missing from the result instead of causing an error.
  await loadEquations()
  // Pictures become spaces, so one that wrongly remains between words shows up as an additional
  // space.
  const options = { pictures: new Map(), width: 160, createPicture: () => new CRunSpace() }
  const root = readHtml(html)!
  // This changes the tree in place and has to run before the conversion, or the visible letters of
  // a formula would be read next to its MathML.
  removeFormulaPictures(root)
  const { content } = blocksFromHtml(root, options)
  return content
    .map(element => {
      // Other blocks, such as tables, give an empty string but still get their "¶".
      if (!isParagraph(element)) return ''
      return element.content
        .map(item => {
          if (item instanceof CEquation) return `{${describeSlot(item.root)}}`
          // Elements without a code point count as spaces. Those at the end of a paragraph are
          // trimmed below, so tests can't see them.
          return isTextRun(item)
            ? item.elements.map(({ codePoint = 0x20 }) => String.fromCodePoint(codePoint)).join('')
            : ''
        })
        .join('')
        .trimEnd()
    })
    .join('¶')
}

// Expected texts have the name of an element, its variant in braces and its slots in brackets,
// separated by semicolons. Empty slots stay visible: rows with two cells and one cell give
// "Matrix[1; 2; 3; ]", filled up to a rectangle. Operators take what follows as their last slot,
// but only up to the next operator: in the sum over k, the script is inside and "+1" is outside.
// Brackets with stretchy="false" remain plain letters.
test.each([
  ['<mi>x</mi><mo>=</mo><mfrac><mi>a</mi><mn>2</mn></mfrac>', 'x=Fraction[a; 2]'],
  [
    '<msup><mi>x</mi><mn>2</mn></msup><mo>&#x2062;</mo><mi>sin</mi><mo>&#x2061;</mo><mi>y</mi>',
    'Script{Super}[x; 2]Function[sin; y]',
  ],
  [
    '<munderover><mo>∑</mo><mrow><mi>k</mi><mo>=</mo><mn>1</mn></mrow><mi>n</mi></munderover><msub><mi>a</mi><mi>k</mi></msub><mo>+</mo><mn>1</mn>',
    'NaryOperator{∑}[k=1; n; Script[a; k]]+1',
  ],
  ['<mover><mo>∑</mo><mi>n</mi></mover><mi>x</mi>', 'NaryOperator{∑}[; n; x]'],
  [
    '<mover><mi>x</mi><mo>^</mo></mover><mover><mi>a</mi><mo>⏞</mo></mover><munder><mi>lim</mi><mi>n</mi></munder>',
    'Accent{\u0302}[x]GroupCharacter{⏞ Top}[a]Limit[lim; n]',
  ],
  ['<mo>(</mo><mi>a</mi><mo>)</mo><mo stretchy="false">(</mo><mi>b</mi><mo stretchy="false">)</mo>', 'Delimiter[a](b)'],
  ['<mroot><mi>x</mi><mn>3</mn></mroot><msqrt><mi>a</mi><mi>b</mi></msqrt>', 'Radical{WithDegree}[3; x]Radical[; ab]'],
  [
    '<mtable><mtr><mtd><mn>1</mn></mtd><mtd><mn>2</mn></mtd></mtr><mtr><mtd><mn>3</mn></mtd></mtr></mtable>',
    'Matrix[1; 2; 3; ]',
  ],
  ['<mtable><mtr><mtd>1</mtd><mtr><mtd>2</mtd></mtr></mtr></mtable>', 'Matrix[1; 2]'],
  ['<mover><mi>x</mi><mi>^</mi></mover><mover><mi>x</mi><mi>n</mi></mover>', 'Accent{\u0302}[x]Limit{Upper}[x; n]'],
  ['<mmultiscripts><mi>U</mi><mprescripts/><mn>92</mn><mn>235</mn></mmultiscripts>', 'SubSup{Pre}[U; 92; 235]'],
  [
    '<mi mathvariant="double-struck">R</mi><mtext> if </mtext><menclose notation="box"><mi>x</mi></menclose>',
    'ℝ if BorderBox[x]',
  ],
  ['<semantics><mi>x</mi><annotation>no</annotation></semantics>', 'x'],
  // Nested rows, as converters write them.
  ['<mrow><mo>∫</mo><mi>x</mi><mi>d</mi><mi>x</mi></mrow>', 'NaryOperator{∫}[; ; x]dx'],
  [
    '<mrow><mrow><msubsup><mo>&int;</mo><mn>0</mn><mi>t</mi></msubsup></mrow><mrow><mi>f</mi></mrow></mrow>',
    'NaryOperator{∫}[0; t; f]',
  ],
  ['<mover><munder><mo>∑</mo><mi>i</mi></munder><mi>n</mi></mover><mi>x</mi>', 'NaryOperator{∑}[i; n; x]'],
  ['<mo>{</mo><mtable><mtr><mtd>1</mtd></mtr></mtable>', 'Delimiter{{ .}[Matrix[1]]'],
  ['<msub><mrow><mo></mo><mi>f</mi><mo>|</mo></mrow><mn>0</mn></msub>', 'Script[Delimiter{. |}[f]; 0]'],
  ['<mover><mi>x</mi><mo>―</mo></mover><munder><mi>y</mi><mo>_</mo></munder>', 'Bar{Top}[x]Bar[y]'],
  // Empty elements of other programs.
  ['<mfrac><mrow/><mi>x</mi></mfrac><mi>y</mi>', 'Fraction[; x]y'],
  ['<mtable><mtr><mtd>1</mtd><mtd/></mtr><mtr><mtd class="a" /><mtd>1</mtd></mtr></mtable>', 'Matrix[1; ; ; 1]'],
  ['<mo>max</mo><mi>f</mi><mo>+</mo><mo>max</mo><mo>=</mo><mn>1</mn>', 'Function[max; f]+max=1'],
  ['<munder><mo>lim</mo><mi>n</mi></munder><mo>(</mo><mi>a</mi><mo>)</mo>', 'Function[Limit[lim; n]; Delimiter[a]]'],
  ['<mi>a</mi><mo>mod</mo><mi>b</mi>', 'a\u2005mod\u2005b'],
  [
    '<mi>f</mi><mo>&#x2061;</mo><mo stretchy="false">(</mo><mi>x</mi><mo>max</mo><mo stretchy="false">)</mo><mi>y</mi>',
    'Function[f; (xmax)]y',
  ],
  ['<mi>a</mi><mspace linebreak="newline"/><mi>b</mi>', 'a\vb'],
  ['<mover accent="true"><mi>x</mi><mo>ˉ</mo></mover>', 'Accent{\u0305}[x]'],
  [
    '<mi>a</mi><mspace width="0.17em"/><mi>b</mi><mspace width="-3px"/><mspace/><mi>c</mi><mspace width="2em"/><mi>d</mi>',
    'a\u2009bc\u2003d',
  ],
  [
    '<mfenced separators=""><mi>a</mi><mi>b</mi></mfenced><mfenced><mi>a</mi><mi>b</mi></mfenced>',
    'Delimiter[ab]Delimiter{,}[a; b]',
  ],
])('an equation is read from MathML: %s', async (markup, expected) => {
  expect(await read(`<p>a <math>${markup}</math></p>`)).toBe(`a {${expected}}`)
})

/**
 * The annotation repeats the letter, so reading it too would give "xx".
 */
const formula = '<math><semantics><mi>x</mi><annotation>x</annotation></semantics></math>'
// In both cases the search climbs from the formula to the first ancestor with other content. All
// of that content has `aria-hidden`, so the formula replaces all children there. In the first case
// this also moves it out of the span with "display:none".
test.each([
  ['a picture', `<span style="display:none">${formula}</span><img src="http://a.example/x.svg" aria-hidden="true">`],
  ['letters', `<span><span aria-hidden="true"><span>x</span></span> <span>${formula}</span></span>`],
])('a formula that a web page shows as %s is pasted once, as an equation', async (_name, html) => {
  // The "c" is hidden from screen readers too, but remains, because the search ends at the inner
  // span.
  expect(await read(`<p>a <span>${html}</span> b <i aria-hidden="true">c</i></p>`)).toBe('a {x} b c')
})

test('cells get formulas as text in one line', async () => {
  const sine = '<mi>sin</mi><mo>&#x2061;</mo><mo stretchy="false">(</mo><mi>x</mi><mo stretchy="false">)</mo>'
  const root = readHtml(`<p>f=<math><mfrac><mrow>${sine}</mrow><mn>2</mn></mfrac></math></p>`)!
  // Needs no `loadEquations` before it, because it loads the code itself when it finds a formula.
  await writeFormulasAsText(root)
  expect(root.innerText).toBe('f=(sin (x))/2')
})

/**
 * The HTML parser sees one comment here. Its content is parsed separately, once `readEquation` has
 * removed the condition at the start.
 */
const office = (xml: string) => `<!--[if gte msEquation 12]>${xml}<![endif]-->`
const run = (text: string) => `<m:r><i style='x'><span lang=EN-US>${text}</span></i></m:r>`

test('equations of office programs are read from comments, without the fallback pictures that follow them', async () => {
  // HTML ignores "/>", so `m:ctrlPr` would end up inside `m:type` if `readEquation` didn't add end
  // tags.
  const fraction = `<m:f><m:fPr><m:type m:val="skw"/><m:ctrlPr><i/></m:ctrlPr></m:fPr><m:num>${run('a')}</m:num><m:den>${run('b')}</m:den></m:f>`
  // An empty `endChr` means that there is no closing bracket, which the expected text shows as
  // ".".
  const brackets = `<m:d><m:dPr><m:begChr m:val="["/><m:endChr m:val=""/></m:dPr><m:e>${run('x')}</m:e></m:d>`
  const sum = `<m:nary><m:naryPr><m:chr m:val="∑"/><m:supHide m:val="on"/></m:naryPr><m:sub>${run('k')}</m:sub><m:sup/><m:e>${run('y')}</m:e></m:nary>`
  // The fallback is ordinary markup between two conditions, not part of a comment, so its word
  // "picture" would appear in the result if it weren't skipped.
  const html =
    `<p>a <span>${office(`<m:oMath>${run('x=')}${fraction}${brackets}${sum}</m:oMath>`)}</span>` +
    '<![if !msEquation]><span><img src="a.png">picture</span><![endif]> b</p>' +
    `<p>${office(`<m:oMathPara><m:oMath>${run('z')}</m:oMath></m:oMathPara>`)}</p>`
  expect(await read(html)).toBe('a {x=Fraction{Skewed}[a; b]Delimiter{[ .}[x]NaryOperator{∑}[k; ; y]} b¶{z}')
})

test('pasted arrows are above the line or on it, as in the office program', async () => {
  const arrow = (props: string) =>
    `<m:groupChr><m:groupChrPr><m:chr m:val="→"/>${props}</m:groupChrPr><m:e>${run('x')}</m:e></m:groupChr>`
  // Both arrows have the same `vertJc`. Only `pos` differs, and without it the arrow is on the
  // line.
  const [above, onLine] = [arrow('<m:pos m:val="top"/><m:vertJc m:val="bot"/>'), arrow('<m:vertJc m:val="bot"/>')]
  const html = `<p>${office(`<m:oMath>${above}${onLine}</m:oMath>`)}</p>`
  expect(await read(html)).toBe('{GroupCharacter{→ Top}[x]GroupCharacter{→ onLine}[x]}')
})

test('MathML attributes set the size, colour and highlight of letters', async () => {
  await loadEquations()
  const root = readHtml(
    '<math><mi mathcolor="red" mathbackground="yellow" mathsize="150%">x</mi><mi mathsize="2em">y</mi></math>',
  )!
  // Reads the element directly, because the string from `read` has no formatting.
  const equation = equationCode()!.readMarkup(root.find('math')!, 'mathml')
  const looks = [...runsOf(equation as CEquation)].map(({ pr }) => [pr.FontSize, pr.Color?.toObject(), pr.Highlight])
  // 150% gives 24, so percentages refer to a size of 16, while "2em" sets no size. Only the listed
  // colour fields are compared, but the number of runs has to match.
  expect(looks).toMatchObject([
    [24, { r: 255, g: 0, b: 0 }, { r: 255, g: 255, b: 0 }],
    [undefined, undefined, undefined],
  ])
})

test('deeply nested incomplete roots are read in a short time', async () => {
  // Each root lacks its degree. If every level read its child twice, 24 levels would take 2^24, or
  // about 16.8 million, reads and exceed the limit of 10 seconds.
  const levels = 24
  const html = `<math>${'<mroot>'.repeat(levels)}<mi>x</mi>${'</mroot>'.repeat(levels)}</math>`
  expect(await read(html)).toBe(`{${'Radical{WithDegree}[; '.repeat(levels)}x${']'.repeat(levels)}}`)
}, 10_000)
