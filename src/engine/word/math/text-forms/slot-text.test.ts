import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import '../all-math'
import { textOfPieces } from './linear-text'
import { randomRow } from './random-syntax.test-model'
import { writeLatex } from './latex-writer'
import { parseLatexMath } from './latex-parser'
import { writeLinearText } from './slot-text'
import { createSlotOf } from './syntax-to-objects'
import { describeSlot } from './text-forms.test-model'
import { parseUnicodeMath } from './unicode-parser'

const texts = [
  'x',
  'ab',
  '2',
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
]

test.each([
  ['the linear format', writeLinearText, parseUnicodeMath],
  // LaTeX has one kind of fraction less.
  ['LaTeX', writeLatex, parseLatexMath],
] as const)('writes formulas in %s that read back unchanged', (_name, write, parse) => {
  for (let seed = 0; seed < 500; seed++) {
    const slot = createSlotOf(randomRow(new Random(seed), texts, 1 + (seed % 3)))
    const text = textOfPieces(write(slot))
    const [before, after] = [slot, createSlotOf(parse([{ text }]))].map(item =>
      describeSlot(item).replaceAll('{Linear}', write === writeLatex ? '{Skewed}' : '{Linear}'),
    )
    expect(after, text).toBe(before)
  }
})
