/*
 * Checks that equations written as linear text or LaTeX can be parsed back to the same structure.
 * Random formulas cover combinations of objects, and fixed cases also pin the exact text. Slots
 * are compared by what `describeSlot` returns for them. Further tests cover tracked removals and
 * the time that deep nesting takes.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import '../all-math'
import { isTextRun } from '../../text/cursor/content-pos'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { CReviewInfo, ReviewType } from '../../text/props/review-info'
import { MathKind } from '../math-kinds'
import { CMathMatrixProps } from '../objects/object-props'
import type { CMathSlot } from '../slot/math-slot'
import { createMathRun } from '../text/math-run-props'
import { piecesOfElements, textOfPieces } from './linear-text'
import { randomRow } from './random-syntax.test-model'
import { writeLatex } from './latex-writer'
import { parseLatexMath } from './latex-parser'
import { writeLinearText } from './slot-text'
import { noBase, radical, type MathRow } from './syntax-nodes'
import { createSlotOf } from './syntax-to-objects'
import { describeSlot } from './text-forms.test-model'
import { parseUnicodeMath } from './unicode-parser'

/**
 * Many of these have a meaning in the written formats, such as "(", "&", "\\" or the "_" in "α_2".
 * As plain text of a formula they must not turn into syntax when read back.
 */
const texts = [
  'x',
  'ab',
  '2',
  '123',
  '3.14',
  '2a',
  '+',
  'x+y',
  'a b',
  '(',
  'a/b)',
  '&',
  '1,',
  '-',
  '|',
  'n!',
  '\\',
  ' ',
  '∑',
  '→',
  'α_2',
  '″',
  noBase,
  '𝐱 ',
  '1\vb',
  '\v',
]

test.each([
  ['the linear format', writeLinearText, parseUnicodeMath],
  // LaTeX has no fractions with a slash on the line, so they become skewed ones.
  ['LaTeX', writeLatex, parseLatexMath],
] as const)('writes formulas in %s that read back unchanged', (_name, write, parse) => {
  for (let seed = 0; seed < 500; seed++) {
    // The depth cycles with the seed: seeds 0, 1 and 2 give depths 1, 2 and 3.
    const slot = createSlotOf(randomRow(new Random(seed), texts, 1 + (seed % 3)))
    const written = write(slot)
    // Both descriptions get the same replacement, so a linear fraction equals a skewed one for
    // LaTeX. For the linear format it changes nothing.
    const [before, after] = [slot, createSlotOf(parse(written))].map(item =>
      describeSlot(item).replaceAll('{Linear}', write === writeLatex ? '{Skewed}' : '{Linear}'),
    )
    // The written text is the message of the assertion, so a failure shows the formula.
    expect(after, textOfPieces(written)).toBe(before)
  }
})

test.each([
  ['the linear format', writeLinearText, parseUnicodeMath],
  ['LaTeX', writeLatex, parseLatexMath],
] as const)(
  'formulas in %s have the same meaning before and after tracked changes are accepted',
  (_name, write, parse) => {
    const removed = new CReviewInfo({ Type: ReviewType.Removed, UserId: 'a' }).share()
    // Accepting is simulated by a copy that leaves out the removed content.
    const accepted = (slot: CMathSlot) => slot.copy({ withoutRemoved: true }) as CMathSlot
    for (let seed = 0; seed < 300; seed++) {
      const random = new Random(seed)
      const slot = createSlotOf(randomRow(random, ['a', '12', 'b+c', '+', '3.5', 'x'], 2))
      // The same generator picks the runs, so a seed fixes both the formula and its removed parts.
      for (const run of runsOf(slot)) if (random.below(3) === 0) run.reviewInfo = removed
      // The written pieces become a slot of their own, so that the removals in the text can be
      // accepted before it is parsed.
      const text = createSlotOf(write(slot))
      const again = createSlotOf(
        parse(
          accepted(text)
            .content.filter(isTextRun)
            .flatMap(run => piecesOfElements(run)),
        ),
      )
      // The expected side accepts first and then writes and parses. Both sides go through the same
      // writer and parser, so only the moment of accepting differs.
      expect(describeSlot(again), textOfPieces(write(slot))).toBe(
        describeSlot(createSlotOf(parse(write(accepted(slot))))),
      )
    }
  },
)

/**
 * Built by hand with only a row count: four slots in two rows make two columns, filled row by row.
 */
const cells: MathRow = [
  {
    kind: MathKind.Matrix,
    props: new CMathMatrixProps({ rowCount: 2 }),
    slots: Array.from('abcd', text => [{ text }]),
  },
]

/**
 * Serves as the style of a "+" below. Once that sign is gone, "|a+|b" would become "|a|b", where
 * the bars could enclose the "a", so the expected text escapes both.
 */
const removedSign = createMathRun()
removedSign.reviewInfo = new CReviewInfo({ Type: ReviewType.Removed, UserId: 'a' }).share()

test.each([
  ['a sum of powers', parseUnicodeMath([{ text: '∑_i▒〖∇^2 x〗' }]), '∑_i▒〖〖∇〗^2 x〗'],
  ['unusual brackets', parseLatexMath([{ text: '\\left<x\\right>' }]), '├\\<x┤\\>'],
  ['a slash as a bracket', parseLatexMath([{ text: '\\left.a\\right/' }]), '├ a┤\\/'],
  ['limits beside a sum', parseLatexMath([{ text: '\\sum\\nolimits_a^b x' }]), '∑\\nolimits_a^b▒x'],
  ['a matrix without column properties', cells, '■(a&b@c&d)'],
  ['brackets and primes', parseUnicodeMath([{ text: "P(A|B)=f''_n" }]), 'P(A|B)=f′′_n'],
  ['the prime of a function', parseUnicodeMath([{ text: 'sin^′ x' }]), 'sin^(\\′)\u2061x'],
  ['brackets that would find a partner', parseLatexMath([{ text: '(a)+\\frac bc' }]), '\\(a\\)+b/c'],
  ['bars that a review would pair', [{ text: '|a' }, { text: '+', style: removedSign }, { text: '|b' }], '\\|a+\\|b'],
  ['words with a slash', parseLatexMath([{ text: '\\frac{\\text{km/h}}2\\text{if}' }]), '(km/h)/2 if'],
])('writes %s so that it reads back unchanged', (_name, row, text) => {
  const slot = createSlotOf(row)
  const written = writeLinearText(slot)
  expect(textOfPieces(written)).toBe(text)
  // Matching text alone isn't enough, as it must also parse to the structure it came from.
  expect(describeSlot(createSlotOf(parseUnicodeMath(written)))).toBe(describeSlot(slot))
})

test('writes roots that are each the degree of the next in a short time', () => {
  const levels = 24
  let row: MathRow = [{ text: '3' }]
  // Each row becomes the degree of the next root. If a writer wrote every degree twice, the
  // innermost one would be written 2^24 times, about 16.8 million.
  for (let level = 0; level < levels; level++) row = [radical([{ text: 'x' }], row)]
  const text = textOfPieces(writeLinearText(createSlotOf(row)))
  // The innermost root has the degree 3 and becomes "∛x". The other 23 each add "√(" in front and
  // "&x)" behind.
  expect(text).toBe(`${'√('.repeat(levels - 1)}∛x${'&x)'.repeat(levels - 1)}`)
}, 10_000)
